using com.quorble.Audio;
using com.quorble.Midi;

namespace CSNotation;

/// <summary>Whoever plays a score through a <see cref="StripSound"/>.</summary>
public interface ISounding
{
    StripSound Sound { get; }
    void _turnMetronomeOn(bool isOn);
}

/// <summary>How hosts, lessons and teachers switch what is heard of such a score.</summary>
public static class SoundSwitches
{
    extension(ISounding score)
    {
        public bool hasBackAudioFile => score.Sound.HasBacking;
        /// <summary>There is an accompaniment, and it is switched on.</summary>
        public bool BgMusicOn() => score.Sound.IsBackingOn;

        public void turnOnMetronome() => score._turnMetronomeOn(true);
        public void turnOffMetronome() => score._turnMetronomeOn(false);
        /// <param name="voiceIndex">-1 for the whole track.</param>
        public void _turnOnTrack(int trackIndex, int voiceIndex = -1) => score.Sound.TurnTrack(trackIndex, true, voiceIndex);
        public void _turnOffTrack(int trackIndex, int voiceIndex = -1) => score.Sound.TurnTrack(trackIndex, false, voiceIndex);
        /// <summary>The metronome stays as it is.</summary>
        public void _turnOnAllTrack() => score.Sound.TurnAllTracks(true);
        public void _turnOffAllTrack() => score.Sound.TurnAllTracks(false);

        public void _playMIDI() => score.Sound.PlayMidi();
        public void _stopMIDI() => score.Sound.StopMidi();
        public void _setMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);

        public void _stopBG() => score.Sound.StopBacking();
        /// <summary>From where the recordings play next.</summary>
        public void setTrackStartTime(float time) => score.Sound.SeekBacking(time);
        public void _playAllTracks() => AudioProcess.playAllTracks();
        public void _stopAllTracks() => AudioProcess.stopAllTracks();
        /// <param name="type">1 while an accompaniment sounds.</param>
        public void _setPlayType(int type) => AudioProcess.setPlayType(type);
        /// <param name="enable">1 lets the ear take what the program plays out of what it hears.</param>
        public void _enableES(int enable) => AudioProcess.enableES(enable);
    }
}
