/*
 * Turns a score into a PNG in a few steps: load and lay it out as lines, fill the title block,
 * make a render target in the proportions of the whole score, wait until the lines are built, then
 * render and save. The wait runs as a routine, so the result comes through the callback and not as
 * a return value. Capture works on a copy of the prefab that lives until its callback has run;
 * CaptureScore can also be called again on the same object.
 */
using System.Collections;
using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace MultiScore;

/// <summary>Draws a whole score under a title block, off the screen, and saves it as a picture.</summary>
public sealed class MNCaptureTools : Component
{
    /// <summary>What every graphics card can draw into; a longer score is drawn smaller.</summary>
    const int MostRows = 8192;

    /// <param name="filePath">Null when the score could not be read or the picture not be saved.</param>
    public delegate void CaptureDoneDelegate(string filePath);

    [TemplateField] Camera captureCamera;
    [TemplateField] CanvasScaling scaling;
    [TemplateField] MultiScoreLayer msLayer;
    [TemplateField] Text titleText, subTitleText, infoText, keyText;
    RenderTarget captureRenderTexture;

    /// <param name="data">The path of a score, or a score as text.</param>
    public static void Capture(string data, string title, string subTitle, string info, CaptureDoneDelegate doneCallback)
    {
        SceneObject tools = Copy(MainAssetsManager.Load<SceneObject>("Prefabs/MNCaptureTools"));
        tools.Get<MNCaptureTools>().CaptureScore(data, title, subTitle, info, path =>
        {
            // The copy is destroyed after the callback, even if that throws.
            try { doneCallback?.Invoke(path); }
            finally { Destroy(tools); }
        });
    }

    /// <summary>An empty text leaves that of the template.</summary>
    public void CaptureScore(string data, string title, string subTitle, string info, CaptureDoneDelegate doneCallback)
    {
        // Whatever is not an existing file is parsed as score text, a wrong path included.
        if (File.Exists(data)) msLayer.initData(data, null, 0, false, 0);
        else msLayer.initScoreStr(data, false);
        msLayer.builtHeight = float.MaxValue;
        msLayer.initUI(ShowMode.Vertical, ScoreType.MusicalNotation, -1, false, true,
            new MultiScoreLayer.MSLayerParams { topMargin = 200 });
        // The callback is called at once here, before CaptureScore returns.
        if (!msLayer.HasScore)
        {
            doneCallback?.Invoke(null);
            return;
        }
        msLayer.hiddenJudgeLineNode();
        WriteTitleBlock(title, subTitle, info);

        // A further capture on the same object makes a new target, as the size depends on the
        // score.
        if (captureRenderTexture != null) DestroyNow(captureRenderTexture, true);
        // The smaller scale wins. With screen and layout both 1080 wide and a score 20000 high,
        // 8192 / 20000 = 0.4096 beats 1, and the picture becomes 442 by 8192. The height is capped
        // once more because the product is a rounded float.
        float pixelsPerUnit = MathF.Min((float)Platform.ScreenWidth / ScreenResolution.width, MostRows / msLayer.TotalHeight);
        captureRenderTexture = new RenderTarget(
            (int)MathF.Round(ScreenResolution.width * pixelsPerUnit), Math.Min((int)(msLayer.TotalHeight * pixelsPerUnit), MostRows));
        captureCamera.Target = captureRenderTexture;
        // Same proportions as the target, so that the canvas covers the picture from title to last
        // line.
        scaling.ReferenceSize = new Vector2(ScreenResolution.width, msLayer.TotalHeight);
        // Ends an earlier capture that still waits; its callback is not called.
        StopAllRoutines();
        StartRoutine(GrabWhenBuilt(doneCallback));
    }

    void WriteTitleBlock(string title, string subTitle, string info)
    {
        if (!string.IsNullOrEmpty(title)) titleText.Value = title;
        if (!string.IsNullOrEmpty(subTitle)) subTitleText.Value = subTitle;
        if (!string.IsNullOrEmpty(info)) infoText.Value = info;
        // Must follow the new text, whose width it takes.
        infoText.setTextPreferredWidth();
        // Key and tempo are those of the first measure of the main row, so this needs the finished
        // layout.
        var first = msLayer.getTrackRender(msLayer.ShowTrackList[0].trackIndex).measureRenderArr[0];
        keyText.Value = BGTUtil.GetKeyName(first.key) + " BPM=" + first.tempo;
    }

    /// <summary>
    /// Looks once a frame whether the layer has built its lines; a picture taken sooner would lack
    /// some.
    /// </summary>
    IEnumerator GrabWhenBuilt(CaptureDoneDelegate done)
    {
        while (!msLayer.reloadCoroutineDone) yield return null;
        string path = Grab();
        done?.Invoke(path);
    }

    string Grab()
    {
        captureCamera.RenderNow();
        byte[] png = captureRenderTexture.ToPng();
        // Detached once the pixels are read, so the camera does not hold on to a target that is
        // destroyed later.
        captureCamera.Target = null;
        // The name is fixed: each picture overwrites the last, so a caller who wants to keep one
        // must copy it.
        string path = Platform.DataFolder + "/Screenshot.png";
        try { File.WriteAllBytes(path, png); }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
        {
            CLog.W(nameof(MNCaptureTools), "The picture of the score was not saved. " + fault.Message);
            return null;
        }
        CLog.i(nameof(MNCaptureTools), "截屏了一张照片: " + path);
        return path;
    }

    protected override void OnDestroyed()
    {
        // Still null if no capture got as far as making a target.
        if (captureRenderTexture != null) DestroyNow(captureRenderTexture, true);
    }
}
