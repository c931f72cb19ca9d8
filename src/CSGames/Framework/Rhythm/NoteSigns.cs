using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// What the picture of a written note lacks: its dot, the beam to the next note, the tie from the one before,
/// the number of a tuplet that begins with it.
/// </summary>
public sealed class NoteSigns : Component
{
    [TemplateField] Image beam, dot, tie;
    [TemplateField] Text tuplet;

    public Color Color { set => beam.Color = dot.Color = tuplet.Color = value; }

    /// <summary>A note by itself.</summary>
    public void Show(in BeatRender beat)
    {
        dot.Object.Active = beat.isDotted == 1;
        beam.Object.Active = tie.Object.Active = tuplet.Object.Active = false;
    }

    /// <summary>A note among others of a track.</summary>
    /// <param name="placeOf">How far along a beat of the track stands, in the units of the note's parent.</param>
    public void Show(RhythmGameNoteType picture, TrackRender track, int beat, Func<int, float> placeOf)
    {
        Show(track.beatRenderArr[beat]);
        float scale = Transform.LocalScale.x;
        tie.Object.Active = Stroke.IsTied(track, beat);
        if (tie.Object.Active) tie.Rect.SizeDelta = tie.Rect.SizeDelta with { x = (placeOf(beat) - placeOf(beat - 1)) / scale };
        beam.Object.Active = picture is RhythmGameNoteType.Eight_Mult_L or RhythmGameNoteType.Eight_Mult_M;
        float thickness = beam.Rect.SizeDelta.y;
        if (beam.Object.Active) beam.Rect.SizeDelta = new Vector2((placeOf(beat + 1) - placeOf(beat)) / scale + thickness / 2, thickness);
        WriteTuplet(tuplet, track, beat, last => (placeOf(last) - placeOf(beat)) / scale);
    }

    /// <summary>Writes the number of a tuplet over the middle of its notes, when it begins on this beat.</summary>
    /// <param name="sign">Its left end lies over the first note.</param>
    /// <param name="widthTo">How far it is to the last note.</param>
    public static void WriteTuplet(Text sign, TrackRender track, int beat, Func<int, float> widthTo)
    {
        MeasureRender measure = track.measureRenderArr[track.beatRenderArr[beat].measureRenderIndex];
        int tuplet = Array.IndexOf(measure.tupletIndexArr ?? [], beat - measure.beatOffsetLength);
        sign.Object.Active = tuplet >= 0;
        if (tuplet < 0) return;
        sign.Value = measure.tupletArr[tuplet].ToString(CultureInfo.InvariantCulture);
        sign.Rect.SizeDelta = sign.Rect.SizeDelta with { x = widthTo(beat + measure.tupletCountArr[tuplet] - 1) };
    }
}
