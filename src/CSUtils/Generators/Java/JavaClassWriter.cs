/*
 * Builds the source of one Java class by joining pieces, nearly all of which walk the same fields
 * array. Write sets the order of the pieces and takes the byte and text methods from the other
 * half of the class. Kinds that Java cannot carry go through Unsupported or a direct log call, and
 * generation then continues. Inside generated methods a field is addressed by Own where a
 * parameter or local could hide it. The result has no package or import lines, so the caller has
 * to supply them.
 */
using static CSUtils.EBaseType;
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>The text of one Java class: its fields, identity, tables, copy and dump.</summary>
sealed partial class JavaClassWriter(Java_Class record)
{
    const string tag = We_GenerateCodeEditor13_java.tag, Override = "\t@Override\n", NotSupported = "错误.....;//未知..不支持的类型....";

    readonly Java_Field[] fields = record.o_fields;

    public string Write() => string.Concat(
        $"public class {record.Name} extends WeProto {{\n",
        fields.Each(field => $"\t//-{field.Index}----{Remark(field.Label)}____{field.Kind}____{field.ElementKind}\r\n"
            + $"\t{field.o_typeFullName} {field.Name};//--{Remark(field.Explanation)}\r\n"),
        // Boxed fields would start as null, which the writer cannot take.
        "\t{ ClearData(); }\n",
        "\n\n",
        Override + "\tpublic CInt4 m_typeId() { return m_TypeId; }\n",
        $"\tpublic static CInt4 m_TypeId = CInt4.Get({record.Id});\n",
        Override + "\tpublic String m_typeTag() { return m_TypeTag; }\n",
        $"\tpublic static String m_TypeTag = {Quoted(record.Tag)};\n",
        Override + $"\tpublic WeProto S_GetNewObj() {{\n\t\treturn new {record.Name}();\n\t}}\n",
        Override + $"\tprotected void ClearData() {{\n{fields.Each(field => $"\t\t{field.Name}{Reset(field)};\n")}\t}}\n",
        S_GetClassObjs(),
        S_GetWeFieldDic(),
        S_IndexField(),
        SerializeDataByes(),
        DeSerializationDataByte(),
        SerializeDataString(),
        DeSerializationDataString(),
        S_Copy(),
        Dump(),
        "\n}\n\n");

    /// <summary>
    /// Returns the fallback after logging, so a switch arm can report and still yield a value. A
    /// null fallback tells WriteField and Case to leave out the value line. A field can be logged
    /// several times, since several pieces meet it.
    /// </summary>
    string Unsupported(Java_Field field, string fallback, string className = null, string logTag = tag)
    {
        CLog.E(logTag, $"{NotSupported}{className ?? record.FullName}....{field.Name}....{field.o_typeFullName}");
        return fallback;
    }

    /// <summary>
    /// Returns what follows the field's name, which may be an assignment or a call. The literals
    /// have to match the boxed types: Java rejects Long x = 0 and Double x = 0, but takes Byte x =
    /// 0. Changing a default here also means changing the guard in WriteField, which skips fields
    /// at their default.
    /// </summary>
    string Reset(Java_Field field) => field.Kind switch
    {
        e001_bool => " = false",
        >= e003_byte and <= e006_int or e017_Enum => " = 0",
        e008_float => " = 0f",
        e009_double => " = (double)0",
        e007_uint or e010_long or e011_ulong => " = 0L",
        e012_string => " = \"\"",
        e018_arr => $" = new {field.o_arraySubTypeName}[0]",
        e019_arrArr => $" = new ArrayList<{field.o_arraySubTypeName}[]>()",
        e020_obj or e021_WeProto => " = null",
        e026_list => ".Clear()",
        e037_dic => Unsupported(field, ".Clear()", record.Name),
        _ => Unsupported(field, " = null", record.Name),
    };

    /// <summary>
    /// Gathers the records this object holds directly, not those nested deeper. The switch binds to
    /// field.Kind before the + applies, and its arms close the brace opened by the null test; the
    /// row arm closes three.
    /// </summary>
    string S_GetClassObjs() => string.Concat(
        "\tWeProto[] _WeProtoArr;\n",
        Override + "\tpublic WeProto[] S_GetClassObjs() {\n",
        "\t\tList<WeProto> list = new ArrayList<>();\n",
        fields.Where(field => field.HoldsRecords).Each(field => $"\t\tif({field.Own}!=null){{" + field.Kind switch
        {
            e018_arr => $"list.addAll(CLinq.arrayClear({field.Own}));}}//数组\n",
            e019_arrArr => $"for(WeProto[] _row:{field.Own}){{if(_row!=null){{list.addAll(CLinq.arrayClear(_row));}}}}}}//数组\n",
            _ => $"list.add({field.Own});}}//WeProto对象\n",
        }),
        "\t\t_WeProtoArr = new WeProto[list.size()];\n\t\tlist.toArray(_WeProtoArr);\n\t\treturn _WeProtoArr;\n\t}\n");

    /// <summary>
    /// The table is built on first use and kept per instance. S_GetWeFields relies on
    /// S_GetWeFieldDic to fill _fieldArr as well. The array follows the order of the HashMap, so a
    /// position in it must not be taken for a field index.
    /// </summary>
    string S_GetWeFieldDic() => string.Concat(
        Override + "\tpublic A_Field[] S_GetWeFields() {\n",
        "\t\tif (_fieldArr != null) { return _fieldArr; }\n\t\tS_GetWeFieldDic();\n\t\treturn _fieldArr;\n\t}\n",
        "\tMap<Byte,A_Field> _fieldDic = new HashMap<>();\n\tA_Field[] _fieldArr;\n",
        Override + "\tpublic Map<Byte,A_Field> S_GetWeFieldDic() {\n",
        "\t\tif (_fieldDic.size() > 0) { return _fieldDic; }\n",
        fields.Each(field => $"\t\t_fieldDic.put((byte){field.Index}, new A_Field((byte){field.Index}, {Quoted(field.Label)}, "
            + $"CType.typeof({field.Own}), {Quoted(field.Explanation)}));\n"),
        "\t\t_fieldArr = new A_Field[_fieldDic.size()];\n\t\t_fieldDic.values().toArray(_fieldArr);\n\t\treturn _fieldDic;\n\t}\n");

    /// <summary>
    /// A set returns 0, and so does a get with an unknown index, so 0 alone does not prove that the
    /// field exists. Setting a value of the wrong type throws from the cast.
    /// </summary>
    string S_IndexField() => string.Concat(
        Override + "\tpublic Object S_IndexField(int fieldIndex, boolean isGet, Object obj) {\n",
        "\t\tif (isGet) {\n\t\t\tswitch (fieldIndex) {\n",
        fields.Each(field => $"\t\t\t\tcase {field.Index}:\n\t\t\t\t\treturn {field.Own};\n"),
        "\t\t\t}\n\t\t}else{\n\t\t\tswitch (fieldIndex) {\n",
        fields.Each(field => $"\t\t\t\tcase {field.Index}:\n\t\t\t\t\t{field.Own} = ({field.o_typeFullName})obj;\n\t\t\t\t\tbreak;\n"),
        "\t\t\t}\n\t\t}\n\t\treturn 0;\n\t}\n");

    /// <summary>
    /// The argument must be of the same Java class or the cast throws; null leaves the target as it
    /// was.
    /// </summary>
    string S_Copy() => string.Concat(
        Override + "\tpublic void S_Copy(WeProto obj0) {\n",
        "\t\tif (obj0 == null) { return; }\n",
        $"\t\t{record.Name} obj = ({record.Name})obj0;\n",
        "\t\tif (obj == null) { return; }\n",
        fields.Each(CopyField),
        "\t}\n");

    /// <summary>
    /// Simple kinds are assigned. Arrays, rows and records are rebuilt, so that changing the copy's
    /// containers does not touch the source.
    /// </summary>
    string CopyField(Java_Field field)
    {
        // For a field named a, own is this.a and source is obj.a; a bare a would mean the loop
        // counter in the generated row copy.
        string own = field.Own, source = "obj." + field.Name, element = field.o_arraySubTypeName;
        if (field.Kind.IsSimple()) return $"\t\t{own} = {source};\n";

        string row = own + ".get(a)", sourceRow = source + ".get(a)";
        // A target has to exist before it is filled, so a new row is added to the list first and
        // then reached by get(a). A null row is added too, which keeps positions equal: with rows
        // null and {5}, a=0 adds null and a=1 fills own.get(1).
        string copy = field.Kind switch
        {
            e018_arr => $"\t\t\t{own} = new {element}[{source}.length];\n" + (field.HoldsRecords
                ? CopyRecords("\t\t\t", "i", own, source, own, element)
                : $"\t\t\tSystem.arraycopy({source}, 0, {own}, 0, {own}.length);\n"),
            e019_arrArr => string.Concat(
                $"\t\t\t{own} = new ArrayList<>();\n",
                $"\t\t\tfor (int a = 0; a < {source}.size(); a++){{\n",
                $"\t\t\t\tif({sourceRow} == null){{ {own}.add(null); continue; }}\n",
                $"\t\t\t\t{own}.add(new {element}[{sourceRow}.length]);\n",
                field.HoldsRecords
                    ? CopyRecords("\t\t\t\t", "b", row, sourceRow, sourceRow, element)
                    : $"\t\t\t\tSystem.arraycopy({sourceRow}, 0, {row}, 0, {sourceRow}.length);\n",
                "\t\t\t}\n"),
            e021_WeProto => CopyRecord("\t\t\t", own, source, field.o_typeFullName),
            _ => null,
        };
        // A null source also sets the target to null, so no old value survives the copy. A kind
        // without copy text is logged and its field left out of S_Copy.
        if (copy != null) return $"\t\tif({source} != null){{\n{copy}\t\t}} else {{\n\t\t\t{own} = null;\n\t\t}}\n";
        CLog.E(tag, $"{NotSupported}{record.FullName}.. ");
        return "";
    }

    /// <summary>
    /// S_GetNewObj keeps the source's runtime class, and S_Copy then descends into nested records,
    /// so these must not form a cycle.
    /// </summary>
    static string CopyRecord(string indent, string target, string source, string type) =>
        $"{indent}{target} = ({type}){source}.S_GetNewObj();\n{indent}{target}.S_Copy({source});\n";

    /// <summary>
    /// The target array must already be at least as long as counted. The counter is a parameter
    /// because the row copy already runs inside a loop over a.
    /// </summary>
    static string CopyRecords(string indent, string counter, string target, string source, string counted, string type) => string.Concat(
        $"{indent}for (int {counter} = 0; {counter} < {counted}.length; {counter}++){{\n",
        $"{indent}\tif({source}[{counter}] != null){{\n",
        CopyRecord(indent + "\t\t", $"{target}[{counter}]", $"{source}[{counter}]", type),
        $"{indent}\t}} else {{\n{indent}\t\t{target}[{counter}] = null;\n{indent}\t}}\n{indent}}}\n");

    string Dump() => string.Concat(
        Override + "\tpublic String toString() {\n",
        "\t\tStringBuilder ssb = new StringBuilder();\n\t\ttoString(ssb);\n\t\treturn ssb.toString();\n\t}\n",
        Override + "\tpublic void toString(StringBuilder ssb) {\n",
        $"\t\tssb.append(\"{Escaped(record.Tag)}==>{{ \");\n",
        fields.Each(DumpField),
        "\t\tssb.append(\"}\");\n\t}\n");

    /// <summary>
    /// Arrays and lists of more than four elements show their count instead of their contents: six
    /// elements print as [6], while four are printed in full.
    /// </summary>
    string DumpField(Java_Field field)
    {
        string name = field.Own, label = string.IsNullOrEmpty(field.Label) ? Plain(field.Index) : field.Label;
        string size = $"{name}==null?0:{name}.size()", described = $"{name}==null?\"null\":{name}.toString()";
        string Items(string count) => $"{name}==null?\"[0]\":{name}.{count}>4?{name}.{count}: CString.ToStr({name})";
        (string format, string value) = field.Kind switch
        {
            e012_string => ("%s", $"{name}==null?\"null\":{name}"),
            _ when field.Kind.IsSimple() => ("%s", name),
            e018_arr => ("[%s]", Items("length")),
            e019_arrArr => ("[%s]", size),
            e021_WeProto => ("%s", described),
            e026_list => ("[%s]", Items("size()")),
            e037_dic => ("[%s]", Unsupported(field, size, logTag: label)),
            _ => ("%s", Unsupported(field, described, logTag: label)),
        };
        // The label becomes part of a Java format string, so its percent signs are doubled: rate%
        // is written as rate%% and prints as rate% again.
        return $"\t\tssb.append(String.format(\"{Escaped(label).Replace("%", "%%")}={format}, \",{value}));\n";
    }
}
