using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>
/// Each singer knows one note, each pillar belongs to one, in the order of the material. First all sing in turn; then the child carries every
/// singer to its pillar and submits.
/// </summary>
public abstract class PutPitchGame : LittleGameBase
{
    const int MostNotes = 7, Attempts = 3, PointsForPillar = 2;
    const float RowWidth = 1162, WidestSpacing = 230, LowestPillar = 70, HighestPillar = 290, HighestStep = 100;
    const float BeforeIntro = 1.5f, BeforeNext = 1, BeforeDemonstration = 1, DemonstrationStep = 1.3f;

    // Set by the template
    public SceneObject pillars, face, arrow, TempParent, videoplay, PillarPrefab, FacePrefab;
    public Text score;
    /// <summary>For each singer: silent, singing, right, wrong.</summary>
    public Sprite[] silent = [], singing = [], right = [], wrong = [];
    public AudioClip successClip, failClip;

    /// <summary>By question, in mini-game mode: 1 passed, 0 failed.</summary>
    [NotCopied] public Dictionary<int, int> passResultList { get; } = [];
    protected readonly List<PutPitchSuitScance> TargePrillars = [];
    protected readonly List<PutPitchPlayerCtrl> Targeface = [];
    protected int AllScore, level, NumOfGame, ThreeChanceNum, currentCustom;
    /// <summary>The address of each note's sound, by question.</summary>
    string[][] questions = [];
    string guideVideo = "";
    float timer, readyFor;
    bool isPushs = true, isBusy, isGameOver;

    protected int Customs => questions.Length;
    protected bool isLesson => !baseData.inMiniGame;
    protected static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    /// <summary>Nobody sings for the child or is led about.</summary>
    public bool IsOpen => !isPushs && !isBusy;

    // What differs between the versions

    protected abstract JsonNode QuestionsOf(JsonNode material);
    protected virtual JsonNode NotesOf(JsonNode question) => question.At("material_data");
    protected abstract string GuideVideoOf(JsonNode material);
    /// <summary>The part of the pillars that must be right to go on.</summary>
    protected abstract float PassRate { get; }
    protected virtual bool EndsAtFirstMistake => false;
    protected virtual float ArrowDelay => 0;
    protected virtual void Celebrate(bool isOn) { }
    protected virtual void TellAttemptsLeft(int left) { }
    protected abstract void ReportToInstitution(int status, int passed, string json);

    // The material

    protected override void OnCreated()
    {
        arrow.Active = false;
        face.removeAllChildren();
        pillars.removeAllChildren();
    }

    protected override void _InitData(JsonNode node)
    {
        StopAllRoutines();
        CancelCalls();
        passResultList.Clear();
        (AllScore, level, NumOfGame, ThreeChanceNum, currentCustom, timer) = (0, 0, 0, 0, 0, 0);
        (isPushs, isBusy, isGameOver) = (true, true, false);
        JsonNode all = QuestionsOf(node);
        if (all == null) log("数据问题");
        questions = [.. all.Items().Select(question => NotesOf(question).Items().Select(note => note.Text("data")).Take(MostNotes).ToArray())];
        guideVideo = GuideVideoOf(node);
        videoplay.Active = guideVideo != "";
        if (Customs > 0) Agains();
    }

    /// <summary>Begins the current question with everybody at home.</summary>
    public void Agains() => StartRoutine(PlayQuestion());

    IEnumerator PlayQuestion()
    {
        isBusy = true;
        string[] notes = questions[currentCustom];
        var clips = new AudioClip[notes.Length];
        int awaited = notes.Length;
        for (int i = 0; i < notes.Length; i++)
        {
            int note = i;
            string path = LessonUtil.URLtoLessonPath(notes[i], false);
            SoundClips.Load(path, (clip, error) =>
            {
                awaited--;
                clips[note] = clip;
                if (clip == null) logError("本地音频加载错误......." + path + "..." + error);
            });
        }
        yield return Wait.Until(() => awaited == 0);
        if (Array.Exists(clips, clip => clip == null)) yield break;

        Build(clips);
        yield return Wait.Until(() => !isPushs);
        yield return Wait.Seconds(isLesson ? BeforeIntro : 0.3f);
        foreach (PutPitchPlayerCtrl singer in Targeface)
        {
            yield return Wait.Until(() => !isPushs);
            singer.SingSong();
            yield return Wait.Seconds(singer.Length);
        }
        isBusy = false;
    }

    void Build(AudioClip[] clips)
    {
        face.removeAllChildren();
        pillars.removeAllChildren();
        TempParent.removeAllChildren();
        TargePrillars.Clear();
        Targeface.Clear();
        Celebrate(false);
        ShowScore(0);

        int count = clips.Length;
        float spacing = Math.Min(WidestSpacing, RowWidth / Math.Max(1, count));
        float step = Math.Min(HighestStep, (HighestPillar - LowestPillar) / Math.Max(1, count - 1));
        int[] weights = Shuffled(count), looks = Shuffled(silent.Length);
        for (int i = 0; i < count; i++)
        {
            float x = (i - (count - 1) / 2f) * spacing;
            PutPitchSuitScance pillar = Copy(PillarPrefab, pillars.Transform).Get<PutPitchSuitScance>();
            pillar.Stand(i, x, LowestPillar + i * step);
            TargePrillars.Add(pillar);

            SceneObject home = Copy(FacePrefab, face.Transform);
            home.Name = "Home" + i;
            home.Rect.AnchoredPosition = new(x, 0);
            PutPitchPlayerCtrl singer = home.GetInChildren<PutPitchPlayerCtrl>();
            int look = looks[i % looks.Length];
            singer.Begin(this, weights[i], clips[weights[i]], [silent[look], singing[look], right[look], wrong[look]]);
            Targeface.Add(singer);
        }
    }

    static int[] Shuffled(int count)
    {
        int[] order = [.. Enumerable.Range(0, count)];
        for (int i = count - 1; i > 0; i--)
        {
            int other = RandomSource.Range(0, i + 1);
            (order[i], order[other]) = (order[other], order[i]);
        }
        return order;
    }

    void ShowScore(int points) => score.Value = points.ToString(CultureInfo.InvariantCulture);

    // Playing

    protected override void _BranchPlay() => isPushs = false;
    protected override void _BranchPause() => isPushs = true;

    protected override void OnFrame()
    {
        timer += Time.Delta;
        bool isReady = IsOpen && Targeface.Count > 0 && Targeface.TrueForAll(singer => singer.IsOnPillar && !singer.IsSinging);
        readyFor = isReady ? readyFor + Time.Delta : 0;
        bool isShown = isReady && readyFor > ArrowDelay;
        if (arrow.Active == isShown) return;
        arrow.Active = isShown;
        if (!isShown) return;
        arrow.Transform.LocalScale = Vector3.zero;
        Tween.Scale(arrow.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    /// <summary>The pillar at that place of the world, if any.</summary>
    public PutPitchSuitScance PillarAt(Vector3 place) => TargePrillars.Find(pillar => pillar.Reaches(place));

    public void Highlight(PutPitchSuitScance pillar)
    {
        foreach (PutPitchSuitScance other in TargePrillars)
            if (other == pillar) other.PlayAni(); else other.EndPlayAni();
    }

    public void Silence()
    {
        foreach (PutPitchPlayerCtrl singer in Targeface) singer.Silence();
    }

    public void VideoRePlay() => PlayGuideVideo(guideVideo);

    // Judging

    public void Getarrow()
    {
        if (!IsOpen) return;
        isBusy = true;
        arrow.Active = false;
        int count = TargePrillars.Count, isRight = TargePrillars.Count(pillar => pillar.Judge());
        Advance(isRight / (float)count);
        if (isRight == count) Succeed(); else Fail();
    }

    void Advance(float rate)
    {
        if (isLesson)
        {
            if (rate < PassRate && !EndsAtFirstMistake)
            {
                if (++NumOfGame < Attempts) return;
                ThreeChanceNum++;
            }
            NumOfGame = 0;
        }
        else passResultList[currentCustom] = rate > PassRate ? 1 : 0;
        isGameOver = currentCustom == Customs - 1;
        if (!isGameOver) currentCustom++;
    }

    void Succeed()
    {
        if (!EndsAtFirstMistake) Get<AudioSource>().PlayOnce(successClip);
        Celebrate(true);
        int points = PointsForPillar * TargePrillars.Count;
        AllScore += points;
        ShowScore(points);
        foreach (PutPitchPlayerCtrl singer in Targeface) singer.Hop();
        CallLater(isGameOver ? ReportAll : IsInstitution ? Agains : ReportQuestion, BeforeNext);
    }

    void ReportQuestion() => EndQuestion(level, () =>
    {
        level = 0;
        Agains();
    });

    void ReportAll() => GameIsOver(new JsonObject
    {
        ["resultArr"] = new JsonArray([.. passResultList.OrderBy(result => result.Key).Select(result => (JsonNode)result.Value)]),
        ["time_consumed"] = new JsonArray((int)timer),
    }.ToJsonString());

    void GameIsOver(string json)
    {
        int passed = isLesson ? Customs - ThreeChanceNum : passResultList.Values.Count(result => result == 1);
        if (IsInstitution) ReportToInstitution(isLesson && ThreeChanceNum > 0 ? 2 : 0, passed, json);
        else EndQuestion(level, null, AllScore, json, passed, Customs);
    }

    void Fail()
    {
        level++;
        if (EndsAtFirstMistake)
        {
            if (IsInstitution) ReportToInstitution(1, 1, ""); else EndQuestion(level, null, AllScore, "", 1, 1);
            return;
        }
        Get<AudioSource>().PlayOnce(failClip);
        StartRoutine(EndPlayMusics());
    }

    /// <summary>Whoever stands wrong goes home; then the same question comes again, or the next.</summary>
    IEnumerator EndPlayMusics()
    {
        yield return Wait.Seconds(BeforeDemonstration);
        foreach (PutPitchPlayerCtrl singer in Targeface.Where(singer => !singer.IsRight).OrderBy(singer => singer.weight).ToArray())
        {
            yield return Wait.Until(() => !isPushs);
            singer.GoTo(null);
            yield return Wait.Seconds(DemonstrationStep);
        }
        yield return Wait.Until(() => !isPushs);
        if (isGameOver)
        {
            GameIsOver("");
            yield break;
        }
        if (isLesson && NumOfGame > 0) TellAttemptsLeft(Attempts - NumOfGame);
        Agains();
    }
}

/// <summary>The first version: the material says how much must be right.</summary>
public sealed class PutPitchGameCtrl : PutPitchGame
{
    const float TurnSpeed = 10;

    public SceneObject effect;
    /// <summary>The notes lie one level deeper.</summary>
    public bool isNewUIGame;

    float passPercentage;

    protected override float PassRate => passPercentage;
    protected override float ArrowDelay => 1.1f;
    protected override string GuideVideoOf(JsonNode material) => guide_video_url;
    protected override JsonNode NotesOf(JsonNode question) => isNewUIGame ? question.At("material_data").At(0) : question.At("material_data");

    protected override JsonNode QuestionsOf(JsonNode material)
    {
        if (isLesson) passPercentage = (float)material.Number("passRate") / 100;
        return material.At("game_data");
    }

    protected override void _BranchPlay()
    {
        startCaptureCallBack?.Invoke();
        base._BranchPlay();
    }

    protected override void _BranchPause()
    {
        pasueCaptureCallBack?.Invoke();
        base._BranchPause();
    }

    protected override void Celebrate(bool isOn) => effect.Active = isOn;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (effect.Active) effect.Transform.Rotate(new(0, 0, TurnSpeed * Time.Delta));
    }

    protected override void ReportToInstitution(int status, int passed, string json) =>
        _onResultCallback(status, AllScore, 0, passed, Customs, 0, json, "", -1, 0);
}

/// <summary>The later version: three of five pillars are enough to go on, and a challenge ends at the first mistake.</summary>
public sealed class NewPutPitchGameCtrl : PutPitchGame
{
    public AudioClip oneChanceClip, twoChanceClip;

    protected override float PassRate => 0.6f;
    protected override bool EndsAtFirstMistake => ApplicationData.Instance.isChallenge;
    protected override string GuideVideoOf(JsonNode material) => JsonReading.Parse(jsonDataStr).Text("guide_video");

    protected override JsonNode QuestionsOf(JsonNode material)
    {
        JsonNode whole = JsonReading.Parse(jsonDataStr);
        score.Transform.Parent.Object.Active = !EndsAtFirstMistake;
        return whole.At("game_data") ?? whole.At("game_group").At("game_data");
    }

    protected override void TellAttemptsLeft(int left)
    {
        Get<AudioSource>().PlayOnce(left == 2 ? twoChanceClip : oneChanceClip);
        PanelManager.ShowToast(1, left == 2 ? "还有两次机会" : "还有一次机会", Object);
    }

    protected override void ReportToInstitution(int status, int passed, string json) => GameEnd(new GameResultInfo
    {
        status = status,
        jsonData = json,
        showIntegralTime = showIntegralTime,
        integral = integral,
        isShowDefaultPanel = true,
        isCanNext = EndsAtFirstMistake,
        resultCallType = EGameResultCallType.onResultCallback_new,
    });
}
