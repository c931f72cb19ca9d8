using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

// What an event does to the view of its resource.
public abstract partial class LessonPlayer
{
    const float SlideTime = 0.6f, FadeTime = 0.5f;

    /// <summary>One view for each kind that the lesson has; related kinds share one.</summary>
    protected Dictionary<ResourceType, IBITResourceObject> _bitResourceObjects = [];
    /// <summary>What plays, by kind: goes on when the lesson does.</summary>
    protected readonly Dictionary<ResourceType, BITEvent> _resetNeedToPlayEvent = [], _resetNeedToPlaybackData = [];

    /// <summary>The resource and its view, unless the event's resource is unknown or nothing can show it.</summary>
    protected bool Find(in BITEvent e, out BITResource resource, out IBITResourceObject view)
    {
        view = null;
        resource = ResourceOf(e);
        return resource != null && _bitResourceObjects.TryGetValue(resource.type, out view) && view.IsAlive();
    }

    protected virtual void doBITEvent(BITEvent bitEvent, int index, int curTime)
    {
        _curPlayTime = curTime;
        bool isPractice = bitEvent.type == BITEventType_BranchTimeline;
        if (!Find(bitEvent, out BITResource resource, out IBITResourceObject view) && !(isPractice && resource != null))
        {
            CLog.E(_tag, $"BITEvent index:{index} has nothing to act on: resource {bitEvent.resourceId}");
            return;
        }
        curBranchType = resource.type;
        switch (bitEvent.type)
        {
            case BITEventType_Show:
                Finish(view);
                bool isFull = bitEvent.obj is BITEvent_Show { x: -1, y: -1 };
                view.ShowEvent(objectContentNode, resource,
                    isFull ? BITShowMode.BITShowMode_Reserve0 : BITShowMode.BITShowMode_Master, bitEvent);
                Enter(resource.type, view);
                break;
            case BITEventType_Hidden:
                curBranchType = ResourceType_Null;
                curBranchSubType = BITEventType_Hidden;
                // Shown again, it waits for a Play event of its own, also when the lesson is paused in between.
                _resetNeedToPlayEvent.Remove(resource.type);
                Finish(view);
                Leave(resource.type, view);
                break;
            case BITEventType_Play:
                view.BITPlay(bitEvent, _curPlayTime, true, _bitPlaySpeed);
                _resetNeedToPlayEvent[resource.type] = bitEvent;
                break;
            case BITEventType_Pause:
                view.BITPause(bitEvent, false);
                _resetNeedToPlayEvent.Remove(resource.type);
                break;
            case BITEventType_Scroll or BITEventType_Drag:
                view.Move(bitEvent, _curPlayTime, true);
                break;
            case BITEventType_TunerData or BITEventType_ChordData or BITEventType_StaveData:
                view.PlaybackData(bitEvent, bitEvent.absoluteTime, true);
                _resetNeedToPlaybackData[resource.type] = bitEvent;
                break;
            case BITEventType_BranchTimeline:
                EnterPractice(bitEvent, index, resource, view);
                break;
            default:
                view.DoEvent(bitEvent, _curPlayTime);
                break;
        }
        LogEvent(bitEvent, index, resource);
    }

    protected void LogEvent(in BITEvent e, int index, BITResource resource)
    {
        var data = new JsonObject
        {
            ["id"] = resource.id,
            ["type"] = (int)resource.type,
            ["sub_type"] = resource.sub_type,
            ["remarks"] = resource.remarks,
        };
        string moment = $"{index}  {e.absoluteTime} / {_curPlayTime}  {e.debug}";
        CLog.i(GetType().Name, $"BITEvent index:{moment} type:{e.type} res:[{resource.name}] data:{data.ToJsonString()}");
    }

    // Coming and going. The tweens of a view carry it as their id.

    /// <summary>A view that is still on its way out is out before it comes in again.</summary>
    protected static void Finish(IBITResourceObject view)
    {
        Tween.Complete(view);
        // One that has just been loaded is still fading in: what it has reached would stay for all pictures after it.
        if (view is BITImage picture) Tween.Complete(picture._image);
    }

    /// <summary>Where the view comes from and goes to; none for views that do not slide.</summary>
    static (Vector2 From, Ease In, Ease Out)? SlideOf(ResourceType type) => type switch
    {
        ResourceType_Chord => (new(560, 0), Ease.OutBack, Ease.OutBack),
        ResourceType_Tuner or ResourceType_Metronome or ResourceType_Ex => (new(0, 440), Ease.OutBounce, Ease.OutBack),
        _ when IsUnderVideo(type) => (new(0, -300), Ease.Linear, Ease.Linear),
        _ => null,
    };

    /// <summary>Scores for which the video makes room.</summary>
    static bool IsUnderVideo(ResourceType type) => IsStave(type) || type is ResourceType_NumberedScore or ResourceType_StaveGame;

    /// <summary>The other kinds appear as practices only.</summary>
    static bool StaysOnShow(ResourceType type) => SlideOf(type) != null || type is ResourceType_Image or ResourceType_Audio
        or ResourceType_Video or ResourceType_BlueTooth or ResourceType_TipsText or ResourceType_MusicalNotation;

    protected static void FadeIn(IBITResourceObject view, Graphic graphic) =>
        Tween.Fade(graphic, 0, FadeTime).SetEase(Ease.Linear).From().SetId(view);
    static void FadeOut(IBITResourceObject view, Graphic graphic, float seconds, Action then)
    {
        Color color = graphic.Color;
        Tween.Fade(graphic, 0, seconds).SetEase(Ease.Linear).SetId(view).OnEnd(() =>
        {
            then?.Invoke();
            graphic.Color = color;
        });
    }

    protected void Enter(ResourceType type, IBITResourceObject view)
    {
        if (!StaysOnShow(type))
        {
            view.Hidden();
            return;
        }
        if (IsUnderVideo(type)) MoveVideo(VideoPlaceAbove(view.GetBITResource(), false), SlideTime);
        else if (type == ResourceType_MusicalNotation) MoveVideo(0, SlideTime);
        if (SlideOf(type) is { } slide)
        {
            Transform moved = view.GetGameObject().Transform;
            Vector3 place = moved.LocalPosition;
            moved.LocalPosition = place + (Vector3)slide.From;
            Tween.MoveLocal(moved, place, SlideTime).SetEase(slide.In).SetId(view);
            return;
        }
        switch (view)
        {
            case BITImage picture when type == ResourceType_Image:
                FadeIn(view, picture._image);
                break;
            case TipsText caption:
                FadeIn(view, caption.img);
                FadeIn(view, caption.text);
                break;
            case MusicalNotationBIT staff when type == ResourceType_MusicalNotation:
                Tween.Fade(staff.Get<CanvasGroup>(), 0, FadeTime).SetEase(Ease.Linear).From().SetId(view);
                break;
        }
    }

    protected void Leave(ResourceType type, IBITResourceObject view, float slideTime = SlideTime, float fadeTime = FadeTime)
    {
        if (IsUnderVideo(type) || type == ResourceType_MusicalNotation) MoveVideo(0, slideTime);
        if (type is not (ResourceType_Metronome or ResourceType_Ex) && SlideOf(type) is { } slide)
        {
            Transform moved = view.GetGameObject().Transform;
            Vector3 place = moved.LocalPosition;
            Tween.MoveLocal(moved, place + (Vector3)slide.From, slideTime).SetEase(slide.Out).SetId(view).OnEnd(() =>
            {
                view.Hidden();
                moved.LocalPosition = place;
            });
        }
        else if (view is BITImage picture) FadeOut(view, picture._image, fadeTime, view.Hidden);
        else if (view is MusicalNotationBIT staff && type == ResourceType_MusicalNotation)
        {
            CanvasGroup group = staff.Get<CanvasGroup>();
            Tween.Fade(group, 0, fadeTime).SetEase(Ease.Linear).SetId(view).OnEnd(() =>
            {
                group.Alpha = 1;
                view.Hidden();
            });
        }
        else if (view is TipsText caption)
        {
            FadeOut(view, caption.text, fadeTime, null);
            FadeOut(view, caption.img, fadeTime, view.Hidden);
        }
        else view.Hidden();
    }

    // The video, which moves up for a score

    /// <summary>When it fills the screen.</summary>
    protected Vector2 videoDisplayUISize;

    /// <param name="isRebuilt">After a seek a guitar's tablature gets more room, unless it is played as a game.</param>
    float VideoPlaceAbove(BITResource score, bool isRebuilt)
    {
        (string remark, int gameType) = score?.data switch
        {
            StaveData plain => (plain.remark, plain.inClassGameType),
            VideoStaveData filmed => (filmed.remark, filmed.inClassGameType),
            _ => (null, 0),
        };
        bool isGuitarScore = remark == "isGuitar"
            && score.type is not (ResourceType_NumberedScore or ResourceType_VideoStaveExternalGuitar);
        if (!isGuitarScore) return !ApplicationData.isGuitar ? 300 : PlatformUtil._isIpad ? 330 : 320;
        bool isRoomy = isRebuilt && gameType != 2;
        if (!PlatformUtil._isIpad) return isRoomy ? 390 : 320;
        int border = (int)(ScreenResolution.height - videoDisplayUI.Object.Rect.Size.y) / 2;
        return (isRoomy ? 390 : 430) - border;
    }

    protected virtual void MoveVideo(float y, float seconds)
    {
        var video = videoDisplayUI.Object.Rect;
        Tween.Complete(videoDisplayUI);
        if (ScreenResolution.width >= ScreenResolution.height) video.SizeDelta = videoDisplayUISize;
        if (seconds > 0) Tween.MoveAnchoredY(video, y, seconds).SetEase(Ease.Linear).SetId(videoDisplayUI);
        else videoDisplayUI.Object.setPositionY(y);
    }

    /// <summary>Places the video at once, for a view that is shown or not.</summary>
    protected void resetVideoDisplayUI(bool isShowStave, ResourceType bitResourcceType, IBITResourceObject view)
    {
        if (IsUnderVideo(bitResourcceType)) MoveVideo(isShowStave ? VideoPlaceAbove(view.GetBITResource(), true) : 0, 0);
        else if (bitResourcceType == ResourceType_MusicalNotation) MoveVideo(0, 0);
    }
}
