/*
 * Packs float samples into 16-bit form behind an eight-byte header of two ints, and turns such
 * bytes back into an AudioClip, both in the byte order of the machine.
 */
using System.Runtime.InteropServices;

namespace StageEngine;

/// <summary>How a sound lies in a bundle: channels, sample rate, then 16-bit samples.</summary>
public static class SoundData
{
    public static byte[] Write(ReadOnlySpan<float> samples, int channels, int sampleRate)
    {
        byte[] bytes = new byte[8 + samples.Length * 2];
        var numbers = MemoryMarshal.Cast<byte, int>(bytes.AsSpan(0, 8));
        (numbers[0], numbers[1]) = (channels, sampleRate);
        var to = MemoryMarshal.Cast<byte, short>(bytes.AsSpan(8));
        // Clamping first keeps the product within a short: 1.5 becomes 32767 and -1 becomes
        // -32767.
        for (int i = 0; i < samples.Length; i++) to[i] = (short)(Math.Clamp(samples[i], -1, 1) * short.MaxValue);
        return bytes;
    }

    public static AudioClip Read(byte[] bytes, string name)
    {
        var numbers = MemoryMarshal.Cast<byte, int>(bytes.AsSpan(0, 8));
        var from = MemoryMarshal.Cast<byte, short>(bytes.AsSpan(8));
        float[] samples = new float[from.Length];
        for (int i = 0; i < samples.Length; i++) samples[i] = from[i] / (float)short.MaxValue;
        return new AudioClip(name, samples, numbers[0], numbers[1]);
    }
}
