/*
 * Makes 16-bit samples in memory out of a sound file in two steps. Opening reads the first bytes,
 * picks a decoder and learns channels and rate, then gives back a sound still without samples
 * together with an action. Running that action decodes block by block as floats and appends them,
 * while another thread may already play the frames counted as ready. The action also closes the
 * file or process that it holds, so it has to run, and only once.
 */
using System.Buffers.Binary;
using System.Diagnostics;
using MusicEngine.Recording;

namespace MusicEngine.Audio;

/// <summary>Sound in memory, 16 bits a sample, channels in turn. It may still be filling up while it is played.</summary>
public sealed class PcmSound(int channels, int rate, int frames)
{
    public readonly int Channels = channels, Rate = rate;
    /// <summary>
    /// At least one frame, so that a length of zero still gives an array that can grow.
    /// </summary>
    public short[] Samples = new short[Math.Max(1, frames) * channels];
    int ready;

    /// <summary>Frames that can be read.</summary>
    public int Ready { get => Volatile.Read(ref ready); set => Volatile.Write(ref ready, value); }
    public double Seconds => Ready / (double)Rate;

    /// <summary>
    /// For one writer at a time. Samples are written first, then the array is swapped if needed,
    /// and Ready rises last, so a reader that takes Ready before Samples finds all those frames.
    /// Pass whole frames: of 5 stereo samples only 2 frames count, and the next call overwrites the
    /// fifth.
    /// </summary>
    public void Append(ReadOnlySpan<float> samples)
    {
        int from = Ready * Channels;
        if (from + samples.Length > Samples.Length)
        {
            // Readers keep the old array, which holds all that they know of.
            var longer = new short[Math.Max(Samples.Length * 3 / 2, from + samples.Length)];
            Samples.AsSpan(0, from).CopyTo(longer);
            Volatile.Write(ref Samples, longer);
        }
        // Full scale 1.0 gives 32768, one too many for a short, and is clamped to 32767; 16-bit
        // input comes through unchanged.
        for (int i = 0; i < samples.Length; i++) Samples[from + i] = (short)Math.Clamp(samples[i] * 32768, short.MinValue, short.MaxValue);
        Ready = (from + samples.Length) / Channels;
    }
}

/// <summary>Decodes sound files by their first bytes, whatever their names say: WAV, MP3 and Ogg here, the rest with ffmpeg.</summary>
public static class SoundFile
{
    /// <summary>What ffmpeg may take a file for: no list, which would play whatever else lies on this computer.</summary>
    const string OtherFormats =
        "aac,ac3,aiff,amr,ape,asf,au,avi,caf,eac3,flac,flv,matroska,mov,mp3,mpeg,mpegts,ogg,tta,w64,wav,wv";

    public static PcmSound Decode(string path)
    {
        var sound = Open(path, out var fill);
        fill();
        return sound;
    }

    /// <summary>A sound that grows while the given work, on any thread, fills it.</summary>
    public static PcmSound Open(string path, out Action fill)
    {
        // Not in a using, because on success the action goes on reading from it and closes it.
        var file = File.OpenRead(path);
        try
        {
            Span<byte> head = stackalloc byte[12];
            // A file shorter than 12 bytes gives a shorter head instead of an exception.
            int read = file.ReadAtLeast(head, 12, false);
            file.Position = 0;
            head = head[..read];
            if (head.StartsWith("RIFF"u8) && head.Length == 12 && head[8..].SequenceEqual("WAVE"u8)) return OpenWav(file, out fill);
            if (head.StartsWith("OggS"u8)) return OpenOgg(file, out fill);
            // An MP3 starts with a tag or with eleven set bits and a layer that isn't 0. FF FB
            // passes; FF F1, raw AAC, has layer 0 and goes to ffmpeg.
            if (head.StartsWith("ID3"u8) || (head.Length > 1 && head[0] == 0xFF && (head[1] & 0xE0) == 0xE0 && (head[1] & 6) != 0))
                return OpenMp3(file, out fill);
        }
        catch (IOException)
        {
            // Failed reading is reported as it is; ffmpeg gets only what a decoder refused or
            // nobody recognised.
            file.Dispose();
            throw;
        }
        // Voice messages are another kind of Ogg file, and old recorders pack their WAV files: ffmpeg reads them.
        catch (Exception) { }
        file.Dispose();
        return OpenOther(path, out fill);
    }

    /// <summary>
    /// Walks the chunks up to the sound. The format has to come before it, else the zeros left in
    /// its fields count as unsupported, and Open turns to ffmpeg.
    /// </summary>
    static PcmSound OpenWav(FileStream file, out Action fill)
    {
        var reader = new BinaryReader(file);
        file.Position = 12;
        int format = 0, channels = 0, rate = 0, bits = 0;
        while (file.Position + 8 <= file.Length)
        {
            uint id = reader.ReadUInt32(), length = reader.ReadUInt32();
            // Chunks are padded to even lengths: 5 bytes from position 20 on put the next chunk at
            // 26.
            long next = file.Position + length + (length & 1);
            if (id == 0x20746d66 && length >= 16) // "fmt "
            {
                (format, channels, rate) = (reader.ReadUInt16(), reader.ReadUInt16(), reader.ReadInt32());
                reader.ReadBytes(6);
                bits = reader.ReadUInt16();
                // The extended form names its format later.
                if (format == 0xFFFE && length >= 26) { reader.ReadBytes(8); format = reader.ReadUInt16(); }
            }
            if (id == 0x61746164) // "data"
            {
                // Also keeps the frame size below from being zero, and lets through only what
                // ReadWav can convert.
                bool isKnown = channels is 1 or 2
                    && rate is > 1000 and < 400_000
                    && ((format == 1 && bits is 8 or 16 or 24 or 32) || (format == 3 && bits == 32));
                if (!isKnown)
                    throw new InvalidDataException(
                        $"{file.Name}: WAV format {format} with {channels} channels of {bits} bits is not supported.");
                // The header may claim more than the file holds.
                long bytes = Math.Min(length, file.Length - file.Position);
                var sound = new PcmSound(channels, rate, (int)(bytes / (channels * bits / 8)));
                fill = () => { using (file) ReadWav(file, sound, bytes, format, bits / 8); };
                return sound;
            }
            file.Position = Math.Min(next, file.Length);
        }
        throw new InvalidDataException($"{file.Name} is a WAV file without sound.");
    }

    static void ReadWav(Stream file, PcmSound sound, long bytes, int format, int size)
    {
        var raw = new byte[size * sound.Channels * 8192];
        var samples = new float[sound.Channels * 8192];
        while (bytes > 0)
        {
            // Fills the whole block even from a pipe, which delivers in small pieces; otherwise a
            // frame could be split between two rounds.
            int read = file.ReadAtLeast(raw.AsSpan(0, (int)Math.Min(raw.Length, bytes)), (int)Math.Min(raw.Length, bytes), false);
            // Drops an incomplete frame at the end: 10 bytes of 16-bit stereo give 4 samples.
            int count = read / size / sound.Channels * sound.Channels;
            if (count == 0) break;
            for (int i = 0; i < count; i++)
            {
                var sample = raw.AsSpan(i * size);
                // 8-bit samples are unsigned around 128. Those of 24 bits move to the top of an
                // int, so that their sign bit becomes its own.
                samples[i] = (format, size) switch
                {
                    (3, _) => BinaryPrimitives.ReadSingleLittleEndian(sample),
                    (_, 1) => (sample[0] - 128) / 128f,
                    (_, 2) => BinaryPrimitives.ReadInt16LittleEndian(sample) / 32768f,
                    (_, 3) => (sample[0] << 8 | sample[1] << 16 | sample[2] << 24) / 2147483648f,
                    _ => BinaryPrimitives.ReadInt32LittleEndian(sample) / 2147483648f,
                };
            }
            sound.Append(samples.AsSpan(0, count));
            bytes -= read;
        }
    }

    static PcmSound OpenOgg(FileStream file, out Action fill)
    {
        var reader = VorbisPackets.Open(file);
        // A damaged file may claim any length. A sound that is longer grows.
        var sound = new PcmSound(
            reader.Channels,
            reader.SampleRate,
            (int)Math.Min(reader.TotalSamples, Math.Min(16 * file.Length, int.MaxValue / 8)));
        // Counts samples, not frames. It alone ends the reading at the stated length, as
        // VorbisPackets hides the mark of the last packet.
        long left = reader.TotalSamples * reader.Channels;
        int Read(float[] buffer)
        {
            int count = reader.Read(buffer, 0, (int)Math.Clamp(left, 0, buffer.Length));
            left -= count;
            return count;
        }
        fill = () => { using (file) using (reader) Fill(sound, file.Name, Read); };
        return sound;
    }

    static PcmSound OpenMp3(FileStream file, out Action fill)
    {
        var reader = new NLayer.MpegFile(file);
        // A second of spare room, as the duration may be inexact: 3 s at 44100 reserve 176400
        // frames.
        var sound = new PcmSound(
            reader.Channels,
            reader.SampleRate,
            (int)Math.Min(reader.Duration.TotalSeconds * reader.SampleRate + reader.SampleRate, int.MaxValue / 8));
        fill = () => { using (file) using (reader) Fill(sound, file.Name, buffer => reader.ReadSamples(buffer, 0, buffer.Length)); };
        return sound;
    }

    /// <summary>
    /// Reads until a block comes back empty. After an error the frames already appended stay
    /// playable.
    /// </summary>
    static void Fill(PcmSound sound, string path, Func<float[], int> read)
    {
        var buffer = new float[sound.Channels * 8192];
        try
        {
            for (int count; (count = read(buffer)) > 0;) sound.Append(buffer.AsSpan(0, count));
        }
        catch (Exception e) when (e is not IOException) { throw Damaged(path, e); }
    }

    static InvalidDataException Damaged(string path, Exception e) => new($"{path} is damaged: {e.Message}", e);

    static PcmSound OpenOther(string path, out Action fill)
    {
        var start = new ProcessStartInfo(Ffmpeg.UsualProgram)
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            CreateNoWindow = true,
        };
        // The output form has to match the sound made below and the format given to ReadWav: 16
        // bits, two channels, 48000.
        foreach (string word in new[]
        {
            "-v", "error", "-nostdin", "-format_whitelist", OtherFormats, "-i", Path.GetFullPath(path), "-f", "s16le", "-ac", "2", "-ar", "48000", "-"
        })
            start.ArgumentList.Add(word);
        Process process;
        try { process = Process.Start(start); }
        catch (System.ComponentModel.Win32Exception e)
        {
            throw new InvalidDataException($"{path} is no usual WAV, MP3 or Ogg file, and ffmpeg is not installed to read it.", e);
        }

        // The length is unknown here, so it starts with room for a minute and grows.
        var sound = new PcmSound(2, 48000, 48000 * 60);
        fill = () =>
        {
            using (process)
            {
                // Read alongside the sound, since ffmpeg would stall on a full error pipe while
                // this side waits for samples.
                var errors = process.StandardError.ReadToEndAsync();
                ReadWav(process.StandardOutput.BaseStream, sound, long.MaxValue, 1, 2);
                process.WaitForExit();
                // A file that breaks off midway keeps what was decoded; only one without any frame
                // fails.
                if (process.ExitCode != 0 && sound.Ready == 0)
                    throw new InvalidDataException($"{path} can't be decoded: {errors.Result.Trim()}");
            }
        };
        return sound;
    }
}
