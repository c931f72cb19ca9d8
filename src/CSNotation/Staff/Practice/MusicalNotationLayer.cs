using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

/// <summary>
/// A staff that scrolls under a cursor and judges its beats itself: by ear, by keys, or not at all. It plays the score, the metronome
/// and an accompaniment, and keeps the points. Set <see cref="isAlone"/>, headNum and the callbacks, then the score, then the modes.
/// </summary>
public sealed partial class MusicalNotationLayer : StaffStrip, ISounding
{
    public delegate void GameScoreEvent(GameScore gameScore);
    /// <summary>0 is the upper staff's hand, 1 the lower one's.</summary>
    public delegate void GameKeyEvent(int hand, int[] pitchArr);

    const string _tag = "MusicalNotationLayer";

    /// <summary>The layer that the ear answers.</summary>
    public static MusicalNotationLayer mnLayer;

    public GameScoreEvent onGameScoreUpdate, onGameOver;
    public GameKeyEvent onGameKeyNeedDown;
    public onSetIndexCallBack setIndexCallback;
    public onScrollCallBack scrollCallback;
    public onStaveDataCallBack staveDataCallback;

    /// <summary>No lesson around it has opened the microphone.</summary>
    public bool isAlone;
    public Color rightColor = Color.Parse("#79FF00");
    [NotCopied] public float spaceHeight = 16;
    /// <summary>Mirrors the progress, so that a host can glide it.</summary>
    [NotCopied] public Slider scrollSlider;
    [NotCopied] public TrackSettings[] trackSettingsArr = [];
    readonly StripText text;
    Image bgImg;
    bool hasOwnEar;

    public MusicalNotationLayer() : base(new MNBeatNode(), new MNMeasureNode(), new MNChordNode(), new MNLyricsNode(), new MNEffectNode())
    {
        headNum = MusicNotationConfig.headMeasureNum;
        sound = new StripSound(Clock);
        score = new StripScore(now => onGameScoreUpdate?.Invoke(now));
        text = new StripText(this);
    }

    /// <summary>Every character that the staff may print.</summary>
    public string allTextStr => text.All;
    [NotCopied] public bool enableSelectBeat { get => _enableSelectBeat; set => AllowSelecting(value); }

    protected override float StaffDistance => 160;
    protected override bool AsksForWritten => false;

    protected override void OnCreated()
    {
        base.OnCreated();
        mnLayer = this;
        if (cursorOffsetWidth == 0) cursorOffsetWidth = ScreenResolution.width / 3f;
        score.Init();
        FindParts();
    }

    void FindParts()
    {
        TakeStaffTree();
        bgImg = Object.getChildByName("Bg").Get<Image>();
        var slider = new SceneObject("scrollSlider", typeof(UiRect)) { Active = false };
        scrollViewRect.Object.addChild(slider);
        scrollSlider = slider.Add<Slider>();
        scrollSlider.Changed.Add(OnSliderChange);

        cursorNode.setPositionX(cursorOffsetWidth);
        upper.Lyrics.setPositionY(25);
        StripStaff.SetUpLines(upper.Lines, spaceHeight, 1);
        StripStaff.SetUpLines(lower.Lines, spaceHeight, 1);
        staveLeftNode.setContentSizeY(StaffDistance + 4 * spaceHeight);
        setEnableScroll(false);
    }

    protected override void OnEnabled() => score.Resume();

    protected override void OnFirstFrame()
    {
        if (!isAlone) startAudioProcess();
        else OpenOwnEar();
    }

    /// <summary>Only once: starting anew would switch off a metronome that the host has asked for beside an accompaniment.</summary>
    void OpenOwnEar()
    {
        if (hasOwnEar) return;
        hasOwnEar = true;
        initAudioProcess();
        startAudioProcess();
    }

    protected override void OnDestroyed()
    {
        freeAudioProcess();
        sound.Release();
        score.Release();
        base.OnDestroyed();
    }

    // The score

    public void initData(string bgtPath, string backAudioPath, string bgUrl)
    {
        if (!File.Exists(bgtPath)) bgtPath = Platform.PackagedFolder + "/bgt/choiceTest.bgt";
        if (string.IsNullOrEmpty(bgUrl)) bgImg.Sprite = null;
        ImageLoader.Instance.LoadImage(bgUrl, bgImg);
        // Accompaniments are tracks of the ear.
        if (isAlone) OpenOwnEar();

        contentSize = new Vector2(Rect.Size.x > 0 ? Rect.Size.x : ScreenResolution.width, 4 * spaceHeight);
        contentNode.setContentSize(contentSize);
        mnRenderInfor = new RenderInfor
        {
            spaceHeight = spaceHeight,
            type = 1,
            viewHeight = contentSize.y,
            viewWidth = contentSize.x,
            baseNoteWidth = MusicNotationConfig.baseNoteWidth,
        };
        DRAW_GLOBAL_SCALE = MusicNotationConfig.globalScale;
        if (isNolinear == 1) headNum = 0;
        ReadFile(bgtPath);
        text.Take(musicScoreRender, Main);

        trackSettingsArr = [.. Enumerable.Range(0, trackNum).Select(SettingsOf)];
        sound.HeadTime = bgtHeadTime;
        initMIDIPlayer();
        addAudioTrackName(backAudioPath);
        setPlayMode(_mnPlayMode);
        resetBeatsColor();
    }

    TrackSettings SettingsOf(int track)
    {
        bool isShown = track == curTrackIndex || track == combineTrackIndex;
        return new TrackSettings
        {
            instrument = _bgtInfor.instrumentArr[track],
            trackName = trackNames[track],
            isPlay = isShown,
            isShow = isShown,
        };
    }

    /// <summary>An empty record for a track that the score does not have.</summary>
    public TrackRender getTrackRender(int index)
    {
        if (index < trackNum) return TrackOf(index);
        CLog.E(Object.Tag, $"错误....数组越界....{trackNum}....{index}");
        return default;
    }

    public void onVoice2ToggleChange(bool isOn) => ShowVoice(0, isOn);
    public void onVoice3ToggleChange(bool isOn) => ShowVoice(1, isOn);
    public void onVoice4ToggleChange(bool isOn) => ShowVoice(2, isOn);

    /// <summary>A voice changes widths and stems, so the score is laid out again and the cursor put back on its beat.</summary>
    void ShowVoice(int voice, bool isOn)
    {
        voiceShowArr[voice] = isOn ? voice : -1;
        if (trackNum == 0) return;
        int beat = curBeatIndexArr[curTrackIndex];
        if (!combineFlag) LayOut();
        combineTrack();
        JumpTo(Main.beatWidthOffsetArr[beat] + 0.1f);
    }

    protected override void showPart2(bool isShow)
    {
        base.showPart2(isShow);
        upper.Lines.getChildByName("gameBg/gameTextNode").setVisible(isShow);
        cursorNode.setContentSizeY(isShow ? 350 : 200);
    }

    // Nodes

    protected override void MakeRows(int slot, int trackIndex)
    {
        StopColouring(slot, -1);
        base.MakeRows(slot, trackIndex);
        BeatRow(slot).Leaving = beat => StopColouring(slot, beat);
    }

    protected override SceneObject MakeBeat(int index, int trackIndex)
    {
        com.quorble.MusicalNotation.MNBeatNode node = BeatDrawer(index, trackIndex);
        node.initBeatNode(-1);
        node.drawBeatNode();
        return node.gameObject;
    }

    protected override SceneObject MakeMeasure(int index, int trackIndex)
    {
        float x1 = calSplitX(index), x2 = calTimeSignatureX(x1, index);
        var node = (MNMeasureNode)MeasureDrawer(index, trackIndex);
        node.initMeasureNode(-1);
        NoteClef(index, trackIndex, node.drawMeasureNode(x1, x2, false));
        return node.gameObject;
    }

    // Colours

    /// <summary>
    /// Colours the heads of a beat, and of those that are tied to it, while they are in view:
    /// right from status 1 on, red for 0, else black.
    /// </summary>
    /// <param name="reserve">The beat.</param>
    /// <param name="tackdIndex">0 for the upper staff.</param>
    public void changeBeatNodeColor(int status, int reserve, int tackdIndex, bool doTween)
    {
        int slot = tackdIndex == 0 ? 0 : 1;
        if (reserve < 0 || trackNum == 0 || slot >= SlotCount) return;
        if (Stroke.IsTied(TrackOf(TrackIn(slot)), reserve + 1)) changeBeatNodeColor(status, reserve + 1, tackdIndex, doTween);
        SceneObject node = BeatNode(slot, reserve);
        if (node == null) return;
        Color color = status >= 1 ? rightColor : status == 0 ? Color.red : Color.black;
        ForHeads(node, "doColor", (color, doTween, status), static (head, look) =>
        {
            StopColouring(head);
            if (!look.doTween) head.setColor(look.color);
            else if (head.getColor() != look.color) Tween.Color(head.Get<Image>(), look.color, 0.3f);
            if (look.doTween && look.status > 0) Tween.PunchScale(head.Transform, new Vector3(0.1f, 0.1f, 0), 0.2f, 1);
        });
    }

    public void resetBeatsColor() => ForVisibleBeats((slot, beat) => changeBeatNodeColor(-1, beat, slot, true));

    /// <summary>A head that goes back to its pool must not take its tween along to another note.</summary>
    /// <param name="beat">-1 for all.</param>
    void StopColouring(int slot, int beat)
    {
        if (beat < 0) StaffIn(slot).Beats.getChildren().ForEach(Stop);
        else if (BeatNode(slot, beat) is { } node) Stop(node);

        static void Stop(SceneObject node) => ForHeads(node, "doColor", 0, static (head, _) => StopColouring(head));
    }

    static void StopColouring(SceneObject head)
    {
        Tween.Kill(head.Get<Image>());
        Tween.Kill(head.Transform);
        head.setScale1(1);
    }

    // Choosing a beat

    protected override void OnBeatSelected(int staff, int beatIndex) => setIndexCallback?.Invoke(null, staff, beatIndex);

    public override void setSelectedBeatIndex(int trackIndex, int beatIndex)
    {
        int beats = trackNum > 0 && TrackIn(trackIndex) >= 0 ? TrackOf(TrackIn(trackIndex)).beatRenderLength : 0;
        if (beatIndex >= beats || beatIndex < -1) CLog.E(_tag, $"数组越界......arr.Length={beats}.....beatIndex={beatIndex}");
        else base.setSelectedBeatIndex(trackIndex, beatIndex);
    }
}
