using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// What all views of lesson resources share: hidden until something is shown, one view for every resource of its kind,
/// a close button and the operate bar of the editors. A view writes only what it does differently.
/// </summary>
public abstract class ResourceView : Component, IBITResourceObject
{
    protected BITResource _curBITResource;
    protected BITShowMode showMode = BITShowMode.BITShowMode_Player;
    onResRemoveCallBack removeCallback;
    protected ItemOperate curItemOperate { get; private set; }

    /// <summary>Told by a view that plays a file, when that is ready: Play events before then were dropped.</summary>
    public Action<ResourceView> onMediaReady { get; set; }

    /// <summary>Decides which buttons the operate bar has.</summary>
    protected virtual ResourceType BarKind => ResourceType.ResourceType_Text;

    /// <summary>A hidden copy of the template, which has been through its creation step.</summary>
    protected static T Make<T>(SceneObject template) where T : ResourceView
    {
        if (template == null) throw new FileNotFoundException($"The template of {typeof(T).Name} is missing.");
        SceneObject copy = Copy(template);
        copy.Name = template.Name;
        copy.Active = true;
        copy.Active = false;
        return copy.Get<T>();
    }

    protected static T Make<T>(string path) where T : ResourceView => Make<T>(MainAssetsManager.Load<SceneObject>(path));

    protected static string UrlOf(BITResource resource) => resource?.data is SampleData data ? data.url : null;
    /// <summary>Where the lesson's copy of a file lies.</summary>
    protected static string FileOf(string url) => LessonUtil.URLtoLessonPath(url, LessonData.Instance.getCurrentLessonId(), false);

    public virtual void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        _curBITResource = bitResource;
        showMode = mode;
        Transform.SetParent(parent == null ? null : parent.Transform, false);
        Object.Active = true;
    }

    public virtual void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent) =>
        Show(parent, bitResource, mode);
    public virtual void Hidden() => Object.Active = false;
    public virtual void BITPause(BITEvent? bitEvent, bool userPaused) { }
    public virtual void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed) { }
    public virtual void Move(BITEvent bitEvent, int curTime, bool isPlay) { }
    public virtual void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay) { }
    public virtual void DoEvent(BITEvent bitEvent, int curTime) { }

    public virtual void onClose()
    {
        removeCallback?.Invoke(this);
        Hidden();
    }

    public virtual void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback)
    {
        if (closeObj != null)
        {
            closeObj.setAnchorsPoint(new Vector2(0, 1));
            closeObj.setParent(Object);
            closeObj.Get<Button>()?.Clicked.Add(onClose);
        }
        removeCallback = callback;
    }

    public virtual void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    {
        if (itemOperate != null)
        {
            if (curItemOperate != null) curItemOperate.Object.removeFromParent();
            curItemOperate = itemOperate;
            itemOperate.addToItem(Object, BarKind, 1, 0, 1, 1, 0, 0);
            ClickListener.Get(itemOperate.removeObj).onClick = onRemoveClick;
            ClickListener.Get(itemOperate.playObj).onClick = _ => onPlayClick();
        }
        removeCallback = callback;
    }

    public void onRemoveClick(SceneObject button) => onClose();
    protected virtual void onPlayClick() { }

    public bool isShowing() => Object.Active;
    public SceneObject GetGameObject() => Object;
    public BITResource GetBITResource() => _curBITResource;
}
