using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// A volcano throws a ring of fire, and written notes run through it. The child taps
/// each one anywhere on the screen and keeps still for the rests.
/// </summary>
public sealed class RhythmGame : TimedGame
{
    const int PointsOfNote = 10, GoodsForS = 7, LevelS = 4, LastRound = 3;
    /// <summary>Half the window of a note, in layout units.</summary>
    const float GoodWidth = 80, NoteWidth = 120;
    /// <summary>From the middle of a note's head to that of the beam above it.</summary>
    static readonly Vector2 beamPlace = new(24, 104);
    static readonly string[] grades = ["D", "C", "B", "A", "S", "SS", "SSS"];
    static readonly Color good = new Color32(61, 201, 138), miss = new Color32(255, 107, 107);

    [TemplateField] SceneObject beatNotePrefab, beatOriPos;
    [TemplateField] SceneObject bg, cloud;
    [TemplateField] SceneObject flames, fire, fireBar;
    [TemplateField] SceneObject point, cycles, cycle;
    [TemplateField] StrokePad touchArea;
    /// <summary>By <see cref="NotePicture"/>.</summary>
    [TemplateField] Sprite[] noteSprites = [], crySprites = [];
    [TemplateField] Text scoreText, comboText, currentTimeText, titleText, totleTimeText;
    [TemplateField] Slider scoreSlider;
    [TemplateField] RoundResult resultPanelObj;
    [TemplateField] AudioClip vulcanianEruption, hitSound, emptySound;

    enum Judgement { Open, Good, Miss }

    NoteStream stream;
    BeatRender[] noteDataList = [];
    NotePicture[] types = [];
    Judgement[] judged = [];
    int rightPointIndex, comboCount, resultGoodCount, resultMissCount, scoreLevel, playerScoreLevel, playRound, gameStatus;
    bool canPass, isShowedVolcanoAnimation;

    protected override bool IsReady => isShowedVolcanoAnimation;

    protected override void OnCreated()
    {
        stream = new NoteStream(beatOriPos, beatNotePrefab, "BeatNote", Vector2.right) { Placed = Place };
        touchArea.Down = _ => JudgeKeys();
    }

    // A round

    protected override void _InitData(JsonNode node)
    {
        JsonNode settings = SettingsOf(node);
        int level = Array.IndexOf(grades, settings.Text("passScore", "A"));
        if (level >= 0) scoreLevel = level;
        canPass = settings.Text("canPass", "0") == "1";
        isShowedVolcanoAnimation = false;
        LoadRound(settings, NoteWidth);
        ShowMounAnimation();
    }

    protected override void ResetRound()
    {
        base.ResetRound();
        noteDataList = Beats;
        types = NotePictures.Of(noteDataList);
        judged = new Judgement[noteDataList.Length];
        (rightPointIndex, comboCount, resultGoodCount, resultMissCount, playerScoreLevel, gameStatus) = (0, 0, 0, 0, 0, 1);
        scoreSlider.Max = Math.Max(1, PointsOfNote * noteDataList.Length);
        titleText.Value = scoreData.title;
        totleTimeText.Value = Clock(MathF.Round(totalTime));
        currentTimeText.Value = Clock(0);
        point.Active = false;
        resultPanelObj.Object.Active = false;
        ShowScore();
        stream.Begin([.. noteDataList.Select(beat => beat.beatOffsetTime)], moveSpeed);
    }

    bool IsRest(int note) => types[note].IsRest();

    void Place(int index, SceneObject note)
    {
        note.Get<Image>().Sprite = noteSprites[(int)types[index]];
        SceneObject beam = note.getChildByName("Beam");
        beam.Active = types[index] is NotePicture.Eight_Mult_L or NotePicture.Eight_Mult_M;
        if (!beam.Active) return;
        beam.Rect.SizeDelta = new Vector2(
            (noteDataList[index + 1].beatOffsetTime - noteDataList[index].beatOffsetTime) * moveSpeed + beam.Rect.Size.y / 3,
            beam.Rect.Size.y);
        beam.Rect.AnchoredPosition = beamPlace;
    }

    // Playing

    float Window => GoodWidth / moveSpeed;

    protected override void PlayFrame()
    {
        stream.Move(timer);
        currentTimeText.Value = Clock(timer);
        fireBar.Transform.LocalEulerAngles = new Vector3(0, 0, 24 * MathF.Sin(MathF.PI * MathF.Max(0, Beat)));
        for (; rightPointIndex < noteDataList.Length && timer > noteDataList[rightPointIndex].beatOffsetTime + Window; rightPointIndex++)
        {
            if (judged[rightPointIndex] != Judgement.Open) continue;
            // Who keeps still for a rest has played it.
            if (IsRest(rightPointIndex)) CountGood(rightPointIndex);
            else CountMiss(rightPointIndex);
        }
    }

    /// <summary>The written note whose time is next or has just been; for those who play by the clock.</summary>
    public float? Pending
    {
        get
        {
            int next = NearestOpen();
            return next < 0 ? null : noteDataList[next].beatOffsetTime;
        }
    }

    int NearestOpen()
    {
        int nearest = -1;
        for (int i = rightPointIndex; i < noteDataList.Length; i++)
        {
            if (IsRest(i) || judged[i] != Judgement.Open) continue;
            if (nearest >= 0 && MathF.Abs(noteDataList[i].beatOffsetTime - timer) >= MathF.Abs(noteDataList[nearest].beatOffsetTime - timer)) break;
            nearest = i;
        }
        return nearest;
    }

    void JudgeKeys()
    {
        if (!isGameing) return;
        Tween.Complete(cycle.Transform);
        Tween.PunchScale(cycle.Transform, new Vector3(0.16f, 0.16f, 0), 0.2f, 5);
        int note = NearestOpen();
        if (note < 0 || stream[note] == null || MathF.Abs(noteDataList[note].beatOffsetTime - timer) >= Window)
        {
            strokeSource.PlayOnce(emptySound);
            return;
        }
        strokeSource.PlayOnce(hitSound);
        CountGood(note);
        Burst(stream.Take(note), cycles.Transform);
    }

    void CountGood(int note)
    {
        judged[note] = Judgement.Good;
        resultGoodCount++;
        if (!IsRest(note)) comboCount++;
        if (resultGoodCount >= GoodsForS) playerScoreLevel = LevelS;
        ShowLight(good);
        ShowScore();
    }

    void CountMiss(int note)
    {
        judged[note] = Judgement.Miss;
        resultMissCount++;
        comboCount = 0;
        if (stream[note] != null) stream[note].Get<Image>().Sprite = crySprites[(int)types[note]];
        ShowLight(miss);
        ShowScore();
    }

    void ShowLight(Color color)
    {
        point.Get<Image>().Color = color;
        Flash(point);
    }

    void ShowScore()
    {
        scoreSlider.Value = resultGoodCount * PointsOfNote;
        scoreText.Value = (resultGoodCount * PointsOfNote).ToString(CultureInfo.InvariantCulture);
        comboText.Value = comboCount > 1 ? "x" + comboCount.ToString(CultureInfo.InvariantCulture) : "";
    }

    // The end

    bool IsPassed => playerScoreLevel >= scoreLevel || canPass;

    protected override void ShowEndView()
    {
        music.Stop();
        playRound++;
        if (IsPassed) gameStatus = playRound < LastRound ? 0 : 2;
        if (baseData.inMiniGame)
        {
            if (!IsPassed) gameStatus = 2;
            HandOver(resultGoodCount, 0);
            return;
        }
        if (IsPassed) AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/Game/Common/result.mp3");
        resultPanelObj.Show(IsPassed, $"{resultGoodCount}/{noteDataList.Length}", resultGoodCount * PointsOfNote, canGoOn: true);
    }

    void HandOver(int score, int mode)
    {
        string json = new JsonObject { ["goodCount"] = resultGoodCount, ["missCount"] = resultMissCount, ["replayTimes"] = playRound - 1 }.ToJsonString();
        log("结算jsonData===>" + json);
        resultPanelObj.Object.Active = false;
        _onResultCallback(gameStatus, score, 0, 0, 0, mode, json, "", -1, 0);
    }

    /// <summary>The host takes the result and leaves.</summary>
    public void NextGameClick() => HandOver(0, 6);

    public void ReplayClick()
    {
        ResetRound();
        BranchPlay();
    }

    // The volcano

    /// <summary>It shakes, smokes, and throws the ring of fire that the notes run through.</summary>
    void ShowMounAnimation()
    {
        foreach (SceneObject part in (SceneObject[])[bg, cloud, flames, fire, cycle]) Tween.Kill(part.Transform);
        cycles.Active = false;
        cloud.Transform.LocalScale = flames.Transform.LocalScale = fire.Transform.LocalScale = Vector3.zero;
        fire.Rect.AnchoredPosition = flames.Rect.AnchoredPosition;
        fire.Active = true;
        Tween.ShakePosition(bg.Transform, 1.6f, new Vector3(10, 10, 0), 30).OnEnd(() =>
        {
            Tween.Scale(cloud.Transform, 1, 1.2f).SetEase(Ease.OutBack);
            Tween.Scale(flames.Transform, 1, 0.6f).SetEase(Ease.OutBack);
            Tween.Scale(fire.Transform, 0.6f, 0.7f);
            Tween.MoveAnchoredY(fire.Rect, fire.Rect.AnchoredPosition.y + 60, 0.7f).OnEnd(() =>
            {
                strokeSource.PlayOnce(vulcanianEruption);
                Tween.Scale(fire.Transform, 1.2f, 0.8f);
                Tween.Move(fire.Transform, cycles.Transform.Position, 0.8f).SetEase(Ease.InOutSine).OnEnd(Land);
            });
        });
    }

    void Land()
    {
        fire.Active = false;
        cycles.Active = true;
        cycle.Transform.LocalScale = new Vector3(0.4f, 0.4f, 1);
        Tween.Scale(cycle.Transform, 1, 0.3f).SetEase(Ease.OutBack);
        isShowedVolcanoAnimation = true;
        BeginIfReady();
    }
}
