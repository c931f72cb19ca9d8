/*
 * Runs a practice screen around a MusicalNotationLayer: loads the chosen score, maps buttons and
 * sliders to the layer, and shows points and results. The layer does the playing and judging and
 * reports back through onGameScoreUpdate and onGameOver. OnCreated configures the layer before
 * OnFirstFrame loads the score, and the modes are set only after that. Starting a run slides the
 * top bar away for a pause button; pausing or reaching the end brings it back.
 */
using System.Globalization;
using com.quorble.BGT;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

/// <summary>The screen on which the score of <see cref="StavePracticeData"/> is played into the microphone, or listened to.</summary>
public sealed class MusicalNotationScene : Component, IInterruptible
{
    const float BarHeight = 88;

    public MusicalNotationLayer mnLayer;
    public SceneObject topBatObj, button_pause, scoreObj, failureNode;
    public Text scoreText, speedText, titleText;
    public Slider speedSlider;

    SceneObject speedPanel;
    /// <summary>
    /// Mirrors the mode given to the layer, which keeps its own private; change it only through
    /// SetMode so that the two agree.
    /// </summary>
    MNGameMode _mnGameMode;
    string practiceId, lessonId;
    bool isClassPractice;
    /// <summary>Of pause and way back alike: the way back slides to where the pause was.</summary>
    ClickGuard clicks;

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, 0, 0);
        // Must precede initData, which opens the layer's own ear only when this is set, and opens
        // it before the accompaniment is added.
        mnLayer.isAlone = true;
        mnLayer.headNum = 1;
    }

    protected override void OnFirstFrame()
    {
        speedPanel = Object.getChildByName("SpeedPanel");
        // Or the click at the end of a drag closes the panel.
        ClickListener.Get(speedSlider);
        mnLayer.onGameOver = OnGameOver;
        mnLayer.onGameScoreUpdate = OnGameScoreUpdate;
        StavePracticeData practice = StavePracticeData.Instance;
        try
        {
            mnLayer.initData(practice.bgt_url, practice.mp3_url2, "");
        }
        catch (IOException fault)
        {
            CLog.W(nameof(MusicalNotationScene), $"The score {practice.bgt_url} cannot be shown: {fault.Message}");
            failureNode.Active = true;
            return;
        }
        // Only a null name falls back to the score's title; an empty one is shown as it is.
        titleText.Value = practice.scoreName ?? mnLayer.musicScoreRender.title;
        isClassPractice = CSceneManager.currentParamsDict?.ContainsKey("practiceId") == true;
        (practiceId, lessonId) = (CSceneManager.GetStrParams("practiceId"), CSceneManager.GetStrParams("lessonId"));

        mnLayer.setPlayMode(MNPlayMode.AudioProcess);
        // Comes after the load because Play turns the metronome on, while initData turns it off
        // when there is an accompaniment.
        SetMode(MNGameMode.Play);
    }

    void IInterruptible.Interrupt()
    {
        if (mnLayer.IsRun == 1) onPauseButtonClick();
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Notes.Release(this);
        ResultData.Instance.onClosePanelCallback = null;
    }

    // The top bar

    public void hideTopBar(bool isHidden)
    {
        // Stops a slide in the other direction, which would otherwise go on moving the same bar.
        Tween.Kill(topBatObj);
        Tween move = Tween.Value(() => topBatObj.getPosition().y, y => topBatObj.setPositionY(y),
            isHidden ? BarHeight : 0, 0.3f, topBatObj);
        // The bar stays active until its slide ends, or the movement would not be seen.
        if (isHidden) move.OnEnd(ShowPauseButton);
        else (button_pause.Active, topBatObj.Active) = (false, true);
    }

    void ShowPauseButton()
    {
        (topBatObj.Active, button_pause.Active) = (false, true);
        Tween.Kill(button_pause.Get<Image>());
        button_pause.setAlpha(0);
        Tween.Fade(button_pause.Get<Image>(), 1, 1.3f);
    }

    public void onBackButtonClick()
    {
        if (clicks.IsSecondClick()) return;
        CSceneManager.BackScene();
    }

    public void onResetButtonClick() => mnLayer.Reset();

    public void onPlayButtonClick()
    {
        mnLayer.Play();
        hideTopBar(true);
    }

    public void onPauseButtonClick()
    {
        // The answer is dropped because a pause always goes through; the call only lets the guard
        // count this click against a following one on the way back.
        clicks.IsSecondClick();
        mnLayer.Pause();
        hideTopBar(false);
    }

    public void onMetroButtonClick()
    {
        mnLayer._turnMetronomeOn(!mnLayer.IsMetronomeOn);
        ShowMetronome();
    }

    void ShowMetronome() =>
        topBatObj.getChildByName("Buttons/MetroButton/Button/Text").setText("节拍器 " + (mnLayer.IsMetronomeOn ? "ON" : "OFF"));

    public void onSpeedButtonClick()
    {
        speedPanel.Active = true;
        // Applies the slider's present value, so label and playing speed agree before anyone
        // drags.
        onSpeedSliderChange(speedSlider.Value);
    }

    /// <summary>A speed that is shown is also played.</summary>
    public void onSpeedSliderChange(float factor)
    {
        // The accompaniment is heard at the written speed only, which a finger must be able to find again.
        if (MathF.Abs(factor - 1) < 0.03f) factor = 1;
        // The cast cuts off the fraction: a tempo of 90 at factor 1.25 gives 112.5 and shows 112.
        speedText.Value = ((int)(factor * mnLayer.Tempo)).ToString(CultureInfo.InvariantCulture);
        mnLayer.setSpeed(factor);
    }

    public void onSpeedPanelClick() => speedPanel.Active = false;

    public void onGameModeButtonClick()
    {
        SetMode(_mnGameMode == MNGameMode.Play ? MNGameMode.Listen : MNGameMode.Play);
        // Points and place from one mode are not carried into the other.
        mnLayer.Reset();
    }

    void SetMode(MNGameMode mode)
    {
        mnLayer.setGameMode(_mnGameMode = mode);
        scoreObj.Active = mode == MNGameMode.Play;
        topBatObj.getChildByName("GameModeButton/Button/Text").setText(mode == MNGameMode.Play ? "弹奏" : "试听");
        // Last, since setGameMode switches the metronome itself: on for Play, off for Listen.
        ShowMetronome();
    }

    // Keys on the screen, which only sound

    public void OnVirtualKeyDownEvent(int note, bool play)
    {
        if (play) MidiToolbox.midiToolbox_playNode([note], [127], 0, 0);
    }

    public void OnKeyVirtualUpEvent(int note, bool play)
    {
        if (play) MidiToolbox.midiToolbox_stopNode([note], [0], 0);
    }

    // The result

    public void OnGameScoreUpdate(GameScore score) => scoreText.Value = score.curTotalScore.ToString(CultureInfo.InvariantCulture);

    public void OnGameOver(GameScore score)
    {
        hideTopBar(false);
        // A finished listening run has nothing to judge, so only the bar returns.
        if (_mnGameMode != MNGameMode.Play) return;
        var ending = new PracticeEnding(this, score, OnGameResultPlayAgainClick, null);
        if (!PracticeEnding.IsScorePractice) ending.ShowPanelLater();
        else if (isClassPractice) ending.PostToClass(practiceId, lessonId);
        else ending.PostScore(ending.ScoreFields(mnLayer.totalTime));
    }

    void OnGameResultPlayAgainClick()
    {
        // Play rewinds by itself only while isGameEnd holds; this starts the repeat from the first
        // beat with fresh points regardless of that flag.
        mnLayer.Reset();
        onPlayButtonClick();
    }
}
