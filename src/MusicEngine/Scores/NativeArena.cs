/*
 * Serves pieces from large zeroed blocks by moving one pointer forward; Copy, Text and NewPointers
 * all draw on New. A pointer stays valid until Dispose, which frees the blocks together. The
 * pointer and the count of bytes left are plain fields, so calls must not overlap.
 */
using System.Runtime.InteropServices;
using System.Text;

namespace MusicEngine.Scores;

/// <summary>Zeroed native memory that is given out piece by piece and freed as a whole.</summary>
public sealed unsafe class NativeArena : IDisposable
{
    const int BlockSize = 256 << 10;
    readonly List<nint> blocks = [];
    byte* next;
    long left;

    public T* New<T>(int count = 1) where T : unmanaged
    {
        if (count <= 0) return null;
        // Rounds up to a multiple of 8 to keep the next piece aligned: 5 bytes take 8, 9 take 16.
        long size = ((long)sizeof(T) * count + 7) & ~7L;
        if (size > left)
        {
            // The rest of the old block goes unused; a piece above 256 KiB gets a block of its own
            // size.
            left = Math.Max(size, BlockSize);
            next = (byte*)NativeMemory.AllocZeroed((nuint)left);
            blocks.Add((nint)next);
        }
        byte* piece = next;
        next += size;
        left -= size;
        return (T*)piece;
    }

    public T** NewPointers<T>(int count) where T : unmanaged => (T**)New<nint>(count);

    public T* Copy<T>(ReadOnlySpan<T> values) where T : unmanaged
    {
        T* run = New<T>(values.Length);
        if (run != null) values.CopyTo(new(run, values.Length));
        return run;
    }

    /// <summary>UTF-8 with a closing zero; null stays null.</summary>
    public byte* Text(string text)
    {
        if (text == null) return null;
        int length = Encoding.UTF8.GetByteCount(text);
        // The extra byte is already zero and closes the text.
        byte* run = New<byte>(length + 1);
        Encoding.UTF8.GetBytes(text, new Span<byte>(run, length));
        return run;
    }

    public void Dispose()
    {
        foreach (nint block in blocks) NativeMemory.Free((void*)block);
        blocks.Clear();
        left = 0;
    }
}
