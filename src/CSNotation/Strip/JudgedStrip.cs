using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>A strip that loads, sounds and judges by itself, as the tablature and the numbered score do.</summary>
public abstract class JudgedStrip : ScoreStrip, ISounding
{
    const float MarkerWidth = 30;

    /// <summary>Beats that reach the cursor are sent to the ear; answers that arrive count in any case.</summary>
    public bool enableAudioProcess;
    /// <summary>Stored results are shown on the beats.</summary>
    [NotCopied] public bool showPlaybackData;
    [NotCopied] public int selectedBeatIndex;
    /// <summary>Half the width of the disc behind a number.</summary>
    [NotCopied] public float radius;
    [NotCopied] public readonly Dictionary<int, int> beatResultDict = [];
    /// <summary>Results from a recording or a live class, of the upper and the lower track.</summary>
    [NotCopied] public readonly Dictionary<int, int>[] beatStatusResultDict = [[], []];
    [NotCopied] public readonly OnStaveGameScoreChangedEvent onGameScoreChanged = new();

    [TemplateField]
    protected SceneObject beatContentNode, measureContentNode, chordContentNode,
        lyricsContentNode, selectContentNode, cursorNode;
    [TemplateField] public Slider scrollSlider;
    /// <summary>Says that the score cannot be shown.</summary>
    [TemplateField] SceneObject failureNode;

    [NotCopied] protected readonly StripEar ear = new();
    [NotCopied] protected readonly StripSound sound;
    [NotCopied] protected readonly StripScore score;
    [NotCopied] protected readonly StripMarker marker;
    [NotCopied] protected readonly ScrollReplay replay;
    [NotCopied] protected readonly StripText text;
    bool _enableSelectBeat;

    protected JudgedStrip()
    {
        sound = new StripSound(Clock);
        score = new StripScore(onGameScoreChanged.Raise);
        marker = new StripMarker(() => NewBox(MarkerWidth, MarkerHeight, StripMarker.Green));
        replay = new ScrollReplay(ScrollTo);
        text = new StripText(this);
    }

    public bool IsLoaded => trackNum > 0;
    StripSound ISounding.Sound => sound;
    /// <summary>Every character that the strip may print.</summary>
    public string allTextStr => text.All;
    public int totalScore => (int)score.Current.curTotalScore;
    public ref AudioEvent audioEvent => ref ear.Event;
    [NotCopied] public bool enableMIDIPlay { get => sound.PlaysMidi; set => sound.PlaysMidi = value; }
    [NotCopied] public bool enableBackAudioPlay { get => sound.PlaysBacking; set => sound.PlaysBacking = value; }

    [NotCopied]
    public bool enableSelectBeat
    {
        get => _enableSelectBeat;
        set
        {
            _enableSelectBeat = value;
            ListenForTaps(value ? onScrollClick : null);
        }
    }

    protected abstract float MarkerHeight { get; }
    protected abstract void onScrollClick(SceneObject tapped, PointerEvent pointer);
    public abstract void dealAudioCallBack(int status, int reserve);
    /// <summary>Green from 1 on, red for 0, plain for -1; a beat out of view is passed over.</summary>
    protected abstract void Paint(int slot, int beatIndex, int status);

    protected override void OnCreated()
    {
        SharedEngine.Scores.Claim(this);
        radius = CCStaveSpriteSet.Instance.Radius;
        scrollViewRect.Viewport = Rect;
    }

    protected override void OnDisabled()
    {
        if (isRun == 1) StopRun();
    }

    protected override void OnDestroyed() => Clear();

    /// <summary>Lets go of the engines; each is freed when its last user has.</summary>
    public void Clear()
    {
        score.Release();
        sound.Release();
        ear.Release();
        SharedEngine.Scores.Release(this);
    }

    /// <summary>Takes the lesson's layout of a score, or else reads the file. False when that fails; the strip then says so.</summary>
    protected bool Load(string cacheKey, string path, RenderInfor paper, int countInMeasures)
    {
        bool isCached = BITParse.hasMusicScoreRender(cacheKey, path);
        try
        {
            MusicScoreRender render = isCached
                ? BITParse.getMusicScoreRender(cacheKey)
                : MusicScoreUtil.LayOut(path, paper, countInMeasures);
            Check(render.trackRenderArr[0]);
            if (isRun == 1) StopRun();
            TakeScore(render, isCached ? BITParse.getMusicScoreRenderPtr(cacheKey) : BGTParse.currentMSRenderPtr(), countInMeasures);
        }
        catch (IOException fault)
        {
            CLog.W(GetType().Name, $"The score {path} cannot be shown: {fault.Message}");
            // The score before must not be played, and graded, in its place.
            if (isRun == 1) StopRun();
            ClearRows(0);
            ClearRows(1);
            trackNum = 0;
            failureNode.Active = true;
            return false;
        }
        failureNode.Active = false;
        (curTrackIndex, combineTrackIndex) = (0, -1);
        text.Take(musicScoreRender, Main);
        sound.HeadTime = bgtHeadTime;
        sound.SlicedHeadTime = isCached ? BITParse.getMusicScoreSlicedHeadTime(cacheKey) : 0;
        sound.SlicedOffsetTime = isCached ? BITParse.getMusicScoreSlicedOffsetTime(cacheKey) : 0;
        sound.LoadMidi(musicScoreRenderPtr, trackNum);
        score.Init();
        beatResultDict.Clear();
        contentNode.setPositionX(0);
        return true;
    }

    /// <exception cref="IOException">The notation cannot show this track.</exception>
    protected virtual void Check(in TrackRender track)
    {
        if (track.beatRenderLength == 0) throw new IOException("It has no beats.");
    }

    // Playing

    /// <summary>At once, from where the score stands.</summary>
    public virtual void StartRun()
    {
        if (!IsLoaded) return;
        isRun = 1;
        score.Resume();
        sound.PlayMidi();
        MidiPlayer.setSpeed(speedValue);
        sound.TakeBacking();
        // A recording cannot follow another speed.
        if (speedValue == 1) sound.PlayBacking();
    }

    public virtual void StopRun()
    {
        if (isRun == 1) sound.Stop();
        isRun = 0;
    }

    public void setSpeed(float speed)
    {
        speedValue = speed;
        MidiPlayer.setSpeed(speed);
    }

    public virtual void _turnMetronomeOn(bool isOn) => sound.TurnMetronome(isOn);
    public void setBackAudioEnable(bool enable) => sound.EnableBacking(enable);
    public void updateGameScore(int status) => score.Add(status);

    public void _playBG() => sound.PlayBacking();

    // Scrolling

    public void setPlayProgress(float progress)
    {
        if (IsLoaded && progress != getPlayProgress()) CLog.i(GetType().Name, "========= setModelPlay progress=" + progress);
        ScrollTo(progress);
    }

    void ScrollTo(float progress)
    {
        if (IsLoaded) JumpTo(Math.Clamp(progress, 0, 1) * totalWidth);
    }

    protected void _setScrollEnable(bool enable)
    {
        CLog.i(GetType().Name, $"{GetType().Name} _setScrollEnable enable={enable}");
        AllowDrag(enable);
        scrollSlider.Interactable = enable;
    }

    public void OnSliderChange(float value)
    {
        if (isRun == 0) ScrollTo(value);
    }

    /// <summary>Replays recorded scrolling on the lesson's clock, for as long as the score stands.</summary>
    public void StartScrollDataMove(BITEventData_Move[] moves, int eventTime, int curTime) => replay.Start(moves, eventTime, curTime);
    public void scrollToTime(BITEventData_Move[] moves, int eventTime, int curTime) =>
        setPlayProgress(ScrollReplay.ProgressAt(moves, eventTime, curTime));

    /// <summary>Follows a teacher's scrolling in a live class.</summary>
    public void GlideTo(float progress)
    {
        Tween.Kill(scrollSlider);
        Tween.Value(() => scrollSlider.Value, value => scrollSlider.Value = value, progress, 0.4f, scrollSlider);
    }

    // Results

    /// <summary>An answer of the ear, graded anew by how early or late the sound came.</summary>
    protected static void Deliver(JudgedStrip strip, int status, int reserve, int offsetTime)
    {
        if (strip == null || !strip.IsLoaded) return;
        try
        {
            strip.dealAudioCallBack(ApplicationData.Instance.sfftFlag ? AudioProcess.getNewStatus(status, offsetTime) : status, reserve);
        }
        catch (Exception fault)
        {
            CLog.Ex("错误", fault);
        }
    }

    public void addStaveData(int beatIndex, int status, int trackIndex = 0)
    {
        beatStatusResultDict[trackIndex == 0 ? 0 : 1][beatIndex] = status;
        showPlaybackData = true;
    }

    public void clearStaveData(bool isClearStave)
    {
        showPlaybackData = false;
        foreach (Dictionary<int, int> results in beatStatusResultDict) results.Clear();
        if (isClearStave) clearBeatNodeStatus();
    }

    public void clearBeatNodeStatus() => ForVisibleBeats((slot, beat) => Paint(slot, beat, -1));
    public void showBeatNodeStatus() => ForVisibleBeats(ShowStored);

    protected void ShowStored(int slot, int beatIndex)
    {
        if (showPlaybackData && beatStatusResultDict[slot].TryGetValue(beatIndex, out int status)) Paint(slot, beatIndex, status);
    }

    /// <summary>A coloured field that is placed from the lower left corner of its parent.</summary>
    public static SceneObject NewBox(float width, float height, Color color)
    {
        var box = new SceneObject("box", typeof(UiRect));
        Image image = box.Add<Image>();
        (image.Color, image.CatchesPointer) = (color, false);
        box.setAnchorsPoint(Vector2.zero);
        box.setContentSize(width, height);
        return box;
    }
}
