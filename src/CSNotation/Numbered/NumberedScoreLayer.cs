using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>A score in numbered notation as a strip that scrolls under a cursor; a second track may run below the first.</summary>
public sealed partial class NumberedScoreLayer : JudgedStrip
{
    const string tag = nameof(NumberedScoreLayer);
    /// <summary>Below a row of digits lie its underlines and low dots.</summary>
    const float RoomBelow = 42;
    /// <summary>For the words below the rows; above them for key and time, and for the names of chords.</summary>
    const float RoomForWords = 80, RoomForKey = 30, RoomForChords = 48;

    /// <summary>The layer that the ear's answers go to.</summary>
    public static NumberedScoreLayer nsLayer;

    [NotCopied] public RenderInfor nsRenderInfor;
    /// <summary>0 for the upper row, 1 for the lower one.</summary>
    [NotCopied] public int selectedTrackIndex;
    [NotCopied] public onSetIndexCallBack setIndexCallback;
    [NotCopied] public onScrollCallBack scrollCallback;
    [NotCopied] public readonly UiEvent<GameScore> onGameOverEvent = new();

    [TemplateField] public SceneObject backgroundNode;
    [TemplateField] SceneObject beatContentNode2, measureContentNode2;
    float secondLine;

    public NumberedScoreLayer() => enableAudioProcess = true;

    public int TrackIndex => curTrackIndex;

    protected override void OnCreated()
    {
        base.OnCreated();
        nsLayer = this;
    }

    /// <summary>A score that is not there is replaced by a packaged one. Without an accompaniment the metronome plays.</summary>
    public void initData(string bgtPath, string backAudioPath)
    {
        string fallback = ApplicationData.Instance.drumTestModeEnable ? "guTest2.bgt" : "demo.bgt";
        if (!File.Exists(bgtPath)) bgtPath = Platform.PackagedFolder + "/bgt/" + fallback;
        nsRenderInfor = MusicScoreUtil.NumberedScoreRenderInfor with { type = 1 };
        contentSize = new Vector2(nsRenderInfor.viewWidth, nsRenderInfor.viewHeight);
        cursorOffsetWidth = contentSize.x * 3 / 8;
        cursorNode.setPosition(cursorOffsetWidth, 0);
        if (!Load(BITParse.getMusicScoreRenderKeyname(LessonUtil.getLastPath(bgtPath), 0, 0), bgtPath, nsRenderInfor, 1)) return;
        spreadMusicScore(0);
        addAudioTrackName(backAudioPath);
    }

    public void addAudioTrackName(string path)
    {
        clearAllTracks();
        if (sound.AddBacking(path, alone: true)) CLog.i(tag, "add backAudioPath = " + path);
        resetAudioES();
    }

    public void clearAllTracks() => sound.ClearBacking();

    public void resetAudioES()
    {
        StripSound.TellEar(sound.HasBacking, sound.HasBacking);
        _turnMetronomeOn(!sound.HasBacking);
    }

    /// <summary>Shows that track alone.</summary>
    public void ChangeTrack(int index)
    {
        if (!IsLaidOut(index)) return;
        combineTrackIndex = -1;
        spreadMusicScore(index);
    }

    /// <summary>Shows that track below the present one; one that the score lacks takes the lower row away.</summary>
    public void CombineTrack(int index)
    {
        combineTrackIndex = index;
        spreadMusicScore(curTrackIndex);
    }

    public bool IsPercussion(int track) => IsLaidOut(track) && TrackOf(track).instrument == MultiScore.MultiScoreLayer.DrumInstrument;

    bool IsLaidOut(int index) => index >= 0 && index < trackNum && TrackOf(index).beatRenderLength > 0;

    public void spreadMusicScore(int index)
    {
        if (!IsLaidOut(index)) return;
        curTrackIndex = index;
        if (!IsLaidOut(combineTrackIndex) || combineTrackIndex == index) combineTrackIndex = -1;
        marker.Remove();
        Spread();
        _layoutContentNode();
    }

    public void setContentHeight(float height)
    {
        Object.setContentSizeY(height);
        contentSize.y = height;
        if (IsLoaded) _layoutContentNode();
    }

    float _calMaxHeightOfTrack(int trackIndex)
    {
        float rise = 0;
        foreach (ref readonly BeatRender beat in TrackOf(trackIndex).beatRenderArr.AsSpan())
            rise = MathF.Max(rise, NSBeatNode.RiseOf(CCStaveSpriteSet.Instance, beat));
        return rise + 50;
    }

    /// <summary>From the top: chord names, the upper track, the lower one, the words.</summary>
    void _layoutContentNode()
    {
        float upper = _calMaxHeightOfTrack(curTrackIndex);
        float lower = combineFlag ? _calMaxHeightOfTrack(combineTrackIndex) + RoomBelow : 0;
        beatContentNode2.Active = measureContentNode2.Active = combineFlag;
        beatContentNode.setPositionY(lower);
        measureContentNode.setPositionY(lower);
        chordContentNode.setPositionY(lower + upper - 64);
        lyricsContentNode.setPositionY(-RoomBelow - 36);
        contentNode.setContentSizeY(upper + lower);
        // In a lesson's low strip chords would push the words or the key out of view.
        float above = RoomForKey + (Main.chordRenderLength > 0 ? RoomForChords : 0);
        float below = RoomForWords + secondLine;
        float scale = MathF.Min(1, contentSize.y / (above + upper + lower + below));
        contentNode.setScaleY(scale);
        contentNode.setPositionY(scale * (below - above) / 2);
        cursorNode.setContentSizeY(scale * (upper + lower + 2 * RoomBelow));
    }

    protected override void MakeRows(int slot, int trackIndex)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        var drawers = new NumberedDrawers(track, nsRenderInfor.baseNoteWidth, cursorOffsetWidth, hasSigns: slot == 0);
        AddRow(slot, slot == 0 ? beatContentNode : beatContentNode2, track.beatWidthOffsetArr, drawers.createBeatNode, hasSpare: true);
        AddRow(slot, slot == 0 ? measureContentNode : measureContentNode2, track.measureWidthOffsetArr, drawers.createMeasureNode);
        if (slot != 0) return;
        secondLine = drawers.SecondLine;
        if (track.lyricsRenderLength > 0) AddRow(slot, lyricsContentNode, track.lyricsWidthOffsetArr, drawers.createLyricsNode);
        if (track.chordRenderLength > 0) AddRow(slot, chordContentNode, track.chordWidthOffsetArr, drawers.createChordNode);
    }

    // Scrolling and choosing

    public void SetScrollEnable(bool enable) => _setScrollEnable(enable);
    public void SetProgress(float progress) => setPlayProgress(progress);

    public void onScrollviewChanged(Vector2 point)
    {
        if (!IsLoaded) return;
        scrollSlider.SetSilently(getPlayProgress());
        FollowContent();
        scrollCallback?.Invoke(null, getPlayProgress(), point.y);
    }

    protected override float MarkerHeight => contentNode.Rect.Size.y;

    protected override void onScrollClick(SceneObject tapped, PointerEvent pointer)
    {
        if (!FingerAt(pointer, out Vector2 at) || at.x >= totalWidth || MathF.Abs(at.y) >= 150) return;
        float place = at.x - radius;
        float Distance(int slot) => MathF.Abs(TrackOf(TrackIn(slot)).beatWidthOffsetArr[NearestBeat(slot, place)] - place);

        int nearest = combineFlag && Distance(1) < Distance(0) ? 1 : 0;
        setSelectedBeatIndex(nearest, NearestBeat(nearest, place));
    }

    /// <summary>-1 takes the marker away, and so does choosing its beat again.</summary>
    /// <param name="trackIndex">0 for the upper row, anything else for the lower one.</param>
    public void setSelectedBeatIndex(int trackIndex, int beatIndex)
    {
        int track = TrackIn(trackIndex);
        if (!IsLaidOut(track) || beatIndex < 0 || beatIndex >= TrackOf(track).beatRenderLength)
        {
            marker.Remove();
            return;
        }
        (selectedTrackIndex, selectedBeatIndex) = (trackIndex, beatIndex);
        CLog.i(tag, $"selectedTrackIndex={trackIndex} ,selectedBeatIndex={beatIndex}");
        float x = TrackOf(track).beatWidthOffsetArr[beatIndex] + cursorOffsetWidth + 1.5f * radius;
        if (marker.Toggle(selectContentNode, x, MarkerHeight / 2 - 10)) setIndexCallback?.Invoke(null, trackIndex, beatIndex);
        else setIndexCallback?.Invoke(null, -1, -1);
    }
}
