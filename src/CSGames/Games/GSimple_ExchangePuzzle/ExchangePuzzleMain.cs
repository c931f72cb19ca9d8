using System.Globalization;
using com.quorble.common;

namespace CSGames;

public enum ExchangePuzzleGameStatus { Prepare = 0, Playing = 1, Pause = 2, End = 3 }
public enum ExchangePuzzleGameOverStatus { Passed = 0, NotPassed = 1 }
/// <summary>How far the exchange of two tiles is.</summary>
public enum ExchangePuzzleGameTween { None = 0, Playing = 1, End = 2 }

public sealed class ExchangePuzzleGameOverData
{
    /// <summary>Seconds played, and exchanges made.</summary>
    public int second, step;
}

public sealed class ExchangePuzzleController : Singleton<ExchangePuzzleController>
{
    public ExchangePuzzleGameStatus gameStatus;
}

/// <summary>A picture cut into tiles. The child puts it together again by exchanging neighbours, against the clock.</summary>
public sealed class ExchangePuzzleMain : LittleGameBase
{
    const string Pool = "ExchangePuzzle", TileName = "Puzzle";
    const int NoLimit = 86400;
    const float BoardSide = 600, Gap = 3, MoveTime = 0.5f, SplashTime = 0.6f;

    [TemplateField] SceneObject contentObj, countDownTimeObj, puzzleGroupsObj, splashObj, resultPanelObj, completeObj;
    [TemplateField] Text timeTxt, stepTxt, completeTimeTxt, completeStepTxt;
    [TemplateField] Image completeImg;
    [TemplateField] AudioSource splashAudioSource;
    [TemplateField] AudioClip splashClip, pickClip, moveClip;

    string mp3UrlPath = "", completePuzzleImgUrl = "";
    string[] puzzleImgList = [];
    /// <summary>Of each tile the first that looks the same.</summary>
    int[] looks = [];
    int lineNum, countDownTime, stepNum, countDownSec, inLiveMode;
    Vector2 cellSize;
    Vector2[] puzzleOriPosArr = [], randomSortList = [];
    bool isRestetPuzzle;
    float gameTime;
    SceneObject selectObj;
    Tween sequence;
    ExchangePuzzleGameTween sequeneTween;
    ExchangePuzzleGameOverData gameOverData = new();

    int gameSecond => (int)gameTime;
    AudioSource music => Get<AudioSource>();

    static ExchangePuzzleGameStatus gameStatus
    {
        get => ExchangePuzzleController.Instance.gameStatus;
        set => ExchangePuzzleController.Instance.gameStatus = value;
    }

    public static ExchangePuzzleMain Create() => CreateHidden<ExchangePuzzleMain>(44);

    protected override void OnCreated() =>
        ObjectPool.getInstance()
            .createPool(Pool, 10, LittleGameAssetsTools.Load<SceneObject>("GSimple_ExchangePuzzle/Prefabs/Prefabs/ExchangePuzzleObj"));

    // The material

    public void setInLiveMode(int mode) => inLiveMode = mode;

    protected override void _InitData(JsonNode node) => Take(GameMaterial.EntryOf(node));

    public void setData(string json) => Take(GameMaterial.Read(json).Entry);

    void Take(JsonNode material)
    {
        ReadMaterial(material);
        if (puzzleImgList.Length < 2) throw new InvalidDataException("A puzzle needs at least two tiles.");
        (gameTime, stepNum, isRestetPuzzle) = (0, 0, false);
        gameStatus = ExchangePuzzleGameStatus.Prepare;
        selectObj = null;
        sequence?.Kill();
        sequeneTween = ExchangePuzzleGameTween.None;
        gameOverData = new();

        DivideBoard();
        looks = LookAlikes.Group(puzzleImgList);
        puzzleOriPosArr = [.. Enumerable.Range(0, puzzleImgList.Length).Select(HomeOf)];
        randomSortList = Shuffle();
        LoadMusic(mp3UrlPath, () => gameStatus == ExchangePuzzleGameStatus.Playing);
        LayTiles();

        splashObj.Active = resultPanelObj.Active = completeObj.Active = false;
        contentObj.Active = true;
        countDownTimeObj.Active = inLiveMode != 1;
        countDownSec = countDownTime;
        ShowNumbers();
    }

    void ReadMaterial(JsonNode material)
    {
        countDownTime = inLiveMode == 1 ? NoLimit : (int)RoundClock.TimeIn(material);
        completePuzzleImgUrl = material.Text("finishImg");
        mp3UrlPath = material.Text("bgMusic");
        puzzleImgList = [.. material.At("imgList").Items().Select(item => LessonUtil.URLtoLessonPath(item.Text("img"), false))];
    }

    /// <summary>The tiles keep their shape. Together they have that of the whole picture.</summary>
    void DivideBoard()
    {
        int count = puzzleImgList.Length;
        Vector2 tile = ShapeOf(puzzleImgList[0]), whole = ShapeOf(LessonUtil.URLtoLessonPath(completePuzzleImgUrl, false));
        float wider = whole.x / whole.y / (tile.x / tile.y);
        lineNum = (int)MathF.Sqrt(count);
        if (lineNum * lineNum != count)
            lineNum = Enumerable.Range(1, count).Where(line => count % line == 0).MinBy(line => MathF.Abs(MathF.Log(line * line / wider / count)));
        Vector2 board = new(tile.x * lineNum, tile.y * (count / lineNum));
        board *= BoardSide / MathF.Max(board.x, board.y);
        puzzleGroupsObj.Rect.SizeDelta = board;
        cellSize = new(board.x / lineNum, board.y / (count / lineNum));
    }

    static Vector2 ShapeOf(string path)
    {
        if (!File.Exists(path) || CTexture2D.LoadTexture2DWWW(path) is not { } picture) return Vector2.one;
        Vector2 shape = new(picture.Width, picture.Height);
        DestroyNow(picture);
        return shape;
    }

    /// <summary>Lower left corner, from the upper left one of the board.</summary>
    Vector2 HomeOf(int tile) => new(cellSize.x * (tile % lineNum), -cellSize.y * (tile / lineNum + 1));

    Vector2[] Shuffle()
    {
        Vector2[] places = [.. puzzleOriPosArr];
        // Fewer than two different places or tiles can't be shuffled.
        if (places.Distinct().Count() < 2 || looks.Distinct().Count() < 2) return places;
        do
        {
            for (int i = places.Length - 1; i > 0; i--)
            {
                int other = RandomSource.Range(0, i + 1);
                (places[i], places[other]) = (places[other], places[i]);
            }
        }
        while (!places.Where((place, tile) => !Belongs(tile, place)).Any());
        return places;
    }

    /// <summary>Its own place, or that of a tile that looks the same.</summary>
    bool Belongs(int tile, Vector2 place) => puzzleOriPosArr.Where((home, i) => looks[i] == looks[tile] && IsNear(home, place)).Any();

    public void ShowRandomPosList()
    {
        foreach (Vector2 place in randomSortList) log(place.ToString());
    }

    static bool IsNear(Vector2 a, Vector2 b) => MathF.Abs(a.x - b.x) < 10 && MathF.Abs(a.y - b.y) < 10;

    void LayTiles()
    {
        foreach (SceneObject old in puzzleGroupsObj.getChildren()) DestroyNow(old);
        for (int i = 0; i < puzzleImgList.Length; i++)
        {
            var tile = (SceneObject)ObjectPool.getInstance()[Pool];
            tile.Name = TileName + i;
            puzzleGroupsObj.addChild(tile);
            tile.Transform.SetLast();
            tile.Rect.SizeDelta = cellSize - new Vector2(Gap, Gap);
            tile.Rect.AnchoredPosition = puzzleOriPosArr[i];
            Highlight(tile, false);
            ImageLoader.Instance.LoadImage(puzzleImgList[i], tile.Transform.Find("Image").Object.Get<Image>());
            ClickGuard clicks = default;
            ClickListener.Get(tile).onClick = tapped =>
            {
                if (!clicks.IsSecondClick()) OnSelectPuzzleObj(tapped);
            };
        }
    }

    public void OnPlayBackGroundMusic() => music.Play();
    public void OnPauseBackGroundMusic() => music.Pause();

    // Playing

    protected override void _BranchPlay()
    {
        if (gameStatus == ExchangePuzzleGameStatus.End) return;
        if (gameStatus is ExchangePuzzleGameStatus.Prepare or ExchangePuzzleGameStatus.Pause && !isRestetPuzzle)
        {
            isRestetPuzzle = true;
            List<SceneObject> tiles = puzzleGroupsObj.getChildren();
            for (int i = 0; i < tiles.Count; i++) tiles[i].Rect.AnchoredPosition = randomSortList[i];
        }
        gameStatus = ExchangePuzzleGameStatus.Playing;
        PlayMusic();
    }

    protected override void _BranchPause()
    {
        if (gameStatus != ExchangePuzzleGameStatus.End) gameStatus = ExchangePuzzleGameStatus.Pause;
        music.Pause();
    }

    protected override void OnFrame()
    {
        if (gameStatus != ExchangePuzzleGameStatus.Playing) return;
        gameTime += Time.Delta;
        countDownSec = Math.Max(0, countDownTime - gameSecond);
        ShowNumbers();
        if (countDownSec == 0) OnGameEnd(ExchangePuzzleGameOverStatus.NotPassed);
    }

    void ShowNumbers()
    {
        timeTxt.Value = ClockText.Of(countDownSec);
        stepTxt.Value = stepNum.ToString(CultureInfo.InvariantCulture);
    }

    static void Highlight(SceneObject tile, bool isOn)
    {
        if (tile != null) tile.Transform.Find("Select").Object.Active = isOn;
    }

    void OnSelectPuzzleObj(SceneObject tile)
    {
        bool isPlaying = gameStatus == ExchangePuzzleGameStatus.Playing;
        if (!isPlaying || sequeneTween == ExchangePuzzleGameTween.Playing)
        {
            logError(isPlaying ? "xxxx" : "sss");
            return;
        }
        SceneObject before = selectObj;
        Highlight(before, false);
        splashAudioSource.PlayOnce(pickClip);
        if (before == tile)
        {
            selectObj = null;
            return;
        }
        selectObj = tile;
        Highlight(tile, true);
        tile.Transform.SetLast();
        if (before != null && AreNeighbours(before.Rect.AnchoredPosition, tile.Rect.AnchoredPosition))
            Exchange(before, before.Rect.AnchoredPosition, tile);
    }

    bool AreNeighbours(Vector2 a, Vector2 b)
    {
        float x = MathF.Abs(a.x - b.x), y = MathF.Abs(a.y - b.y);
        return x <= 1 && y <= cellSize.y + 10 || y <= 1 && x <= cellSize.x + 10;
    }

    void Exchange(SceneObject first, Vector2 from, SceneObject second)
    {
        stepNum++;
        splashAudioSource.PlayOnce(moveClip);
        Vector2 to = second.Rect.AnchoredPosition;
        sequeneTween = ExchangePuzzleGameTween.Playing;
        sequence = new TweenSequence().Append(Tween.MoveAnchored(first.Rect, to, MoveTime).SetEase(Ease.OutCubic))
            .Join(Tween.MoveAnchored(second.Rect, from, MoveTime).SetEase(Ease.OutCubic))
            .OnEnd(() =>
        {
            (first.Rect.AnchoredPosition, second.Rect.AnchoredPosition) = (to, from);
            sequeneTween = ExchangePuzzleGameTween.End;
            Highlight(second, false);
            selectObj = null;
            if (IsComplete()) ShowComplete();
        });
    }

    bool IsComplete() =>
        puzzleGroupsObj.getChildren()
            .TrueForAll(tile => Belongs(
                int.Parse(tile.Name[TileName.Length..], CultureInfo.InvariantCulture),
                tile.Rect.AnchoredPosition));

    // The end

    void ShowComplete()
    {
        music.Stop();
        gameOverData = new() { second = gameSecond, step = stepNum };
        gameStatus = ExchangePuzzleGameStatus.End;
        SetIsHidePauseButton(true);
        ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(completePuzzleImgUrl, false), completeImg);
        completeTimeTxt.Value = ClockText.Of(gameOverData.second);
        completeStepTxt.Value = gameOverData.step.ToString(CultureInfo.InvariantCulture);

        splashObj.Active = true;
        splashObj.setAlpha(0);
        splashAudioSource.PlayOnce(splashClip);
        Tween.Fade(splashObj.Get<Image>(), 1, SplashTime).SetEase(Ease.OutQuad).OnEnd(() =>
        {
            splashObj.Active = false;
            completeObj.Active = true;
        });
    }

    // Buttons of the template

    public void OnContinueBtnClick()
    {
        completeObj.Active = false;
        OnReportPlayData(ExchangePuzzleGameOverStatus.Passed);
    }

    public void OnCompleteClick()
    {
        completeObj.Active = false;
        OnGameEnd(ExchangePuzzleGameOverStatus.Passed);
    }

    public void OnReplayBtnClick()
    {
        log("Replay");
        OnReportPlayData(ExchangePuzzleGameOverStatus.NotPassed);
        resultPanelObj.Active = false;
        SetIsHidePauseButton(false);
    }

    void OnGameEnd(ExchangePuzzleGameOverStatus status)
    {
        music.Pause();
        gameOverData = new() { second = gameSecond, step = stepNum };
        if (baseData.inMiniGame)
        {
            if (selectObj != null) selectObj.Active = false;
            selectObj = null;
        }
        OnReportPlayData(status);
    }

    void OnReportPlayData(ExchangePuzzleGameOverStatus status)
    {
        gameStatus = ExchangePuzzleGameStatus.End;
        bool isPassed = status == ExchangePuzzleGameOverStatus.Passed;
        string json = new JsonObject
        {
            ["Use_Second"] = gameOverData.second,
            ["Use_Step"] = gameOverData.step,
            ["percentage"] = 0,
            ["time_consumed"] = gameOverData.second,
        }.ToJsonString();
        int mode = isPassed ? ResultMode.Usual : ResultMode.StaysOpen;
        _onResultCallback((int)status, 0, 0, isPassed ? 1 : 0, 1, mode, json, "", -1, 0);
    }
}
