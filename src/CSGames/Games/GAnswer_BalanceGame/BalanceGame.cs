using System.Globalization;

namespace CSGames;

/// <summary>
/// Notes are weights on a pair of scales. Some lie in the left pan; the child lays others into the right one until both sides last equally
/// long. The scales judge, <see cref="BalancePoleRoation"/>; the game deals the notes, keeps the rounds and reports.
/// </summary>
public abstract class BalanceGame : LittleGameBase
{
    /// <summary>A note: its picture, how many beats it lasts, and the colour of its ball where the material chooses one.</summary>
    public readonly record struct MuscialDate(string url, float value, int idx);
    /// <summary>The first notes lie in the left pan.</summary>
    protected readonly record struct Round(int Given, MuscialDate[] Notes);

    const float HomeDistance = 128;

    // Set by the template
    public Sprite[] BallBGsprites = [];
    public SceneObject BallPrefabs, Alldasheds, mask, Again, NextGame, videoplay;

    /// <summary>By round: 1 balanced, 0 lost.</summary>
    [NotCopied] public Dictionary<int, int> passResultList { get; } = [];
    [NotCopied] public int customs { get; private set; }
    [NotCopied] public bool Push { get; private set; } = true;
    [NotCopied] public float TempLeftCount { get; private set; }
    [NotCopied] public List<BalanceDraftingball> leftBallList { get; } = [];
    [NotCopied] public List<BalanceDraftingball> candidates { get; } = [];
    [NotCopied] public BalancePoleRoation balancePoleRoation { get; private set; }
    Round[] rounds = [];
    string guidevideo = "";
    float timer;
    bool isLoad;
    /// <summary>The child has a second try at this round.</summary>
    bool isSecondTime;

    public int AllCunstom => rounds.Length;
    /// <summary>Lessons end with success whatever was lost on the way.</summary>
    [NotCopied] public bool isLession { get; private set; } = true;
    /// <summary>No host leads from round to round.</summary>
    public virtual bool HasNoHost => false;

    // What differs from one generation to the next

    protected virtual Round ReadRound(JsonNode round) => new(round.Int("count"), NotesOf(round.At("material_data")));
    protected virtual int ColourOf(MuscialDate note, int next) => next;
    protected virtual string BallName => "dashedBG";
    protected virtual void Dress(SceneObject home, bool isGiven, int candidates) => home.Get<Image>().Enabled = !isGiven;

    protected static MuscialDate[] NotesOf(JsonNode notes) =>
    [
        .. notes.Items().Select(note => new MuscialDate(note.Text("url"), (float)note.Number("value"), note.Int("idx")))
    ];

    // The material

    protected override void OnCreated()
    {
        balancePoleRoation = Object.GetInChildren<BalancePoleRoation>(true);
        ShowButtons(false);
    }

    protected virtual string GuideVideo(JsonNode node) => node.Text("guide_video");

    public void LoadAllmusical(JsonNode node)
    {
        log("加载课堂数据");
        isLession = true;
        Load(new GameMaterial(node).Content.At("game_data"), GuideVideo(node));
    }

    public void LoadMiniGameData(JsonNode node)
    {
        log("加载小游戏数据");
        isLession = false;
        Load(node.At("game_data"), GuideVideo(node));
    }

    void Load(JsonNode roundList, string guideVideo)
    {
        log(isLoad + "______islaod_____b");
        isLoad = true;
        (customs, timer, isSecondTime, Push) = (0, 0, false, true);
        passResultList.Clear();
        rounds = [.. roundList.Items().Select(ReadRound)];
        log(rounds.Length + (isLession ? "      总局数" : "       总局数+++++++"));
        foreach (MuscialDate note in rounds.SelectMany(round => round.Notes)) log($"{note.url} {note.value}");
        guidevideo = guideVideo;
        videoplay.Active = guidevideo != "";
        balancePoleRoation.Begin(this);
        GetDate();
    }

    /// <summary>Lays out the current round, for the first time or once more.</summary>
    public void GetDate()
    {
        ShowButtons(false);
        Alldasheds.Active = true;
        DestoryAllBall();
        if (rounds.Length > 0) Loadball(rounds[customs %= rounds.Length]);
        balancePoleRoation.AgainWay();
    }

    /// <summary>Every ball goes back into its ring.</summary>
    public void BackBall() => candidates.ForEach(ball => ball.GoHome());

    void DestoryAllBall()
    {
        log((leftBallList.Count + candidates.Count).ToString(CultureInfo.InvariantCulture));
        // A given ball never leaves its ring on the scales.
        foreach (BalanceDraftingball ball in leftBallList) ball.Transform.Parent.Object.destroy();
        foreach (BalanceDraftingball ball in candidates) ball.Object.destroy();
        Alldasheds.removeAllChildren();
        leftBallList.Clear();
        candidates.Clear();
        TempLeftCount = 0;
    }

    void Loadball(Round round)
    {
        int given = Math.Clamp(round.Given, 0, round.Notes.Length), count = Math.Max(2, round.Notes.Length - given);
        log(count + "     ___________======ballnums");
        int needed = FewestFor(round.Notes[..given].Sum(note => note.value), round.Notes[given..]);
        balancePoleRoation.LayPlaces(Math.Max(given, needed));
        Layout.Shrink(Alldasheds.Transform, HomeDistance * count, Alldasheds.Rect.Size.x);
        int colour = RandomSource.Range(0, 3), shift = RandomSource.Range(0, count);
        for (int i = 0; i < round.Notes.Length; i++)
        {
            MuscialDate note = round.Notes[i];
            SceneObject home = Copy(BallPrefabs, i < given ? balancePoleRoation.LeftPlace(i) : Alldasheds.Transform);
            BalanceDraftingball ball = home.GetInChildren<BalanceDraftingball>();
            home.Name = ball.Object.Name = BallName + i;
            ball.Show(note, BallBGsprites[Math.Clamp(ColourOf(note, ++colour % 3), 0, BallBGsprites.Length - 1)], balancePoleRoation);
            Dress(home, i < given, count);
            if (i < given)
            {
                TempLeftCount += note.value;
                leftBallList.Add(ball);
                continue;
            }
            home.Rect.AnchoredPosition = new(HomeDistance * FromMiddle((i - given + shift) % count, count), 0);
            candidates.Add(ball);
        }
    }

    /// <summary>How many of the notes it takes at least to weigh as much; 0 when none do.</summary>
    static int FewestFor(float weight, MuscialDate[] notes)
    {
        Dictionary<float, int> fewest = new() { [0] = 0 };
        foreach (MuscialDate note in notes)
            foreach ((float sum, int count) in fewest.ToArray())
                fewest[sum + note.value] = Math.Min(count + 1, fewest.GetValueOrDefault(sum + note.value, notes.Length));
        return fewest.FirstOrDefault(sum => MathF.Abs(sum.Key - weight) < BalancePoleRoation.SameWeight).Value;
    }

    /// <summary>Where the members of a row stand that fills from its middle, by turns to the left and to the right.</summary>
    public static float FromMiddle(int index, int count)
    {
        float steps = count % 2 == 1 ? (index + 1) / 2 : index / 2 + 0.5f;
        return index % 2 == count % 2 ? -steps : steps;
    }

    // Playing

    protected override void _BranchPlay()
    {
        PlayMusic();
        TextPush(false);
    }

    protected override void _BranchPause()
    {
        Get<AudioSource>().Pause();
        TextPush(true);
    }

    void TextPush(bool isPush)
    {
        mask.Active = isPush;
        DropWaits(DelatePush);
        if (!isPush)
        {
            After(0.1f, DelatePush);
            return;
        }
        Push = true;
        balancePoleRoation.CloseAllBllClick();
    }

    void DelatePush()
    {
        Push = false;
        balancePoleRoation.OpenAllBallClick();
    }

    protected override void OnFrame() => timer += Time.Delta;

    public void Judged(bool isPassed) => passResultList[customs++] = isPassed ? 1 : 0;

    // Buttons of the template

    public void Agains()
    {
        customs = Math.Max(0, customs - 1);
        NextGames();
    }

    public void NextGames()
    {
        balancePoleRoation.Allchance = BalancePoleRoation.Chances;
        GetDate();
    }

    public void VideoRePlay() => PlayGuideVideo(guidevideo);
    public static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);

    public void ShowButtons(bool areShown) => Again.Active = NextGame.Active = areShown;

    // Results

    string ResultText() => new JsonObject
    {
        ["resultArr"] = new JsonArray([.. passResultList.OrderBy(result => result.Key).Select(result => (JsonNode)result.Value)]),
        ["time_consumed"] = new JsonArray((int)timer),
    }.ToJsonString();

    /// <summary>The form for editions with buttons of the game's own.</summary>
    public void gameResult(int status, int score, int level, int passCut, int allCut) =>
        _onResultCallback(status, score, level, passCut, allCut, 0, ResultText(), "", -1, 0);

    /// <summary>A first failure is one; after the second try the child goes on, with one star if it failed again.</summary>
    public void SubmitResult(int status, int score, int level, int passCut, int allCut, Action next)
    {
        if (next == null) Get<AudioSource>().Pause();
        bool isFirstFailure = status == 1 && !isSecondTime;
        int stars = isFirstFailure ? 0 : status == 1 ? 1 : 3;
        isSecondTime = isFirstFailure;
        GameEnd(new GameResultInfo
        {
            status = isFirstFailure ? 1 : 0,
            getStar = stars,
            integral = stars,
            score = score,
            jsonData = ResultText(),
            showIntegralTime = showIntegralTime,
            isCanNext = false,
            isPostToServer = true,
            isShowDefaultPanel = false,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
            // A challenge has no panel that offers the second try.
            isCanNextQuestion = next != null && (!isFirstFailure || ApplicationData.Instance.isChallenge),
            nextQusetion = next,
            isSecondTry = isFirstFailure && next != null,
        });
    }
}
