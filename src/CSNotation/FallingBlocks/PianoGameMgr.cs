using CSNotation;

/// <summary>The game manager of the falling-block screen.</summary>
public sealed class PianoGameMgr : BlockGameManager<PianoGameMgr>
{
    /// <summary>How a stream announces a note.</summary>
    public delegate void OnCollisionCallback(KeyEvent keyEvent);
}
