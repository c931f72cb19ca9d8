using CSAppScripts;
using StageEngine;

namespace CSNotation;

// What the ear hears of the chord: a level bar on each string, and marks for right, wrong and done.
public partial class ChordNode
{
    const int Matched = 1, WeakestShown = 3;

    public bool isHighLight;
    /// <summary>With 0 a wrong result shows no mark.</summary>
    public int curStatusShowMode;

    protected virtual float BarWidth => 4;

    public void setHighLight(bool isOn)
    {
        isHighLight = isOn;
        Show(isOn, chordBox);
        if (chordBox != null) chordBox.setColor(new Color(0, 1, 0, 1));
    }

    /// <param name="type">1 is right, -1 wrong, all else neither.</param>
    public void setWrong(int type)
    {
        Show(type == 1, matchFlag);
        Show(type == -1, errorFlag);
        Show(false, doneFlag);
    }

    public void setStatusShowMode(int mode) => curStatusShowMode = mode;

    public void updateChordStatus(int status) => setChordStatus(status, 0);

    /// <param name="mode">0 shows a verdict as it comes, 1 a replayed one; with 2 a chord that was right stays right.</param>
    public void setChordStatus(int status, int mode)
    {
        bool isLive = mode is not (1 or 2);
        if (mode == 1) Show(false, doneFlag);
        if (status == Matched)
        {
            Show(false, errorFlag);
            Show(true, matchFlag);
            Show(mode != 1, doneFlag);
            if (isLive) Pop(matchFlag);
            return;
        }
        if (mode == 2 && matchFlag != null && matchFlag.Active) return;
        Show(false, matchFlag);
        HideBars();
        if (isLive && curStatusShowMode != 0) Pop(errorFlag);
    }

    /// <param name="statusArr">How strongly each frequency of <paramref name="freArr"/> was heard.</param>
    /// <param name="baseFreArr">What is expected of the strings that sound.</param>
    public void updateChordStatus(int status, int[] statusArr, float[] freArr, float[] baseFreArr, int validStatus, bool playRight)
    {
        if (status == Matched && validStatus == 0)
        {
            foreach (SceneObject bar in bars) Grow(bar, borderH, 0.2f);
            if (playRight) Pop(matchFlag);
            return;
        }
        Show(false, matchFlag);
        int tone = 0;
        for (int s = 0; s < bars.Length && tone < baseFreArr?.Length; s++)
        {
            bool isSilent = s < fretArr?.Length && fretArr[s] < 0;
            int strength = isSilent ? 0 : StrengthOf(baseFreArr[tone++], statusArr, freArr);
            if (strength >= WeakestShown) Grow(bars[s], borderH * 0.8f * (strength - 2) / 5, 0.2f);
            else Grow(bars[s], 0, 0.1f);
        }
        // The silent strings after the last one that sounds may still stand full from a match.
        for (int s = Math.Min(bars.Length, fretArr?.Length ?? 0) - 1; s >= 0 && fretArr[s] < 0; s--) Grow(bars[s], 0, 0.1f);
    }

    static int StrengthOf(float expected, int[] statusArr, float[] freArr)
    {
        for (int i = 0; i < freArr?.Length && i < statusArr?.Length; i++)
            if (MathF.Abs(freArr[i] - expected) < 1) return statusArr[i];
        return 0;
    }

    public void clearChordStatus()
    {
        Show(false, errorFlag, matchFlag);
        HideBars();
    }

    /// <param name="mode">1 takes the done mark too.</param>
    public void clearStatus(int mode)
    {
        Show(false, errorFlag, matchFlag);
        if (mode == 1) Show(false, doneFlag);
        foreach (SceneObject bar in bars) Grow(bar, 0, 0.1f);
    }

    public void HideBars()
    {
        foreach (SceneObject bar in bars)
        {
            Tween.Kill(bar.Rect);
            bar.setContentSize(BarWidth, 0);
            bar.Active = false;
        }
    }

    void Grow(SceneObject bar, float height, float seconds)
    {
        bar.Active = true;
        Tween.Kill(bar.Rect);
        Tween.Size(bar.Rect, new Vector2(BarWidth, height), seconds);
    }

    /// <summary>The ear repeats its verdict while a chord rings; a mark that already shows does not jump again and again.</summary>
    static void Pop(SceneObject mark)
    {
        if (mark == null || mark.Active && Tween.Running(mark.Transform)) return;
        mark.Active = true;
        Tween.Kill(mark.Transform);
        mark.setScale1(1.5f);
        Tween.Scale(mark.Transform, 1, 0.5f).SetEase(Ease.OutBounce);
    }
}
