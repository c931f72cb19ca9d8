namespace CSGames;

/// <summary>The sliding switch of the games that ask for single notes.</summary>
public sealed class PianoToggleNew : PianoSwitch<PianoToggleNew>;
