using System.Runtime.ExceptionServices;
using StageEngine;
using StgUtils;

namespace Desktop;

/// <summary>Says that the disk is full, wherever a write finds that out: the code that was writing knows only that it failed.</summary>
sealed class FullDiskWatch : IDisposable
{
    const long QuietMilliseconds = 60_000;

    long lastTold = -QuietMilliseconds;

    public FullDiskWatch() => AppDomain.CurrentDomain.FirstChanceException += Hear;

    /// <summary>No space or no quota left, on Linux and macOS; the two codes of Windows.</summary>
    static bool IsFull(Exception fault) => fault is IOException && (uint)fault.HResult is 28 or 122 or 69 or 0x80070070 or 0x80070027;

    void Hear(object sender, FirstChanceExceptionEventArgs thrown)
    {
        if (!IsFull(thrown.Exception) || Environment.TickCount64 - lastTold < QuietMilliseconds) return;
        lastTold = Environment.TickCount64;
        FrameLoop.Post(() => SystemTipsUI.TipsView("磁盘满了", "成绩和下载都存不下来了。\n请先删掉一些文件，\n再关闭音乐教室。"));
    }

    public void Dispose() => AppDomain.CurrentDomain.FirstChanceException -= Hear;
}
