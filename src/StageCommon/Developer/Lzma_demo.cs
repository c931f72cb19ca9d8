/*
 * Draws four buttons, each running one step on a worker thread, so that drawing goes on meanwhile.
 * A step reads the file the step before it wrote, so they must be pressed in order and each
 * allowed to finish. Only packing and unpacking report progress, through shown.
 */
using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>Four buttons that take the folder "lzma-test/lib" beside the program through packing and back, step by step.</summary>
public sealed class Lzma_demo : Component
{
    sealed record Shown(float Share, string Text);

    /// <summary>
    /// Workers swap in a whole new record and never alter one, so Draw can't see a share with
    /// another report's text.
    /// </summary>
    volatile Shown shown = new(0, "");
    Shown told;

    static string At(string name) => SafePath.Full(AppContext.BaseDirectory + "/../lzma-test/" + name);

    protected override void OnCreated() => DevGui.Pass += Draw;
    protected override void OnDestroyed() => DevGui.Pass -= Draw;

    void Draw()
    {
        (DevGui.FontSize, DevGui.LabelColor) = (14, Color.white);
        Step(100, 100, "1-UPKPack", () => MyPackRes.PackFolder(At("lib"), At("lib.upk"), new(Show)));
        Step(300, 100, "2-Compress", () => Lzma7zip.CompressFile(At("lib.upk"), At("lib.zupk")));
        Step(100, 300, "3-DeCompress", () => Lzma7zip.DecompressFile(At("lib.zupk"), At("lib1.upk")));
        Step(300, 300, "4-ExtraUPK", () => UPKExtra.ExtraUPK(At("lib1.upk"), At("lib1-upkextra"), new(Show)));
        Shown now = shown;
        if (now.Share > 0) DevGui.Button(new Rect(100, 430, 300 * now.Share, 16), "");
        // told holds what the last pass drew, so completion is logged once and not on each pass.
        if (now.Share == 1 && now != told) CLog.i(nameof(Lzma_demo), "m_Percent==1f");
        told = now;
        DevGui.Label(new Rect(100, 450, 300, 30), now.Text);
    }

    /// <summary>
    /// Testing for equality first also keeps 0 of 0 from being divided. 512 of 2048 gives 0.25, a
    /// bar 75 wide.
    /// </summary>
    void Show(long total, long done) => shown = done == total ? new(1, "完成") : new((float)done / total, $"{done} / {total}");

    static void Step(float x, float y, string label, Action work)
    {
        if (!DevGui.Button(new Rect(x, y, 100, 100), label)) return;
        Task.Run(() =>
        {
            // Nothing awaits the task, so a failure must be logged here or it would go unnoticed.
            try { work(); }
            catch (Exception e) { CLog.Ex(nameof(Lzma_demo), label, e); }
        });
    }
}
