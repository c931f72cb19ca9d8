using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// A ball rolls along a path in step with the music. On each note an animal stands and jumps to let it pass; the child taps it in that
/// moment. Rests are meadow, where nobody stands.
/// </summary>
public sealed partial class TiTaGameMain : TimedGame
{
    const float jumpHigth = 300, FallHeight = 420, FallWay = 260;
    /// <summary>Degrees a second.</summary>
    const float Spin = 300;
    /// <summary>On a piece of the path, from its left end.</summary>
    const float AnimalX = 44, WordMargin = 4;
    /// <summary>Seconds that the ball rolls on behind the last note.</summary>
    const float RollOut = 0.6f;
    /// <summary>Seconds before its note at which an animal begins to jump.</summary>
    const float JumpLead = 0.1f;
    /// <summary>Seconds before and after its note at which an animal can be tapped; where the ball rolls slowly, layout units.</summary>
    const float TimeToTap = 0.2f, WayToTap = 35;

    [TemplateField] SceneObject contentObj, nodeContent, nodeObj, ballGo, ballImageObj, ballShadowObj, far;
    /// <summary>By <see cref="RhythmGameNoteType"/>; the animals by <see cref="TiTaGameNodeAnimal"/>, from the mouse on.</summary>
    [TemplateField] Sprite[] noteSprites = [], rightSprites = [], crySprites = [], animals = [];
    [TemplateField] AudioClip rightSound, wrongSound;
    [TemplateField] Color rightInk;

    TiTaGameNodeData[] nodes = [];
    /// <summary>Those with an animal, as the judge counts them, and the one that shows that it can be tapped now.</summary>
    TiTaGameNodeData[] asked = [];
    TiTaGameNodeData due;
    StrokeJudge judge;
    Vector2 contentOriPos, farOriPos;
    float bgtHeadTime, stripWidth, shortestStrip;
    int curNodeIndex, curAniIndex;
    bool isShowPreEmptyNote;

    protected override void OnCreated()
    {
        (contentOriPos, farOriPos) = (contentObj.Rect.AnchoredPosition, far.Rect.AnchoredPosition);
        shortestStrip = nodeContent.Rect.SizeDelta.x;
    }

    protected override string ScoreInPlaceOfMissing => Platform.PackagedFolder + "/bgt/demo.bgt";
    float ballSpeed => stripWidth / (scoreData.totalTime - bgtHeadTime);
    static TiTaGameStatus Status
    {
        get => TiTaGameController.Instance.gameStatus;
        set => TiTaGameController.Instance.gameStatus = value;
    }

    public static TiTaGameMain Create() => CreateHidden<TiTaGameMain>(33);

    protected override void _InitData(JsonNode node) => Take(node);

    public void setData(string material) => Take(GameMaterial.Read(material).Content);

    void Take(JsonNode content)
    {
        if (content == null) throw new InvalidDataException("数据问题");
        JsonNode settings = GameMaterial.EntryOf(content) ?? throw new BadMaterialException("数据出错");
        isShowPreEmptyNote = settings.Int("haveEmptyBeat") != 0;
        InitBGTData(ConvertLessionUrl(settings.Text("bgt")), ConvertLessionUrl(settings.Text("bgMusic")));
    }

    /// <summary>Makes the path of a score and waits at its start.</summary>
    /// <param name="bgtPath">Local files.</param>
    public void InitBGTData(string bgtPath, string bgMusicPath)
    {
        if (!File.Exists(bgMusicPath))
        {
            logError("没有背景乐");
            log("Mp3 is not exist");
        }
        LoadRound(bgtPath, bgMusicPath, 100);
    }

    public override void StartPlayGame()
    {
        base.StartPlayGame();
        if (isGameing && Status == TiTaGameStatus.Prepare) Platform.Vibrate();
        if (isGameing) Status = TiTaGameStatus.Playing;
        Tween.Resume(nodeContent);
    }

    public override void PausePlayGame()
    {
        logError("BranchPause");
        base.PausePlayGame();
        if (Status != TiTaGameStatus.Prepare) Status = TiTaGameStatus.Pause;
        Tween.Pause(nodeContent);
    }

    public void OnPlayBackGroundMusic() => PlayBGMusic();
    public void OnPauseBackGroundMusic() => PauseBGMusic();

    // The score itself, for listening to it in place of its music

    public void InitMidiPlayer() => VDMiDiManager.Instance.InitMiDiPlayer();
    public void OnPlayMiDi() => VDMiDiManager.Instance.PlayMidiAtTime(0);
    public void OnStopMiDi() => VDMiDiManager.Instance.StopMiDiPlayer();
    public void OnFreeMiDiPlayer() => com.quorble.Midi.MidiPlayer.free();

    // The path

    protected override void ResetRound()
    {
        base.ResetRound();
        foreach (TiTaGameNodeData old in nodes) old.Object.Recycle();
        Tween.Kill(nodeContent);
        (curNodeIndex, curAniIndex, due, Status) = (0, 0, null, TiTaGameStatus.Prepare);
        resultPanelObj.Object.Active = false;
        totalTime = scoreData.totalTime + RollOut;
        BeatRender[] beats = Beats;
        int first = isShowPreEmptyNote
            ? Array.FindIndex(beats, beat => beat.measureRenderIndex >= 1)
            : Array.FindIndex(beats, beat => beat.isEmpty != 1);
        beats = beats[Math.Max(0, first)..];
        bgtHeadTime = beats.Length == 0 ? 0 : beats[0].beatOffsetTime;
        // A syllable may be held over several notes. Words of another track go to the notes one by one.
        bool hasOwnWords = Array.Exists(Beats, beat => !string.IsNullOrEmpty(beat.lyrics));
        string[] words = (scoreData.lyrics ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries);
        int word = 0;
        stripWidth = MathF.Max(shortestStrip, TiTaGameNodeData.RoomFor(beats));
        nodeContent.Rect.SizeDelta = new Vector2(stripWidth, 0);
        nodes = TiTaGameNodeData.SetNodePostionData(beats, stripWidth);
        foreach (TiTaGameNodeData node in nodes) node.IsHeldOn = Stroke.IsTied(scoreData.trackRenderArr[0], node.Beat.beatRenderIndex);
        asked = [.. nodes.Where(node => !node.isEmpty)];
        float toTap = MathF.Max(TimeToTap, WayToTap / ballSpeed);
        // The ball comes down to the first one more slowly than it rolls.
        float toTapFirst = MathF.Max(toTap, WayToTap / FallWay * bgtHeadTime);
        judge = new([.. asked.Select(node => node.Beat.beatOffsetTime)],
            [.. asked.Select(node => new StrokeWindow(node == nodes[0] ? toTapFirst : toTap, toTap))]);
        for (int i = 0; i < nodes.Length; i++) DrawStaveOnNodeContent(nodes[i], i, WordOf(nodes[i]));
        MoveBall();

        string WordOf(TiTaGameNodeData node)
        {
            if (node.isEmpty) return "";
            if (hasOwnWords) return node.Beat.lyrics ?? "";
            return word < words.Length ? words[word++] : "";
        }
    }

    void DrawStaveOnNodeContent(TiTaGameNodeData node, int index, string word)
    {
        SceneObject made = node.Object = nodeObj.Spawn(nodeContent.Transform);
        made.Name = "Node_" + index;
        made.Rect.SizeDelta = new Vector2(node.contentSize_x, made.Rect.SizeDelta.y);
        made.Rect.AnchoredPosition = new Vector2(node.pos_x, 0);
        made.Transform.Child(0).Object.Get<Image>().Sprite = noteSprites[(int)node.nodeSpriteType];
        int first = nodes[0].Beat.beatRenderIndex;
        SignsOf(node).Show(node.nodeSpriteType, scoreData.trackRenderArr[0], first + index, beat => nodes[beat - first].pos_x);
        Transform animal = made.Transform.Child(1);
        animal.Object.Active = !node.isEmpty;
        UiRect shadow = animal.Child(0).Object.Rect;
        shadow.SizeDelta = new Vector2(GetAnimalShadowWidth(node.nodeAnimalType), shadow.SizeDelta.y);
        if (!node.isEmpty) animal.Child(1).Get<Image>().Sprite = animals[(int)node.nodeAnimalType - 1];
        if (node.nodeAnimalType == TiTaGameNodeAnimal.Ani_Mouse) animal.Child(1).Object.Rect.SizeDelta *= 0.68f;
        Write(word, made.Transform.Child(4).Object.Get<Text>(), node.contentSize_x);
        made.Get<StrokePad>().Down = _ => Judge(node);
    }

    /// <summary>Below the animal, and as far to the right as the piece of the path goes.</summary>
    static void Write(string word, Text text, float room)
    {
        text.Value = word;
        float left = MathF.Max(WordMargin, AnimalX - text.PreferredWidth / 2);
        text.Object.setPositionX(left);
        text.Object.setContentSizeX(room - WordMargin - left);
    }

    static NoteSigns SignsOf(TiTaGameNodeData node) => node.Object.Transform.Child(0).Object.GetInChildren<NoteSigns>();

    public static float GetAnimalShadowWidth(TiTaGameNodeAnimal animal) => animal switch
    {
        TiTaGameNodeAnimal.Ani_Mouse => 60,
        TiTaGameNodeAnimal.Ani_Horse => 120,
        TiTaGameNodeAnimal.Ani_Cat => 90,
        TiTaGameNodeAnimal.Ani_Sheep => 100,
        TiTaGameNodeAnimal.Ani_Cow => 180,
        _ => 0,
    };

    // Rolling

    /// <summary>The ball is on each note at that note's time, whatever the gaps between them.</summary>
    float BallX
    {
        get
        {
            int at = Array.FindLastIndex(nodes, node => node.Beat.beatOffsetTime <= timer);
            if (at < 0) return (timer - bgtHeadTime) * ballSpeed;
            TiTaGameNodeData node = nodes[at];
            float to = at + 1 < nodes.Length ? nodes[at + 1].pos_x : stripWidth;
            return node.pos_x + (to - node.pos_x) * (timer - node.Beat.beatOffsetTime) / MathF.Max(0.01f, node.Beat.beatTime);
        }
    }

    void MoveBall()
    {
        float x = MathF.Max(0, BallX), left = MathF.Max(0, bgtHeadTime - timer);
        // It bounces down in two hops while the music counts in.
        float fall = left / MathF.Max(0.01f, bgtHeadTime), height = FallHeight * fall * MathF.Abs(MathF.Cos(MathF.PI * 1.5f * (1 - fall)));
        ballGo.Rect.AnchoredPosition = new Vector2(x - fall * FallWay, 0);
        ballImageObj.Rect.AnchoredPosition = new Vector2(0, height);
        ballImageObj.Transform.LocalEulerAngles = new Vector3(0, 0, -Spin * timer);
        ballShadowObj.Transform.LocalScale = new Vector3(1 - 0.5f * fall, 1, 1);
        contentObj.Rect.AnchoredPosition = contentOriPos - new Vector2(x, 0);
        far.Rect.AnchoredPosition = farOriPos - new Vector2(x * 0.12f, 0);
    }

    protected override void PlayFrame()
    {
        MoveBall();
        for (; curAniIndex < nodes.Length && timer >= nodes[curAniIndex].Beat.beatOffsetTime - JumpLead; curAniIndex++)
            if (!nodes[curAniIndex].isEmpty) PlayAniJumpAnimation(nodes[curAniIndex]);
        while (judge.TryMiss(timer, out int missed))
            if (asked[missed].isCorrect == TiTaGameNodeCorrectStatus.None) ResetNodeUI(asked[missed], TiTaGameNodeCorrectStatus.Wrong);
        while (curNodeIndex < nodes.Length && HasPassed(nodes[curNodeIndex])) curNodeIndex++;
        ShowDue(judge.Meant(timer) is >= 0 and var meant ? asked[meant] : null);
    }

    /// <summary>Nothing more can come for it.</summary>
    bool HasPassed(TiTaGameNodeData node) =>
        node.isEmpty ? timer > node.Beat.beatOffsetTime : node.isCorrect != TiTaGameNodeCorrectStatus.None;

    void ShowDue(TiTaGameNodeData next)
    {
        if (next == due) return;
        if (due != null) CueOf(due).Active = false;
        due = next;
        if (due != null) CueOf(due).Active = true;
    }

    static SceneObject CueOf(TiTaGameNodeData node) => node.Object.Transform.Child(3).Object;

    void PlayAniJumpAnimation(TiTaGameNodeData node)
    {
        UiRect animal = node.Object.Transform.Child(1).Child(1).Object.Rect;
        UiRect shadow = node.Object.Transform.Child(1).Child(0).Object.Rect;
        float crossing = node.contentSize_x / ballSpeed;
        Tween.Size(shadow, new Vector2(shadow.SizeDelta.x / 2, shadow.SizeDelta.y), crossing / 2)
            .Loops(2, LoopKind.ThereAndBack).SetId(nodeContent);
        Tween.MoveAnchoredY(animal, animal.AnchoredPosition.y + jumpHigth, (crossing + 0.1f) / 2)
            .SetEase(Ease.OutQuad)
            .Loops(2, LoopKind.ThereAndBack)
            .SetId(nodeContent)
            .OnEnd(() =>
            {
                // Who wasn't tapped lands flat.
                if (node.isCorrect == TiTaGameNodeCorrectStatus.Wrong) animal.Transform.LocalScale = new Vector3(1, 0.5f, 1);
            });
    }

    // Taps

    /// <summary>When the next note is to be tapped; for those who play by the clock.</summary>
    public (float Time, SceneObject Node)? Pending
    {
        get
        {
            int next = Array.FindIndex(nodes, curNodeIndex, node => !node.isEmpty && node.isCorrect == TiTaGameNodeCorrectStatus.None);
            return next < 0 ? null : (nodes[next].Beat.beatOffsetTime, nodes[next].Object);
        }
    }

    public void OnNodePointDown(PointerEvent e) => OnNodeClick(e.Under);

    /// <param name="piece">A node, or anything on it.</param>
    public void OnNodeClick(SceneObject piece)
    {
        if (nodes.FirstOrDefault(node => piece.Transform.IsChildOf(node.Object.Transform)) is { } node) Judge(node);
    }

    void Judge(TiTaGameNodeData node)
    {
        if (Status != TiTaGameStatus.Playing || node.isEmpty || node.isCorrect != TiTaGameNodeCorrectStatus.None) return;
        bool isRight = judge.TryStrike(timer, out _, out _, note => asked[note] == node);
        strokeSource.PlayOnce(isRight ? rightSound : wrongSound);
        ResetNodeUI(node, isRight ? TiTaGameNodeCorrectStatus.Right : TiTaGameNodeCorrectStatus.Wrong);
    }

    void ResetNodeUI(TiTaGameNodeData node, TiTaGameNodeCorrectStatus status)
    {
        node.isCorrect = status;
        bool isRight = status == TiTaGameNodeCorrectStatus.Right;
        node.Object.Transform.Child(0).Get<Image>().Sprite = (isRight ? rightSprites : crySprites)[(int)node.nodeSpriteType];
        if (isRight) SignsOf(node).Color = rightInk;
        SceneObject mark = node.Object.Transform.Child(2).Child(isRight ? 0 : 1).Object;
        mark.Active = true;
        mark.Transform.LocalScale = Vector3.zero;
        Tween.Scale(mark.Transform, 1, 0.25f).SetEase(Ease.OutBack);
    }
}
