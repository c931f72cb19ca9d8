/*
 * Turns a score into timed events and hands each to Output when its time comes. setMusicRenderData
 * sets up the synthesiser's tracks, drops the old events and starts the one thread, on which Run
 * analyses the score and then polls the clock. start and startBeatRange wait for that analysis,
 * fill the queue of times and fix the clock's zero. stop keeps the queue, so that start can go on
 * with it; destory lets the thread run out. The playing state changes under objLock, and a pulse
 * follows whatever the thread or a waiting caller must notice.
 */
using System.Diagnostics;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>
/// Plays a score on the note synthesiser from a thread of its own. Times are milliseconds; an end of -1 is the end of the score.
/// </summary>
public sealed class MidiProcess
{
    const string tag = "MidiProcess";
    public const int Idle = -1, MIDI_PLAYING_STATUS = 1, MIDI_STOP_STATUS = 2;

    /// <summary>Guards all that changes here, and wakes the thread and who waits for its analysis.</summary>
    readonly object objLock = new();
    readonly Queue<int> _eventChainsDicKeyList = [];
    /// <summary>How often each note that needs stopping was begun.</summary>
    readonly Dictionary<(int Track, int Key), int> sounding = [];
    Dictionary<int, MidiEventChain> _eventChainsDic;
    MusicScoreRender? _musicScoreRender;
    bool destoryFlag;
    /// <summary>What the clock showed at the score's time 0.</summary>
    long lastTime;
    /// <summary>
    /// pauseTime is the time of the next unsent event when playing was stopped; playEndTime is the
    /// first millisecond outside the range, or -1.
    /// </summary>
    int pauseTime, playEndTime;

    public int currentStatus { get; private set; } = Idle;
    public Thread thread { get; private set; }
    public Func<long> Clock { get; init; } = () => (long)Stopwatch.GetElapsedTime(0).TotalMilliseconds;
    /// <summary>
    /// Called with objLock held, on the playing thread as well as on that of a caller who starts or
    /// stops, so a slow one delays them all.
    /// </summary>
    public Action<MidiEvent> Output { get; init; } = Sound;

    public MidiProcess(string soundFontPath)
    {
        SharedEngine.Notes.Claim(this);
        MidiToolbox.createMidiToolbox(Platform.PackagedFolder + soundFontPath);
    }

    public void setMusicRenderData(MusicScoreRender musicScoreRender)
    {
        // Behind the score's tracks: a wood block, dead guitar notes, harmonics.
        (int Preset, int Bank, int Volume)[] tracks =
        [
            .. (musicScoreRender.trackRenderArr ?? []).Select(track => (track.instrument, 0, (int)track.volume)),
            (115, 0, 127), (0, 125, 127), (1, 125, 127),
        ];
        // Tracks the synthesiser already has are given new presets, and more are added only past
        // their count. With two tracks in the score, the three extra ones get the indexes 2, 3 and
        // 4.
        for (int i = 0; i < tracks.Length; i++)
        {
            if (i < MidiToolbox.trackCount) MidiToolbox.midiToolbox_changeTrackPreset(i, tracks[i].Preset, tracks[i].Bank);
            else MidiToolbox.addTrack(tracks[i].Preset, tracks[i].Bank);
            MidiToolbox.midiToolbox_setTrackVolume(i, tracks[i].Volume);
        }
        lock (objLock)
        {
            if (destoryFlag) return;
            // The old score's notes must be silenced before its data goes. The null dictionary
            // then tells Run to analyse again, and Idle keeps start from resuming the old queue.
            stop();
            (_musicScoreRender, _eventChainsDic, currentStatus) = (musicScoreRender, null, Idle);
            Monitor.PulseAll(objLock);
        }
        if (thread != null) return;
        thread = new Thread(Run) { IsBackground = true, Name = tag };
        thread.Start();
    }

    /// <summary>After a pause it goes on, whatever the times say.</summary>
    public void start(int startTime, int endtime)
    {
        lock (objLock)
        {
            if (currentStatus == MIDI_STOP_STATUS) PlayFrom(pauseTime);
            else startAtTime(startTime, endtime);
        }
    }

    public void startBeatRange(int trackIndex, int startBeatIndex, int endBeatIndex)
    {
        // Only this way, through start, does a paused score go on; a real range goes straight to
        // startAtTime and begins anew even after a pause.
        if ((startBeatIndex, endBeatIndex) == (0, -1) || _musicScoreRender is not { } score)
        {
            start(0, -1);
            return;
        }
        TrackRender track = score.trackRenderArr[trackIndex];
        // The end is where the last beat is over: one that begins at 1.5 s and lasts 0.5 s gives
        // 2000.
        int end = endBeatIndex == -1
            ? -1
            : (int)((track.beatTimeOffsetArr[endBeatIndex] + track.beatRenderArr[endBeatIndex].beatTime) * 1000);
        lock (objLock) startAtTime((int)(track.beatTimeOffsetArr[startBeatIndex] * 1000), end);
    }

    /// <summary>
    /// The caller must hold objLock: Monitor.Wait gives it up meanwhile, so that the thread can
    /// analyse. destory clears the score, which ends this wait too.
    /// </summary>
    void startAtTime(int atTime, int endtime)
    {
        while (_musicScoreRender != null && _eventChainsDic == null) Monitor.Wait(objLock);
        if (_musicScoreRender == null) CLog.i(tag, "未初始化数据");
        else if (currentStatus == MIDI_PLAYING_STATUS) CLog.i(tag, "重复调用开始播放方法无效....");
        else
        {
            Silence();
            playEndTime = endtime;
            _eventChainsDicKeyList.Clear();
            // The dictionary promises no order, and SendWhatIsDue stops at the first time not yet
            // due, so the queue must ascend. A range from 500 to 1000 takes the events at 500 but
            // not those at 1000.
            foreach (int time in _eventChainsDic.Keys.Order())
                if (time >= atTime && (endtime == -1 || time < endtime)) _eventChainsDicKeyList.Enqueue(time);
            PlayFrom(atTime);
        }
    }

    void PlayFrom(int time)
    {
        // Sets the zero back so that the elapsed time begins at the wanted one: with the clock at
        // 10000 and a time of 3000 it is 7000, and at 10250 the score stands at 3250.
        lastTime = Clock() - time;
        currentStatus = _eventChainsDicKeyList.Count > 0 ? MIDI_PLAYING_STATUS : Idle;
        Monitor.PulseAll(objLock);
    }

    /// <summary>A pause.</summary>
    public void stop()
    {
        lock (objLock)
        {
            // Going on starts at the next event, not at the moment of the pause: stopped at 1200
            // with the next event at 1500, it resumes at 1500 and that event sounds at once.
            if (_eventChainsDicKeyList.TryPeek(out int next)) pauseTime = next;
            if (currentStatus == MIDI_PLAYING_STATUS) currentStatus = MIDI_STOP_STATUS;
            Silence();
        }
    }

    void Silence()
    {
        foreach (((int track, int key), int count) in sounding)
            for (int i = 0; i < count; i++) Output(new(MidiEvent.Off, track, key, 0, pauseTime, false, 0));
        sounding.Clear();
    }

    public void destory()
    {
        lock (objLock)
        {
            if (destoryFlag)
            {
                CLog.i(tag, "已释放,重复调用释放无效");
                return;
            }
            // Silences first, while the track data still stands; clearing the score and pulsing
            // then frees both Run and a caller waiting in startAtTime.
            stop();
            (destoryFlag, _musicScoreRender, currentStatus) = (true, null, Idle);
            Monitor.PulseAll(objLock);
        }
        SharedEngine.Notes.Release(this);
    }

    void Run()
    {
        lock (objLock)
        {
            while (!destoryFlag)
            {
                if (_eventChainsDic == null) Analyse();
                if (currentStatus == MIDI_PLAYING_STATUS) SendWhatIsDue();
                if (currentStatus == Idle) EndRange();
                // Waiting gives up the lock, which lets callers in. It looks every millisecond
                // while playing or while the last notes of a range still sound; otherwise it
                // sleeps until a pulse.
                Monitor.Wait(objLock, currentStatus == MIDI_PLAYING_STATUS || sounding.Count > 0 ? 1 : Timeout.Infinite);
            }
        }
    }

    void Analyse()
    {
        // The empty dictionary stays if the analysis fails: waiting callers are released, playing
        // finds nothing to send, and Run doesn't try the same score again.
        _eventChainsDic = [];
        try { _eventChainsDic = MidiAnalysis.analysis(_musicScoreRender.Value); }
        catch (Exception e) { CLog.Ex("错误", e); }
        Monitor.PulseAll(objLock);
    }

    void SendWhatIsDue()
    {
        long elapsed = Clock() - lastTime;
        while (_eventChainsDicKeyList.TryPeek(out int time) && time <= elapsed)
        {
            foreach (MidiEvent note in _eventChainsDic[_eventChainsDicKeyList.Dequeue()].chain)
            {
                Output(note);
                (int, int) key = (note.trackIndex, note.key);
                if (note.type == MidiEvent.Off) sounding.Remove(key);
                else if (note.isNeedStop) sounding[key] = sounding.GetValueOrDefault(key) + 1;
            }
        }
        if (_eventChainsDicKeyList.Count == 0) currentStatus = Idle;
    }

    /// <summary>A range leaves out the events at its end, which would have stopped its last notes.</summary>
    void EndRange()
    {
        // With an end of -1 this holds as soon as the queue is empty; with a range the last notes
        // sound on until its end is reached.
        if (Clock() - lastTime >= playEndTime) Silence();
    }

    static void Sound(MidiEvent note)
    {
        if (note.type == MidiEvent.On) MidiToolbox.midiToolbox_playNode([note.key], [note.dynamic], note.trackIndex, 0);
        else MidiToolbox.midiToolbox_stopNode([note.key], [note.dynamic], note.trackIndex);
    }
}
