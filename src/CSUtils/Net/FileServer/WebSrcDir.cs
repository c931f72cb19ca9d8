using System.Net;
using CSUtils;

namespace CSWeb;

/// <summary>Answers with one file in the form that the Accept header asks for. Where there is no such form, it does not answer.</summary>
public static class WebSrcDir
{
    /// <param name="fileName">The path that was asked for.</param>
    public static void ReadFile(CReqInfo reqInfo, string path, string fileName, string rootDir)
    {
        string currFileUrl = CWebServer.urlRoot + string.Join('/', path[rootDir.Length..].Split('/').Select(Uri.EscapeDataString));
        string accept = reqInfo.Header("Accept");
        ESuffixType kind = CFile.GetFileType(path);
        bool isSource = kind is ESuffixType.html or ESuffixType.js or ESuffixType.cs;

        if (accept.StartsWith("text/", StringComparison.Ordinal))
        {
            if (isSource)
            {
                SendText(reqInfo, CFile.ReadAllText(path));
                reqInfo.msgHandle.webClient.Close("html主动结束");
            }
            else if (kind == ESuffixType.image) SendText(reqInfo, ImagePage(currFileUrl));
            else if (kind == ESuffixType.video) Req_video.ShowVideo(reqInfo, new FileInfo(path), currFileUrl);
            else ShowText(reqInfo, path, fileName);
        }
        else if (accept.StartsWith("image/", StringComparison.Ordinal))
        {
            reqInfo.resp.bytes = CFile.ReadFile(path);
            reqInfo.Send();
        }
        else if (accept.StartsWith("*/*", StringComparison.Ordinal))
        {
            if (isSource) SendText(reqInfo, CFile.ReadAllText(path));
            else if (kind == ESuffixType.video) Req_video.ReadVideoBytes(reqInfo, path);
        }
    }

    static void SendText(CReqInfo reqInfo, string text)
    {
        reqInfo.resp.txt = text;
        reqInfo.Send();
    }

    static void ShowText(CReqInfo reqInfo, string path, string fileName)
    {
        reqInfo.resp.txt = Req_localDir.GetHead(reqInfo, "当前目录 " + fileName, Path.GetDirectoryName(path))
            .Append("<pre style=\"word-wrap: break-word; white-space: pre-wrap;\">\n")
            .Append(WebUtility.HtmlEncode(CFile.ReadAllText(path)))
            .Append("</pre></body></html>\n")
            .ToString();
        Req_localDir.SendPage(reqInfo);
    }

    static string ImagePage(string url) =>
        "<html style='height: 100%;'><head><meta name='viewport' content='width=device-width, minimum-scale=0.1'>"
        + "<title>CWebServer</title></head><body style='margin: 0px; background: #0e0e0e; height: 100%'>"
        + "<img style='display: block;-webkit-user-select: none;margin: auto;background-color: hsl(0, 0%, 90%);"
        + $"transition: background-color 300ms;' src='{url}'></body></html>";
}
