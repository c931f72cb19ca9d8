using com.quorble.BGT.structs;
using StageEngine;

// How a beat is played: strokes, slurs to the next beat, bends, harmonics and muting.
public sealed partial class CCBeatNode
{
    void DrawEffects()
    {
        drawArpeggio();
        drawHPS();
        bool isMuted = false;
        foreach (ref readonly NoteRender note in Notes)
        {
            if (note.bendRender.type != 0) _drawBend(note.bendRender.type, Row(note.index));
            if (note.harmonic != 0 && !hasStroke) _drawHarmonic(note.harmonic, Row(note.index));
            isMuted |= note.isPalmMute != 0;
        }
        if (isMuted && !hasStroke) _drawPalmMute();
    }

    void drawArpeggio()
    {
        if (Notes.Length < 2 || !hasStroke) return;
        float low = float.MaxValue, high = float.MinValue;
        foreach (ref readonly NoteRender note in Notes) (low, high) = (MathF.Min(low, Row(note.index)), MathF.Max(high, Row(note.index)));
        bool isSpread = beatRender.upStroke is >= 1 and <= 16 || beatRender.downStroke is >= 1 and <= 16;
        _drawStroke(low - radius, high + radius, beatRender.upStroke != 0, isSpread);
    }

    void _drawStroke(float bottom, float top, bool isUp, bool isSpread)
    {
        float width = isSpread ? Width(spriteSet.arpeggioSprite) : scaleSizeFlag ? 3 : 4;
        float x = matchChord ? radius : -width / 2;
        if (isSpread) Stretch(spriteSet.arpeggioSprite, x, (bottom + top) / 2, width, top - bottom);
        else Bar(x, (bottom + top) / 2, width, top - bottom);
        Draw(isUp ? spriteSet.uparrowSprite : spriteSet.downarrowSprite, x, isUp ? top : bottom);
    }

    /// <summary>Hammer-ons, pull-offs and slides: an arc for each note, and a label over the topmost.</summary>
    void drawHPS()
    {
        if (beatRender.beatRenderIndex + 1 >= beatCount) return;
        ref BeatRender next = ref beatRenderArr[beatRender.beatRenderIndex + 1];
        int labelled = int.MaxValue;
        Sprite label = null;
        foreach (ref readonly NoteRender note in Notes)
        {
            if (note.slide == 0 && note.isHammerOnOrPullOff == 0) continue;
            if (!TryNoteOn(next, note.index, out int nextFret) || nextFret == note.fret) continue;
            ArcAbove(radius, beatRender.beatWidth, ArcTop(note.index));
            if (note.index >= labelled) continue;

            labelled = note.index;
            Sprite slur = note.fret < nextFret ? spriteSet.hammerOnOrPullOff2Sprite : spriteSet.hammerOnOrPullOff1Sprite;
            label = note.slide != 0 ? spriteSet.slideSprite : slur;
        }
        if (label != null) Draw(label, beatRender.beatWidth / 2 + radius, ArcTop(labelled) + Height(label) / 2, fretScale);
    }

    float ArcTop(int stringIndex) => radius + Row(stringIndex) + ArcHeight;

    void _drawBend(int type, float y)
    {
        Sprite sign = CCStaveSpriteSet.Of(spriteSet.bendSpriteMap, (char)('0' + type));
        Draw(sign, 2 * radius + Width(sign) / 2 - (type >= 3 ? 8 : 0), y + Height(sign) / 2);
    }

    void _drawHarmonic(int kind, float y)
    {
        Sprite sign = kind == 1 ? spriteSet.harmonic1Sprite : spriteSet.harmonic2Sprite;
        Draw(sign, -Width(sign) / 2, y, fretScale);
    }

    void _drawPalmMute() => Draw(spriteSet.palmMuteSprite, radius, radius + Row(0) + Height(spriteSet.palmMuteSprite), fretScale * 0.8f);
}
