using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>A melody has lost its bar lines. The child counts the beats and puts each line back between the notes.</summary>
public sealed partial class DragBarLinePanel : LittleGameBase
{
    const float LineSpace = 30, NoteWidth = 50;
    /// <summary>The first note stands here; the clef and the time come before it.</summary>
    const float leftLimtPos = 150;
    const float HeadWidth = 40;
    /// <summary>So far from the middle of the staff a line still falls on it.</summary>
    const float Reach = 150;
    static readonly Color ink = Color.Parse("#33415C");
    static readonly Color redColor = Color.Parse("#FF1B1B");
    static readonly Color greenColor = Color.Parse("#2FCB5B");
    static readonly Color hintColor = Color.Parse("#E2941E");

    readonly record struct Interval(float Left, float Right)
    {
        public float Middle => (Left + Right) / 2;
        public bool Has(float x) => x >= Left && x <= Right;
    }

    sealed record Score(string Path, int[] Lines);

    [TemplateField] SceneObject good, great, perfect, error, hintTextObj, barLineObj, onStaff;
    [TemplateField] Text timeText, starText, bottomText, fenziText, fenmuText;
    [TemplateField] Button bottomButton, videoPlayBtn;
    [TemplateField] MusicalNotationGameLayer strip;

    readonly List<Score> scores = [];
    readonly List<DragLine> lines = [];
    readonly List<SceneObject> hintLineList = [];
    /// <summary>From the end of a measure to the next one: where a line is drawn, and where one is missing.</summary>
    readonly List<Interval> drawn = [], missing = [];
    float[] notes = [];
    Score current;
    float timeSpend;
    bool isPlaying, isStartTiming;
    Tween feedback;

    protected override void OnCreated()
    {
        bottomButton.Clicked.Add(OnBottomButton);
        videoPlayBtn.Clicked.Add(() => PlayGuideVideo(guide_video_url));
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        scores.Clear();
        foreach (JsonNode item in (baseData.inMiniGame ? node : node.At("game_data")).Items())
        {
            JsonNode material = item.At("material_data").At(0);
            string path = LessonUtil.URLtoLessonPath(material.Text("bgt"), false);
            if (string.IsNullOrEmpty(path)) continue;
            // Scores of one name are one file here.
            scores.RemoveAll(score => score.Path == path);
            scores.Add(new(path, [.. material.At("line_index_arr").Items().Select(i => i.AsInt())]));
        }
        videoPlayBtn.Object.Active = guide_video_url != "";
        feedback?.Kill();
        BeginFlow();
        if (scores.Count > 0) Prepare(scores[0]);
        SetPlaying(false);
    }

    void Prepare(Score score)
    {
        current = score;
        ClearLines();
        strip.initUI(NoteWidth, LineSpace, 0, 0, false, leftLimtPos, false, true, false);
        strip.hiddenCursorNode(true);
        strip.GetScrollViewNode().getChildByName("Scrollbar Horizontal").Active = false;
        strip.setHiddenMeasureIndexArr(score.Lines);
        strip.initData(score.Path);
        strip.changeTrack(0);
        Measure(strip.getTrackRender(0), score.Lines);
        LayLines(score.Lines.Length);
        BeginAnswer();
    }

    void Measure(TrackRender track, int[] wanted)
    {
        notes = [.. track.beatRenderArr.Take(track.beatRenderLength).Select(beat => beat.beatOffsetWidth + leftLimtPos)];
        drawn.Clear();
        missing.Clear();
        for (int m = 1; m < track.measureRenderLength; m++)
        {
            MeasureRender measure = track.measureRenderArr[m];
            var interval = new Interval(notes[measure.beatOffsetLength - 1] + HeadWidth, measure.measureOffsetWidth + leftLimtPos);
            (wanted.Contains(m) ? missing : drawn).Add(interval);
        }
        fenziText.Value = track.measureRenderArr[0].numerator.ToString(CultureInfo.InvariantCulture);
        fenmuText.Value = track.measureRenderArr[0].denominator.ToString(CultureInfo.InvariantCulture);
    }

    void LayLines(int count)
    {
        Transform tray = barLineObj.Transform.Parent;
        float step = barLineObj.Rect.Size.x;
        for (int i = 0; i < count; i++)
        {
            SceneObject slot = Copy(barLineObj, tray);
            slot.Name = "Slot" + (i + 1);
            slot.Active = true;
            slot.Rect.AnchoredPosition = new Vector2(step * (i - (count - 1) / 2f), barLineObj.Rect.AnchoredPosition.y);
            DragLine line = slot.GetInChildren<DragLine>();
            line.Object.GetOrAdd<Carried>().Dropped = _ => Drop(line);
            lines.Add(line);
        }
    }

    void ClearLines()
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
        foreach (SceneObject picture in new[] { good, great, perfect, error }) picture.Active = false;
        foreach (DragLine line in lines) line.Show(ink, true);
        hintTextObj.Active = true;
        bottomButton.Object.Active = false;
        starText.Value = "0";
        timeSpend = 0;
        timeText.Value = "00:00";
        isStartTiming = true;
    }

    // Playing and pausing

    protected override void _BranchPlay() => SetPlaying(true);
    protected override void _BranchPause() => SetPlaying(false);

    void SetPlaying(bool isOn)
    {
        isPlaying = isOn;
        Object.GetOrAdd<CanvasGroup>().BlocksHits = isOn;
        strip.setEnableScroll(isOn);
    }

    protected override void OnFrame()
    {
        if (!isPlaying || !isStartTiming) return;
        timeSpend += Time.Delta;
        timeText.Value = string.Create(CultureInfo.InvariantCulture, $"{(int)timeSpend / 60:00}:{(int)timeSpend % 60:00}");
    }

    /// <summary>The lines move along when the child scrolls the staff.</summary>
    protected override void OnLateFrame() => onStaff.Rect.AnchoredPosition = new Vector2(strip.GetcontentNode().Rect.AnchoredPosition.x, 0);

    // Lines

    void Drop(DragLine line)
    {
        hintTextObj.Active = false;
        Vector3 at = onStaff.Transform.ToLocalPoint(line.Transform.Position);
        float? place = MathF.Abs(at.y) > Reach ? null : FindPlace(line, at.x) ?? line.Place;
        if (place == null) line.GoHome();
        else line.PutOn(onStaff.Transform, place.Value);
        if (lines.TrueForAll(l => l.Place != null)) Offer(Step.Submit);
        else bottomButton.Object.Active = false;
    }

    /// <summary>Between the notes at x or beside the note there; null where a line stands already.</summary>
    float? FindPlace(DragLine line, float x)
    {
        if (x < leftLimtPos || drawn.Exists(interval => interval.Has(x))) return null;
        for (int i = 0; i < notes.Length; i++)
        {
            float head = notes[i], end = head + HeadWidth;
            var before = new Interval(i == 0 ? leftLimtPos : notes[i - 1] + HeadWidth, head);
            if (x < head) return IsTaken(line, before) ? null : x;
            if (x > end) continue;

            var after = new Interval(end, i + 1 < notes.Length ? notes[i + 1] : strip.GetcontentNode().Rect.Size.x);
            bool isBeforeFree = !IsTaken(line, before), isAfterFree = !IsTaken(line, after);
            if (isBeforeFree && (x - head < end - x || !isAfterFree)) return before.Middle;
            return isAfterFree ? after.Middle : null;
        }
        return x;
    }

    bool IsTaken(DragLine line, Interval gap) =>
        lines.Exists(other => other != line && other.Place is float x && gap.Has(x)) || drawn.Exists(interval => interval.Has(gap.Middle));

    // Judging

    void Submit()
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
            ShowResult(error, false, 0);
            return;
        }
        // Half a minute for each line, and then some.
        float late = timeSpend - 30 * lines.Count;
        (SceneObject picture, int score) = late <= 0 ? (perfect, 100) : late <= 30 ? (great, 80) : late <= 60 ? (good, 60) : (good, 0);
        ShowResult(picture, true, score);
    }

    void ShowHint(float x)
    {
        var hint = new SceneObject("Hint", typeof(UiRect));
        hint.Transform.SetParent(onStaff.Transform, false);
        hint.Rect.SizeDelta = new Vector2(8, 4 * LineSpace);
        hint.Transform.LocalPosition = new Vector3(x, 0);
        Image image = hint.Add<Image>();
        (image.Color, image.CatchesPointer) = (hintColor, false);
        hintLineList.Add(hint);
    }

    void ShowResult(SceneObject picture, bool isRight, int score)
    {
        starText.Value = score.ToString(CultureInfo.InvariantCulture);
        StgComm.AudioManager.Instance.PlayOneShot(Platform.PackagedFolder + (isRight ? "/mp3/Game/PianoGame/ohYeah.mp3" : "/mp3/Game/PianoGame/uhOh.mp3"));
        CanvasGroup look = picture.GetOrAdd<CanvasGroup>();
        picture.Active = true;
        look.Alpha = 0;
        feedback = Tween.Fade(look, 1, 0.5f).OnEnd(() => GoOn(isRight, score));
    }
}
