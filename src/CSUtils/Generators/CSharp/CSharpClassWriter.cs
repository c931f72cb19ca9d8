/*
 * Appends the generated half of a partial record class to a StringBuilder that the caller
 * supplies. Write is the way in: it opens the namespace and the outer classes, adds identity,
 * clearing and default values, calls the underscore methods for the rest, and closes the braces
 * again. In the generated class GetWeFieldDic makes the field descriptions, and GetTableShowData
 * calls it before it attaches the table hints to them. A field type that cannot be handled is
 * logged and gets a fallback, so generation goes on.
 */
using System.Text;
using static CSUtils.EBaseType;
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>The generated half of one partial record class.</summary>
sealed class CSharpClassWriter(WeClass record, StringBuilder text)
{
    const string tag = We_GenerateCodeEditor12_cs.tag;

    readonly Type type = record.weObjType;
    readonly ATitle4 title = record.title4;
    /// <summary>
    /// fields drives the code for the members themselves, layered the code for their descriptions.
    /// The first field in layered stands for the rest when the generated code asks whether the
    /// descriptions exist.
    /// </summary>
    readonly EWeField[] fields = record.weFieldArr, layered = record.FieldsByLayer;

    /// <summary>
    /// Joined by commas, the id fits straight into an argument list, as in CInt4.Get(...).
    /// </summary>
    string Id => title.o_onlyId.ToString(",");
    static string TypeOf(Type type) => type == null ? "null" : $"typeof({Dotted(type)})";
    static string NameOf(Type type) => CBaseType.GetCSClassName(type, isSimplify: false);
    /// <summary>A member named like a variable of the generated methods would be hidden by it, and its value lost.</summary>
    static string Own(EWeField field) => field.Name is "value" or "fieldIndex" or "list" ? "this." + field.Name : field.Name;

    public void Write(ECodeType codeType)
    {
        // The half of a nested class meets the other only inside the same outer classes.
        List<Type> outer = [];
        // Goes from the inside out but inserts at the front: for A.B.C it meets B, then A, and the
        // list reads A, B.
        for (Type each = type.DeclaringType; each != null; each = each.DeclaringType) outer.Insert(0, each);

        text.Add(
            type.Namespace == null ? "" : $"namespace {type.Namespace} {{\n",
            outer.Each(each => $"\tpartial class {each.Name} {{\n"),
            type.Namespace == null ? "" : "\t[Serializable]\n",
            $"\tpublic partial class {type.Name} : {CBaseType.GetCSClassName(type.BaseType)} {{\n");
        // Runs inside the open class body, so what a subscriber appends must be valid as members
        // of the class.
        We_GenerateCode_Editor.d_generateCode?.Invoke(codeType, record, text);
        // ClearData0 goes through InitData, so clearing brings back the default values taken from
        // field.value, not plain zeros.
        text.Add(
            $"\t\tconst string _tag = \"{type.Name}\";\n",
            "\t\tpublic override CInt4 m__typeId { get { return m__TypeId; } }\n",
            $"\t\tpublic static new readonly CInt4 m__TypeId = CInt4.Get({Id});\n",
            "\t\tpublic override string m__typeTag { get { return m__TypeTag; } }\n",
            $"\t\tpublic static new readonly string m__TypeTag = {Quoted(title.o_tag)};\n",
            $"\t\tpublic override WeProto GetNewObj() {{\n\t\t\treturn new {type.Name}();\n\t\t}}\n",
            "\t\tprotected override void ClearData0() {\n\t\t\tInitData();\n\t\t\treturn;\n",
            fields.Each(field => $"\t\t\t{field.Name}{Reset(field)};\n"),
            "\t\t}\n",
            "\t\tpublic void InitData() {\n",
            fields.Each(DefaultLine),
            "\t\t}\n");
        _GetClassObjs();
        _GetTitle4();
        _GetWeFieldDic();
        _GenTableShow();
        _this_GetSet();
        // Has to mirror the opening above: the class, a brace for each outer class, and the
        // namespace if there is one.
        text.Add("\t}\n", outer.Each(_ => "\t}\n"), type.Namespace == null ? "\n" : "}\n\n");
    }

    string Unsupported(EWeField field, string fallback)
    {
        CLog.E(tag, $"错误....不支持的类型....{type.FullName}....{field.Name}....{field.o_fieldType.FullName}");
        return fallback;
    }

    /// <summary>
    /// The text follows the field's name, so it is an assignment or a call. An array is replaced by
    /// an empty one, while a list keeps its instance and is emptied. A plain 0 does for an enum, as
    /// C# converts it to any enum type.
    /// </summary>
    string Reset(EWeField field) => field.eFieldType switch
    {
        e001_bool => " = false",
        >= e003_byte and <= e011_ulong or e017_Enum => " = 0",
        e012_string => " = \"\"",
        e018_arr => $" = new {NameOf(field.o_fieldSubType)}[0]",
        e019_arrArr => $" = new {NameOf(field.o_fieldSubType)}[0][]",
        e020_obj or e021_WeProto or e030_bytes or e042_delegate => " = null",
        e022_weCustomType => " = " + CBaseType.CodecOf(field.o_fieldType).o_defNull,
        e026_list => ".Clear()",
        e037_dic => Unsupported(field, ".Clear()"),
        _ => Unsupported(field, $" = new {NameOf(field.o_fieldType)}()"),
    };

    /// <summary>
    /// A value that cannot be turned into code costs only this field its line in InitData; the rest
    /// of the class is still generated.
    /// </summary>
    string DefaultLine(EWeField field)
    {
        try { return $"\t\t\t{field.Name}{Default(field)};\n"; }
        catch (Exception e)
        {
            CLog.Ex(tag, $"生成错误.....{title.o_tag}......{field.Name}..{field.o_fieldType.FullName}", e);
            return "";
        }
    }

    string Default(EWeField field)
    {
        StringBuilder literal = new(" = ");
        switch (field.eFieldType)
        {
            case e012_string: return " = " + Quoted(field.value);
            // The cast compiles even when the enum has no member for zero. A null value comes here
            // too, as Convert.ToInt64 makes it 0.
            case e017_Enum when Convert.ToInt64(field.value) == 0: return $" = ({NameOf(field.o_fieldType)})0";
            case e001_bool or >= e003_byte and <= e011_ulong or e017_Enum or e021_WeProto:
                return " = " + Editor_CSUtils.S_WriteCodeObj(field.value, field.eFieldType, NameOf(field.o_fieldType));
            // A null array fails this guard and ends in Reset, so InitData gives the field an
            // empty array instead of null.
            case e018_arr when field.value != null:
                Editor_CSUtils.S_WriteCodeArr(literal, (Array)field.value, field.efieldSubType, NameOf(field.o_fieldSubType));
                return literal.ToString();
            case e019_arrArr when field.value != null:
                Editor_CSUtils.S_WriteCodeArrArr(literal, (Array)field.value, field.efieldSubType, NameOf(field.o_fieldSubType));
                return literal.ToString();
            case e022_weCustomType:
                CBaseType.CodecOf(field.o_fieldType).WriteNewCode(literal, field.value);
                return literal.ToString();
            // Gives items?.Clear(), which does nothing when the collection is null.
            case e026_list or e037_dic: return "?" + Reset(field);
            default: return Reset(field);
        }
    }

    void _GetClassObjs() => text.Add(
        "\t\tpublic override WeProto[] GetClassObjArr() {\n",
        fields.Length == 0
            ? "\t\t\treturn new WeProto[0];\n"
            : $"\t\t\tvar list = new List<WeProto>();\n{fields.Each(HeldRecords)}\t\t\treturn list.ToArray();\n",
        "\t\t}\n");

    /// <summary>
    /// Only fields that hold records give a line. In an array of arrays, null rows are dropped
    /// before SelectMany, which would throw on one; All then drops the null records.
    /// </summary>
    static string HeldRecords(EWeField field)
    {
        string name = Own(field);
        string All(string items) => $"\t\t\tif({name} != null){{ list.AddRange( {items}.Where( n=>n != null).ToArray()); }} //数组\n";
        return (field.eFieldType, field.efieldSubType) switch
        {
            (e021_WeProto, _) => $"\t\t\tif( {name} != null){{ list.Add({name}); }} //WeProto对象\n",
            (e018_arr or e026_list, e021_WeProto) => All(name),
            (e019_arrArr, e021_WeProto) => All(name + ".Where( n=>n != null).SelectMany( n=>n)"),
            _ => "",
        };
    }

    /// <summary>
    /// The generated title is static: the first instance asked makes it and passes itself in, and
    /// later ones share it.
    /// </summary>
    void _GetTitle4() => text.Add(
        "\t\tstatic ATitle4 _title4;\n",
        "\t\tpublic override ATitle4 GetTitle4() {\n",
        "\t\t\tif (_title4 != null) { return _title4; }\n",
        $"\t\t\t_title4 = new ATitle4(this, {Id}, {Quoted(title.o_tag)}, {TypeOf(title.linkType)}, ",
        $"{Quoted(title.assetFilePath)}, {title.genType}, EFileType.{title.fileType});\n",
        "\t\t\treturn _title4;\n",
        "\t\t}\n");

    /// <summary>
    /// The a_ descriptions are static and made once for the class, while the o__ fields belong to
    /// one instance. Those of one sort are set in one block, so testing the first is enough. If two
    /// fields had the same index, the later would replace the earlier in the dictionary. A class
    /// without fields has nothing to test, so only the return remains.
    /// </summary>
    void _GetWeFieldDic()
    {
        text.Add(
            layered.Each(field => $"\t\tstatic AField a_{field.Name};\n\t\tWeField o__{field.Name};\n"),
            "\t\tpublic override Dictionary<int, WeField> GetWeFieldDic() {\n");
        if (layered is [var first, ..])
        {
            text.Add(
                "\t\t\tif (__fieldIndex_fieldDic.Count > 0) { return __fieldIndex_fieldDic; }\n",
                $"\t\t\tif (a_{first.Name} == null) {{\n",
                layered.Each(Description),
                "\t\t\t}\n",
                $"\t\t\tif (o__{first.Name} == null) {{\n",
                layered.Each(field => $"\t\t\t\to__{field.Name} = new WeField(this, a_{field.Name});\n"),
                "\t\t\t}\n",
                layered.Each(field => $"\t\t\t__fieldIndex_fieldDic[{field.Index}] = o__{field.Name};\n"),
                layered.Each(field => $"\t\t\t__fieldName_fieldDic[\"{field.Name}\"] = o__{field.Name};\n"));
        }
        text.Add("\t\t\treturn __fieldIndex_fieldDic;\n", "\t\t}\n\n");
    }

    static string Description(EWeField field)
    {
        AField declared = field.aField;
        // An enum without an explanation gets its member names instead: Red and Green give
        // Red◙Green◙.
        string explanation = string.IsNullOrEmpty(declared.chineseExplain) && field.eFieldType == e017_Enum
            ? Enum.GetNames(field.o_fieldType).Each(name => name + "◙")
            : declared.chineseExplain;
        return $"\t\t\t\ta_{field.Name} = new AField({field.Index}, typeof({field.typeFullName}), EBaseType.{field.eFieldType}, "
            + $"{Verbatim(declared.chineseName)}, {Verbatim(explanation)}, \"{field.Name}\", typeof({field.subTypeFullName}), "
            + $"EBaseType.{field.efieldSubType}, EFieldWeType.{declared.eFieldWeType}, EMatType.{declared.eMatType} );\n";
    }

    /// <summary>
    /// The hints hang on the static descriptions, so GetWeFieldDic must have made these first, and
    /// one instance sets them for the whole class.
    /// </summary>
    void _GenTableShow() => text.Add(
        "\t\tpublic override void GetTableShowData() {\n",
        "\t\t\tGetWeFieldDic();\n",
        layered is [var first, ..] ? $"\t\t\tif (a_{first.Name}.tableShow == null) {{\n{layered.Each(TableHints)}\t\t\t}}\n" : "",
        "\t\t}\n\n");

    static string TableHints(EWeField field)
    {
        ATableShow hints = field.Hints;
        // The show type is written as a number with a cast, which compiles even for a value that
        // has no single name.
        return $"\t\t\t\ta_{field.Name}.tableShow = new ATableShow(a_{field.Name}, (EFieldShowType){(int)hints.o_showType}, "
            + $"{Quoted(hints.o_valueMin)}, {Quoted(hints.o_valueMax)}, {TypeOf(hints.o_rfStruct)}, "
            + $"{hints.o_sortLayer}, {Quoted(hints.o_excelDefValue)});\n";
    }

    /// <summary>
    /// The getter hands an enum out as int, and the setter takes it back through Converted. An
    /// unknown index gives 0 on reading and changes nothing on writing. When a conversion throws,
    /// the generated setter logs it and the field keeps its old value, so the caller sees no
    /// exception.
    /// </summary>
    void _this_GetSet() => text.Add(
        "\t\tpublic override object this[int fieldIndex]{\n\t\t\tget{\n\t\t\t\tswitch (fieldIndex) {\n",
        fields.Each(field =>
            $"\t\t\t\t\tcase {field.Index}:\n\t\t\t\t\t\treturn {(field.eFieldType == e017_Enum ? "(int)" : "")}{Own(field)};\n"),
        "\t\t\t\t}\n\t\t\t\treturn 0;\n\t\t\t}\n\t\t\tset{\n",
        "\t\t\t    if(false){\n",
        "\t\t\t        var field = __fieldIndex_fieldDic[fieldIndex];\n",
        "\t\t\t        CLog.E(_tag, $\"设置字段数据.........{field}...........{value}\");\n",
        "\t\t\t    }\n",
        "\t\t\t\ttry{\n\t\t\t\t\tswitch (fieldIndex) {\n",
        fields.Each(field => $"\t\t\t\t\t\tcase {field.Index}: //EBaseType.{field.eFieldType}\n"
            + $"\t\t\t\t\t\t\t{Own(field)} = {Converted(field)};\n\t\t\t\t\t\t\tbreak;\n"),
        "\t\t\t\t\t}\n\t\t\t\t} catch(Exception ex){\n",
        "\t\t\t\t\tvar st = new System.Diagnostics.StackTrace(true);\n",
        "\t\t\t\t\tif(__fieldIndex_fieldDic.ContainsKey(fieldIndex)){\n",
        "\t\t\t\t\t    var field = __fieldIndex_fieldDic[fieldIndex];\n",
        $"\t\t\t\t\t    CLog.Ex($\"{type.Name}\",$\"设置数据错误......field={{field}}.....value={{value}}\", ex, st);\n",
        "\t\t\t\t\t}else{\n",
        $"\t\t\t\t\t    CLog.Ex($\"{type.Name}\",$\"设置数据错误......index={{fieldIndex}}.....value={{value}}\", ex, st);\n",
        "\t\t\t\t\t}\n\t\t\t\t}\n\t\t\t}\n\t\t}\n");

    /// <summary>
    /// An enum goes through Convert.ToInt32 because casting a boxed long straight to it can throw;
    /// null becomes 0. A kind without a conversion gets a plain cast, which throws on a wrong type
    /// and so ends in the setter's log.
    /// </summary>
    static string Converted(EWeField field) => field.eFieldType switch
    {
        e018_arr => $"value.CopyNewArr<{field.subTypeFullName}>()",
        e019_arrArr => $"value.CopyNewArrArr<{field.subTypeFullName}>()",
        e017_Enum => $"({field.typeFullName})Convert.ToInt32(value)",
        var kind => CBaseType.GetConvert(kind) is { } conversion ? conversion + "(value)" : $"({field.typeFullName})value",
    };
}
