/*
 * Keeps a row of event marks keyed by their horizontal place and lets one at a time be picked to
 * show its details. Subclasses fill it through Add and supply the templates' folder, the container
 * and Rebuild. A tap goes through OnTap to Pick or OnMiss; Pick hides the mark and opens the
 * shared EventDetail, whose removal callback arrives at Remove, which tells the listener and has
 * the subclass build the row anew. Marks can be picked only in mode Free. OnCreated must have run
 * before Add, as it loads the mark's template.
 */
using CSUtils;
using StageEngine;
using StgComm;
using TimeLine;

namespace CSAppScripts;

/// <summary>Numbered marks for a lesson's events, which can be picked and deleted. Its own left end is the zero of their places.</summary>
public abstract class EventMarkLine : Component
{
    /// <summary>
    /// A tap hits a mark when it lies at trunkHight or above and less than 24, half of markWidth,
    /// to either side: a mark at 160 takes taps from just over 136 to just under 184.
    /// </summary>
    protected const int markWidth = 48, trunkHight = 30;
    protected const int Free = 0, LockedBefore = 1, Locked = 2;
    static readonly string[] fullParts = ["NumText", "BackgroundImg", "FrameImg"], colouredParts = ["BackgroundImg", "SpotImg", "FrameImg"];

    protected sealed record Mark(SceneObject Object, BITEventNodeInfo Info);

    /// <summary>By their place.</summary>
    protected readonly SortedDictionary<float, Mark> marks = [];
    protected int totalTime = 1, currentMode;
    SceneObject flagMarkObj;
    EventDetail eventDetail;
    onEventRemove eventRemoveCallback;
    float currentSelectEventMarkPosX = -1;

    /// <summary>The line was tapped while it was locked.</summary>
    public bool bLockModeClick { get; private set; }
    protected abstract string TemplateFolder { get; }
    protected abstract SceneObject MarkContainer { get; }
    protected int totalLength => (int)MarkContainer.Rect.Size.x;

    protected override void OnCreated()
    {
        flagMarkObj = MainAssetsManager.Load<SceneObject>(TemplateFolder + "EventMark");
        eventDetail = Copy(MainAssetsManager.Load<SceneObject>(TemplateFolder + "EventDetail"), Transform).Get<EventDetail>();
        eventDetail.Object.Name = "EventDetail";
        eventDetail.Object.Active = false;
        eventDetail.setEventDetailRemoveCallback(Remove);
        EventTriggerListener.Get(Object).onClick += (_, e) => OnTap(e);
    }

    public void setTotalTime(int time) => totalTime = time;
    public int getCurrentMode() => currentMode;
    public void setEventRemoveCallback(onEventRemove callback) => eventRemoveCallback = callback;

    public virtual void setMode(int mode)
    {
        if (mode == currentMode) return;
        currentMode = mode;
        if (mode != Free) hiddenDetail();
        ShowForm(marks.Values.Select(mark => mark.Object), mode == Free);
    }

    public void showSpotOnly(SceneObject[] markObjs) => ShowForm(markObjs, false);
    public void showFullMark(SceneObject[] markObjs) => ShowForm(markObjs, true);

    /// <summary>
    /// Switches number, background and frame; SpotImg isn't in the list, so a mark in a locked mode
    /// is reduced to its spot.
    /// </summary>
    protected static void ShowForm(IEnumerable<SceneObject> markObjs, bool isFull)
    {
        foreach (SceneObject mark in markObjs)
            foreach (string part in fullParts) mark.getChildByName(part).Active = isFull;
    }

    public void clear()
    {
        // Must come before the marks are discarded: it switches the picked mark's object on again,
        // which would bring a discarded one back into view.
        hiddenDetail();
        foreach (Mark mark in marks.Values) Discard(mark.Object);
        marks.Clear();
    }

    protected static void Discard(SceneObject mark)
    {
        mark.Active = false;
        Destroy(mark);
    }

    /// <summary>Of two marks in one place the later stays.</summary>
    protected void Add(BITEventNodeInfo info, float x)
    {
        // Places are compared exactly, as floats. The covered event leaves the dictionary too, so
        // a later Remove neither counts nor renumbers it.
        if (marks.TryGetValue(x, out Mark covered)) Discard(covered.Object);
        SceneObject mark = Copy(flagMarkObj, MarkContainer.Transform);
        mark.Name = PracticeResults.Text(info.absoluteTime);
        mark.setPositionX(x);
        mark.getChildByName("NumText").setText(PracticeResults.Text(info.serialNum));
        foreach (string part in colouredParts) mark.getChildByName(part).setColor(EventDetail.ColorOf(info));
        ShowForm([mark], currentMode == Free);
        marks[x] = new(mark, info);
    }

    // Picking

    void OnTap(PointerEvent e)
    {
        if (currentMode != Free)
        {
            CLog.i(GetType().Name, "currentMode___________" + currentMode);
            // A tap in LockedBefore is ignored as well, but leaves the flag as it was.
            bLockModeClick |= currentMode == Locked;
            return;
        }
        UiSpace.ScreenToLocal(Rect, e.Position, e.PressCamera, out Vector2 at);
        (float x, Mark mark) = marks.FirstOrDefault(pair => at.y >= trunkHight && MathF.Abs(at.x - pair.Key) < markWidth / 2);
        // Without a hit FirstOrDefault gives a default pair, whose mark is null. Where marks
        // overlap the leftmost wins, because the dictionary is sorted by place.
        if (mark != null && CanPick(mark.Info)) Pick(x, mark);
        else OnMiss(at);
    }

    protected virtual bool CanPick(in BITEventNodeInfo info) => true;
    protected virtual void OnMiss(Vector2 at) => hiddenDetail();

    protected virtual void Pick(float x, Mark mark)
    {
        // Puts the formerly picked mark back and resets the stored place, so the new place may be
        // written only after it.
        hiddenDetail();
        currentSelectEventMarkPosX = x;
        mark.Object.Active = false;
        eventDetail.setupDetailUI(Object, mark.Info, x);
    }

    public void onOutSideClick() => hiddenDetail();

    public void hiddenDetail()
    {
        if (marks.TryGetValue(currentSelectEventMarkPosX, out Mark mark)) mark.Object.Active = true;
        currentSelectEventMarkPosX = -1;
        eventDetail.Object.Active = false;
    }

    void Remove(int eventTime, float x)
    {
        // For a place that holds no mark the listener hears nothing, yet the row is still rebuilt.
        if (marks.Remove(x, out Mark removed))
        {
            Discard(removed.Object);
            eventRemoveCallback?.Invoke(eventTime);
        }
        // Copied into an array because Rebuild clears marks. Numbers follow the places from left
        // to right: once the second of three is removed, the third becomes number 2.
        BITEventNodeInfo[] rest = [.. marks.Values.Select((mark, i) => mark.Info with { serialNum = i + 1 })];
        CLog.i(GetType().Name, $"eventCount________________________{rest.Length}EventMarkCount____{marks.Count}");
        Rebuild(rest);
    }

    protected abstract void Rebuild(BITEventNodeInfo[] infos);
}
