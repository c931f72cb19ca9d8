/*
 * Moves instrument cards between the list and the stage and switches their tracks with them. A
 * card arrives by a drag, through Lift and Land, or by a tap that marks it and a tap on the stage;
 * both ways clear the stage with DealAlreadySelectInstrument before SelectInstrumentOnStage puts
 * the card there and opens its track. CurrenDragObj is the card being carried,
 * currentMusicInstrmentObj the marked one. A card's name comes from its instrument's id, and stage
 * and list are compared by it.
 */
namespace CSGames;

// The instruments, from their list to the stage.
public sealed partial class Gwait_EnjoyMusic
{
    void UpdateMusicInstrument(MusicInstrumentData instrument, int index, SceneObject card)
    {
        card.GetOrAdd<MusicInstrument>().Fill(this, instrument);
        card.Name = NameOf(instrument.id);
        var picture = card.getChildByName("Body/Picture").Get<Image>();
        if (skeletonGraphicList.Find(figure => figure.key == instrument.name) is { } own) picture.Sprite = own.value;
        else MaterialPicture.Show(instrument.imageUrl, picture);
        SetObjAniState(false, card);
        SetDragObjLocalScale(true, card);
        AddInstrumentListener(card, true);
        // The one on the stage is not in the list too.
        card.Active = !stage.getChildren().Any(other => other.Name == card.Name);
    }

    /// <summary>The material's own instrument stands on the stage after the start and after each change of style.</summary>
    void InitDefaultInstrument()
    {
        if (defaultData == null) return;
        UiRect content = instrumentList.Content;
        // The first card of the list is reused if there is one. It is filled before it goes on the
        // stage, since SelectInstrumentOnStage reads the track name from it and makes it visible
        // again.
        SceneObject card = content.ChildCount > 0 ? content.Child(0).Object : Copy(instrumentPrb, content);
        UpdateMusicInstrument(defaultData, 0, card);
        SelectInstrumentOnStage(card);
        SetObjAniState(!IsPaused, card);
        AddPlayingAnimation(card);
    }

    /// <summary>In the list a card can be dragged or chosen; on the stage a tap sends it back.</summary>
    static void AddInstrumentListener(SceneObject card, bool state) => card.Get<MusicInstrument>().IsInList = state;

    public void OnBeginDrag(SceneObject card, PointerEvent e)
    {
        if (!IsSounding) return;
        Vector2 way = e.Position - e.PressPosition;
        (isDrag, CurrenDragObj) = (false, null);
        // A mostly upright movement lifts the card, any other scrolls the list: (10, 30) lifts,
        // (30, 10) and (20, 20) scroll.
        if (MathF.Abs(way.x) < MathF.Abs(way.y)) Lift(card);
        else instrumentList.OnBeginDrag(e);
    }

    void Lift(SceneObject card)
    {
        (isDrag, CurrenDragObj) = (true, card);
        card.Transform.SetParent(stage.Transform, true);
        SetDragObjLocalScale(false, card);
    }

    bool IsOnStage(PointerEvent e) =>
        UiSpace.ScreenToLocal(stage.Rect, e.Position, e.PressCamera, out Vector2 at) && stage.Rect.LocalRect.Contains(at);

    public void OnDrag(SceneObject card, PointerEvent e)
    {
        if (!IsSounding) return;
        // A finger that comes to the stage takes the card along.
        if (!isDrag && IsOnStage(e))
        {
            // The list's scroll is ended before the card is lifted, because OnEndDrag will not do
            // it once isDrag is true.
            instrumentList.OnEndDrag(e);
            Lift(card);
        }
        if (isDrag) Carried.Follow(card.Rect, e);
        else instrumentList.OnDrag(e);
    }

    public void OnEndDrag(SceneObject card, PointerEvent e)
    {
        if (!isDrag) instrumentList.OnEndDrag(e);
        else if (IsSounding && IsOnStage(e))
            Tween.MoveLocal(card.Transform, pos.Transform.LocalPosition, MoveTime).OnEnd(() => Land(card));
        else
        {
            ResetOptionObj(card);
            CurrenDragObj = null;
        }
        // CurrenDragObj is kept while the card glides to its place; Land clears it.
        isDrag = false;
    }

    void Land(SceneObject card)
    {
        // During the glide the game may have ended or the card gone back to the list, and then it
        // must not land.
        if (!isGameStart || card.Transform.Parent != stage.Transform) return;
        // The landing card is itself a child of the stage by now, so it is sent back with the
        // others and then put on the stage again; the other order would clear it away.
        DealAlreadySelectInstrument();
        SelectInstrumentOnStage(card);
        SetObjAniState(!IsPaused, card);
        AddPlayingAnimation(card);
        CurrenDragObj = null;
    }

    public void OnInstrumentClick(SceneObject card, bool isInList)
    {
        if (!IsSounding) return;
        if (isInList) Mark(card);
        else DealAlreadySelectInstrument();
    }

    void Mark(SceneObject card)
    {
        SceneObject earlier = currentMusicInstrmentObj;
        // ShowMark compares with this field, so it is set before the earlier and the new card are
        // updated.
        currentMusicInstrmentObj = card;
        foreach (SceneObject changed in (SceneObject[])[earlier, card]) if (changed != null) ShowMark(changed);
    }

    /// <summary>On the stage the chosen card needs no sign.</summary>
    void ShowMark(SceneObject card) =>
        card.getChildByName("Chosen").Active = card == currentMusicInstrmentObj && card.Transform.Parent != stage.Transform;

    /// <summary>Brings the chosen card. One that comes this way sounds without dancing.</summary>
    public void OnStageClick()
    {
        SceneObject card = currentMusicInstrmentObj;
        if (!IsSounding || card == null || card.Transform.Parent == stage.Transform) return;
        // The stage is cleared while the card is still in the list; after SetParent it would be
        // sent back too.
        DealAlreadySelectInstrument();
        card.Transform.SetParent(stage.Transform, true);
        Tween.MoveLocal(card.Transform, Vector3.zero, MoveTime).OnEnd(() => { if (isGameStart) SelectInstrumentOnStage(card); });
    }

    void SelectInstrumentOnStage(SceneObject card)
    {
        // A move still running would pull the card away from the place set below.
        Tween.Kill(card.Transform);
        card.Transform.SetParent(stage.Transform, false);
        card.Active = true;
        card.Transform.SetLast();
        card.Transform.LocalPosition = pos.Transform.LocalPosition;
        SetDragObjLocalScale(false, card);
        Open(card.Get<MusicInstrument>().name);
        AddInstrumentListener(card, false);
        ShowMark(card);
    }

    /// <summary>Sends every instrument on the stage back to the list and silences it.</summary>
    void DealAlreadySelectInstrument()
    {
        // Only children with a whole number as their name count as cards. FindAll gives a list of
        // its own, so taking cards off the stage does not disturb the loop.
        foreach (SceneObject card in stage.getChildren().FindAll(child => int.TryParse(child.Name, out _)))
        {
            // This is worked out before ResetOptionObj, which puts the card into the list, where
            // the search by name would find the card itself and hide it.
            bool isHidden = !isCurrentStyleContainInstrument(card) || isInstrumentContentContainInstrument(card) || card == CurrenDragObj;
            ResetOptionObj(card);
            card.Active = !isHidden;
            audioManager.StopTrackByName(card.Get<MusicInstrument>().name, true);
        }
    }

    bool isCurrentStyleContainInstrument(SceneObject card) =>
        CurrentStyle?.musicInstrumentList.Exists(instrument => NameOf(instrument.id) == card.Name) == true;

    bool isInstrumentContentContainInstrument(SceneObject card) =>
        instrumentList.Content.Object.getChildren().Any(other => other.Active && other.Name == card.Name);

    void ResetOptionObj(SceneObject card)
    {
        Tween.Kill(card.Transform);
        card.Transform.SetParent(instrumentList.Content, false);
        SetDragObjLocalScale(true, card);
        AddInstrumentListener(card, true);
        ShowMark(card);
        RemovePlayingAnimation(card);
        SetObjAniState(false, card);
    }

    static void SetDragObjLocalScale(bool normal, SceneObject card) => card.setScale(normal ? 1 : SizeOnStage);

    // Dancing

    static void SetObjAniState(bool state, SceneObject card) => card.Get<ClipPlayer>().Play(state ? "correct" : "idle");

    void AddPlayingAnimation(SceneObject card) => playingAniDic.TryAdd(card, card.GetAllInChildren<ClipPlayer>(true));

    void RemovePlayingAnimation(SceneObject card)
    {
        if (playingAniDic.Remove(card, out List<ClipPlayer> dancing)) Play(dancing, "idle");
    }

    static void Play(List<ClipPlayer> players, string clip)
    {
        foreach (ClipPlayer player in players) player.Play(clip);
    }

    /// <summary>In a pause an instrument waits and a scene stands still.</summary>
    void SetCurrentAniState(bool play)
    {
        // A player without a correct clip has idle as its moving clip, so a pause must rest it
        // rather than play idle.
        foreach (ClipPlayer player in playingAniDic.Values.SelectMany(players => players))
            if (player.Has("correct")) player.Play(play ? "correct" : "idle");
            else if (play) player.Play("idle");
            else player.Rest();
    }
}
