/*
 * Waits two seconds from its first frame, then ends in _AllDownloadEnd, which either runs a
 * callback or opens the target scene. Whoever wants the callback must set needBack before the wait
 * is over.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>A loading screen that waits a moment and then opens the screen it was asked for.</summary>
public sealed class CLoadResourceScene : Component
{
    const string tag = "LoadResourceScene";
    const float waitSeconds = 2;

    public string redirectScene = "";
    public string bitLessonId, bitLessonName, bitLessonTips;
    public bool needBack;
    public Action allResourcesCompleteCallback;
    public Dictionary<string, string> _redirectParams = [];

    protected override void OnCreated()
    {
        CLog.E(tag, "Awake......");
        ScreenResolution.SetAppropriateResolution();
        APIRequest.resetNativeHeaders();
        bitLessonId = bitLessonName = "";
        if (UITools.GetControl<Text>(this, "loadingText") is Text label) label.Value = "课程加载中";
    }

    protected override void OnFirstFrame()
    {
        // A "redirect" scene parameter wins over the field, which serves as the default.
        redirectScene = CSceneManager.GetStrParams("redirect", redirectScene) ?? "";
        After(waitSeconds, () => _AllDownloadEnd(false));
    }

    public void _AllDownloadEnd(bool isSuccess)
    {
        CLog.E(tag, "AllResourcesComplete---全部资源下载完成........");
        // The flag is cleared before the callback runs, so the callback may set it again, and the
        // next call without it opens the scene.
        if (needBack)
        {
            needBack = false;
            allResourcesCompleteCallback?.Invoke();
            return;
        }
        // The target scene gets the current parameters too; entries of _redirectParams replace
        // those with the same key, and non-empty tips are written last.
        Dictionary<string, object> parameters = CSceneManager.currentParamsDict;
        foreach ((string key, string value) in _redirectParams) parameters[key] = value;
        if (!string.IsNullOrEmpty(bitLessonTips)) parameters["transferTips"] = bitLessonTips;
        CSceneManager.Open(redirectScene, parameters);
    }

    public void BackScene() => CSceneManager.BackScene();

    public System.Collections.IEnumerator delayBackScene(float seconds)
    {
        yield return Wait.Seconds(seconds);
        CSceneManager.BackScene();
        yield return null;
    }
}
