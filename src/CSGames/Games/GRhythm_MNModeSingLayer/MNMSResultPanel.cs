using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>The result of a sung run: its grade, the sung score to scroll through, the recording, and where to go from here.</summary>
public sealed class MNMSResultPanel : Component
{
    public enum ButtonType { GoNext = 0, PlayAgain = 1, Skip = 2 }

    public const string TryAgain = "未达到过关要求，请再试一次！";
    const float SegmentPass = 0.6f, TwoStavesScale = 0.8f;
    const int SkipFrom = 3, CountFrom = 8;

    [TemplateField] SceneObject stavePraentObj, topPanelObj, replayButton, goNextButton, sharePanel;
    [TemplateField] Image levelImage, playAudioButtonImage, playAudioCircleImage;
    [TemplateField] Text levelText, descText, countDownText, goNextText;
    [TemplateField] Sprite audioPlaySprite, audioPauseSprite;
    [TemplateField] Sprite[] LevelImageSprites = [];
    [TemplateField] StarComponent starComponent2, starComponent3, starComponent4;

    /// <summary>1 while the material offers segments.</summary>
    [NotCopied] public int isSection;
    [NotCopied] public int segmentPlayTimes;
    [NotCopied] public float segmentPercentage;
    [NotCopied] public JsonNode shareInfo;
    /// <summary>The screen is recorded, so every run passes.</summary>
    [NotCopied] public bool Israplaykit { get; private set; }
    /// <summary>It was closed, and the game has not gone on since.</summary>
    [NotCopied] public bool inResultPanel;
    [NotCopied] public Action<ButtonType, int> onButtonClickCallback;
    [NotCopied] public Action onPanelClosedCallback, onDefaultCallBack;

    string mp3FilePath = "";
    bool passed;
    Routine countDownCoroutine;

    [NotCopied] public int score { get; private set; }

    public void ResultIsRecord(bool israplaykit) => Israplaykit = israplaykit;

    /// <param name="times">Which attempt this was.</param>
    public void showPanel(SingGrade grade, VoiceTake voice, int times, bool isWholeSection, int inLiveMode, string bgt_url, float bgt_time)
    {
        Object.Active = true;
        sharePanel.Active = false;
        starComponent2.setStarLevel((int)(grade.Pitch * 5));
        starComponent3.setStarLevel((int)(grade.Rhythm * 5));
        starComponent4.setStarLevel((int)(grade.Pitch * 5));

        bool hasSegments = isSection == 1, isOfSegment = hasSegments && !isWholeSection;
        (score, mp3FilePath) = ((int)grade.Score, voice.Mp3Path);
        passed = isOfSegment ? segmentPercentage >= SegmentPass : grade.Score > SingGrade.PassAbove;
        int level = hasSegments && !passed ? Math.Min(grade.Level, 1) : grade.Level;
        (levelImage.Sprite, levelText.Value) = (LevelImageSprites[level], SingGrade.Levels[level]);
        descText.Value = passed ? "" : "\r\n" + TryAgain;
        if (!isOfSegment) Upload(voice, bgt_url, bgt_time);

        passed |= Israplaykit;
        if (passed && !isOfSegment) ILessonScreen.Open?.KeepPass();
        int playTimes = isOfSegment ? segmentPlayTimes : times;
        goNextButton.Active = inLiveMode == 0 && (passed || playTimes >= SkipFrom);
        if (!passed) CLog.i(nameof(MNMSResultPanel), "playTimes ====" + playTimes);
        goNextText.Value = passed ? "往下学" : "跳过练习";
        countDownText.Transform.SetParent((goNextButton.Active ? goNextButton : replayButton).Transform, false);
        setAudioPlayStatus(false);
        StopCountDown();
        if (hasSegments && ApplicationData.Instance.appType == Appersion.InstitutionEdition) StartCountDown();
    }

    void Upload(VoiceTake voice, string bgtUrl, float seconds)
    {
        Dictionary<string, string> fields = new()
        {
            ["instrument_type"] = UploadChain.Text(ApplicationData.Instance.instrumentTypeInt),
            ["bgt_url"] = bgtUrl,
            ["duration"] = seconds.ToString(CultureInfo.InvariantCulture),
            ["practice_end_time"] = UploadChain.Text(TimeUtil.TimeUtil.getTimeStamp()),
            ["score"] = UploadChain.Text(score),
        };
        string path = voice.Mp3Path;
        if (path != "") WaitingRecordings.Note(path, fields);
        voice.WhenReady(() => QiNiuUploadManager.UpLoadRecordFile(path, fields));
    }

    public void showStave(SceneObject staff, bool isCombine)
    {
        float top = PlatformUtil.isIpad() ? 360 : 330;
        topPanelObj.setContentSizeY(top);
        stavePraentObj.Rect.OffsetMax = new Vector2(0, -top);
        stavePraentObj.setScale1(isCombine ? TwoStavesScale : 1);
        staff.Transform.SetParent(stavePraentObj.Transform, false);
    }

    public void closePanel()
    {
        StopCountDown();
        Object.Active = false;
        AudioManager.Instance.StopMp3();
        onPanelClosedCallback?.Invoke();
        inResultPanel = true;
    }

    /// <summary>Goes on without a choice of the child. It closes first, which silences the tip that plays.</summary>
    public void OnResultCallBack()
    {
        closePanel();
        onDefaultCallBack?.Invoke();
    }

    public void onReplayClick() => Choose(ButtonType.PlayAgain, 0);
    public void OnNextButtonClick() => Choose(passed ? ButtonType.GoNext : ButtonType.Skip, score);

    void Choose(ButtonType button, int points)
    {
        closePanel();
        onButtonClickCallback?.Invoke(button, points);
    }

    // The countdown

    void StartCountDown() => countDownCoroutine = StartRoutine(CountDown());

    void StopCountDown()
    {
        if (countDownCoroutine != null) StopRoutine(countDownCoroutine);
        countDownCoroutine = null;
        countDownText.Object.Active = false;
    }

    IEnumerator CountDown()
    {
        countDownText.Object.Active = true;
        for (int left = CountFrom; left > 0; left--)
        {
            countDownText.Value = left + "s";
            yield return Wait.Seconds(1);
        }
        countDownCoroutine = null;
        if (isSection == 1) OnResultCallBack(); else StopCountDown();
    }

    // The recording

    public void onPlayAudioClick()
    {
        if (!File.Exists(mp3FilePath)) return;
        StopCountDown();
        bool wasPlaying = playAudioCircleImage.Object.Active;
        AudioManager.Instance.StopMp3();
        setAudioPlayStatus(!wasPlaying);
        if (!wasPlaying)
            AudioManager.Instance.PlayMp3(mp3FilePath, (time, total) => setAudioPlayProgress(time / total),
                () => setAudioPlayStatus(false));
    }

    public void setAudioPlayStatus(bool isPlaying)
    {
        if (this == null) return;
        playAudioButtonImage.Sprite = isPlaying ? audioPauseSprite : audioPlaySprite;
        playAudioCircleImage.Object.Active = isPlaying;
        setAudioPlayProgress(0);
    }

    public void setAudioPlayProgress(float progress) => playAudioCircleImage.FillAmount = progress;

    // Sharing

    public void onShareClick()
    {
        if (shareInfo == null)
        {
            CLog.E(nameof(MNMSResultPanel), "分享数据有误 !!!");
            return;
        }
        StopCountDown();
        sharePanel.Active = true;
    }

    /// <param name="platform">22 for a chat, 23 for the moments.</param>
    public void Share(int platform) => NativeBridgeHelper.ShareUrlFull(
        shareInfo.Text("link"), shareInfo.Text("cover"), shareInfo.Text("title"), shareInfo.Text("content"), (SSDKPlatformType)platform);

    public void CancelShare()
    {
        sharePanel.Active = false;
        StartCountDown();
    }
}
