using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;

namespace MultiScore;

/// <summary>Draws a beat of the drum staff: cymbals have crosses for heads, and a light stands over the first beat of a measure.</summary>
public sealed class JDBeatNode : global::MNBeatNode
{
    public const string RED_LIGHT_NODE_NAME = "imageNode-redLight";
    const int PedalHiHat = 44;

    /// <summary>The drums that are written with a cross.</summary>
    public readonly int[] noteClosePitchArr = [37, 42, PedalHiHat, 93, 51, 55];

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
