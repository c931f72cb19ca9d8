using System.Collections;
using StageEngine;

namespace CSAppScripts;

/// <summary>Takes a page that is longer than the screen as one tall picture, by scrolling through it.</summary>
public sealed class CutLongPlate : Component
{
    /// <param name="done">Gets the path of the PNG.</param>
    /// <param name="padding">Left, right, top and bottom of the screen that are left out, in canvas units.</param>
    public void ScreenShots(UiRect content, Canvas canvas, Action<string> done, Vector4 padding) =>
        StartRoutine(Capture(content, canvas, done, padding));

    static IEnumerator Capture(UiRect content, Canvas canvas, Action<string> done, Vector4 padding)
    {
        object ScrollTo(float y)
        {
            content.AnchoredPosition = content.AnchoredPosition with { y = y };
            return Wait.EndOfFrame;
        }

        yield return ScrollTo(0);
        float contentH = content.Size.y, screenMult = canvas.Rect.Size.y / Platform.ScreenHeight;
        float contentRealH = canvas.Rect.Size.y - padding.z - padding.w;
        int width = (int)(Platform.ScreenWidth - (padding.x + padding.y) / screenMult);
        List<Color32[]> pages = [];
        void Read(float height)
        {
            var part = new Rect(padding.x / screenMult, padding.w / screenMult, width, (int)(height / screenMult));
            if (part.height > 0) pages.Add(CTexture2D.RectScreenshot(part).GetPixels());
        }

        Read(contentRealH);
        float top = contentRealH;
        for (; top + contentRealH < contentH; top += contentRealH)
        {
            yield return ScrollTo(top);
            Read(contentRealH);
        }
        if (top < contentH)
        {
            yield return ScrollTo(contentH - contentRealH);
            Read(contentH - top);
        }

        Color32[] pixels = [.. Enumerable.Reverse(pages).SelectMany(page => page)];
        var whole = new Texture(width, pixels.Length / width);
        whole.SetPixels(pixels);
        CTexture2D.SaveTexture(whole, CTexture2D.SharePath);
        done?.Invoke(CTexture2D.SharePath);
    }
}
