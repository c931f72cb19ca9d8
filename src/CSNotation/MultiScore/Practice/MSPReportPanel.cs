/*
 * Turns the results of a run into a pitch and a rhythm mark of up to 100 each, and picks advice
 * for them by thresholds. ScoresOf counts for both calScore, which adds the marks, and
 * showScoreDetailsPanel, which displays them. Report and legend are two faces under one object,
 * and closePanel hides all three.
 */
using com.quorble.Audio;
using StageEngine;

namespace MultiScore;

/// <summary>The report of a run: points and advice for pitch and rhythm, or what the colours of the notes mean.</summary>
public sealed class MSPReportPanel : Component
{
    [TemplateField] SceneObject scorePanel, iconPanel;
    [TemplateField] Text pitchScore, pitchAdvice, rhythmScore, rhythmAdvice;

    /// <summary>Pitch and rhythm together, from 0 to 200.</summary>
    public static int calScore(Dictionary<string, PlayResult> results)
    {
        (int pitch, int rhythm) = ScoresOf(results);
        return pitch + rhythm;
    }

    static (int Pitch, int Rhythm) ScoresOf(Dictionary<string, PlayResult> results)
    {
        float right = results.Values.Count(result => result.status != BeatVerdict.Missed);
        float onTime = results.Values.Count(result => result.status == BeatVerdict.OnTime);
        // This also catches an empty dictionary, so neither division below can meet a zero.
        if (right == 0) return (0, 0);
        int pitch = (int)MathF.Ceiling(right / results.Count * 100);
        // Half the mark rests on pitch. Of four results, three not missed and two on time give
        // pitch 75 and rhythm 71: 2 / 3 * 50 is 33.3, the integer division 75 / 2 adds 37, and
        // 70.3 is rounded up.
        return (pitch, (int)MathF.Ceiling(onTime / right * 50 + pitch / 2));
    }

    public void showScoreDetailsPanel(Dictionary<string, PlayResult> results)
    {
        (int pitch, int rhythm) = ScoresOf(results);
        (pitchScore.Value, rhythmScore.Value) = (pitch.ToString(), rhythm.ToString());
        pitchAdvice.Value = pitch switch
        {
            >= 70 => "哇，你的音准弹的很准哦",
            >= 40 => "加油弹的更好吧，要注意演奏的音准哦",
            _ => "错音比较多，建议通过分手、唱谱等方式提升乐谱熟练度",
        };
        rhythmAdvice.Value = rhythm switch
        {
            >= 80 => "弹的很棒哦，节奏很稳",
            >= 40 => "注意节拍节奏，你能做的更好",
            _ => "建议打开节拍器，慢速练习",
        };
        Object.Active = scorePanel.Active = true;
    }

    public void showBeatIconPanel() => Object.Active = iconPanel.Active = true;

    public void closePanel() => Object.Active = iconPanel.Active = scorePanel.Active = false;
}
