namespace MultiScore;

/// <summary>One drum of the kit, and the note under which it stands in a score.</summary>
public readonly record struct JDKey(int index, string name, int pitch);
