using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils.Loader;

/// <summary>Downloads the file of the setting "sample_download_url" into the data folder as soon as it starts.</summary>
public sealed class CDownFileReference : Component
{
    internal const int Timeout = 2000;

    public Text textbox;

    internal static string url => AppConfig.GetStr("sample_download_url");

    protected override void OnFirstFrame()
    {
        if (url != "") StartRoutine(DownFileStart(0));
    }

    public IEnumerator DownFileStart(int start)
    {
        string savePath = CFileDownLoader.PathFor(Platform.DataFolder, url);
        CLog.E("CDownFileReference", url + "_____" + savePath + CFileDownLoader.TempSuffix + "_________" + savePath);
        var loader = new CFileDownLoader(this, url, savePath, Timeout) { failureKind = TLogType.Log };
        return loader.I_StartLoad(url, savePath, Show, start);
    }

    void Show(string progress)
    {
        if (textbox != null) textbox.Value = progress;
    }
}
