using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>
/// All characters that a strip may print. They are drawn once with the score, so that no word costs time when it scrolls into view.
/// </summary>
public sealed class StripText(Component layer)
{
    const string Plain = "GameScore0123456789", WithChords = Plain + "AaBbCcDdEeFfGgijMmnsu#()+-";
    /// <summary>What is wholly clear is not drawn at all.</summary>
    static readonly Color Unseen = Color.black.WithAlpha(0.004f);

    const float ShownSeconds = 0.5f;

    Text allTextStrNode;

    public string All { get; private set; } = Plain;

    public void Take(in MusicScoreRender score, in TrackRender track)
    {
        All = (track.hasChord == 1 ? WithChords : Plain) + score.lyrics;
        if (allTextStrNode == null)
        {
            allTextStrNode = NotationPools.NewText(nameof(allTextStrNode));
            allTextStrNode.Color = Unseen;
            layer.Object.addChild(allTextStrNode.Object);
            allTextStrNode.Object.setContentSize(1, 1);
            allTextStrNode.Transform.SiblingIndex = 0;
        }
        allTextStrNode.Value = All;
        allTextStrNode.Object.Active = true;
        layer.After(ShownSeconds, Hide);
    }

    void Hide() => allTextStrNode.Object.Active = false;
}
