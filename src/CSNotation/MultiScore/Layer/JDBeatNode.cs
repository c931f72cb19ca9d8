using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace MultiScore;

/// <summary>Draws a beat of the drum staff: some drums have crosses for heads, and a light stands over the first beat of a measure.</summary>
public sealed class JDBeatNode : global::MNBeatNode
{
    public const string RED_LIGHT_NODE_NAME = "imageNode-redLight";
    const int PedalHiHat = 44;

    /// <summary>The drums that are written with a cross.</summary>
    public readonly int[] noteClosePitchArr = [37, 42, PedalHiHat, 51, 55, 93];

    bool IsCross(int pitch) => Array.IndexOf(noteClosePitchArr, pitch) >= 0;

    public Sprite _noteSpriteOfDrumPitch(int pitch, int duration) => IsCross(pitch) ? spriteSet.noteDead : HeadPicture(duration);

    protected override Sprite HeadOf(in NoteRender note) => _noteSpriteOfDrumPitch(note.fret, beatRender.duration);

    /// <summary>A stem meets a cross at one of its tips.</summary>
    public float _noteHeadStartYOffset()
    {
        NoteRender[] notes = beatRender.noteRenderLinearArr;
        if (notes[^1].fret != PedalHiHat && IsCross(notes[^1].fret)) return -spaceHeight / 2;
        return notes[0].fret == PedalHiHat ? spaceHeight / 2 : 0;
    }

    protected override float StemShift => _noteHeadStartYOffset();

    /// <summary>Which stick plays stands below the staff, unless its mark begins with -2.</summary>
    protected override bool HasFingersAbove =>
        Array.FindLast(beatRender.noteRenderLinearArr, static note => note.fingerArr is { Length: > 0 }).fingerArr is [-2, ..];

    protected override float FingerScale => 0.5f / globalScale;
    protected override float FlagHeight => 0.6f;

    protected override void DrawStaccato() => _drawSimpleEffect(spriteSet.dotted, 5, 0, 1);

    protected override void DrawLedgerLines()
    {
        for (int p = 10; p <= beatRender.maxPositionIndex; p += 2) Ledger(p);
        for (int p = -2; p >= beatRender.minPositionIndex; p -= 2) Ledger(p);

        void Ledger(int position) => Pen.Box(gameObject, -0.25f * W, Y(position) - 0.5f, 1.5f * W, 1);
    }

    /// <summary>Drums keep the rest of its length there.</summary>
    protected override bool IsSilentMeasure => false;

    /// <summary>A rest stands where its beat begins, and above the staff while another voice is shown.</summary>
    protected override void DrawRest()
    {
        Sprite picture = RestPicture.Picture;
        if (picture == null) return;
        float height = Height(picture), dotY = (HasShownVoice ? 4.5f : 2.5f) * spaceHeight;
        float bottom = beatRender.duration switch
        {
            _ when HasShownVoice => 4 * spaceHeight,
            2 => 2 * spaceHeight,
            4 or 128 => 2 * spaceHeight - height / 2,
            32 => 0,
            64 => 4 * spaceHeight - height,
            _ => 3 * spaceHeight - height,
        };
        Pen.Picture(gameObject, picture, 0, bottom, globalScale, globalScale, 0, 0);
        if (Dot is { } dot) Pen.Picture(gameObject, dot, Width(picture) + stemWidth, dotY, globalScale, globalScale, 0);
    }

    /// <summary>One for each note, in the space of the note or the one above its line.</summary>
    protected override void DrawDots()
    {
        if (Dot is not { } dot) return;
        NoteRender[] notes = beatRender.noteRenderLinearArr;
        float x = W + stemWidth + (Array.Exists(notes, static note => note.direction == -1) ? W : 0),
            scale = MusicNotationConfig.globalScale;
        foreach (ref NoteRender note in notes.AsSpan()) Pen.Picture(gameObject, dot, x, Y(note.positionIndex | 1), scale, scale, 0);
    }

    public void drawRedLight()
    {
        if (beatRender.beatInMeasureIndex != 0) return;
        SceneObject light = StaffPools.Take<Image>("imageNode", "imageNode", ImagePen.NewImage);
        light.Name = RED_LIGHT_NODE_NAME;
        gameObject.addChild(light);
        light.Transform.SiblingIndex = 0;
        Image image = light.Get<Image>();
        (image.Sprite, image.Color) = (spriteSet.red_light, Color.white);
        (light.Rect.Pivot, light.Rect.SizeDelta) = (new Vector2(0.5f, 0.5f), new Vector2(35, 35));
        light.Transform.LocalPosition = new Vector3(0, 5 * spaceHeight + 10);
    }
}
