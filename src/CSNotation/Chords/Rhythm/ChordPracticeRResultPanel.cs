using System.Collections;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>How exactly each chord was strummed. Only who passed them all goes on.</summary>
public sealed class ChordPracticeRResultPanel : Component
{
    const float animTime = 2, HintLow = -140;
    const int SecondsToGoOn = 10, RowsInSight = 4;
    static readonly Color Failed = Color.Parse("#FF5E5E");

    [TemplateField] Sprite successSp, failureSp;
    [TemplateField] Image picture, circle;
    [TemplateField] Text percent, nextText, help;
    [TemplateField] UiRect freedomPoint, downtip, rows;
    [TemplateField] SceneObject rowTemplate, nextButton;

    ChordPracticeRhythm practice;
    float? hintHigh;

    public void Show(ChordPracticeRhythm ended)
    {
        practice = ended;
        Object.Active = true;
        StopAllRoutines();
        picture.Sprite = practice.issuccess ? successSp : failureSp;
        nextButton.Active = practice.issuccess;
        help.Value = practice.totalRightChordNum == 0 ? VoiceMeter.Help ?? "" : "";
        if (practice.issuccess) StartRoutine(CountDown());

        ShowShare(0);
        Tween.Kill(circle);
        float share = (float)practice.totalRightChordNum / practice.Data.totalChordNum;
        Tween.Value(() => circle.FillAmount, ShowShare, share, animTime, circle).SetEase(Ease.OutQuart);

        while (rows.ChildCount > 0) DestroyNow(rows.Child(0).Object);
        After(0.1f, FillRows);
        Tween.Kill(downtip);
        downtip.Object.setPositionY(hintHigh ??= downtip.AnchoredPosition.y);
        downtip.Object.Active = practice.Data.chordNum > RowsInSight;
        if (downtip.Object.Active) Tween.MoveAnchoredY(downtip, HintLow, 1).Loops(-1, LoopKind.ThereAndBack);
    }

    void ShowShare(float share)
    {
        circle.FillAmount = share;
        percent.Value = $"{(int)(share * 100 + 1e-3f)}%";
        freedomPoint.Object.setRotation(new Vector3(0, 0, -360 * share));
    }

    void FillRows()
    {
        float height = rowTemplate.Rect.SizeDelta.y;
        rows.Object.setContentSizeY(height * practice.Data.chordNum);
        foreach ((int i, ChordNodeInfor chord) in practice.Data.inforList.Index())
        {
            SceneObject row = Copy(rowTemplate, rows);
            (row.Name, row.Active, row.Rect.AnchoredPosition) = ("Row" + i, true, new Vector2(0, -height * i));
            Text left = row.getChildByName("leftLb").Get<Text>(), right = row.getChildByName("rightLb").Get<Text>();
            (left.Value, right.Value) = (chord.name + " 和弦准确率", practice.PercentOf(i) + "%");
            left.Color = right.Color = practice.Data.Passes(i, practice.PercentOf(i)) ? Color.white : Failed;
        }
    }

    IEnumerator CountDown()
    {
        for (int seconds = SecondsToGoOn; seconds > 0; seconds--)
        {
            nextText.Value = $"往下学({seconds})";
            for (float left = 1; left > 0; left -= Time.Delta) yield return null;
        }
        practice.Next();
    }

    public void OnRetry()
    {
        AudioManager.Instance.PlayOpenSound();
        practice.RePlay();
    }

    public void OnNext()
    {
        StopAllRoutines();
        AudioManager.Instance.PlayOpenSound();
        practice.Next();
    }
}
