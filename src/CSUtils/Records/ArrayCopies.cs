namespace CSUtils.WeProtoCore;

/// <summary>The array copies as generated indexers call them. They extend every object, hence the namespace of their own.</summary>
public static class ArrayCopies
{
    public static T[] CopyNewArr<T>(this object value) => CArray.CopyNewArr<T>(value);
    public static T[][] CopyNewArrArr<T>(this object value) => CArray.CopyNewArrArr<T>(value);
}
