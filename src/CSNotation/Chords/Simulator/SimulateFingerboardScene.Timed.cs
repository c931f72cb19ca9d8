/*
 * Drives the strip, the clicks and the judging from one clock, curTime, which grows by 1 for each
 * chord. OnPlayClick starts a countdown, and at its end isPlaying lets OnFrame call AutoMove and
 * then PlayMetronome on each frame. AutoMove places the strip, changes the chord and has Judge set
 * the verdict that a press would earn at that moment. When the strip has run out, the results go
 * into the shared data and the result panel opens.
 */
using System.Collections;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

// Timed mode: the strip moves by a clock, four clicks to a chord.
public sealed partial class SimulateFingerboardScene
{
    const int ClicksPerChord = 4;
    /// <summary>Parts of a block's width after its left edge.</summary>
    const float PerfectUntil = 0.2f, LateUntil = 0.5f;

    static readonly Color purple = Color.Parse("#B59BEE");
    static readonly string[] verdicts = ["early", "perfect", "later"];
    /// <summary>The clip of each click.</summary>
    static readonly int[] clicks = [2, 0, 1, 0];
    /// <summary>The least share of the points for each grade but the lowest.</summary>
    static readonly float[] grades = [0.95f, 0.9f, 0.85f, 0.8f, 0.75f, 0.7f, 0.6f, 0.5f];

    [TemplateField] Image checkImg, playSign, settingsSign;
    [TemplateField] Text checkResultLb, cutTimeLb;
    [TemplateField] SceneObject playButton, overlay;
    [TemplateField] UiRect speedPanel;
    [TemplateField] Slider speedSlider;
    [TemplateField] AudioSource clickSource;
    [TemplateField] SimulateResultPanel resultPanel;
    [TemplateField] Color[] checkLightColors, checkResultColors;

    AudioClip[] acArr;
    Sprite playSprite, stopSprite;
    Routine countdown;
    /// <summary>In chords, from 1.</summary>
    float curTime;
    /// <summary>
    /// At 1 a chord lasts four seconds, one for each click. The slider's value plus 0.5 replaces
    /// it, so the starting position of 0.5 agrees with this.
    /// </summary>
    float currentMul = 1;
    int lastClick;
    bool isPlaying;

    void InitClock()
    {
        playButton.Active = checkImg.Object.Active = IsTimed;
        if (IsTimed)
            acArr = [.. Enumerable.Range(1, 3).Select(number => MainAssetsManager.Load<AudioClip>("Audios/Metronome/drum" + number))];
        (playSprite, stopSprite) = (Picture("gt_bofang", "uk_toolbar_button_play"), Picture("gt_stop", "uk_stop"));
        settingsSign.Sprite = Picture("gt_sehzhi", "uk_toolbar_button_setting");
        speedPanel.Get<Image>().Sprite = Picture("tiaosu_bg", "tiaosu_bg1");
        Color ink = ApplicationData.isGuitar ? Color.white : purple;
        foreach (Text label in speedPanel.Object.GetAllInChildren<Text>(true)) label.Color = ink;
        speedSlider.HandleRect.Object.setColor(ink);
        speedSlider.SetSilently(0.5f);
        speedSlider.Changed.Add(value => currentMul = value + 0.5f);
    }

    public void OnPlayClick()
    {
        AudioManager.Instance.PlayOpenSound();
        if (isPlaying || overlay.Active)
        {
            StopGame();
            return;
        }
        // A run that was stopped halfway goes on from where it stood, because StopGame keeps
        // curTime; only a finished one starts over.
        if (Scrolled >= strip.Size.x) StartInit();
        countdown = StartRoutine(BeginGameCutTime());
    }

    IEnumerator BeginGameCutTime()
    {
        (overlay.Active, playSign.Sprite) = (true, stopSprite);
        for (int left = 3; left > 0; left--)
        {
            cutTimeLb.Value = $"{left}";
            yield return Wait.Seconds(1);
        }
        overlay.Active = false;
        PlayGame();
        // Closes the open settings. As this switches isShowSet to false, it does not stop the run
        // that has just begun.
        if (isShowSet) SetBtnClick();
    }

    void PlayGame() => isPlaying = true;

    void StopGame()
    {
        StopRoutine(countdown);
        (isPlaying, overlay.Active, playSign.Sprite) = (false, false, playSprite);
    }

    void IInterruptible.Interrupt() => StopGame();

    void AutoMove()
    {
        Scrolled = (ChordObj.sizeDeltaX + spacing) * (curTime - 1);
        // Once the whole block has passed, the next chord takes over. After the last one
        // currentCheckIndex equals the count and no longer matches the chord's index, so the strip
        // runs out without hiding that chord again.
        if (currentChordObj.posX + ChordObj.sizeDeltaX < Scrolled && currentChordObj.index == currentCheckIndex)
        {
            HideFingerBoard(currentChordObj);
            if (++currentCheckIndex < chordObjList.Count) SetCurrentChordObj(chordObjList[currentCheckIndex]);
        }
        if (currentChordObj.isCheck) Judge(currentChordObj, (Scrolled - currentChordObj.posX) / ChordObj.sizeDeltaX);
        if (Scrolled < strip.Size.x) return;
        StopGame();
        ShowResultPanel();
    }

    /// <summary>
    /// With a block 200 wide, 30 units past its left edge is 0.15 and perfect, and 60 is 0.3 and
    /// late. Beyond 100 the chord closes, and unless it was made it is marked as missed.
    /// </summary>
    void Judge(ChordObj chord, float passed)
    {
        chord.checkType = passed <= 0 ? ChordObj.Early : passed < PerfectUntil ? ChordObj.Perfect : ChordObj.Late;
        if (passed <= LateUntil) return;
        chord.isCheck = false;
        StopAnswering(chord);
        if (chord.correct) return;
        chord.BlockColor = blockColors[Missed];
        foreach (SceneObject point in chord.fretObjDic.Values) point.setColor(pointColors[Wrong]);
        if (chord.fretObjDic.Count > 0) ChangeCheckLColor(Missed);
    }

    void PlayMetronome()
    {
        // curTime 1 gives click 4, which is 0 in the bar and plays acArr[2]; 1.25 gives click 5
        // and plays acArr[0]. Comparing with lastClick lets each click sound once, and the -1 set
        // by StartInit lets the first one through.
        curTime += Time.Delta * currentMul / ClicksPerChord;
        int click = (int)(curTime * ClicksPerChord);
        if (click == lastClick) return;
        lastClick = click;
        clickSource.Clip = acArr[clicks[click % ClicksPerChord]];
        clickSource.Play();
        if (click % 2 == 0) CheckImgSizeDelta();
    }

    void CheckImgSizeDelta()
    {
        UiRect line = checkImg.Rect;
        Tween.Kill(line);
        Tween.Size(line, new Vector2(350, line.Size.y), 0.1f).OnEnd(() => Tween.Size(line, new Vector2(186, line.Size.y), 0.5f));
    }

    void ChangeCheckLColor(int look)
    {
        Tween.Kill(checkImg);
        Tween.Color(checkImg, checkLightColors[look], 0.5f).OnEnd(() => Tween.Color(checkImg, checkLightColors[Normal], 0.5f));
    }

    void ShowCheckResult(string text, Color color)
    {
        (checkResultLb.Value, checkResultLb.Color) = (text, color);
        Tween.MoveAnchoredX(checkResultLb.Rect, -15, 0.2f).OnEnd(() => Tween.MoveAnchoredX(checkResultLb.Rect, -180, 0.2f).SetDelay(0.5f));
    }

    void SlideSpeedPanel(bool isShown)
    {
        // Finishes a slide still under way, so that the end of a hiding one cannot switch off a
        // panel that is being shown again.
        Tween.Complete(speedPanel);
        speedPanel.Object.Active = true;
        Tween.MoveAnchoredY(speedPanel, isShown ? -40 : 40, SlideTime).OnEnd(() => speedPanel.Object.Active = isShown);
    }

    void ResultInit()
    {
        Data.resultDicList =
        [
            .. chordObjList.GroupBy(chord => chord.infor.name)
                .Select(same => new ResultST(same.Key, same.Count(chord => chord.correct) / (float)same.Count())),
        ];
        Data.resultScores = chordObjList.Sum(chord => chord.score);
        float share = Data.resultScores / (chordObjList.Count * ChordObj.BestScore);
        // Counts the limits that the share misses: 0.87 is under 0.95 and 0.9, so the level is 2.
        // The best is 0 and the lowest 8.
        Data.resultLevel = grades.Count(least => share < least);
    }

    void ShowResultPanel()
    {
        ResultInit();
        Data.onAgainClick = StartInit;
        resultPanel.Show();
    }
}
