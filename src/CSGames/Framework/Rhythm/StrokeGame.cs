using System.Globalization;

namespace CSGames;

public enum StrokeJudgement { Miss = 0, Good = 1, Great = 2, Perfect = 3 }

/// <summary>
/// Notes run along a strip into a ring. Each asks for one stroke or for several at once, and counts the more the nearer they come to its
/// time. Two games are played this way; they differ in their strokes, in who answers them, and in what they report.
/// </summary>
public abstract class StrokeGame : TimedGame
{
    /// <summary>Half widths of the windows, in layout units of the strip.</summary>
    const float PerfectWidth = 20, GreatWidth = 50, GoodWidth = 80;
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
    float[] noteOffsetTimeList = [];
    string[][] noteStrokes = [];
    int rightPointIndex, missOnceInt, comboCount, perfectComboCount;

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
        Placed = (index, note) => SetPoolObjPosition(note, noteStrokes[index]),
        Behind = 380,
        Missed = _ => SetBeatNoteSprite(StrokeJudgement.Miss),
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
        (float Time, string[] Strokes)[] notes = ReadNotes();
        (noteOffsetTimeList, noteStrokes, noteCount) = ([.. notes.Select(n => n.Time)], [.. notes.Select(n => n.Strokes)], notes.Length);
        Array.Clear(counts);
        (rightPointIndex, missOnceInt, comboCount, perfectComboCount, maxComboCount, score, playerScoreLevel) = (0, 1, 0, 0, 0, 0, 0);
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
        stream.Begin(noteOffsetTimeList, moveSpeed);
    }

    protected override void PlayFrame()
    {
        stream.Move(timer);
        currentTimeText.Value = RunTime(timer);
        float good = GoodWidth / moveSpeed;
        while (rightPointIndex < noteCount && timer > noteOffsetTimeList[rightPointIndex] + good)
        {
            if (stream[rightPointIndex] is SceneObject late) late.GetOrAdd<CanvasGroup>().Alpha = PassedAlpha;
            // The last late one still answers a press, with a miss.
            if (rightPointIndex + 1 >= noteCount || timer <= noteOffsetTimeList[rightPointIndex + 1] - good) break;
            rightPointIndex++;
        }
    }

    /// <summary>What the next press is judged against, for those who play by the clock.</summary>
    public (float Time, string[] Strokes)? Pending => rightPointIndex < noteCount ? (noteOffsetTimeList[rightPointIndex], noteStrokes[rightPointIndex]) : null;

    // Strokes

    float Distance(int note) => MathF.Abs(timer - noteOffsetTimeList[note]);

    /// <summary>What the note at the ring asks for; null while none is on the screen.</summary>
    protected virtual string[] Wanted => rightPointIndex < noteCount && stream[rightPointIndex] != null ? noteStrokes[rightPointIndex] : null;

    /// <param name="held">All that is down at this moment. One wrong stroke spoils the others.</param>
    protected void Strike(IReadOnlyList<string> held)
    {
        if (!isGameing || Wanted is not { } wanted) return;
        if (held.All(wanted.Contains))
        {
            Judge(held[0]);
            return;
        }
        logError("--播放错误音频，不做其他处理----" + timer.ToString(CultureInfo.InvariantCulture));
        PlayWrongSound();
    }

    void Judge(string stroke)
    {
        float distance = Distance(rightPointIndex) * moveSpeed;
        StrokeJudgement judgement = distance < PerfectWidth ? StrokeJudgement.Perfect
            : distance < GreatWidth ? StrokeJudgement.Great
            : distance < GoodWidth ? StrokeJudgement.Good
            : StrokeJudgement.Miss;
        if (judgement != StrokeJudgement.Miss)
        {
            comboCount++;
            maxComboCount = Math.Max(maxComboCount, comboCount);
            Burst(stream.Take(rightPointIndex++), cycles.Transform);
            Flash(cycleBG);
            ClickRight(stroke);
            SetBeatNoteSprite(judgement);
        }
        else if (timer > noteOffsetTimeList[rightPointIndex] && missOnceInt != rightPointIndex)
        {
            missOnceInt = rightPointIndex;
            comboCount = perfectComboCount = 0;
            comboText.Value = perfectComboText.Value = "";
            ShowJudgement(judgement);
        }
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
        stream.End();
        resultPanelObj.Fill(scoreData.title, score, GetGameLevelStr(playerScoreLevel));
        resultPanelObj.FillCombo(maxComboCount);
        foreach (StrokeJudgement judgement in Enum.GetValues<StrokeJudgement>())
            resultPanelObj.FillRow(judgement, counts[(int)judgement], noteCount, Share(judgement));
    }

    /// <summary>Of all notes, halves to the even neighbour.</summary>
    protected string Share(StrokeJudgement judgement) =>
        (noteCount == 0 ? 0 : (int)MathF.Round((float)counts[(int)judgement] / noteCount * 100)).ToString(CultureInfo.InvariantCulture) + "%";

    protected int MissRate => int.Parse(Share(StrokeJudgement.Miss)[..^1], CultureInfo.InvariantCulture);

    protected void HandOver(string json, int status, int points) => _onResultCallback(status, points, 0, 0, 0, mode, json, "", -1, 0);
}
