using System.Text;
using com.quorble.BGT.structs;

namespace CSGames;

public static class BgtExtend
{
    /// <summary>By the digit of the numbered notation.</summary>
    public static readonly string[] pitchNameArr = ["0", "do", "re", "mi", "fa", "sol", "la", "ti", "8", "9", "10"];

    /// <summary>"do" for 1 to "ti" for 7, then "do" again; empty for a rest.</summary>
    public static string StepName(int step) => step > 0 ? pitchNameArr[(step - 1) % 7 + 1] : "";

    /// <summary>Writes every beat of a laid-out score into the log.</summary>
    public static void BgtLog(MusicScoreRender score)
    {
        for (int track = 0; track < score.trackRenderArr.Length; track++)
            foreach (var (beat, index) in (score.trackRenderArr[track].beatRenderArr ?? []).Select((beat, index) => (beat, index)))
            {
                var text = new StringBuilder(
                    $"..{track}....{index}.........isEmpty={beat.isEmpty}......beatTime=={beat.beatTime}....."
                        + $"是否浮点={beat.isDotted}......是否双浮点={beat.isDoubleDotted}.....duration=={beat.duration}.........."
                        + $"pitchArr=={CString.ToStr(beat.pitchArr)}.......noteRenderArr.numbered==");
                text.AppendJoin(
                    ',',
                    (beat.noteRenderArr ?? []).Select(note =>
                        $"{note.octave}__{note.numbered}__{pitchNameArr[note.numbered]}___{note.positionIndex}"));
                Platform.Log(LogKind.Log, text.Append(".........").ToString());
            }
    }
}
