namespace CSGames;

/// <summary>The switch that drops in anew with each choice.</summary>
public sealed class NewKeyPianoToggle : PianoSwitch<NewKeyPianoToggle>;
