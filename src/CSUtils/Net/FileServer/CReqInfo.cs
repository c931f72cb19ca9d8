using System.Net;
using System.Text;
using CSUtils;

namespace CSWeb;

/// <summary>One request to the file server, and the response that is being made for it.</summary>
public sealed class CReqInfo(CWebClient_MsgHandle msgHandle)
{
    const string tag = "ReqInfo";
    const long OpenRangeLength = 2 << 20;

    public sealed class CResp
    {
        public int code = 200;
        public string txt;
        /// <summary>Sent in place of the text when it is set.</summary>
        public byte[] bytes;
        public readonly OrderedDictionary<string, string> headDic = [];

        public void SetHead(string key, string value, bool isForceAdd = false)
        {
            if (isForceAdd || !headDic.ContainsKey(key)) headDic[key] = value;
        }

        public void ReadResp(StringBuilder sb)
        {
            foreach ((string name, string value) in headDic) sb.Append(name).Append(": ").Append(value).Append("\r\n");
            sb.Append("\r\n");
        }
    }

    public readonly CWebClient_MsgHandle msgHandle = msgHandle;
    public readonly CResp resp = new();

    /// <summary>The method in lower case; null until the head is read.</summary>
    public string requestType { get; private set; }
    public string uri { get; private set; }
    /// <summary>The decoded path, without the query.</summary>
    public string fileName;
    public string[] handerStrArr { get; private set; }
    public long header_ContentLength { get; private set; }
    /// <summary>Headers, and the parameters of query and JSON body: each under its name as sent and in lower case.</summary>
    public readonly Dictionary<string, string> headerDic = [], dataDic = [];

    /// <summary>The body in the blocks in which it came.</summary>
    public readonly List<byte[]> dataBytesList = [];
    /// <summary>"json", "txt", "blob" or "formData".</summary>
    public string postDataType;
    public string dataStr = "";

    /// <summary>Splits first and decodes afterwards, so that a name or value may hold any sign.</summary>
    public bool Init(string handerStr)
    {
        handerStrArr = handerStr.Split("\r\n", StringSplitOptions.RemoveEmptyEntries);
        if (handerStrArr.FirstOrDefault()?.Split(' ') is not [string method, string target, _])
        {
            CLog.E(tag, "http头解析错误......." + WebAccess.Shown(handerStr));
            return false;
        }
        requestType = method.ToLowerInvariant();
        uri = WebUtility.UrlDecode(target);
        string[] parts = target.Split('?');
        fileName = Uri.UnescapeDataString(parts[0]).Trim();
        foreach (string item in parts.ElementAtOrDefault(1)?.Split('&') ?? [])
            if (item.Split('=') is [string key, string value, ..])
                Enter(dataDic, WebUtility.UrlDecode(key).Trim(), WebUtility.UrlDecode(value).Trim());
        foreach (string line in handerStrArr.Skip(1))
            if (line.Split(':', 2) is [not "" and string name, string value]) Enter(headerDic, name.Trim(), value.Trim());
        header_ContentLength = FieldGet_Dictionary.GetLong(headerDic, "Content-Length");
        return true;
    }

    internal static void Enter(Dictionary<string, string> map, string key, string value) => map[key] = map[key.ToLowerInvariant()] = value;

    /// <summary>Empty when it was not sent.</summary>
    public string Header(string name) => FieldGet_Dictionary.GetStr(headerDic, name);

    /// <summary>A parameter without which the request fails.</summary>
    public string Need(string name) =>
        FieldGet_Dictionary.GetStr(dataDic, name, null) ?? throw new KeyNotFoundException($"'{name}' is missing");

    /// <summary>"bytes=first-last". Without a last byte the range reaches two megabytes further.</summary>
    public void GetRange(out int startPos, out long endPos)
    {
        if (Header("Range").Split('=') is not [_, string range, ..]) throw new FormatException("The request names no range");
        string[] ends = range.Split('-');
        startPos = FieldGet_Dictionary.ToInt(ends[0]);
        endPos = FieldGet_Dictionary.ToLong(ends.ElementAtOrDefault(1), startPos + OpenRangeLength);
    }

    internal void Send() => msgHandle.Response(this);

    public override string ToString() => fileName + string.Concat(dataDic.Select(p => $"__{p.Key}={Secrets.Shown(p.Key, p.Value)}"));
}
