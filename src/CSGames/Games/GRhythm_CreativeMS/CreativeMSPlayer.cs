using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>The sound of a composition: single beats, the whole melody with an instrument, and the tracks behind it.</summary>
public sealed class CreativeMSPlayer
{
    const string Tag = nameof(CreativeMSPlayer), SolfegePreset = "唱名";
    const int Velocity = 100;

    public readonly record struct MidiPreset(string name, int bank, int preset, bool stop, int trackIndex);

    readonly List<MidiPreset> midiPresetList = [];
    readonly Dictionary<string, MidiPreset> midiPresetDict = [];
    string midiSoundFilePath;
    int[] midiStopArr, midiStopBankArr;
    bool isCreatedMidiPlayer;

    public void Init(string soundFont, JsonNode presets)
    {
        initMidiPreset(presets);
        // From where all others play it, so that it lies in memory once.
        initMidiToolbox(soundFont == Path.GetFileName(SoundFonts.Default) ? SoundFonts.Default : CreativeFiles.Find(soundFont, "MIDI"));
        clearAudioTrack();
    }

    void initMidiPreset(JsonNode presets)
    {
        midiPresetList.Clear();
        midiPresetDict.Clear();
        foreach (JsonNode entry in presets.Items())
        {
            var preset = new MidiPreset(entry.Text("name"), entry.Int("bank"), entry.Int("preset"),
                entry.Flag("stop"), midiPresetList.Count);
            midiPresetList.Add(preset);
            midiPresetDict[preset.name] = preset;
        }
        List<MidiPreset> stopping = midiPresetList.FindAll(preset => preset.stop);
        if (stopping.Count == 0) return;
        midiStopArr = [.. stopping.Select(preset => preset.preset)];
        midiStopBankArr = [.. stopping.Select(preset => preset.bank)];
    }

    void initMidiToolbox(string path)
    {
        MidiToolbox.midiToolbox_free();
        if (!File.Exists(path))
        {
            CLog.E(Tag, "Midi音色库文件不存在！ " + path);
            path = SoundFonts.Default;
        }
        midiSoundFilePath = path;
        MidiToolbox.createMidiToolbox(path);
        foreach (MidiPreset preset in midiPresetList) MidiToolbox.addTrack(preset.preset, preset.bank);
    }

    public void initAudioProcess()
    {
        SharedEngine.OpenEar(this, APMode.APMode_Flow);
        AudioProcess.start();
    }

    public void InitMidiPlayer(IntPtr msRenderPtr)
    {
        MidiPlayer.createWithMSRender(msRenderPtr, midiSoundFilePath, midiStopArr, midiStopBankArr);
        MidiPlayer.turnOnTrack(0);
        MidiPlayer.turnOffTrack(1);
        isCreatedMidiPlayer = true;
    }

    public void TurnOnMidiPlayer(bool isOn)
    {
        if (isOn) MidiPlayer.turnOnTrack(0);
        else MidiPlayer.turnOffTrack(0);
    }

    public void ChangeMidiPreset(string key)
    {
        if (!midiPresetDict.TryGetValue(key, out MidiPreset preset))
        {
            CLog.E(Tag, "不存在的midiPresetKey=" + key);
            return;
        }
        MidiPlayer.midi_changeTrackInstrument(0, preset.preset, preset.bank);
        MidiPlayer.midi_changeTrackVolume(0, 127);
    }

    public void addAudioTrackName(string path)
    {
        if (!File.Exists(path))
        {
            CLog.E(Tag, "文件不存在 add backAudioPath =" + path);
            return;
        }
        CLog.i(Tag, "add backAudioPath = " + path);
        AudioProcess.addAudioTrackFileName(path);
    }

    public void addAudioTrackNameArr(string[] paths) => AudioProcess.addAudioTrackAppendFileNameArr(paths);
    public void addAudioTrackNameArr1(string[] paths, int[] milliseconds) =>
        AudioProcess.addAudioTrackAppendFileNameArr1(paths, milliseconds);
    public void clearAudioTrack() => AudioProcess.clearAllTracks();

    public void Play(float time)
    {
        _playBG(time);
        _playMidiPlayer(time);
    }

    public void Stop()
    {
        _stopBG();
        _stopMidiPlayer();
    }

    public void _playBG(float time)
    {
        for (int i = 0; i < AudioProcess.AudioTrackCount; i++) AudioProcess.setTrackStartTime(i, time);
        if (AudioProcess.AudioTrackCount > 0) AudioProcess.playAllTracks();
    }

    public void _playMidiPlayer(float time)
    {
        if (isCreatedMidiPlayer) MidiPlayer.startAtTime(time);
    }

    public void _stopBG()
    {
        if (AudioProcess.AudioTrackCount > 0) AudioProcess.stopAllTracks();
    }

    public void _stopMidiPlayer()
    {
        if (isCreatedMidiPlayer) MidiPlayer.stop();
    }

    /// <param name="pitch">-1 for the beat's own pitches.</param>
    public void PlayBeatMidi(BeatRender beat, int pitch, bool isSolfege)
    {
        if (beat.isEmpty == 1) return;
        // A name without a preset sounds as the first one.
        int track = midiPresetDict.GetValueOrDefault(isSolfege ? SolfegePreset : beat.lyrics ?? "").trackIndex;
        int[] pitches = pitch == -1 ? beat.pitchArr ?? [] : [pitch];
        MidiToolbox.midiToolbox_playNode(pitches, Array.ConvertAll(pitches, _ => Velocity), track, -1);
    }

    public void Free()
    {
        Stop();
        clearAudioTrack();
        MidiToolbox.midiToolbox_free();
        if (isCreatedMidiPlayer) MidiPlayer.free();
        isCreatedMidiPlayer = false;
        SharedEngine.Ear.Release(this);
    }

    public string ChangeMSToRepeatMeasure(string score) => MsText.RepeatMeasures(score);
    public string ChangeMSToRepeatAll(string score, bool skipStartEmpty, int lyricMode) =>
        MsText.RepeatAll(score, skipStartEmpty, lyricMode);
}
