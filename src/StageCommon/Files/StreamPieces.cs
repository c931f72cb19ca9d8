namespace StgComm;

static class StreamPieces
{
    /// <summary>Copies up to so many bytes, telling after each piece how many are done, and answers how many there were.</summary>
    public static long Copy(Stream from, Stream to, long count, int pieceSize, Action<long> done)
    {
        var piece = new byte[pieceSize];
        long copied = 0;
        while (copied < count && from.Read(piece, 0, (int)Math.Min(pieceSize, count - copied)) is > 0 and int read)
        {
            to.Write(piece, 0, read);
            copied += read;
            done?.Invoke(copied);
        }
        return copied;
    }
}
