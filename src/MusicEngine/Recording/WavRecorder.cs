using System.Buffers.Binary;

namespace MusicEngine.Recording;

/// <summary>Writes what is heard to a WAV file of 16-bit mono samples; what is said during a pause is left out.</summary>
public sealed class WavRecorder(int rate)
{
    const int HeaderLength = 44;
    readonly Lock writing = new();
    FileStream file;
    byte[] bytes = [];
    bool isPaused;

    public bool IsRecording { get { lock (writing) return file != null; } }

    public void Start(string path)
    {
        lock (writing)
        {
            Finish();
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path)));
            file = new FileStream(path, FileMode.Create, FileAccess.Write, FileShare.Read, 1 << 16);
            isPaused = false;
            WriteHeader();
        }
    }

    public void Pause() { lock (writing) isPaused = true; }

    public void Resume() { lock (writing) isPaused = false; }

    /// <summary>Completes and closes the file; it can be read as soon as this returns.</summary>
    public void Stop() { lock (writing) Finish(); }

    /// <summary>Closes the file as it is, after a write has failed.</summary>
    public void Abandon()
    {
        lock (writing)
        {
            try { file?.Dispose(); }
            catch (IOException) { /* The failed write is tried once more and reported already. */ }
            file = null;
        }
    }

    public void Write(ReadOnlySpan<float> samples)
    {
        lock (writing)
        {
            if (file == null || isPaused) return;
            if (bytes.Length < samples.Length * 2) bytes = new byte[samples.Length * 2];
            for (int i = 0; i < samples.Length; i++)
                BinaryPrimitives.WriteInt16LittleEndian(
                    bytes.AsSpan(2 * i), (short)Math.Clamp(MathF.Round(samples[i] * 32767), short.MinValue, short.MaxValue));
            file.Write(bytes, 0, samples.Length * 2);
        }
    }

    void Finish()
    {
        if (file == null) return;
        try
        {
            file.Position = 0;
            WriteHeader();
        }
        finally
        {
            file.Dispose();
            file = null;
        }
    }

    void WriteHeader()
    {
        int data = (int)Math.Max(0, file.Length - HeaderLength);
        Span<byte> header = stackalloc byte[HeaderLength];
        "RIFF"u8.CopyTo(header);
        BinaryPrimitives.WriteInt32LittleEndian(header[4..], HeaderLength - 8 + data);
        "WAVEfmt "u8.CopyTo(header[8..]);
        BinaryPrimitives.WriteInt32LittleEndian(header[16..], 16);
        BinaryPrimitives.WriteInt16LittleEndian(header[20..], 1);
        BinaryPrimitives.WriteInt16LittleEndian(header[22..], 1);
        BinaryPrimitives.WriteInt32LittleEndian(header[24..], rate);
        BinaryPrimitives.WriteInt32LittleEndian(header[28..], rate * 2);
        BinaryPrimitives.WriteInt16LittleEndian(header[32..], 2);
        BinaryPrimitives.WriteInt16LittleEndian(header[34..], 16);
        "data"u8.CopyTo(header[36..]);
        BinaryPrimitives.WriteInt32LittleEndian(header[40..], data);
        file.Write(header);
    }
}
