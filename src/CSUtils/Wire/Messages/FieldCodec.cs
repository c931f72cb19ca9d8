using static common.miniproto.ProtoDefine;
using static common.miniproto.ProtoTool;

namespace common.miniproto;

/// <summary>The container codecs, bound to the markers of a field.</summary>
static class FieldCodec
{
    public static FieldCodec<List<T>> List<T, P>(P type) where P : ProtoType => new(
        values => ArrayByteSize(values, type),
        (values, buf) => ArrayCode(values, buf, type),
        (ref values, buf) => ArrayDecode(values, buf, type));

    public static FieldCodec<List<M>> MessageList<M>() where M : ProtoBase, new() => new(
        values => ArrayByteSize<M>(values, CommonProtoMessage),
        (values, buf) => ArrayCode(values, CommonProtoMessage, buf),
        (ref values, buf) => ArrayDecode(values, CommonProtoMessage, buf));

    public static FieldCodec<C> Set<C, T, P>(P type) where C : ISet<T> where P : ProtoType => new(
        values => SetByteSize(values, type),
        (values, buf) => SetCode(values, buf, type),
        (ref values, buf) => SetDecode(values, buf, type));

    public static FieldCodec<Dictionary<K, V>> Map<K, V, KP, VP>(KP keyType, VP valueType) where KP : ProtoType where VP : ProtoType => new(
        values => DictionaryByteSize(values, keyType, valueType),
        (values, buf) => DictionaryCode(values, buf, keyType, valueType),
        (ref values, buf) => DictionaryDecode(values, buf, keyType, valueType));

    public static FieldCodec<Dictionary<K, M>> MessageMap<K, M, KP>(KP keyType) where KP : ProtoType where M : ProtoBase, new() => new(
        values => DictionaryByteSize<K, M, KP>(values, keyType, CommonProtoMessage),
        (values, buf) => DictionaryCode<K, M, KP>(values, buf, keyType, CommonProtoMessage),
        (ref values, buf) => DictionaryDecode<K, M, KP>(values, buf, keyType, CommonProtoMessage));
}
