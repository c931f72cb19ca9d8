using CSUtils;
using StageEngine;

namespace StgUtils.Loader;

/// <summary>Shows <see cref="CFileDownLoader"/> at work on the file of the setting "sample_download_url".</summary>
public sealed class CDownLoaderDemo : Component
{
    public Text o_Text;

    protected override void OnFirstFrame()
    {
        string url = CDownFileReference.url;
        if (url == "") return;

        string savePath = CFileDownLoader.PathFor(Platform.DataFolder + "/mmm/kk", url);
        CLog.E("CDownLoaderDemo", url + "______________" + savePath);
        new CFileDownLoader(this, url, savePath, CDownFileReference.Timeout) { d_ProgressEvent = Show }.S_StartLoad();
    }

    void Show(string progress)
    {
        if (o_Text != null) o_Text.Value = progress;
    }
}
