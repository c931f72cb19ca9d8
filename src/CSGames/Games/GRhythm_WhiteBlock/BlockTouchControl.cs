/*
 * Sorts each press by the object under it: a white place is reported to the game manager, while a
 * tile must pass the manager's order check before it sounds and scores. A tapped long tile becomes
 * curDownTran, and OnFrame grows its fill until it is complete, the finger lifts, or Forget drops
 * it because its row left the board. The manager sets speed once it has read a score.
 */
using com.quorble.BGT.structs;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// Judges what a finger presses on the board: a tile sounds, a long one fills while it is held, a white place is a mistake.
/// </summary>
public sealed class BlockTouchControl : Component, IPointerDown, IPointerUp
{
    const int TapPoints = 3, HoldPoints = 4;
    /// <summary>A hold is complete so far below the top of its tile.</summary>
    const float Slack = 70;

    [TemplateField] Sprite bgSprite;
    /// <summary>Of the fill, in units a second.</summary>
    [NotCopied] public float speed;

    SceneObject curTrans, curDownTran;
    float sliderBGHeight;
    WhiteBlockGameManager game;

    protected override void OnCreated() => game = Object.GetInParents<WhiteBlockGameManager>();

    public void OnPointerDown(PointerEvent e)
    {
        curTrans = e.Under;
        if (!game.isRun) return;
        // Cells are known by the name prefix that the board gives them. The cell's parent is
        // EmptyCheck, and the parent of that is the row.
        if (curTrans.Name.StartsWith("CheckNoteItem", StringComparison.Ordinal))
            game.TapWhite(curTrans.Transform.Parent.Parent.Object, Flash(curTrans.Get<Image>()));
        else if (game.RowOf(curTrans) is >= 0 and int row) Tap(curTrans, row);
    }

    public void OnPointerUp(PointerEvent e) => curDownTran = null;

    /// <summary>The tile leaves the board.</summary>
    public void Forget(SceneObject tile)
    {
        if (curDownTran == tile) curDownTran = null;
    }

    static Tween Flash(Image image)
    {
        Tween.Kill(image);
        image.Color = image.Color.WithAlpha(0);
        return Tween.Fade(image, 1, 0.1f).Loops(4, LoopKind.ThereAndBack);
    }

    void Tap(SceneObject tile, int row)
    {
        Image face = tile.Get<Image>();
        // Alpha below 1 means tapped or spared; the sprite also catches a tile whose fade has not
        // begun. ContinuityClick stands last because accepting a row moves the mark of the last
        // row.
        if (face.Color.a < 1 || face.Sprite == bgSprite || !game.ContinuityClick(row)) return;
        tile.Transform.Parent.SetLast();
        face.Sprite = bgSprite;
        Tween.Fade(face, WhiteBlockGameManager.TappedAlpha, 0.1f);
        tile.getChildByName("Note").Active = false;
        game.GetScore(TapPoints);
        BeatRender beat = game.BeatOf(row);
        MidiToolbox.midiToolbox_playNode(beat.pitchArr, beat.dynamicArr, 0, 0);
        if (game.IsHold(row)) (curDownTran, sliderBGHeight) = (tile, 0);
    }

    protected override void OnFrame()
    {
        // Pressing anything else changes curTrans, which stops the fill even if the first finger
        // stays down.
        if (curDownTran == null || curDownTran != curTrans || !game.isRun) return;
        SceneObject fill = curDownTran.getChildByName("MoveBG");
        fill.Active = true;
        sliderBGHeight += speed * Time.Delta;
        fill.Rect.SizeDelta = new Vector2(fill.Rect.SizeDelta.x, sliderBGHeight);
        // A half note's row is 240 high and its tile 230, so its hold is complete at 160.
        if (sliderBGHeight < curDownTran.Rect.Size.y - Slack) return;
        Raise(curDownTran.getChildByName("Text").Get<Text>());
        Flash(fill.getChildByName("Star").Get<Image>());
        game.GetScore(HoldPoints);
        curDownTran = null;
    }

    void Raise(Text label)
    {
        // Tiles are reused, so a label may still be moving or fading from an earlier hold.
        Tween.Kill(label);
        label.Object.Active = true;
        label.Color = label.Color.WithAlpha(1);
        label.Rect.AnchoredPosition = new Vector2(0, sliderBGHeight / 2);
        Tween.MoveAnchoredY(label.Rect, sliderBGHeight + 100, 0.4f);
        Tween.Fade(label, 0, 0.4f).SetDelay(0.4f);
    }
}
