/*
 * Fixes ChordNode to four strings and otherwise draws as it does.
 */
using com.quorble.BGT.structs;
using StageEngine;

namespace CSNotation;

/// <summary>The diagram with four strings.</summary>
public sealed class UkuleleChordNode : ChordNode
{
    /// <summary>
    /// Raises 0 to 1, since type 0 would make StringsOf answer six strings.
    /// </summary>
    public UkuleleChordNode(SceneObject chordGameObj, CCStaveSpriteSet spriteSet, int chordType = 1)
        : base(chordGameObj, spriteSet, Math.Max(1, chordType)) { }

    public UkuleleChordNode(SceneObject chordGameObj, CCStaveSpriteSet spriteSet, ChordInfor chord, int chordType, float scale)
        : base(chordGameObj, spriteSet, chord, Math.Max(1, chordType), scale) { }

    public override void showTestData()
    {
        // No base fret is given: the highest fret, 6, is above 5, so the grid starts at 4 and has
        // three rows.
        initChordData("#Fm", [0, 6, 5, 4], [0, 1, 2, 3]);
        drawChordUI();
    }
}
