/*
 * Turns the blocks read from one connection into a single request and answers it. HandleMsg takes
 * the head from the first block, lets TakeHead check access and size, and gathers the body in a
 * CReqInfo. Dispatch then runs the handler registered for the path, or Req_localDir when there is
 * none, and Response writes the result. Failures go to responseTxtFile, which writes its page
 * without Response. The handler map is shared by all connections; the request, byte count and
 * isAnswered belong to one.
 */
using System.Collections.Concurrent;
using System.Text;
using System.Text.Json.Nodes;
using CSUtils;

namespace CSWeb;

/// <summary>Gathers a connection's one request, hands it to its handler and writes the response.</summary>
public sealed class CWebClient_MsgHandle
{
    const string tag = "CWebMsgHandle";
    const float SecondsToClose = 2;
    const int LongestLoggedRead = 4500;
    /// <summary>A body lies in memory until it is complete. Larger files go up in chunks.</summary>
    const long LongestBody = 64 << 20, LongestBodyWithoutCode = 1 << 16;

    /// <summary>For the page that answers when a request fails.</summary>
    public static class Cfg
    {
        /// <summary>Where its files lie; the server's front-end folder unless set.</summary>
        public static string webSrcDir;
        /// <summary>The path that is served for "/".</summary>
        public static string indexFile;
    }

    /// <summary>
    /// The key is the decoded path as it stands in CReqInfo.fileName, compared with regard to case.
    /// </summary>
    internal static readonly ConcurrentDictionary<string, Action<CReqInfo>> _eventMap = new();

    public readonly CWebClient webClient;
    readonly CReqInfo reqInfo;
    long currDataLen;
    int connectCount;
    bool isAnswered;

    public CWebClient_MsgHandle(CWebClient webClient)
    {
        this.webClient = webClient;
        reqInfo = new CReqInfo(this);
    }

    public void HandleMsg(byte[] bytes, int msgLen)
    {
        if (CWebServer.isTest)
        {
            string text = WebAccess.Shown(Encoding.UTF8.GetString(bytes, 0, Math.Min(msgLen, LongestLoggedRead)));
            CLog.i(tag, $"Tcp接收消息.....{webClient.tagStr}....链接次数={connectCount}.....数据长度={msgLen}.......{text}", true, "aa9922");
        }
        connectCount++;
        // The connection stays open for a while after the answer; blocks that come in that time
        // are dropped.
        if (isAnswered) return;

        try
        {
            ReadOnlySpan<byte> body = bytes.AsSpan(0, msgLen);
            // A null requestType means that the head is still to be read. TakeHead moves the span
            // past it, so what remains is body.
            if (reqInfo.requestType == null && !TakeHead(ref body)) return;

            reqInfo.dataBytesList.Add(body.ToArray());
            currDataLen += body.Length;
            // Only a post waits for more. With a Content-Length of 5000 and 1400 body bytes in the
            // first block, it renews the deadline and returns; once the sum reaches 5000 it is
            // dispatched. Other methods are dispatched with their first block.
            if (reqInfo.requestType == "post" && currDataLen < reqInfo.header_ContentLength) webClient.ExpectMore();
            else Dispatch();
        }
        catch (Exception e)
        {
            CLog.Ee(tag, "致命错误..." + Secrets.Hide(reqInfo.uri), e);
            responseTxtFile(reqInfo);
        }
    }

    /// <summary>The whole head has to come with the first read. False when the request was answered here.</summary>
    bool TakeHead(ref ReadOnlySpan<byte> read)
    {
        int end = read.IndexOf("\r\n\r\n"u8);
        if (end < 0) CLog.E(tag, "dddd");
        if (end < 0 || !reqInfo.Init(Encoding.UTF8.GetString(read[..end])))
        {
            responseTxtFile(reqInfo);
            return false;
        }
        read = read[(end + 4)..];

        // A changing path gets 403, because a browser's password doesn't count for it and asking
        // for one would not help. Other paths get 401, which makes the browser ask.
        if (!WebAccess.Allows(reqInfo, webClient.endPoint.Address)) return Refuse(WebReq_Register.Changes(reqInfo.fileName) ? 403 : 401);
        // The announced length is checked before the rest of the body is awaited: up to 67108864
        // bytes with the code, 65536 without.
        if (reqInfo.header_ContentLength > (WebAccess.ShowsCode(reqInfo) ? LongestBody : LongestBodyWithoutCode)) return Refuse(413);
        // Only the query has been read by now, so a post must name postDataType there. If it is
        // missing, Need throws and HandleMsg answers with the failure page.
        if (reqInfo.requestType == "post") reqInfo.postDataType = reqInfo.Need("postDataType");
        return true;
    }

    bool Refuse(int code)
    {
        isAnswered = true;
        reqInfo.resp.code = code;
        reqInfo.resp.bytes = Encoding.UTF8.GetBytes($"{code} {Reason(code)}\n");
        if (code == 401) reqInfo.resp.SetHead("WWW-Authenticate", "Basic realm=\"CWebServer\"");
        Response(reqInfo);
        CloseSoon();
        return false;
    }

    void Dispatch()
    {
        isAnswered = true;
        // The blocks are joined before decoding, since a UTF-8 character may be split between two
        // of them.
        if (reqInfo.postDataType is "json" or "txt")
            reqInfo.dataStr = Encoding.UTF8.GetString([.. reqInfo.dataBytesList.SelectMany(b => b)]);
        // Members of a JSON object replace query parameters of the same name, and a JSON null
        // becomes "". Any other kind of JSON value adds no parameters.
        if (reqInfo.postDataType == "json" && JsonReading.Parse(reqInfo.dataStr) is JsonObject members)
            foreach ((string name, JsonNode value) in members) CReqInfo.Enter(reqInfo.dataDic, name, value?.ToString() ?? "");

        // A registered handler only fills the response, which is sent here. Req_localDir sends its
        // own, so nothing follows it but the closing.
        if (_eventMap.TryGetValue(reqInfo.fileName, out Action<CReqInfo> handler))
        {
            handler(reqInfo);
            Response(reqInfo);
        }
        else responseDir(reqInfo);
        CloseSoon();
    }

    void CloseSoon() => webClient.CloseAfter(SecondsToClose, "等待关闭....异步执行result");

    public bool responseDir(CReqInfo reqInfo)
    {
        Req_localDir.Dir(reqInfo);
        return reqInfo.resp.code != 404;
    }

    /// <summary>A text has no length; it ends when the connection does.</summary>
    public void Response(CReqInfo reqInfo)
    {
        // Writing a large file may take longer than any deadline.
        CSWait.RemoveDelay(webClient.tagStr);
        CReqInfo.CResp resp = reqInfo.resp;
        // Without the force flag a header is set only when the handler has not set it, so the
        // handler's value wins. Content-Length is forced, to match the bytes that are sent.
        resp.SetHead("Data", DateTime.Now.ToString());
        resp.SetHead("Server", "CWebServer");
        if (WebAccess.ShowsCode(reqInfo)) resp.SetHead("Access-Control-Allow-Origin", "*");
        if (resp.bytes != null)
        {
            resp.SetHead("Content-Length", resp.bytes.Length.ToString(), true);
            resp.SetHead("ETag", "\"5f4-5e07246c89f80\"");
        }
        else resp.SetHead("Content-Type", "text/html; charset=UTF-8");

        var text = new StringBuilder($"HTTP/1.1 {resp.code} {Reason(resp.code)}\r\n");
        resp.ReadResp(text);
        if (resp.bytes == null) text.Append(resp.txt).Append('\n');
        // Head and body go out as one array in one write. For a text answer the body is already in
        // the head's string, and the second part is empty.
        webClient.SendMessage(CBytes.Add(Encoding.UTF8.GetBytes(text.ToString()), resp.bytes ?? []));
        if (!CWebServer.isTest) return;

        string kind = resp.bytes == null ? "Tcp发送.msg___" : "Tcp发送.bytes___";
        CLog.i(tag, kind + webClient.tagStr + "._____\n" + Secrets.HideSettings(Secrets.Hide(text.ToString())), true, "889922");
    }

    static string Reason(int code) => code switch
    {
        200 => "OK",
        206 => "Partial Content",
        401 => "Unauthorized",
        403 => "Forbidden",
        404 => "Not Found",
        413 => "Content Too Large",
        _ => "Error",
    };

    /// <summary>The answer to a request that failed: a page of the front end, if the path names one. False when it does not.</summary>
    public bool responseTxtFile(CReqInfo reqInfo)
    {
        isAnswered = true;
        try
        {
            // fileName is null when the head could not be read; the index page then serves as the
            // answer.
            string path = reqInfo.fileName is null or "" or "/" ? Cfg.indexFile : reqInfo.fileName;
            if (path is null or "" or "/") return SendPage("200 hello word", "<h1 >hello word--牛逼的空界面</h1>");

            // Below gives null for a path that leads out of the folder. File.Exists is false for
            // null, so this ends in the 404 page too.
            string file = WebAccess.Below(SafePath.Full(Cfg.webSrcDir ?? CWebServer.webSrcDir), path);
            if (File.Exists(file)) return SendPage("200 ok", File.ReadAllText(file));
            SendPage("404 file not found", "<h1>File Not Found..</h1>");
        }
        catch (Exception e) { CLog.Ee(tag, "致命错误...", e); }
        return false;
    }

    bool SendPage(string status, string page)
    {
        // The length counts UTF-8 bytes, not characters: one Chinese character takes three.
        webClient.SendMessage(
            $"HTTP/1.1 {status} \r\nContent-Type:text/html \r\nContent-Length:{Encoding.UTF8.GetByteCount(page)}\r\n\r\n{page}");
        webClient.ExpectMore();
        return true;
    }
}
