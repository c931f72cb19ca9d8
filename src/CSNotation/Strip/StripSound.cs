using com.quorble.Audio;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>
/// What is heard with a strip: the score itself, the metronome and the accompaniment. The strip's clock is kept in step with it.
/// </summary>
public sealed class StripSound(StripClock clock)
{
    /// <summary>There is one score player for all; it holds this one's piece.</summary>
    static StripSound playerOwner;

    static StripSound() => FrameLoop.Beginning += () => playerOwner = null;

    public bool PlaysMidi = true, PlaysBacking = true;
    /// <summary>False lets the accompaniment go on from where it was stopped.</summary>
    public bool SeeksBacking = true;
    /// <summary>Seconds of the count-in; the accompaniment begins after it.</summary>
    public float HeadTime;
    /// <summary>For a part cut from a longer score: seconds of the count-in before it, and of what was cut off.</summary>
    public float SlicedHeadTime, SlicedOffsetTime;
    /// <summary>The accompaniment was recorded at this share of the score's tempo.</summary>
    public float RecordedSpeed = 1;

    IntPtr layout;
    /// <summary>By track, with the metronome last.</summary>
    bool[] isTrackOn = [];
    bool waitsForSlice, waitsForBacking;
    readonly List<string> backings = [];
    int tracksVersion;

    public int BackingCount => backings.Count;
    public bool HasBacking => BackingCount > 0;
    public bool IsBackingOn => PlaysBacking && HasBacking;
    public bool IsMetronomeOn { get; private set; }

    /// <summary>By how much the whole piece is ahead of the strip.</summary>
    float SliceShift => SlicedOffsetTime - SlicedHeadTime;
    float BackingTime => (clock.Time + SliceShift - HeadTime) / RecordedSpeed;

    /// <summary>Once a frame while the strip runs.</summary>
    public void Step()
    {
        if (waitsForSlice && PlaysMidi && clock.Time >= SlicedHeadTime)
        {
            waitsForSlice = false;
            MidiPlayer.startAtTime(SlicedOffsetTime - 0.01f);
        }
        if (waitsForBacking && IsBackingOn && clock.Time >= HeadTime)
        {
            waitsForBacking = false;
            SeekBacking(BackingTime);
            AudioProcess.playAllTracks();
        }

        if (PlaysMidi && playerOwner == this && MidiPlayer.isPlaying) clock.KeepStep(MidiPlayer.curTime - (waitsForSlice ? 0 : SliceShift));
        else if (HasBacking && AudioProcess.TrackTime(0) is { } heard) clock.KeepStep(heard * RecordedSpeed + HeadTime - SliceShift);
    }

    public void Stop()
    {
        StopBacking();
        StopMidi();
    }

    /// <summary>The player is freed when its last user lets go.</summary>
    public void Release()
    {
        if (playerOwner == this) StopMidi();
        SharedEngine.ScorePlayer.Release(this);
    }

    // The score

    /// <summary>Gives the player a layout; all its tracks and the metronome are off.</summary>
    public void LoadMidi(IntPtr musicScoreRenderPtr, int trackNum)
    {
        SharedEngine.ScorePlayer.Claim(this);
        (layout, isTrackOn, IsMetronomeOn) = (musicScoreRenderPtr, new bool[trackNum + 1], false);
        TakePlayer();
    }

    void TakePlayer()
    {
        MidiPlayer.createWithMSRender(layout, SoundFonts.Default);
        playerOwner = this;
        for (int i = 0; i < isTrackOn.Length; i++) TurnTrack(i, isTrackOn[i]);
    }

    /// <param name="trackIndex">-1 is ignored.</param>
    /// <param name="voiceIndex">-1 for the whole track.</param>
    public void TurnTrack(int trackIndex, bool isOn, int voiceIndex = -1)
    {
        if (trackIndex < 0) return;
        if (trackIndex < isTrackOn.Length && voiceIndex == -1) isTrackOn[trackIndex] = isOn;
        // Another strip's piece is left alone; the switch is set when the player comes back.
        if (layout != 0 && playerOwner != this) return;
        if (isOn) MidiPlayer.turnOnTrack(trackIndex, voiceIndex);
        else MidiPlayer.turnOffTrack(trackIndex, voiceIndex);
    }

    /// <summary>Leaves the metronome as it is.</summary>
    public void TurnAllTracks(bool isOn)
    {
        for (int i = 0; i < isTrackOn.Length - 1; i++) TurnTrack(i, isOn);
    }

    public void TurnMetronome(bool isOn)
    {
        IsMetronomeOn = isOn;
        TurnTrack(isTrackOn.Length - 1, isOn);
    }

    /// <summary>From where the clock stands. A strip that has loaded no piece does not play that of another.</summary>
    public void PlayMidi()
    {
        if (!PlaysMidi || layout == 0) return;
        // Games also make players of their own.
        if (playerOwner != this || MidiPlayer.msRenderPtr != layout) TakePlayer();
        waitsForSlice = clock.Time < SlicedHeadTime;
        MidiPlayer.startAtTime(waitsForSlice ? clock.Time : clock.Time + SliceShift);
    }

    public void StopMidi() => MidiPlayer.stop();

    // The accompaniment

    /// <summary>False when there is no such file.</summary>
    /// <param name="alone">In place of those added before.</param>
    public bool AddBacking(string path, bool alone)
    {
        if (!File.Exists(path)) return false;
        if (alone) ClearBacking();
        AudioProcess.addAudioTrackFileName(path);
        backings.Add(path);
        tracksVersion = AudioProcess.TracksVersion;
        return true;
    }

    /// <summary>
    /// Puts the strip's recordings back where another practice has used its own since. False when they are in their places.
    /// </summary>
    public bool TakeBacking()
    {
        if (!HasBacking || tracksVersion == AudioProcess.TracksVersion) return false;
        string[] own = [.. backings];
        ClearBacking();
        foreach (string path in own) AddBacking(path, alone: false);
        return true;
    }

    public void ClearBacking()
    {
        backings.Clear();
        AudioProcess.stopAllTracks();
        AudioProcess.clearAllTracks();
    }

    public void TurnBacking(int trackIndex, bool isOn)
    {
        if (isOn) AudioProcess.resumeSilentTrack(trackIndex);
        else AudioProcess.silentTrack(trackIndex);
    }

    public void SeekBacking(float time)
    {
        for (int i = 0; i < BackingCount; i++) AudioProcess.setTrackStartTime(i, time);
    }

    public void SetBackingSpeed(float speed)
    {
        for (int i = 0; i < BackingCount; i++) AudioProcess.setTrackSpeed(i, speed);
    }

    /// <summary>From where the clock stands, or when the count-in is over.</summary>
    public void PlayBacking()
    {
        if (!IsBackingOn) return;
        waitsForBacking = clock.Time < HeadTime;
        if (waitsForBacking) return;
        if (SeeksBacking || clock.Time == HeadTime) SeekBacking(BackingTime);
        AudioProcess.playAllTracks();
    }

    public void StopBacking()
    {
        waitsForBacking = false;
        if (HasBacking) AudioProcess.stopAllTracks();
    }

    /// <summary>Switches the accompaniment, and tells the ear whether it will be in the room.</summary>
    public void EnableBacking(bool enable)
    {
        PlaysBacking = enable;
        TellEar(IsBackingOn, IsBackingOn);
    }

    /// <summary>What else will be in the room while the ear listens.</summary>
    public static void TellEar(bool hasTracks, bool hasSound)
    {
        AudioProcess.setPlayType(hasTracks ? 1 : 0);
        AudioProcess.enableES(hasSound);
    }
}
