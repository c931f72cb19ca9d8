using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>How a note of a rhythm is drawn. Rests come first.</summary>
public enum NotePicture { Empty_Four, Empty_Two, Empty_All, All, Two, Two_Dot, Four, Eight_Single, Eight_Mult_L, Eight_Mult_M, Eight_Mult_R }

public static class NotePictures
{
    public static bool IsRest(this NotePicture picture) => picture <= NotePicture.Empty_All;

    /// <summary>Eighths of one measure that follow each other share a beam.</summary>
    public static NotePicture[] Of(BeatRender[] beats)
    {
        bool IsEighth(int i) => i >= 0 && i < beats.Length && beats[i].duration == 8 && beats[i].isEmpty != 1;
        bool IsBeamed(int i, int other) => IsEighth(other) && beats[other].measureRenderIndex == beats[i].measureRenderIndex;
        return [.. beats.Select((beat, i) => (beat.duration, beat.isEmpty == 1) switch
        {
            (1, true) => NotePicture.Empty_All,
            (2, true) => NotePicture.Empty_Two,
            (_, true) => NotePicture.Empty_Four,
            (1, _) => NotePicture.All,
            (2, _) => beat.isDotted == 1 ? NotePicture.Two_Dot : NotePicture.Two,
            (8, _) => (IsBeamed(i, i - 1), IsBeamed(i, i + 1)) switch
            {
                (false, false) => NotePicture.Eight_Single,
                (false, true) => NotePicture.Eight_Mult_L,
                (true, true) => NotePicture.Eight_Mult_M,
                _ => NotePicture.Eight_Mult_R,
            },
            _ => NotePicture.Four,
        })];
    }
}
