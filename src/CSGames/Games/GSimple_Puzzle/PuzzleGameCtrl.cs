/*
 * Runs a round in which instruments are put together one after another from dragged pieces.
 * _InitData clears the last round, reads the material and builds a board and a marker for each
 * instrument, with the first board alone showing. PuzzleGameDrag then reports to the game through
 * Instanse: it asks PlaceUnder and Fits, and calls Place or Miss. When the last piece lies, Finish
 * celebrates and moves currentIndex on; the card's button calls showNextCustom, which reports the
 * result, and nextQusetion opens the next board. Boards, markers and instruments share one index,
 * so their lists must stay in step.
 */
namespace CSGames;

/// <summary>
/// Instruments in pieces. The child drags each piece on to its outline and hears it; the finished instrument plays its music.
/// </summary>
public sealed class PuzzleGameCtrl : LittleGameBase
{
    const string Folder = "GSimple_Puzzle/Prefabs/PuzzleGame/", CheerClip = "New Animation";
    const int GameType = 19, Lying = 2, Square = 3;
    /// <summary>
    /// Taken off the size of a tray to get the size of its piece, so a rim of tray stays visible
    /// around it: 8 units left and right, 12 above and below if the piece is centred.
    /// </summary>
    static readonly Vector2 trayEdge = new(16, 24);
    const float PopTime = 0.3f, DegreesPerSecond = 10;

    /// <summary>One instrument on the bench. The parts of its template are known by their order.</summary>
    sealed class Board(SceneObject o, List<PuzzleGameData.Piece> pieces)
    {
        PiecePlaces pairs;
        /// <summary>Compared when the first piece is carried. Outlines that look the same are told apart by where they lie.</summary>
        public PiecePlaces Pairs => pairs ??= new(pieces.Select(piece => piece.realUrl), pieces.Select((_, place) => $"{place}"));
        public readonly SceneObject Object = o;
        /// <summary>
        /// These three children must exist in this order in each template. Cheer and Card may be
        /// missing and are then null, which Build and Finish check.
        /// </summary>
        public readonly SceneObject Places = o.GetChilds()[0], Trays = o.GetChilds()[1], Rays = o.GetChilds()[2];
        public readonly SceneObject Cheer = o.GetChilds().ElementAtOrDefault(3), Card = o.GetChilds().ElementAtOrDefault(4);
    }

    /// <summary>The game created last: the pieces reach it here.</summary>
    public static PuzzleGameCtrl Instanse { get; private set; }

    /// <summary>Of the group's name on the sign.</summary>
    const float NameWidth = 104;

    [TemplateField] AudioClip rightClip, wrongClip, winClip;
    /// <summary>Tells what to do while there is something to do.</summary>
    [TemplateField] SceneObject helper;

    [NotCopied] readonly Random rm = new(RandomSource.Range(0, int.MaxValue));
    PuzzleGameResuleDataClass resultData = new();
    PuzzleGameData puzzleGameData = new();
    readonly List<Board> gamePreTempArr = [];
    readonly List<SceneObject> markers = [];
    SceneObject topBar, choice, markerGroup, dragArea;
    Text groupText;
    int score, currentIndex, mode;
    /// <summary>So many instruments were reported.</summary>
    int toldIndex;
    string gameId = "";
    float time;

    int count => puzzleGameData.Instruments.Count;
    Board current => gamePreTempArr[currentIndex];
    /// <summary>Nobody drags behind the celebration.</summary>
    public bool IsOpen => !IsPaused && helper.Active && currentIndex < gamePreTempArr.Count;

    public static PuzzleGameCtrl Create() => CreateHidden<PuzzleGameCtrl>(19);

    protected override void OnCreated()
    {
        Instanse = this;
        topBar = Object.getChildByName("BgImg/TopBar");
        choice = topBar.getChildByName("CustomChoiseArea");
        markerGroup = choice.getChildByName("CustomGroup");
        groupText = choice.getChildByName("Text").Get<Text>();
        dragArea = Object.getChildByName("BgImg/GameDragArea");
    }

    // Setting up

    protected override void _InitData(JsonNode node)
    {
        // Clearing goes first, so that material which turns out to be unusable leaves no boards of
        // the last round behind.
        ClearData();
        ParseData(node);
        InitGame();
    }

    void ClearData()
    {
        // Boards and markers are scene objects, so they have to be destroyed before the lists
        // forget them. The instruments are not cleared here, as ParseData replaces them.
        foreach (Board board in gamePreTempArr) Destroy(board.Object);
        foreach (SceneObject marker in markers) Destroy(marker);
        gamePreTempArr.Clear();
        markers.Clear();
        (currentIndex, toldIndex, score, time) = (0, 0, 0, 0);
        resultData = new();
    }

    void ParseData(JsonNode node)
    {
        mode = baseData.inMiniGame ? 1 : 0;
        gameId = baseData.inMiniGame ? "" : node.Text("game_id");
        // A mini game may hand over the array of games itself; otherwise the games lie under
        // "game_data". Only the first game, and of that only the first material, is played.
        JsonNode game = baseData.inMiniGame && node is JsonArray ? node.At(0) : node.At("game_data").At(0);
        puzzleGameData = PuzzleGameData.Read(game.At("material_data").At(0));
        if (count == 0) throw new InvalidDataException("There is no instrument to put together.");
    }

    void InitGame()
    {
        groupText.Value = puzzleGameData.groupName;
        // A name too long for two lines, which it may have already, gets a longer sign.
        float width = groupText.PreferredWidth / (groupText.Value.Contains('\n') ? 1 : 2);
        float longer = Math.Clamp(width - NameWidth, 0, 500);
        choice.Rect.SizeDelta = new(count * 40 + 130 + longer, 75);
        groupText.Rect.SizeDelta = groupText.Rect.SizeDelta with { x = NameWidth + longer };
        // The markers begin to the right of the name, so their left edge moves by the same extra
        // length as the sign and the text.
        markerGroup.Rect.OffsetMin = markerGroup.Rect.OffsetMin with { x = NameWidth + 20 + longer };
        topBar.Active = helper.Active = true;
        foreach (PuzzleGameData.Instrument instrument in puzzleGameData.Instruments)
        {
            Board board = Build(instrument);
            // The list is still empty for the first instrument only, so just that board starts
            // visible.
            board.Object.Active = gamePreTempArr.Count == 0;
            gamePreTempArr.Add(board);
            markers.Add(Copy(LittleGameAssetsTools.Load<SceneObject>(Folder + "CurrentCustom"), markerGroup.Transform));
        }
    }

    /// <summary>
    /// The name decides before the direction, so the three named instruments get their own template
    /// whatever their direction says. Directions other than 0 and 1 end up as Square.
    /// </summary>
    static int TypeOf(PuzzleGameData.Instrument instrument) => (instrument.instrumentName, instrument.direction) switch
    {
        ("二胡", _) => 4,
        ("马头琴", _) => 5,
        ("吉他", _) => 6,
        (_, 0) => Lying,
        (_, 1) => 1,
        _ => Square,
    };

    Board Build(PuzzleGameData.Instrument instrument)
    {
        int type = TypeOf(instrument);
        SceneObject bench = Copy(LittleGameAssetsTools.Load<SceneObject>($"{Folder}PuzzleGameType{type}"), dragArea.Transform);
        var board = new Board(bench, instrument.Pieces);
        List<SceneObject> places = board.Places.GetChilds(), trays = board.Trays.GetChilds();
        int pieces = instrument.Pieces.Count;
        if (pieces == 0) throw new InvalidDataException($"{instrument.instrumentName} has no pieces.");
        // The template has too few trays, so places and trays are laid out anew. Lying instruments
        // get one row of both; Square ones a grid of both; the rest one column of places, but
        // still a grid of trays. Five pieces give a square of 3, hence three columns and two rows.
        if (pieces > trays.Count)
        {
            int square = (int)MathF.Ceiling(MathF.Sqrt(pieces));
            places = Divide(board.Places, pieces, type == Lying ? pieces : type == Square ? square : 1, gap: 0);
            trays = Divide(board.Trays, pieces, type == Lying ? pieces : square, gap: 16);
        }
        // Spares must be gone at once: Finish is reached by comparing the score with the number of
        // children in Places, and NumberOf can only read the names given below.
        foreach (SceneObject spare in places.Skip(pieces).Concat(trays.Skip(pieces))) DestroyNow(spare);
        trays = trays[..pieces];
        for (int i = 0; i < pieces; i++)
        {
            PuzzleGameData.Piece piece = instrument.Pieces[i];
            SceneObject o = trays[i].GetChilds()[0];
            // Sized after Divide, since the trays may just have become smaller.
            o.Rect.SetSize(trays[i].Rect.Size - trayEdge);
            // The name carries the index of the piece, and "_" with the same index names its
            // place. NumberOf reads both back, so renaming either object breaks Fits and Place.
            o.Name = i.ToString(System.Globalization.CultureInfo.InvariantCulture);
            o.Get<PuzzleGameDrag>().audioUrl = LessonUtil.URLtoLessonPath(piece.spicesAudioUrl, false);
            ShowPicture(piece.realUrl, o);
            places[i].Name = "_" + o.Name;
            ShowPicture(piece.outLineurl, places[i]);
        }
        // Whole trays are shuffled, after the pieces were named, so each piece keeps its index and
        // its home while its position no longer gives away where it belongs.
        RandomPos(trays);

        // The rays turn about while they show, so they are made twice as wide and high as the
        // screen is high.
        board.Rays.GetChilds()[0].Rect.SetSize(new Vector2(2, 2) * Platform.ScreenHeight);
        if (board.Card == null) return board;
        ShowPicture(instrument.wholeImgUrl, board.Card);
        board.Card.GetChilds()[0].Get<Button>().Clicked.Add(showNextCustom);
        board.Card.GetChilds()[1].Get<Text>().Value = instrument.instrumentName;
        return board;
    }

    /// <summary>More members than a board has share the same room.</summary>
    static List<SceneObject> Divide(SceneObject group, int count, int columns, float gap)
    {
        // Works out the rectangle that the existing members cover together, makes copies until
        // there are enough, then deals the rectangle out in equal cells. The group needs at least
        // one member, both to measure and to copy. Members beyond count are left alone, and Build
        // removes them.
        List<SceneObject> all = group.GetChilds();
        float Edge(Func<UiRect, float> of) => all.Max(member => of(member.Rect));
        // The leftmost edge is the smallest of position minus half the width, found here as the
        // negated maximum of half the width minus position. The bottom edge is found the same way.
        float left = -Edge(r => r.Size.x / 2 - r.AnchoredPosition.x), right = Edge(r => r.Size.x / 2 + r.AnchoredPosition.x);
        float bottom = -Edge(r => r.Size.y / 2 - r.AnchoredPosition.y), top = Edge(r => r.Size.y / 2 + r.AnchoredPosition.y);
        // The integer division rounds the number of rows up: 5 members in 3 columns give (5 + 3 -
        // 1) / 3 = 2 rows.
        Vector2 cell = new((right - left) / columns, (top - bottom) / ((count + columns - 1) / columns));
        while (all.Count < count) all.Add(GameUIUtils.InitGameObject(all[0], group.Transform));
        for (int i = 0; i < count; i++)
        {
            all[i].Rect.SetSize(cell - new Vector2(gap, gap));
            // Fills row by row from the top left. With 3 columns, member 4 gets column 1 and row
            // 1, and the halves put it in the middle of its cell.
            all[i].Rect.AnchoredPosition = new(left + (i % columns + 0.5f) * cell.x, top - (i / columns + 0.5f) * cell.y);
        }
        return all;
    }

    static void ShowPicture(string url, SceneObject o) =>
        ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(url, false), o.Get<Image>());

    void RandomPos(List<SceneObject> trays)
    {
        // All positions are read before the first tray moves; otherwise a tray could be given a
        // position that the loop had already changed.
        Vector3[] places = [.. trays.Select(tray => tray.Transform.LocalPosition)];
        List<int> order = GetRandom(0, true, places.Length - 1, true, places.Length, rm, false);
        for (int i = 0; i < places.Length; i++) trays[i].Transform.LocalPosition = places[order[i]];
    }

    // Playing

    protected override void _BranchPause() => AudioManager.Instance.StopMp3();

    protected override void OnFrame()
    {
        if (Keys.WentDown("P") && !IsRoundOver)
        {
            Choose(false);
            BranchPause();
        }
        if (Keys.WentDown("A") && !IsRoundOver) Choose(true);
        // Adds up over all instruments of the round and stands still during a pause. The time
        // spent looking at a finished instrument counts too.
        if (!IsPaused) time += Time.Delta;
    }

    public void Hear(string audio)
    {
        // A tap that makes no sound, because the game is closed or the piece has no audio, is not
        // counted either.
        if (!IsOpen || string.IsNullOrEmpty(audio)) return;
        AudioManager.Instance.PlayUrl(audio);
        resultData.clickImageCount++;
    }

    public void Lift() => resultData.dragImageCount++;

    /// <summary>What lies under the finger: the piece's own place when that is among them.</summary>
    public SceneObject PlaceUnder(Vector2 finger, Camera camera, SceneObject piece)
    {
        // Places may overlap, so several can lie under the finger. Preferring the one that fits
        // keeps a neighbour drawn over it from turning a right drop into a miss; without a fitting
        // one, the first hit is returned, or null when there is none.
        List<SceneObject> hit = current.Places.GetChilds()
            .FindAll(place => UiSpace.ScreenToLocal(place.Rect, finger, camera, out Vector2 at) && place.Rect.LocalRect.Contains(at));
        return hit.Find(place => Fits(place, piece)) ?? hit.FirstOrDefault();
    }

    public bool Fits(SceneObject place, SceneObject piece) => current.Pairs.Fits(NumberOf(piece), NumberOf(place));

    static int NumberOf(SceneObject o) => int.Parse(o.Name.TrimStart('_'), System.Globalization.CultureInfo.InvariantCulture);

    public void Miss()
    {
        resultData.dragErrorCount++;
        AudioManager.Instance.Play(wrongClip);
    }

    public void Place(SceneObject piece, SceneObject place)
    {
        current.Pairs.Lay(NumberOf(piece), NumberOf(place));
        score++;
        AudioManager.Instance.Play(rightClip);
        // A settled piece becomes a child of its place, not of Places, so the number of children
        // stays the number of places.
        if (score >= current.Places.Transform.ChildCount) Finish();
    }

    // A finished instrument

    void Finish()
    {
        // Kept in a local because current means the next instrument once currentIndex has moved
        // on, and after the last one there is none.
        Board board = current;
        score = 0;
        topBar.Active = helper.Active = false;
        Tween.Scale(board.Places.Transform, 0, PopTime);
        Tween.Scale(board.Trays.Transform, 0, PopTime);
        board.Rays.Active = true;
        // 10000 degrees in 1000 seconds at an even pace make 10 degrees per second, without a
        // tween that has to loop.
        Tween.Rotate(board.Rays.GetChilds()[0].Transform, new Vector3(0, 0, 1000 * DegreesPerSecond), 1000).SetEase(Ease.Linear);
        if (board.Cheer != null)
        {
            board.Cheer.Active = true;
            board.Cheer.Get<ClipPlayer>()?.Play(CheerClip);
        }
        AudioManager.Instance.StopMp3();
        AudioManager.Instance.PlayUrl(LessonUtil.URLtoLessonPath(puzzleGameData.Instruments[currentIndex].completeAudioUrl, false));
        if (board.Card != null)
        {
            board.Card.Active = true;
            // The delay lets the places and trays shrink away before the card grows.
            Tween.Scale(board.Card.Transform, 1, PopTime).SetDelay(PopTime).SetEase(Ease.OutBack);
        }
        // From here currentIndex counts the finished instruments, which is why showNextCustom and
        // nextQusetion subtract one to reach the instrument just built.
        currentIndex++;
    }

    void showNextCustom()
    {
        // The host may take a moment to answer, and the button is still there.
        if (IsPaused || toldIndex == currentIndex) return;
        toldIndex = currentIndex;
        AudioManager.Instance.StopMp3();
        markers[currentIndex - 1].getChildByName("Done").Active = true;
        topBar.Active = true;
        bool isLast = currentIndex == count;
        CommitResuleData(isLast);
        if (!isLast) return;
        AudioManager.Instance.Play(winClip);
        // Set after the report, since this ends play for good: OnFrame stops counting time and
        // IsOpen stays false.
        IsPaused = true;
    }

    void CommitResuleData(bool isLast)
    {
        // The time is cut to whole seconds. Like the counts of taps, drags and errors it covers
        // the round so far, so each report includes the ones before it.
        resultData.totalTime = (int)time;
        GameEnd(new GameResultInfo
        {
            status = 0,
            passCut = count,
            allCut = count,
            getStar = 3,
            integral = 3,
            showIntegralTime = showIntegralTime,
            isPostToServer = true,
            isShowDefaultPanel = true,
            isCanNextQuestion = !isLast,
            nextQusetion = isLast ? null : nextQusetion,
            jsonData = new JsonObject
            {
                ["total_time"] = resultData.totalTime,
                ["game_type"] = GameType,
                ["game_id"] = gameId,
                ["mode"] = mode,
                ["clickImageCount"] = resultData.clickImageCount,
                ["dragErrorCount"] = resultData.dragErrorCount,
                ["dragImageCount"] = resultData.dragImageCount,
            }.ToJsonString(),
        });
    }

    void nextQusetion()
    {
        gamePreTempArr[currentIndex - 1].Object.Active = false;
        current.Object.Active = helper.Active = true;
    }
}
