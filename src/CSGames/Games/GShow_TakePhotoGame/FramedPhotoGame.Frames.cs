namespace CSGames;

// The list of frames, which slides in from below.
public abstract partial class FramedPhotoGame
{
    protected const float ListSeconds = 0.5f;
    const int itemSizeX = 228, HiddenY = -200;

    [TemplateField] SceneObject list, item, tip;
    [TemplateField] Transform content;

    readonly OrderedDictionary<string, int> imgShareNumDic = [];
    string currentIndex = "";
    bool isShowSV, hasChoice;

    /// <summary>Seconds for which the list is seen at first.</summary>
    protected virtual float FirstLook => 0;
    protected virtual bool ShowsEmptySlots => false;
    protected virtual string SlotPicture(JsonNode frame) => frame.Text("bg");

    void InitScrollView(JsonNode[] frames)
    {
        imgShareNumDic.Clear();
        hasChoice = frames.Length > 1;
        CTransform.SetIsShowAllChildren(content, false);
        int slots = Math.Max(frames.Length, pictureSizeX / itemSizeX + 1);
        for (int i = 0; i < slots; i++)
        {
            SceneObject slot = i < content.ChildCount ? content.Child(i).Object : Copy(item, content);
            slot.Name = "item" + i;
            Fill(slot, frames.ElementAtOrDefault(i));
        }
        // The buttons lie on it, with a frame or without.
        coverImg.Object.Active = true;
        if (frames.Length > 0) Select(content.Child(0).Object, frames[0]);
        else ShowPicture("", coverImg);
        Tween.Kill(list.Rect);
        list.Rect.AnchoredPosition = list.Rect.AnchoredPosition with { y = 0 };
        MoveList(false, FirstLook);
    }

    void Fill(SceneObject slot, JsonNode frame)
    {
        SceneObject picture = slot.getChildByName("Image");
        picture.Active = frame != null;
        slot.Active = frame != null || ShowsEmptySlots;
        ClickListener.Get(slot).onClick = frame == null ? null : _ => Select(slot, frame);
        if (slot.Get<Toggle>() is Toggle toggle) toggle.Interactable = frame != null;
        if (frame == null) return;
        ShowPicture(SlotPicture(frame), picture.Get<Image>());
        imgShareNumDic[frame.Text("id")] = 0;
    }

    protected virtual void Select(SceneObject slot, JsonNode frame)
    {
        ShowPicture(frame.Text("bg"), coverImg);
        currentIndex = frame.Text("id");
    }

    protected virtual void MoveList(bool isShown, float delay)
    {
        isShowSV = isShown;
        tip.Active = false;
        Tween.Kill(list.Rect);
        Tween.MoveAnchoredY(list.Rect, isShown ? 0 : HiddenY, ListSeconds).SetDelay(delay).OnEnd(() => tip.Active = !isShown && hasChoice);
    }
}
