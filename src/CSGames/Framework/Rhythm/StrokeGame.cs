using System.Globalization;

namespace CSGames;

public enum StrokeJudgement { Miss = 0, Good = 1, Great = 2, Perfect = 3 }

/// <summary>
/// Notes run along a strip into a ring. Each asks for one stroke or for several at once, and counts the more the nearer they come to its
/// time. Two games are played this way; they differ in their strokes, in who answers them, and in what they report.
/// </summary>
public abstract class StrokeGame : TimedGame
{
    /// <summary>Layout units on both sides of a note.</summary>
    const float PerfectWay = 20, GreatWay = 50;
    const int MostPoints = 3, LongRun = 5;
    const float PassedAlpha = 0.5f;

    // Set by the template
    [TemplateField] SceneObject beatNotePrefab, beatOriPos, cycles, cycleBG, beatStateObj, perfectEffect;
    [TemplateField] Image beatStateImage, scoreImage;
    [TemplateField] Text beatStateText, perfectComboText, comboText, scoreText, levelText, currentTimeText, titleText, totleTimeText;
    [TemplateField] protected Slider scoreSlider;
    /// <summary>From Miss to Perfect.</summary>
    [TemplateField] Sprite[] judgementSprites = [];
    [TemplateField] string[] judgementWords = [];
    [TemplateField] Color[] gradeColors = [];
    [TemplateField] protected RoundResult resultPanelObj;

    NoteStream stream;
    protected readonly int[] counts = new int[MostPoints + 1];
    protected int noteCount, maxComboCount, score, playRound, mode, playerScoreLevel, scoreLevel;
    protected bool isReplay;
    (float Time, string[] Strokes)[] notes = [];
    StrokeJudge judge;
    int comboCount, perfectComboCount;
    /// <summary>The note that passed last without a hit, until the next one is hit; -1 for none. The first press that comes too late for it
    /// is told so.</summary>
    int lastMissed;
    bool hasJustMissed;

    // What differs

    /// <summary>The notes of the score: their times and the strokes that each asks for.</summary>
    protected abstract (float Time, string[] Strokes)[] ReadNotes();
    protected abstract void SetPoolObjPosition(SceneObject note, string[] strokes);
    /// <summary>A note was hit.</summary>
    protected virtual void ClickRight(string stroke) { }
    protected abstract void PlayWrongSound();
    protected virtual string RunTime(float seconds) => Clock(seconds);
    /// <summary>Five perfect strokes in a row.</summary>
    protected virtual void Celebrate() => Flash(perfectEffect, 1);

    // A round

    protected override void OnCreated() => stream = new NoteStream(beatOriPos, beatNotePrefab, "BeatNote", Vector2.right)
    {
        Placed = (index, note) => SetPoolObjPosition(note, notes[index].Strokes),
        Behind = 380,
    };

    protected override void _InitData(JsonNode node) => Take(GameMaterial.EntryOf(node));

    public void SetData(string material) => Take(GameMaterial.Read(material).Entry);

    void Take(JsonNode settings)
    {
        scoreLevel = GameGrades.LevelOf(settings.Text("passScore"), scoreLevel);
        isReplay = settings.Text("canPass") == "1";
        LoadRound(settings);
        log("总音符数" + noteCount);
        BranchPause();
    }

    protected override void ResetRound()
    {
        base.ResetRound();
        notes = ReadNotes();
        noteCount = notes.Length;
        float[] times = [.. notes.Select(note => note.Time)];
        judge = new(times, StrokeWindow.Around(GoodTime));
        Array.Clear(counts);
        (comboCount, perfectComboCount, maxComboCount, score, playerScoreLevel) = (0, 0, 0, 0, 0);
        (lastMissed, hasJustMissed) = (-1, false);
        resultPanelObj.Hide();
        scoreSlider.Max = Math.Max(1, MostPoints * noteCount);
        scoreSlider.Value = 0;
        scoreText.Value = "0";
        titleText.Value = scoreData.title;
        totleTimeText.Value = Clock(MathF.Round(totalTime));
        comboText.Value = perfectComboText.Value = levelText.Value = "";
        scoreImage.Color = gradeColors[0];
        beatStateObj.Active = cycleBG.Active = perfectEffect.Active = false;
        currentTimeText.Value = RunTime(0);
        stream.Begin(times, moveSpeed);
    }

    protected override void PlayFrame()
    {
        stream.Move(timer);
        currentTimeText.Value = RunTime(timer);
        PassMissed(JudgedUntil);
    }

    /// <summary>All strokes up to this moment have been judged.</summary>
    protected virtual float JudgedUntil => timer;

    void PassMissed(float time)
    {
        while (judge.TryMiss(time, out int missed))
        {
            if (stream[missed] is SceneObject late) late.GetOrAdd<CanvasGroup>().Alpha = PassedAlpha;
            SetBeatNoteSprite(StrokeJudgement.Miss);
            (lastMissed, hasJustMissed) = (missed, true);
        }
    }

    /// <summary>The next note that is open, for those who play by the clock.</summary>
    public (float Time, string[] Strokes)? Pending => !isGameEnd && judge.NextOpen is >= 0 and var next ? notes[next] : null;

    // Strokes

    /// <summary>What a stroke is compared with: the note that is meant, or the one that was just missed, or the next one.
    /// Null while it is not on the screen.</summary>
    protected string[] WantedAt(float time)
    {
        int note = judge.Meant(time) is >= 0 and var meant ? meant : lastMissed >= 0 ? lastMissed : judge.NextOpen;
        return note >= 0 && (AnswersUnseen || stream[note] != null) ? notes[note].Strokes : null;
    }

    /// <summary>A wrong stroke sounds wrong even before the next note comes into view.</summary>
    protected virtual bool AnswersUnseen => false;

    /// <param name="strokes">All that were made at that moment. One wrong stroke spoils the others.</param>
    protected void Strike(IReadOnlyList<string> strokes, float time)
    {
        if (!isGameing || WantedAt(time) is not { } wanted) return;
        if (!strokes.All(wanted.Contains))
        {
            logError("--播放错误音频，不做其他处理----" + time.ToString(CultureInfo.InvariantCulture));
            PlayWrongSound();
        }
        else if (judge.TryStrike(time, out int note, out float late)) Hit(note, MathF.Abs(late), strokes[0]);
        else if (hasJustMissed)
        {
            hasJustMissed = false;
            ShowJudgement(StrokeJudgement.Miss);
        }
    }

    void Hit(int note, float away, string stroke)
    {
        comboCount++;
        maxComboCount = Math.Max(maxComboCount, comboCount);
        (lastMissed, hasJustMissed) = (-1, false);
        if (stream[note] != null) Burst(stream.Take(note), cycles.Transform);
        Flash(cycleBG);
        ClickRight(stroke);
        SetBeatNoteSprite(
            away < SecondsFor(PerfectWay) ? StrokeJudgement.Perfect :
            away < SecondsFor(GreatWay) ? StrokeJudgement.Great : StrokeJudgement.Good);
    }

    void SetBeatNoteSprite(StrokeJudgement judgement)
    {
        counts[(int)judgement]++;
        perfectComboCount = judgement == StrokeJudgement.Perfect ? perfectComboCount + 1 : 0;
        if (judgement == StrokeJudgement.Miss) comboCount = 0;
        comboText.Value = Times(comboCount);
        perfectComboText.Value = perfectComboCount > 1 ? Times(perfectComboCount) : "";
        if (judgement == StrokeJudgement.Miss) return;

        score += (int)judgement;
        scoreText.Value = score.ToString(CultureInfo.InvariantCulture);
        scoreSlider.Value = score;
        int grade = GameGrades.Reached(score / scoreSlider.Max);
        if (grade >= 0)
        {
            playerScoreLevel = grade;
            levelText.Value = GetGameLevelStr(grade);
            scoreImage.Color = gradeColors[Math.Min(grade, gradeColors.Length - 1)];
        }
        ShowJudgement(judgement);
        if (perfectComboCount > 0 && perfectComboCount % LongRun == 0) Celebrate();
    }

    void ShowJudgement(StrokeJudgement judgement)
    {
        beatStateImage.Sprite = judgementSprites[(int)judgement];
        beatStateText.Value = judgementWords[(int)judgement];
        Tween.Kill(beatStateObj.Transform);
        beatStateObj.Active = true;
        beatStateObj.Rect.AnchoredPosition = new Vector2(50, 0);
        beatStateObj.Transform.LocalScale = Vector3.zero;
        Tween.MoveAnchoredY(beatStateObj.Rect, 100, 0.5f);
        Tween.Scale(beatStateObj.Transform, 1, 0.5f).SetEase(Ease.OutCirc).OnEnd(() => beatStateObj.Active = false);
    }

    public static string GetGameLevelStr(int level) => GameGrades.NameOf(level);

    // The end

    protected void EndRound()
    {
        music.Stop();
        PassMissed(float.MaxValue);
        stream.End();
        resultPanelObj.Fill(scoreData.title, score, GetGameLevelStr(playerScoreLevel));
        resultPanelObj.FillCombo(maxComboCount);
        foreach (StrokeJudgement judgement in Enum.GetValues<StrokeJudgement>())
            resultPanelObj.FillRow(judgement, counts[(int)judgement], noteCount, Share(judgement));
    }

    /// <summary>Of all notes, halves to the even neighbour.</summary>
    protected string Share(StrokeJudgement judgement) =>
        (noteCount == 0 ? 0 : (int)MathF.Round((float)counts[(int)judgement] / noteCount * 100))
            .ToString(CultureInfo.InvariantCulture) + "%";

    protected int MissRate => int.Parse(Share(StrokeJudgement.Miss)[..^1], CultureInfo.InvariantCulture);

    protected void HandOver(string json, int status, int points) => _onResultCallback(status, points, 0, 0, 0, mode, json, "", -1, 0);
}
