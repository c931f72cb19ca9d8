using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>
/// Each singer knows one note, each pillar belongs to one, in the order of the material.
/// First all sing in turn; then the child carries every singer to its pillar and submits.
/// </summary>
public abstract class PutPitchGame : LittleGameBase
{
    protected const int FewestNotes = 2, MostNotes = 7;
    const int Attempts = 3, PointsForPillar = 2;
    const float LowestPillar = 70, HighestPillar = 290, HighestStep = 100;
    /// <summary>Seven slots in each row. The pillars' row has its own, smaller unit.</summary>
    const float PillarSpacing = 250, PillarUnit = 0.664f, FaceSpacing = 148, MiddleSlot = 3;
    const string TestFolder = "/LittleGameAssetsTools/Audios/PutPitchGame/errorAudipClip/";
    const float BeforeNext = 1, BeforeNextAtInstitution = 2, BeforeDemonstration = 1, DemonstrationStep = 1.3f;

    // Set by the template
    public SceneObject pillars, face, arrow, TempParent, videoplay, PillarPrefab, FacePrefab;
    public Text score;
    /// <summary>For each singer: silent, singing, right and, in the first version, wrong.</summary>
    public Sprite[] silent = [], singing = [], right = [], wrong = [];
    public AudioClip successClip, failClip;
    /// <summary>The notes are read from a folder for trying things out.</summary>
    public bool bTest;

    /// <summary>By question, in mini-game mode: 1 passed, 0 failed.</summary>
    [NotCopied] public Dictionary<int, int> passResultList { get; } = [];
    protected readonly List<PutPitchSuitScance> TargePrillars = [];
    protected readonly List<PutPitchPlayerCtrl> Targeface = [];
    protected int AllScore, level, NumOfGame, ThreeChanceNum, currentCustom;
    /// <summary>Submissions, and how many of them were good enough to go on.</summary>
    int AllGameNum, passGameNum;
    GameDate[] MiniGamedata = [];
    /// <summary>Of each note the first that sounds the same.</summary>
    int[] sounds = [];
    /// <summary>One sound stands in for notes that did not come. Nobody can pass it: only the last pillar is right.</summary>
    bool isStandIn;
    string guideVideo = "";
    float timer, readyFor;
    /// <summary>Seconds before the singers introduce themselves.</summary>
    float TempTime = 1.5f;
    bool isFaceOpen, isGameOver;
    /// <summary>The singers are still heard, one after the other. Who pulls one of them is told to wait, but only once.</summary>
    bool tellsToWait;
    /// <summary>Everybody sits on a pillar.</summary>
    bool isover;

    protected int Customs => MiniGamedata.Length;
    /// <summary>Three attempts for a question; as a mini-game there is one.</summary>
    [NotCopied] protected bool isLesson { get; private set; }
    protected virtual SceneObject FaceTemplate => FacePrefab;
    protected static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    /// <summary>It is the child's turn.</summary>
    public bool IsOpen => !IsPaused && isFaceOpen;

    /// <summary>Whether the singers can be touched: not while they sing for the child or are led about.</summary>
    public void OpenfaceClick() => isFaceOpen = true;
    public void ClosefaceClick() => isFaceOpen = false;

    // What differs between the versions

    protected abstract GameDate DateOf(JsonNode question);
    protected abstract string GuideVideoOf(JsonNode material);
    /// <summary>The part of the pillars that must be right to go on.</summary>
    protected abstract float PassRate { get; }
    protected abstract int FirstSlotOfTwo { get; }
    /// <summary>A note that comes with the game, and need not be read from a file.</summary>
    protected virtual AudioClip PackagedNote(string url) => null;
    protected virtual bool EndsAtFirstMistake => false;
    protected virtual float ArrowDelay => 0;
    protected virtual void Celebrate(bool isOn) { }
    protected virtual void TellAttemptsLeft(int left) { }
    protected virtual void PostGameResultToServer(Action next, int score, int passCut, int allCut, string json) =>
        EndQuestion(level, next, score, json, passCut, allCut);
    protected abstract void postGameResult(int status, int passed, string json);

    // The material

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;

    protected override void OnCreated()
    {
        arrow.Active = false;
        face.removeAllChildren();
        pillars.removeAllChildren();
    }

    protected void LoadMessage(JsonNode material, int label)
    {
        isLesson = true;
        Begin(material, label);
    }

    protected void LoadMiniData(JsonNode material, int label)
    {
        isLesson = false;
        Begin(material, label);
    }

    /// <param name="label">Above 0, the singers begin at once.</param>
    void Begin(JsonNode node, int label)
    {
        if (label > 0) TempTime = 0.001f;
        StopAllRoutines();
        DropWaits();
        passResultList.Clear();
        (AllScore, level, NumOfGame, ThreeChanceNum, currentCustom, timer) = (0, 0, 0, 0, 0, 0);
        (AllGameNum, passGameNum) = (0, 0);
        isGameOver = false;
        ClosefaceClick();
        JsonNode all = new GameMaterial(node).Content.At("game_data");
        if (all == null) log("数据问题");
        // Nobody could place a single note.
        MiniGamedata = [.. all.Items().Select(DateOf).Where(question => question.url.Length >= FewestNotes)];
        log(Customs + "   总局数数");
        guideVideo = GuideVideoOf(node);
        videoplay.Active = guideVideo != "";
        if (Customs == 0) throw new InvalidDataException("There are no notes to place.");
        Agains();
    }

    /// <summary>Begins the current question with everybody at home.</summary>
    public void Agains()
    {
        Celebrate(false);
        Get<AudioSource>().Stop();
        if (Customs > 0) LoadAudioText(URLtoLocalPath(MiniGamedata[currentCustom].url.FirstOrDefault("")));
    }

    /// <summary>Loads the current question; its first note is read from that file.</summary>
    public void LoadAudioText(string path) => StartRoutine(LaodClipText(path));

    public void WaitForSomeTime(float seconds, Action action) => After(seconds, () => action?.Invoke());

    string URLtoLocalPath(string url)
    {
        string path = bTest ? TestFolder + WebStore.FileNameOf(url) : LessonUtil.URLtoLessonPath(url, false);
        log(path + "音频路劲");
        return path;
    }

    IEnumerator LaodClipText(string firstPath)
    {
        ClosefaceClick();
        string[] notes = [.. MiniGamedata[currentCustom].url.Take(MostNotes)];
        var clips = new AudioClip[notes.Length];
        int awaited = 0;
        for (int i = 0; i < notes.Length; i++)
        {
            int note = i;
            clips[note] = PackagedNote(notes[note]);
            if (clips[note] != null) continue;
            awaited++;
            string path = i == 0 ? firstPath : URLtoLocalPath(notes[i]);
            log("音频加载路径......." + path);
            SoundClips.Load(path, (clip, error) =>
            {
                awaited--;
                clips[note] = clip;
                if (clip == null) logError("本地音频加载错误......." + path + "..." + error);
            });
        }
        yield return Wait.Until(() => awaited == 0);
        if (Array.TrueForAll(clips, clip => clip != null)) StartGame(clips);
        else BadMaterial.Tell(Object, "A note cannot be loaded.");
    }

    protected void StartGame(AudioClip[] clips)
    {
        ClosefaceClick();
        AgainText();
        if (clips.Length >= FewestNotes) ActivePillar(clips);
        tellsToWait = true;
        StartRoutine(StartPlayMusics());
    }

    IEnumerator StartPlayMusics()
    {
        yield return Wait.Until(() => !IsPaused);
        yield return Wait.Seconds(TempTime);
        foreach (PutPitchPlayerCtrl singer in Targeface)
        {
            yield return Wait.Until(() => !IsPaused);
            singer.SingSong();
            yield return Wait.Seconds(singer.Length);
        }
        tellsToWait = false;
        OpenfaceClick();
    }

    /// <summary>When a singer is pulled.</summary>
    public void TellToWait()
    {
        if (IsPaused || !tellsToWait) return;
        tellsToWait = false;
        PanelManager.ShowToast(1, "听完再送它们上去哦", Object);
    }

    /// <summary>Clears the board.</summary>
    void AgainText()
    {
        face.removeAllChildren();
        pillars.removeAllChildren();
        TempParent.removeAllChildren();
        TargePrillars.Clear();
        Targeface.Clear();
        isover = false;
        ShowScore(0);
    }

    /// <summary>A pillar and a singer for each note.</summary>
    void ActivePillar(AudioClip[] clips)
    {
        sounds = LookAlikes.Group(clips.Select(clip => clip.Name));
        isStandIn = clips.Distinct().Count() == 1;
        int count = clips.Length;
        int firstSlot = count == 2 ? FirstSlotOfTwo : (MostNotes - count) / 2;
        (float pillarShift, float faceShift) = ShiftsFor(count);
        float step = Math.Min(HighestStep, (HighestPillar - LowestPillar) / (count - 1));
        int[] weights = Shuffled(count), looks = Shuffled(silent.Length);
        for (int i = 0; i < count; i++)
        {
            float slot = firstSlot + i - MiddleSlot;
            PutPitchSuitScance pillar = Copy(PillarPrefab, pillars.Transform).Get<PutPitchSuitScance>();
            pillar.Stand(i, (slot * PillarSpacing + pillarShift) * PillarUnit, LowestPillar + i * step);
            TargePrillars.Add(pillar);

            SceneObject home = Copy(FaceTemplate, face.Transform);
            home.Name = "Home" + i;
            home.Rect.AnchoredPosition = new(slot * FaceSpacing + faceShift, 0);
            PutPitchPlayerCtrl singer = home.GetInChildren<PutPitchPlayerCtrl>();
            int look = looks[i % looks.Length];
            singer.Begin(this, weights[i], clips[weights[i]], [silent[look], singing[look], right[look], .. wrong.Skip(look).Take(1)]);
            Targeface.Add(singer);
        }
    }

    /// <summary>An even number stands about half a slot further right.</summary>
    static (float Pillar, float Face) ShiftsFor(int count)
    {
        bool isUsualScreen = Platform.ScreenWidth / (float)Platform.ScreenHeight is > 1.7f and < 1.8f;
        return count switch
        {
            2 or 4 => isUsualScreen ? (125, 74) : (110, 81.5f),
            6 => isUsualScreen ? (127, 72.5f) : (108, 57),
            _ => (0, 0),
        };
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

    protected void ShowScore(int points) => score.Value = points.ToString(CultureInfo.InvariantCulture);

    // Playing

    public void PushGame(bool isPush) => IsPaused = isPush;

    protected override void OnFrame()
    {
        timer += Time.Delta;
        bool isReady = IsOpen && isover && !Targeface.Exists(singer => singer.IsSinging);
        readyFor = isReady ? readyFor + Time.Delta : 0;
        bool isShown = isReady && readyFor > ArrowDelay;
        if (arrow.Active == isShown) return;
        arrow.Active = isShown;
        if (!isShown) return;
        arrow.Transform.LocalScale = Vector3.zero;
        Tween.Scale(arrow.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    /// <summary>After each drop: has everybody found a pillar?</summary>
    public void GetResult() => isover = Targeface.Count > 0 && Targeface.TrueForAll(singer => singer.isOnpillar);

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
        AllGameNum++;
        ClosefaceClick();
        arrow.Active = isover = false;
        float passRate = ShowResult();
        log("当前局游戏的正确率   " + passRate.ToString(CultureInfo.InvariantCulture));
        Advance(passRate);
        if (passRate == 1) Succeed(); else Fail();
    }

    bool Belongs(PutPitchPlayerCtrl singer, PutPitchSuitScance pillar) =>
        singer != null && sounds[singer.weight] == sounds[pillar.weight] && (!isStandIn || pillar == TargePrillars[^1]);

    /// <summary>Paints all pillars, and returns the part of them that is right.</summary>
    float ShowResult() => TargePrillars.Count(pillar => pillar.Judge(Belongs(pillar.TargeObj, pillar))) / (float)TargePrillars.Count;

    void Advance(float rate)
    {
        bool isPassed = isLesson ? rate >= PassRate : rate > PassRate;
        if (isPassed) passGameNum++;
        if (isLesson)
        {
            if (!isPassed && !EndsAtFirstMistake)
            {
                if (++NumOfGame < Attempts) return;
                ThreeChanceNum++;
            }
            NumOfGame = 0;
        }
        else passResultList[currentCustom] = isPassed ? 1 : 0;
        isGameOver = currentCustom >= Customs - 1;
        if (isGameOver) log(isLesson ? " isgameover  True" : "游戏结束了     换游戏");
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
        if (isGameOver) ReportAll();
        else if (IsInstitution) WaitForSomeTime(BeforeNextAtInstitution, Agains);
        else WaitForSomeTime(BeforeNext, () => PostGameResultToServer(GoOn, 0, 0, 0, ""));
    }

    void GoOn()
    {
        level = 0;
        WaitForSomeTime(BeforeNext, Agains);
    }

    void ReportAll()
    {
        logError($"总共玩了__________{AllGameNum}通过了多少次游戏__________{passGameNum}");
        GameIsOver(new JsonObject
        {
            ["resultArr"] = new JsonArray([.. passResultList.OrderBy(result => result.Key).Select(result => (JsonNode)result.Value)]),
            ["time_consumed"] = new JsonArray((int)timer),
        }.ToJsonString());
    }

    void GameIsOver(string json)
    {
        int passed = isLesson ? Customs - ThreeChanceNum : passResultList.Values.Count(result => result == 1);
        if (IsInstitution) postGameResult(isLesson && ThreeChanceNum > 0 ? 2 : 0, passed, json);
        else PostGameResultToServer(null, AllScore, passed, Customs, json ?? "");
    }

    void Fail()
    {
        level++;
        if (EndsAtFirstMistake)
        {
            if (IsInstitution) postGameResult(1, 1, null);
            else PostGameResultToServer(null, AllScore, 1, 1, "");
            return;
        }
        Get<AudioSource>().PlayOnce(failClip);
        StartRoutine(EndPlayMusics());
    }

    /// <summary>Whoever stands wrong goes home; then the same question comes again, or the next.</summary>
    IEnumerator EndPlayMusics()
    {
        List<PutPitchSuitScance> left = TargePrillars.FindAll(pillar => !Belongs(pillar.TargeObj, pillar));
        yield return Wait.Seconds(BeforeDemonstration);
        foreach (PutPitchPlayerCtrl singer in Targeface.Where(singer => !singer.IsRight).OrderBy(singer => singer.weight).ToArray())
        {
            yield return Wait.Until(() => !IsPaused);
            singer.LeadHome();
            PutPitchSuitScance own = left.Find(pillar => Belongs(singer, pillar));
            left.Remove(own);
            if (own != null) own.TargeObj = singer;
            yield return Wait.Seconds(DemonstrationStep);
        }
        yield return Wait.Until(() => !IsPaused);
        ShowResult();
        if (isGameOver)
        {
            GameIsOver(null);
            yield break;
        }
        Agains();
        if (isLesson && NumOfGame > 0) TellAttemptsLeft(Attempts - NumOfGame);
    }
}
