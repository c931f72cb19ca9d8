using System.Collections;
using CSGames;

namespace DravikMusical;

public delegate void GameResultCallback(int status, int score, int level, int passCut, int allCut, int mode, string jsonData);

/// <summary>The stage on which the 3D instruments stand: it makes and keeps their models, and counts the playing time down.</summary>
public sealed class VirtualMusical : Component
{
    public const string Templates = "GSimple_01VirtualMusical/Prefabs/VirtualMusical/";
    const float SpinSeconds = 3, EntranceSeconds = 4, SpinDegreesASecond = 200;

    /// <summary>The instruments that have a model.</summary>
    public static readonly EMusicalType[] Models =
    [
        EMusicalType.Djembe, EMusicalType.Clarinet, EMusicalType.Flute, EMusicalType.Guitar, EMusicalType.Harp,
        EMusicalType.Piano, EMusicalType.Saxophone, EMusicalType.Triangle, EMusicalType.Trombone, EMusicalType.Trumpet,
        EMusicalType.Ukulele, EMusicalType.Violin, EMusicalType.Cello, EMusicalType.Xylophone,
    ];

    /// <summary>The score that each instrument reads when it is shown.</summary>
    public static readonly Dictionary<EMusicalType, string> dictMusicalTypeBGTFileName = [];
    public static VirtualMusical instance { get; private set; }

    public Musical m_curMusical;
    public TouchInput m_touchInput;
    public Camera curCamera;
    /// <summary>The child may turn and scale the model.</summary>
    public bool isHandle;
    public SceneObject canvasTip;
    public string soundPath = "";
    public readonly List<SceneObject> listMusicalBuffer = [];

    /// <summary>0 until the camera was fitted to the screen.</summary>
    float cameraFieldOfView;
    GameResultCallback gameResultCallback;
    float durationTime;
    /// <summary>Of the count-down; null while none is running or paused.</summary>
    float? playedTime;
    bool isCounting;

    static VirtualMusical() => FrameLoop.Beginning += () =>
    {
        instance = null;
        dictMusicalTypeBGTFileName.Clear();
    };

    public static VirtualMusical Instance =>
        instance != null ? instance : Copy(LittleGameAssetsTools.Load<SceneObject>(Templates + "VirtualMusical")).Get<VirtualMusical>();

    protected override void OnCreated()
    {
        instance = this;
        if (m_curMusical == null) m_curMusical = SceneObject.FindComponent<Musical>();
        if (canvasTip == null) canvasTip = Transform.Find("CanvasTip").Object;
        canvasTip.Active = false;
    }

    protected override void OnLeft()
    {
        if (m_curMusical != null) m_curMusical.Object.Active = false;
    }

    public string GetBGTPath(string bgtFileName) =>
        File.Exists(bgtFileName) ? bgtFileName : throw new FileNotFoundException(bgtFileName + "   文件不存在");

    // The models

    /// <summary>Models shown before stay. They come from the game's own bundle, whatever file the material names.</summary>
    public void SetMusical(EMusicalType musicalType, string abFilePath, string bgtPath, string soundPath)
    {
        this.soundPath = soundPath;
        dictMusicalTypeBGTFileName[musicalType] = bgtPath;
        Show(musicalType);
    }

    /// <summary>Shows it in place of the current one.</summary>
    public Musical SetMusical(EMusicalType musicType)
    {
        bool isCurrent = m_curMusical != null && IsModelOf(m_curMusical.Object, musicType);
        if (m_curMusical != null) m_curMusical.Object.Active = isCurrent;
        if (!isCurrent) Show(musicType);
        return m_curMusical;
    }

    static bool IsModelOf(SceneObject model, EMusicalType type) => model.Name == $"{type}" || model.Name == $"{type}(Clone)";

    void Show(EMusicalType type)
    {
        FitCamera();
        SceneObject model = listMusicalBuffer.Find(known => IsModelOf(known, type));
        if (model == null)
        {
            SceneObject template = LittleGameAssetsTools.Load<SceneObject>(Templates + type);
            if (template == null) return;
            model = Copy(template, Transform.Find("Buffer"));
            listMusicalBuffer.Add(model);
        }
        model.Active = true;
        m_curMusical = model.Get<Musical>();
        Platform.Note("显示乐器......................" + model.Name);
        m_curMusical.StopAllRoutines();
        m_curMusical.StartRoutine(Enter(m_curMusical));
        SetIsHandle(isHandle);
    }

    /// <summary>A screen that is taller for its width shows no less of an instrument from side to side.</summary>
    void FitCamera()
    {
        if (cameraFieldOfView != 0) return;
        float height = MathF.Max(750, MathF.Round(1334f / Platform.ScreenWidth * Platform.ScreenHeight));
        cameraFieldOfView = curCamera.FieldOfView *= height / 750;
    }

    IEnumerator Enter(Musical musical)
    {
        Transform model = musical.Transform;
        (model.LocalPosition, model.LocalScale) = (Vector3.zero, Vector3.one);
        Vector3 axis = Quaternion.Euler(0, 0, RandomSource.Range(0f, 360f)) * Vector3.right;
        for (float passed = 0; passed < EntranceSeconds; passed += Time.Delta)
        {
            model.LocalRotation = passed < SpinSeconds
                ? model.LocalRotation * Quaternion.AngleAxis(SpinDegreesASecond * Time.Delta, axis)
                : Quaternion.Slerp(model.LocalRotation, Quaternion.identity, 0.2f);
            yield return null;
        }
        if (musical == m_curMusical) musical.OnArrived();
    }

    public void SetIsHandle(bool isHandle)
    {
        this.isHandle = isHandle;
        if (m_curMusical == null) return;
        SceneObject model = m_curMusical.Object;
        if (!isHandle && model.Get<PinchScale>() == null) return;
        model.GetOrAdd<PinchScale>().Enabled = isHandle;
        model.GetOrAdd<TouchRotateByPoint>().Enabled = isHandle;
    }

    // The count-down

    /// <summary>A time of 0 never runs out.</summary>
    public void SetCountDownInfo(float durationTime, GameResultCallback gameResultCallback)
    {
        this.durationTime = durationTime;
        this.gameResultCallback = gameResultCallback;
        (playedTime, isCounting) = (null, false);
        ShowTime();
    }

    public void Play()
    {
        if (m_curMusical != null) m_curMusical.Object.Active = true;
        m_touchInput.Enabled = true;
        if (durationTime == 0 || gameResultCallback == null) return;
        playedTime ??= 0;
        isCounting = true;
        ShowTime();
    }

    public void Pause()
    {
        isCounting = false;
        m_touchInput.Fingers.ForEach(finger => finger.IsUp = true);
        if (m_touchInput.Fingers.Count > 0 && m_curMusical != null) m_curMusical.OnFingerUp(m_touchInput.Fingers[^1]);
        m_touchInput.Enabled = false;
    }

    public void Stop()
    {
        if (canvasTip != null) canvasTip.Active = false;
        (playedTime, isCounting) = (null, false);
    }

    protected override void OnFrame()
    {
        if (!isCounting) return;
        int counted = (int)playedTime;
        playedTime += Time.Delta;
        if ((int)playedTime != counted) ShowTime();
        if (playedTime < durationTime) return;

        Pause();
        playedTime = null;
        gameResultCallback(0, 0, 0, 0, 0, 0, "");
    }

    void ShowTime()
    {
        canvasTip.Active = true;
        canvasTip.Transform.Find("PanelCountDownTimer/Text").Get<Text>().Value = $"{(int)durationTime - (int)(playedTime ?? 0)}s";
    }
}
