using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Fetches pictures as textures for as long as its scene lives. After a failure nobody is called.</summary>
public sealed class CDownload : Component
{
    const string tag = "C下载";

    static CDownload ccc;

    public static CDownload GetObj() => ccc != null ? ccc : ccc = new SceneObject("CDownload.下载").Add<CDownload>();

    public void DownloadImg(string url, Action<Texture> callback) => StartRoutine(_DownloadImg(url, callback));

    IEnumerator _DownloadImg(string url, Action<Texture> callback)
    {
        Platform.Log(LogKind.Log, url);
        var call = new WebCall("GET", url) { Timeout = 0 };
        return call.SendInRoutine(this, () =>
        {
            if (call.IsError()) CLog.E(tag, "访问web_出错:" + (call.Error?.Message ?? call.StatusMessage) + "   " + url);
            else if (Decode(call.Bytes, url) is { } texture) callback(texture);
        });
    }

    static Texture Decode(byte[] file, string url)
    {
        try { return Texture.Decode(file, url); }
        catch (InvalidDataException)
        {
            CLog.E(tag, "访问web_加载出错: " + url);
            return null;
        }
    }
}
