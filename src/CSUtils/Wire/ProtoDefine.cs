namespace common.miniproto;

public static class ProtoDefine
{
    public static readonly string UnknownWireTypeException = "UnknownWireTypeException";

    public static readonly ProtoBool CommonProtoBool = new();
    public static readonly ProtoInt32 CommonProtoInt32 = new();
    public static readonly ProtoSInt32 CommonProtoSInt32 = new();
    public static readonly ProtoUInt32 CommonProtoUInt32 = new();
    public static readonly ProtoSFixed32 CommonProtoSFixed32 = new();
    public static readonly ProtoFixed32 CommonProtoFixed32 = new();
    public static readonly ProtoInt64 CommonProtoInt64 = new();
    public static readonly ProtoSInt64 CommonProtoSInt64 = new();
    public static readonly ProtoUInt64 CommonProtoUInt64 = new();
    public static readonly ProtoSFixed64 CommonProtoSFixed64 = new();
    public static readonly ProtoFixed64 CommonProtoFixed64 = new();
    public static readonly ProtoEnum CommonProtoEnum = new();
    public static readonly ProtoFloat CommonProtoFloat = new();
    public static readonly ProtoDouble CommonProtoDouble = new();
    public static readonly ProtoString CommonProtoString = new();
    public static readonly ProtoMessage CommonProtoMessage = new();
}
