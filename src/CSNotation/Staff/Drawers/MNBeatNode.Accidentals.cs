using com.quorble.BGT.structs;
using StageEngine;

namespace com.quorble.MusicalNotation;

// Accidentals, in columns left of the heads.
public partial class MNBeatNode
{
    Sprite Accidental(in NoteRender note) =>
        note.isAsc1 == 1 ? spriteSet.inflexionAsc
            : note.isDesc1 == 1 ? spriteSet.inflexionDesc
            : note.isReset1 == 1 ? spriteSet.inflexionReset
            : null;

    /// <summary>How far left of the heads accidentals reach.</summary>
    float accidentalsWidth;

    /// <summary>
    /// In which column left of the heads each accidental stands, from the top note down:
    /// one that would touch the one above it moves on.
    /// </summary>
    ref struct AccidentalColumns(Span<int> lowest)
    {
        readonly Span<int> lowest = lowest;
        public int Count;

        public int Place(int position)
        {
            int place = 0;
            while (place < Count && lowest[place] - position < 6) place++;
            if (place == lowest.Length) place--;
            lowest[place] = position;
            Count = Math.Max(Count, place + 1);
            return place;
        }
    }

    static bool HasAccidental(in NoteRender note) => note.isAsc1 + note.isDesc1 + note.isReset1 > 0;

    /// <summary>How far left of a beat its accidentals, turned heads, arpeggio and grace notes reach.</summary>
    public static float ReachLeft(in BeatRender beat, MNSpriteSet signs, float scale, float space)
    {
        var columns = new AccidentalColumns(stackalloc int[8]);
        float turned = 0;
        for (int i = (beat.noteRenderLinearArr?.Length ?? 0) - 1; i >= 0; i--)
        {
            ref NoteRender note = ref beat.noteRenderLinearArr[i];
            if (HasAccidental(note)) columns.Place(note.positionIndex);
            if (note.direction == 1) turned = signs.noteHeadQuarter.Pixels.width * scale;
        }
        bool hasGrace = beat.graceRender.length > 0 && beat.noteRenderArr[0].graceRender.transition == 0;
        float spaces = (hasGrace ? 1.3f : 0) + (beat.upArpeggio + beat.downArpeggio > 0 ? 0.9f : 0);
        return turned + columns.Count * (signs.inflexionAsc.Pixels.width * scale + 0.2f * space) + spaces * space;
    }

    void DrawAccidentals(NoteRender[] notes, float x, float scale)
    {
        accidentalsWidth = 0;
        float size = scale / globalScale, gap = 0.2f * spaceHeight * size, left = x;
        foreach (ref NoteRender note in notes.AsSpan()) if (note.direction == 1) left = x - W * size + Stem;
        var columns = new AccidentalColumns(stackalloc int[8]);
        float column = Width(spriteSet.inflexionAsc) * size;
        for (int i = notes.Length - 1; i >= 0; i--)
        {
            ref NoteRender note = ref notes[i];
            Sprite picture = Accidental(note);
            if (picture == null) continue;
            float right = left - gap - columns.Place(note.positionIndex) * (column + gap / 2);
            // The belly of a flat, not its middle, lies on the note.
            float y = Y(note.positionIndex) + (picture == spriteSet.inflexionDesc ? spaceHeight / 2 * size : 0);
            Pen.Picture(gameObject, picture, right, y, scale, scale, 1);
            accidentalsWidth = MathF.Max(accidentalsWidth, x - right + picture.Pixels.width * scale);
        }
    }
}
