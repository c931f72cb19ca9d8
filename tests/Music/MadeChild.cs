/*
 * Lets a test hear a player: it mixes the notes of a whole score into one array and hangs that on
 * the manual audio device's microphone. The device must be in place and the strip loaded before
 * the call.
 */
using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSNotation;
using MusicEngine.Analysis;
using MusicEngine.Audio;

namespace Tests.Music;

/// <summary>A child whose instrument stands beside the device.</summary>
static class MadeChild
{
    /// <summary>The whole score, in time with the strip as it runs now.</summary>
    public static void PlaysAlong(ScoreStrip strip, Instrument instrument)
    {
        var device = (ManualAudioDevice)AudioSystem.Device;
        var played = new float[(int)(strip.totalTime + 4) * Analyser.Rate];
        foreach (BeatRender beat in strip.musicScoreRender.trackRenderArr.SelectMany(track => track.beatRenderArr))
            foreach (int pitch in (beat.pitchArr ?? []).Where((_, i) => beat.noteRenderArr[i].isDead != 1))
            {
                float[] note = MadeSounds.Note(instrument, AudioProcess.getFreNew(pitch), beat.beatTime * 0.95, pitch).Samples;
                for (int i = 0; i < note.Length; i++) played[(int)(beat.beatOffsetTime * Analyser.Rate) + i] += note[i] / 4;
            }
        // The device time at which the score's start lies: at 10 s, with the strip at 2 s, it is
        // 8. Moving the strip afterwards puts the two out of step.
        double start = device.Seconds - strip.curPlayTime;
        Func<double, float> before = device.Microphone ?? (_ => 0);
        device.Microphone = time => before(time) + played[Math.Clamp((int)((time - start) * Analyser.Rate), 0, played.Length - 1)];
    }
}
