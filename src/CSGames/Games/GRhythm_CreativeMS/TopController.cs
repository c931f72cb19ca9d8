/*
 * Routes presses on the shared bar to one of two sets of callbacks, one for composing and one for
 * the soundtrack. Which set is used is decided at the moment of the press, by whether the
 * composing panel's object is active, so the scene itself holds the mode. The panels hand in their
 * callbacks and in turn call the public setters to show, hide or recolour buttons. Play, done and
 * the open panel have no flags of their own: their state is read back from the active objects and
 * the sprite.
 */
namespace CSGames;

/// <summary>The bar above both panels. It switches between them; every other press goes to the one that is shown.</summary>
public sealed class TopController : Component
{
    static readonly Color doneTextColor0 = Color.Parse("D3D3D3FF"), doneTextColor1 = Color.Parse("63CF67ff");

    [TemplateField] SceneObject creativePanelObj, soundTrackPanelObj, backBtnObj, doneBtnObj;
    [TemplateField] SceneObject changeBtnObj, audioBtnObj, audioImgObj0, audioImgObj1;
    [TemplateField] SceneObject playPauseBtnObj, playImgObj, pauseImgObj, closePanel, closeBtnObj, remakeBtnObj, goOnBtnObj;
    [TemplateField] Image doneBtnImg, changeBtnImg;
    [TemplateField] Text doneBtnText, changeText, progressTex;

    /// <summary>
    /// Any of these may be null, and the press then calls nothing. The soundtrack set below mirrors
    /// this one, so a new button needs a callback in both and a choice by IsComposing.
    /// </summary>
    Action creative_backCallback, creative_doneCallback, creative_audioCallbck, creative_closeCallback,
        creative_remakeCallback, creative_goOnCallback;
    Action soundTrack_backCallback, soundTrack_doneCallback, soundTrack_audioCallbck, soundTrack_closeCallback,
        soundTrack_remakeCallback, soundTrack_goOnCallback;
    Action<bool> creative_changeCallback, creative_playCallback, soundTrack_changeCallback, soundTrack_playCallback;
    Sprite doneArror0, doneArror1, changeSprite0, changeSprite1, audioSprite0, audioSprite00, audioSprite1, audioSprite01;
    ClickGuard clicks;

    /// <summary>
    /// Read afresh on each use. In OnChange its value flips halfway, once the panels have been
    /// switched.
    /// </summary>
    bool IsComposing => creativePanelObj.Active;
    CreativeMSPanel Composer => creativePanelObj.Get<CreativeMSPanel>();

    protected override void OnCreated()
    {
        static Sprite Picture(string name) => LittleGameAssetsTools.Load<Sprite>(CreativeMSGame.Images + name);
        // The lambda runs at press time, so callbacks set or replaced after OnCreated are still
        // found.
        static void Wire(SceneObject button, Action press, float guard = 1) => ClickListener.Get(button, guard).onClick = _ => press();

        (doneArror0, doneArror1) = (Picture("top_doneHide"), Picture("top_done"));
        (changeSprite0, changeSprite1) = (Picture("top_compose"), Picture("top_music"));
        (audioSprite0, audioSprite00) = (Picture("top_audio_0"), Picture("top_audio_00"));
        (audioSprite1, audioSprite01) = (Picture("top_audio_1"), Picture("top_audio_01"));
        // Back opens closePanel before the callback runs; close and go on hide it first. Remake
        // leaves closePanel as it is.
        Wire(backBtnObj, () => Ask(true, IsComposing ? creative_backCallback : soundTrack_backCallback));
        Wire(closeBtnObj, () => Ask(false, IsComposing ? creative_closeCallback : soundTrack_closeCallback));
        Wire(goOnBtnObj, () => Ask(false, IsComposing ? creative_goOnCallback : soundTrack_goOnCallback));
        Wire(remakeBtnObj, () => (IsComposing ? creative_remakeCallback : soundTrack_remakeCallback)?.Invoke());
        Wire(doneBtnObj, OnDone);
        Wire(changeBtnObj, OnChange);
        Wire(audioBtnObj, OnAudio);
        // The listener's guard is 0 here because OnPlayPause does its own check with clicks.
        Wire(playPauseBtnObj, OnPlayPause, guard: 0);
    }

    /// <summary>What the composing panel does for each button; null for nothing.</summary>
    public void SetCreativeCallBack(
        Action back, Action done, Action<bool> change, Action audio, Action<bool> play, Action close, Action remake, Action goOn)
    {
        (creative_backCallback, creative_doneCallback, creative_changeCallback, creative_audioCallbck) = (back, done, change, audio);
        (creative_playCallback, creative_closeCallback, creative_remakeCallback, creative_goOnCallback) = (play, close, remake, goOn);
    }

    public void SetSoundtrackCallBack(
        Action back, Action done, Action<bool> change, Action audio, Action<bool> play, Action close, Action remake, Action goOn)
    {
        (soundTrack_backCallback, soundTrack_doneCallback, soundTrack_changeCallback, soundTrack_audioCallbck) =
            (back, done, change, audio);
        (soundTrack_playCallback, soundTrack_closeCallback, soundTrack_remakeCallback, soundTrack_goOnCallback) =
            (play, close, remake, goOn);
    }

    void Ask(bool isOpen, Action then)
    {
        closePanel.Active = isOpen;
        then?.Invoke();
    }

    void OnDone()
    {
        // The sprite doubles as the flag: after UpdateDoneStatus(false) it is doneArror0 and the
        // press is ignored. Giving both states the same picture would break this test.
        if (doneBtnImg.Sprite != doneArror0) (IsComposing ? creative_doneCallback : soundTrack_doneCallback)?.Invoke();
    }

    void OnChange()
    {
        // The score is read from the composer before its panel is hidden, and is handed on to the
        // soundtrack panel.
        if (IsComposing) showSoundTrackPanel(Composer.creativeMSString);
        else showCreativePanel();
        // Both sides are told, after the switch, whether their own panel is now the active one.
        // Going to the soundtrack gives false to the composing side and true to the other.
        creative_changeCallback?.Invoke(creativePanelObj.Active);
        soundTrack_changeCallback?.Invoke(soundTrackPanelObj.Active);
    }

    void OnAudio()
    {
        StartAudioAnimation();
        (IsComposing ? creative_audioCallbck : soundTrack_audioCallbck)?.Invoke();
    }

    void OnPlayPause()
    {
        if (clicks.IsSecondClick()) return;
        // Without a callback the method leaves before touching the images, so the button never
        // shows a state that nobody acts on.
        if ((IsComposing ? creative_playCallback : soundTrack_playCallback) is not { } play) return;
        // A visible play image means stopped, so its state is the new playing state. From stopped,
        // true goes in, the pause image appears, and play receives true; the next press gives
        // false.
        SetPlayButtonStatus(playImgObj.Active);
        play(pauseImgObj.Active);
    }

    public void showSoundTrackPanel(string score)
    {
        creativePanelObj.Active = false;
        soundTrackPanelObj.Active = true;
        // State 2 also hides the done button, through SetDoneBtnStatus(false).
        SetChangeBtnStatus(2);
        HidePlayBtn(true);
        // The score is passed only after the panel's object has been activated.
        soundTrackPanelObj.Get<SoundtrackPanel>().setMsString(score);
    }

    /// <summary>
    /// The change and done buttons keep their state here; SetChangeBtnStatus has to be called to
    /// alter them.
    /// </summary>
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
        // A hidden change button says nothing about done, whose visibility stays as it was. Any
        // other value than 0 or 1 is treated like 2.
        if (state == 0) return;
        SetDoneBtnStatus(state == 1);
        changeText.Value = state == 1 ? "配乐" : "创作";
        changeBtnImg.Sprite = state == 1 ? changeSprite0 : changeSprite1;
    }

    /// <summary>
    /// Visibility only; whether a press counts is settled by UpdateDoneStatus.
    /// </summary>
    public void SetDoneBtnStatus(bool isShown) => doneBtnObj.Active = isShown;
    public void HidePlayBtn(bool isHidden) => playPauseBtnObj.Active = !isHidden;
    public void SetProgressText(string text) => progressTex.Value = text;

    public void UpdateDoneStatus(bool isReady)
    {
        doneBtnImg.Sprite = isReady ? doneArror1 : doneArror0;
        doneBtnText.Color = isReady ? doneTextColor1 : doneTextColor0;
    }

    /// <summary>
    /// Keeps exactly one of the two images active, which OnPlayPause relies on when it reads them
    /// back.
    /// </summary>
    public void SetPlayButtonStatus(bool isPlaying) => (pauseImgObj.Active, playImgObj.Active) = (isPlaying, !isPlaying);

    public void StartAudioAnimation()
    {
        // Dropping the pending waits first keeps a second start from running two loops at once.
        StopAudioAnimation();
        audioImgObj0.Active = audioImgObj1.Active = true;
        After(0.5f, () => audioImgObj0.setSprite(audioSprite0));
        After(1, () => audioImgObj1.setSprite(audioSprite1));
        // One round: both at rest at 0 s, the first image changes at 0.5 s, the second at 1 s, and
        // at 1.6 s it starts over. It repeats until StopAudioAnimation drops this wait.
        After(1.6f, StartAudioAnimation);
    }

    /// <summary>
    /// Returns both images to their resting pictures but leaves them active.
    /// </summary>
    public void StopAudioAnimation()
    {
        DropWaits();
        audioImgObj0.setSprite(audioSprite00);
        audioImgObj1.setSprite(audioSprite01);
    }
}
