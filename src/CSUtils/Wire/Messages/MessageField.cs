namespace common.miniproto;

/// <summary>One field of a message class. Its value and its presence bit lie in the message that is handed in.</summary>
abstract class MessageField(uint number, ProtoWireType wireType)
{
    public readonly uint Number = number, WireType = (uint)wireType;

    public bool Has(TableMessage message) => message.m_bits.HasBit(Number - 1);
    protected void SetHas(TableMessage message) => message.m_bits.SetBit(Number - 1);
    protected void ClearHas(TableMessage message) => message.m_bits.ClearBit(Number - 1);

    /// <summary>Present, and not null.</summary>
    public abstract bool IsWritten(TableMessage message);
    public abstract ulong ByteSize(TableMessage message);
    public abstract ulong Code(TableMessage message, Stream buf);
    public abstract ulong Decode(TableMessage message, Stream buf);
    public abstract void Clear(TableMessage message);
    public abstract void Release(TableMessage message);
}

delegate ref T MemberOf<T>(TableMessage message);

/// <summary>The three operations of a field's encoding.</summary>
sealed record FieldCodec<T>(ProtoTool.FunByteSize<T, ulong> ByteSize, ProtoTool.FunCode<T, ulong> Code,
    ProtoTool.FunDecode<T, ulong> Decode);

/// <summary>A field with one value; the containers add their operations to it.</summary>
class MessageField<T>(uint number, ProtoWireType wireType, MemberOf<T> member, FieldCodec<T> codec, Func<T> make = null)
    : MessageField(number, wireType)
{
    protected readonly MemberOf<T> Member = member;

    public void Assign(TableMessage message, T value)
    {
        Member(message) = value;
        SetHas(message);
    }

    public override bool IsWritten(TableMessage message) => Has(message) && Member(message) is not null;
    public override ulong ByteSize(TableMessage message) => codec.ByteSize(Member(message));
    public override ulong Code(TableMessage message, Stream buf) => codec.Code(Member(message), buf);

    public override ulong Decode(TableMessage message, Stream buf)
    {
        if (make != null) Member(message) ??= make();
        ulong count = codec.Decode(ref Member(message), buf);
        SetHas(message);
        return count;
    }

    /// <summary>A number keeps its value while it is absent.</summary>
    public override void Clear(TableMessage message)
    {
        ClearHas(message);
        if (typeof(T).IsValueType) return;

        ref T value = ref Member(message);
        if (value is string) value = (T)(object)"";
        else if (value is ProtoBase nested) nested.Clear();
    }

    public override void Release(TableMessage message)
    {
        ClearHas(message);
        if (!typeof(T).IsValueType) Member(message) = default;
    }
}
