using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>A card that is drawn anew for each note, comes from the right and leaves to the left.</summary>
public sealed class SinglePictureNode : CCNode
{
    const float SlideTime = 1, Gone = 1000;

    /// <summary>A match is being shown: who listens for it drops what is heard meanwhile.</summary>
    public bool isShowMatch;

    public void initBeatNode(Action arrived)
    {
        gameObject.setPositionX(Gone);
        Tween.MoveAnchoredX(gameObject.Rect, 0, SlideTime).SetEase(Ease.InQuad).OnEnd(arrived);
    }

    public void drawBeatNode(in BeatRender beat, int key, int pictureType, bool showsNumber) =>
        gameObject.Get<PictureCard>().Draw(beat, key, pictureType, showsNumber);

    public void Leave(Action gone) => Tween.MoveAnchoredX(gameObject.Rect, -Gone, SlideTime).OnEnd(gone);
}
