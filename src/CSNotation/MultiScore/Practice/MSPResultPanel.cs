/*
 * Fills one card for three occasions and hands its two buttons to the caller's actions. The Show
 * methods pass through Open, which sets title, grade, mascot and actions and makes the card
 * visible. Comment then adds words and voice for runs and sections, while a drum result brings its
 * own words.
 */
using CSAppScripts;
using StageEngine;

namespace MultiScore;

/// <summary>The card after a run or a section: a grade, a comment, "again" and a second button.</summary>
public sealed class MSPResultPanel : Component
{
    [TemplateField] Text titleText, scoreText, descText, secondLabel;
    [TemplateField] Image mascot;
    [TemplateField] Sprite glad, wondering;
    Action onReplay, onSecond;

    public void Show(string level, Action replay, Action details)
    {
        Open("评测得分等级", "查看评测报告", level, replay, details);
        Comment(level);
    }

    public void ShowSectionResult(string level, Action replay, Action goOn, bool isGameOver)
    {
        Open("段落练习结果", isGameOver ? "重新开始" : "继续练习", level, replay, goOn);
        Comment(level);
    }

    /// <summary>Returns the grade of a score from 0 to 100.</summary>
    public string ShowDrumResult(int score, string secondButton, Action replay, Action second)
    {
        (string level, descText.Value) = score switch
        {
            >= 80 => ("S", "哇，你打的很准哦"),
            >= 50 => ("A", "加油，要注意节奏哦"),
            >= 30 => ("B", "打错比较多，建议降低打击速度，提升乐谱熟练度"),
            >= 15 => ("C", "注意节拍节奏，你能做的更好"),
            _ => ("D", "建议打开节拍器，慢速练习"),
        };
        // The words were already set by the assignment above; Open leaves descText alone, and no
        // tip is spoken here.
        Open("练习结果", secondButton, level, replay, second);
        return level;
    }

    void Open(string title, string secondButton, string level, Action replay, Action second)
    {
        (titleText.Value, secondLabel.Value) = (title, secondButton);
        (scoreText.Value, scoreText.Size) = (level, 180);
        mascot.Sprite = level is "D" or "E" or "F" ? wondering : glad;
        (onReplay, onSecond) = (replay, second);
        Object.Active = true;
    }

    /// <summary>
    /// Grades that are not listed, "D" as well as "S", get the last words. ShowDrumResult, which
    /// can give "S", does not come here.
    /// </summary>
    void Comment(string level)
    {
        (string words, TTSPlayUtil.PlayType spoken) = level switch
        {
            "A+" or "A" or "B+" => ("弹的好棒，Quillo给你鼓掌！", TTSPlayUtil.PlayType.vq_endTip_A),
            "B" or "C+" or "C" => ("不错哦，继续练习，你能做的更好！", TTSPlayUtil.PlayType.vq_endTip_C),
            _ => ("集中精力再来一遍吧", TTSPlayUtil.PlayType.vq_endTip_F),
        };
        // Help from the voice meter is asked for only with the lowest comment. If there is some,
        // it replaces the words, and the spoken tip is left out because it would not match them.
        string help = spoken == TTSPlayUtil.PlayType.vq_endTip_F ? VoiceMeter.Help : null;
        descText.Value = help ?? words;
        if (help == null) TTSPlayUtil.Play(spoken);
    }

    public void onReplayClick()
    {
        // The card is hidden before the action runs, so an action that opens it again is not
        // undone.
        onCloseClick();
        onReplay?.Invoke();
    }

    public void onReportClick()
    {
        onCloseClick();
        onSecond?.Invoke();
    }

    public void onCloseClick() => Object.Active = false;
}
