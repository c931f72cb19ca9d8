namespace StgUtils;

/// <summary>The outcome of a web call in words.</summary>
public static class StageWebRequest_ExUtils
{
    public static bool IsSuccess(this WebCall call) => call.IsSuccess;
    public static bool IsError(this WebCall call) => !call.IsSuccess;

    public static string ErrorStr(this WebCall call) => call.State switch
    {
        WebState.Initial or WebState.Queued or WebState.Processing => "正在请求",
        WebState.Finished => call.IsSuccess ? "请求成功" : "服务器返回错误状态",
        _ => call.Code > 0 ? "本地解析服务器数据出错" : "链接不到服务器",
    };
}
