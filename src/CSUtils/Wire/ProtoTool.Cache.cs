/*
 * Connects an element's C# type and its marker to the three functions that measure, write and read
 * it. The static constructor fills the rows of the scalars, and Row looks them up for lists, sets
 * and maps. Rows of enumerations are filled when first asked for, while messages bypass the cache
 * through Nested. Containers see both through ICodec, so their loops are written once.
 */
namespace common.miniproto;

// How the elements of lists, sets and maps find their codec.
public static partial class ProtoTool
{
    public delegate TResult FunByteSize<T, TResult>(T value);
    public delegate TResult FunCode<T, TResult>(T value, Stream buf);
    /// <summary>
    /// The value goes by reference so that a reader can replace a scalar or add fields to a message
    /// that exists already.
    /// </summary>
    public delegate TResult FunDecode<T, TResult>(ref T value, Stream buf);

    /// <summary>The codec of values of type T under the marker P. Those of enumerations are filled on first need.</summary>
    public static class Cache<T, P> where P : ProtoType
    {
        public static FunByteSize<T, ulong> ByteSize;
        public static FunCode<T, ulong> Code;
        public static FunDecode<T, ulong> Decode;
    }

    /// <summary>
    /// One C# type may have several rows, and the marker decides. The int -1 takes five bytes under
    /// ProtoInt32, one under ProtoSInt32 and four under ProtoSFixed32.
    /// </summary>
    static ProtoTool()
    {
        Register<bool, ProtoBool>(BoolByteSize, BoolCode, BoolDecode);
        Register<int, ProtoInt32>(Int32ByteSize, Int32Code, Int32Decode);
        Register<int, ProtoSInt32>(SInt32ByteSize, SInt32Code, SInt32Decode);
        Register<uint, ProtoUInt32>(UInt32ByteSize, UInt32Code, UInt32Decode);
        Register<int, ProtoSFixed32>(SFixed32ByteSize, SFixed32Code, SFixed32Decode);
        Register<uint, ProtoFixed32>(Fixed32ByteSize, Fixed32Code, Fixed32Decode);
        Register<long, ProtoInt64>(Int64ByteSize, Int64Code, Int64Decode);
        Register<long, ProtoSInt64>(SInt64ByteSize, SInt64Code, SInt64Decode);
        Register<ulong, ProtoUInt64>(UInt64ByteSize, UInt64Code, UInt64Decode);
        Register<long, ProtoSFixed64>(SFixed64ByteSize, SFixed64Code, SFixed64Decode);
        Register<ulong, ProtoFixed64>(Fixed64ByteSize, Fixed64Code, Fixed64Decode);
        Register<float, ProtoFloat>(FloatByteSize, FloatCode, FloatDecode);
        Register<double, ProtoDouble>(DoubleByteSize, DoubleCode, DoubleDecode);
        Register<string, ProtoString>(StringByteSize, StringCode, StringDecode);
    }

    static void Register<T, P>(FunByteSize<T, ulong> size, FunCode<T, ulong> code, FunDecode<T, ulong> decode) where P : ProtoType =>
        (Cache<T, P>.ByteSize, Cache<T, P>.Code, Cache<T, P>.Decode) = (size, code, decode);

    public static ulong EntryByteSize<T, P>(T value, P type) where P : ProtoType => new Row<T, P>(type).ByteSize(value);
    public static ulong EntryCode<T, P>(T value, Stream buf, P type) where P : ProtoType => new Row<T, P>(type).Code(value, buf);
    public static ulong EntryDecode<T, P>(ref T value, Stream buf, P type)
        where P : ProtoType => new Row<T, P>(type).Decode(ref value, buf);

    /// <summary>What a container needs of its elements. Asking for a function fails when there is none.</summary>
    interface ICodec<T>
    {
        /// <summary>
        /// Maps need this for the key in front of a value. Lists and sets write no such keys.
        /// </summary>
        uint WireType { get; }
        FunByteSize<T, ulong> ByteSize { get; }
        FunCode<T, ulong> Code { get; }
        FunDecode<T, ulong> Decode { get; }
        T Fresh();
    }

    /// <summary>
    /// The row follows the compile-time type P, but the wire type and the enumeration test ask the
    /// marker object itself.
    /// </summary>
    readonly struct Row<T, P>(P marker) : ICodec<T> where P : ProtoType
    {
        public uint WireType => (uint)marker.GetWireType();
        /// <summary>
        /// An enumeration's function is stored here on first use. If there is none, the throw
        /// leaves the field null, so the next request fails too.
        /// </summary>
        public FunByteSize<T, ulong> ByteSize => Cache<T, P>.ByteSize ??= IsEnum ? EnumByteSize : throw new NotImplementedException();
        public FunCode<T, ulong> Code => Cache<T, P>.Code ??= IsEnum ? EnumCode : throw new NotImplementedException();
        public FunDecode<T, ulong> Decode => Cache<T, P>.Decode ??= IsEnum ? EnumDecode : throw new NotImplementedException();
        /// <summary>
        /// For a string this is null, and the decoder then puts the text read in its place.
        /// </summary>
        public T Fresh() => default;

        /// <summary>
        /// Both halves must hold: an enumeration under ProtoInt32 is refused, and so is an int
        /// under ProtoEnum.
        /// </summary>
        bool IsEnum => typeof(T).IsEnum && marker is ProtoEnum;
    }

    /// <summary>An enumeration is no key, even when a list has filled its row.</summary>
    static Row<K, KP> KeyRow<K, KP>(KP marker) where KP : ProtoType => typeof(K).IsEnum ? throw new NotImplementedException() : new(marker);

    readonly struct Nested<M> : ICodec<M> where M : ProtoBase, new()
    {
        public uint WireType => (uint)ProtoDefine.CommonProtoMessage.GetWireType();
        public FunByteSize<M, ulong> ByteSize => MessageByteSize;
        public FunCode<M, ulong> Code => MessageCode;
        public FunDecode<M, ulong> Decode => MessageDecode;
        /// <summary>
        /// MessageDecode adds to the message it is given, so two elements must not share one.
        /// </summary>
        public M Fresh() => new();
    }
}
