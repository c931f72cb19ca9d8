using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Midi;
using CSGames;

namespace DravikMusical;

/// <summary>What every 3D instrument sounds with: a player for its score, and a synthesiser for single notes.</summary>
public abstract class AbMusical : Component
{
    const float TrackNoteWidth = 1334 / 22.2f;

    protected IntPtr musicScoreRenderPtr;
    /// <summary>The layout of the score's first track.</summary>
    protected MusicScoreRender musicScoreRender;
    [NotCopied] public string curSoundPath = "", curBgtPath = "";

    public abstract void OnFingerDown(TouchFinger finger);
    public abstract void OnFingerUp(TouchFinger finger);
    public abstract void OnFingerTap(TouchFinger finger);
    public abstract void OnGesture(List<TouchFinger> fingers);

    /// <summary>Without the SoundFont the score is laid out all the same, and the instrument is silent.</summary>
    public void InitMIDIData(string bgtPath, string soundPath, int headNum, int bank, int presetId)
    {
        curBgtPath = bgtPath;
        ScoreLayout.Make(bgtPath, headNum, Platform.ScreenWidth / 22f, 50, 0, 0, 0, null);
        musicScoreRenderPtr = BGTParse.currentMSRenderPtr();
        if (File.Exists(soundPath))
        {
            MidiPlayer.createWithMSRender(musicScoreRenderPtr, soundPath);
            MidiToolbox.create(soundPath, bank, presetId);
            curSoundPath = soundPath;
        }
        var oneTrack = new RenderInfor { viewHeight = 750, viewWidth = 1334, spaceHeight = 30, baseNoteWidth = TrackNoteWidth };
        musicScoreRender = BGTParse.render(oneTrack, [0], null, -1, 1);
        TurnOffMetronome();
    }

    public void PlayMIDI() => MidiPlayer.start();
    public void PlayMIDIAtTime(float sec) => MidiPlayer.startAtTime(sec);
    public void StopMIDI() => MidiPlayer.stop();
    public void SetTrackVolume(int trackIndex, int volume) => MidiPlayer.midi_changeTrackVolume(trackIndex, volume);
    public void SetMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);
    public float GetCurMIDITimeByBGT() => MidiPlayer.curTime;
    public void TurnOnTrack(int trackIndex) => MidiPlayer.turnOnTrack(trackIndex);
    public void TurnOffTrack(int trackIndex) => MidiPlayer.turnOffTrack(trackIndex);
    public void TurnOnMetronome() => TurnOnTrack(musicScoreRender.trackNum);
    public void TurnOffMetronome() => TurnOffTrack(musicScoreRender.trackNum);

    public void TurnOnAllTrack()
    {
        for (int track = 0; track < musicScoreRender.trackNum; track++) TurnOnTrack(track);
    }

    public void TurnOffAllTrack()
    {
        for (int track = 0; track < musicScoreRender.trackNum; track++) TurnOffTrack(track);
    }

    public void AddTrackByMIDIToolBox(Dictionary<int, int> presetsByBank)
    {
        foreach ((int bank, int preset) in presetsByBank)
        {
            Platform.Note($"添加MIDITOOLBOX轨道{bank}   {preset}");
            MidiToolbox.addTrack(preset, bank);
        }
    }

    public void RemoveTrackByMIDIToolBox(int index) => MidiToolbox.midiToolbox_removeTrack(index);

    public void PlayNodeByMidiToolbox(int[] pitchArr, int[] dynamicArr, int trackIndex, float duration) =>
        MidiToolbox.midiToolbox_playNode(pitchArr, dynamicArr, trackIndex, duration);

    public void StopNodeByMidiToolbox(int[] pitchArr, int[] dynamicArr, int trackIndex) =>
        MidiToolbox.midiToolbox_stopNode(pitchArr, dynamicArr, trackIndex);

    /// <summary>The engines are shared: an instrument that holds them no longer leaves them to whoever came after it.</summary>
    public void FreeMIDI()
    {
        if (curBgtPath == "") return;
        (curBgtPath, curSoundPath) = ("", "");
        BGTParse.bgt_free();
        MidiPlayer.free();
        MidiToolbox.midiToolbox_free();
    }
}
