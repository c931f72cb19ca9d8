using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Draws the beats of the picture strip, one card after another.</summary>
public sealed class MovePictureNode : CCNode
{
    /// <summary>Where cards stand that ignore their pitch.</summary>
    const float PlainHeight = 24;

    public float spaceHeight, cursorOffsetWidth;
    public int pictureType;
    public bool isStave;
    /// <summary>By beat, above 0 for one that was played right; null while no results are shown.</summary>
    public Dictionary<int, int> resultDic;

    public void drawBeatNode(in BeatRender beat)
    {
        float lift = isStave ? spaceHeight * beat.noteRenderLinearArr[0].positionIndex / 2 : PlainHeight;
        gameObject.setPosition(beat.beatOffsetWidth + cursorOffsetWidth, lift);
        PictureCard card = gameObject.Get<PictureCard>();
        card.Settle();
        card.Draw(beat, pictureType == PictureCard.NoteValues ? pictureType : 0);
        if (resultDic != null && resultDic.TryGetValue(beat.beatRenderIndex, out int result))
            card.Show(result > 0 ? PictureCard.Mood.Right : PictureCard.Mood.Wrong);
    }
}
