namespace CSGames;

/// <summary>Tells a long press from a click; a press that was long is no click as well.</summary>
public sealed class DifferencePressAndClick : LongPressClickHandle;
