using System.Collections.Concurrent;
using MeltySynth;
using MusicEngine.Analysis;

namespace Bench;

/// <summary>Recorded single notes of one instrument, equally loud, from which melodies and chords are mixed.</summary>
sealed class NoteBank(int[] keys, Func<int, float[]> record)
{
    const int Rate = Analyser.Rate;
    readonly ConcurrentDictionary<int, float[]> notes = new();

    /// <summary>The files of a folder, named by their MIDI key; without that folder, an instrument of the sound font.</summary>
    public static NoteBank Of(string folder, SoundFont font, int program, int channel = 0)
    {
        if (!Directory.Exists(folder)) return new([.. Enumerable.Range(0, 128)], key => Render(font, program, channel, key));
        Dictionary<int, string> files = Directory.GetFiles(folder).ToDictionary(file => int.Parse(Path.GetFileNameWithoutExtension(file)));
        return new([.. files.Keys.Order()], key => Recordings.Samples(files[key]));
    }

    static float[] Render(SoundFont font, int program, int channel, int key)
    {
        Synthesizer synthesiser = new(font, new SynthesizerSettings(Rate) { EnableReverbAndChorus = false });
        synthesiser.ProcessMidiMessage(channel, 0xC0, program, 0);
        synthesiser.NoteOn(channel, key, 100);
        float[] left = new float[Rate * 3 / 2];
        synthesiser.Render(left, new float[left.Length]);
        return left;
    }

    float[] Trimmed(int key)
    {
        float[] sound = record(key);
        float top = sound.Max(Math.Abs) + 1e-9f;
        sound = sound[Math.Max(0, Array.FindIndex(sound, sample => Math.Abs(sample) > top * 0.05f) - 32)..];
        float scale = 0.06f / (float)(Tests.Music.MadeSounds.Rms(sound.AsSpan(0, Math.Min(Rate / 5, sound.Length))) + 1e-9);
        return Array.ConvertAll(sound, sample => sample * scale);
    }

    /// <summary>Adds a note, which may lie between two keys. It is damped after so many seconds.</summary>
    public void Play(float[] into, double at, double pitch, double strength, double seconds)
    {
        int key = keys.MinBy(k => Math.Abs(k - pitch));
        float[] note = notes.GetOrAdd(key, Trimmed);
        double step = Math.Pow(2, (pitch - key) / 12), damping = Math.Exp(-1 / (0.02 * Rate));
        for (int i = 0, to = (int)(at * Rate); to < into.Length && i * step < note.Length - 1 && strength > 1e-4; i++, to++)
        {
            int from = (int)(i * step);
            if (i > seconds * Rate || from > note.Length - Rate / 10) strength *= damping;
            into[to] += (float)(strength * (note[from] + (note[from + 1] - note[from]) * (i * step - from)));
        }
    }
}
