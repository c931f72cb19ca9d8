using System.Globalization;
using System.Net.Http.Headers;
using System.Text;

namespace CSUtils;

public enum EReqType { Get = 0, Post = 1 }

/// <summary>One GET or POST that blocks its caller. Whatever goes wrong ends in a result, never in an exception.</summary>
public sealed class CHttp
{
    const string tag = "CHttp";

    public bool allowAutoRedirect;
    public string userAgent;

    public static CHttpResult Get(string url, Dictionary<string, string> headerDic = null, bool isBinary = false) =>
        new CHttp().SendReq(EReqType.Get, url, headerDic, null, isBinary);

    public static CHttpResult Post(string url, Dictionary<string, string> headerDic, byte[] data, bool isBinary = false) =>
        new CHttp().SendReq(EReqType.Post, url, headerDic, data, isBinary);

    public CHttpResult SendReq(EReqType reqType, string url, Dictionary<string, string> headerDic, byte[] data, bool isBinary)
    {
        CHttpResult result = null;
        try
        {
            using var client = new HttpClient(new SocketsHttpHandler { AllowAutoRedirect = allowAutoRedirect, UseCookies = false });
            using HttpRequestMessage request = MakeRequest(reqType, url, headerDic, data);
            using HttpResponseMessage response = client.Send(request);
            bool isRefused = (int)response.StatusCode >= 400;
            result = new CHttpResult(isRefused ? null : response) { code = (int)response.StatusCode };
            _getHeaders(result, response);

            // Send has read the whole body already.
            if (isBinary && !isRefused) result.dataBytes = response.Content.ReadAsByteArrayAsync().Result;
            else result.dataText = new StreamReader(response.Content.ReadAsStream()).ReadToEnd();
            result.isSuccess = !isRefused;
            if (isRefused) CLog.Ee(tag, $"请求失败.......{Secrets.Hide(url)}__{result.code} {response.ReasonPhrase}");
        }
        catch (Exception e)
        {
            result ??= new CHttpResult(null);
            result.code = 0;
            result.RefText += Trace(e);
            CLog.Ee(tag, "请求失败......." + Secrets.Hide(url), e);
        }
        return result;
    }

    HttpRequestMessage MakeRequest(EReqType reqType, string url, Dictionary<string, string> headerDic, byte[] data)
    {
        var request = new HttpRequestMessage(reqType == EReqType.Post ? HttpMethod.Post : HttpMethod.Get, url);
        foreach ((string name, string value) in headerDic ?? [])
            if (name != "" && !string.IsNullOrEmpty(value)) request.Headers.TryAddWithoutValidation(name, value.ReplaceLineEndings(" "));
        if (userAgent != null) request.Headers.TryAddWithoutValidation("User-Agent", userAgent);
        if (reqType == EReqType.Get) return request;

        request.Content = new ByteArrayContent(data ?? []);
        request.Content.Headers.ContentType = new MediaTypeHeaderValue(CSWeb.HttpContentType.APPLICATION_OCTET_STREAM);
        return request;
    }

    static void _getHeaders(CHttpResult result, HttpResponseMessage response)
    {
        void Add(string name, string value) =>
            result.headerDic[name] = result.headerDic.TryGetValue(name, out string earlier) ? earlier + ", " + value : value;
        void AddIfAny(string name, string value)
        {
            if (!string.IsNullOrEmpty(value)) Add(name, value);
        }

        HttpContentHeaders content = response.Content.Headers;
        // Taken first: once it is asked for, a missing length is made up from the body.
        var sent = response.Headers.NonValidated.Concat(content.NonValidated).Select(h => (h.Key, Value: h.Value.ToString())).ToList();
        Add("ProtocolVersion", response.Version.ToString());
        AddIfAny("Characterset", content.ContentType?.CharSet);
        AddIfAny("ContentEncoding", string.Join(", ", content.ContentEncoding));
        AddIfAny("ContentType", content.ContentType?.ToString());
        Add("ContentLength", sent.Find(header => header.Key == "Content-Length").Value ?? "-1");
        foreach ((string name, string value) in sent) Add(name, value);
    }

    string Trace(Exception error)
    {
        string now = DateTime.Now.ToString("yyyy-MM-dd HH:mm:ss.ffff", CultureInfo.InvariantCulture);
        var line = new StringBuilder($"[{now}] [{userAgent}] [HTTP-GET] Error:  ");
        for (; error != null; error = error.InnerException) line.Append(error.Message).Append(' ');
        return line.AppendLine().ToString();
    }
}
