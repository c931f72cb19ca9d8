namespace CSGames;

// A lesson may hold the game as one of its views. It can hide it; the lesson's time means nothing to the game.
public sealed partial class DragBarLinePanel : IBITResourceObject
{
    public void Hidden() => Object.Active = false;
    public bool isShowing() => Object.Active;
    public SceneObject GetGameObject() => Object;
    public BITResource GetBITResource() => null;

    public void Show(SceneObject parent, BITResource bitResource, BITShowMode mode) { }
    public void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent) { }
    public void BITPause(BITEvent? bitEvent, bool userPaused) { }
    public void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed) { }
    public void Move(BITEvent bitEvent, int curTime, bool isPlay) { }
    public void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay) { }
    public void DoEvent(BITEvent bitEvent, int curTime) { }
    public void onClose() { }
    public void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) { }
    public void registerOpreateCallback(SceneObject oprateObj, ItemOperate itemOperate,
        onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    { }
}
