using System.Collections;
using StageEngine;

namespace StgUtils;

/// <summary>A web call as a routine, and its outcome in words.</summary>
public static class StageWebRequest_ExUtils
{
    const int MostFramesBetweenSteps = 2;

    public static bool IsSuccess(this WebCall call) => call.IsSuccess;
    public static bool IsError(this WebCall call) => !call.IsSuccess;

    /// <summary>Sends it and waits for it. When the owner's routine is stopped, the transfer ends soon; under a cover it goes on.</summary>
    public static IEnumerator SendInRoutine(this WebCall call, Component owner, Action ended)
    {
        bool isOver = false;
        int lastStep = Time.Frame, lateSince = int.MaxValue;
        Action<long, long> progress = call.Progress;
        call.Progress = (received, total) =>
        {
            bool isCovered = owner.IsPresent && !owner.Object.ActiveInScene;
            if (isCovered || Time.Frame - lastStep <= MostFramesBetweenSteps) lateSince = int.MaxValue;
            else lateSince = Math.Min(lateSince, Time.Frame);
            // When a cover has just gone, the routine takes its next step later in this frame.
            if (Time.Frame > lateSince) call.Abort();
            else progress?.Invoke(received, total);
        };
        call.Send(_ => isOver = true);
        while (!isOver && call.State != WebState.Aborted)
        {
            lastStep = Time.Frame;
            yield return null;
        }
        ended();
    }

    public static string ErrorStr(this WebCall call) => call.State switch
    {
        WebState.Initial or WebState.Queued or WebState.Processing => "正在请求",
        WebState.Finished => call.IsSuccess ? "请求成功" : "服务器返回错误状态",
        _ => call.Code > 0 ? "本地解析服务器数据出错" : "链接不到服务器",
    };
}
