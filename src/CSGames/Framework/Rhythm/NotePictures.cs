/*
 * Chooses a picture for each beat from its duration, its rest flag and its neighbours, and cuts a
 * row of beats into groups by those pictures. The grouping asks for the pictures first and reads
 * only them to find where a beam begins or ends. Nothing is kept between calls.
 */
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>How a note of a rhythm is drawn. Rests come first.</summary>
public enum RhythmGameNoteType
{
    Empty_Four, Empty_Two, Empty_All,
    All, Two, Two_Dot, Four,
    Eight_Single, Eight_Mult_L, Eight_Mult_M, Eight_Mult_R,
    Sixteen,
}

public static class NotePictures
{
    /// <summary>
    /// Compares by declaration order, so a rest has to stay at or before Empty_All and a sounding
    /// note after it.
    /// </summary>
    public static bool IsRest(this RhythmGameNoteType picture) => picture <= RhythmGameNoteType.Empty_All;

    /// <summary>Each run of eighths under one beam, and whatever lies between two of them.</summary>
    public static List<List<BeatRender>> SplitEight_NodeDataByDuration(BeatRender[] beats)
    {
        RhythmGameNoteType[] pictures = SetNodeDataListSpriteType(beats);
        List<List<BeatRender>> groups = [];
        for (int i = 0; i < beats.Length; i++)
        {
            bool startsRun = pictures[i] is RhythmGameNoteType.Eight_Single or RhythmGameNoteType.Eight_Mult_L;
            // Four, Eight_Mult_L, Eight_Mult_R, Four, Four gives three groups of 1, 2 and 2 beats.
            // The test for 0 comes first because pictures[i - 1] doesn't exist there.
            if (i == 0 || startsRun || pictures[i - 1] is RhythmGameNoteType.Eight_Single or RhythmGameNoteType.Eight_Mult_R)
                groups.Add([]);
            groups[^1].Add(beats[i]);
        }
        return groups;
    }

    /// <summary>Eighths of one measure that follow each other share a beam.</summary>
    public static RhythmGameNoteType[] SetNodeDataListSpriteType(BeatRender[] beats)
    {
        bool IsEighth(int i) => i >= 0 && i < beats.Length && beats[i].duration == 8 && beats[i].isEmpty != 1;
        // Checks only the neighbour, whose bounds IsEighth tests before it is read; beat i is
        // already known to be a sounding eighth.
        bool IsBeamed(int i, int other) => IsEighth(other) && beats[other].measureRenderIndex == beats[i].measureRenderIndex;
        return [.. beats.Select((beat, i) => (beat.duration, beat.isEmpty == 1) switch
        {
            (1, true) => RhythmGameNoteType.Empty_All,
            (2, true) => RhythmGameNoteType.Empty_Two,
            (_, true) => RhythmGameNoteType.Empty_Four,
            (1, _) => RhythmGameNoteType.All,
            (2, _) => beat.isDotted == 1 ? RhythmGameNoteType.Two_Dot : RhythmGameNoteType.Two,
            (8, _) => (IsBeamed(i, i - 1), IsBeamed(i, i + 1)) switch
            {
                (false, false) => RhythmGameNoteType.Eight_Single,
                (false, true) => RhythmGameNoteType.Eight_Mult_L,
                (true, true) => RhythmGameNoteType.Eight_Mult_M,
                _ => RhythmGameNoteType.Eight_Mult_R,
            },
            ( >= 16, _) => RhythmGameNoteType.Sixteen,
            _ => RhythmGameNoteType.Four,
        })];
    }
}
