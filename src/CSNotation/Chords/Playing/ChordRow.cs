using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>The diagrams of a chord strip, side by side in its content, and their marks. An index without a cell is ignored.</summary>
public sealed class ChordRow(SceneObject content)
{
    public const int chordW = 164;

    readonly List<ChordNode> chordNodes = [];

    public float chordPadding { get; private set; } = 20;
    public int chordCount => chordNodes.Count;
    public ChordNode this[int index] => index >= 0 && index < chordCount ? chordNodes[index] : null;
    public UiRect Content => content.Rect;

    /// <summary>How far the content has moved to the left.</summary>
    public float Offset
    {
        get => -Content.AnchoredPosition.x;
        set => content.setPositionX(-value);
    }

    /// <summary>The offset that brings a cell to where the first one starts.</summary>
    public float OffsetOf(int index) => (chordPadding + chordW) * index;

    public void Build(int chordType, ChordInfor[] chords, Action<ChordNode> prepare = null)
    {
        clearChord();
        foreach (ChordInfor chord in chords)
        {
            ChordNode node = ChordNode.Make(content.Transform, chordType, chord);
            node.chordGameObj.Name = "Chord" + chordCount;
            chordNodes.Add(node);
            prepare?.Invoke(node);
        }
        Offset = 0;
    }

    public void clearChord()
    {
        foreach (ChordNode node in chordNodes) node.chordGameObj.destroy();
        chordNodes.Clear();
    }

    public void setLayout(int left, int right, int top, int bottom, float spacing)
    {
        var line = content.Get<LineLayout>();
        (line.Padding, line.Spacing) = (new Vector4(left, bottom, right, top), spacing);
        chordPadding = spacing;
    }

    public void scrollTo(int index)
    {
        if (this[index] != null) Offset = OffsetOf(index);
    }

    /// <summary>With the highlight an instrument's lights show the chord too.</summary>
    public void setHighLight(int index, bool isOn)
    {
        if (this[index] is not { } node) return;
        node.setHighLight(isOn);
        if (isOn) BLEHelper.instance.TurnOnLight(node.StringNumber, Array.ConvertAll(node.Frets, fret => (sbyte)fret), false, 0);
    }

    public void HighlightOnly(int index)
    {
        for (int i = 0; i < chordCount; i++) setHighLight(i, i == index);
    }

    public void switchHighLight(int index) => this[index]?.setHighLight(!this[index].isHighLight);

    /// <summary>All cells but one grow a little pale.</summary>
    public void DimAllBut(int index)
    {
        for (int i = 0; i < chordCount; i++) chordNodes[i].chordGameObj.setAlphaAll(i == index ? 1 : 0.8f);
    }

    public void clearAlpha() => chordNodes.ForEach(node => node.chordGameObj.setAlphaAll(1));
    public void clearFlag() => chordNodes.ForEach(node => node.clearStatus(1));
    /// <summary>The done marks stay.</summary>
    public void clearStatusFlag() => chordNodes.ForEach(node => node.clearStatus(0));
}
