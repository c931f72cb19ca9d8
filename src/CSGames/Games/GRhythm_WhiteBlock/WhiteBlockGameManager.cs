using System.Globalization;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// A melody as tiles on four lanes. Each sounds its notes when it is tapped, one row after the
/// other, before it reaches the line; the white places stay untouched.
/// </summary>
public sealed partial class WhiteBlockGameManager : LittleGameBase
{
    public enum Outcome { Missed = 0, Finished = 1, WrongEnd = 2, Wrong = 3 }

    const int Tries = 3, FirstCount = 3, ResumeCount = 4, RowsSpared = 3;
    const float SpeedUp = 1.15f;
    /// <summary>The first row starts so far above the line.</summary>
    const float Lead = 500;

    [TemplateField] SceneObject playBtn, goOnBtn, tries, showTime;
    [TemplateField] BlockTouchControl blockTouchControl;
    [TemplateField] Text scoreText;
    [TemplateField] Slider slider;
    [TemplateField] SceneObject[] watchers = [], stars = [];
    [TemplateField] AudioSource effects;
    [TemplateField] AudioClip missSound, winSound;

    string curJson, songName;
    float displacement, preSpeed, currentTime, failedAt;
    int collisionIndex, curCollisionIndex, oldNameSubIndex, scoreNum, playTimes, curTime = FirstCount;
    /// <summary>Tiles tapped and holds completed: more than there are rows when some have two tiles.</summary>
    int rightNumber;
    /// <summary>Counts the resets, so that a mistake is not held against the next try.</summary>
    int run;
    bool isEnd;

    public bool isRun { get; private set; }

    /// <summary>The live game; null when there is none.</summary>
    public static WhiteBlockGameManager panelManager => SceneObject.FindComponent<WhiteBlockGameManager>();

    public static WhiteBlockGameManager Create() => CreateHidden<WhiteBlockGameManager>(30);

    public static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);

    // Another practice may have given the notes its own instrument since.
    protected override void OnEnabled()
    {
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, 0, 0);
    }

    protected override void OnCreated()
    {
        slider.Changed.Add(SliderController);
        foreach (SceneObject watcher in watchers) Liveliness.Breathe(watcher.Transform);
        MoveStar();
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Notes.Release(this);
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    protected override void _InitData(JsonNode node)
    {
        if (curJson != jsonDataStr)
        {
            songName = node.At("game_data").At(0).Text("name");
            AnalysisData(URLtoLessonPath(GameMaterial.EntryOf(node).Text("bgt"), false));
            // Not before the score has proved readable: there would be no board to replay.
            curJson = jsonDataStr;
        }
        (playTimes, isEnd) = (0, false);
        ClearScore();
        SetIsHidePauseButton(false);
        Restart();
    }

    public void MoveStar()
    {
        for (int i = 0; i < stars.Length; i++)
        {
            UiRect star = stars[i].Rect;
            float home = star.AnchoredPosition.y, way = i == 0 ? -400 : 400;
            Tween.Kill(star);
            Tween.MoveAnchoredY(star, home + way, 10)
                .OnEnd(() => Tween.MoveAnchoredY(star, home - way, 10).Loops(-1, LoopKind.ThereAndBack));
        }
    }

    // Controls

    protected override void _BranchPlay() => Play();
    protected override void _BranchPause() => Pause();

    public void Play()
    {
        if (isEnd || isRun || showTime.Active) return;
        goOnBtn.Active = slider.Interactable = false;
        if (playBtn.Active) Slide(playBtn, -playBtn.Rect.Size.y, 0.2f).OnEnd(() => playBtn.Active = false);
        showTime.Active = true;
        currentTime = 0;
        ShowCount();
    }

    public void OnPlayClick()
    {
        Choose(true);
        Play();
    }

    public void Pause()
    {
        if (showTime.Active) curTime = FirstCount;
        showTime.Active = isRun = false;
        slider.Interactable = true;
    }

    static Tween Slide(SceneObject button, float to, float seconds)
    {
        Tween.Kill(button.Rect);
        return Tween.MoveAnchoredY(button.Rect, to, seconds);
    }

    /// <summary>For a button that does both, and says which it will do.</summary>
    public void PauseOrStart(SceneObject button)
    {
        Text label = button.GetInChildren<Text>();
        if (label.Value == "开始")
        {
            OnPlayClick();
            if (button != playBtn) Slide(button, button.Rect.AnchoredPosition.y - button.Rect.Size.y, 0.2f);
            return;
        }
        label.Value = "开始";
        Choose(false);
        Pause();
    }

    /// <summary>Back to the first row. Only a run that is broken off loses its points.</summary>
    void Restart()
    {
        if (isRun) ClearScore();
        isRun = showTime.Active = playBtn.Active = goOnBtn.Active = false;
        (displacement, collisionIndex, oldNameSubIndex, sparedRow, curTime) = (0, 0, 0, -1, FirstCount);
        run++;
        for (int i = 0; i < Tries; i++)
            tries.Transform.Child(i).Get<Image>().Color = Color.white.WithAlpha(i < Tries - playTimes ? 1 : 0.35f);
        slider.SetSilently(0);
        reload(Lead);
    }

    public void OnRestartClick()
    {
        if (isEnd) return;
        Choose(false);
        Restart();
        playBtn.Active = true;
        playBtn.Rect.AnchoredPosition = new Vector2(0, -playBtn.Rect.Size.y);
        Slide(playBtn, 0, 0.3f);
    }

    /// <summary>Goes on where the last try failed, and lets the next three rows pass.</summary>
    public void Resurrection()
    {
        sparedRow = curCollisionIndex - 1;
        for (int left = RowsSpared; left > 0 && sparedRow + 1 < conversionBeatArr.Length;)
            if (conversionBeatArr[++sparedRow].noteaArr.Length > 0) left--;
        (displacement, collisionIndex, oldNameSubIndex, curTime) = (failedAt, curCollisionIndex, sparedRow, FirstCount);
        reload(Lead - displacement);
        OnPlayClick();
    }

    /// <summary>While the game is paused the child may look for another place.</summary>
    public void SliderController(float value)
    {
        if (isRun || isEnd) return;
        if (value <= 0)
        {
            Restart();
            return;
        }
        displacement = (totalWidth + Lead) * value;
        collisionIndex = oldNameSubIndex = RowAt(displacement);
        // Tiles that were tapped, or spared, are played once more.
        sparedRow = -1;
        reload(Lead - displacement);
    }

    // Running

    void ShowCount() => showTime.GetInChildren<Text>().Value = curTime.ToString(CultureInfo.InvariantCulture);

    void Timer()
    {
        currentTime += Time.Delta;
        if (currentTime < 1) return;
        currentTime = 0;
        if (--curTime > 0) ShowCount();
        else (curTime, isRun, showTime.Active) = (ResumeCount, true, false);
    }

    protected override void OnFrame()
    {
        if (showTime.Active) Timer();
        if (!isRun) return;
        displacement += preSpeed * SpeedUp * Time.Delta;
        layoutBeatWithPoint(Lead - displacement);
        slider.SetSilently(displacement / (totalWidth + Lead));
        while (collisionIndex < conversionBeatArr.Length && displacement - Lead >= conversionBeatArr[collisionIndex].beatOffsetWidth)
        {
            curCollisionIndex = collisionIndex++;
            if (!blockIndexDic.Any(tile => tile.Value == curCollisionIndex && IsUntapped(tile.Key))) continue;
            effects.PlayOnce(missSound);
            Fail(Outcome.Missed);
            return;
        }
        if (displacement - Lead > totalWidth + conversionBeatArr[^1].beatWidth) SetResultData(Outcome.Finished, 0, 0);
    }

    /// <summary>A white place was touched. The board runs on until it has flashed.</summary>
    public void TapWhite(SceneObject row, Tween flash)
    {
        int thisRun = run, index = shownRows.First(shown => shown.Value == row).Key;
        effects.PlayOnce(missSound);
        flash.OnEnd(() =>
        {
            if (thisRun != run || isEnd) return;
            curCollisionIndex = index;
            Fail(Outcome.Wrong);
        });
    }

    public void GetScore(int points)
    {
        rightNumber++;
        scoreText.CountUp(scoreNum, scoreNum += points * 10);
    }

    void ClearScore()
    {
        Tween.Kill(scoreText);
        (scoreNum, rightNumber, scoreText.Value) = (0, 0, "0");
    }

    // The end

    void Fail(Outcome outcome)
    {
        (isRun, failedAt) = (false, displacement);
        playTimes++;
        int status = outcome == Outcome.Missed || baseData.inMiniGame ? 2 : 3;
        if (baseData.inMiniGame && outcome == Outcome.Wrong) outcome = Outcome.WrongEnd;
        if (baseData.inMiniGame || playTimes >= Tries)
        {
            SetResultData(outcome, status, outcome == Outcome.Missed ? 0 : scoreNum);
            return;
        }
        OnRestartClick();
        goOnBtn.Active = true;
    }

    void SetResultData(Outcome outcome, int status, int score)
    {
        (isRun, isEnd) = (false, true);
        SetIsHidePauseButton(true);
        if (outcome == Outcome.Finished) effects.PlayOnce(winSound);
        float percentage = (float)rightNumber / totalNumber;
        string result = new JsonObject
        {
            ["completed_status"] = (int)outcome,
            ["score"] = scoreNum,
            ["percentage"] = percentage,
        }.ToJsonString();
        string live = BirdRecords.ToJson(new LiveGameData { percentOfPass = percentage, name = songName });
        _onResultCallback(status, score, 0, 0, 0, 0, result, live, -1, 0);
    }
}
