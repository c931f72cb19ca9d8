using System.Globalization;
using CSAdapter;

namespace CSGames;

/// <summary>The child divides a score into bars: it puts each bar line between two notes and submits.</summary>
public abstract class BarLineGame : LittleGameBase
{
    /// <summary>The later games both call themselves so in their results.</summary>
    protected const int SeriesType = 35, SampleType = 16;
    const float SlotSpacing = 128, RowWidth = 660, Return = 0.6f, TimeToLook = 1, LitTime = 0.3f;
    static readonly Color hintColor = Color.Parse("#FBB03DAA"), greenColor = Color.Parse("#51FF77AA"), overColor = Color.Parse("#FFC93C66");
    static readonly Vector2 PieceSize = new(80, 88);

    /// <summary>A bar line with its slot below the picture.</summary>
    sealed class Line
    {
        public SceneObject Slot, Piece, Marker;
        public Image SlotImage;
        /// <summary>Where the line waits in its slot.</summary>
        public Vector2 Home;
        /// <summary>The place where it lies, or -1.</summary>
        public int Area = -1;
    }

    // Set by the template
    public MarkedPicture stave;
    public SceneObject lineContainer, lineItemObj, mask, timeObj, scoreObj;
    public Image beatImg;
    public Button submitBtn;
    public Text timeText, scoreText;
    public AudioClip rightClip, wrongClip, dropClip;
    /// <summary>A slot fades while its line is away; a line that lies in a place wears a mark.</summary>
    public bool fadesSlots, marksPlacedLines;
    /// <summary>Without a host, it plays the sample.</summary>
    public bool bTest;

    protected PlaceData[] dataList = [];
    /// <summary>The question on the screen, also after <see cref="curIndex"/> has gone on.</summary>
    PlaceData curPlaceData;
    protected int curIndex, passCut, score, curScore;
    protected float curTime, totalTime;
    protected string gameId = "";
    /// <summary>From the judgement until the next try.</summary>
    bool isJudged;
    readonly List<Line> lineObjList = [];
    Line curDragObj;
    /// <summary>Seconds for which a place that a line has passed still shines.</summary>
    readonly Dictionary<int, float> lit = [];

    bool IsClosed => IsPaused || isJudged;
    protected int allCut => dataList.Length;
    protected static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    // What differs from game to game

    /// <summary>Seconds for a question.</summary>
    protected abstract float limite_time { get; }
    protected virtual int ShownSeconds => (int)limite_time - (int)curTime;
    /// <summary>The game type in the older form of a result.</summary>
    protected virtual int ResultType => SeriesType;
    /// <summary>The height of the slots above the lower edge.</summary>
    protected virtual float LineRowY(bool isTablet) => isTablet ? 150 : 120;
    protected abstract void OnRight();
    protected abstract void OnTimeOut();
    protected abstract void Load(GameMaterial material);

    protected override void OnCreated() => adjustUI(PlatformUtil.isIpad());

    protected override void OnFirstFrame()
    {
        if (!bTest) return;
        string sample = File.ReadAllText(GameCatalog.Find(SampleType).File).Replace("${base}", CommParameterAdapter.LocalService);
        Load(new GameMaterial(JsonReading.Parse(sample).At("data").At("materials").At(0)));
    }

    protected virtual void adjustUI(bool isTablet)
    {
        stave.Rect.SizeDelta = new(1000, isTablet ? 600 : 440);
        SetY(lineContainer, LineRowY(isTablet));
        PlaceButton(submitBtn.Object, isTablet);
        if (!isTablet) return;
        SetY(timeObj, -56);
        SetY(scoreObj, -56);
    }

    protected static void SetY(SceneObject node, float y) => node.Rect.AnchoredPosition = new(node.Rect.AnchoredPosition.x, y);

    protected static void PlaceButton(SceneObject button, bool isTablet)
    {
        SetY(button, isTablet ? 100 : 80);
        if (!isTablet) button.Transform.LocalScale = new(0.8f, 0.8f, 1);
    }

    // The material

    protected virtual void initData(JsonNode material, JsonNode questions)
    {
        resetData();
        // Nobody could answer a question in which no line belongs anywhere.
        dataList = [.. questions.Items().Select(Read).Where(question => question.data.target_area.Any(area => area.isCorrect == 1))];
        if (allCut == 0) throw new BadMaterialException(material == null ? "数据为空。。" : "数据异常。。");
        setUp();
    }

    /// <summary>Forgets the material and what was reached in it.</summary>
    public void resetData()
    {
        StopAllRoutines();
        (curIndex, passCut, score, curTime, totalTime, isJudged) = (0, 0, 0, 0, 0, true);
        dataList = [];
        RemoveLines();
    }

    protected void initData(GameMaterial material)
    {
        gameId = material.Settings.Text("game_id");
        JsonNode questions = material.Content.At("game_data");
        if (material.Settings != null && questions == null) log("数据问题");
        initData(material.Settings, questions);
    }

    static PlaceData Read(JsonNode question)
    {
        JsonNode content = question.At("material_data").At(0);
        return new()
        {
            question_id = question.Text("question_id"),
            data = new()
            {
                music_img = content.Text("music_img"),
                beat_img_url = content.Text("beat"),
                target_area = parseRargetData(content),
            },
        };
    }

    public static TargetArea[] parseRargetData(JsonNode question) => [.. question.At("target_area").Items().Select(TargetArea.Read)];

    public void setUp() => goCustom(curIndex);

    /// <summary>A question from its beginning.</summary>
    public void goCustom(int question)
    {
        if (question < 0 || question >= allCut) return;
        (curIndex, isJudged) = (question, false);
        curPlaceData = dataList[curIndex];
        DataEntity data = curPlaceData.data;
        log("重置考题........" + data.music_img);
        lit.Clear();
        ResetTime();
        resetScore();
        submitBtn.Object.Active = true;
        RemoveLines();
        int count = data.target_area.Count(area => area.isCorrect == 1);
        for (int i = 0; i < count; i++) AddLine((i - (count - 1) / 2f) * Math.Min(SlotSpacing, RowWidth / count));
        EnableSubmit();
        LoadImage(data.beat_img_url, beatImg);
        stave.Show(data.music_img, [.. data.target_area.Select(area => area.Place)]);
    }

    public static void LoadImage(string url, Image image) => MaterialPicture.Show(url, image);

    // Bar lines

    void RemoveLines()
    {
        curDragObj = null;
        lineContainer.removeAllChildren();
        lineObjList.Clear();
    }

    void AddLine(float x)
    {
        var line = new Line { Slot = Copy(lineItemObj, lineContainer.Transform) };
        line.Slot.Name = "line" + lineObjList.Count;
        line.Slot.Rect.AnchoredPosition = new(x, 0);
        line.Piece = line.Slot.getChildByName("line");
        line.Home = line.Piece.Rect.AnchoredPosition;
        line.Marker = line.Piece.getChildren()[0].getChildren()[0];
        line.SlotImage = line.Slot.getChildByName("Slot").Get<Image>();
        UIEventListener listener = UIEventListener.Get(line.Piece);
        listener.onBeginDrag = _ => OnBeginDrag(line);
        listener.onDrag = _ => OnDrag(line);
        listener.onEndDrag = _ => OnEndDrag(line);
        lineObjList.Add(line);
    }

    void OnBeginDrag(Line line)
    {
        if (IsClosed || Touches.Count > 1) return;
        curDragObj = line;
        line.Area = -1;
        Tween.Kill(line.Piece.Transform);
        line.Piece.Rect.SizeDelta = PieceSize;
        line.Slot.Transform.SetLast();
        line.Marker.Active = false;
        Tween.Kill(line.SlotImage);
        if (fadesSlots) line.SlotImage.Color = line.SlotImage.Color.WithAlpha(0);
        EnableSubmit();
    }

    void OnDrag(Line line)
    {
        if (curDragObj != line || IsClosed) return;
        // The game fills the screen. The line stands above the finger.
        Vector2 screen = new(Platform.ScreenWidth, Platform.ScreenHeight),
            finger = (Touches.PointerPosition - screen / 2) * (Rect.Size.y / screen.y);
        line.Piece.Transform.Position = Transform.ToWorldPoint((Vector3)(finger + new Vector2(0, PieceSize.y / 2)));
        foreach (int area in AreasUnder(line))
        {
            stave.Marks[area].Color = overColor;
            lit[area] = LitTime;
        }
    }

    void OnEndDrag(Line line)
    {
        if (curDragObj == line) Drop(line);
    }

    void Drop(Line line)
    {
        curDragObj = null;
        Dim(LitTime);
        int area = line.Area = AreasUnder(line).OrderByDescending(place => StandsIn(line, place)).FirstOrDefault(-1);
        if (area < 0) SendBack(line);
        else
        {
            Get<AudioSource>().PlayOnce(dropClip);
            line.Marker.Active = marksPlacedLines;
            line.Piece.Transform.Position = stave.Marks[area].Transform.Position;
            line.Piece.Rect.SizeDelta = stave.Marks[area].Rect.Size;
        }
        EnableSubmit();
    }

    /// <summary>The free places that the line touches, in the order of the material.</summary>
    IEnumerable<int> AreasUnder(Line line) => Enumerable.Range(0, stave.Marks.Count).Where(area =>
    {
        // The way is counted in pixels. In a small window that would reach the neighbouring places, so there it is not.
        float pixels = Math.Max(1, Platform.ScreenHeight / Rect.Size.y);
        Vector3 from = stave.Marks[area].Transform.ToLocalPoint(line.Piece.Transform.Position) * pixels;
        Vector2 size = stave.Marks[area].Rect.Size;
        return MathF.Abs(from.x) < size.x && MathF.Abs(from.y) < size.y && !lineObjList.Exists(other => other.Area == area);
    });

    /// <summary>Places may touch, and the line reaches those beside its own too.</summary>
    bool StandsIn(Line line, int area) =>
        MathF.Abs(stave.Marks[area].Transform.ToLocalPoint(line.Piece.Transform.Position).x) <= stave.Marks[area].Rect.Size.x / 2;

    void Dim(float seconds)
    {
        if (lit.Count == 0) return;
        foreach (int area in lit.Keys.ToArray())
        {
            if ((lit[area] -= seconds) > 0) continue;
            lit.Remove(area);
            stave.Marks[area].Color = Color.clear;
        }
    }

    static void SendBack(Line line)
    {
        line.Area = -1;
        line.Piece.Rect.SizeDelta = PieceSize;
        Tween.Kill(line.Piece.Transform);
        Tween.MoveAnchored(line.Piece.Rect, line.Home, Return).SetEase(Ease.OutCubic);
        line.Marker.Active = false;
        Tween.Fade(line.SlotImage, 1, 0.1f).SetDelay(0.5f);
    }

    public void resetPlace()
    {
        resetLines();
        resetScore();
    }

    public void resetLines()
    {
        curDragObj = null;
        foreach (Line line in lineObjList) SendBack(line);
        EnableSubmit();
    }

    // Judging

    public bool chekLinesPlace() => lineObjList.Count > 0 && lineObjList.TrueForAll(line => line.Area >= 0);
    public bool checkSuccess() => chekLinesPlace() && RightLines == lineObjList.Count;
    int RightLines => lineObjList.Count(line => line.Area >= 0 && curPlaceData.data.target_area[line.Area].isCorrect != 0);

    void EnableSubmit() => submitBtn.Interactable = chekLinesPlace();

    void resetScore() => ShowScore(0);

    void ShowScore(int points)
    {
        curScore = points;
        scoreText.Value = points.ToString(CultureInfo.InvariantCulture);
    }

    public void onSubmit()
    {
        if (IsClosed) return;
        if (!chekLinesPlace())
        {
            log("not________________Finish");
            return;
        }
        StopAllRoutines();
        if (checkSuccess()) Succeed();
        else OnWrong();
    }

    /// <summary>The lines in right places, in percent, rounded up.</summary>
    public int calcScore() => RightLines == 0 ? 0 : (100 * RightLines + lineObjList.Count - 1) / lineObjList.Count;

    /// <param name="mode">With 1, the right places are green.</param>
    public void showHint(int mode)
    {
        for (int i = 0; i < stave.Marks.Count; i++)
            stave.Marks[i].Color = mode == 1 && curPlaceData.data.target_area[i].isCorrect != 0 ? greenColor : hintColor;
    }

    protected void Succeed()
    {
        isJudged = true;
        ShowScore(calcScore());
        submitBtn.Object.Active = false;
        Get<AudioSource>().PlayOnce(rightClip);
        showHint(1);
        OnRight();
    }

    /// <summary>The clock runs on meanwhile.</summary>
    protected virtual void OnWrong()
    {
        ShowScore(calcScore());
        TellMistake();
        After(TimeToLook, resetPlace);
    }

    protected void TellMistake()
    {
        Get<AudioSource>().PlayOnce(wrongClip);
        PanelManager.ShowToast(1, "位置不正确。。", Object);
    }

    /// <summary>The older form of a result.</summary>
    protected void EndWithTimes(int status) => _onResultCallback(status, score, 0, passCut, allCut, 0, getResultData(), "", -1, 0);

    public string getResultData()
    {
        var result = new JsonObject { ["total_time"] = totalTime };
        if (ResultType == SeriesType) result["time_consumed"] = totalTime;
        (result["game_type"], result["game_id"]) = (ResultType, gameId);
        return result.ToJsonString();
    }

    // Time

    protected override void _BranchPlay() => mask.Active = false;
    protected override void _BranchPause() => mask.Active = true;
    public void Play() => IsPaused = false;
    public void Pause() => IsPaused = true;

    /// <summary>The question has all its time again.</summary>
    public void ResetTime()
    {
        curTime = 0;
        ShowTime();
    }

    void ShowTime() => timeText.Value = TimeFormat(ShownSeconds);

    protected override void OnFrame()
    {
        Dim(Time.Delta);
        if (!IsClosed)
        {
            curTime += Time.Delta;
            totalTime += Time.Delta;
            if (curTime > limite_time)
            {
                if (curDragObj != null) Drop(curDragObj);
                StopAllRoutines();
                isJudged = true;
                OnTimeOut();
            }
        }
        ShowTime();
    }

    public static string TimeFormat(int seconds) => ClockText.Of(seconds);
}
