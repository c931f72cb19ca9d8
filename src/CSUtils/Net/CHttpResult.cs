namespace CSUtils;

/// <summary>All that <see cref="CHttp"/> learnt from one exchange.</summary>
public sealed class CHttpResult(HttpResponseMessage response)
{
    /// <summary>0 without an answer.</summary>
    public int code { get; set; }
    /// <summary>Why there is no answer.</summary>
    public string RefText { get; set; }
    public Dictionary<string, string> headerDic { get; set; } = [];
    public byte[] dataBytes { get; set; }
    /// <summary>The body in text mode, and that of a refusal in both modes.</summary>
    public string dataText { get; set; }
    public HttpResponseMessage wResp { get; set; } = response;
    public bool isSuccess { get; set; }
}
