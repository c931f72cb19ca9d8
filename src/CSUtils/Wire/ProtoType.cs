/*
 * Supplies the markers that callers pass along with a container. The marker's type selects a row
 * in the codec cache, or the overloads for messages, and its wire type goes into the field keys of
 * map entries. The markers hold no state.
 */
using static common.miniproto.ProtoWireType;

namespace common.miniproto;

/// <summary>A marker: its class picks the encoding of a container's elements. Hot-fix modules may derive from it.</summary>
public abstract class ProtoType
{
    /// <summary>
    /// Must match what the codec writes, since a reader that skips an unknown field goes by this
    /// alone.
    /// </summary>
    public abstract ProtoWireType GetWireType();
}

public class ProtoBool : ProtoType { public override ProtoWireType GetWireType() => PWT_Varint; }
/// <summary>
/// Shares its wire type with ProtoSInt32 and ProtoUInt32, so the wire type alone does not tell how
/// to read the number.
/// </summary>
public class ProtoInt32 : ProtoType { public override ProtoWireType GetWireType() => PWT_Varint; }
public class ProtoSInt32 : ProtoType { public override ProtoWireType GetWireType() => PWT_Varint; }
public class ProtoUInt32 : ProtoType { public override ProtoWireType GetWireType() => PWT_Varint; }
public class ProtoSFixed32 : ProtoType { public override ProtoWireType GetWireType() => PWT_32bit; }
public class ProtoFixed32 : ProtoType { public override ProtoWireType GetWireType() => PWT_32bit; }
public class ProtoInt64 : ProtoType { public override ProtoWireType GetWireType() => PWT_Varint; }
public class ProtoSInt64 : ProtoType { public override ProtoWireType GetWireType() => PWT_Varint; }
public class ProtoUInt64 : ProtoType { public override ProtoWireType GetWireType() => PWT_Varint; }
public class ProtoSFixed64 : ProtoType { public override ProtoWireType GetWireType() => PWT_64bit; }
public class ProtoFixed64 : ProtoType { public override ProtoWireType GetWireType() => PWT_64bit; }
/// <summary>
/// Found by a type test on the object, so a class derived from it is accepted for enumerations as
/// well.
/// </summary>
public class ProtoEnum : ProtoType { public override ProtoWireType GetWireType() => PWT_Varint; }
public class ProtoFloat : ProtoType { public override ProtoWireType GetWireType() => PWT_32bit; }
public class ProtoDouble : ProtoType { public override ProtoWireType GetWireType() => PWT_64bit; }
public class ProtoString : ProtoType { public override ProtoWireType GetWireType() => PWT_LengthDelimited; }
/// <summary>
/// Has no row in the cache: the container overloads that take it use the message's own methods.
/// </summary>
public class ProtoMessage : ProtoType { public override ProtoWireType GetWireType() => PWT_LengthDelimited; }
