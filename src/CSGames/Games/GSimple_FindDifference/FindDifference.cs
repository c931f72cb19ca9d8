using System.Globalization;

namespace CSGames;

/// <summary>Two pictures that differ in a few places, or two tunes to compare, against the clock.</summary>
public sealed class FindDifference : LittleGameBase
{
    /// <summary>One item of the material.</summary>
    public sealed class DifferenceData
    {
        /// <summary>Its lower left corner and its size, in parts of the picture.</summary>
        public readonly record struct Area(float x, float y, float width, float height, float isCorrect);

        public Area[] area = [];
        public string type = "", imgLeft = "", imgRight = "", audioTopic = "", audioLeft = "", audioRight = "";
        public int answer, tips_num;
        public JsonNode options;
        public float count_down;
    }

    public sealed class ResultCall
    {
        /// <summary>1 until the game is won.</summary>
        public int status = 1;
        public float score;
        /// <summary>Seconds used.</summary>
        public float countDown;

        public string ToJson() => new JsonObject { ["status"] = status, ["score"] = score, ["countDown"] = countDown }.ToJsonString();
    }

    const string Tunes = "0", Pictures = "1";
    const int Points = 100;
    const float MissTime = 1;

    [TemplateField] SceneObject transGameArea, transFDLeft, transFDRight, transRightDifferenceArea, transErrorDifferenceArea;
    [TemplateField] SceneObject transPanelOptions, transPanelTipsNum, buttonOption, buttonTip;
    [TemplateField] Text textCurScore, textThenFind, hint;
    [TemplateField] Slider sliderSurplusTime;
    [TemplateField] SceneObject[] onlyPictures, onlyTunes;
    [TemplateField] string pictureHint, tuneHint;
    [TemplateField] Image mascot;
    [TemplateField] Sprite thinking, happy, sad, cheering;
    [TemplateField] AudioClip rightSound, wrongSound, wonSound, lostSound;

    DifferenceData curDifferenceData = new();
    ResultCall resultCall = new();
    /// <summary>The difference areas or option buttons, in the order in which they were made.</summary>
    readonly List<SceneObject> listBuffer = [];
    readonly HashSet<string> found = [];
    int score;
    bool isOver;

    int judgeSum => found.Count;

    RoundClock Clock => RoundClock.Of(this);

    int curScore
    {
        get => score;
        set => textCurScore.Value = Number(score = Math.Max(0, value));
    }

    static string Number(int value) => value.ToString(CultureInfo.InvariantCulture);

    public static FindDifference Create() => CreateHidden<FindDifference>(38);

    protected override void OnCreated()
    {
        foreach (SceneObject panel in (SceneObject[])[transFDLeft, transFDRight])
            ClickListener.Get(panel).onClickCarryEventData = (_, e) => OnMiss(e);
    }

    // The material

    public void SetData(string json)
    {
        log(json);
        Begin(GameMaterial.Read(json).Content);
    }

    protected override void _InitData(JsonNode node) => Begin(node);

    public static DifferenceData GetDifferenceData(JsonNode json)
    {
        JsonNode item = new GameMaterial(json).Entry;
        return new()
        {
            area =
            [
                .. item.At("area")
                    .Items()
                    .Select(a => new DifferenceData.Area(
                        Part(a, "x"), Part(a, "y"), Part(a, "width"), Part(a, "height"), Part(a, "isCorrect")))
            ],
            type = item.Text("type"),
            imgLeft = item.Text("imgLeft"),
            imgRight = item.Text("imgRight"),
            audioTopic = item.Text("audioTopic"),
            audioLeft = item.Text("audioLeft"),
            audioRight = item.Text("audioRight"),
            answer = item.Int("answer"),
            tips_num = item.Int("tips_num"),
            options = item.At("options"),
            count_down = RoundClock.TimeIn(item, "count_down"),
        };
    }

    static float Part(JsonNode node, string key) => (float)node.Number(key);

    void Begin(JsonNode material)
    {
        BranchStop();
        curDifferenceData = GetDifferenceData(material);
        if (curDifferenceData is { type: Pictures, area.Length: 0 }) throw new InvalidDataException("There is nothing to find.");
        resultCall = new();
        isOver = false;
        curScore = 0;
        ShowFound();
        React(thinking, null);

        bool isListening = curDifferenceData.type == Tunes;
        foreach (SceneObject part in onlyPictures) part.Active = !isListening;
        foreach (SceneObject part in onlyTunes) part.Active = isListening;
        hint.Value = isListening ? tuneHint : pictureHint;
        LayTips();
        Clock.Set(curDifferenceData.count_down, left => sliderSurplusTime.Value = left / curDifferenceData.count_down, OnTimeOver);
        if (isListening) LayTunes();
        else if (curDifferenceData.type == Pictures) LayPictures();
        BranchPause();
    }

    void LayTips()
    {
        foreach (SceneObject old in transPanelTipsNum.getChildren()) Destroy(old);
        for (int i = 0; i < curDifferenceData.tips_num; i++) Show(buttonTip, transPanelTipsNum).Get<Button>().Clicked.Add(OnTip);
    }

    static SceneObject Show(SceneObject template, SceneObject parent)
    {
        SceneObject copy = Copy(template, parent.Transform);
        copy.Name = template.Name;
        copy.Active = true;
        return copy;
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        if (isOver) return;
        Clock.Go();
        Get<CanvasGroup>().BlocksHits = true;
    }

    protected override void _BranchPause()
    {
        Clock.Rest();
        Get<CanvasGroup>().BlocksHits = false;
    }

    public void BranchStop()
    {
        Tween.Kill(this);
        foreach (SceneObject made in listBuffer) Destroy(made);
        listBuffer.Clear();
        found.Clear();
        Clock.Drop();
        Get<CanvasGroup>().BlocksHits = false;
    }

    void React(Sprite face, AudioClip sound)
    {
        Transform body = mascot.Transform;
        mascot.Sprite = face;
        Tween.Kill(body);
        body.LocalScale = Vector3.one;
        if (sound == null)
        {
            Liveliness.Breathe(body);
            return;
        }
        Get<AudioSource>().PlayOnce(sound);
        Liveliness.Hop(body).OnEnd(() => Liveliness.Breathe(body));
    }

    // Two pictures

    void LayPictures()
    {
        ShowPicture(transFDLeft, curDifferenceData.imgLeft);
        ShowPicture(transFDRight, curDifferenceData.imgRight);
    }

    void ShowPicture(SceneObject panel, string url)
    {
        DifferenceData data = curDifferenceData;
        Image picture = panel.Get<Image>();
        picture.Color = Color.white;
        ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(url), picture, false, () =>
        {
            // Another material may have come while the picture was on its way.
            if (this != null && data == curDifferenceData && !isOver) LayAreas(panel, picture.Sprite.Pixels.Size);
        });
    }

    /// <summary>Makes the picture as large as its frame allows and lays the areas on it.</summary>
    void LayAreas(SceneObject panel, Vector2 picture)
    {
        Vector2 frame = ((UiRect)panel.Transform.Parent).Size;
        Vector2 size = picture * MathF.Min(frame.x / picture.x, frame.y / picture.y);
        Place(panel, size, Vector2.zero);
        for (int i = 0; i < curDifferenceData.area.Length; i++)
        {
            DifferenceData.Area place = curDifferenceData.area[i];
            SceneObject area = Show(transRightDifferenceArea, panel);
            area.Name = Number(i);
            area.Rect.AnchoredPosition = new(size.x * place.x, size.y * place.y);
            area.Rect.SetSize(new(size.x * place.width, size.y * place.height));
            area.Get<Image>().Color = Color.white.WithAlpha(0);
            area.Get<Button>().Clicked.Add(() => FindRight(area.Name));
            listBuffer.Add(area);
            if (found.Contains(area.Name)) Mark(area);
        }
    }

    static void Place(SceneObject panel, Vector2 size, Vector2 pivot)
    {
        panel.Rect.Pivot = pivot;
        panel.Rect.SetSize(size);
        panel.Rect.AnchoredPosition = new(size.x * (pivot.x - 0.5f), size.y * (pivot.y - 0.5f));
    }

    void FindRight(string name)
    {
        if (isOver || !found.Add(name)) return;
        foreach (SceneObject area in listBuffer.Where(area => area.Name == name)) Mark(area);
        curScore += Points;
        resultCall.score = curScore;
        ShowFound();
        if (judgeSum == curDifferenceData.area.Length) Win();
        else React(happy, rightSound);
    }

    /// <summary>The frame lands on the difference and throws a few stars.</summary>
    static void Mark(SceneObject area)
    {
        area.Get<Image>().Color = Color.white;
        area.Get<Button>().Clicked.RemoveAll();
        area.Transform.Find("Sparks").Object.Active = true;
        area.Transform.LocalScale = new(1.5f, 1.5f, 1);
        Tween.Scale(area.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    void ShowFound() => textThenFind.Value = $"{Number(judgeSum)}/{Number(curDifferenceData.area.Length)}";

    /// <summary>A tap on a picture beside all differences.</summary>
    void OnMiss(PointerEvent pointer)
    {
        if (isOver || curDifferenceData.type != Pictures) return;
        curScore -= Points;
        React(sad, wrongSound);
        SceneObject mark = Show(transErrorDifferenceArea, transGameArea);
        if (UiSpace.ScreenToWorld(transGameArea.Rect, pointer.Position, pointer.PressCamera, out Vector3 place))
            mark.Transform.Position = place;
        Tween.ShakePosition(mark.Transform, 0.35f, new(0.1f, 0, 0));
        Destroy(mark, MissTime);
    }

    /// <summary>Shows one that is still hidden.</summary>
    void OnTip()
    {
        if (curDifferenceData.type == Pictures && listBuffer.FindLast(area => !found.Contains(area.Name)) is SceneObject hidden)
            FindRight(hidden.Name);
    }

    // Two tunes

    void LayTunes()
    {
        LayTune(transFDLeft, curDifferenceData.audioLeft);
        LayTune(transFDRight, curDifferenceData.audioRight);
        string[] options = [.. curDifferenceData.options.Items().Select(option => option.AsText())];
        for (int i = 0; i < options.Length; i++)
        {
            bool isAnswer = LookAlikes.IsRight(i, curDifferenceData.answer, options);
            SceneObject button = Show(buttonOption, transPanelOptions);
            button.GetInChildren<Text>().Value = options[i];
            button.Get<Button>().Clicked.Add(() => Answer(button, isAnswer));
            listBuffer.Add(button);
        }
    }

    void LayTune(SceneObject panel, string url)
    {
        Place(panel, new(200, 200), new(0.5f, 0.5f));
        panel.Get<Image>().Color = Color.clear;
        PlayBtnVoice waves = panel.GetInChildren<PlayBtnVoice>();
        UiEvent clicked = panel.GetOrAdd<Button>().Clicked;
        clicked.RemoveAll();
        clicked.Add(() =>
        {
            // The end of the tune before stops its waves first.
            AudioManager.Instance.PlayUrl(LessonUtil.SourceOf(url), null, () => { if (waves != null) waves.Stop(); });
            waves.Play();
        });
    }

    void Answer(SceneObject button, bool isRight)
    {
        if (isOver) return;
        if (!isRight)
        {
            log("错误");
            React(sad, wrongSound);
            Liveliness.Shake(button.Transform);
            return;
        }
        resultCall.score = curScore = Points;
        Win();
    }

    // The end

    void Win()
    {
        log("所有不同查找完毕");
        End(0, cheering, wonSound);
    }

    void OnTimeOver()
    {
        bool isWon = curDifferenceData.type != Tunes && judgeSum == curDifferenceData.area.Length;
        End(isWon ? 0 : 1, sad, lostSound);
    }

    void End(int status, Sprite face, AudioClip sound)
    {
        isOver = true;
        resultCall.status = status;
        resultCall.countDown = Clock.Length - Clock.Left;
        string json = resultCall.ToJson();
        log(json);
        AudioManager.Instance.StopMp3();
        BranchPause();
        BranchStop();
        React(face, sound);
        _onResultCallback(status, 0, 0, 0, 0, 0, json, "", -1, 0);
    }
}
