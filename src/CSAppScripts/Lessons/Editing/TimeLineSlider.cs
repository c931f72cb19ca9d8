/*
 * Places event marks in proportion to their time and joins them to a slider, a fine adjuster,
 * group marks and a locked area. Times become places through LengthOf, so totalTime must be set
 * before the marks are added. Slider changes arrive at OnValueChanged, which enforces the mode's
 * lock and, while a finger is down, brings up the adjuster; the adjuster in turn writes the
 * slider's value. Taps that hit no event mark arrive at OnMiss, where the group marks are tried.
 */
using CSAppScripts;
using StageEngine;
using StgComm;

namespace TimeLine;

public delegate void onEventRemove(int eventTime);
public delegate void onGroupEventRemove(int timeTag);

/// <summary>Events that belong together; times are milliseconds.</summary>
public struct BITEventGroupNodeInfo
{
    public string groupName;
    public int timeTag;
    /// <summary>
    /// Matched by exact time against the marks' absoluteTime; null counts as no events.
    /// </summary>
    public int[] allEventAbsTime;
}

/// <summary>
/// A slider over a lesson with a mark at the time of each event, marks for groups, a locked stretch and a field for the exact time.
/// </summary>
public sealed class TimeLineSlider : EventMarkLine
{
    const int GroupTime = 100000, GroupLength = 800, StepLength = 50;

    readonly SortedDictionary<float, (SceneObject Object, BITEventGroupNodeInfo Info)> groups = [];
    SceneObject groupMarkObj, lockAreaObj;
    Slider slider;
    TimeAdjust timeAdjust;
    int timelineLockTime, currentLockStartTime;
    /// <summary>
    /// The value at the latest frame, to which a drag in mode Locked is set back.
    /// </summary>
    float currentSlideValue;
    bool isUserChangeSliderValue;
    onGroupEventRemove groupEventRemoveCallback;
    CallbackDelegate.VoidCallback onPointerDownCallback;

    protected override string TemplateFolder => "Prefabs/";
    protected override SceneObject MarkContainer => Object.getChildByName("Handle Slide Area");

    protected override void OnCreated()
    {
        base.OnCreated();
        groupMarkObj = MainAssetsManager.Load<SceneObject>("Prefabs/GroupMark");
        lockAreaObj = Object.getChildByName("LockAreaImg");
        slider = Get<Slider>();
        slider.Changed.Add(OnValueChanged);
        timeAdjust = Copy(MainAssetsManager.Load<SceneObject>("Prefabs/Event/AdjustTime"), Transform).Get<TimeAdjust>();
        (timeAdjust.Object.Name, timeAdjust.Object.Active) = ("AdjustTime", false);
        timeAdjust.setStepLength(StepLength);
        timeAdjust.setAdjustTimeCallback(time =>
        {
            // The cast keeps the fraction: 25000 of 100000 gives 0.25, where integer division
            // would give 0.
            if (totalTime > 0) slider.Value = time / (float)totalTime;
        });
        // The adjuster takes its own taps.
        EventTriggerListener.Get(timeAdjust.Object);
        EventTriggerListener listener = EventTriggerListener.Get(Object);
        listener.onPointerDown += (_, _) =>
        {
            // Must be set before OnValueChanged is called below: the slider's own change came
            // while this was off, so neither the undoing in mode Locked nor the adjuster took part
            // in it.
            isUserChangeSliderValue = true;
            onPointerDownCallback?.Invoke();
            // The slider has heard of the finger first.
            OnValueChanged(slider.Value);
        };
        listener.onPointerUp += (_, _) =>
        {
            isUserChangeSliderValue = false;
            ShowAdjuster();
        };
    }

    protected override void OnFrame() => currentSlideValue = slider.Value;

    public void setLockTime(int time) => timelineLockTime = time;
    public int getLockTime() => timelineLockTime;
    public void setLockStartTime(int time) => currentLockStartTime = time;
    public int getLockStartTime() => currentLockStartTime;
    public void setGroupEventRemoveCallback(onGroupEventRemove callback) => groupEventRemoveCallback = callback;
    public void setOnPointerDownCallback(CallbackDelegate.VoidCallback callback) => onPointerDownCallback = callback;

    /// <summary>
    /// Multiplies as long, since 3000000 * 800 exceeds an int, and cuts the fraction off. At a
    /// length of 800 for 100000 one unit is 125 ms, so events at 20000 and 20100 both land at 160
    /// and the later one replaces the earlier.
    /// </summary>
    long LengthOf(int time) => totalTime < 1 ? 0 : (long)time * totalLength / totalTime;

    public void showEventLineFlag(BITEventNodeInfo[] infos)
    {
        clear();
        if (totalTime < 1) return;
        foreach (BITEventNodeInfo info in infos) addOneNode(info);
    }

    public void addOneNode(BITEventNodeInfo info)
    {
        if (info.eventSubType != BITEventType.BITEventType_Recognize) Add(info, LengthOf(info.absoluteTime));
    }

    protected override void Rebuild(BITEventNodeInfo[] infos) => showEventLineFlag(infos);

    protected override void Pick(float x, Mark mark)
    {
        base.Pick(x, mark);
        // Stops slightly short of the event: for a mark at 160 of 800 the slider goes to 0.195,
        // which is 19500 of 100000.
        slider.Value = (x - 4) / totalLength;
        // The flag's mast passes behind the time.
        timeAdjust.Transform.SetLast();
    }

    // Groups

    public void showEventGroupFlag(BITEventGroupNodeInfo[] infos)
    {
        // This also changes the scale for event marks added afterwards. The group marks themselves
        // use the fixed 800 and 100000, whatever the real length is.
        totalTime = GroupTime;
        foreach ((SceneObject old, _) in groups.Values) Discard(old);
        groups.Clear();
        foreach (BITEventGroupNodeInfo info in infos)
        {
            float x = (long)info.timeTag * GroupLength / GroupTime;
            SceneObject mark = Copy(groupMarkObj, Transform);
            mark.Name = PracticeResults.Text(info.timeTag);
            mark.setPositionX(x);
            mark.getChildByName("NameText").setText(info.groupName);
            groups[x] = (mark, info);
        }
    }

    protected override void OnMiss(Vector2 at)
    {
        (float x, (SceneObject group, BITEventGroupNodeInfo info)) = groups.LastOrDefault(pair => pair.Key <= at.x);
        // The candidate is the nearest group at or left of the tap, or null if there is none, and
        // it is hit within 48 to its right: a group at 520 takes taps from 520 to just under 568.
        // A group hidden by an earlier tap isn't hit again.
        if (group == null || !group.Active || at.x - x >= markWidth)
        {
            hiddenDetail();
            return;
        }
        group.Active = false;
        foreach (Mark mark in marks.Values.Where(mark => (info.allEventAbsTime ?? []).Contains(mark.Info.absoluteTime)))
            mark.Object.Active = false;
        groupEventRemoveCallback?.Invoke(info.timeTag);
    }

    public void showName(SceneObject textObj, string name)
    {
        const float Seconds = 1.8f;
        Text text = textObj.Get<Text>();
        // An older fade would otherwise go on dimming the new name and switch it off early.
        Tween.Kill(text);
        (text.Value, text.Color, textObj.Active) = (name, text.Color.WithAlpha(1), true);
        Tween.Fade(text, 0, Seconds).OnEnd(() => textObj.Active = false);
    }

    // The lock

    public override void setMode(int mode)
    {
        // Checked before the base method runs, because that overwrites currentMode.
        if (mode != currentMode && mode == Free) hiddenLockStatus();
        base.setMode(mode);
    }

    public void hiddenLockStatus() => lockAreaObj.Active = false;

    public void showLockStatus()
    {
        // An empty stretch leaves the area as it is; hiding it is the work of hiddenLockStatus.
        if (totalTime < 1 || timelineLockTime <= currentLockStartTime) return;
        lockAreaObj.Active = true;
        // At a length of 800 for 100000, a lock from 10000 to 30000 is 160 + 10 wide and starts at
        // 80.
        lockAreaObj.setContentSize(LengthOf(timelineLockTime - currentLockStartTime) + 10, lockAreaObj.Rect.Size.y);
        lockAreaObj.setPositionX(LengthOf(currentLockStartTime));
    }

    void OnValueChanged(float value)
    {
        // In LockedBefore a change by finger or by code is held at the lock time: with 30000 of
        // 100000 a value of 0.2 becomes 0.3. Locked undoes only what the finger does.
        float earliest = timelineLockTime / (float)totalTime;
        if (currentMode == Locked && isUserChangeSliderValue) slider.Value = currentSlideValue;
        else if (currentMode == LockedBefore && value < earliest) slider.Value = earliest;
        if (isUserChangeSliderValue) ShowAdjuster();
    }

    void ShowAdjuster()
    {
        // Reads slider.Value and not the reported value, so that the adjuster stands where the
        // lock has left the slider.
        timeAdjust.Object.setPosition(slider.Value * totalLength, 100);
        timeAdjust.setup(timelineLockTime, totalTime, (int)(slider.Value * totalTime));
        timeAdjust.show();
    }
}
