using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Fetches a picture from an address or a file and unpacks it beside the running frames.</summary>
static class PictureRequest
{
    const string tag = "ImageLoader";
    const int LargeSide = 500;

    /// <summary>Addresses and files that exist; anything else is not worth a request.</summary>
    public static bool IsKnown(string url) =>
        !string.IsNullOrEmpty(url) && (WebCall.IsWebAddress(url) || File.Exists(CString.SetWWWPath(url)));

    /// <summary>The call back comes in a later frame, once, with no texture when there is none to be had.</summary>
    public static void Send(string url, Action<Texture> done)
    {
        var call = new WebCall("GET", url);
        WebStore.NameReferer(call);
        if (APIRequest.bUseHttpDNS && HttpDNSTool.Instance.hasCachedDoaminIP(url))
            call.DialAddress = HttpDNSTool.Instance.getIp(HttpDNSTool.Instance.getHostName(url));
        call.Send(_ =>
        {
            if (call.IsSuccess) Unpack(url, call.Bytes, done);
            else done(null);
        });
    }

    static void Unpack(string url, byte[] file, Action<Texture> done) => BackgroundWork.Run(() =>
    {
        Texture texture = null;
        try { texture = Texture.Decode(file, url); }
        catch (InvalidDataException e) { CLog.E(tag, e.Message, false); }
        FrameLoop.Post(() =>
        {
            if (texture != null && Math.Max(texture.Width, texture.Height) > LargeSide)
                CLog.i(tag, $"ImageDownloaded_______image to large{texture.Width}x{texture.Height}  {url}", false);
            done(texture);
        });
        return Task.CompletedTask;
    });
}
