using com.quorble.BGT.structs;
using com.quorble.Midi;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;

// Modes, running, and the beats that reach the cursor.
public sealed partial class MusicalNotationLayer
{
    MNPlayMode _mnPlayMode = MNPlayMode.AudioProcess;
    MNGameMode _mnGameMode = MNGameMode.Listen;
    bool isGameEnd;
    readonly Dictionary<int, BeatRender> collisionBeatRenders = [];

    /// <summary>A demonstration: every beat is right.</summary>
    public bool isTeacherPlayMode;
    /// <summary>Each beat takes its stored status when it reaches the cursor.</summary>
    public bool showPlaybackData;
    /// <summary>For the upper and the lower staff, by beat.</summary>
    [NotCopied] public readonly Dictionary<int, int>[] beatStatusResultDict = [[], []];

    public int IsRun => isRun;
    [NotCopied] public bool enableScroll { get; private set; }

    bool HasKeys => _mnPlayMode != MNPlayMode.AudioProcess;
    bool ChecksKeys => HasKeys && _mnGameMode is MNGameMode.Play or MNGameMode.BITBranch;

    public void setPlayMode(MNPlayMode mode)
    {
        _mnPlayMode = mode;
        enableAudioProcess = enableMIDIPlay = !HasKeys;
        sound.TurnAllTracks(false);
    }

    public void setGameMode(MNGameMode mode)
    {
        _mnGameMode = mode;
        setEnableScroll(mode is MNGameMode.Listen or MNGameMode.BITEditor);
        if (mode > MNGameMode.BITBranch) return;
        enableMIDIPlay = true;
        enableSelectBeat = mode == MNGameMode.BITEditor;
        if (mode is MNGameMode.Play or MNGameMode.Study) setPlayMode(_mnPlayMode);
        else sound.TurnAllTracks(mode == MNGameMode.Listen);
        if (mode is not (MNGameMode.BITEditor or MNGameMode.BITMaster)) _turnMetronomeOn(mode != MNGameMode.Listen);
    }

    // Running

    public void Play()
    {
        if (trackNum == 0) return;
        if (isGameEnd) Reset();
        presses.Clear();
        TakeEngines();
        isRun = 1;
        if (!_waitForKey) sound.PlayMidi();
        _playBG();
        setEnableScroll(false);
    }

    /// <summary>Another practice may have used them since, and a tuner leaves the ear hearing the loudspeaker.</summary>
    void TakeEngines()
    {
        score.Resume();
        MidiPlayer.setSpeed(speedValue);
        sound.TakeBacking();
        if (!HasKeys && !IsShown) StripSound.TellEar(sound.HasBacking, true);
    }

    public void Pause()
    {
        isRun = 0;
        sound.Stop();
        if (_mnGameMode == MNGameMode.Listen) setEnableScroll(true);
    }

    public void onPlayButtonClick()
    {
        if (isRun == 1) Pause();
        else Play();
    }

    public void Reset()
    {
        if (isRun == 1) Pause();
        BackToStart();
        score.Reset();
        onGameScoreUpdate?.Invoke(score.Current);
        JumpTo(0);
        onScrollviewChanged(Vector2.zero);
        resetBeatsColor();
    }

    protected override void BackToStart()
    {
        base.BackToStart();
        isGameEnd = _waitForKey = false;
        collisionBeatRenders.Clear();
        ear.BeginRun();
    }

    public void setSpeed(float speed)
    {
        speedValue = speed;
        MidiPlayer.setSpeed(speed);
    }

    public void setEnableScroll(bool enable)
    {
        enableScroll = scrollSlider.Interactable = enable;
        AllowDrag(enable);
    }

    public void setPlayProgress(float progress)
    {
        setEnableScroll(false);
        ScrollTo(progress);
    }

    public void OnSliderChange(float value)
    {
        if (isRun != 1) ScrollTo(value);
    }

    void ScrollTo(float progress)
    {
        if (getPlayProgress() != progress) PushTo(Math.Clamp(progress, 0, 1) * totalWidth);
    }

    protected override void FindPlace()
    {
        base.FindPlace();
        // Whoever scrolls back from the end wants to go on from there.
        if (getPlayProgress() < 1) isGameEnd = false;
    }

    /// <summary>From the scroll view, late in each frame in which the content has moved, whoever moved it.</summary>
    public void onScrollviewChanged(Vector2 point)
    {
        scrollSlider.SetSilently(point.x);
        FollowContent();
        scrollCallback?.Invoke(null, point.x, point.y);
    }

    protected override void OnFrame()
    {
        if (isRun != 1 || _waitForKey) return;
        try { Step(); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    void Step()
    {
        bool isOver = MoveOn();
        // At the end the keys of the last beat cannot be waited for any longer.
        _collision(ChecksKeys && !isOver ? KeyDelay : 0);
        if (_waitForKey) return;
        sound.Step();
        if (!isOver) return;
        Pause();
        isGameEnd = true;
        onGameOver?.Invoke(score.Current);
    }

    /// <summary>At most one beat a staff in a frame; those of one frame are judged together.</summary>
    void _collision(float delay)
    {
        for (int slot = 0; slot < SlotCount; slot++)
        {
            int track = TrackIn(slot);
            if (!IsDue(track, delay)) continue;
            ref BeatRender beat = ref NextBeat(track);
            PassBeat(track);
            if (beat.isEmpty == 1) continue;
            if (showPlaybackData && beatStatusResultDict[slot].TryGetValue(beat.beatRenderIndex, out int stored))
                changeBeatNodeColor(stored, beat.beatRenderIndex, slot, false);
            // A note that is held on is not struck again.
            bool isStruck = !Stroke.IsTied(TrackOf(track), beat.beatRenderIndex);
            if (isStruck && (HasKeys || enableAudioProcess)) collisionBeatRenders[slot] = beat;
        }
        if (collisionBeatRenders.Count == 0) return;

        StripMoment moment = ear.Join((int)MathF.Ceiling(-ContentX), collisionBeatRenders);
        for (int slot = 0; slot < SlotCount; slot++)
            if (collisionBeatRenders.TryGetValue(slot, out BeatRender beat)) onGameKeyNeedDown?.Invoke(slot, beat.pitchArr);
        collisionBeatRenders.Clear();
        Judge(moment);
    }
}
