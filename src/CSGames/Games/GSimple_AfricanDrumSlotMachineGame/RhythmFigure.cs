using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>What stands in one place of a written rhythm: a note, a rest, or quick notes under one beam.</summary>
/// <param name="Size">How many beats of the score it writes.</param>
/// <param name="IsHeld">Tied to the note before; nobody strikes it.</param>
public readonly record struct RhythmFigure(RhythmFigure.Kind Look, int First, int Size, bool IsDotted, bool IsHeld)
{
    /// <summary>In the order of the machines' pictures.</summary>
    public enum Kind { Half, Quarter, Eighths, Sixteenths, Whole, Eighth, Sixteenth, Triplet, HalfRest, EighthRest, Rest }

    public int Last => First + Size - 1;
    public bool IsStruck => Look < Kind.HalfRest && !IsHeld;

    public static RhythmFigure[] Read(TrackRender track)
    {
        var figures = new List<RhythmFigure>();
        for (int beat = 0; beat < track.beatRenderLength; beat = figures[^1].Last + 1)
        {
            int size = BeamFrom(track, beat);
            bool isDotted = track.beatRenderArr[beat].isDotted == 1;
            figures.Add(new(LookOf(track.beatRenderArr[beat], size), beat, size, isDotted, Stroke.IsTied(track, beat)));
        }
        return [.. figures];
    }

    static Kind LookOf(in BeatRender beat, int size) => (beat.isEmpty == 1, beat.duration, size) switch
    {
        (true, 1 or 2, _) => Kind.HalfRest,
        (true, 4, _) => Kind.Rest,
        (true, _, _) => Kind.EighthRest,
        (_, 1, _) => Kind.Whole,
        (_, 2, _) => Kind.Half,
        (_, 4, _) => Kind.Quarter,
        (_, _, 2) => Kind.Eighths,
        (_, _, 3) => Kind.Triplet,
        (_, _, 4) => Kind.Sixteenths,
        (_, 8, _) => Kind.Eighth,
        _ => Kind.Sixteenth,
    };

    /// <summary>How many equal notes from this one on fill one quarter of the measure and are all struck; else 1.</summary>
    static int BeamFrom(TrackRender track, int first)
    {
        BeatRender[] beats = track.beatRenderArr;
        BeatRender beat = beats[first];
        int size = (beat.duration, beat.nTuplet) switch { (8, 3) => 3, (8, 0) => 2, (16, 0) => 4, _ => 1 };
        MeasureRender measure = track.measureRenderArr[beat.measureRenderIndex];
        if (size == 1 || measure.denominator > 4 || first + size > beats.Length) return 1;
        float quarters = (beat.beatOffsetTime - measure.measureOffsetTime) / (size * beat.beatTime);
        bool isOnQuarter = MathF.Abs(quarters - MathF.Round(quarters)) < 0.01f;
        return isOnQuarter && Enumerable.Range(first, size).All(IsAlike) ? size : 1;

        bool IsAlike(int other) => beats[other].isEmpty != 1
            && !Stroke.IsTied(track, other)
            && MathF.Abs(beats[other].beatTime - beat.beatTime) < 0.001f;
    }
}
