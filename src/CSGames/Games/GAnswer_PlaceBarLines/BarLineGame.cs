using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>A place in the picture for a bar line, or one that only looks like it. In parts of the picture, from its lower left corner.</summary>
public sealed class TargetArea
{
    public float x, y, width, height;
    public int isCorrect;
}

/// <summary>A picture of a score without its bar lines.</summary>
public sealed class PlaceData
{
    public string question_id = "", music_img = "", beat_img_url = "";
    public TargetArea[] target_area = [];
}

/// <summary>The child divides a score into bars: it puts each bar line between two notes and submits.</summary>
public abstract class BarLineGame : LittleGameBase
{
    const float SlotSpacing = 128, Return = 0.6f, TimeToLook = 1;
    static readonly Color hintColor = Color.Parse("#FBB03DAA"), greenColor = Color.Parse("#51FF77AA"), overColor = Color.Parse("#FFC93C66");
    static readonly Vector2 PieceSize = new(88, 96);

    /// <summary>A bar line with its slot below the picture.</summary>
    sealed class Line
    {
        public SceneObject Slot, Piece;
        /// <summary>The place where it lies, or -1.</summary>
        public int Area = -1;
    }

    // Set by the template
    public MarkedPicture stave;
    public SceneObject lineContainer, lineItemObj, mask;
    public Image beatImg;
    public Button submitBtn;
    public Text timeText, scoreText;
    public AudioClip rightClip, wrongClip, dropClip;

    protected PlaceData[] dataList = [];
    protected int curIndex, passCut, score, curScore;
    protected float curTime, totalTime;
    /// <summary>The host has paused the game, or has not begun it.</summary>
    bool isHeld = true;
    /// <summary>From the judgement until the next try.</summary>
    bool isJudged;
    readonly List<Line> lineObjList = [];
    Line curDragObj;

    bool isPause => isHeld || isJudged;
    protected int allCut => dataList.Length;
    protected static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    // What differs from game to game

    protected abstract JsonNode QuestionsOf(JsonNode material);
    /// <summary>Seconds for a question.</summary>
    protected abstract float limite_time { get; }
    protected virtual int ShownSeconds => (int)limite_time - (int)curTime;
    protected abstract void OnRight();
    protected abstract void OnTimeOut();

    // The material

    protected override void _InitData(JsonNode node)
    {
        StopAllRoutines();
        (curIndex, passCut, score, totalTime, isHeld) = (0, 0, 0, 0, true);
        dataList = [.. QuestionsOf(node).Items().Select(Read)];
        if (allCut > 0) PlayCurrent();
        else PanelManager.ShowToast(1, "数据异常。。", Object);
    }

    static PlaceData Read(JsonNode question)
    {
        JsonNode content = question.At("material_data").At(0);
        return new()
        {
            question_id = question.Text("question_id"),
            music_img = content.Text("music_img"),
            beat_img_url = content.Text("beat"),
            target_area = [.. content.At("target_area").Items().Select(area => new TargetArea
            {
                x = (float)area.Number("x"),
                y = (float)area.Number("y"),
                width = (float)area.Number("width"),
                height = (float)area.Number("height"),
                isCorrect = area.Int("isCorrect"),
            })],
        };
    }

    /// <summary>The current question from its beginning.</summary>
    protected void PlayCurrent()
    {
        (curTime, curDragObj, isJudged) = (0, null, false);
        PlaceData data = dataList[curIndex];
        ShowScore(0);
        submitBtn.Object.Active = true;
        lineContainer.removeAllChildren();
        lineObjList.Clear();
        int count = data.target_area.Count(area => area.isCorrect != 0);
        for (int i = 0; i < count; i++) AddLine((i - (count - 1) / 2f) * SlotSpacing);
        EnableSubmit();
        MaterialPicture.Show(data.beat_img_url, beatImg);
        stave.Show(data.music_img, [.. data.target_area.Select(area => new Rect(area.x, area.y, area.width, area.height))]);
    }

    // Bar lines

    void AddLine(float x)
    {
        var line = new Line { Slot = Copy(lineItemObj, lineContainer.Transform) };
        line.Slot.Name = "line" + lineObjList.Count;
        line.Slot.Rect.AnchoredPosition = new(x, 0);
        line.Piece = line.Slot.getChildByName("line");
        UIEventListener listener = UIEventListener.Get(line.Piece);
        listener.onBeginDrag = _ => OnBeginDrag(line);
        listener.onDrag = _ => OnDrag(line);
        listener.onEndDrag = _ => OnEndDrag(line);
        lineObjList.Add(line);
    }

    void OnBeginDrag(Line line)
    {
        if (isPause || Touches.Count > 1) return;
        curDragObj = line;
        line.Area = -1;
        Tween.Kill(line.Piece.Transform);
        line.Piece.Rect.SizeDelta = PieceSize;
        line.Slot.Transform.SetLast();
        EnableSubmit();
    }

    void OnDrag(Line line)
    {
        if (curDragObj != line) return;
        // The game fills the screen. The line stands above the finger.
        Vector2 screen = new(Platform.ScreenWidth, Platform.ScreenHeight), finger = (Touches.PointerPosition - screen / 2) * (Rect.Size.y / screen.y);
        line.Piece.Transform.Position = Transform.ToWorldPoint((Vector3)(finger + new Vector2(0, PieceSize.y / 2)));
        Light(AreaUnder(line));
    }

    void OnEndDrag(Line line)
    {
        if (curDragObj == line) Drop(line, AreaUnder(line));
    }

    void Drop(Line line, int area)
    {
        curDragObj = null;
        Light(-1);
        line.Area = area;
        if (area < 0) SendBack(line);
        else
        {
            Get<AudioSource>().PlayOnce(dropClip);
            line.Piece.Transform.Position = stave.Marks[area].Transform.Position;
            line.Piece.Rect.SizeDelta = new(PieceSize.x, stave.Marks[area].Rect.Size.y);
        }
        EnableSubmit();
    }

    /// <summary>The nearest free place that the line touches, or -1.</summary>
    int AreaUnder(Line line)
    {
        int nearest = -1;
        float distance = float.MaxValue;
        for (int i = 0; i < stave.Marks.Count; i++)
        {
            if (lineObjList.Exists(other => other.Area == i)) continue;
            Vector3 from = stave.Marks[i].Transform.ToLocalPoint(line.Piece.Transform.Position);
            Vector2 size = stave.Marks[i].Rect.Size;
            if (MathF.Abs(from.x) >= size.x || MathF.Abs(from.y) >= size.y || MathF.Abs(from.x) >= distance) continue;
            (nearest, distance) = (i, MathF.Abs(from.x));
        }
        return nearest;
    }

    void Light(int area)
    {
        for (int i = 0; i < stave.Marks.Count; i++) stave.Marks[i].Color = i == area ? overColor : Color.clear;
    }

    static void SendBack(Line line)
    {
        line.Area = -1;
        line.Piece.Rect.SizeDelta = PieceSize;
        Tween.Kill(line.Piece.Transform);
        Tween.MoveAnchored(line.Piece.Rect, Vector2.zero, Return).SetEase(Ease.OutCubic);
    }

    void resetLines()
    {
        foreach (Line line in lineObjList) SendBack(line);
        ShowScore(0);
        EnableSubmit();
    }

    // Judging

    bool IsComplete => lineObjList.Count > 0 && lineObjList.TrueForAll(line => line.Area >= 0);
    protected bool IsRight => IsComplete && RightLines == lineObjList.Count;
    int RightLines => lineObjList.Count(line => line.Area >= 0 && dataList[curIndex].target_area[line.Area].isCorrect != 0);

    void EnableSubmit() => submitBtn.Interactable = IsComplete;

    void ShowScore(int points)
    {
        curScore = points;
        scoreText.Value = points.ToString(CultureInfo.InvariantCulture);
    }

    public void onSubmit()
    {
        if (isPause || !IsComplete) return;
        int count = lineObjList.Count, right = RightLines;
        ShowScore((100 * right + count - 1) / count);
        isJudged = true;
        submitBtn.Interactable = false;
        if (right == count) StartRoutine(Succeed());
        else StartRoutine(ShowMistake());
    }

    IEnumerator Succeed()
    {
        Get<AudioSource>().PlayOnce(rightClip);
        for (int i = 0; i < stave.Marks.Count; i++) stave.Marks[i].Color = dataList[curIndex].target_area[i].isCorrect != 0 ? greenColor : Color.clear;
        foreach (Line line in lineObjList)
            Tween.MoveAnchoredY(line.Piece.Rect, line.Piece.Rect.AnchoredPosition.y + 18, 0.18f)
                .SetEase(Ease.OutQuad)
                .Loops(2, LoopKind.ThereAndBack);
        yield return Wait.Seconds(TimeToLook);
        submitBtn.Object.Active = false;
        OnRight();
    }

    IEnumerator ShowMistake()
    {
        Get<AudioSource>().PlayOnce(wrongClip);
        PanelManager.ShowToast(1, "位置不正确。。", Object);
        foreach (Line line in lineObjList) Tween.ShakeRotation(line.Piece.Transform, 0.4f, new Vector3(0, 0, 10), 20);
        yield return Wait.Seconds(TimeToLook);
        foreach (Line line in lineObjList) line.Piece.Transform.LocalEulerAngles = Vector3.zero;
        resetLines();
        isJudged = false;
    }

    // Time

    protected override void _BranchPlay() => mask.Active = isHeld = false;
    protected override void _BranchPause() => mask.Active = isHeld = true;

    protected override void OnFrame()
    {
        if (!isPause)
        {
            curTime += Time.Delta;
            totalTime += Time.Delta;
            if (curTime > limite_time)
            {
                if (curDragObj != null) Drop(curDragObj, AreaUnder(curDragObj));
                isJudged = true;
                OnTimeOut();
            }
        }
        int seconds = Math.Max(0, ShownSeconds);
        timeText.Value = string.Create(CultureInfo.InvariantCulture, $"{seconds / 60:D2}:{seconds % 60:D2}");
    }
}
