using CSUtils;

namespace StgUtils;

/// <summary>One file of an update on its way, with its repeats. What a broken attempt had brought is taken back from the count.</summary>
public sealed class UpdateTransfer(DownFileData down, int mostRepeats)
{
    /// <summary>Begins an attempt; it is told the bytes received and in all, and how it ended.</summary>
    public required Action<Action<long, long>, Action<bool>> Begin { get; init; }
    /// <summary>Ends the attempt that is under way, silently.</summary>
    public required Action Stop { get; init; }
    public Action GaveUp { get; init; }

    long counted;

    string Name => "call." + GetHashCode();

    public void Start()
    {
        // The updater begins a record anew without a word to the attempt before.
        down.onStopDownLoad?.Invoke();
        (down.onStopDownLoad, down.loopCount) = (Stop, 0);
        Begin(Count, Ended);
    }

    void Count(long received, long total)
    {
        long news = received - counted;
        counted = received;
        down.onProgressEvent?.Invoke(news, total, Name);
    }

    void Ended(bool isSuccess)
    {
        if (isSuccess) down.onEndEvent?.Invoke(true, Name);
        else if (++down.loopCount <= mostRepeats) Begin(Count, Ended);
        else
        {
            GaveUp?.Invoke();
            down.onEndEvent?.Invoke(false, Name);
        }
    }
}
