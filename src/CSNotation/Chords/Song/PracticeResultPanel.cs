/*
 * Shows the outcome that PracticeGamePanel left in ScorePracticeData, which must be complete
 * before Init runs. Levels that wait get a plain view; those to the beat get a turning dial and a
 * list whose rows Oninit fills. The buttons only send events, and ScorePractice acts on them.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using static CSNotation.ScorePracticeData.ChordGameType;

namespace CSNotation;

/// <summary>How a level of chords went; after those to the beat, chord by chord.</summary>
public sealed class PracticeResultPanel : Component
{
    const float DialTime = 3;

    [TemplateField] SceneObject simpleResult, normalResult;
    [TemplateField] Text title, percent, againText;
    [TemplateField] Image mascotIcon, circle;
    [TemplateField] Transform freedomPoint;
    [TemplateField] Sprite glad, sad;
    [TemplateField] UIWarpContent rows;

    static ScorePracticeData Data => ScorePracticeData.Instance;

    public void Init()
    {
        bool isSimple = Data.currentGameType is SimpleTests or TimeTrial;
        (simpleResult.Active, normalResult.Active) = (isSimple, !isSimple);
        (title.Value, mascotIcon.Sprite) = Data.success ? ("过关啦！", glad) : ("差一点，再试试！", sad);
        bool hasNextLevel = Data.HasNext() && Data.currentGameType != AccordingToTheNameGuessChordsPrecisionRate;
        againText.Value = !Data.success ? "再弹一次" : hasNextLevel ? "下一关" : "继续章节";
        if (isSimple) return;
        rows.ClearWarpItem();
        rows.content.Object.setPositionY(0);
        // Set before rows.Init, so that the first rows find their filler.
        rows.onInitializeItem = Oninit;
        rows.Init(Data.chordResultList.Count);
        // A dial still turning from an earlier result would go on writing over this one.
        Tween.Kill(circle);
        SetPercentImg(0);
        Tween.Value(() => circle.FillAmount, SetPercentImg, Data.percent, DialTime, circle).SetEase(Ease.OutQuart);
    }

    void SetPercentImg(float share)
    {
        (circle.FillAmount, percent.Value) = (share, Percent(share));
        freedomPoint.LocalEulerAngles = new Vector3(0, 0, -360 * share);
    }

    /// <summary>
    /// The small addend lifts a rounding loss such as 28.99999 to 29 before the cast cuts it;
    /// shares above 1 show as 100%.
    /// </summary>
    static string Percent(float share) => $"{(int)(MathF.Min(1, share) * 100 + 0.001f)}%";

    void Oninit(SceneObject row, int index)
    {
        (string name, int asked) = Data.chordResultList.ElementAt(index);
        row.getChildByName("leftLb").Get<Text>().Value = name + " 和弦准确率";
        // Three right of four asked gives 75%; a name with no right answer counts as 0.
        row.getChildByName("rightLb").Get<Text>().Value = Percent(Data.chordTrueResultList.GetValueOrDefault(name) / (float)asked);
    }

    public void OnAgainClick() => CEventManager.Instance.Send(Data.success ? ScorePractice.NextEvent : ScorePractice.RestartEvent);
    public void OnQuitClick() => CEventManager.Instance.Send(ScorePractice.BackEvent);
}
