namespace CSGames;

// In a lesson the game can be placed and hidden like any view.
// It runs only for a mini-game's host, so the lesson's clock means nothing to it.
public sealed partial class RhythmBirdGameLayer : IBITResourceRecognizeObject
{
    const string TemplatePath = "GRhythm_RhythmBirdGame/Prefabs/RhythmBirdGame/RhythmBirdGameLayer";

    BITResource _curBITResource;

    /// <summary>The live game; null when there is none.</summary>
    public static RhythmBirdGameLayer instance => SceneObject.FindComponent<RhythmBirdGameLayer>();

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the live game.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        RhythmBirdGameLayer live = instance;
        if (live != null) live.recorder.TakePushed(texPtr);
    }

    public static RhythmBirdGameLayer Create(int game_type) => CreateHidden<RhythmBirdGameLayer>(TemplatePath);

    public void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        _curBITResource = bitResource;
        log($"Show {bitResource.sub_type} {bitResource.data}");
        parent.addChild(Object);
        Object.Active = true;
        controls.ShowOver(true);
        initData(bgtPaths, "");
    }

    public void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent) =>
        Show(parent, bitResource, mode);

    public void Hidden()
    {
        if (this != null) Object.Active = false;
    }

    public bool isShowing() => Object.Active;
    public SceneObject GetGameObject() => Object;
    public BITResource GetBITResource() => _curBITResource;

    public void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed) { }
    public void BITPause(BITEvent? bitEvent, bool userPaused) { }
    public void Move(BITEvent bitEvent, int curTime, bool isPlay) { }
    public void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay) { }
    public void DoEvent(BITEvent bitEvent, int curTime) { }
    public void onClose() { }
    public void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) { }
    public void registerOpreateCallback(SceneObject oprateObj, ItemOperate itemOperate,
        onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    { }
}
