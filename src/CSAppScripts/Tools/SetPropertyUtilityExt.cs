/*
 * Assigns a value through a reference only when it differs, and returns whether it did, so callers
 * can skip follow-up work.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Setters that tell whether anything changed.</summary>
public static class SetPropertyUtilityExt
{
    public static bool SetColor(ref Color currentValue, Color newValue)
    {
        if (currentValue == newValue) return false;
        currentValue = newValue;
        return true;
    }

    public static bool SetClass<T>(ref T currentValue, T newValue) where T : class
    {
        // Two nulls count as equal by reference; the null test then guards the Equals call.
        if (currentValue == newValue || (currentValue != null && currentValue.Equals(newValue))) return false;
        currentValue = newValue;
        return true;
    }
}
