namespace StgComm;

/// <summary>
/// A screen, or a part of one, in which something runs in time.
/// <see cref="CSceneManager"/> tells those of the screen in front.
/// </summary>
public interface IInterruptible
{
    /// <summary>Something more important has come up. The child goes on with the screen's own button.</summary>
    void Interrupt();

    /// <summary>Another window has come in front of the program, or is gone again.</summary>
    void Follow(bool isInFront)
    {
        if (!isInFront) Interrupt();
    }

    /// <summary>Another screen opens over this one, or is gone again. Waits and routines rest by themselves.</summary>
    void Cover(bool isCovered)
    {
        if (isCovered) Interrupt();
    }
}
