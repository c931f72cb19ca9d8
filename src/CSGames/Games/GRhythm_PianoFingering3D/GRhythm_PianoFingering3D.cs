/*
 * Draws two 3D hands at a piano into a render target and shows it beside a score. A host starts it
 * through _InitData: the first call builds the art, the test panel, the score and the view, and
 * later calls reset what is there. Without a host, OnFirstFrame loads the assets first and then
 * calls InitData itself. The flag isInit tells these cases apart and holds back OnFrame and
 * GiveBack until the scene is built.
 */
using MultiScore;

namespace CSGames;

/// <summary>Two hands show how a piano score is fingered. Nothing is judged, and it never ends by itself.</summary>
public sealed partial class GRhythm_PianoFingering3D : LittleGameBase
{
    const int GameType = 111;

    public readonly PianoFingering3DArtMgr artMgr = new();
    public readonly MusicScoreHandle o_musicScoreHandle = new();
    public readonly PianoFingering_TestUI _testUi = new();
    RawImage m_RawImage;
    RenderTarget view;
    bool isInit;

    protected override void _InitData(JsonNode node)
    {
        if (isInit) BeginAnew();
        else Init();
        isInit = true;
    }

    /// <summary>For the next material. Other games may have taken the sound in between.</summary>
    void BeginAnew()
    {
        artMgr.o_piano.InitSound();
        artMgr.SetSceneLightIsShow(false);
        artMgr.SetHandPlay(2);
        // A shown hand that is given null releases its pressed keys and stays where it is, so none
        // of them is carried into the next material.
        for (int hand = 0; hand < 2; hand++) artMgr.SetFingering(hand, null, PianoFingeringType.e00_null, 0, false);
        artMgr.SetHandInitDefState();
        _testUi.ShowFirstMode();
        InitUI(_testUi.BgtLoadCallback);
    }

    public void Init()
    {
        // A lookup that already succeeds skips the registration, so it isn't repeated.
        if (WeProto.GetWeProtoObj(new GestureAnimInfo().m__typeId, false) == null) Register_CSGames.RegisterWeProtoType();
        artMgr.Init();
        _testUi.Init(this, Transform.Find("UI/testUI"));
        InitUI(_testUi.BgtLoadCallback);
        Init3DView(Transform);
    }

    public void InitUI(Action bgtLoadCallback)
    {
        m_RawImage = UITools.GetControl<RawImage>(this, "UI/m_RawImage");
        MultiScoreLayer msLayer = UITools.GetControl<MultiScoreLayer>(this, "UI/msLayer");
        msLayer.Object.Active = true;
        o_musicScoreHandle.Init(msLayer, this, bgtLoadCallback);
    }

    /// <summary>
    /// Needs InitUI to have run, which finds m_RawImage.
    /// </summary>
    public void Init3DView(Transform inCanvas)
    {
        CanvasScaling scaler = inCanvas.Object.GetInParents<CanvasScaling>();
        float width = scaler != null ? scaler.ReferenceSize.x : Platform.ScreenWidth;
        // A width of 1334 gives 2048 x 512 and other widths scale with it: 667 gives 1024 x 256.
        // This 4:1 shape matches the image's height of a quarter of its width, so the picture
        // isn't distorted.
        view = new RenderTarget((int)(width / 1334 * 2048), (int)(width / 1334 * 512));
        artMgr.camera.Target = view;
        artMgr.camera.HalfHeight = 0.224f;
        m_RawImage.Texture = view;
        m_RawImage.Color = Color.white;
        m_RawImage.Rect.SizeDelta = new Vector2(width, width * 0.25f);
    }

    /// <summary>Placed in a scene without a host, the game prepares the app itself.</summary>
    protected override void OnFirstFrame()
    {
        // A host that came first has already set isInit; going on would load the assets again and
        // reset the running game.
        if (isInit) return;
        CLogCat.GetInstance().Init(true, false, false);
        ScreenResolution.setOrientation(false, false);
        LittleGameAssetsTools.HandleData.Init(null, null);
        MainAssetsManager.StartUpdate(false, null, (_, _) => { }, (_, _) => After(0.5f, () =>
        {
            LittleGameAssetsTools.LoadAssetBundle(GameType);
            Time.TargetFrameRate = 30;
            InitData(null);
        }));
    }

    protected override void OnFrame()
    {
        // Without a host, frames pass while the assets load, and the score and panel aren't set up
        // yet.
        if (!isInit) return;
        o_musicScoreHandle.MsDragCheck();
        _testUi.Update();
    }

    /// <summary>The first finger or the mouse; null while there is none.</summary>
    internal static TouchPhase? PointerPhase => Touches.Count > 0 ? Touches.At(0).Phase : null;

    // The panel has the only play button.
    protected override void _BranchPlay() => SetIsHidePauseButton(true);
    protected override void _BranchBack() => artMgr.BranchBack();
    protected override void OnEnabled() => artMgr.SetIsShown(true);
    protected override void OnDisabled() => artMgr.SetIsShown(false);
    protected override void OnAppQuit() => GiveBack();

    protected override void OnDestroyed()
    {
        GiveBack();
        artMgr.Release();
        // The view is made during Init, so a game destroyed before that has none.
        if (view != null) Destroy(view);
        base.OnDestroyed();
    }

    void GiveBack()
    {
        if (!isInit) return;
        artMgr.BranchBack();
        PianoMono.midiToolbox_free();
    }
}
