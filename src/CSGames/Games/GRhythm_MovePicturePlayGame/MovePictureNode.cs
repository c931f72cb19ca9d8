using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Draws the beats of the picture strip, one card after another.</summary>
public sealed class MovePictureNode : CCNode
{
    /// <summary>Where cards stand that ignore their pitch.</summary>
    const float PlainHeight = 24;
    /// <summary>A card stays on the strip, and above the words of a song.</summary>
    const float Highest = 72, Lowest = -72, AboveWords = -21;

    public float spaceHeight, cursorOffsetWidth;
    public int pictureType;
    public bool isStave, hasWords;
    /// <summary>By beat, above 0 for one that was played right; null while no results are shown.</summary>
    public Dictionary<int, int> resultDic;

    /// <param name="key">Of the beat's measure.</param>
    public void drawBeatNode(in BeatRender beat, int key)
    {
        float lift = isStave ? spaceHeight * beat.noteRenderLinearArr[0].positionIndex / 2 : PlainHeight;
        lift = Math.Clamp(lift, hasWords ? AboveWords : Lowest, Highest);
        gameObject.setPosition(beat.beatOffsetWidth + cursorOffsetWidth, lift);
        PictureCard card = gameObject.Get<PictureCard>();
        card.Settle();
        card.Draw(beat, key, pictureType == PictureCard.NoteValues ? pictureType : 0);
        if (resultDic == null || !resultDic.TryGetValue(beat.beatRenderIndex, out int result)) return;
        // Only notes that smile from the start have a face for a mistake here; the others keep the one they wait with.
        PictureCard.Mood missed = pictureType == PictureCard.NoteValues ? PictureCard.Mood.Wrong : PictureCard.Mood.Waiting;
        card.Show(result > 0 ? PictureCard.Mood.Right : missed);
    }
}
