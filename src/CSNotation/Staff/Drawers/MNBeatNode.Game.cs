using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

// Game mode: coloured discs with solfège words.
public partial class MNBeatNode
{
    static readonly Color[] gameBeatColors = Array.ConvertAll(
        (string[])["#C04237", "#DA7334", "#EEBB43", "#73D04E", "#65BDDE", "#4E36DE", "#813489", "#FFFFFF"], ColorUtil.hexToColor);

    SceneObject DrawGameHead(in NoteRender note, float x, float y)
    {
        float size = spaceHeight / spriteSet.game_circle.Pixels.width;
        bool isHollow = beatRender.duration <= 2;
        Color color = GameHeadColor(beatRender, note, measureRender.key);
        SceneObject head = Pen.Picture(gameObject, spriteSet.game_circle, x, y, size, size);
        Pen.Tint(head, color);
        if (isHollow) Inside(head, spriteSet.game_circle, 0.75f, 2, Color.white);
        Inside(head, getGameNoteNumSprite(beatRender, note, measureRender.key), 0.6f, 3, isHollow ? color : Color.white);
        return head;
    }

    void Inside(SceneObject head, Sprite picture, float scale, int order, Color color)
    {
        SceneObject part = Pen.Picture(head, picture, 0, 0, scale, scale);
        part.setScale1(scale);
        part.Transform.LocalPosition = new Vector3(0, 0, 1 - order);
        Pen.Order(part, order);
        Pen.Tint(part, color);
    }

    /// <summary>1 for do up to 7 for ti, and 8 for the do above.</summary>
    static int StepOf(in BeatRender beat, in NoteRender note, int key)
    {
        const int highDo = 72;
        int name = NoteName.Of(beat, note, key, NameKind.Letter);
        return name == 1 && NoteName.PitchOf(beat, note) == highDo ? 8 : name;
    }

    /// <summary>A white disc would look like the ring of a half note, so the high do is drawn in black.</summary>
    public static Color GameHeadColor(in BeatRender beat, in NoteRender note, int key) =>
        StepOf(beat, note, key) == 8 ? Color.black : getGameBeatColor(beat, note, key);

    /// <summary>One for each step, white for the first of the next octave.</summary>
    public static Color getGameBeatColor(in BeatRender beat, in NoteRender note, int key) => gameBeatColors[StepOf(beat, note, key) - 1];

    public Sprite getGameNoteNumSprite(in BeatRender beat, in NoteRender note, int key) => StepOf(beat, note, key) switch
    {
        1 => spriteSet.game_do,
        2 => spriteSet.game_re,
        3 => spriteSet.game_mi,
        4 => spriteSet.game_fa,
        5 => spriteSet.game_sol,
        6 => spriteSet.game_la,
        7 => spriteSet.game_ti,
        _ => spriteSet.game_do1,
    };
}
