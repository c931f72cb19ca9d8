namespace common.miniproto;

/// <summary>A message that is sized, written and read by a table of its fields, which are numbered from 1 without gaps.</summary>
public abstract class TableMessage : ProtoBase
{
    internal readonly ProtoBitMap m_bits;
    readonly MessageField[] fields;

    private protected TableMessage(MessageField[] fields)
    {
        this.fields = fields;
        m_bits = new ProtoBitMap((uint)fields.Length);
    }

    public override ulong ByteSize()
    {
        ulong size = 0;
        foreach (MessageField field in fields)
            if (field.IsWritten(this)) size += ProtoTool.KeyByteSize(field.Number, field.WireType) + field.ByteSize(this);
        return size;
    }

    public override ulong Code(Stream buf, ulong size)
    {
        ulong count = 0;
        foreach (MessageField field in fields)
            if (field.IsWritten(this)) count += ProtoTool.KeyCode(field.Number, field.WireType, buf) + field.Code(this, buf);
        return count;
    }

    public override ulong Decode(Stream buf, ulong size)
    {
        buf = UncutStream.Over(buf);
        ulong count = 0;
        while (count < size)
        {
            count += ProtoTool.KeyDecode(out uint number, out uint wireType, buf);
            MessageField field = number >= 1 && number <= fields.Length ? fields[number - 1] : null;
            count += field?.WireType == wireType ? field.Decode(this, buf) : ProtoTool.UnknownDecode(wireType, buf);
        }
        return count;
    }

    public override void Clear()
    {
        foreach (MessageField field in fields) field.Clear(this);
    }

    public override void Release()
    {
        foreach (MessageField field in fields) field.Release(this);
    }
}
