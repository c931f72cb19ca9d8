/*
 * Moves sounds between WAV files and the build: Save searches the built bundles for a clip and
 * writes it out, Read turns a recording into the bytes that SoundData makes. Save needs the
 * bundles to be built already, since it opens them from the output folder.
 */
using System.Buffers.Binary;
using StageEngine;

namespace ContentBuild;

/// <summary>Recorded sounds, 16-bit WAV files, in and out.</summary>
static class Recorded
{
    /// <summary>A built sound to listen to.</summary>
    public static void Save(Workshop shop, string name, string file)
    {
        // The first bundle that has the name wins.
        foreach (var bundle in shop.Bundles.Select(b => Path.Combine(shop.Output, b.Plan.OutputFile)))
            if (Bundle.Open(bundle).Get(name, typeof(AudioClip)) is AudioClip clip)
            {
                File.WriteAllBytes(file, Waves.ToWav(clip.Samples, clip.SampleRate));
                return;
            }
        throw new BuildException($"there is no sound '{name}'");
    }

    public static byte[] Read(string file)
    {
        ReadOnlySpan<byte> all = File.ReadAllBytes(file);
        int channels = 0, rate = 0, bits = 0;
        // The chunks begin after the 12 bytes of the RIFF header; each has a 4-byte name and a
        // 4-byte length before its content.
        for (int at = 12; at + 8 <= all.Length;)
        {
            var name = all.Slice(at, 4);
            int length = BinaryPrimitives.ReadInt32LittleEndian(all[(at + 4)..]);
            // Cut to what the file still holds, in case the stated length runs past its end.
            var part = all.Slice(at + 8, Math.Min(length, all.Length - at - 8));
            if (name.SequenceEqual("fmt "u8))
                (channels, rate, bits) =
                    (
                        BinaryPrimitives.ReadInt16LittleEndian(part[2..]),
                        BinaryPrimitives.ReadInt32LittleEndian(part[4..]),
                        BinaryPrimitives.ReadInt16LittleEndian(part[14..]));
            // bits is still 0 until "fmt " has been read, so that chunk must come before the
            // samples.
            if (name.SequenceEqual("data"u8) && bits == 16)
            {
                float[] samples = new float[part.Length / 2];
                // Maps to -1 up to just below 1: 16384 becomes 0.5.
                for (int i = 0; i < samples.Length; i++) samples[i] = BinaryPrimitives.ReadInt16LittleEndian(part[(i * 2)..]) / 32768f;
                return SoundData.Write(samples, channels, rate);
            }
            // Chunks start at even places, so an odd length is followed by one filler byte.
            at += 8 + length + length % 2;
        }
        throw new BuildException($"{file} is no 16-bit WAV file");
    }
}
