/*
 * Names the kinds of value a field can have, with five kinds for each integer width.
 */
namespace common.miniproto;

public enum ProtoFieldType
{
    PFT_Bool,
    PFT_Int32,
    PFT_SInt32,
    PFT_UInt32,
    PFT_SFixed32,
    PFT_Fixed32,
    PFT_Int64,
    PFT_SInt64,
    PFT_UInt64,
    PFT_SFixed64,
    PFT_Fixed64,
    PFT_Enum,
    PFT_Float,
    PFT_Double,
    PFT_String,
    PFT_Message,
}
