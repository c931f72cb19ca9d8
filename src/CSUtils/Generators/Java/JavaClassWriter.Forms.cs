/*
 * Builds the Java methods that save and load a record as bytes and as text. In both forms a field
 * is known by its Index, which the writer puts before the value and the reader switches on. The
 * byte writer leaves out fields that hold their default, and both readers call ClearData first, so
 * a field that is absent gets that default back. WriteField and BinaryValue must therefore agree
 * on widths, and the guards must agree with Reset.
 */
using static CSUtils.EBaseType;
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

// The binary and the text form. Java holds unsigned numbers in the next wider type; in the bytes they keep their own width.
sealed partial class JavaClassWriter
{
    /// <summary>
    /// The position returned by S_WriterByteHead is handed to S_WriterByteEnd, so the fields have
    /// to be written between these two calls.
    /// </summary>
    string SerializeDataByes() => string.Concat(
        Override + "\tprotected void SerializeDataByte(BinaryWriter binaryWriter) {\n",
        "\t\tbinaryWriter.Write(m_typeId().o_id());//类型id\n",
        "\t\tbinaryWriter.Write(m__serializeId);//实例id\n",
        "\t\tlong startPosition = binaryWriter.S_WriterByteHead();\n\n",
        fields.Each(WriteField),
        "\t\tbinaryWriter.S_WriterByteEnd(startPosition);\n\t}\n");

    /// <summary>
    /// Pairs a Java condition with the write call it guards. An Integer holding 0 writes nothing,
    /// while 7 writes the index byte and then the value. A null string or array is skipped like an
    /// empty one and so loads as empty. Enumeration values travel as 16 signed bits, so they come
    /// back unchanged from -32768 to 32767. Kinds are written by member name, so the Java EBaseType
    /// needs the same names.
    /// </summary>
    string WriteField(Java_Field field)
    {
        // The null test stands first so that && keeps size() from being called on null.
        string name = field.Own, exists = name + " != null", isFilled = $"{exists} && {name}.size()>0";
        (string guard, string write) = field.Kind switch
        {
            e001_bool => (name, $"Write({name});//值"),
            e005_ushort or e017_Enum => (name + " != 0", $"Write({name}.shortValue());//值"),
            e007_uint => (name + " != 0", $"Write({name}.intValue());//值"),
            >= e003_byte and <= e011_ulong => (name + " != 0", $"Write({name});//值"),
            e012_string => ($"{exists} && !Objects.equals({name}, \"\")", $"S_WriteByteObj({name}, EBaseType.{field.Kind});"),
            e018_arr => ($"{exists} && {name}.length>0", $"S_WriteByteArray({name}, EBaseType.{field.ElementKind});//数组"),
            e019_arrArr => (isFilled, $"S_WriteByteArrayArray(({field.o_typeFullName}){name}, EBaseType.{field.ElementKind});//数组"),
            e021_WeProto => (exists, $"S_WriteByteObj({name}, EBaseType.{field.Kind});//WeProto对象"),
            e020_obj => (exists, Unsupported(field, "Write((uint)0);//未知obj..不支持的类型")),
            e026_list => (isFilled, Unsupported(field, "Write((uint)0);//list..不支持的类型")),
            e037_dic => (isFilled, Unsupported(field, "Write((uint)0);//dic..不支持的类型")),
            _ => (exists, Unsupported(field, null)),
        };
        // With no write call the index byte still goes out, and the matching case in the reader
        // consumes nothing after it.
        return $"\t\tif ({guard}) {{\n\t\t\tbinaryWriter.Write((byte){field.Index});//字段索引\n"
            + (write == null ? "" : $"\t\t\tbinaryWriter.{write}\n") + "\t\t}\n";
    }

    /// <summary>
    /// Reads index and value pairs until endPosition. A case must consume exactly the bytes
    /// WriteField produced, because the byte after them is taken as the next index. The mask undoes
    /// Java's signed byte: index 200 is read as -56 and becomes 200 again. The first two pieces of
    /// the body form a single commented-out Java line, as the first has no line break.
    /// </summary>
    string DeSerializationDataByte() => string.Concat(
        Override
            + "\tprotected void DeSerializationDataByte(BinaryReader binaryReader, Map<Integer, WeProto> uintObjDic,long endPosition) {\n",
        $"\t\t//CLog.LogErrorFormat(\".反序列化...开始.___________________________.{record.FullName}.____{{0}}.___.{{1}}\",",
        "binaryReader.BaseStream.Position, endPosition);\n",
        "\t\tClearData();\n",
        "\t\twhile(binaryReader.readerIndex < endPosition) {\n",
        "\t\t\tint index = binaryReader.ReadByte() & 0xFF;\n",
        "\t\t\t//CLog0.LogErrorFormat(\"____.{0}.__.{1}_\", index, binaryReader.Position );\n",
        "\t\t\tswitch (index) {\n",
        fields.Each(field => Case("\t\t\t\t", field, BinaryValue(field))),
        "\t\t\t\tdefault:\n",
        $"\t\t\t\t\tCLog.LogErrorFormat(\"反序列化错误.____.{record.FullName}.__.{{0}}.__.{{1}}\", index, binaryReader.readerIndex);\n",
        "\t\t\t\t\tbreak;\n\t\t\t}\n\t\t}\n\t}\n");

    /// <summary>
    /// Serves both readers. The value carries its own semicolon, and null leaves a case with just
    /// its break.
    /// </summary>
    static string Case(string indent, Java_Field field, string value) =>
        $"{indent}case {field.Index}:\n" + (value == null ? "" : $"{indent}\t{field.Own} = {value}\n") + $"{indent}\tbreak;\n";

    /// <summary>
    /// Masks undo the sign that Java gives to narrow reads: ushort 65535 arrives as -1, and &amp;
    /// 0xFFFF makes it 65535. For uint the mask needs its L, so that the result is a long. A ulong
    /// keeps its bits but shows as negative from 2^63 upward. The enumeration's cast to int is
    /// needed because Java does not box a short into an Integer.
    /// </summary>
    string BinaryValue(Java_Field field) => field.Kind switch
    {
        e001_bool => "binaryReader.ReadBoolean();",
        e003_byte => "binaryReader.ReadByte();",
        e004_short => "binaryReader.ReadInt16();",
        e005_ushort => "binaryReader.ReadInt16() & 0xFFFF;",
        e006_int => "binaryReader.ReadInt32();",
        e007_uint => "binaryReader.ReadInt32() & 0xFFFFFFFFL;",
        e008_float => "binaryReader.ReadFloat();",
        e009_double => "binaryReader.ReadDouble();",
        e010_long or e011_ulong => "binaryReader.ReadInt64();",
        e012_string => $"({field.o_typeFullName})binaryReader.S_ReadByteObj( EBaseType.{field.Kind} ,uintObjDic);",
        e017_Enum => "(int) binaryReader.ReadInt16();",
        e018_arr => $"({field.o_typeFullName})binaryReader.S_ReadByteArray(EBaseType.{field.ElementKind},uintObjDic);",
        e019_arrArr => $" binaryReader.S_ReadByteArrayArray(EBaseType.{field.ElementKind},uintObjDic);",
        e021_WeProto => $"({field.o_typeFullName})binaryReader.S_ReadByteObj(EBaseType.{field.Kind} ,uintObjDic);",
        e020_obj or e026_list or e037_dic => Unsupported(field, "binaryReader.ReadUInt32();//..不支持的类型"),
        _ => Unsupported(field, null),
    };

    /// <summary>
    /// Unlike the byte form, this writes the index of a field even when it holds its default.
    /// Labels and explanations end up inside Java string literals, hence Escaped.
    /// </summary>
    string SerializeDataString() => string.Concat(
        Override + "\tprotected void SerializeDataString(StringBuilder ssb, boolean isAddExplain) {\r\n",
        "\t\tssb.append(String.format(\"%s〓%d\", m_typeId().toString(), m__serializeId));\r\n",
        $"\t\tif (isAddExplain) {{ ssb.append(\" //___.{Escaped(record.Tag)}______.{record.FullName}\\r\\n \"); }}\r\n",
        fields.Each(field =>
            $"\t\tssb.append(\" 〓{field.Index}= \");\r\n{WriteText(field)}"
            + $"\t\tif (isAddExplain) {{ ssb.append(\" //______.{Escaped(field.Label)}______.{Escaped(field.Explanation)} \\r\\n \"); }}\r\n"),
        "\t}\n");

    /// <summary>
    /// A kind without an arm leaves its index with no value and is not logged here; TextValue
    /// reports it.
    /// </summary>
    static string WriteText(Java_Field field) => field.Kind switch
    {
        _ when field.Kind.IsSimple() => $"\t\tssb.append({field.Own}).append(\"◆\");\r\n",
        e018_arr or e026_list => $"\t\tWeProtoTools.WriteStringObjArray(ssb, {field.Own}, EBaseType.{field.ElementKind});\r\n",
        e019_arrArr => $"\t\tWeProtoTools.WriteStringObjArrayArray(ssb, {field.Own}, EBaseType.{field.ElementKind});\r\n",
        e020_obj or e021_WeProto or e037_dic => $"\t\tWeProtoTools.WriteStringObj(ssb, {field.Own}, EBaseType.{field.Kind});\r\n",
        _ => "",
    };

    /// <summary>
    /// An entry with fewer than two parts is skipped. One whose index or value fails to parse
    /// throws, is caught inside the loop and leaves the remaining entries to be read. An unknown
    /// index is passed over silently.
    /// </summary>
    string DeSerializationDataString() => string.Concat(
        Override + "\tprotected void DeSerializationDataString(String[] sss, Map<Integer, WeProto> uintObjDic) {\n",
        "\t\tClearData();\n",
        "\t\tfor(int i=0; i< sss.length; i++) {\n",
        "\t\t\tString[] sss0 = CString.string_split( sss[i] ,\"=\", \";\", \"\\t\",\"\\n\", \"\\r\\n\",\"/\",\" \" );\n",
        "\t\t\tif (sss0.length < 2) { continue;}\n",
        "\t\t\ttry {\n",
        "\t\t\t\tint index = Integer.parseInt(sss0[0]);\n",
        "\t\t\t\tswitch (index) {\n",
        fields.Each(field => Case("\t\t\t\t\t", field, TextValue(field))),
        "\t\t\t\t\tdefault:\n",
        $"\t\t\t\t\t\t//CLog.LogErrorFormat(\"反序列化错误.____.{record.FullName}.__.{{0}}.__.{{1}}\", index, sss[i]);\n",
        "\t\t\t\t\t\tbreak;\n\t\t\t\t}\n\t\t\t} catch (Exception ignored){ }\n\t\t}\n\t}\n");

    /// <summary>
    /// The field's current value goes in as the first argument; after ClearData that is its
    /// default.
    /// </summary>
    string TextValue(Java_Field field)
    {
        // An int array named ids gives WeProtoTools.ReadStringArray(ids, sss0[1],
        // EBaseType.e006_int, uintObjDic); containers pass the kind of their elements, other
        // fields their own.
        string Read(string shape, EBaseType kind) => $"WeProtoTools.ReadString{shape}({field.Own}, sss0[1], EBaseType.{kind}, uintObjDic);";
        return field.Kind switch
        {
            e017_Enum => $"({field.o_typeFullName}) WeProtoTools.ReadStringObj({field.Own}, sss0[1],EBaseType.{field.Kind}, uintObjDic);",
            e001_bool or >= e003_byte and <= e012_string or e020_obj or e021_WeProto or e037_dic => Read("Obj", field.Kind),
            e018_arr => Read("Array", field.ElementKind),
            e019_arrArr => Read("ArrayArray", field.ElementKind),
            e026_list => Read("List", field.ElementKind),
            _ => Unsupported(field, null),
        };
    }
}
