using System.Collections;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Takes what the screen shows under a view that is placed from the middle of the canvas.</summary>
public sealed class TakePhoto : Component
{
    public void CaptureScreenshot2(UiRect view, Action<Texture> done) => StartRoutine(Capture(view, done));

    static IEnumerator Capture(UiRect view, Action<Texture> done)
    {
        yield return Wait.EndOfFrame;
        Vector2 canvas = CCanvas.uiScreenSize, size = view.Size;
        float x = view.LocalPosition.x + (canvas.x - size.x) / 2, y = view.LocalPosition.y + (canvas.y - size.y) / 2;
        float pixels = Platform.ScreenWidth / canvas.x;
        done?.Invoke(CTexture2D.RectScreenshot(new Rect(x * pixels, y * pixels, size.x * pixels, size.y * pixels)));
    }
}
