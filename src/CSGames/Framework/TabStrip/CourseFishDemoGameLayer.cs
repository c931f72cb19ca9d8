using com.quorble.Audio;
using CSNotation;

namespace CSGames;

/// <summary>The tab strip that shows how it goes: every beat is a hit. It can be pushed, and a beat can be pointed at.</summary>
public sealed partial class CourseFishDemoGameLayer : FishStrip
{
    const string _tag = "CourseFishDemoGameLayer";
    /// <summary>A scroll view can only be pushed when its content is wider than it is.</summary>
    const float LeastOverhang = 200;
    const int HighlightFrames = 5;
    static readonly float[] starSeconds = [0.1f, 0.2f, 0.2f, 0.1f, 0.2f, 0.1f];

    [TemplateField] ScrollView scrollViewRect;
    [TemplateField] ScrollBar scrollBar;
    [TemplateField] SceneObject selectContentNode;

    /// <summary>It stands by itself in a lesson, and not in a game.</summary>
    [NotCopied] public bool isSingCreat;
    [NotCopied] public bool enableScroll = true;
    [NotCopied] public int selectedBeatIndex = -1;
    [NotCopied] readonly ScrollReplay replay;
    SceneObject selectedNode;
    /// <summary>The beat that the space key tries next.</summary>
    int currentRenderIndex;

    public CourseFishDemoGameLayer() => replay = new ScrollReplay(setPlayProgress);

    protected override APMode EarModes => APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_RecordVolume;
    protected override float[] StarSeconds => starSeconds;
    protected override (float Chords, float Lyrics) GuitarHeights => (135, -145);

    /// <summary>Hidden, and without a parent.</summary>
    public static CourseFishDemoGameLayer Create()
    {
        var layer = Make<CourseFishDemoGameLayer>("CourseDemoFishGame");
        layer.isSingCreat = true;
        return layer;
    }

    public void InitData(JsonNode material) => setData(material.ToJsonString());

    public override void setData(string json)
    {
        (isSingCreat, playTimes) = (false, 0);
        if (!string.IsNullOrEmpty(json) && json == curJson)
        {
            Restart();
            startAudioProcess();
            return;
        }
        JsonNode entry = GameMaterial.Read(json).Entry;
        (isInBranchTimeLine, curJson) = (true, null);
        AccessController(Local(entry.Text("bgt")), Local(entry.Text("bgMusic")));
        curJson = json;
    }

    public override void AccessController(string bgtPath, string musicPath)
    {
        _setSelectedBeatIndex(-1);
        base.AccessController(bgtPath, musicPath);
        scrollViewRect.Content.Object.setContentSizeX(MathF.Max(curTrackRender.totalWidth, CCanvas.uiScreenSize.x + LeastOverhang));
        FollowClock();
    }

    public override void HandleGuitarState()
    {
        base.HandleGuitarState();
        scrollBar.Object.Get<Image>().Color = curStringNum == 6 ? Color.Parse("F693C4") : Color.white;
        if (isGuitar) setEnableScroll(false);
    }

    protected override void OnFrame()
    {
        if (!IsLoaded) return;
        if (!isRun) replay.Step();
        base.OnFrame();
        if (Keys.WentDown("Space")) SetSelect();
    }

    protected override void OnDestroyed()
    {
        Clear();
        base.OnDestroyed();
    }

    // Its run

    /// <summary>A strip that still glides would have its film look for the place until the run begins, and start late.</summary>
    public override void Play()
    {
        scrollViewRect.StopMovement();
        base.Play();
    }

    protected override void _dispatchGameBeatRender(int index) => audioCallBack(BeatVerdict.Heard, index, 0, 0, 0, 0);
    public void ChangeNoteColor(int status, int beatIndex) => changeBeatNode(status, beatIndex);

    protected override void OnEnd()
    {
        isGameEnd = true;
        setPlayStatus(0);
        gameResultCallback?.Invoke(isGuitar ? 0 : 2, 0, 0, 0, 0, ResultMode.Leave, "", "", -1, 0);
    }

    /// <summary>For a host that wants the demonstration judged like a run: more than three beats of five pass.</summary>
    public void ShowResult()
    {
        bool hasPassed = RightShare > 0.6f, isOver = hasPassed || playTimes >= 3;
        gameResultCallback?.Invoke(hasPassed ? 0 : 2, 0, 0, 0, 0, 0, "", "", -1, 0);
        if (isOver) gameOverAction?.Invoke();
    }

    // Pushing it

    public void setEnableScroll(bool enable)
    {
        AccessGameObject();
        enableScroll = scrollViewRect.Horizontal = scrollBar.Interactable = slider.Interactable = enable;
    }

    protected override void FollowClock()
    {
        base.FollowClock();
        selectContentNode.setPosition(beatParent.Rect.AnchoredPosition);
        if (!IsInPlace(scrollViewRect.NormalizedPosition.x)) scrollViewRect.NormalizedPosition = new Vector2(Progress, 0);
    }

    /// <summary>The scroll view also reports the moves that the strip has told it of.</summary>
    bool IsInPlace(float progress) => MathF.Abs(progress - Progress) * curTrackRender.totalWidth < 0.5f;

    public void ScrollViewController(Vector2 position)
    {
        if (IsLoaded && !isRun && !IsInPlace(position.x)) MoveTo(position.x * curTrackRender.totalWidth);
    }

    public void setPlayProgress(float progress)
    {
        if (!IsLoaded || IsInPlace(progress)) return;
        CLog.i(_tag, "========= setModelPlay progress=" + progress);
        scrollViewRect.StopMovement();
        MoveTo(progress * curTrackRender.totalWidth);
    }

    // Pointing at a beat

    /// <summary>The next beat with notes, round and round.</summary>
    public void SetSelect()
    {
        for (int tries = curTrackRender.beatRenderLength; tries > 0; tries--)
        {
            int index = currentRenderIndex++ % curTrackRender.beatRenderLength;
            if (BeatAt(index).isEmpty == 1) continue;
            _setSelectedBeatIndex(index);
            return;
        }
    }

    /// <param name="index">-1 takes the highlight away.</param>
    public void _setSelectedBeatIndex(int index)
    {
        if (index == -1)
        {
            if (selectedNode != null) DestroyNow(selectedNode);
            selectedBeatIndex = -1;
            return;
        }
        if (index < 0 || index >= curTrackRender.beatRenderLength || BeatAt(index).noteRenderArr is not { Length: > 0 })
        {
            CLog.E(_tag, "数据有误，请检查");
            return;
        }
        setIndexCallback?.Invoke(this, -1, index == selectedBeatIndex ? -1 : index);
        setSelectedBeatOffset(selectedBeatIndex = index);
    }

    void setSelectedBeatOffset(int index)
    {
        if (selectedNode == null)
        {
            selectedNode = Copy(FishGamePrefabsObjManager.Template("FIshNoteItem"), selectContentNode.Transform);
            (selectedNode.Name, selectedNode.Active) = ("selectedNode", false);
            selectedNode.Get<Image>().Sprite = FishGamePrefabsObjManager.Picture("Sprites/selected");
            selectedNode.Get<Image>().Color = new Color(0, 1, 0, 0.4f);
        }
        // A scroll event of the same moment comes first.
        CDelay.DelayFrame(HighlightFrames).onDelayCallback = _ => PlaceHighlight();
    }

    void PlaceHighlight()
    {
        if (this == null || selectedNode == null) return;
        (float y, float height) = SpanOf(BeatAt(selectedBeatIndex));
        selectedNode.setContentSize(WidthOf(selectedBeatIndex, 0), height);
        selectedNode.setPosition(curTrackRender.beatWidthOffsetArr[selectedBeatIndex], y);
        selectedNode.Active = true;
    }
}
