/*
 * Streams the notes of a song towards a ring and judges taps by the clock of TimedGame. _InitData
 * loads the round and starts the volcano intro, whose last step, EndIntro, makes IsReady true and
 * calls BeginIfReady. During play PlayFrame moves the stream and closes lapsed notes while
 * JudgeKeys answers taps; both use one StrokeJudge and end in CountGood or CountMiss.
 * noteDataList, types and judged share the note index, but strokes have an index of their own, and
 * the two must not be mixed. ShowGameEnd settles what is still open, and HandOver gives the result
 * to the host.
 */
using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// A volcano throws a ring of fire, and written notes run through it. The child taps
/// each one anywhere on the screen and keeps still for the rests.
/// </summary>
public sealed class RhythmGame : TimedGame
{
    const int PointsOfNote = 10;
    /// <summary>So many notes that the child hit, or all of a shorter song, earn an S.</summary>
    const int HitsForS = 7, GradeS = 4;
    const float NoteWidth = 120;
    /// <summary>Above the line of the circle group: whole notes and whole rests, and all others.</summary>
    const float WholeHeight = 100, OtherHeight = 250;
    /// <summary>Seconds that the notes may run while the volcano is still at work.</summary>
    const float IntroRun = 0.4f;
    const float PassedAlpha = 0.8f;
    /// <summary>A note that was hit ducks to this height, and gets up again within as many layout units of its way.</summary>
    const float HitHeight = 120, HitWay = 200;
    static readonly Color good = new Color32(61, 201, 138), miss = new Color32(255, 107, 107);

    [TemplateField] SceneObject beatNotePrefab, beatOriPos;
    [TemplateField] SceneObject bg, cloud;
    [TemplateField] SceneObject flames, fire, fireBar;
    [TemplateField] SceneObject point, cycles, cycle;
    [TemplateField] SceneObject[] sparks = [];
    [TemplateField] StrokePad touchArea;
    /// <summary>By <see cref="RhythmGameNoteType"/>.</summary>
    [TemplateField] Sprite[] noteSprites = [], crySprites = [];
    [TemplateField] Text scoreText, comboText, currentTimeText, titleText, totleTimeText;
    [TemplateField] Slider scoreSlider;
    [TemplateField] RoundResult resultPanelObj;
    [TemplateField] AudioClip vulcanianEruption, hitSound, emptySound;

    enum Judgement { Open, Good, Miss }

    public sealed class ResultCall
    {
        public int goodCount, missCount, replayTimes;
    }

    NoteStream stream;
    BeatRender[] noteDataList = [];
    RhythmGameNoteType[] types = [];
    Judgement[] judged = [];
    Stroke[] strokes = [];
    StrokeJudge judge;
    /// <summary>
    /// rightPointIndex is the first note whose time has not yet passed, rests and held notes
    /// included. hitCount counts strokes, resultGoodCount counts notes. gameStatus is 1 after a
    /// reset, 0 after a pass and 2 after a failed mini game.
    /// </summary>
    int rightPointIndex, comboCount, hitCount, resultGoodCount, resultMissCount, scoreLevel, playerScoreLevel, playRound, gameStatus;
    /// <summary>The one whose rounds are counted: the next song of a challenge is no other try.</summary>
    string triedMaterial;
    /// <summary>The note for which a late tap was last shown as a miss.</summary>
    int missOnceInt;
    /// <summary>
    /// canPass makes IsPassed true for any score.
    /// </summary>
    bool canPass, isShowedVolcanoAnimation;

    public static RhythmGame Create() => CreateHidden<RhythmGame>(68);
    public static string GetGameLevelStr(int level) => GameGrades.NameOf(level);

    /// <summary>
    /// Holds the start of the round back until EndIntro has run.
    /// </summary>
    protected override bool IsReady => isShowedVolcanoAnimation;
    protected override float MusicLag => 0.6f;
    protected override string MusicFailure => "playLocalAudio failed ===> ";

    protected override void OnCreated()
    {
        // The stream sets a note's place along its way, then SetPoolObjPosition gives it height,
        // picture and signs. ResetRound uses the stream, so it has to exist before a round is
        // loaded.
        stream = new NoteStream(beatOriPos, beatNotePrefab, "BeatNote", Vector2.right) { Placed = SetPoolObjPosition };
        touchArea.Down = _ => OnDown();
        Tween.MoveAnchoredY(sparks[0].Rect, 15, 1).By().Loops(-1, LoopKind.ThereAndBack);
        Tween.MoveAnchoredY(sparks[1].Rect, 20, 0.8f).By().Loops(-1, LoopKind.ThereAndBack);
    }

    // A round

    protected override void _InitData(JsonNode node)
    {
        JsonNode settings = GameMaterial.EntryOf(node);
        scoreLevel = GameGrades.LevelOf(settings.Text("passScore", "A"), scoreLevel);
        canPass = settings.Text("canPass", "0") == "1";
        // OnFrame moves the notes for the intro only while this is false, and IsReady must not be
        // left true from the last round.
        isShowedVolcanoAnimation = false;
        // The same material again keeps playRound, so its tries add up; any other starts from 0.
        if (triedMaterial != jsonDataStr) (triedMaterial, playRound) = (jsonDataStr, 0);
        LoadRound(settings, NoteWidth);
        log("总音符数" + noteDataList.Length);
        ShowMounAnimation();
        BranchPause();
    }

    protected override void _BranchPlay()
    {
        if (noteDataList.Length == 0) log("MP3文件未加载完毕");
        base._BranchPlay();
    }

    public override void StartPlayGame()
    {
        base.StartPlayGame();
        // Half a second for each swing, where the intro takes a whole one.
        RockFireBar(0.5f);
    }

    public override void PausePlayGame()
    {
        base.PausePlayGame();
        Tween.Pause(fireBar.Transform);
        strokeSource.Stop();
    }

    protected override void _BranchBack()
    {
        // These tweens and the wait lead on to EndIntro; left running, they could begin a round
        // after the player has gone back.
        foreach (SceneObject part in IntroParts) Tween.Kill(part.Transform);
        Tween.Kill(flames.Get<Image>());
        DropWaits(EndIntro);
        VDMiDiManager.Instance.StopMiDiPlayer();
        log("释放完毕");
    }

    protected override void ResetRound()
    {
        // The base reset comes first, since Beats and Strokes are read from it below. playRound is
        // left alone and goes on counting over replays.
        base.ResetRound();
        noteDataList = Beats;
        types = NotePictures.SetNodeDataListSpriteType(noteDataList);
        LogGroups();
        judged = new Judgement[noteDataList.Length];
        strokes = Strokes;
        judge = new(strokes, StrokeWindow.Around(GoodTime));
        (rightPointIndex, comboCount, hitCount, resultGoodCount, resultMissCount, playerScoreLevel, gameStatus) = (0, 0, 0, 0, 0, 0, 1);
        // No note has the index -1, so the first late tap can be shown.
        missOnceInt = -1;
        // Rests earn points too, so all notes count: 12 notes make 120, and 9 good ones fill 90 of
        // it. The least is 1, so that an empty song still leaves the slider a range.
        scoreSlider.Max = Math.Max(1, PointsOfNote * noteDataList.Length);
        titleText.Value = scoreData.title;
        totleTimeText.Value = Clock(MathF.Round(totalTime));
        currentTimeText.Value = Clock(0);
        point.Active = false;
        resultPanelObj.Hide();
        ShowScore();
        stream.Begin([.. noteDataList.Select(beat => beat.beatOffsetTime)], moveSpeed);
    }

    void LogGroups()
    {
        static string Line(BeatRender note) =>
            $"\tduration : {note.duration}\tisEmpty : {note.isEmpty}\tmeasureRenderIndex : {note.measureRenderIndex}\n";
        // The groups are only written to the log; judging does not use them.
        var groups = NotePictures.SplitEight_NodeDataByDuration(noteDataList);
        logError(string.Concat(groups.Select((group, key) => $"index : {key}" + string.Concat(group.Select(Line)))));
    }

    bool IsRest(int note) => types[note].IsRest();

    void SetPoolObjPosition(int index, SceneObject note)
    {
        // The x was set by the stream and is kept, as it stands for the note's time.
        note.Rect.AnchoredPosition = new Vector2(note.Rect.AnchoredPosition.x,
            noteDataList[index].duration == 1 ? WholeHeight : OtherHeight);
        note.Get<Image>().Sprite = noteSprites[(int)types[index]];
        note.GetInChildren<NoteSigns>()
            .Show(types[index], scoreData.trackRenderArr[0], index, beat => noteDataList[beat].beatOffsetTime * moveSpeed);
    }

    // Playing

    protected override void OnFrame()
    {
        base.OnFrame();
        // The rest of this method serves the intro alone. With a first stroke at 0.5 seconds and a
        // GoodTime of 0.2, the clock is stepped only while below 0.3 instead of 0.4; without
        // strokes it is not stepped at all.
        if (IsPaused || isShowedVolcanoAnimation || noteDataList.Length == 0) return;
        // No further than to where the first note can be tapped.
        if (strokes.Length > 0 && timer < MathF.Min(IntroRun, strokes[0].Time - GoodTime)) StepClock();
        stream.Move(timer);
    }

    protected override void PlayFrame()
    {
        stream.Move(timer);
        currentTimeText.Value = Clock(timer);
        PassMissed(timer);
    }

    /// <summary>What nobody can answer any more.</summary>
    void PassMissed(float time)
    {
        // Both steps are loops because one slow frame can close several notes. A missed stroke
        // takes all its beats with it, held ones included, and the index below then moves over
        // every lapsed note but counts only rests.
        while (judge.TryMiss(time, out int missed))
            foreach ((_, int beat) in strokes[missed].Beats) CountMiss(beat);
        // Who keeps still for a rest has played it.
        for (; rightPointIndex < noteDataList.Length && time > noteDataList[rightPointIndex].beatOffsetTime + GoodTime; rightPointIndex++)
            if (IsRest(rightPointIndex)) CountGood(rightPointIndex);
    }

    /// <summary>The written note whose time is next; for those who play by the clock.</summary>
    public float? Pending => !isGameEnd && judge.NextOpen is >= 0 and var next ? strokes[next].Time : null;

    /// <summary>
    /// The end of the rest needs no check here, since PassMissed moves rightPointIndex on when its
    /// time is over.
    /// </summary>
    bool IsRestInRing =>
        rightPointIndex < types.Length && IsRest(rightPointIndex) && timer > noteDataList[rightPointIndex].beatOffsetTime - GoodTime;

    public void OnDown() => JudgeKeys();

    void JudgeKeys()
    {
        if (!isGameing) return;
        // Brings a running punch to its end first, so that quick taps do not start from a swollen
        // ring and leave it larger.
        Tween.Complete(cycle.Transform);
        Tween.PunchScale(cycle.Transform, new Vector3(0.16f, 0.16f, 0), 0.2f, 5);
        // The tap is logged and then judged like any other, because the window of a neighbouring
        // stroke may be open at the same time.
        if (IsRestInRing) logError("休止符不操作");
        // Without an open stroke the tap only sounds empty: score, combo and counts stay as they
        // are.
        if (!judge.TryStrike(timer, out int struck, out _))
        {
            strokeSource.PlayOnce(emptySound);
            ShowLateTap();
            return;
        }
        strokeSource.PlayOnce(hitSound);
        // A song of 5 strokes needs 5 hits, one of 20 needs 7. Until then playerScoreLevel stays
        // 0; there are no steps between.
        if (++hitCount >= Math.Min(HitsForS, strokes.Length)) playerScoreLevel = GradeS;
        // A note that is held on shares the fate of the one before it.
        foreach ((_, int beat) in strokes[struck].Beats) CountGood(beat);
        // The stream may hold no object for this beat. The hit is counted by then, and only the
        // ducking is left out.
        if (stream[strokes[struck].Beat] is not SceneObject note) return;
        // Only the height changes: a note 240 high is scaled to 120 / 240 = 0.5 and back.
        Tween.Scale(note.Transform, new Vector3(1, HitHeight / note.Rect.Size.y, 1), HitWay / moveSpeed).Loops(2, LoopKind.ThereAndBack);
    }

    /// <summary>Once for each note, until the next one is hit. Its miss was counted when its window closed.</summary>
    void ShowLateTap()
    {
        // PassMissed has moved rightPointIndex beyond the lapsed notes, so the one before it
        // closed last. If it was a rest or a hit, there is no miss to show.
        int last = rightPointIndex - 1;
        if (last < 0 || last == missOnceInt || judged[last] != Judgement.Miss) return;
        // The next note can be hit before its own time is over; its good light must then stay.
        if (rightPointIndex < judged.Length && judged[rightPointIndex] == Judgement.Good) return;
        missOnceInt = last;
        ShowLight(miss);
    }

    void CountGood(int note)
    {
        judged[note] = Judgement.Good;
        resultGoodCount++;
        // A rest earns points but neither raises nor breaks the combo.
        if (!IsRest(note)) comboCount++;
        ShowLight(good);
        ShowScore();
    }

    void CountMiss(int note)
    {
        judged[note] = Judgement.Miss;
        resultMissCount++;
        comboCount = 0;
        // A note without an object in the stream is missed all the same; only the change of
        // picture falls away.
        if (stream[note] is SceneObject late)
        {
            late.GetOrAdd<CanvasGroup>().Alpha = PassedAlpha;
            late.Get<Image>().Sprite = crySprites[(int)types[note]];
        }
        ShowLight(miss);
        ShowScore();
    }

    void ShowLight(Color color)
    {
        point.Get<Image>().Color = color;
        point.Active = true;
    }

    void ShowScore()
    {
        scoreSlider.Value = resultGoodCount * PointsOfNote;
        scoreText.Value = (resultGoodCount * PointsOfNote).ToString(CultureInfo.InvariantCulture);
        comboText.Value = Times(comboCount);
    }

    // The end

    /// <summary>No mark is above S, so who hits every note passes whatever the material wants.</summary>
    bool IsPassed => playerScoreLevel >= scoreLevel || hitCount == strokes.Length || canPass;

    protected override void ShowGameEnd()
    {
        log("游戏结束");
        music.Stop();
        // The score may end before the last one's time to be answered does.
        PassMissed(float.MaxValue);
        // A mini game gets no result panel from here: its status is settled as 0 or 2, and the
        // result goes straight to the host.
        if (!baseData.inMiniGame)
        {
            base.ShowGameEnd();
            return;
        }
        gameStatus = IsPassed ? 0 : 2;
        HandOver(resultGoodCount, ResultMode.Usual);
    }

    protected override void ShowEndView()
    {
        // Raised before UploadData takes 1 off again: the first round shown reports 0 replays, the
        // second 1.
        playRound++;
        // Missed is what remains of all notes, so the two rows add up.
        int all = noteDataList.Length, missed = all - resultGoodCount;
        resultPanelObj.Fill(scoreData.title, resultGoodCount * PointsOfNote);
        resultPanelObj.FillRow(StrokeJudgement.Good, resultGoodCount, all, resultGoodCount.ToString(CultureInfo.InvariantCulture));
        resultPanelObj.FillRow(StrokeJudgement.Miss, missed, all, missed.ToString(CultureInfo.InvariantCulture));
        resultPanelObj.SetPassed(IsPassed, canGoOn: true);
        resultPanelObj.Show();
        // A failed round keeps the gameStatus of 1 that ResetRound gave it.
        if (!IsPassed) return;
        AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/Game/Common/result.mp3");
        gameStatus = 0;
        log("--过关---");
    }

    string UploadData()
    {
        string json = BirdRecords.ToJson(new ResultCall
        {
            goodCount = resultGoodCount,
            missCount = resultMissCount,
            replayTimes = playRound - 1,
        });
        logError("结算jsonData===>" + json);
        resultPanelObj.Hide();
        return json;
    }

    /// <summary>
    /// gameStatus has to be settled before this call. Building the JSON also hides the result
    /// panel, so callers need not do it.
    /// </summary>
    void HandOver(int score, int mode) => _onResultCallback(gameStatus, score, 0, 0, 0, mode, UploadData(), "", -1, 0);

    /// <summary>The host takes the result and leaves.</summary>
    public void NextGameClick()
    {
        log("--上传数据-设置mode-");
        // The score argument is 0 here; the good and missed counts still travel in the JSON.
        HandOver(0, ResultMode.PostAndLeave);
    }

    public void ReplayClick()
    {
        log("--上传数据，但是不结束游戏---");
        // Has to come before ResetRound, which clears the counts that are reported. It also takes
        // the panel away.
        UploadData();
        ResetRound();
        BranchPlay();
    }

    // The volcano

    SceneObject[] IntroParts => [bg, cloud, flames, fire, fireBar];

    public void PauseIntro()
    {
        // The fade of the flames hangs on their image and not on the transform, so it has to be
        // paused separately.
        foreach (SceneObject part in IntroParts) Tween.Pause(part.Transform);
        Tween.Pause(flames.Get<Image>());
    }

    void RockFireBar(float seconds)
    {
        // The swing never ends by itself. Without this, the slow one of the intro and the fast one
        // of play would both turn the bar.
        Tween.Kill(fireBar.Transform);
        // The bar swings between -30 and 30 degrees, and seconds is the time for one way.
        float angle = -30;
        Tween.Value(() => angle, to => fireBar.Transform.LocalEulerAngles = new Vector3(0, 0, angle = to), 30, seconds, fireBar.Transform)
            .SetEase(Ease.Linear)
            .Loops(-1, LoopKind.ThereAndBack);
    }

    /// <summary>It shakes, smokes, and throws the ring of fire that the notes run through.</summary>
    void ShowMounAnimation()
    {
        // New material may arrive while an intro still runs, whose ending must not open the new
        // round early.
        foreach (SceneObject part in IntroParts) Tween.Kill(part.Transform);
        Tween.Kill(flames.Get<Image>());
        DropWaits(EndIntro);
        RockFireBar(1);
        cycles.Active = false;
        cloud.Transform.LocalScale = flames.Transform.LocalScale = fire.Transform.LocalScale = Vector3.zero;
        flames.Get<Image>().Color = Color.white;
        // Cloud and fire start at the place of the flames; without this a second intro would start
        // from where the first one left them.
        cloud.Rect.AnchoredPosition = fire.Rect.AnchoredPosition = flames.Rect.AnchoredPosition;
        fire.Active = true;
        // The shaking takes 2 seconds and the way from Erupt to Land 2 more, before the sound of
        // the eruption.
        Tween.ShakePosition(bg.Transform, 2, new Vector3(10, 10, 0), 30).OnEnd(Erupt);
    }

    void Erupt()
    {
        Tween.MoveAnchoredY(cloud.Rect, 250, 2);
        Tween.Scale(cloud.Transform, 1, 2);
        Tween.Scale(flames.Transform, 1, 2);
        Tween.Fade(flames.Get<Image>(), 0, 2).SetEase(Ease.InQuad);
        Tween.Scale(fire.Transform, 0.6f, 1);
        // Rise and flight take 1 second each, so the fire reaches the ring just as cloud and
        // flames finish their 2 seconds.
        Tween.MoveAnchoredY(fire.Rect, fire.Rect.AnchoredPosition.y + 50, 1).Snap().OnEnd(() =>
        {
            Tween.Scale(fire.Transform, 1.2f, 1);
            Tween.Move(fire.Transform, cycle.Transform.Position, 1).SetEase(Ease.InOutSine).OnEnd(Land);
        });
    }

    void Land()
    {
        fire.Active = false;
        cycles.Active = true;
        // When paused, the intro closes without the sound and without the wait for it.
        if (IsPaused)
        {
            EndIntro();
            return;
        }
        strokeSource.PlayOnce(vulcanianEruption);
        // EndIntro is handed over as a named method, so that DropWaits(EndIntro) can cancel this
        // wait.
        After(vulcanianEruption.Length, EndIntro);
    }

    void EndIntro()
    {
        // The flag has to be set before BeginIfReady, as IsReady reads it.
        isShowedVolcanoAnimation = true;
        BeginIfReady();
    }
}
