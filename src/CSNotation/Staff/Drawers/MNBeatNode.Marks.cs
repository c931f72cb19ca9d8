/*
 * Draws what surrounds a beat's heads once heads and accidentals are in place: marks, fingers,
 * dynamics, pedal signs, slides and grace notes. drawBeatEffect first sets two borders, roomAbove
 * and roomBelow, from the stem's ends and the staff; each stacked mark is placed beyond a border
 * and pushes it outwards, so the order of calls decides which mark stands nearer the notes.
 * Arpeggio, slides and grace notes also read accidentalsWidth, so DrawAccidentals must have run
 * for the same beat. drawGraceRender is called separately, after the marks, and does not use the
 * borders.
 */
using com.quorble.BGT.structs;
using StageEngine;

namespace com.quorble.MusicalNotation;

// What stands around the notes of a beat: marks, fingers, dynamics, slides, grace notes.
public partial class MNBeatNode
{
    /// <summary>Where the next mark above and below may begin. Each mark moves its border on, so none covers another.</summary>
    float roomAbove, roomBelow;

    /// <summary>
    /// Measured from the node's origin, the left edge of the heads, so this is the centre of a head
    /// that is not turned to the other side of the stem.
    /// </summary>
    float Middle => W / 2;
    float Gap => 0.35f * spaceHeight;

    /// <summary>
    /// The borders begin half a space beyond the stem's ends but never inside the staff, which
    /// reaches from 0 to 4 spaces. With startY at 1 space and endY at 4.5, roomAbove becomes 5 and
    /// roomBelow, 0.5 by the notes, becomes 0. Must run before any mark, or marks stack on the
    /// borders of an earlier drawing.
    /// </summary>
    public void drawBeatEffect()
    {
        roomAbove = MathF.Max(MathF.Max(beatRender.startY, beatRender.endY) + spaceHeight / 2, 4 * spaceHeight);
        roomBelow = MathF.Min(MathF.Min(beatRender.startY, beatRender.endY) - spaceHeight / 2, 0);
        // A voice part never reaches drawDynamic, so it leaves the flag as it is.
        if (!isVoicePart) drewDynamic = false;
        if (HasNotes) DrawNoteMarks();
        drawPedal();
    }

    /// <summary>
    /// Stacked marks go from the heads outwards in this order, so fingers lie beyond articulations
    /// and a dynamic beyond the fingers; the pedal sign, drawn after this returns, lies beyond them
    /// all when below. Voice parts stop before slides, fingers and dynamics.
    /// </summary>
    void DrawNoteMarks()
    {
        drawSimpleEffects();
        drawArpeggio();
        drawGhost();
        drawTapping();
        drawTremoloPicking();
        drawBreath();
        drawTenuto();
        if (isVoicePart) return;
        drawSlide();
        drawHandFlag();
        drawDynamic();
    }

    /// <summary>
    /// One marked note is enough, so a chord gets a single sign however many of its notes carry the
    /// mark.
    /// </summary>
    bool HasMark(Func<NoteRender, bool> mark)
    {
        for (int i = 0; i < beatRender.length; i++)
            if (mark(beatRender.noteRenderArr[i])) return true;
        return false;
    }

    /// <summary>Next to what is there already, on the side of the heads or the one asked for.</summary>
    /// <param name="side">1 above, -1 below, 0 away from the stem.</param>
    public SceneObject _drawSimpleEffect(Sprite picture, float det, int side, float scale)
    {
        if (side == 0) side = IsUp ? -1 : 1;
        // The picture is centred on y, hence the half heights. With roomAbove at 4 spaces, det
        // 0.35 and a height of 1, y is 4.85 and the border moves to 5.35.
        float height = Height(picture) * scale, y;
        if (side > 0)
        {
            y = roomAbove + det + height / 2;
            roomAbove = y + height / 2;
        }
        else
        {
            y = roomBelow - det - height / 2;
            roomBelow = y - height / 2;
        }
        return Pen.Picture(gameObject, picture, Middle, y, globalScale * scale, globalScale * scale);
    }

    public void drawSimpleEffects()
    {
        if (HasMark(static note => note.isStaccato == 1)) DrawStaccato();
        if (HasMark(static note => note.isAccented == 1)) _drawSimpleEffect(spriteSet.accented, Gap, 0, 1);
        if (HasMark(static note => note.isHeavyAccented == 1)) _drawSimpleEffect(spriteSet.heavyAccented, Gap, 0, 1);
        if (beatRender.isRasguedo == 1) _drawSimpleEffect(spriteSet.rasg, Gap, 1, 0.6f);
        if (beatRender.Fermata == 1) _drawSimpleEffect(spriteSet.fermata, Gap, 1, 1);
    }

    protected virtual void DrawStaccato() => DrawBesideHead(spriteSet.dotted);

    /// <summary>A step away from the outer head, in a space while it is inside the staff. Without a picture a short line.</summary>
    void DrawBesideHead(Sprite picture)
    {
        // Positions count lines and spaces from the bottom line, 0, to the top line, 8, so even
        // ones in that range are lines. With the stem up and the lowest note at 4, the mark goes
        // to 2, a line, and so on to 1; from a note at 5 it stays at 3. The border is then moved
        // one position past the mark, but does not decide where the mark stands.
        int side = IsUp ? -1 : 1, position = (IsUp ? beatRender.minPositionIndex : beatRender.maxPositionIndex) + 2 * side;
        if (position is >= 0 and <= 8 && position % 2 == 0) position += side;
        if (side > 0) roomAbove = MathF.Max(roomAbove, Y(position + 1));
        else roomBelow = MathF.Min(roomBelow, Y(position - 1));
        if (picture != null) Draw(picture, Middle, Y(position));
        else Pen.Box(gameObject, 0, Y(position) - LedgerThickness / 2, W, LedgerThickness);
    }

    public void drawTenuto()
    {
        if (beatRender.isTenuto == 1) DrawBesideHead(null);
    }

    public void drawTapping()
    {
        if (beatRender.isTapping == 1) _drawSimpleEffect(spriteSet.plus, Gap, 1, 0.8f);
    }

    public void drawBreath()
    {
        if (beatRender.isBreath != 1) return;
        // The last beat shares its room with the bar line.
        bool isLast = beatRender.beatInMeasureIndex == measureRender.length - 1;
        // Halfway between the head's right edge and the beat's end, but at least 0.45 spaces from
        // the head.
        float x = isLast ? W + 0.45f * spaceHeight : MathF.Max(W + 0.45f * spaceHeight, (W + beatRender.beatWidth) / 2);
        Draw(spriteSet.breath, x, MathF.Max(4.7f * spaceHeight, isLast ? roomAbove : 0));
    }

    public void drawPedal()
    {
        // A start wins if a beat has both. Rests get pedal signs too, as this is called outside
        // the check for notes.
        Sprite picture = beatRender.isPedalStart == 1 ? spriteSet.pedalStart : beatRender.isPedalStop == 1 ? spriteSet.pedalStop : null;
        if (picture == null) return;
        // All of them on one level, as far as the notes allow.
        roomBelow = MathF.Min(roomBelow, -3 * spaceHeight);
        _drawSimpleEffect(picture, Gap, -1, 0.8f);
    }

    public void drawArpeggio()
    {
        if (beatRender.length < 2 || beatRender.upArpeggio == 0 && beatRender.downArpeggio == 0) return;
        Sprite wave = spriteSet.arpeggio;
        float low = Y(beatRender.minPositionIndex - 1), high = Y(beatRender.maxPositionIndex + 1),
            x = -accidentalsWidth - 0.6f * spaceHeight;
        // Rounding up and then dividing makes the pieces fill the span exactly, squeezed rather
        // than stretched: 2.5 wave heights give 3 pieces of about 0.83 each. The span is never
        // zero, since low and high lie one position beyond the outer notes.
        int pieces = (int)MathF.Ceiling((high - low) / Height(wave));
        float piece = (high - low) / pieces;
        for (int i = 0; i < pieces; i++)
            Pen.Picture(gameObject, wave, x, low + (i + 0.5f) * piece, globalScale, piece / wave.Pixels.height);
    }

    public void drawGhost()
    {
        for (int i = 0; i < beatRender.length; i++)
        {
            ref NoteRender note = ref beatRender.noteRenderArr[i];
            if (note.isGhost != 1) continue;
            float left = HeadX(note), y = Y(note.positionIndex);
            // The last argument anchors the picture by its right edge (1) or left edge (0), so the
            // signs grow away from the head. HeadX keeps them beside a turned head.
            Draw(spriteSet.ghostL, left - 0.1f * spaceHeight, y, 1);
            Draw(spriteSet.ghostR, left + W + 0.1f * spaceHeight, y, 0);
        }
    }

    public void drawTremoloPicking()
    {
        int value = 0;
        // The first note with a value decides for the whole chord.
        for (int i = 0; i < beatRender.length && value == 0; i++) value = beatRender.noteRenderArr[i].isTremoloPicking;
        if (value == 0) return;
        Sprite picture = value switch { 32 => spriteSet.tremolo3, 16 => spriteSet.tremolo2, _ => spriteSet.tremolo1 };
        // A whole note has no stem, so the sign is centred on the head; otherwise it sits on the
        // middle of the stem's thickness.
        float x = beatRender.duration == 1 ? Middle : IsUp ? W - Stem / 2 : Stem / 2;
        Draw(picture, x, IsUp ? Y(beatRender.maxPositionIndex + 3.8f) : Y(beatRender.minPositionIndex - 3.8f));
    }

    // Slides

    public void drawSlide()
    {
        for (int i = 0; i < beatRender.length; i++)
        {
            ref NoteRender note = ref beatRender.noteRenderArr[i];
            if (note.slide == 0) continue;
            int target = 0;
            // Types 1 and 2 lead to the top note of the next beat and are left out if that is a
            // rest or past beatCount. The others need no target.
            if (note.slide <= 2)
            {
                int next = beatRender.beatRenderIndex + 1;
                if (next >= beatCount || beatRenderArr[next].noteRenderLinearArr is not { Length: > 0 } notes) continue;
                target = notes[^1].positionIndex;
                if (target == 0) continue;
            }
            _drawSlide(note.slide, note.positionIndex, target);
        }
    }

    public void _drawSlide(int slideType, int positionIndex, int toPositionIndex)
    {
        // Types 4 and 8 come in from the left, from two positions above or below; 16 and 32 leave
        // to the right, rising or falling by two.
        float gap = 0.25f * spaceHeight, right = W + gap, left = -accidentalsWidth - gap;
        (float x1, float y1, float x2, float y2) = slideType switch
        {
            1 or 2 => (right, Y(positionIndex), beatRender.beatWidth - gap, Y(toPositionIndex)),
            4 => (left - W, Y(positionIndex + 2), left, Y(positionIndex)),
            8 => (left - W, Y(positionIndex - 2), left, Y(positionIndex)),
            16 => (right, Y(positionIndex), right + W, Y(positionIndex + 2)),
            32 => (right, Y(positionIndex), right + W, Y(positionIndex - 2)),
            _ => default,
        };
        // An unknown type yields four zeros and so no line; neither does a next beat too close to
        // leave room between the gaps.
        if (x2 > x1) Pen.Line(gameObject, x1, y1, x2, y2, StemThickness);
    }

    // Fingers and dynamics

    /// <summary>
    /// Of two staves the upper has them above. A staff alone has them below, unless words stand there or they are a second hand's.
    /// </summary>
    protected virtual bool HasFingersAbove => !isCombineTrack && (combineTrackIndex != -1 || hasLyrics || HasSecondFingering);

    /// <summary>
    /// Only the highest note with fingers is asked. If none has any, FindLast gives a default note
    /// whose fingerArr is null, which does not match.
    /// </summary>
    bool HasSecondFingering =>
        Array.FindLast(beatRender.noteRenderLinearArr, static note => note.fingerArr is { Length: > 0 }).fingerArr is [-2, ..];

    protected virtual float FingerScale => 0.7f;

    public void drawHandFlag()
    {
        bool isAbove = HasFingersAbove;
        for (int i = 0; i < beatRender.length; i++)
        {
            // Above, the lowest note's finger comes first; below, the highest.
            ref NoteRender note = ref beatRender.noteRenderLinearArr[isAbove ? i : beatRender.length - 1 - i];
            if (note.fingerArr is not { Length: > 0 } fingers) continue;
            // A leading -2 is a marker, not a finger, so the entry after it is drawn. A lone -2
            // stays and fails the range check below.
            int finger = fingers[0] == -2 && fingers.Length > 1 ? fingers[1] : fingers[0];
            if (finger is >= 0 and < 9 && spriteSet.indexSpriteMap[Digits[finger + 1]] is { } digit)
                _drawSimpleEffect(digit, 0.25f * spaceHeight, isAbove ? 1 : -1, FingerScale);
        }
    }

    /// <summary>The sign that a beat gets because it is louder or softer than the notes before; null for most.</summary>
    public static Sprite DynamicOf(BeatRender[] beats, int index, MNSpriteSet signs)
    {
        if (beats[index].isEmpty == 1) return null;
        // Rests are skipped, and with no earlier note the level counts as 5. So 5, rest, 5 gives
        // no sign, while 5, 7, 5 gives ff and then mf.
        int dynamic = beats[index].noteRenderArr[0].dynamic, before = index - 1;
        while (before >= 0 && beats[before].isEmpty == 1) before--;
        if (dynamic == (before < 0 ? 5 : beats[before].noteRenderArr[0].dynamic)) return null;
        return dynamic switch
        {
            1 => signs.dynamic_ppp,
            2 => signs.dynamic_pp,
            3 => signs.dynamic_p,
            4 => signs.dynamic_mp,
            6 => signs.dynamic_f,
            7 => signs.dynamic_ff,
            8 => signs.dynamic_fff,
            _ => signs.dynamic_mf,
        };
    }

    public void drawDynamic()
    {
        // Only a change of level draws a sign and sets drewDynamic.
        if (DynamicOf(beatRenderArr, beatRender.beatRenderIndex, spriteSet) is not { } picture) return;
        drewDynamic = true;
        // Below the staff on one level, above it where words are sung.
        if (hasLyrics) roomAbove = MathF.Max(roomAbove, 4.5f * spaceHeight);
        else roomBelow = MathF.Min(roomBelow, -spaceHeight);
        SceneObject sign = _drawSimpleEffect(picture, Gap, hasLyrics ? 1 : -1, 0.9f);
        // A slur rises from the middle of the head, so the sign ends before it.
        if (hasLyrics && beatRender.isTorus == 1 && !IsUp) sign.Transform.LocalPosition -= new Vector3(Width(picture) * 0.45f, 0, 0);
    }

    // Grace notes

    public void drawGraceRender()
    {
        BeatRender1 grace = beatRender.graceRender;
        if (grace.length == 0 || grace.noteRenderLinearArr is not { Length: > 0 } notes || !HasNotes) return;
        // The last note that has a grace duration decides; if none has, the small notes stand
        // before the beat.
        bool isAtEnd = false;
        foreach (ref NoteRender note in beatRender.noteRenderLinearArr.AsSpan())
            if (note.graceRender.duration != 0) isAtEnd = note.graceRender.transition != 0;

        float scale = 0.6f * globalScale, head = Width(HeadPicture(grace.duration)) * 0.6f, stem = StemThickness * 0.8f;
        float x = (isAtEnd ? beatRender.beatWidth : -accidentalsWidth) - head - 0.6f * spaceHeight;
        foreach (ref NoteRender note in notes.AsSpan())
            Pen.Picture(gameObject, HeadPicture(grace.duration), x + head / 2 - note.direction * (head - stem),
                Y(note.positionIndex), scale, scale);

        // DrawAccidentals overwrites accidentalsWidth with the reach of the small notes' signs, so
        // the main notes' value is put back afterwards.
        float mainAccidentals = accidentalsWidth;
        DrawAccidentals(notes, x, scale);
        accidentalsWidth = mainAccidentals;

        // Relies on the linear array running from the lowest note to the highest.
        int low = notes[0].positionIndex, high = notes[^1].positionIndex;
        if (grace.duration >= 2)
        {
            // The small stem always points up, whatever the main stem does, and ends 2.3 spaces
            // above the highest small note.
            float end = Y(high) + 2.3f * spaceHeight, right = x + head;
            Pen.Box(gameObject, right - stem, Y(low), stem, end - Y(low));
            if (grace.duration > 4) DrawFlag(grace.duration, 1, right, end, scale);
            Pen.Line(
                gameObject, right - 0.55f * spaceHeight, end - 1.3f * spaceHeight,
                right + 0.55f * spaceHeight, end - 0.5f * spaceHeight, stem);
        }

        // A slur from the small note to the main one, or from that to the small one at the end.
        float graceEnd = Y(low) - 0.5f * spaceHeight, mainEnd = Y(beatRender.minPositionIndex);
        // Heads at equal height take the last branch, with the slur ending below the main head.
        if (isAtEnd)
            Pen.Arc(gameObject, spriteSet.tile, W, mainEnd - 0.6f * spaceHeight, x + head / 2, graceEnd, 0.6f * spaceHeight, false);
        // To the side of a lower head, below a higher one.
        else if (mainEnd < Y(low))
            Pen.Arc(
                gameObject, spriteSet.tile, x + head / 2, graceEnd, -0.15f * spaceHeight, mainEnd + 0.1f * spaceHeight,
                0.35f * spaceHeight, false);
        else Pen.Arc(gameObject, spriteSet.tile, x + head / 2, graceEnd, W / 3, mainEnd - 0.65f * spaceHeight, 0.5f * spaceHeight, false);
    }
}
