using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Lets parents try camera, microphone and loudspeaker before an exam, one after the other.</summary>
public sealed partial class ExamEnvironmentTestPanel : Component
{
    const string tag = nameof(ExamEnvironmentTestPanel), MicrophoneTimer = "EXAM_CHECK_MICPHONE";
    const int Checking = 0, Failed = 1, Passed = 2, MicrophonePermission = 4, CameraPermission = 5;
    const float ListeningSeconds = 6, LeastVolume = 0.1f;

    public enum CheckStatus { None, OK, NO }

    /// <summary>The check has passed or was skipped; the user has left it.</summary>
    public static Action onEnvironmentTestOverCall, onEnvironmentTestBackCall;
    public static ExamEnvironmentTestPanel instance;

    static readonly Color green = Color.Parse("#2FA051"), orange = Color.Parse("#F58020");

    [TemplateField] Sprite[] btnStatusSpArr;
    [TemplateField] Button backBtn, cameraSetButton, micphoneSetButton;
    [TemplateField] Text titleTipText1, titleTipText2, micphoneTipText;
    [TemplateField] SceneObject beginBtnObj, micphonePanel, cameraPanel, reSultPanel, recordExamPromisePanel;
    [TemplateField] Image cameraStatusImg, micphoneStatusImg, speakerStatusImg, micphoneSliderImg;
    [TemplateField] UiRect permissionBgTrans;
    [TemplateField] AudioSource audioSource;

    Routine nextStep;
    CheckStatus cameraStatus, micphoneStatus, speakerStatus;
    float maxVolume;

    static ExamEnvironmentTestPanel() => FrameLoop.Beginning += () =>
    {
        (onEnvironmentTestOverCall, onEnvironmentTestBackCall, instance) = (null, null, null);
        (volume, isRecording) = (0, false);
    };

    static SceneObject Child(SceneObject page, string path) => page.Transform.Find(path).Object;

    /// <summary>In place of what the button did before.</summary>
    static void OnTap(SceneObject button, Action action)
    {
        UiEvent clicked = button.Get<Button>().Clicked;
        clicked.RemoveAll();
        if (action != null) clicked.Add(action);
    }

    protected override void OnFirstFrame()
    {
        instance = this;
        micphoneSliderImg.FillAmount = 0;
        for (int i = 1; i < Transform.ChildCount && !PlatformUtil._isIpad; i++)
            if (Transform.Child(i).Object != recordExamPromisePanel) Transform.Child(i).LocalScale = Vector3.one * 0.75f;

        OnTap(beginBtnObj, Begin);
        OnTap(Child(beginBtnObj, "jump"), () => End(onEnvironmentTestOverCall));
        OnTap(backBtn.Object, () => End(onEnvironmentTestBackCall));
        OnTap(cameraSetButton.Object, AskForCamera);
        OnTap(micphoneSetButton.Object, AskForMicrophone);
        OnTap(Child(reSultPanel, "recheck"), Begin);
        OnTap(Child(reSultPanel, "checkOver"), ShowPromise);
    }

    // A system that was refused once doesn't ask the user again; only its settings help then.
    static void AskForCamera()
    {
        NativeBridgeHelper.requestPermission(CameraPermission);
        NativeBridgeHelper.gotoPermissionSetting();
    }

    static void AskForMicrophone()
    {
        if (PlatformUtil.isAndroid()) NativeBridgeHelper.requestPermission(MicrophonePermission);
        else NativeBridgeHelper.getRecordPermisson();
        NativeBridgeHelper.gotoPermissionSetting();
    }

    /// <summary>Takes the place of the step that was still waiting.</summary>
    void StartWaitTime(float time, Action call)
    {
        StopRoutine(nextStep);
        nextStep = After(time, call);
    }

    void Headline(string text, Color color, string below)
    {
        (titleTipText1.Value, titleTipText1.Color, titleTipText2.Value) = (text, color, below);
        titleTipText1.Get<Outline>().Color = color;
    }

    void ShowPage(SceneObject shown)
    {
        foreach (SceneObject page in (SceneObject[])[cameraPanel, micphonePanel, reSultPanel]) page.Active = page == shown;
    }

    void ShowStatus(Image picture, int look) => (picture.Sprite, picture.Object.Active) = (btnStatusSpArr[look], true);

    CheckStatus Judge(Image picture, bool isPassed)
    {
        ShowStatus(picture, isPassed ? Passed : Failed);
        return isPassed ? CheckStatus.OK : CheckStatus.NO;
    }

    Tween Resize(float height)
    {
        Tween.Kill(permissionBgTrans);
        return Tween.Size(permissionBgTrans, new Vector2(1000, height), 0.2f);
    }

    /// <summary>Only the first answer counts.</summary>
    static void Ask(SceneObject question, Action<bool> answered)
    {
        (SceneObject yes, SceneObject no) = (Child(question, "yes"), Child(question, "no"));
        void Answer(bool isYes)
        {
            OnTap(yes, null);
            OnTap(no, null);
            answered(isYes);
        }
        OnTap(yes, () => Answer(true));
        OnTap(no, () => Answer(false));
    }

    void Begin()
    {
        cameraStatus = micphoneStatus = speakerStatus = CheckStatus.None;
        Headline("为保证正常进行考试，建议您考试前先进行设备检测", green, "设备检测，可以帮您排查设备所存在的相关问题");
        reSultPanel.Active = beginBtnObj.Active = cameraSetButton.Object.Active = micphoneSetButton.Object.Active = false;
        Resize(176);
        cameraStatusImg.Object.Active = micphoneStatusImg.Object.Active = speakerStatusImg.Object.Active = false;
        StartWaitTime(0.5f, CheckCamera);
    }

    void CheckCamera()
    {
        ShowPage(cameraPanel);
        ShowStatus(cameraStatusImg, Checking);
        Ask(cameraPanel, isSeen =>
        {
            cameraStatus = Judge(cameraStatusImg, isSeen);
            StartWaitTime(1, CheckMicrophone);
        });
    }

    void CheckMicrophone()
    {
        ShowPage(micphonePanel);
        ShowStatus(micphoneStatusImg, Checking);
        Child(micphonePanel, "huatong").Active = true;
        Child(micphonePanel, "erji").Active = false;
        micphoneTipText.Value = "正在录音, 请对准麦克风讲话...";
        maxVolume = volume = 0;
        startAudioProcess();
        CSTimer.AddTimer(ListeningSeconds, MicrophoneTimer).OnUpdated(_ => ShowLevel()).OnCompleted(() =>
        {
            stopAudioProcess();
            Child(micphonePanel, "huatong").Active = false;
            micphoneStatus = Judge(micphoneStatusImg, maxVolume > LeastVolume);
            CheckSpeaker();
        });
    }

    void ShowLevel()
    {
        maxVolume = MathF.Max(maxVolume, volume);
        CLog.i(tag, $"{volume}", false);
        micphoneSliderImg.FillAmount = volume / 1.2f;
    }

    void CheckSpeaker()
    {
        SceneObject question = Child(micphonePanel, "erji");
        micphoneTipText.Value = "现在能否听见声音";
        question.Active = true;
        ShowStatus(speakerStatusImg, Checking);
        audioSource.Play();
        CLog.i(tag, "现在能否听见声音" + audioSource.Clip.Name);
        Ask(question, isHeard =>
        {
            speakerStatus = Judge(speakerStatusImg, isHeard);
            audioSource.Stop();
            StartWaitTime(0.5f, ShowResult);
        });
    }

    void End(Action listener)
    {
        CLog.i(tag, "检测结束");
        PanelManager.PopPanel(tag);
        listener?.Invoke();
    }

    protected override void OnDisabled()
    {
        stopAudioProcess();
        CSTimer.DelTimer(MicrophoneTimer);
        CSTimer.DelTimer(RECORDTIME);
    }
}
