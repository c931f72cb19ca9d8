namespace CSGames;

/// <summary>The bar above both panels. It switches between them; every other press goes to the one that is shown.</summary>
public sealed class TopController : Component
{
    sealed record Callbacks(Action Back, Action Done, Action<bool> Change, Action Audio, Action<bool> Play, Action Close, Action Remake, Action GoOn);

    static readonly string[] SpeakerTimers = ["audioImage0", "audioImage1", "audioImage00"];
    static readonly Color Greyed = Color.Parse("D3D3D3FF"), Ready = Color.Parse("63CF67FF");

    [TemplateField] SceneObject creativePanelObj, soundTrackPanelObj, backBtnObj, doneBtnObj, changeBtnObj, audioBtnObj, audioImgObj0, audioImgObj1;
    [TemplateField] SceneObject playPauseBtnObj, playImgObj, pauseImgObj, closePanel, closeBtnObj, remakeBtnObj, goOnBtnObj;
    [TemplateField] Image doneBtnImg, changeBtnImg;
    [TemplateField] Text doneBtnText, changeText, progressTex;

    Callbacks creative, soundTrack;
    bool isDoneReady;

    Callbacks Shown => creativePanelObj.Active ? creative : soundTrack;
    CreativeMSPanel Composer => creativePanelObj.Get<CreativeMSPanel>();

    static Sprite Picture(string name) => LittleGameAssetsTools.Load<Sprite>(CreativeMSGame.Images + name);

    protected override void OnCreated()
    {
        static void Wire(SceneObject button, Action press, float guard = 1) => ClickListener.Get(button, guard).onClick = _ => press();

        Wire(backBtnObj, () => Ask(true, Shown?.Back));
        Wire(closeBtnObj, () => Ask(false, Shown?.Close));
        Wire(goOnBtnObj, () => Ask(false, Shown?.GoOn));
        Wire(remakeBtnObj, () => Shown?.Remake?.Invoke());
        Wire(doneBtnObj, OnDone);
        Wire(changeBtnObj, OnChange);
        Wire(audioBtnObj, OnAudio);
        Wire(playPauseBtnObj, OnPlayPause, guard: 0);
    }

    /// <summary>What the composing panel does for each button; null for nothing.</summary>
    public void SetCreativeCallBack(
        Action back, Action done, Action<bool> change, Action audio, Action<bool> play, Action close, Action remake, Action goOn) =>
        creative = new(back, done, change, audio, play, close, remake, goOn);

    public void SetSoundtrackCallBack(
        Action back, Action done, Action<bool> change, Action audio, Action<bool> play, Action close, Action remake, Action goOn) =>
        soundTrack = new(back, done, change, audio, play, close, remake, goOn);

    void Ask(bool isOpen, Action then)
    {
        closePanel.Active = isOpen;
        then?.Invoke();
    }

    void OnDone()
    {
        if (isDoneReady) Shown?.Done?.Invoke();
    }

    void OnChange()
    {
        if (creativePanelObj.Active) showSoundTrackPanel(Composer.creativeMSString);
        else showCreativePanel();
        creative?.Change?.Invoke(creativePanelObj.Active);
        soundTrack?.Change?.Invoke(soundTrackPanelObj.Active);
    }

    void OnAudio()
    {
        StartAudioAnimation();
        Shown?.Audio?.Invoke();
    }

    void OnPlayPause()
    {
        if (Shown?.Play is not { } play) return;
        SetPlayButtonStatus(playImgObj.Active);
        play(pauseImgObj.Active);
    }

    public void showSoundTrackPanel(string score)
    {
        creativePanelObj.Active = false;
        soundTrackPanelObj.Active = true;
        SetChangeBtnStatus(2);
        HidePlayBtn(true);
        soundTrackPanelObj.Get<SoundtrackPanel>().setMsString(score);
    }

    public void showCreativePanel()
    {
        creativePanelObj.Active = true;
        soundTrackPanelObj.Active = false;
        HidePlayBtn(false);
        Composer.goBackHere();
    }

    /// <param name="state">0 hidden, 1 leads to the soundtrack, 2 leads back to composing.</param>
    public void SetChangeBtnStatus(int state)
    {
        changeBtnObj.Active = state != 0;
        if (state == 0) return;
        SetDoneBtnStatus(state == 1);
        changeText.Value = state == 1 ? "配乐" : "创作";
        changeBtnImg.Sprite = Picture(state == 1 ? "top_compose" : "top_music");
    }

    public void SetDoneBtnStatus(bool isShown) => doneBtnObj.Active = isShown;
    public void HidePlayBtn(bool isHidden) => playPauseBtnObj.Active = !isHidden;
    public void SetProgressText(string text) => progressTex.Value = text;

    public void UpdateDoneStatus(bool isReady)
    {
        isDoneReady = isReady;
        doneBtnImg.Sprite = Picture(isReady ? "top_done" : "top_doneHide");
        doneBtnText.Color = isReady ? Ready : Greyed;
    }

    public void SetPlayButtonStatus(bool isPlaying) => (pauseImgObj.Active, playImgObj.Active) = (isPlaying, !isPlaying);

    public void StartAudioAnimation()
    {
        StopAudioAnimation();
        audioImgObj0.Active = audioImgObj1.Active = true;
        CSTimer.AddTimer(0.5f, SpeakerTimers[0]).OnCompleted(() => audioImgObj0.setSprite(Picture("top_audio_0")));
        CSTimer.AddTimer(1, SpeakerTimers[1]).OnCompleted(() => audioImgObj1.setSprite(Picture("top_audio_1")));
        CSTimer.AddTimer(1.6f, SpeakerTimers[2]).OnCompleted(() => CallLater(StartAudioAnimation, 0));
    }

    public void StopAudioAnimation()
    {
        StopTimers();
        audioImgObj0.setSprite(Picture("top_audio_00"));
        audioImgObj1.setSprite(Picture("top_audio_01"));
    }

    void StopTimers()
    {
        CancelCalls();
        foreach (string timer in SpeakerTimers) CSTimer.DelTimer(timer);
    }

    protected override void OnDestroyed() => StopTimers();
}
