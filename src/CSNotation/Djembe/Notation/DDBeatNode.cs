using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>Draws a beat of djembe notation: the head by its stroke, stem, tail and dot or a rest, and which hand plays.</summary>
public sealed class DDBeatNode : DDNode
{
    public enum BeatType { Bass = 0, Tone = 1, Slap = 2 }

    public const string HeadName = "imageNode-doColor", EffectName = "imageNode_effect";
    /// <summary>Of hand marks, and of the effect before it rises.</summary>
    public const float MarkY = -30;
    const int RightHand = -2;
    static readonly Vector2 TopMiddle = new(0.5f, 1);

    public BeatRender beatRender;
    public bool advancedMode;
    public ModeType modeType;
    public Sprite HandHighLeftSprite, HandHighRightSprite, HandMiddleLeftSprite,
        HandMiddleRightSprite, HandLowLeftSprite, HandLowRightSprite;

    BeatType _beatType;

    bool IsSimple => modeType == ModeType.Simpleness;
    /// <summary>Null when the score names no hand.</summary>
    bool? IsRightHand => beatRender.noteRenderLinearArr is [{ fingerArr: [var finger, ..] }, ..] ? finger == RightHand : null;

    public void initBeatNode()
    {
        Begin(beatRender.beatRenderIndex, beatRender.beatOffsetWidth);
        if (beatRender.isEmpty != 1) _beatType = getBeatType();
    }

    BeatType getBeatType() => beatRender.pitchArr switch { [71, ..] => BeatType.Tone, [72, ..] => BeatType.Slap, _ => BeatType.Bass };

    public void drawBeatNode()
    {
        if (!IsSimple) drawBeatNoteGroup();
        if (beatRender.isEmpty != 1) drawHandFlag();
    }

    // Notes

    Sprite getNoteHead() =>
        _beatType switch { BeatType.Tone => spriteSet.noteHeadTone, BeatType.Slap => spriteSet.noteHeadSlap, _ => spriteSet.noteHeadBass };

    void drawBeatNoteGroup()
    {
        if (beatRender.isEmpty == 1 || beatRender.noteRenderLinearArr is not { Length: > 0 } notes)
        {
            DrawRest();
            return;
        }
        Sprite head = getNoteHead();
        float width = head.Pixels.width * Scale, half = head.Pixels.height * Scale / 2;
        float y = _beatType switch { BeatType.Bass => -half, BeatType.Slap => half, _ => 0 };
        foreach (NoteRender note in notes)
        {
            if (note.isDead == 1) head = spriteSet.noteHeadDead;
            Draw(head, LeftMiddle, 0, y).Name = HeadName;
        }
        if (beatRender.duration > 1)
        {
            if (_beatType == BeatType.Slap && notes[0].isDead != 1) y += half;
            Box(new Vector2(1, 0), width, y, stemWidth, MathF.Abs(y - DDConfig.beatEndY));
        }
        if (beatRender.duration > 4 && !SharesGroupWith(-1) && !SharesGroupWith(1))
            Draw(Tail, LeftTop, width - stemWidth + 1, DDConfig.beatEndY);
        DrawDot(width + 10, y == 0 ? spaceHeight / 2 : y);
    }

    bool SharesGroupWith(int step)
    {
        int neighbour = beatRender.beatRenderIndex + step;
        return neighbour >= 0 && neighbour < beatRenderArr.Length && beatRenderArr[neighbour].groupNum == beatRender.groupNum;
    }

    Sprite Tail => beatRender.duration switch
    {
        8 => spriteSet.noteTailEighthDown,
        16 => spriteSet.noteTailSixteenthDown,
        32 => spriteSet.noteTailThirtySecondDown,
        64 => spriteSet.noteTailSixtyFourthDown,
        _ => spriteSet.noteTail128Down,
    };

    void DrawDot(float x, float y)
    {
        if (beatRender.isDotted != 1 && beatRender.isDoubleDotted != 1) return;
        Draw(beatRender.isDotted == 1 ? spriteSet.dotted : spriteSet.doubleDotted, LeftMiddle, x, y, Scale * 0.8f);
    }

    void DrawRest()
    {
        Sprite rest = beatRender.duration switch
        {
            1 => spriteSet.pauseWhole,
            2 => spriteSet.pauseHalf,
            4 => spriteSet.pauseQuarter,
            8 => spriteSet.pauseEighth,
            16 => spriteSet.pauseSixteenth,
            32 => spriteSet.pauseThirtySecond,
            64 => spriteSet.pauseSixtyFourth,
            128 => spriteSet.pause128,
            _ => null,
        };
        if (rest == null) return;
        // A whole rest hangs from the line, a half rest lies on it.
        Draw(rest, new Vector2(0, beatRender.duration switch { 1 => 1, 2 => 0, _ => 0.5f }), 0, 0);
        DrawDot(rest.Pixels.width * Scale + stemWidth, spaceHeight / 2);
    }

    // Hands

    void drawHandFlag()
    {
        if (IsSimple) DrawSimpleBeat();
        else if (advancedMode) CloneObj(SmallHand(IsRightHand ?? true), HeadWidth / 2, MarkY);
        else if (IsRightHand is { } isRight) WriteHand(isRight ? "R" : "L");
    }

    Sprite SmallHand(bool isRight) => _beatType switch
    {
        BeatType.Bass => isRight ? HandLowRightSprite : HandLowLeftSprite,
        BeatType.Tone => isRight ? HandMiddleRightSprite : HandMiddleLeftSprite,
        _ => isRight ? HandHighRightSprite : HandHighLeftSprite,
    };

    Sprite LargeHand(BeatType stroke, bool isRight) => stroke switch
    {
        BeatType.Bass => isRight ? spriteSet.handLowRight : spriteSet.handLowLeft,
        BeatType.Tone => isRight ? spriteSet.handMiddleRight : spriteSet.handMiddleLeft,
        _ => isRight ? spriteSet.handHighRight : spriteSet.handHighLeft,
    };

    void WriteHand(string letter)
    {
        SceneObject node = StaffPools.Take<Text>("textNode", "ddTextNode", static () => ImagePen.NewText(24));
        Text text = node.Get<Text>();
        (text.Value, text.Size, text.Color, text.Align) = (letter, 24, Color.black, TextAlign.MiddleCenter);
        node.setContentSize(HeadWidth, spriteSet.noteHeadBass.Pixels.height * Scale);
        Place(node, TopMiddle, HeadWidth / 2, MarkY);
    }

    /// <summary>A score without hands tells stroke and hand by its drum sounds.</summary>
    (BeatType Stroke, bool IsRight)? SimpleStroke => IsRightHand is { } isRight ? (_beatType, isRight) : beatRender.pitchArr switch
    {
        [35, ..] => (BeatType.Tone, true),
        [38, ..] => (BeatType.Slap, true),
        [41, ..] => (BeatType.Tone, false),
        [43, ..] => (BeatType.Bass, true),
        [45, ..] => (BeatType.Bass, false),
        [47, ..] => (BeatType.Slap, false),
        _ => null,
    };

    void DrawSimpleBeat()
    {
        (BeatType Stroke, bool IsRight)? hand = SimpleStroke;
        if (hand != null) CloneObj(LargeHand(hand.Value.Stroke, hand.Value.IsRight), HeadWidth / 2, 60);
        DrawNote();
        if (hand != null) CloneObj(hand.Value.IsRight ? spriteSet.right : spriteSet.left, 25, -68).setContentSize(36, 40);

        SceneObject effect = CloneObj(spriteSet.effect, 0, MarkY);
        effect.Name = EffectName;
        effect.setContentSize(224, 44);
        effect.Get<Image>().Color = Color.white with { a = 0 };
    }

    void DrawNote()
    {
        Sprite value = beatRender.duration switch
        {
            1 => spriteSet.full,
            2 => spriteSet.two,
            4 => spriteSet.four,
            8 => spriteSet.eight,
            16 => spriteSet.sixteen,
            _ => null,
        };
        if (value != null) CloneObj(value, 7, 18);
    }

    /// <summary>A picture in its own colours and size, hanging from a point.</summary>
    SceneObject CloneObj(Sprite picture, float x, float y)
    {
        SceneObject piece = Draw(picture, TopMiddle, x, y, 1);
        piece.Get<Image>().Color = Color.white;
        return piece;
    }
}
