namespace common.miniproto;

/// <summary>What follows a field's key. Groups are not supported, and the last is never written.</summary>
public enum ProtoWireType { PWT_Varint, PWT_64bit, PWT_LengthDelimited, PWT_StartGroup, PWT_EndGroup, PWT_32bit, PWT_Unknown }
