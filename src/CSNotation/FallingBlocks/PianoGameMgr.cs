using CSNotation;

/// <summary>The game manager of the falling-block screen.</summary>
public sealed class PianoGameMgr : BlockGameManager<PianoGameMgr>;
