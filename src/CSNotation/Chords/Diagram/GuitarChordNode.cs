/*
 * Fits the shared drawing to another template by overriding its sizes, colours and paths; the
 * steps and the chord data stay those of ChordNode.
 */
using com.quorble.BGT.structs;
using StageEngine;

namespace CSNotation;

/// <summary>A white diagram for dark screens, with broad level bars on a grid that never changes ("Prefabs/Chords/GuitarChord").</summary>
public sealed class GuitarChordNode : ChordNode
{
    /// <summary>
    /// Only the colour at index 2, the middle finger's, differs from the shared ones.
    /// </summary>
    static readonly Color[] colors = [.. ChordUtil.FingerColors[..2], Color.Parse("#007FFF"), .. ChordUtil.FingerColors[3..]];

    public GuitarChordNode(SceneObject chordGameObj, CCStaveSpriteSet spriteSet, int chordType = 0)
        : base(chordGameObj, spriteSet, chordType) { }

    public GuitarChordNode(SceneObject chordGameObj, CCStaveSpriteSet spriteSet, ChordInfor chord, int chordType, float scale)
        : base(chordGameObj, spriteSet, chord, chordType, scale) { }

    protected override float borderW => 110;
    protected override float borderH => 100;
    /// <summary>
    /// Moves the strings to the right: the last lies at 10 and the first at 120.
    /// </summary>
    protected override float Inset => 10;
    protected override float BarWidth => 8;
    protected override Color InkColor => Color.white;
    protected override Color[] fingerColorArr => colors;

    protected override string BarPath(string name) => $"BG/{name}/{name}";
    /// <summary>
    /// Empty, so the template's own grid stays and no row lines are added.
    /// </summary>
    protected override void updateChordBorder() { }
}
