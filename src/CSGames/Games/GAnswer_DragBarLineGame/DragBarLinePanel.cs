using System.Globalization;

namespace CSGames;

/// <summary>A melody has lost its bar lines. The child counts the beats and puts each line back between the notes.</summary>
public sealed partial class DragBarLinePanel : LittleGameBase, IPlaysAlone
{
    /// <param name="dragPos">Where the line was let go: from the staff in its slot's coordinates, from the tray in the staff's.</param>
    public delegate void OnDragFinish(DragLine line, int lineMode, Vector2 startPos, Vector2 dragPos);

    const float HeadWidth = 40;
    /// <summary>A line leaves the staff when it is let go less than so far above its slot.</summary>
    const float AboveSlot = 210;
    /// <summary>A line from the tray reaches the staff when it is let go less than so far below its middle.</summary>
    const float BelowStaff = 190;
    static readonly Color ink = Color.Parse("#33415C");
    static readonly Color redColor = Color.Parse("#FF1B1B");
    static readonly Color greenColor = Color.Parse("#51FF77");
    static readonly Color hintColor = Color.Parse("#E2941E");

    readonly record struct Interval(float Left, float Right)
    {
        public float Middle => (Left + Right) / 2;
        public bool Has(float x) => x >= Left && x <= Right;
    }

    sealed record Score(string Path, int[] Lines);

    [TemplateField] SceneObject good, great, perfect, error, hintButton, hintTextObj, barLineObj, onStaff;
    [TemplateField] Text timeText, starText, bottomText, fenziText, fenmuText;
    [TemplateField] Button bottomButton, videoPlayBtn;
    [TemplateField] DragMNCommonLayer dragMnCommonLayer;

    readonly List<Score> scores = [];
    readonly List<DragLine> lines = [];
    readonly List<SceneObject> hintLineList = [];
    /// <summary>From the end of a measure to the next one: where a line is drawn, and where one is missing.</summary>
    readonly List<Interval> drawn = [], missing = [];
    float[] notes = [];
    float timeSpend;
    bool isStartTiming;
    Tween feedback;
    Routine ending;

    public bool isAlone { get; set; }

    protected override bool IsUnderWay => true;

    public static DragBarLinePanel Create() => CreateHidden<DragBarLinePanel>(13);

    float leftLimtPos => dragMnCommonLayer.cursorOffsetWidth;
    UiRect StaffContent => dragMnCommonLayer.GetcontentNode().Rect;

    public static string URLtoLessonPath(string url, string lessonId, bool isMp4) => LessonUtil.URLtoLessonPath(url, lessonId, isMp4);

    protected override void OnCreated()
    {
        bottomButton.Clicked.Add(onBottomButtonClick);
        videoPlayBtn.Clicked.Add(VideoRePlay);
    }

    public void VideoRePlay() => PlayGuideVideo(guide_video_url);

    protected override void OnFirstFrame()
    {
        if (!isAlone) return;
        scores.Clear();
        foreach (string name in (string[])["demo", "kalimba_2", "test2"])
            scores.Add(new($"{Platform.PackagedFolder}/bgt/{name}.bgt", [1, 2, 3, 4]));
        setup(Flow.Retry);
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        if (baseData.inMiniGame) setGameData(node);
        else setData(node);
    }

    public void setData(JsonNode node)
    {
        ReadScores(node.At("game_data"));
        setup(scores.Count < 3 ? Flow.Retry : Flow.PassRate);
    }

    /// <summary>The list of mini-games mostly hands over the items themselves.</summary>
    public void setGameData(JsonNode items)
    {
        ReadScores(items is JsonArray ? items : items.At("game_data"));
        setup(Flow.AddUp);
    }

    void ReadScores(JsonNode items)
    {
        scores.Clear();
        foreach (JsonNode item in items.Items())
        {
            JsonNode material = item.At("material_data").At(0);
            string path = URLtoLessonPath(material.Text("bgt"), LessonData.Instance.getCurrentLessonId(), false);
            Score score = new(path, [.. material.At("line_index_arr").Items().Select(i => i.AsInt())]);
            // Nobody could finish a score that lacks no line.
            if (string.IsNullOrEmpty(path) || score.Lines.Length == 0) continue;
            // Scores of one name are one file here.
            int known = scores.FindIndex(other => other.Path == path);
            if (known < 0) scores.Add(score);
            else scores[known] = score;
        }
    }

    void setup(Flow flow)
    {
        if (scores.Count == 0) throw new InvalidDataException("No score lacks a bar line.");
        mode = flow;
        videoPlayBtn.Object.Active = guide_video_url != "";
        StopRoutine(ending);
        bottomButton.Object.Active = false;
        resetPassData();
        initScoreData(scores[0]);
        setGameStatus(true);
    }

    void initScoreData(Score score)
    {
        resetUI();
        dragMnCommonLayer.initUI();
        dragMnCommonLayer.setHiddenMeasureIndexArr(score.Lines);
        dragMnCommonLayer.initData(score.Path);
        dragMnCommonLayer.Reset();
        Measure(score.Lines);
        // The final bar line has no place, and a score without any could not be handed in without a line.
        initLineData(missing.Count > 0 ? missing.Count : score.Lines.Length);
        hintTextObj.Active = true;
        BeginAnswer();
    }

    void Measure(int[] wanted)
    {
        notes = [.. dragMnCommonLayer.getBeatWidthOffsetArr().Select(x => x + leftLimtPos)];
        float[] left = dragMnCommonLayer.getPreMeasureOffsetWidthArr(), right = dragMnCommonLayer.getMeasureOffsetWidthArr();
        drawn.Clear();
        missing.Clear();
        for (int m = 1; m < right.Length; m++)
            (wanted.Contains(m) ? missing : drawn).Add(new(left[m] + leftLimtPos, right[m] + leftLimtPos));
        foreach (int m in wanted.Where(m => m > 0 && m < right.Length))
            log($"小节线 {m}===={left[m] + leftLimtPos}===={right[m] + leftLimtPos}");
        fenziText.Value = dragMnCommonLayer.Numerator.ToString(CultureInfo.InvariantCulture);
        fenmuText.Value = dragMnCommonLayer.Denominator.ToString(CultureInfo.InvariantCulture);
    }

    void initLineData(int count)
    {
        var tray = (UiRect)barLineObj.Transform.Parent;
        float step = MathF.Min(barLineObj.Rect.Size.x, tray.Size.x / count);
        for (int i = 0; i < count; i++)
        {
            SceneObject slot = Copy(barLineObj, tray);
            slot.Name = "Slot" + (i + 1);
            slot.Active = true;
            slot.Rect.SetSize(slot.Rect.Size with { x = step });
            slot.Rect.AnchoredPosition = new Vector2(step * (i - (count - 1) / 2f), barLineObj.Rect.AnchoredPosition.y);
            DragLine line = slot.GetInChildren<DragLine>();
            (line.referRt, line.tragetRt, line.onDragFinish) = (slot.Rect, onStaff.Rect, onDragFinish);
            line.GoHome();
            lines.Add(line);
        }
    }

    void resetUI()
    {
        foreach (DragLine line in lines) DestroyNow(line.Object);
        foreach (SceneObject slot in barLineObj.Transform.Parent.Object.GetChilds().Where(slot => slot != barLineObj)) DestroyNow(slot);
        lines.Clear();
        ClearHints();
    }

    void ClearHints()
    {
        foreach (SceneObject hint in hintLineList) DestroyNow(hint);
        hintLineList.Clear();
    }

    void BeginAnswer()
    {
        HidePictures();
        foreach (DragLine line in lines) line.Show(ink, true);
        starText.Value = "00";
        timeSpend = 0;
        timeText.Value = "00:00";
        isStartTiming = true;
    }

    void HidePictures()
    {
        feedback?.Kill();
        foreach (SceneObject picture in new[] { good, great, perfect, error }) picture.Active = false;
    }

    // Playing and pausing

    protected override void _BranchPlay() => setGameStatus(true);
    protected override void _BranchPause() => setGameStatus(false);

    public void setGameStatus(bool isOn)
    {
        IsPaused = !isOn;
        foreach (DragLine line in lines) line.enableDrag = isOn;
        bottomButton.Interactable = isOn;
        dragMnCommonLayer.setEnableScroll(isOn);
    }

    protected override void OnFrame()
    {
        if (IsPaused || !isStartTiming) return;
        timeSpend += Time.Delta;
        timeText.Value = ClockText.Of(timeSpend);
    }

    /// <summary>The lines move along when the child scrolls the staff.</summary>
    protected override void OnLateFrame() => onStaff.Rect.AnchoredPosition = new Vector2(StaffContent.AnchoredPosition.x, 0);

    // Lines

    void onDragFinish(DragLine line, int lineMode, Vector2 startPos, Vector2 dragPos)
    {
        hintButton.Active = hintTextObj.Active = false;
        bool isOverStaff = lineMode == 1 ? dragPos.y >= AboveSlot : dragPos.y > -BelowStaff;
        float? place = isOverStaff ? calPosition(line, lineMode == 1 ? line.Transform.LocalPosition.x : dragPos.x) : null;
        if (place != null) line.PutOn(place.Value);
        else if (isOverStaff && lineMode == 1) line.PutOn(startPos.x);
        else line.GoHome();
        if (lines.TrueForAll(l => l.Place != null)) Offer(Step.Submit);
        else showBottomButtonAnim(false);
    }

    /// <summary>Between the notes at x or beside the note there; null where a line stands already.</summary>
    float? calPosition(DragLine line, float x)
    {
        if (x < leftLimtPos || x > StaffContent.Size.x || isErrorInterval(x)) return null;
        for (int i = 0; i < notes.Length; i++)
        {
            float head = notes[i], end = head + HeadWidth;
            var before = new Interval(i == 0 ? leftLimtPos : notes[i - 1] + HeadWidth, head);
            if (x < head) return calHasMore(line, before) ? null : x;
            if (x > end) continue;

            var after = new Interval(end, i + 1 < notes.Length ? notes[i + 1] : StaffContent.Size.x);
            bool isBeforeFree = !calHasMore(line, before), isAfterFree = !calHasMore(line, after);
            if (isBeforeFree && (x - head < end - x || !isAfterFree)) return before.Middle;
            return isAfterFree ? after.Middle : null;
        }
        return x;
    }

    bool calHasMore(DragLine line, Interval gap) =>
        lines.Exists(other => other != line && other.Place is float x && gap.Has(x)) || isErrorInterval(gap.Middle);

    /// <summary>Is a bar line drawn there?</summary>
    bool isErrorInterval(float x) => drawn.Exists(interval => interval.Has(x));

    // Judging

    void verifyResult()
    {
        isStartTiming = false;
        List<Interval> open = [.. missing];
        int right = 0;
        foreach (DragLine line in lines)
        {
            int place = open.FindIndex(interval => interval.Has(line.Place.Value));
            if (place >= 0)
            {
                open.RemoveAt(place);
                right++;
            }
            line.Show(place >= 0 ? greenColor : redColor, false);
        }
        if (right < lines.Count)
        {
            foreach (Interval interval in open) ShowHint(interval.Middle);
            if (open.Count > 0) BringIntoView(open[0].Middle);
            showResultAnimation(error, false, 0);
            return;
        }
        // Half a minute for each line, and then some.
        float late = timeSpend - 30 * lines.Count;
        (SceneObject picture, int score) = late <= 0 ? (perfect, 100) : late <= 30 ? (great, 80) : late <= 60 ? (good, 60) : (good, 0);
        showResultAnimation(picture, true, score);
    }

    void ShowHint(float x)
    {
        var hint = new SceneObject("Hint", typeof(UiRect));
        hint.Transform.SetParent(onStaff.Transform, false);
        hint.Rect.SizeDelta = new Vector2(8, 4 * DragMNCommonLayer.StaffSpace);
        hint.Transform.LocalPosition = new Vector3(x, 0);
        Image image = hint.Add<Image>();
        (image.Color, image.CatchesPointer) = (hintColor, false);
        hintLineList.Add(hint);
    }

    void BringIntoView(float x)
    {
        float width = dragMnCommonLayer.Rect.Size.x, seenAt = StaffContent.AnchoredPosition.x + x;
        if (seenAt >= 0 && seenAt <= width) return;
        float farthest = width - StaffContent.Size.x;
        Tween.MoveAnchoredX(StaffContent, MathF.Min(0, MathF.Max(farthest, width / 2 - x)), 0.5f);
    }

    void showResultAnimation(SceneObject picture, bool isRight, int score)
    {
        starText.Value = score.ToString(isRight ? "0" : "00", CultureInfo.InvariantCulture);
        CanvasGroup look = picture.GetOrAdd<CanvasGroup>();
        picture.Active = true;
        look.Alpha = 0;
        feedback = Tween.Fade(look, 1, 0.5f).OnEnd(() =>
        {
            feedback = Tween.Fade(look, 0, 0.5f).SetDelay(2).OnEnd(() => picture.Active = false);
            modeProcess(isRight, score);
        });
    }
}
