using MeltySynth;
using MusicEngine.Audio;

namespace MusicEngine.Synth;

/// <summary>Plays notes on any number of tracks. One thread at a time; nothing but the constructor takes memory.</summary>
public sealed class Synthesiser
{
    // The tenth channel of a synthesiser is always a drum kit.
    const int ChannelsEach = 15, DrumChannel = 9;
    /// <summary>Brings a single note to a comfortable level.</summary>
    const float Gain = 2.6f;
    const int FadeLength = Mixer.Rate / 200;

    readonly Synthesizer[] parts;
    readonly float[] left = new float[Mixer.BlockSize], right = new float[Mixer.BlockSize];
    /// <summary>What is left of the notes that were cut off.</summary>
    readonly float[] endLeft = new float[FadeLength], endRight = new float[FadeLength];
    int ended = FadeLength;

    public Synthesiser(Instruments instruments, int tracks, int voices = 64)
    {
        parts = new Synthesizer[(tracks + ChannelsEach - 1) / ChannelsEach];
        for (int i = 0; i < parts.Length; i++)
            parts[i] = new(instruments.Font, new SynthesizerSettings(Mixer.Rate)
            {
                MaximumPolyphony = voices,
                EnableReverbAndChorus = false
            })
            { MasterVolume = Gain };
    }

    public int TrackCount => parts.Length * ChannelsEach;

    Synthesizer Of(int track, out int channel)
    {
        channel = track % ChannelsEach;
        if (channel >= DrumChannel) channel++;
        return parts[track / ChannelsEach];
    }

    bool Has(int track) => track >= 0 && track < TrackCount;

    public void SetPreset(int track, int bank, int program)
    {
        if (!Has(track)) return;
        var part = Of(track, out int channel);
        part.ProcessMidiMessage(channel, 0xB0, 0, bank);
        part.ProcessMidiMessage(channel, 0xC0, program, 0);
    }

    /// <param name="volume">0 to 127.</param>
    public void SetVolume(int track, int volume)
    {
        if (Has(track)) Of(track, out int channel).ProcessMidiMessage(channel, 0xB0, 7, Math.Clamp(volume, 0, 127));
    }
    public void NoteOn(int track, int key, int velocity) { if (Has(track)) Of(track, out int channel).NoteOn(channel, key, velocity); }
    public void NoteOff(int track, int key) { if (Has(track)) Of(track, out int channel).NoteOff(channel, key); }
    public void Silence(int track) { if (Has(track)) Of(track, out int channel).NoteOffAll(channel, true); }

    /// <summary>Ends all notes within 5 ms; at once, it would click.</summary>
    public void Silence()
    {
        if (!Array.Exists(parts, part => part.ActiveVoiceCount > 0)) return;
        Array.Clear(endLeft);
        Array.Clear(endRight);
        MixParts(endLeft, endRight);
        for (int i = 0; i < FadeLength; i++)
        {
            float gain = 1 - i / (float)FadeLength;
            (endLeft[i], endRight[i]) = (endLeft[i] * gain, endRight[i] * gain);
        }
        ended = 0;
        foreach (var part in parts)
        {
            part.NoteOffAll(true);
            // It keeps what it has made ahead.
            part.Render(left.AsSpan(0, part.BlockSize), right.AsSpan(0, part.BlockSize));
        }
    }

    /// <summary>The notes that were cut off have not faded yet.</summary>
    public bool IsFading => ended < FadeLength;

    /// <summary>Adds the next samples; no more than a mixer's block at once.</summary>
    public void Mix(Span<float> toLeft, Span<float> toRight)
    {
        int fading = Math.Min(toLeft.Length, FadeLength - ended);
        Mixer.AddScaled(toLeft, endLeft.AsSpan(ended, fading), 1);
        Mixer.AddScaled(toRight, endRight.AsSpan(ended, fading), 1);
        ended += fading;
        MixParts(toLeft, toRight);
    }

    void MixParts(Span<float> toLeft, Span<float> toRight)
    {
        foreach (var part in parts)
        {
            if (part.ActiveVoiceCount == 0) continue;
            Span<float> l = left.AsSpan(0, toLeft.Length), r = right.AsSpan(0, toRight.Length);
            part.Render(l, r);
            Mixer.AddScaled(toLeft, l, 1);
            Mixer.AddScaled(toRight, r, 1);
        }
    }
}
