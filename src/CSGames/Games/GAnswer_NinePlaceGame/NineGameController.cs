/*
 * Runs the matching game: setData clears the old state, reads the levels, builds a hidden board
 * for each and starts the routine that fills them. A dragged picture asks Belong, then reports
 * Placed or Missed. A full small board gives way to the next one at once, while a large one first
 * shows a review that waits for NextCus. The head of Games, custom and the material lists all
 * stand for the current level and must advance together.
 */
using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>The material: what belongs together, level by level.</summary>
public sealed class NineGameGameData
{
    public int Rate, Is_work;
    /// <summary>
    /// Count, LeftUrl and RightUrl share one index, as do RandomCount and gamePre in the
    /// controller: entry i of each belongs to the same level.
    /// </summary>
    public List<int> Count = [];
    public List<List<string>> LeftUrl = [], RightUrl = [];
}

/// <summary>
/// Pictures lie in bubbles beside a board of four or nine places. The child carries
/// each to the text, the picture or the sound it belongs to.
/// </summary>
public sealed class NineGameController : LittleGameBase
{
    const string Folder = "GAnswer_NinePlaceGame/Prefabs/Prefabs/";
    const int SmallBoard = 4;
    /// <summary>Of a place that shows a picture.</summary>
    const float PicturePart = 0.85f;

    public static NineGameController instance;

    [TemplateField] Companion companion;
    [TemplateField] AudioClip rightSound;

    NineGameGameData gameData;
    [NotCopied] readonly Random rm = new(RandomSource.Range(0, int.MaxValue));
    /// <summary>
    /// RandomCount[i][j] is the bubble in which the picture of pair j lies on board i.
    /// </summary>
    readonly List<List<int>> RandomCount = [];
    /// <summary>
    /// Keeps finished boards too, which Games has already let go, so that ClearBoards can destroy
    /// them all.
    /// </summary>
    readonly List<SceneObject> gamePre = [];
    readonly Queue<SceneObject> Games = [], ReviewGames = [];
    /// <summary>Of the board on show, once something was carried there.</summary>
    PiecePlaces pairs;
    float time;
    /// <summary>
    /// score counts the pairs laid on the current board only; custom is the level, counted from 1.
    /// </summary>
    int score, custom = 1, finalScore;
    bool gameOver;
    public bool isPause => IsPaused;
    SceneObject bgImg, smallBoard, largeBoard, reviewBoard;
    Image scoreImg;
    Text TimeText, CastomText;
    Sprite[] digits;

    static bool IsTallTablet => Platform.ScreenWidth == 1334 && Platform.ScreenHeight == 1000;
    static Vector3 BoardScale => IsTallTablet ? new(0.6f, 0.6f, 1) : new(0.5f, 0.5f, 1);

    public static NineGameController Create() => CreateHidden<NineGameController>(Folder + "GAnswer_NinePlaceGame");

    protected override void OnCreated()
    {
        instance = this;
        bgImg = Object.getChildByName("BGImg");
        // The index of a sprite is the score it stands for.
        digits = [.. bgImg.getChildren()[0].getChildren().Select(digit => digit.Get<Image>().Sprite)];
        scoreImg = bgImg.getChildByName("ScoreImg/Image (2)").Get<Image>();
        TimeText = bgImg.getChildByName("TimeImg/Text").Get<Text>();
        CastomText = bgImg.getChildByName("CustomImg/Text").Get<Text>();
        smallBoard = LittleGameAssetsTools.Load<SceneObject>(Folder + "game1");
        largeBoard = LittleGameAssetsTools.Load<SceneObject>(Folder + "game2");
        reviewBoard = LittleGameAssetsTools.Load<SceneObject>(Folder + "game3");
    }

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;

    protected override void _InitData(JsonNode node) => setData(node);

    public void Play() => IsPaused = false;
    public void Pause() => IsPaused = true;

    public void setData(JsonNode node)
    {
        // Comes first because parseData appends to RandomCount and an old LoadSource may still be
        // running. It also leaves the game paused until Play.
        reset();
        parseData(node);
        InitGame();
        StartRoutine(LoadSource());
    }

    /// <summary>The same material from its start.</summary>
    public void RePlay()
    {
        // Neither the material nor RandomCount is renewed, so the pictures lie in the same bubbles
        // as before.
        log("RePlay");
        ClearBoards();
        InitGame();
        StartRoutine(LoadSource());
    }

    // Setting up

    public void reset()
    {
        IsPaused = true;
        ClearBoards();
        RandomCount.Clear();
        gameData = null;
    }

    void ClearBoards()
    {
        // LoadSource must stop before the boards go, or it would go on filling destroyed objects.
        StopAllRoutines();
        (time, score, custom, gameOver, pairs) = (0, 0, 1, false, null);
        foreach (SceneObject board in gamePre.Concat(ReviewGames))
        {
            board.setVisible(false);
            Destroy(board);
        }
        gamePre.Clear();
        Games.Clear();
        ReviewGames.Clear();
    }

    public void parseData(JsonNode node)
    {
        gameData = new NineGameGameData { Is_work = node.Int("is_homework"), Rate = node.Int("rate") };
        log("rate " + gameData.Rate.ToString(CultureInfo.InvariantCulture));
        foreach (JsonNode level in node.At("game_data").Items())
        {
            // Limits the pairs taken, nine at most, and chooses the board in InitGame: exactly 4
            // gives the small one, any other number the large one. Pairs are dropped after the
            // limit, so a count of 4 with one unusable pair leaves three on the small board.
            int count = level.Int("count");
            // Only a picture can be carried: a pair without one could never be found.
            JsonNode[] pairs =
            [
                .. level.At("material_data")
                    .Items()
                    .Take(Math.Min(count, 9))
                    .Where(pair => MediaText.KindOf(pair.Text("right")) == MediaKind.Picture)
            ];
            // Skipped before anything is added, which keeps the lists in step.
            if (pairs.Length == 0) continue;
            gameData.Count.Add(count);
            gameData.RightUrl.Add([.. pairs.Select(pair => pair.Text("right"))]);
            gameData.LeftUrl.Add([.. pairs.Select(pair => pair.Text("left"))]);
            // LoadSource uses these as bubble numbers, so they must be different and lie between 0
            // and pairs.Length - 1.
            RandomCount.Add(GetRandom(0, true, pairs.Length - 1, true, pairs.Length, rm, false));
        }
    }

    public void InitGame()
    {
        foreach (int count in gameData.Count)
        {
            SceneObject board = Copy(count == SmallBoard ? smallBoard : largeBoard, bgImg.Transform);
            board.Transform.LocalScale = BoardScale;
            board.setVisible(false);
            gamePre.Add(board);
            Games.Enqueue(board);
        }
        if (Games.Count > 0) Games.Peek().setVisible(true);
        else PanelManager.ShowToast(1, "还没有题目哦");
    }

    public IEnumerator LoadSource()
    {
        yield return Wait.Seconds(0.2f);
        for (int i = 0; i < gamePre.Count; i++)
        {
            List<SceneObject> places = gamePre[i].getChildren();
            // The first half of the children are places, the second half bubbles. With 3 pairs on
            // a board of 8 children, half is 4 and children 3 and 7 are hidden.
            int half = places.Count / 2, pairs = gameData.RightUrl[i].Count;
            for (int j = pairs; j < half; j++)
            {
                places[j].setVisible(false);
                places[half + j].setVisible(false);
            }
            for (int j = 0; j < pairs; j++)
            {
                yield return Wait.Seconds(0.1f);
                FillPiece(places[half + RandomCount[i][j]].getChildren()[0], j, gameData.RightUrl[i][j]);
                // Waits for the place, so a sound that loads slowly holds up all later pairs and
                // boards.
                yield return FillPlace(places[j], j, gameData.LeftUrl[i][j]);
            }
        }
    }

    static void FillPiece(SceneObject piece, int pair, string picture)
    {
        // The name carries the pair number: piece "3" and place "_3" are read back by NumberOf.
        piece.Name = pair.ToString(CultureInfo.InvariantCulture);
        piece.setVisible(true);
        ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(picture, false), piece.Get<Image>());
        piece.Transform.LocalScale = Vector3.zero;
        Tween.Scale(piece.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    IEnumerator FillPlace(SceneObject place, int pair, string left)
    {
        place.Name = "_" + pair.ToString(CultureInfo.InvariantCulture);
        // A place holds three things in this order: text, picture, speaker. A piece laid there
        // becomes the fourth.
        List<SceneObject> contents = place.getChildren();
        switch (MediaText.KindOf(left))
        {
            case MediaKind.Words:
                contents[0].setVisible(true);
                contents[0].setText(left);
                break;
            case MediaKind.Picture:
                contents[1].setVisible(true);
                // Only here: what is laid on words gets the usual size, and leaves them free.
                contents[1].Rect.SizeDelta = PicturePart * place.Rect.Size;
                ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(left, false), contents[1].Get<Image>());
                break;
            // Whatever is neither words nor a picture is loaded as a sound.
            default:
                bool isLoaded = false;
                AudioClip sound = null;
                SoundClips.Load(LessonUtil.URLtoLessonPath(left, false), (clip, error) =>
                {
                    (sound, isLoaded) = (clip, true);
                    if (clip == null) logError(error);
                });
                // A failed load also sets isLoaded, so the routine goes on and the speaker appears
                // without a clip.
                yield return Wait.Until(() => isLoaded);
                contents[2].setVisible(true);
                contents[2].Get<AudioSource>().Clip = sound;
                contents[2].GetOrAdd<NineGameAudioPlay>();
                break;
        }
    }

    // Playing

    public bool Belong(string piece, string place)
    {
        // Built at the first question about a board; NextBoard clears it, so the next board gets
        // its own pairs.
        pairs ??= new(gameData.RightUrl[custom - 1], gameData.LeftUrl[custom - 1], LookAlikes.LargestToLookAt);
        return NumberOf(place) >= 0 && pairs.Fits(NumberOf(piece), NumberOf(place));
    }

    /// <summary>
    /// Gives 3 for "3" and for "_3", and -1 for a name without a number, which Belong refuses as a
    /// place.
    /// </summary>
    static int NumberOf(string name) => int.TryParse(name.TrimStart('_'), out int number) ? number : -1;

    /// <summary>A piece has found its place.</summary>
    public void Placed(string piece, string place)
    {
        // Needs a call of Belong on this board beforehand, since that creates pairs.
        pairs.Lay(NumberOf(piece), NumberOf(place));
        score++;
        companion.Cheer();
        AudioManager.Instance.Play(rightSound);
        // Compares with the usable pairs, not with Count, which may be larger.
        if (score == gameData.RightUrl[custom - 1].Count) EndBoard();
    }

    public void Missed() => companion.Wonder();

    void EndBoard()
    {
        score = 0;
        SceneObject board = Games.Peek();
        board.setVisible(false);
        // The large board has 18 children, nine places and nine bubbles; only that one gets a
        // review.
        if (board.getChildrenCount() < 18) NextBoard();
        else ShowReview(board);
    }

    void ShowReview(SceneObject board)
    {
        SceneObject review = Copy(reviewBoard, bgImg.Transform);
        if (IsTallTablet) review.Transform.LocalScale = new Vector3(0.6f, 0.6f, 1);
        List<SceneObject> places = board.getChildren(), pictures = review.getChildren();
        for (int k = 0; k < 9; k++)
        {
            // Index 3 is the laid piece. With 7 pairs, two places have none and their pictures in
            // the review stay hidden.
            SceneObject piece = places[k].getChildrenCount() > 3 ? places[k].getChildren()[3] : null;
            pictures[k].setVisible(piece != null);
            if (piece != null) pictures[k].getChildren()[0].Get<Image>().Sprite = piece.Get<Image>().Sprite;
        }
        ReviewGames.Enqueue(review);
        ReviewGames.Peek().setVisible(true);
    }

    /// <summary>The child has looked at the finished pictures.</summary>
    public void NextCus()
    {
        // Once the review is dequeued, a second click finds the queue empty and does nothing.
        if (IsPaused || ReviewGames.Count == 0) return;
        SceneObject review = ReviewGames.Dequeue();
        review.setVisible(false);
        Destroy(review);
        NextBoard();
        if (Games.Count > 0) return;
        int levels = gameData.Count.Count;
        // The average time for a level sets the factor: 90 seconds over 3 levels give 3 *
        // TimeFactor(30).
        finalScore = levels * TimeFactor(time / levels);
        doGameOver(finalScore);
    }

    void NextBoard()
    {
        Games.Dequeue();
        custom++;
        pairs = null;
        if (Games.Count > 0) Games.Peek().setVisible(true);
    }

    protected override void OnFrame()
    {
        // Without levels there is nothing to show, and no end is reported.
        if (gameData == null || gameData.Count.Count == 0) return;
        int levels = gameData.Count.Count;
        if (!gameOver && custom > levels)
        {
            doGameOver(0);
            return;
        }
        if (!IsPaused && !gameOver) time += Time.Delta;
        TimeText.Value = TimeFormat((int)time);
        // After the last board custom is one too high; the limit keeps "3/3" from becoming "4/3".
        CastomText.Value = string.Create(CultureInfo.InvariantCulture, $"{Math.Min(custom, levels)}/{levels}");
        scoreImg.Sprite = digits[Math.Min(score, digits.Length - 1)];
    }

    public void doGameOver(int points)
    {
        // Set before the callback, so that a replay started from inside it can clear the flag and
        // keep it cleared.
        gameOver = true;
        _onResultCallback(0, points, 0, 1, 1, 0, "", "", -1, 0);
    }

    public static string TimeFormat(int seconds) => ClockText.Of(seconds).Replace(":", " : ");
    public static string LeadingZero(int value) => value.ToString("00", CultureInfo.InvariantCulture);
}
