namespace CSGames;

/// <summary>The moments of a lesson as a list that slides in from the side. A tap on a row asks to go there.</summary>
public sealed class EventNodeScroll : Component
{
    public const int Upcoming = 1, Current = 2, Passed = 3;
    const float itemW = 265, SlideSeconds = 0.5f, BlockSeconds = 0.4f, RowRoom = 70;

    sealed class EventItem
    {
        public SceneObject itemObj;
        public BITResource bitResource;
        public int eventIndex, resKey, status;

        /// <summary>Changes the look only.</summary>
        public void SetStatus(int look)
        {
            if (look is < Upcoming or > Passed) return;
            (string number, string title, string ground) = look switch
            {
                Current => ("FFFFFF", "FFFFFF", "FFD032"),
                Passed => ("4EB95A", "4EB95A", "FFFFFF2F"),
                _ => ("999999", "666666", "FFFFFF2F"),
            };
            itemObj.getChildByName("Image").Active = look == Current;
            itemObj.getChildByName("num").setColor(UtilTools.hexToColor(number));
            itemObj.getChildByName("title").setColor(UtilTools.hexToColor(title));
            itemObj.setColor(UtilTools.hexToColor(ground));
        }
    }

    // Shared by all lists
    static Action<int, int, float> onEventClick;
    /// <summary>Until then a tap counts for nothing: the lesson is on its way to the row that was tapped.</summary>
    static double blockedUntil;
    static EventNodeScroll listener;

    static EventNodeScroll() => FrameLoop.Beginning += Forget;

    [TemplateField] SceneObject itemPrefab, arrow, content, scrollRect, hObj, sObj;
    readonly OrderedDictionary<int, EventItem> eventDic = [];
    bool isShow = true;
    int lastIndex = -1;

    public static EventNodeScroll Create(SceneObject parent)
    {
        var list = MainAssetsManager.LittleGame.LoadGo("Common/BITPlayer/EventNodeScroll", parent.Transform).Get<EventNodeScroll>();
        list.Object.Name = nameof(EventNodeScroll);
        // On a tablet it is as high as the video.
        float border = PlatformUtil._isIpad ? (parent.Rect.Size.y - 750) * 0.5f : 0;
        (list.Object.Rect.OffsetMin, list.Object.Rect.OffsetMax) = (new(0, border), new(0, -border));
        blockedUntil = 0;
        return list;
    }

    protected override void OnCreated() => ClickListener.Get(arrow).onClick = _ =>
    {
        if (isShow) Hide();
        else Show();
    };

    protected override void OnEnabled() => HideAfter(2);

    protected override void OnDestroyed() { if (ReferenceEquals(listener, this)) Forget(); }

    static void Forget() => (onEventClick, blockedUntil, listener) = (null, 0, null);

    /// <param name="handler">Gets the row's resource key, its event index and its place on the slider.</param>
    public void RegistClickEvent(Action<int, int, float> handler) => (onEventClick, listener) = (handler, this);

    public int GetCount() => eventDic.Count;
    public bool hasClick() => Time.Now < blockedUntil;
    public BITResource GetResByIndex(int index) => eventDic.GetValueOrDefault(index)?.bitResource;

    public int GetLastEventItemStatus()
    {
        CLog.i(nameof(EventNodeScroll), "GetLastEventItemStatus" + lastIndex);
        return lastIndex;
    }

    // Sliding

    public void Show()
    {
        if (isShow) return;
        DropWaits(Hide);
        Tween.Kill(this);
        (isShow, hObj.Active, sObj.Active) = (true, true, false);
        Tween.MoveAnchoredX(scrollRect.Rect, 0, SlideSeconds).SetId(this);
    }

    public void Hide()
    {
        Tween.Kill(this);
        isShow = false;
        Tween.MoveAnchoredX(scrollRect.Rect, itemW, SlideSeconds).SetId(this).OnEnd(() => (hObj.Active, sObj.Active) = (false, true));
    }

    void HideAfter(float seconds)
    {
        DropWaits(Hide);
        After(seconds, Hide);
    }

    // Rows

    public void addEventItemToScroll(int resKey, BITResource bitResource, int eventIndex, float curXPercent, int status)
    {
        SceneObject row = Copy(itemPrefab, content.Transform);
        int position = content.Transform.ChildCount - 1;
        float height = itemPrefab.Rect.Size.y;
        row.Name = "Row" + eventIndex;
        row.setPosition(0, -position * height);
        content.setContentSize(itemW, (position + 1) * height);
        row.getChildByName("title").setText(bitResource.remarks ?? "");
        row.getChildByName("num").setText(PracticeResults.Text(position + 1));
        row.Active = true;
        ClickListener.Get(row).onClick = _ => OnRowClick(resKey, eventIndex, curXPercent);
        eventDic[eventIndex] = new()
        {
            itemObj = row,
            bitResource = bitResource,
            eventIndex = eventIndex,
            resKey = resKey,
            status = status,
        };
        eventDic[eventIndex].SetStatus(status);
    }

    void OnRowClick(int resKey, int eventIndex, float percent)
    {
        if (onEventClick == null || hasClick()) return;
        blockedUntil = Time.Now + BlockSeconds;
        onEventClick(resKey, eventIndex, percent);
    }

    /// <summary>An event without a row can only end the row before it.</summary>
    public void SetCurrentEventItem(int eventIndex, int status)
    {
        if (eventDic.TryGetValue(eventIndex, out EventItem item)) SetStatus(item, status);
        else if (status == Passed && eventDic.Keys.Any(index => index >= eventIndex))
            SetStatus(eventDic.Values.TakeWhile(row => row.eventIndex < eventIndex).LastOrDefault(), Passed);
    }

    public void SetCurrentEventItemForResKey(int resKey, int status) =>
        SetStatus(eventDic.Values.FirstOrDefault(row => row.resKey == resKey), status);

    void SetStatus(EventItem item, int status)
    {
        if (item == null) return;
        if (status == Passed) item.status = Passed;
        else if (status == Current)
        {
            if (eventDic.TryGetValue(lastIndex, out EventItem before)) before.SetStatus(before.status);
            lastIndex = item.eventIndex;
            item.SetStatus(Current);
            CheckItemShow(item);
            HideAfter(3);
        }
        else
        {
            if (item.eventIndex == lastIndex) lastIndex = -1;
            item.SetStatus(item.status);
        }
    }

    void CheckItemShow(EventItem item)
    {
        float scrolled = content.Rect.AnchoredPosition.y, depth = -item.itemObj.Rect.AnchoredPosition.y, height = scrollRect.Rect.Size.y;
        if (scrolled <= depth && depth + RowRoom <= scrolled + height) return;
        Tween.Kill(content);
        Tween.MoveAnchoredY(content.Rect, scrolled > depth ? depth : depth - height + RowRoom, 0.3f).SetId(content);
    }
}
