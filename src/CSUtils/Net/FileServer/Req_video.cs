/*
 * Serves a video in two steps: ShowVideo sends a page whose player points at the given address,
 * and ReadVideoBytes answers a request with a Range header by one piece of the file. Both send
 * their response themselves.
 */
using CSUtils;

namespace CSWeb;

/// <summary>A page that plays a video, and the pieces of it that the page then asks for.</summary>
public static class Req_video
{
    const string tag = "Req_video";

    public static void ShowVideo(CReqInfo reqInfo, FileInfo fileInfo, string currFileUrl)
    {
        reqInfo.resp.SetHead("Accept-Ranges", "bytes", true);
        reqInfo.resp.SetHead("Connection", "Keep-Alive", true);
        reqInfo.resp.SetHead("resp-Type-tolvek", "txtHtml");
        reqInfo.resp.txt = "<html><head><meta name='viewport' content='width=device-width'></head><body>"
            + $"<video controls='' autoplay='' name='media'><source src='{currFileUrl}' type='video/mp4'></video></body></html>";
        reqInfo.Send();
    }

    public static void ReadVideoBytes(CReqInfo reqInfo, string path)
    {
        // "bytes=0-" gives start 0 and end 2097152. A request without a range throws.
        reqInfo.GetRange(out int start, out long end);
        CReqInfo.CResp resp = reqInfo.resp;
        string client = reqInfo.msgHandle.webClient.tagStr;
        long total;
        using (FileStream file = File.OpenRead(path))
        {
            total = file.Length;
            // Both ends are inclusive: the last byte of a 1000-byte file is 999, and 0-999 needs
            // an array of 1000. A start beyond the last byte throws, as does any range of an empty
            // file, whose end becomes -1.
            end = Math.Min(end, total - 1);
            if (start > end) throw new IOException($"The range {start}-{end} is not within {total} bytes");

            resp.bytes = new byte[end - start + 1];
            CLog.i(tag, $"{client}..读取数据.....{start}-{end}/{total}....len={resp.bytes.Length}");
            file.Position = start;
            // A plain Read may return fewer bytes than asked for; this fills the whole array or
            // throws.
            file.ReadExactly(resp.bytes);
        }
        resp.code = 206;
        resp.SetHead("Content-Type", "video/mp4", true);
        resp.SetHead("Accept-Ranges", "bytes", true);
        resp.SetHead("Content-Range", $"bytes {start}-{end}/{total}", true);
        CLog.i(tag, $"{client}..准备发送消息...isEnd={end == total}...{start}-{end}/{total}..");
        reqInfo.Send();
    }
}
