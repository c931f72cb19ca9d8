using com.quorble.Tuner;
using CSNotation;

namespace CSGames;

/// <summary>One score as picture cards, outside any lesson.</summary>
public sealed class MovePicturePlayGameScene : Component, IInterruptible
{
    const float WideRatio = 2.1f;

    [TemplateField] MovePicturePlayGamePractice _mppPractice;
    [TemplateField] SceneObject topContentNode, playToggle, playSign, pauseSign, failureNode;
    [TemplateField] Text titleText;

    bool isOn;

    MovePicturePlayGameLayer _mppLayer => _mppPractice.movePicturePlayGameLayer;

    protected override void OnCreated()
    {
        ScreenResolution.SetRealAppropriateResolution();
        if (Platform.ScreenWidth / (float)Platform.ScreenHeight >= WideRatio) Get<CanvasScaling>().ReferenceSize = new Vector2(2000, 750);
    }

    protected override void OnFirstFrame()
    {
        StavePracticeData data = StavePracticeData.Instance;
        _mppPractice.Object.Active = true;
        _mppLayer.initAudioWarp();
        CLog.W(nameof(MovePicturePlayGameScene), $"bgtUrl={data.bgt_url} musicUrl={data.mp3_url2}");
        string materialType = CSceneManager.GetStrParams("materialType", null);
        try { _mppPractice.SetData(data.bgt_url, data.mp3_url2, data.bg_Url, data.cursor_Url, "", materialType); }
        catch (IOException fault)
        {
            CLog.W(nameof(MovePicturePlayGameScene), "The score cannot be shown: " + fault.Message);
            failureNode.Active = true;
            return;
        }

        titleText.Value = string.IsNullOrEmpty(data.scoreId) ? "" : data.scoreName ?? "";
        if (string.IsNullOrEmpty(data.scoreId)) data.scoreId = "sadasd";
        (ResultData.Instance.scoreId, ResultData.Instance.staveName) = (data.scoreId, titleText.Value);
        (_mppPractice.onGameOver, _mppLayer.nextCallBack) = (OnGameOver, GoToSongMode);
        _mppPractice.ReplayCallBack(OnGameResultPlayAgainClick);
    }

    public void OnPlayToggleClick()
    {
        if (isOn)
        {
            Pause();
            return;
        }
        Switch(true);
        _mppPractice.BranchPlay();
    }

    public void Pause()
    {
        if (!isOn) return;
        Switch(false);
        _mppPractice.BranchPause();
    }

    void IInterruptible.Interrupt() => Pause();

    void Switch(bool isPlaying)
    {
        isOn = pauseSign.Active = isPlaying;
        playToggle.Active = true;
        topContentNode.Active = playSign.Active = !isPlaying;
    }

    void OnGameOver() => isOn = playToggle.Active = topContentNode.Active = false;

    void OnGameResultPlayAgainClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        ReStart();
    }

    /// <summary>Back to the first card after a finished piece.</summary>
    public void ReStart()
    {
        _mppLayer.ResetData();
        Switch(false);
    }

    public void OnGameResultCloseClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        Reset();
    }

    /// <summary>Also ends a run.</summary>
    public void Reset()
    {
        ReStart();
        _mppPractice.BranchPause();
    }

    public void GoToSongMode() => Back();
    public void Back() => CSceneManager.BackScene();

    public void GoToTuner()
    {
        Pause();
        TunerScene.Open(Transform);
    }

    /// <summary>Reads the answer to a posted score.</summary>
    public void postPlayResultCallback(APIRequest request, bool isSuccess, string text)
    {
        string fault = PracticeEnding.TakeRank(isSuccess, text, "totrank");
        Tipsmanager.HideTips();
        ResultData.Instance.hasRecordVideo = false;
        PanelManager.ShowPanel("PianoResultRankPanel", Transform);
        if (fault != null) Tipsmanager.ShowTips(TipType.TipType_none, Object, fault);
    }
}
