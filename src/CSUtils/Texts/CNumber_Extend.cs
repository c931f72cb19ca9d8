/*
 * Finds the smallest element, with int.MaxValue for an empty array.
 */
namespace CSUtils;

public static class CNumber_Extend
{
    public static int Min(this int[] arr) => arr.Length == 0 ? int.MaxValue : Enumerable.Min(arr);
}
