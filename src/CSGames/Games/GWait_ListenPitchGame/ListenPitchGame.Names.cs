/*
 * Lets the child hang names on the pots and judges them. Dropping a dragged button writes its
 * number and text into the node under the finger. Once no name is empty, input closes and Run
 * judges one node per step. EndGroup then replays the group after a mistake, or moves on to the
 * next. The fields step, index and isGroupSelectAllright carry the judgement from frame to frame.
 */
using System.Globalization;

namespace CSGames;

// The names that the child hangs on the pots, and how they are judged.
public sealed partial class ListenPitchGame
{
    void AddButton(int numbered)
    {
        SceneObject button = Copy(buttonPrefab, bottom.Transform);
        button.Name = numbered.ToString(CultureInfo.InvariantCulture);
        MusicSymbolDate symbol = GetMusicSymbolDataByNumbered(numbered);
        Dress(button, numbered);
        EventTriggerListener finger = EventTriggerListener.Get(button);
        finger.onClick = (_, _) =>
        {
            // A name stays silent while the song or the judging runs, that is while step is set.
            // It can sound while the row slides in, but the way is shown only once IsOpen is true.
            if (!isGameStart || step != null || IsPaused) return;
            if (symbol != null) PlayGameVoice(new(symbol.pitch, numbered, symbol), false);
            if (IsOpen) ShowTheWay(button, numbered);
        };
        finger.onBeginDrag = (_, e) => OnBeginDrag(numbered, e);
        // The card may be gone in mid-drag, since a pause calls PutBack, so both the card and the
        // finger are checked.
        finger.onDrag = (_, e) => { if (dragged != null && e.Id == carrier) Carried.Follow(dragged.Rect, e); };
        finger.onEndDrag = (_, e) => OnEndDrag(numbered, e);
    }

    /// <summary>Who taps a name sees where names are carried, and after a mistake where this one belongs.</summary>
    void ShowTheWay(SceneObject button, int numbered)
    {
        // Before a mistake this is the first unnamed pot, whatever belongs there. In a replay it
        // is the first unnamed pot that this name fits, and nothing flies when there is none.
        if (nodes.Find(node => node.Name.Value == "" && (!isMeasureError || IsNameOf(node.Item, numbered))) is not Node free) return;
        SceneObject card = Copy(buttonPrefab, Transform);
        Dress(card, numbered);
        CanvasGroup look = card.GetOrAdd<CanvasGroup>();
        (look.Alpha, look.BlocksHits) = (0.6f, false);
        card.Transform.Position = button.Transform.Position;
        Tween.Move(card.Transform, free.Name.Transform.Position, WayTime).SetEase(Ease.InOutQuad).OnEnd(() => Destroy(card));
    }

    void Dress(SceneObject button, int numbered)
    {
        button.getChildByName("image_Bg/Text").Get<Text>().Value = GetMusicSymbolTextByNumbered(numbered);
        if (GetMusicSymbolDataByNumbered(numbered) is { } symbol)
            MaterialPicture.Show(symbol.imgButtonUrl, button.getChildByName("image_Bg/Picture").Get<Image>());
    }

    public static string GetMusicSymbolTextByNumbered(int numbered) => numbered <= DeskBells.HighDo ? BgtExtend.StepName(numbered) : "";

    void OnBeginDrag(int numbered, PointerEvent e)
    {
        // A second finger is turned away while a card is in hand, so there is one dragged card and
        // one carrier.
        if (!IsOpen || IsPaused || dragged != null) return;
        (dragged, carrier) = (Copy(buttonPrefab, Transform), e.Id);
        Dress(dragged, numbered);
        dragged.GetOrAdd<CanvasGroup>().BlocksHits = false;
        dragged.Transform.LocalScale = new Vector3(1.1f, 1.1f, 1);
        Carried.Follow(dragged.Rect, e);
    }

    void OnEndDrag(int numbered, PointerEvent e)
    {
        if (dragged == null || e.Id != carrier) return;
        // The card goes away before the target is looked for, so a drop beside the pots removes it
        // too.
        PutBack();
        if (!IsOpen || IsPaused || nodes.Find(node => IsOver(node.Object.Rect, e)) is not Node target) return;
        // A name already on the pot is simply replaced.
        target.Placed = numbered;
        target.Name.Value = GetMusicSymbolTextByNumbered(numbered);
        Tween.Complete(target.Name.Transform);
        Tween.Scale(target.Name.Transform, 0.4f, 0.25f).From().SetEase(Ease.OutBack);
        CheckIsAllSelect();
    }

    /// <summary>
    /// The finger's place is converted into the rectangle's own space, so scaling and sliding of
    /// the row are allowed for; the edges count as inside.
    /// </summary>
    static bool IsOver(UiRect rect, PointerEvent e)
    {
        if (!UiSpace.ScreenToLocal(rect, e.Position, e.PressCamera, out Vector2 place)) return false;
        Rect box = rect.LocalRect;
        return place.x >= box.x && place.y >= box.y && place.x <= box.x + box.width && place.y <= box.y + box.height;
    }

    /// <summary>
    /// May be called with nothing in hand, as ResetData, PauseGame and StartMeasureNodeNew do.
    /// </summary>
    void PutBack()
    {
        if (dragged != null) Destroy(dragged);
        dragged = null;
    }

    void TakeName(Node node)
    {
        if (!IsOpen || IsPaused) return;
        node.Placed = 0;
        node.Name.Value = "";
    }

    // Judging

    /// <summary>Every flower has a name.</summary>
    public bool IsSelectAllOption() => nodes.TrueForAll(node => node.Name.Value != "");

    void CheckIsAllSelect()
    {
        if (!IsSelectAllOption())
        {
            log("没有全部选择。");
            return;
        }
        // Closing first freezes the names: neither a drop nor a tap on a pot can change them
        // during the judging.
        IsOpen = false;
        isGroupSelectAllright = true;
        prompt.Value = "对不对呢？";
        List<SceneObject> selected = GetSelectOption();
        // Each flower takes one step and the end takes one more. With four flowers and a
        // perCheckShowTime of 1, EndGroup comes about four seconds after the first verdict.
        Run(() => CheckMeasureErrorAndRightNew(selected, EndGroup), perCheckShowTime);
    }

    /// <summary>The group's flowers, in order.</summary>
    public List<SceneObject> GetSelectOption() => [.. nodes.Select(node => node.Object)];

    /// <summary>
    /// Compares the number placed, not the text shown, so Placed and Name must be set together.
    /// </summary>
    public bool IsRight(List<SceneObject> selectList, int index) =>
        nodes.Find(node => node.Object == selectList[index]) is Node node && IsNameOf(node.Item, node.Placed);

    /// <summary>The two cards that say "do" are alike, also where the material has no sound for them.</summary>
    bool IsNameOf(ItemDataInfo item, int card) =>
        card == item.numbered || card == DeskBells.HighDo && item.numbered == 1 || !beatsAreRecorded && SoundsLike(card, item.pitch);

    /// <summary>The next flower's turn, and after the last one what follows.</summary>
    void CheckMeasureErrorAndRightNew(List<SceneObject> selectList, Action action)
    {
        if (index == selectList.Count)
        {
            // Cleared before the action, because a replay sets a new step through Run, which
            // clearing afterwards would wipe out.
            step = null;
            action();
            return;
        }
        // Must be read before SetMeasureNodeState, which sets Placed to 0 on an error.
        bool isRight = IsRight(selectList, index);
        Node node = nodes[index++];
        isGroupSelectAllright &= isRight;
        SetMeasureNodeState(node, isRight ? NodeState.Right : NodeState.Error);
    }

    /// <summary>
    /// Right keeps the name and sings the note; the other states empty the pot. AddNode passes
    /// NoTarge to get a blank node without the shake and the error sound.
    /// </summary>
    void SetMeasureNodeState(Node node, NodeState state)
    {
        Uncover(node);
        node.Tick.Active = state == NodeState.Right;
        if (state == NodeState.Right)
        {
            Tween.Scale(node.Tick.Transform, 0.2f, 0.3f).From().SetEase(Ease.OutBack);
            Sing(node);
            return;
        }
        (node.Placed, node.Name.Value) = (0, "");
        if (state != NodeState.Error) return;
        Shake(node, 30);
        source.PlayOnce(errorSound);
    }

    void EndGroup()
    {
        if (!isGroupSelectAllright)
        {
            isMeasureError = true;
            // Counts the failed rounds of this group only; UpdateMeasureData sets it back to 0
            // when a new group slides in.
            level++;
            companion.Wonder();
            // Rebuilds the same group without a slide and keeps level. As isMeasureError is
            // already set, its notes come without pinwheels.
            UpdateMeasureData(false);
            return;
        }
        companion.Cheer();
        // Has to be false before the next group is built, or its covered notes would show openly.
        isMeasureError = false;
        if (++currentMeasureIndex < groups.Count) PostGameResultToServer(() => Slide(0, -SlideWay, () => UpdateMeasureData(true)));
        else recorder.Finish(() => PostGameResultToServer(null));
    }

    /// <param name="action">Shows the next group; null after the last.</param>
    void PostGameResultToServer(Action action) => EndQuestion(level, action);
}
