using System.Globalization;

namespace CSGames;

/// <summary>Drum strokes come along on paper lanterns. A few of them ask for two drums at once.</summary>
public sealed class TaikoExpert : StrokeGame
{
    const string Bass = "Bass", Tone = "Tone", Slap = "Slap";
    /// <summary>Seconds in which a second drum still joins the first.</summary>
    const float GatherTime = 0.05f;
    static readonly int[] bassPitches = [35, 41], tonePitches = [43, 45], slapPitches = [38, 47];

    public sealed class ResultCall
    {
        public int goodCount, missCount, comboCount, greatCount, replayTimes, perfectCount;
        public string percentage, goodPercentage, missPercentage, greatPercentage, perfectPercentage;
    }

    [TemplateField] SceneObject parts;
    [TemplateField] Sprite spriteBass, spriteTone, spriteSlap, spriteBassTone, spriteBassSlap, spriteToneSlap;
    [TemplateField] AudioClip audioClipBass, audioClipTone, audioClipSlap;
    /// <summary>The drums that are down, and those of them that were struck since the last judgement.</summary>
    readonly List<string> held = [], struck = [];
    float struckAt;
    int gameStatus = 1;

    public static TaikoExpert Create() => CreateHidden<TaikoExpert>(42);
    protected override string MusicFailure => "playLocalAudio failed ===> ";
    public void SetInLiveMode(int mode) => setInLiveMode(mode);

    protected override void ResetRound()
    {
        base.ResetRound();
        struck.Clear();
        gameStatus = 1;
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        foreach (SceneObject part in parts.GetChilds())
        {
            StrokePad pad = part.Get<StrokePad>();
            (pad.Down, pad.Up) = (OnDown, OnUp);
        }
    }

    // The parts are named after their strokes, "BassPart".
    static string StrokeOf(StrokePad part) => part.Name[..^4];

    public void OnDown(StrokePad part)
    {
        string stroke = StrokeOf(part);
        held.Add(stroke);
        if (!isGameing) return;
        Pulse();
        Sound(stroke);
        struck.Add(stroke);
        if (struck.Count > 1) return;
        struckAt = timer;
        After(GatherTime, JudgeStrokes);
    }

    public void OnUp(StrokePad part)
    {
        JudgeStrokes();
        held.Remove(StrokeOf(part));
    }

    protected override float JudgedUntil => struck.Count > 0 ? struckAt : timer;

    /// <summary>What was struck together counts from its first drum on. For two drums the first may still be down from before.</summary>
    void JudgeStrokes()
    {
        DropWaits(JudgeStrokes);
        if (struck.Count == 0) return;
        string[] strokes = [.. struck];
        struck.Clear();
        if (WantedAt(struckAt) is { Length: > 1 }) strokes = [.. held];
        if (strokes.Length >= (WantedAt(struckAt)?.Length ?? 1)) Strike(strokes, struckAt);
    }

    void Sound(string stroke) => strokeSource.PlayOnce(stroke switch { Bass => audioClipBass, Tone => audioClipTone, _ => audioClipSlap });

    void Pulse()
    {
        Tween.Complete(parts.Transform);
        Tween.Scale(parts.Transform, 1.05f, 0.1f).Loops(2, LoopKind.ThereAndBack);
    }

    protected override void PlayWrongSound() => AudioManager.Instance.PlaySoundEffect(SoundEffect.Wrong);

    protected override void Celebrate()
    {
        log("连续五次perfect有特效动画");
        base.Celebrate();
    }

    protected override (float, string[])[] ReadNotes() =>
        [.. Strokes.Select(stroke => (stroke.Time, GetBeatSprite(stroke.Pitches)))];

    static string[] GetBeatSprite(int[] pitches)
    {
        if (pitches.Length < 2)
            return [bassPitches.Contains(pitches.FirstOrDefault()) ? Bass : tonePitches.Contains(pitches.FirstOrDefault()) ? Tone : Slap];
        bool IsBassWith(int[] others) => bassPitches.Any(bass => others.Any(other => CompareArr(pitches, [bass, other])));
        return IsBassWith(tonePitches) ? [Bass, Tone] : IsBassWith(slapPitches) ? [Bass, Slap] : [Tone, Slap];
    }

    /// <summary>The same values in any order. Two that repeat one value of the other array count as well.</summary>
    public static bool CompareArr<T>(T[] some, T[] others) =>
        some.Length == others.Length && some.Sum(one => others.Count(other => Equals(one, other))) == some.Length;

    protected override void SetPoolObjPosition(SceneObject note, string[] strokes)
    {
        note.Get<Image>().Sprite = string.Concat(strokes) switch
        {
            Bass => spriteBass,
            Tone => spriteTone,
            Slap => spriteSlap,
            Bass + Tone => spriteBassTone,
            Bass + Slap => spriteBassSlap,
            _ => spriteToneSlap,
        };
        Text word = note.GetInChildren<Text>();
        word.Value = string.Concat(strokes.Select(stroke => stroke switch { Bass => "咚", Tone => "嗒", _ => "啪" }));
        word.Size = strokes.Length > 1 ? 34 : 46;
    }

    // The end. The host shows the result; the game's own panel is only filled.

    protected override void ShowGameEnd()
    {
        EndRound();
        if (!baseData.inMiniGame)
        {
            base.ShowGameEnd();
            return;
        }
        if (playerScoreLevel >= scoreLevel || isReplay) resultPanelObj.SetPassed(true, canGoOn: true);
        gameStatus = 0;
        HandOver();
    }

    protected override void ShowEndView()
    {
        playRound++;
        resultPanelObj.SetPassed(true, canGoOn: inLiveMode == 0);
        gameStatus = 0;
        HandOver();
        log("--过关---");
    }

    public void ReplayClick()
    {
        log("--上传数据，但是不结束游戏---");
        mode = ResultMode.StaysOpen;
        HandOver();
    }

    public void NextGameClick()
    {
        log("--上传数据-设置mode-");
        resultPanelObj.Hide();
        mode = ResultMode.Usual;
        HandOver();
    }

    // The status after a new round has begun tells the host that the game is not over.
    void HandOver() => HandOver(UploadData(), gameStatus, 0);

    /// <summary>The result as the host gets it. When the game stays open the next round begins at once.</summary>
    public string UploadData()
    {
        string result = BirdRecords.ToJson(Result());
        logError("结算jsonData===>" + result);
        if (mode == ResultMode.StaysOpen)
        {
            ResetRound();
            StartPlayGame();
        }
        return result;
    }

    ResultCall Result() => new()
    {
        goodCount = counts[1],
        missCount = counts[0],
        comboCount = maxComboCount,
        greatCount = counts[2],
        replayTimes = playRound - 1,
        perfectCount = counts[3],
        percentage = (100 - MissRate).ToString(CultureInfo.InvariantCulture),
        goodPercentage = Share(StrokeJudgement.Good),
        missPercentage = Share(StrokeJudgement.Miss),
        greatPercentage = Share(StrokeJudgement.Great),
        perfectPercentage = Share(StrokeJudgement.Perfect),
    };
}
