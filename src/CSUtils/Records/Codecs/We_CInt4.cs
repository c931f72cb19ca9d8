using System.Text;
using BinaryReader = CSUtils.Records.BinaryReader;
using BinaryWriter = CSUtils.Records.BinaryWriter;

namespace CSUtils;

public sealed class We_CInt4 : IWeCustomType
{
    public override object o_customObj => CInt4.zero;
    public override string[] o_typeNameArr => ["C_Int4", "CInt4", "Int4"];
    protected override object _ReadByteObj(BinaryReader reader) => reader.ReadCInt4();
    protected override void _WriteByteObj(BinaryWriter writer, object value) => writer.Write((CInt4)value);
    protected override object _ReadStrObj(string text) => CInt4.Get(text);
    protected override void _WriteStrObj(StringBuilder text, object value) =>
        text.Append(((CInt4)value).isNull() ? "0" : ((CInt4)value).strId);

    protected override void _WriteNewCode(StringBuilder text, object value) =>
        text.Append(((CInt4)value).isNull() ? o_defNull : $"{o_type.FullName}.Get({((CInt4)value).ToString(",")})");
}
