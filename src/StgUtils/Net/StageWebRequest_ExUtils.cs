using System.Collections;

namespace StgUtils;

/// <summary>A web call as a routine, and its outcome in words.</summary>
public static class StageWebRequest_ExUtils
{
    public static bool IsSuccess(this WebCall call) => call.IsSuccess;
    public static bool IsError(this WebCall call) => !call.IsSuccess;

    /// <summary>Sends it and waits for it. A routine that is stopped before the end hears nothing of it.</summary>
    public static IEnumerator SendInRoutine(this WebCall call, Action ended)
    {
        bool isOver = false;
        call.Send(_ => isOver = true);
        try
        {
            while (!isOver) yield return null;
            ended();
        }
        finally
        {
            if (!isOver) call.Abort();
        }
    }

    public static string ErrorStr(this WebCall call) => call.State switch
    {
        WebState.Initial or WebState.Queued or WebState.Processing => "正在请求",
        WebState.Finished => call.IsSuccess ? "请求成功" : "服务器返回错误状态",
        _ => call.Code > 0 ? "本地解析服务器数据出错" : "链接不到服务器",
    };
}
