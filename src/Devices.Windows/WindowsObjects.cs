using System.Runtime.InteropServices;
using System.Runtime.InteropServices.Marshalling;

namespace Devices;

/// <summary>
/// Reaches the objects by which Windows gives out Bluetooth and location; their interfaces stand in WindowsInterfaces.cs.
/// A call that fails throws.
/// </summary>
static unsafe partial class WindowsObjects
{
    /// <summary>Places in the table of an <c>IAsyncOperation</c> and of an <c>IVectorView</c>, whose ids differ for each type they hold.</summary>
    const int GetResults = 8, GetAt = 6, GetSize = 7;

    /// <summary>Lets every thread call them.</summary>
    static WindowsObjects() => CoIncrementMTAUsage(out _);

    /// <summary>What a class can do without an object of it.</summary>
    public static T Class<T>(string name) where T : class
    {
        Check(WindowsCreateString(name, name.Length, out nint text));
        int result = RoGetActivationFactory(text, typeof(T).GUID, out nint found);
        WindowsDeleteString(text);
        Check(result);
        return Take<T>(found);
    }

    public static T New<T>(string name) where T : class => (T)Class<IActivationFactory>(name).ActivateInstance();

    /// <summary>Waits for what a call promised: an object, or null.</summary>
    public static T Await<T>(nint call, CancellationToken stopped = default) where T : class => Take<T>(AwaitResult(call, stopped));

    /// <summary>Waits for what a call promised: a number of some kind.</summary>
    public static T AwaitValue<T>(nint call) where T : unmanaged
    {
        nint result = AwaitResult(call, default);
        return *(T*)&result;
    }

    static nint AwaitResult(nint call, CancellationToken stopped)
    {
        try
        {
            var progress = ComInterfaceMarshaller<IAsyncInfo>.ConvertToManaged((void*)call);
            SpinWait wait = default;
            while (progress.Status() == AsyncStatus.Started)
            {
                if (stopped.IsCancellationRequested) progress.Cancel();
                stopped.ThrowIfCancellationRequested();
                wait.SpinOnce();
            }
            return Get(call, GetResults);
        }
        finally
        {
            Marshal.Release(call);
        }
    }

    public static List<T> ListOf<T>(nint list) where T : class
    {
        List<T> all = [];
        if (list == 0) return all;
        try
        {
            uint count = (uint)Get(list, GetSize);
            for (uint i = 0; i < count; i++)
            {
                nint item = 0;
                Check(((delegate* unmanaged[MemberFunction]<nint, uint, nint*, int>)(*(void***)list)[GetAt])(list, i, &item));
                all.Add(Take<T>(item));
            }
            return all;
        }
        finally
        {
            Marshal.Release(list);
        }
    }

    static nint Get(nint known, int place)
    {
        nint value = 0;
        Check(((delegate* unmanaged[MemberFunction]<nint, nint*, int>)(*(void***)known)[place])(known, &value));
        return value;
    }

    /// <summary>Makes an object of ours from a pointer that was given to us.</summary>
    static T Take<T>(nint given) where T : class
    {
        T known = ComInterfaceMarshaller<T>.ConvertToManaged((void*)given);
        if (given != 0) Marshal.Release(given);
        return known;
    }

    public static string TextOf(nint text)
    {
        string taken = new(WindowsGetStringRawBuffer(text, out int length), 0, length);
        WindowsDeleteString(text);
        return taken;
    }

    public static IBuffer BufferOf(byte[] bytes)
    {
        IBuffer buffer = Class<IBufferFactory>("Windows.Storage.Streams.Buffer").Create(bytes.Length);
        buffer.SetLength(bytes.Length);
        Marshal.Copy(bytes, 0, ((IBufferByteAccess)buffer).Buffer(), bytes.Length);
        return buffer;
    }

    public static byte[] BytesOf(IBuffer buffer)
    {
        byte[] bytes = new byte[buffer.Length()];
        if (bytes.Length > 0) Marshal.Copy(((IBufferByteAccess)buffer).Buffer(), bytes, 0, bytes.Length);
        return bytes;
    }

    static void Check(int result) => Marshal.ThrowExceptionForHR(result);

    [LibraryImport("combase.dll")]
    private static partial int CoIncrementMTAUsage(out nint cookie);

    [LibraryImport("combase.dll")]
    private static partial int RoGetActivationFactory(nint className, in Guid kind, out nint factory);

    [LibraryImport("combase.dll", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int WindowsCreateString(string letters, int length, out nint text);

    [LibraryImport("combase.dll")]
    private static partial int WindowsDeleteString(nint text);

    [LibraryImport("combase.dll")]
    private static partial char* WindowsGetStringRawBuffer(nint text, out int length);
}
