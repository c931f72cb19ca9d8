using static CSAppScripts.BITEventType;

namespace CSGames;

// A teacher has a list of the lesson's moments, and the lesson waits at each of them. An institution's teacher also has the course panel.
public abstract partial class LessonPlayer
{
    protected bool bIsTeacher;
    protected EventNodeScroll eventNodeScroll;
    /// <summary>The event at which the lesson has just waited.</summary>
    int updateEventIndex = -1;
    Routine playingSoon;
    ORGCourseContent orgCourseContent;

    public static bool IsORGTeacher => IsInstitution && UserHelper.Instance.myUserData.identity != 0;

    protected void BeginTeacherMode()
    {
        bIsTeacher = true;
        CreateEventList();
        OnCreateORGContent();
    }

    protected void CreateEventList()
    {
        eventNodeScroll = EventNodeScroll.Create(Object);
        eventNodeScroll.Object.Active = false;
        eventNodeScroll.RegistClickEvent((_, index, percent) => MoveToSliderPercent(percent, index));
    }

    protected virtual void MoveToSliderPercent(float percent, int index)
    {
        StopRoutine(playingSoon);
        // The row would otherwise lead out of a practice between two items and leave its panel standing.
        if (transferPanel.Object.Active) return;
        if (!MoveJustBefore((int)MathF.Round(getDuration() * percent))) return;
        if (isCombineMode) PlayWhenReady();
        else playingSoon = After(0.5f, () => Play(false));
    }

    // The list. Its events are numbered through the whole lesson.

    void addEventItemToScroll(BITResource resource, int index, int time, int status)
    {
        if (eventNodeScroll != null) eventNodeScroll.addEventItemToScroll(resource.id, resource, index, time / getDuration(), status);
    }

    protected void DealEventItemCount()
    {
        if (eventNodeScroll != null) eventNodeScroll.Object.Active = eventNodeScroll.GetCount() > 0;
    }

    protected void SetCurrentEventItem(int index, int status, bool isUpdatePoint)
    {
        if (eventNodeScroll == null) return;
        eventNodeScroll.SetCurrentEventItem(index, status);
        updateEventIndex = isUpdatePoint ? index : -2;
        if (status == EventNodeScroll.Current && eventNodeScroll.GetResByIndex(index) is { } resource) CheckOutLineUrlByResId(resource.id);
    }

    protected void SetCurrentEventItemByResId(int resId, int status, bool fromUpdate)
    {
        if (fromUpdate) updateEventIndex = resId;
        if (eventNodeScroll == null) return;
        eventNodeScroll.SetCurrentEventItemForResKey(resId, status);
        if (status == EventNodeScroll.Current) CheckOutLineUrlByResId(resId);
    }

    /// <summary>
    /// Lets the list follow an event of the item that plays. True when the lesson is to wait before it, which it does once.
    /// </summary>
    protected virtual bool CheckEventScrollItemNeedPaurse(in BITEvent bitEvent, int index, bool fromUpdate)
    {
        if (eventNodeScroll == null) return false;
        index = NumberOf(index);
        if (bitEvent.type == BITEventType_Hidden) SetCurrentEventItem(index, EventNodeScroll.Passed, fromUpdate);
        if (bitEvent.type is not (BITEventType_Show or BITEventType_BranchTimeline)) return false;
        bool isNew = index != updateEventIndex;
        SetCurrentEventItem(index, EventNodeScroll.Current, fromUpdate);
        return isNew && fromUpdate;
    }

    // The course panel

    void OnCreateORGContent()
    {
        if (!ApplicationData.Instance.isShowEvaluation) return;
        orgCourseContent = ORGCourseContent.Create(Object);
        orgCourseContent.bitPlayer = this;
        OnSetContentVisible(false);
        orgCourseContent.SetEvaluateBtnEnable(!string.IsNullOrEmpty(LessonData.Instance.org_classId));
    }

    public void OnSetContentVisible(bool show)
    {
        if (orgCourseContent != null) orgCourseContent.Object.Active = show;
    }

    void FreeORGContent()
    {
        if (orgCourseContent != null) Destroy(orgCourseContent.Object);
    }

    public void CheckOutLineUrlByResId(int resId)
    {
        if (orgCourseContent != null && _bitMaterials.TryGetValue(resId, out BITResource material))
            orgCourseContent.SetOutlineUrl(material.pre_guide_url);
    }
}
