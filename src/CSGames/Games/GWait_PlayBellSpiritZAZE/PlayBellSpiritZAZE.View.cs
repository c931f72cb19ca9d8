/*
 * Moves the shutter, bells and keyboard in and out, lights bells and keys, draws the row of
 * measures and plays the rewards. InitParams has to run first, because Slide, the hops and
 * ClearTween measure from the resting places it stores in homes. Tweens pass through AddTweenr
 * into List_Tweener, so that ClearTween can kill them and put the parts back at rest. For a new
 * round _InitData calls InitAniData, ResetView and InitProgressUI, the last once the score has
 * filled list_MeasureTime.
 */
using System.Globalization;

namespace CSGames;

// What moves and shines.
public sealed partial class PlayBellSpiritZAZE
{
    const float Away = 1000, SlideSeconds = 0.7f, Hop = 15, ItemWidth = 64, MostWidth = 1200;
    const int LeastItems = 5;
    static readonly Color grey = new(0.5f, 0.5f, 0.5f), openLink = Color.Parse("#E2A306");

    [TemplateField] ImageAnimation ani_ZAZE;
    [TemplateField] UiRect obj_Mask, image_Score;
    [TemplateField] Text text_Score, prompt;
    [TemplateField] Image Image_Playing;
    [TemplateField] SceneObject Content_Progress;
    /// <summary>Confetti.</summary>
    [TemplateField] UiRect[] List_Parper;

    /// <summary>
    /// Resting places, read once before anything moves. Slide throws for a part that is missing
    /// here.
    /// </summary>
    readonly Dictionary<UiRect, Vector2> homes = [];
    readonly List<Tween> List_Tweener = [];
    int Score;

    void InitParams()
    {
        foreach (UiRect part in (UiRect[])[obj_Mask, Item_Clocks.Rect, keyboardManager.Rect, ani_ZAZE.Rect, image_Score])
            homes[part] = part.AnchoredPosition;
        ClickListener.Get(Image_Playing.Transform.Parent).onClick = _ => OnRePlayClick();
    }

    void InitAniData()
    {
        animationController.SetAnimationPlayer(ani_ZAZE);
        // Sprites are looked up by clip name and a frame counted from zero, so Play needs Play_0
        // to Play_3.
        foreach ((string clip, int frames) in ((string, int)[])[("Play", 4), ("Right", 3), ("Wrong", 3)])
            animationController.SetAnimationClip(clip,
                [.. Enumerable.Range(0, frames).Select(frame => spriteGetter.GetSprite($"{clip}_{frame}"))]);
    }

    void ResetView()
    {
        (text_Score.Value, prompt.Value, Image_Playing.Color) = ("0", "准备好，仔细听！", Color.white);
        // ClearTween may leave the shutter lowered, so a new round puts it back itself.
        obj_Mask.AnchoredPosition = homes[obj_Mask];
    }

    Tween AddTweenr(Tween tween)
    {
        // Tweens that have ended are dropped whenever a new one comes, which keeps the list from
        // growing over a long game.
        List_Tweener.RemoveAll(old => !old.IsRunning);
        List_Tweener.Add(tween);
        return tween;
    }

    /// <summary>Nothing stays half way.</summary>
    void ClearTween()
    {
        foreach (Tween tween in List_Tweener) tween.Kill();
        List_Tweener.Clear();
        // The shutter is left alone only when fully lowered; caught on its way it snaps home. With
        // home at y 0, a shutter at -1000 stays there and one at -400 returns to 0.
        foreach ((UiRect part, Vector2 home) in homes)
            if (part != obj_Mask || part.AnchoredPosition.y > home.y - Away) part.AnchoredPosition = home;
        (image_Score.Object.Active, text_Score.Transform.LocalScale) = (false, Vector3.one);
        ColectHua();
    }

    void SetMaskState(bool isIn, Action then = null) => Slide(obj_Mask, isIn, then);
    void ClockMoveout(bool isOut, Action then) => Slide(Item_Clocks.Rect, !isOut, then);
    void PianoMouveout(bool isOut, Action then) => Slide(keyboardManager.Rect, !isOut, then);

    void Slide(UiRect part, bool isIn, Action then)
    {
        Vector2 home = homes[part];
        // An earlier slide of the same part would pull against the new one.
        Tween.Kill(part);
        // Coming in starts a full Away below home, wherever the part was; going out starts from
        // where it stands.
        if (isIn) part.AnchoredPosition = home with { y = home.y - Away };
        AddTweenr(Tween.MoveAnchoredY(part, isIn ? home.y : home.y - Away, SlideSeconds)).OnEnd(() => then?.Invoke());
    }

    // Bells and keys

    static int NumberOf(SceneObject bell) => int.Parse(bell.Name, CultureInfo.InvariantCulture);

    void SetClockState(bool isOn, SceneObject bell)
    {
        bell.Get<Image>().Enabled = isOn;
        bell.getChildByName("Number").Active = isOn;
        bell.Transform.Child(0).Object.Active = false;
        ClickListener.Get(bell).onClick = isOn ? OnPlayClockClick : null;
    }

    void ShowClockTip()
    {
        HideClockTip();
        int[] wanted = PlacesOf(AskedPitches);
        if (IsPiano)
        {
            keyboardManager.SetKeyColor(wanted, Color.green);
            return;
        }
        // A bell's object name is its number; NumberOf throws on a name that is not an integer.
        foreach (SceneObject bell in Item_Clocks.getChildren()) bell.Transform.Child(0).Object.Active = wanted.Contains(NumberOf(bell));
    }

    void HideClockTip()
    {
        keyboardManager.HideHighlight();
        foreach (SceneObject bell in Item_Clocks.getChildren()) bell.Transform.Child(0).Object.Active = false;
    }

    // Progress

    void InitProgressUI()
    {
        Transform row = Content_Progress.Transform;
        // The row only grows: its first child is copied while there are too few, and items left
        // from a longer score are hidden by UpdateProgressItemUI.
        int count = list_MeasureTime.Length;
        while (row.ChildCount < count) Copy(row.Child(0).Object, row);
        for (int i = 0; i < row.ChildCount; i++) UpdateProgressItemUI(row.Child(i).Object, i);
        Vector4 padding = Content_Progress.Get<LineLayout>().Padding;
        // Three measures still get the width of five, 320 plus padding. A row wider than 1200 is
        // shrunk to fit: 1600 gives a scale of 0.75.
        float width = padding.x + padding.z + ItemWidth * Math.Max(count, LeastItems);
        Content_Progress.setContentSizeX(width);
        row.LocalScale = Vector3.one * MathF.Min(1, MostWidth / width);
    }

    void UpdateProgressItemUI(SceneObject item, int index)
    {
        SceneObject link = item.getChildByName("Image_prgoress");
        // The last measure has nothing to link to: of three items, 0 and 1 show a link and 2 does
        // not.
        int count = list_MeasureTime.Length;
        (item.Active, link.Active, link.Get<Image>().Color) = (index < count, index < count - 1, openLink);
        ShowProgress(item, "Image_Idel");
    }

    static void ShowProgress(SceneObject item, string shown)
    {
        foreach (string state in (string[])["Image_Idel", "Image_Ready", "Image_Correct"])
            item.getChildByName(state).Active = state == shown;
    }

    void SetProgressState(bool isPassed)
    {
        // NodeCount picks the item, so this must be called while NodeCount still stands on the
        // measure meant.
        SceneObject item = Content_Progress.Transform.Child(NodeCount).Object;
        ShowProgress(item, isPassed ? "Image_Correct" : "Image_Ready");
        if (isPassed) item.getChildByName("Image_prgoress").Get<Image>().Color = Color.green;
    }

    // Rewards

    void React(string clip)
    {
        animationController.PlayAni(clip, 2);
        ImageZAZEJump();
    }

    void ImageZAZEJump()
    {
        UiRect zaze = ani_ZAZE.Rect;
        Tween.Kill(zaze);
        // A hop may have been cut short in the air, so the next one starts from rest again.
        zaze.AnchoredPosition = homes[zaze];
        AddTweenr(Tween.MoveAnchoredY(zaze, homes[zaze].y + Hop, 0.25f).Loops(4, LoopKind.ThereAndBack));
    }

    void ShowScoreImage()
    {
        (image_Score.Object.Active, image_Score.AnchoredPosition) = (true, homes[image_Score]);
        AddTweenr(Tween.MoveAnchoredY(image_Score, homes[image_Score].y + Hop, 1)).OnEnd(() => image_Score.Object.Active = false);
        Score += 10;
        text_Score.Value = Score.ToString(CultureInfo.InvariantCulture);
        AddTweenr(Tween.Scale(text_Score.Transform, 1.5f, 0.4f).Loops(2, LoopKind.ThereAndBack));
    }

    void ShowSaHua()
    {
        foreach (UiRect piece in List_Parper)
        {
            piece.Object.Active = true;
            // The throw is relative to where the piece lies, so it has to start from zero, where
            // ColectHua puts it; otherwise one throw would add to the last.
            var way = new Vector2(RandomSource.Range(-400, 400), RandomSource.Range(50, 300));
            AddTweenr(Tween.MoveAnchored(piece, way, SlideSeconds).By().SetEase(Ease.InExpo));
        }
        // Two seconds outlast the flight of 0.7, so no piece is taken away in the air.
        WaitForSomeTime(2, ColectHua);
    }

    void ColectHua()
    {
        foreach (UiRect piece in List_Parper) (piece.LocalPosition, piece.Object.Active) = (Vector3.zero, false);
    }
}
