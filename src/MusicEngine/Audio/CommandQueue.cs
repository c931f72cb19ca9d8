namespace MusicEngine.Audio;

/// <summary>Carries small orders to the sound thread. Writers wait for each other, the reader never waits.</summary>
public sealed class CommandQueue<T>(int capacity = 1024)
{
    readonly T[] items = new T[capacity];
    readonly Lock writers = new();
    int written, read;

    /// <summary>False when the sound thread has fallen so far behind that the order is lost.</summary>
    public bool Add(in T item)
    {
        lock (writers)
        {
            if (written - Volatile.Read(ref read) == items.Length) return false;
            items[(uint)written % items.Length] = item;
            Volatile.Write(ref written, written + 1);
            return true;
        }
    }

    public bool Take(out T item)
    {
        if (read == Volatile.Read(ref written)) { item = default; return false; }
        item = items[(uint)read % items.Length];
        items[(uint)read % items.Length] = default;
        Volatile.Write(ref read, read + 1);
        return true;
    }
}
