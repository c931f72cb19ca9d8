namespace common.miniproto;

/// <summary>A message: its present fields back to back, with no length of its own. Hot-fix modules may derive from it.</summary>
public abstract class ProtoBase
{
    public abstract ulong ByteSize();
    public abstract ulong Code(Stream buf, ulong size);
    /// <summary>Reads fields until the size is reached, on top of those that the message has.</summary>
    public abstract ulong Decode(Stream buf, ulong size);
    /// <summary>Withdraws every field; containers and nested messages are emptied and kept.</summary>
    public abstract void Clear();
    /// <summary>Withdraws every field and drops its object.</summary>
    public abstract void Release();

    /// <summary>The size is that of <see cref="ByteSize"/>; the stream is cut to it. Any error gives false.</summary>
    public bool SerializeToStream(Stream buf, ulong size)
    {
        try
        {
            buf.SetLength(checked((long)size));
            return Code(buf, size) <= size;
        }
        catch (Exception)
        {
            return false;
        }
    }

    /// <summary>Any error gives false, also a stream that ends early; the fields read before it stay.</summary>
    public bool ParseFromStream(Stream buf, ulong size)
    {
        try
        {
            Clear();
            return Decode(UncutStream.Over(buf), size) <= size;
        }
        catch (Exception)
        {
            return false;
        }
    }
}
