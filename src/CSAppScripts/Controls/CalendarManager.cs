/*
 * Fills a fixed grid of day cells for the month of viewTiemr and marks the chosen day. The arrows
 * and swipes go through ShowCalendar, which sets viewTiemr, redraws the title, cells, mark and
 * next button from it, and then tells refreshCalendar. A tap on a day sets both viewTiemr and
 * selectedTiemr but moves only the mark, since the month stays the same. OnCreated finds the parts
 * by their paths in the prefab and must run before anything is drawn.
 */
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Drives the date picker "Prefabs/CalendarPanel": one month at a time, Monday first.</summary>
public sealed class CalendarManager : Component
{
    public delegate void RefreshCalendarDele(DateTime date);
    public delegate void RefreshCalendarDeleClose();

    static readonly Color PlainDay = UtilTools.hexToColor("999999"), ChosenDay = UtilTools.hexToColor("FFFFFF");

    public Sprite todaySprite, leftSprite, disableRightSprite;
    public SceneObject OkBtn, closeBtn;
    /// <summary>Told after every redraw of the month, and when the date is confirmed.</summary>
    public RefreshCalendarDele refreshCalendar, clickDay;
    public RefreshCalendarDeleClose clickClose;

    Text monthText;
    Button monthDownBtn;
    Transform dayGrid;
    UiRect effectImgTrans, bgRect;
    /// <summary>
    /// The full size of the panel, measured in OnCreated, to which ShowOrHide opens it again.
    /// </summary>
    Vector2 showSizeDelta;

    /// <summary>A day of the month that is shown.</summary>
    public DateTime viewTiemr { get; private set; }
    /// <summary>
    /// Changed by a tap on a day, not by turning months or years.
    /// </summary>
    public DateTime selectedTiemr { get; private set; }

    static DateTime Epoch => DateTime.UnixEpoch.ToLocalTime();
    /// <summary>The cell of the month's first day.</summary>
    int FirstCell => ((int)viewTiemr.AddDays(1 - viewTiemr.Day).DayOfWeek + 6) % 7;
    IEnumerable<Transform> Cells => Enumerable.Range(0, dayGrid.ChildCount).Select(dayGrid.Child);

    static Text LabelOf(Transform cell) => cell.Find("Text").Get<Text>();

    public static CalendarManager Get(SceneObject calendarPanel) => calendarPanel.GetOrAdd<CalendarManager>();

    /// <summary>A swipe over the days of more than so many pixels turns the month.</summary>
    public static void OpenSliderMode(SceneObject calendarPanel, float dis)
    {
        // OnCreated must have run by now, because it finds dayGrid.
        CalendarManager calendar = Get(calendarPanel);
        ClickListener grid = ClickListener.Get(calendar.dayGrid);
        // With dis = 50, a way.x of 80 shows the earlier month, -80 the later one, and 30 does
        // nothing.
        grid.onSlider = (_, way) =>
        {
            if (way.x > dis) calendar.OnMonthUpBtnClick();
            else if (way.x < -dis) calendar.OnMonthDownBtnClick();
        };
        foreach (Transform cell in calendar.Cells) cell.Object.GetOrAdd<PressSharer>().With = grid;
    }

    /// <summary>A day's button would keep to itself the press with which a swipe begins.</summary>
    sealed class PressSharer : Component, IPointerDown, IPointerUp
    {
        public ClickListener With;

        public void OnPointerDown(PointerEvent e) => With.OnPointerDown(e);
        public void OnPointerUp(PointerEvent e) => With.OnPointerUp(e);
    }

    protected override void OnCreated()
    {
        bgRect = (UiRect)Transform.Find("Bg");
        showSizeDelta = bgRect.SizeDelta;
        monthText = bgRect.Find("TitleBg/Month/infoText").Get<Text>();
        dayGrid = bgRect.Find("DayGrid");
        effectImgTrans = (UiRect)dayGrid.Child(0).Find("EffectImg");
        Hook("Year/down", OnYearDownBtnClick);
        Hook("Year/up", OnYearUpBtnClick);
        Hook("Month/up", OnMonthUpBtnClick);
        monthDownBtn = Hook("Month/down", OnMonthDownBtnClick);
        // The buttons are looked at here once, so they must be assigned before OnCreated to get a
        // handler.
        if (OkBtn != null) ClickListener.Get(OkBtn).onClick = _ => clickDay?.Invoke(viewTiemr);
        if (closeBtn != null) ClickListener.Get(closeBtn).onClick = _ => clickClose?.Invoke();
        // FirstCell is worked out at the click and not here, so the same handler gives the right
        // day in whatever month is shown then.
        foreach ((int index, Transform cell) in Cells.Index()) cell.Get<Button>().Clicked.Add(() => OnDayBtnClick(index - FirstCell + 1));
        selectedTiemr = DateTime.Now;
        ShowCalendar(selectedTiemr);
    }

    Button Hook(string path, Action step)
    {
        Button button = bgRect.Find("TitleBg/" + path).Get<Button>();
        button.Clicked.Add(step);
        return button;
    }

    /// <summary>
    /// "Down" goes forward in time and "up" goes back, for years and months alike.
    /// </summary>
    public void OnYearDownBtnClick() => ShowCalendar(viewTiemr.AddYears(1));
    public void OnYearUpBtnClick() => ShowCalendar(viewTiemr.AddYears(-1));
    /// <summary>
    /// AddMonths shortens the day where the month is too short: 31 January leads to 28 or 29
    /// February.
    /// </summary>
    public void OnMonthDownBtnClick() => ShowCalendar(viewTiemr.AddMonths(1));
    public void OnMonthUpBtnClick() => ShowCalendar(viewTiemr.AddMonths(-1));

    public void OnDayBtnClick(int day)
    {
        // Moves within the month and keeps the time of day: from the 20th, a tap on 5 adds -15
        // days.
        selectedTiemr = viewTiemr = viewTiemr.AddDays(day - viewTiemr.Day);
        RefreshEffectImgPos();
    }

    public void ShowCalendar(long timeStamp) => ShowCalendar(TimeStampToDateTime(timeStamp));

    public void ShowCalendar(DateTime? dt = null)
    {
        // Comes first, because all the refresh steps below read viewTiemr. No date means now.
        viewTiemr = dt ?? DateTime.Now;
        RefreshTitleText();
        RefreshCalendar();
        RefreshEffectImgPos();
        RefreshNextButton();
        refreshCalendar?.Invoke(viewTiemr);
    }

    void RefreshTitleText() => monthText.Value = $"{viewTiemr.Year}年 {viewTiemr.Month}月";

    void RefreshCalendar()
    {
        int days = DateTime.DaysInMonth(viewTiemr.Year, viewTiemr.Month);
        // Logs once for each missing cell. A month of 31 days that begins on a Sunday needs 6 + 31
        // = 37 cells, so a grid of 35 logs twice.
        for (int missing = dayGrid.ChildCount; missing < FirstCell + days; missing++) Platform.Log(LogKind.Error, "展示错误！！！");
        foreach ((int index, Transform cell) in Cells.Index())
        {
            // If the 1st is a Wednesday, FirstCell is (3 + 6) % 7 = 2. Cells 0 and 1 then give -1
            // and 0 and are hidden, and cell 2 gives day 1.
            int day = index - FirstCell + 1;
            Image image = cell.Get<Image>();
            image.Enabled = LabelOf(cell).Enabled = day >= 1 && day <= days;
            if (!image.Enabled) continue;
            // The null clears the mark of today that a cell may still carry from another month.
            image.Sprite = new DateTime(viewTiemr.Year, viewTiemr.Month, day) == DateTime.Today ? todaySprite : null;
            LabelOf(cell).Value = $"{day:00}";
        }
    }

    void RefreshEffectImgPos()
    {
        // There is no record of which label was coloured last, so all are reset first.
        foreach (Transform other in Cells) LabelOf(other).Color = PlainDay;
        int index = FirstCell + viewTiemr.Day - 1;
        // The first test keeps Child(index) within the grid; the second hides the mark while
        // another date than the chosen one is in view.
        effectImgTrans.Object.Active = index < dayGrid.ChildCount && viewTiemr.Date == selectedTiemr.Date;
        if (!effectImgTrans.Object.Active) return;

        Transform cell = dayGrid.Child(index);
        // One mark serves the whole grid and moves from cell to cell.
        effectImgTrans.SetParent(cell, false);
        effectImgTrans.SetFirst();
        // The grid may not have given the cell its size yet.
        effectImgTrans.SetRect(EAnchorType.e00_center, 0, 0);
        effectImgTrans.Get<Image>().SetNativeSize();
        LabelOf(cell).Color = ChosenDay;
    }

    void RefreshNextButton()
    {
        DateTime today = DateTime.Today;
        bool isThisMonth = viewTiemr.Year == today.Year && viewTiemr.Month == today.Month;
        monthDownBtn.Interactable = !isThisMonth;
        monthDownBtn.Get<Image>().Sprite = isThisMonth ? disableRightSprite : leftSprite;
        // leftSprite is turned by half a circle to point forward; disableRightSprite is used as it
        // is.
        monthDownBtn.Transform.LocalEulerAngles = new Vector3(0, 0, isThisMonth ? 0 : 180);
    }

    /// <summary>
    /// Counts seconds from the epoch in local time. At UTC+8 that is 08:00 on 1 January 1970, so
    /// 86400 gives 08:00 on 2 January. DateTimeToTimeStamp subtracts the same epoch and drops
    /// fractions of a second.
    /// </summary>
    public DateTime TimeStampToDateTime(long timeStamp) => Epoch.AddSeconds(timeStamp);
    public long DateTimeToTimeStamp(DateTime dt) => (long)(dt - Epoch).TotalSeconds;

    public void ShowOrHide(bool isShow, float time, Action endAct = null)
    {
        Object.Active = isShow;
        // Closing takes the height to 0 and keeps the width. endAct waits for the end of the
        // tween.
        Tween.Size(bgRect, isShow ? showSizeDelta : showSizeDelta with { y = 0 }, time).OnEnd(() => endAct?.Invoke());
    }
}
