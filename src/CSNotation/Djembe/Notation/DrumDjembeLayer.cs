using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>A djembe score as one line that scrolls under a cursor and is judged stroke by stroke.</summary>
public sealed partial class DrumDjembeLayer : JudgedStrip
{
    const string tag = nameof(DrumDjembeLayer);
    const float SimpleNoteWidth = 150, RoomForHands = 30, TapReach = 150, MarkerShift = 7;

    /// <summary>The layer that the ear's answers go to.</summary>
    public static DrumDjembeLayer ddLayer;

    public Sprite HandHighLeftSprite, HandHighRightSprite, HandMiddleLeftSprite,
        HandMiddleRightSprite, HandLowLeftSprite, HandLowRightSprite;
    /// <summary>Of the simple mode: hit, missed.</summary>
    public Sprite[] effectSpriteArr = new Sprite[2];

    [NotCopied] public ModeType curModeType;
    /// <summary>Pictures of hands in place of letters.</summary>
    [NotCopied] public bool advancedMode;
    /// <summary>In a scene of its own. The engines are shared, so each is freed when its last user has gone.</summary>
    [NotCopied] public bool isAlone = true;
    [NotCopied] public RenderInfor mnRenderInfor;
    [NotCopied] public onSetIndexCallBack setIndexCallback;
    /// <summary>Told while the score stands.</summary>
    [NotCopied] public onScrollCallBack scrollCallback;
    /// <summary>Told the progress also during a run.</summary>
    [NotCopied] public Action<float> onScrolled;

    [TemplateField] SceneObject stringContentNode;

    [NotCopied] readonly DDBeatNode _ddBeatNode = new();
    [NotCopied] readonly DDMeasureNode _ddMeasureNode = new();

    public DrumDjembeLayer()
    {
        enableAudioProcess = true;
        selectedBeatIndex = -1;
        score.UseDrumPoints();
    }

    bool IsSimple => curModeType == ModeType.Simpleness;

    protected override void OnEnabled() => ddLayer = this;

    /// <summary>A score that is not there is replaced by a packaged one.</summary>
    public void initData(string bgtPath, string backAudioPath, bool aloneScene, bool advMode, ModeType mType)
    {
        (isAlone, advancedMode, curModeType) = (aloneScene, advMode, mType);
        if (!File.Exists(bgtPath)) bgtPath = Platform.PackagedFolder + "/bgt/demo.bgt";
        LayOutParts();
        mnRenderInfor = new RenderInfor
        {
            viewWidth = contentSize.x,
            viewHeight = contentSize.y,
            spaceHeight = DDConfig.spaceHeight,
            baseNoteWidth = IsSimple ? SimpleNoteWidth : DDConfig.baseNoteWidth,
        };
        // The layouts that a lesson keeps ready are made for other measures.
        if (!Load("", bgtPath, mnRenderInfor, DDConfig.headMeasureNum)) return;

        clearAllTracks();
        if (sound.AddBacking(backAudioPath, alone: true)) CLog.i(tag, "add backAudioPath = " + backAudioPath);
        resetAudioES();
        spreadMusicScore(0);
    }

    void LayOutParts()
    {
        contentSize = new Vector2(ScreenResolution.width, 100);
        if (cursorOffsetWidth <= 0.1f) cursorOffsetWidth = contentSize.x / 2.5f;
        cursorNode.setPositionX(cursorOffsetWidth);
        measureContentNode.Active = !IsSimple;
        stringContentNode.setPositionY(advancedMode ? RoomForHands : 0);
        contentNode.setPositionY(advancedMode ? RoomForHands : 0);
        marker.Remove();
    }

    public void spreadMusicScore(int index)
    {
        curTrackIndex = index;
        Spread();
    }

    public void setContentHeight(float height) => Object.setContentSizeY(height);

    // The nodes

    protected override void MakeRows(int slot, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        foreach (DDNode drawer in (DDNode[])[_ddBeatNode, _ddMeasureNode])
            (drawer.spriteSet, drawer.cursorOffsetWidth, drawer.beatRenderArr) =
                (DDSpriteSet.Instance, cursorOffsetWidth, track.beatRenderArr);
        (_ddMeasureNode.measureRenderArr, _ddMeasureNode.baseNoteWidth) = (track.measureRenderArr, mnRenderInfor.baseNoteWidth);
        (_ddBeatNode.advancedMode, _ddBeatNode.modeType) = (advancedMode, curModeType);
        (_ddBeatNode.HandHighLeftSprite, _ddBeatNode.HandHighRightSprite) = (HandHighLeftSprite, HandHighRightSprite);
        (_ddBeatNode.HandMiddleLeftSprite, _ddBeatNode.HandMiddleRightSprite) = (HandMiddleLeftSprite, HandMiddleRightSprite);
        (_ddBeatNode.HandLowLeftSprite, _ddBeatNode.HandLowRightSprite) = (HandLowLeftSprite, HandLowRightSprite);

        AddRow(slot, beatContentNode, track.beatWidthOffsetArr, createBeatNode, hasSpare: true);
        AddRow(slot, measureContentNode, track.measureWidthOffsetArr, createMeasureNode);
    }

    SceneObject createBeatNode(int index)
    {
        _ddBeatNode.beatRender = Main.beatRenderArr[index];
        _ddBeatNode.initBeatNode();
        _ddBeatNode.drawBeatNode();
        return _ddBeatNode.gameObject;
    }

    SceneObject createMeasureNode(int index)
    {
        _ddMeasureNode.measureRender = Main.measureRenderArr[index];
        _ddMeasureNode.initMeasureNode();
        _ddMeasureNode.drawMeasureNode();
        return _ddMeasureNode.gameObject;
    }

    // Scrolling and choosing

    public void SetScrollEnable(bool enable) => _setScrollEnable(enable);
    public void SetProgress(float progress) => setPlayProgress(progress);

    public void onScrollviewChanged(Vector2 point)
    {
        if (!IsLoaded) return;
        scrollSlider.SetSilently(getPlayProgress());
        FollowContent();
        onScrolled?.Invoke(getPlayProgress());
        if (isRun == 0) scrollCallback?.Invoke(null, getPlayProgress(), point.y);
    }

    protected override float MarkerHeight => DDConfig.measureHeight * 2;

    protected override void onScrollClick(SceneObject tapped, PointerEvent pointer)
    {
        CLog.i(tag, $"{tapped.Name} onScrollClick:{pointer}");
        if (!FingerAt(pointer, out Vector2 at) || at.x >= totalWidth || MathF.Abs(at.y) >= TapReach) return;
        setSelectedBeatIndex(NearestBeat(0, at.x));
        CLog.i(tag, "selectedBeatIndex=" + selectedBeatIndex);
    }

    /// <summary>-1 takes the marker away, and so does choosing its beat again.</summary>
    public void setSelectedBeatIndex(int beatIndex)
    {
        if (!IsLoaded || beatIndex < 0 || beatIndex >= Main.beatRenderLength)
        {
            marker.Remove();
            return;
        }
        selectedBeatIndex = beatIndex;
        bool isChosen = marker.Toggle(selectContentNode, Main.beatWidthOffsetArr[beatIndex] + cursorOffsetWidth + MarkerShift);
        setIndexCallback?.Invoke(null, isChosen ? 0 : -1, isChosen ? beatIndex : -1);
    }
}
