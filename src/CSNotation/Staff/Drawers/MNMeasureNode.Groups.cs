using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

// Beams, tuplets and the further voices of a measure.
public partial class MNMeasureNode
{
    float HeadWidth => isGameMode ? spaceHeight : Width(spriteSet.noteHeadQuarter);
    float Stem => isGameMode ? stemWidth : StemThickness;

    /// <summary>The middle of a stem.</summary>
    float StemX(in BeatRender beat, bool isUp) => beat.beatOffsetMeasureWidth + (isUp ? HeadWidth - Stem / 2 : Stem / 2);

    protected void DrawGroups()
    {
        drawNoteBar(measureRender.beatOffsetLength, beatRenderArr);
        drawTuplet(measureRender.beatOffsetLength, beatRenderArr);
        drawVoiceArr();
    }

    /// <summary>A rest at the edge of a group stays outside the beam, one between notes lies under it.</summary>
    public void drawNoteBar(int beatOffsetLength, BeatRender[] beats, bool isVoiceArr = false, in MeasureRender1 measureRender1 = default)
    {
        (int[] groups, int groupCount) = isVoiceArr
            ? (measureRender1.lineGroupArr, measureRender1.lineGroupLength)
            : (measureRender.lineGroupArr, measureRender.lineGroupLength);
        int first = beatOffsetLength;
        for (int g = 0; g < groupCount; g++)
        {
            int end = first + groups[g], from = first, to = end;
            while (from < to && beats[from].isEmpty == 1) from++;
            while (to > from && beats[to - 1].isEmpty == 1) to--;
            if (to - from > 1) drawGroup(from, to - from, beats);
            first = end;
        }
    }

    public void drawGroup(int index, int length, BeatRender[] beats)
    {
        ref BeatRender first = ref beats[index], last = ref beats[index + length - 1];
        bool isUp = first.direction >= 1;
        float x1 = StemX(first, isUp), x2 = StemX(last, isUp), y1 = first.endY * endYScale, y2 = last.endY * endYScale;
        float slope = (y2 - y1) / (x2 - x1), step = isUp ? -0.75f * spaceHeight : 0.75f * spaceHeight, stub = HeadWidth;

        DrawPiece(x1, x2, 0);
        for (int value = 16, level = 1; value <= 128; value *= 2, level++)
            for (int i = index; i < index + length; i++)
            {
                if (!Has(beats[i], value)) continue;
                int from = i;
                while (i + 1 < index + length && Has(beats[i + 1], value)) i++;
                float left = StemX(beats[from], isUp), right = StemX(beats[i], isUp);
                // One alone gets a stub, towards the longer value of its beat.
                if (from == i) (left, right) = PointsLeft(beats, from, index, index + length) ? (left - stub, left) : (left, left + stub);
                DrawPiece(left, right, level * step);
            }

        void DrawPiece(float left, float right, float off)
        {
            float from = left - Stem / 2, to = right + Stem / 2;
            InkTail(Pen.Beam(gameObject, from, y1 + slope * (from - x1) + off, to, y1 + slope * (to - x1) + off, BeamThickness));
        }
    }

    static bool Has(in BeatRender beat, int value) => beat.isEmpty != 1 && beat.duration >= value;

    static bool PointsLeft(BeatRender[] beats, int i, int start, int end)
    {
        if (i == start) return false;
        if (i == end - 1) return true;
        return beats[i + 1].duration < beats[i - 1].duration || beats[i - 1].isDotted == 1;
    }

    // Tuplets

    public void drawTuplet(int beatOffsetLength, BeatRender[] beats, bool isVoiceArr = false, in MeasureRender1 measureRender1 = default)
    {
        (int[] numbers, int[] starts, int[] counts, int tupletCount) = isVoiceArr
            ? (measureRender1.tupletArr, measureRender1.tupletIndexArr, measureRender1.tupletCountArr, measureRender1.tupletLength)
            : (measureRender.tupletArr, measureRender.tupletIndexArr, measureRender.tupletCountArr, measureRender.tupletLength);
        for (int j = 0; j < tupletCount; j++) DrawTuplet(beats, beatOffsetLength + starts[j], counts[j], numbers[j]);
    }

    void DrawTuplet(BeatRender[] beats, int index, int count, int number)
    {
        int from = index, to = index + count - 1;
        while (from < to && beats[from].isEmpty == 1) from++;
        while (to > from && beats[to].isEmpty == 1) to--;

        bool isBeamed = true;
        for (int i = index; i < index + count; i++)
            isBeamed &= beats[i].duration >= 8 && beats[i].isEmpty != 1 && beats[i].groupNum == beats[index].groupNum;
        bool isAbove = IsTupletAbove(beats.AsSpan(index, count));
        float side = isAbove ? 1 : -1;
        float x1 = beats[index].beatOffsetMeasureWidth, x2 = beats[index + count - 1].beatOffsetMeasureWidth + HeadWidth;
        float y1 = EndOf(beats[from]), y2 = EndOf(beats[to]), slope = x2 > x1 ? (y2 - y1) / (x2 - x1) : 0;
        float clear = 0;
        for (int i = from; i <= to; i++)
            clear = MathF.Max(clear, side * (EndOf(beats[i]) - y1 - slope * (beats[i].beatOffsetMeasureWidth - x1)));
        float off = side * (clear + 0.9f * spaceHeight);
        // Never inside the staff.
        float lowest = MathF.Min(side * (y1 + off), side * (y2 + off)), edge = isAbove ? 4.9f * spaceHeight : 0.9f * spaceHeight;
        if (!isBeamed && lowest < edge)
        {
            for (int i = from; i <= to; i++) edge = MathF.Max(edge, side * EndOf(beats[i]) + 0.9f * spaceHeight);
            (y1, y2, slope, off) = (side * edge, side * edge, 0, 0);
        }
        y1 += off;
        y2 += off;

        float digits = DigitsWidth(number, spriteSet.indexSpriteMap) * 0.8f, middle = (x1 + x2) / 2, height = (y1 + y2) / 2;
        DrawDigits(gameObject, number, spriteSet.indexSpriteMap, middle - digits / 2, height, 0.8f, Color.black);
        float gap = digits / 2 + 0.3f * spaceHeight, tick = -side * 0.7f * spaceHeight;
        Pen.Line(gameObject, x1, y1, middle - gap, height - slope * gap, StemThickness);
        Pen.Line(gameObject, middle + gap, height + slope * gap, x2, y2, StemThickness);
        Pen.Line(gameObject, x1, y1, x1, y1 + tick, StemThickness);
        Pen.Line(gameObject, x2, y2, x2, y2 + tick, StemThickness);

        float EndOf(in BeatRender beat)
        {
            if (beat.isEmpty == 1) return isAbove ? 4 * spaceHeight : 0;
            float end = beat.endY * endYScale;
            return isAbove ? MathF.Max(beat.startY + spaceHeight / 2, end) : MathF.Min(beat.startY - spaceHeight / 2, end);
        }
    }

    /// <summary>On the side of the stems; where they differ, on the side that has more room.</summary>
    bool IsTupletAbove(ReadOnlySpan<BeatRender> beats)
    {
        ref readonly BeatRender first = ref beats[0];
        int side = Math.Sign(first.direction);
        if (side == Math.Sign(beats[^1].direction)) return side >= 0 || first.isEmpty == 1;
        float low = float.MaxValue, high = float.MinValue;
        foreach (ref readonly BeatRender beat in beats)
        {
            (float start, float end) = beat.isEmpty == 1 ? (0, 0) : (beat.startY, beat.endY * endYScale);
            low = MathF.Min(low, MathF.Min(start, end));
            high = MathF.Max(high, MathF.Max(start, end));
        }
        return high - 4 * spaceHeight < -low;
    }

    // Voices

    public void drawVoiceArr()
    {
        for (int i = 0; i < measureRender.voiceNum; i++)
        {
            int number = measureRender.voiceIndexArr[i];
            if (voiceShowArr == null || number >= voiceShowArr.Length || voiceShowArr[number] == -1) continue;
            MeasureRender1 voice = measureRender.voiceArr[i];
            voice.beatRenderArr = BesideFirstVoice(voice.beatRenderArr);
            for (int j = 0; j < voice.length; j++)
            {
                BeatRender beat = voice.beatRenderArr[j];
                beat.beatRenderIndex = j;
                beat.beatOffsetWidth -= measureRender.measureOffsetWidth + cursorOffsetWidth;
                SceneObject node = createBeatNode(beat, voice.length, voice, voice.beatRenderArr, number);
                gameObject.addChild(node);
                OnVoiceBeat(number, j, node);
            }
            drawNoteBar(0, voice.beatRenderArr, true, voice);
            drawTuplet(0, voice.beatRenderArr, true, voice);
        }
    }

    /// <summary>Heads a step above or below one of the first voice would lie on it; they move to its right.</summary>
    BeatRender[] BesideFirstVoice(BeatRender[] beats)
    {
        BeatRender[] moved = null;
        for (int i = 0; i < beats.Length; i++)
        {
            if (!TouchesFirstVoice(beats[i])) continue;
            moved ??= [.. beats];
            float step = HeadWidth + 0.15f * spaceHeight;
            moved[i].beatOffsetWidth += step;
            moved[i].beatOffsetMeasureWidth += step;
        }
        return moved ?? beats;
    }

    bool TouchesFirstVoice(in BeatRender beat)
    {
        foreach (ref readonly BeatRender first in beatRenderArr.AsSpan(measureRender.beatOffsetLength, measureRender.length))
        {
            if (MathF.Abs(first.beatOffsetMeasureWidth - beat.beatOffsetMeasureWidth) > 0.5f) continue;
            foreach (ref readonly NoteRender note in beat.noteRenderArr.AsSpan())
                foreach (ref readonly NoteRender other in first.noteRenderArr.AsSpan())
                    if (Math.Abs(note.positionIndex - other.positionIndex) == 1) return true;
        }
        return false;
    }

    MNBeatNode voiceNode;

    protected virtual MNBeatNode NewBeatNode() => new();
    protected virtual void OnVoiceBeat(int voice, int beat, SceneObject node) { }

    public SceneObject createBeatNode(in BeatRender beat, int beatCount, in MeasureRender1 voice, BeatRender[] beats, int voiceIndex)
    {
        MNBeatNode node = voiceNode ??= NewBeatNode();
        (node.beatRender, node.beatRenderArr, node.beatCount) = (beat, beats, beatCount);
        node.measureRender = measureRender;
        (node.measureRender.lineGroupArr, node.measureRender.lineGroupLength, node.measureRender.length) =
            (voice.lineGroupArr, voice.lineGroupLength, voice.length);
        node.spaceHeight = spaceHeight;
        node.spriteSet = spriteSet;
        node.spriteNode = spriteNode;
        node.cursorOffsetWidth = cursorOffsetWidth;
        node.isVoicePart = true;
        node.voiceIndex = voiceIndex;
        node.voiceShowArr = voiceShowArr;
        node.initBeatNode(globalScale);
        node.drawBeatNode();
        return node.gameObject;
    }
}
