using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// Says that the disk is full or soon will be. Once, and again when less than half of the room is left that there was; what plays on the
/// screen in front would go on behind the dialog, and so it waits for that.
/// </summary>
public static class DiskWarning
{
    const int LeastMegabytes = 800;

    /// <summary>How much room there was when it was told last.</summary>
    static int told = int.MaxValue;
    /// <summary>A file could not be written, whatever the disk says of its room.</summary>
    static volatile bool hasFailed;

    static DiskWarning() => FrameLoop.Beginning += () => (told, hasFailed) = (int.MaxValue, false);

    /// <summary>From any thread.</summary>
    public static void WriteFailed() => hasFailed = true;

    /// <param name="megabytes">The room that is left; negative when nobody knows it.</param>
    public static void Look(int megabytes)
    {
        if (hasFailed) megabytes = 0;
        if (megabytes is < 0 or >= LeastMegabytes || told == 0 || megabytes > told / 2 || CSceneManager.IsPlaying) return;
        told = megabytes;
        string advice = hasFailed
            ? "成绩和下载的内容都存不下了。\n请先删掉一些文件，\n再关闭音乐教室。"
            : $"只剩 {megabytes} MB 了，\n请先删掉一些文件。";
        SystemTipsUI.TipsView("系统提示", "磁盘已满\n" + advice, "知道了");
    }
}
