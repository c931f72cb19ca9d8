/*
 * Calls Objective-C methods from C# by sending messages through the runtime's objc_msgSend, cast
 * to the signature each kind of result needs. On top of that it converts texts, data and arrays,
 * builds listener classes whose methods are C# functions, and runs C# jobs on the system's queues.
 * A framework must be loaded with Framework before Class can find its classes.
 */
using System.Runtime.InteropServices;
using System.Text;

namespace Desktop;

/// <summary>Talks to the objects of the system's frameworks on macOS.</summary>
static unsafe class ObjC
{
    const string Runtime = "/usr/lib/libobjc.A.dylib", SystemLibrary = "/usr/lib/libSystem.B.dylib";

    /// <summary>
    /// Looked up at the first message, so that merely naming this class loads no library.
    /// </summary>
    static readonly Lazy<nint> sender = new(() => NativeLibrary.GetExport(NativeLibrary.Load(Runtime), "objc_msgSend"));

    public static nint Framework(string name) => NativeLibrary.Load($"/System/Library/Frameworks/{name}.framework/{name}");
    /// <summary>
    /// Gives 0 for a class that isn't loaded, and messages to 0 do nothing and return 0.
    /// </summary>
    public static nint Class(string name) => objc_getClass(name);

    /// <summary>For arguments and results that are objects or whole numbers. Arguments that the method does not take do no harm.</summary>
    public static nint Send(nint target, string selector, nint first = 0, nint second = 0, nint third = 0) =>
        ((delegate* unmanaged<nint, nint, nint, nint, nint, nint>)sender.Value)(target, sel_registerName(selector), first, second, third);

    /// <summary>
    /// Floating-point results come back in another register than whole numbers, so Send would
    /// return something meaningless.
    /// </summary>
    public static double Number(nint target, string selector) =>
        ((delegate* unmanaged<nint, nint, double>)sender.Value)(target, sel_registerName(selector));

    /// <summary>
    /// Laid out like the system's pairs of doubles, such as a coordinate's latitude and longitude.
    /// </summary>
    public struct Pair
    {
        public double First, Second;
    }

    public static Pair Numbers(nint target, string selector) =>
        ((delegate* unmanaged<nint, nint, Pair>)sender.Value)(target, sel_registerName(selector));

    /// <summary>
    /// Nil gives null.
    /// </summary>
    public static string Text(nint text) => Marshal.PtrToStringUTF8(Send(text, "UTF8String"));
    /// <summary>
    /// Copied, because the native bytes live only as long as their object. Nil gives an empty
    /// array.
    /// </summary>
    public static byte[] Bytes(nint data) => new ReadOnlySpan<byte>((void*)Send(data, "bytes"), (int)Send(data, "length")).ToArray();
    public static nint[] Items(nint array) =>
        [.. Enumerable.Range(0, (int)Send(array, "count")).Select(i => Send(array, "objectAtIndex:", i))];

    /// <summary>The caller releases it.</summary>
    public static nint NewData(byte[] bytes)
    {
        // The array is pinned only during this call, which is enough because the object copies the
        // bytes.
        fixed (byte* start = bytes) return Send(Send(Class("NSData"), "alloc"), "initWithBytes:length:", (nint)start, bytes.Length);
    }

    /// <summary>The caller releases it.</summary>
    public static nint NewText(string text)
    {
        // The native side reads up to the zero byte, which C# doesn't add by itself.
        fixed (byte* start = Encoding.UTF8.GetBytes(text + '\0'))
            return Send(Send(Class("NSString"), "alloc"), "initWithUTF8String:", (nint)start);
    }

    /// <summary>An object of a new class whose methods take objects and give nothing back.</summary>
    public static nint NewListener(string className, Dictionary<string, nint> methods)
    {
        // A class name can be registered only once in a process, so each name may be used for one
        // listener.
        nint made = objc_allocateClassPair(Class("NSObject"), className, 0);
        // The type text says: returns nothing, takes the object and the selector, then one object
        // per colon. "centralManager:didConnectPeripheral:" has two, which gives "v@:@@".
        foreach ((string selector, nint code) in methods)
            class_addMethod(made, sel_registerName(selector), code, "v@:" + new string('@', selector.Count(sign => sign == ':')));
        objc_registerClassPair(made);
        return Send(made, "new");
    }

    /// <summary>One that runs its jobs one after another.</summary>
    public static nint NewQueue(string name) => dispatch_queue_create(name, 0);

    /// <summary>
    /// The handle keeps the job from being collected while only the native queue knows of it.
    /// </summary>
    public static void OnQueue(nint queue, Action job) => dispatch_async_f(queue, GCHandle.ToIntPtr(GCHandle.Alloc(job)), &RunJob);

    [UnmanagedCallersOnly]
    static void RunJob(nint held)
    {
        GCHandle handle = GCHandle.FromIntPtr(held);
        var job = (Action)handle.Target;
        // Each handle belongs to one run and is freed here; the local variable holds the job from
        // now on. An exception that leaves the job would end the process, as there is no C# caller
        // to catch it.
        handle.Free();
        job();
    }

    [DllImport(Runtime)] static extern nint objc_getClass(string name);
    [DllImport(Runtime)] static extern nint sel_registerName(string name);
    [DllImport(Runtime)] static extern nint objc_allocateClassPair(nint parent, string name, nint extraBytes);
    [DllImport(Runtime)] static extern void objc_registerClassPair(nint made);
    [DllImport(Runtime)] static extern byte class_addMethod(nint made, nint selector, nint code, string types);
    [DllImport(SystemLibrary)] static extern nint dispatch_queue_create(string name, nint attributes);
    [DllImport(SystemLibrary)] static extern void dispatch_async_f(nint queue, nint context, delegate* unmanaged<nint, void> job);
}
