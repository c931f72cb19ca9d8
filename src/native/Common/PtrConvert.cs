using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace com.quorble.common;

/// <summary>Builds one value from the native record at an address.</summary>
public delegate T ConvertDelegate<T>(IntPtr ptr);

/// <summary>
/// Moves values between arrays of the app and native memory, packed without gaps. A block that is handed out belongs to the caller,
/// who frees it with <see cref="Marshal.FreeHGlobal"/>.
/// </summary>
public static unsafe class PtrConvert
{
    public static IntPtr Add(IntPtr ptr, int offset) => ptr + offset;

    public static T PtrToStructure<T>(IntPtr ptr)
    {
        if (RuntimeHelpers.IsReferenceOrContainsReferences<T>())
            throw new ArgumentException($"{typeof(T).Name} can't be read as it lies in memory; it needs a conversion.");
        return Unsafe.ReadUnaligned<T>((void*)ptr);
    }

    /// <param name="fDeleteOld">Has no meaning for plain values; callers pass it on.</param>
    public static void StructureToPtr<T>(T obj, IntPtr ptr, bool fDeleteOld = false)
        where T : unmanaged => Unsafe.WriteUnaligned((void*)ptr, obj);
    public static void StructureToPtr<T>(T[] objArr, IntPtr ptr, bool fDeleteOld = false) where T : unmanaged =>
        objArr.CopyTo(new Span<T>((void*)ptr, objArr.Length));

    /// <summary>Reads a run of <typeparamref name="U"/> as <typeparamref name="T"/>; null when there is nothing to read.</summary>
    public static T[] convertGenericArr<T, U>(IntPtr ptr, int length, ConvertDelegate<T> callBack = null)
    {
        if (length <= 0 || ptr == 0) return null;
        var result = new T[length];
        int stride = callBack == null ? Unsafe.SizeOf<T>() : Unsafe.SizeOf<U>();
        for (int i = 0; i < length; i++)
        {
            IntPtr at = ptr + (nint)i * stride;
            result[i] = callBack == null ? PtrToStructure<T>(at) : callBack(at);
        }
        return result;
    }

    public static int[] convertIntArr(IntPtr ptr, int length) => Run<int>(ptr, length);
    public static float[] convertFloatArr(IntPtr ptr, int length) => Run<float>(ptr, length);
    static T[] Run<T>(IntPtr ptr, int length)
        where T : unmanaged => length <= 0 || ptr == 0 ? null : new Span<T>((void*)ptr, length).ToArray();

    public static string convertString(IntPtr ptr) => Marshal.PtrToStringUTF8(ptr);

    public static IntPtr unConvertArr<T>(T[] arr, bool fDeleteOld = false) where T : unmanaged
    {
        IntPtr block = Marshal.AllocHGlobal(Math.Max(1, arr.Length * sizeof(T)));
        StructureToPtr(arr, block, fDeleteOld);
        return block;
    }

    /// <summary>A table with one block for each row; a missing row is a null pointer.</summary>
    public static IntPtr unConvertArrArr<T>(T[][] arr, bool fDeleteOld = false) where T : unmanaged =>
        unConvertArr(Array.ConvertAll(arr, row => row == null ? IntPtr.Zero : unConvertArr(row, fDeleteOld)));

    public static IntPtr unConvertStringArr(string[] strArr) => unConvertArr(Array.ConvertAll(strArr, CopyText));
    public static IntPtr convertStringArr2Ptr(string[] arr) => unConvertStringArr(arr);

    static IntPtr CopyText(string text)
    {
        if (text == null) return 0;
        return unConvertArr<byte>([.. System.Text.Encoding.UTF8.GetBytes(text), 0]);
    }

    /// <summary>Frees a table and its rows.</summary>
    public static void FreeRows(IntPtr table, int rows)
    {
        if (table == 0) return;
        for (int i = 0; i < rows; i++) Marshal.FreeHGlobal(((IntPtr*)table)[i]);
        Marshal.FreeHGlobal(table);
    }
}
