using System.Collections;
using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// Beat by beat the spirits of the notes appear and sing, and the child rings their bells. No game type names it: it starts by itself,
/// with a score of its own, unless a host gives it a material first.
/// </summary>
public sealed partial class PlayBellSpirit : LittleGameBase
{
    const int waitTime = 3;

    public static PlayBellSpirit Instance;

    [TemplateField] PlayDoReMiClip AuidoClipPlayer;
    [TemplateField] SceneObject melody, bells, star;
    [TemplateField] Image countDownImage;
    [TemplateField] Text scoreText;

    BeatRender[] List_BeatRender = [];
    BellRange range;
    string endAudioPath = "";
    bool IsPause, isSetUp;

    protected override void OnCreated()
    {
        Instance = this;
        foreach (SceneObject bell in bells.getChildren()) bell.Get<StrokePad>().Down = _ => OnClockClick(bell);
    }

    protected override void OnEnabled() => NativeBridgeHelper.Instance.onAndroidRecordFinish += onAndroidRecordFinish;

    protected override void OnDisabled()
    {
        NativeBridgeHelper.Instance.onAndroidRecordFinish -= onAndroidRecordFinish;
        _BranchPause();
        camera.Close();
    }

    protected override void OnFirstFrame()
    {
        if (isSetUp) return;
        InitData(null);
        StartRoutine(CountDown());
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        _BranchBack();
    }

    protected override void _InitData(JsonNode node)
    {
        _BranchPause();
        JsonNode material = GameMaterial.EntryOf(node);
        string score = material.Text("bgt");
        endAudioPath = material.Text("jiehsuAudio");
        (isSetUp, CorrectCount, CurrentRenderIndex, isRewarding, scoreText.Value) = (true, 0, 0, false, "0");
        HideSpirits();
        ResetPanels();
        InitMusicDate(score == "" ? Platform.PackagedFolder + "/bgt/SingleBeat.bgt" : LessonUtil.URLtoLessonPath(score, false));
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, DeskBells.Bank, DeskBells.Preset);
    }

    void InitMusicDate(string path)
    {
        SharedEngine.Scores.Claim(this);
        BeatRender[] beats = ScoreLayout.Make(path, 1, 60.090088f, 30, 1334, 750, 0, null).trackRenderArr[0].beatRenderArr;
        List_BeatRender = Array.FindAll(beats, beat => beat.isEmpty == 0);
        range = BellRange.Of(beats);
    }

    protected override void _BranchPlay()
    {
        StopSteps();
        (IsPause, IsCanSendAudioCallBack) = (false, true);
        StartAudioTune();
        StartRoutine(CountDown());
    }

    protected override void _BranchPause()
    {
        StopSteps();
        (IsPause, IsCanSendAudioCallBack, countDownImage.Transform.Parent.Object.Active) = (true, false, false);
    }

    protected override void _BranchBack()
    {
        _BranchPause();
        EndAudioTune();
        SharedEngine.Scores.Release(this);
        SharedEngine.Notes.Release(this);
        ear.Release();
    }

    IEnumerator CountDown()
    {
        SceneObject circle = countDownImage.Transform.Parent.Object;
        circle.Active = true;
        for (int number = waitTime; number > 0; number--)
        {
            countDownImage.Sprite = PackLoader.Get(number.ToString(CultureInfo.InvariantCulture));
            yield return Wait.Seconds(1);
        }
        circle.Active = false;
        StartGame();
    }

    public void StartGame()
    {
        log("游戏开始");
        IsPause = false;
        if (IsRecording) ResumeCapture();
        ClockBeatStart();
    }
}
