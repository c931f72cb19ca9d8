using com.quorble.BGT.structs;

namespace CSGames;

public enum TiTaGameNodeCorrectStatus { None, Right, Wrong }

/// <summary>
/// A ball rolls along a path in step with the music. On each note an animal stands and jumps to let it pass; the child taps it in that
/// moment. Rests are meadow, where nobody stands.
/// </summary>
public sealed class TiTaGameMain : TimedGame
{
    const float Gap = 14, JumpHeight = 150, FallHeight = 420, PointsOfNote = 10;
    /// <summary>Around the place of a note: so near the ball must be for a tap, and there its animal begins to jump.</summary>
    const float collisionDis = 35;

    sealed class Node
    {
        public BeatRender Beat;
        public NotePicture Picture;
        public float X, Width;
        public SceneObject Object;
        public TiTaGameNodeCorrectStatus Status;
        public bool IsRest => Beat.isEmpty == 1;
    }

    [TemplateField] SceneObject contentObj, nodeContent, nodeObj, ballGo, ballImageObj, ballShadowObj, far;
    /// <summary>By <see cref="NotePicture"/>; the animals for whole, dotted half, half, quarter and eighth notes.</summary>
    [TemplateField] Sprite[] noteSprites = [], crySprites = [], animals = [];
    [TemplateField] AudioClip rightSound, wrongSound, resultSound;
    /// <summary>An eighth note needs room for a finger.</summary>
    [TemplateField] float wholeNoteWidth = 480;

    Node[] nodes = [];
    Vector2 contentOriPos, farOriPos;
    float bgtHeadTime, stripWidth;
    int curNodeIndex, curAniIndex;

    protected override void OnCreated() => (contentOriPos, farOriPos) = (contentObj.Rect.AnchoredPosition, far.Rect.AnchoredPosition);

    protected override void _InitData(JsonNode node)
    {
        JsonNode settings = SettingsOf(JsonReading.Parse(jsonDataStr));
        if (settings == null)
        {
            logError("数据问题");
            PanelManager.ShowToast(1, "数据出错");
        }
        isShowPreEmptyNote = settings.Int("haveEmptyBeat") != 0;
        LoadRound(settings, 100);
    }

    bool isShowPreEmptyNote;

    // The path

    protected override void ResetRound()
    {
        base.ResetRound();
        foreach (Node old in nodes) old.Object.Recycle();
        (curNodeIndex, curAniIndex) = (0, 0);
        BeatRender[] beats = Beats;
        int first = isShowPreEmptyNote ? Array.FindIndex(beats, beat => beat.measureRenderIndex >= 1) : Array.FindIndex(beats, beat => beat.isEmpty != 1);
        beats = beats[Math.Max(0, first)..];
        bgtHeadTime = beats.Length == 0 ? 0 : beats[0].beatOffsetTime;
        NotePicture[] pictures = NotePictures.Of(beats);
        string[] words = (scoreData.lyrics ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries);
        int word = 0;
        float x = 0;
        nodes = new Node[beats.Length];
        for (int i = 0; i < beats.Length; i++)
        {
            float width = wholeNoteWidth * (beats[i].isDotted == 1 ? 1.5f : 1) / beats[i].duration;
            nodes[i] = new Node { Beat = beats[i], Picture = pictures[i], X = x, Width = width };
            Draw(nodes[i], i, !nodes[i].IsRest && word < words.Length ? words[word++] : "");
            x += width + Gap;
        }
        stripWidth = x;
        MoveBall();
    }

    void Draw(Node node, int index, string word)
    {
        SceneObject made = node.Object = nodeObj.Spawn(nodeContent.Transform);
        made.Name = "Node_" + index;
        made.Rect.SizeDelta = new Vector2(node.Width, made.Rect.SizeDelta.y);
        made.Rect.AnchoredPosition = new Vector2(node.X, 0);
        made.Transform.Child(0).Object.Get<Image>().Sprite = noteSprites[(int)node.Picture];
        SceneObject animal = made.Transform.Child(1).Object;
        animal.Active = !node.IsRest;
        if (animal.Active) animal.Transform.Child(1).Object.Get<Image>().Sprite = animals[AnimalOf(node)];
        made.Transform.Child(4).Object.Get<Text>().Value = word;
        StrokePad pad = made.Get<StrokePad>();
        pad.Down = _ => OnNodePointDown(node);
    }

    static int AnimalOf(Node node) => node.Beat.duration switch { 1 => 0, 2 => node.Beat.isDotted == 1 ? 1 : 2, 4 => 3, _ => 4 };

    // Rolling

    /// <summary>Where the ball is when a note sounds lies that note, whatever the gaps between them.</summary>
    float BallX
    {
        get
        {
            int at = Array.FindLastIndex(nodes, node => node.Beat.beatOffsetTime <= timer);
            if (at < 0) return 0;
            Node node = nodes[at];
            float to = at + 1 < nodes.Length ? nodes[at + 1].X : stripWidth;
            return node.X + (to - node.X) * (timer - node.Beat.beatOffsetTime) / MathF.Max(0.01f, node.Beat.beatTime);
        }
    }

    void MoveBall()
    {
        float x = BallX, left = MathF.Max(0, bgtHeadTime - timer);
        // It bounces down in two hops while the music counts in.
        float fall = bgtHeadTime <= 0 ? 0 : left / bgtHeadTime, height = FallHeight * fall * MathF.Abs(MathF.Cos(MathF.PI * 1.5f * (1 - fall)));
        ballGo.Rect.AnchoredPosition = new Vector2(x - fall * 260, 0);
        ballImageObj.Rect.AnchoredPosition = new Vector2(0, height);
        ballImageObj.Transform.LocalEulerAngles = new Vector3(0, 0, -(x - fall * 260) * 1.1f);
        ballShadowObj.Transform.LocalScale = new Vector3(1 - 0.5f * fall, 1, 1);
        contentObj.Rect.AnchoredPosition = contentOriPos - new Vector2(x, 0);
        far.Rect.AnchoredPosition = farOriPos - new Vector2(x * 0.12f, 0);
    }

    protected override void PlayFrame()
    {
        MoveBall();
        float x = BallX;
        for (; curAniIndex < nodes.Length && x - nodes[curAniIndex].X > -collisionDis; curAniIndex++)
            if (!nodes[curAniIndex].IsRest) Jump(nodes[curAniIndex]);
        for (; curNodeIndex < nodes.Length && x - nodes[curNodeIndex].X > collisionDis; curNodeIndex++)
        {
            nodes[curNodeIndex].Object.Transform.Child(3).Object.Active = false;
            if (!nodes[curNodeIndex].IsRest && nodes[curNodeIndex].Status == TiTaGameNodeCorrectStatus.None)
                Mark(nodes[curNodeIndex], TiTaGameNodeCorrectStatus.Wrong);
        }
        if (curNodeIndex < nodes.Length && !nodes[curNodeIndex].IsRest && IsInArea(nodes[curNodeIndex]))
            nodes[curNodeIndex].Object.Transform.Child(3).Object.Active = true;
    }

    bool IsInArea(Node node) => MathF.Abs(BallX - node.X) < collisionDis;

    void Jump(Node node)
    {
        UiRect animal = node.Object.Transform.Child(1).Child(1).Object.Rect;
        Tween.MoveAnchoredY(animal, animal.AnchoredPosition.y + JumpHeight, 0.24f).SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack).OnEnd(() =>
        {
            // Who wasn't tapped lands on the ball.
            if (node.Status == TiTaGameNodeCorrectStatus.Wrong) animal.Transform.LocalScale = new Vector3(1.15f, 0.6f, 1);
        });
    }

    // Taps

    /// <summary>When the next note is to be tapped; for those who play by the clock.</summary>
    public (float Time, SceneObject Node)? Pending
    {
        get
        {
            int next = Array.FindIndex(nodes, curNodeIndex, node => !node.IsRest && node.Status == TiTaGameNodeCorrectStatus.None);
            return next < 0 ? null : (nodes[next].Beat.beatOffsetTime, nodes[next].Object);
        }
    }

    void OnNodePointDown(Node node)
    {
        if (!isGameing || node.IsRest || node.Status != TiTaGameNodeCorrectStatus.None) return;
        bool isRight = IsInArea(node);
        strokeSource.PlayOnce(isRight ? rightSound : wrongSound);
        Mark(node, isRight ? TiTaGameNodeCorrectStatus.Right : TiTaGameNodeCorrectStatus.Wrong);
    }

    void Mark(Node node, TiTaGameNodeCorrectStatus status)
    {
        node.Status = status;
        bool isRight = status == TiTaGameNodeCorrectStatus.Right;
        if (!isRight) node.Object.Transform.Child(0).Object.Get<Image>().Sprite = crySprites[(int)node.Picture];
        SceneObject mark = node.Object.Transform.Child(2).Child(isRight ? 0 : 1).Object;
        mark.Active = true;
        mark.Transform.LocalScale = Vector3.zero;
        Tween.Scale(mark.Transform, 1, 0.25f).SetEase(Ease.OutBack);
    }

    // The end

    protected override void ShowEndView()
    {
        music.Stop();
        strokeSource.PlayOnce(resultSound);
        int right = nodes.Count(node => node.Status == TiTaGameNodeCorrectStatus.Right);
        int empty = nodes.Count(node => node.IsRest);
        int wrong = nodes.Length - right - empty;
        int rate = Percent(right, right + wrong);
        string json = new JsonObject
        {
            ["Node_Wrong"] = wrong,
            ["Node_Right"] = right,
            ["Node_Empty"] = empty,
            ["ReplayNum"] = 0,
            ["Correct_Rate"] = rate,
            ["percentage"] = rate,
            ["time_consumed"] = totalTime,
        }.ToJsonString();
        if (ApplicationData.Instance.appType == Appersion.InstitutionEdition) _onResultCallback(0, (int)(right * PointsOfNote), 0, 1, 1, 0, json, "", -1, 0);
        else EndWithStars(StarsFor(rate), json);
    }
}
