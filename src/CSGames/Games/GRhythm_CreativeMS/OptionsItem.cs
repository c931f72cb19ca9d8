namespace CSGames;

/// <summary>A performer that is dragged: from the list onto a stage, or from its stage back onto the list.</summary>
public sealed class OptionsItem : Component, IBeginDrag, IDrag, IEndDrag
{
    public enum OptionType { OptionType_StageMainItem, OptionType_OptionsItem }

    [TemplateField] OptionType itemType;
    [TemplateField] Image still, moving;
    [TemplateField] SceneObject aniContainer;

    SoundtrackPanel _soundTrack;
    Transform defualtParent;
    Vector3 localPosition;
    /// <summary>Of the option in the list, or of the measure that the performer stands on.</summary>
    int index;

    bool IsOption => itemType == OptionType.OptionType_OptionsItem;
    bool IsAway => Transform.Parent != defualtParent;

    public void Show(SoundtrackPanel panel, Transform home, int place, Sprite picture, string clip)
    {
        (_soundTrack, defualtParent, index) = (panel, home, place);
        if (!IsAway) localPosition = Transform.LocalPosition;
        still.Sprite = moving.Sprite = picture;
        UpdateStatus();
        aniContainer.Get<ClipPlayer>().Play(clip);
    }

    void UpdateStatus()
    {
        aniContainer.Active = IsAway || !IsOption;
        still.Object.Active = !aniContainer.Active;
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (_soundTrack.isShowResult || IsAway) return;
        _soundTrack.OnOptionsBeginDrag(index, IsOption);
        Transform.SetParent(_soundTrack.optionsTempContainerObj.Transform, false);
        UpdateStatus();
        Carried.Follow(Rect, e);
    }

    public void OnDrag(PointerEvent e)
    {
        if (IsAway) Carried.Follow(Rect, e);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!IsAway) return;
        Rect list = RectTransToScreenPos(_soundTrack.OptionsScrollPanel.Rect);
        bool isOnList = list.Contains(e.Position);
        SceneObject slot = IsOption && !isOnList && defualtParent != null ? SlotBelow() : null;
        if (!ResetData()) return;
        if (slot != null) UpdateTracksData(slot);
        else _soundTrack.choiceMelodyPath = "";
        if (!IsOption && isOnList) _soundTrack.UpdateTrackData(0, index, defualtParent.Object.Name == SoundtrackPanel.EffectSlot, true);
        _soundTrack.OnOptionsEndDrag();
    }

    void UpdateTracksData(SceneObject slot) =>
        _soundTrack.UpdateTrackData(SoundtrackPanel.MeasureOf(slot), index, slot.Name == SoundtrackPanel.EffectSlot, false);

    /// <summary>Sends home whoever stands in the slot.</summary>
    public void checkUnique(SceneObject slot)
    {
        if (slot.GetInChildren<OptionsItem>(true) is { } item) item.ResetData();
    }

    /// <summary>The nearest slot that this option overlaps and that takes it.</summary>
    SceneObject SlotBelow()
    {
        Rect own = RectTransToScreenPos(Rect);
        return _soundTrack.Slots
            .Where(slot => RectTransToScreenPos(slot.Rect).Overlaps(own) && _soundTrack.isSameType(index, slot))
            .MinBy(slot => Math.Abs(slot.Transform.Position.x - Transform.Position.x));
    }

    static Rect RectTransToScreenPos(UiRect rect) => UIWarpContentItem.RectTransToScreenPos(rect);

    /// <summary>Goes home. False when the list was filled anew meanwhile and the home is gone.</summary>
    bool ResetData()
    {
        if (defualtParent == null)
        {
            Destroy(Object);
            return false;
        }
        Transform.SetParent(defualtParent, false);
        Transform.LocalPosition = localPosition;
        UpdateStatus();
        return true;
    }
}
