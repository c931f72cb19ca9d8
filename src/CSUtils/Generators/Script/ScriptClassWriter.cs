/*
 * Builds the JavaScript text for one record class: a constructor function, its prototype, and a
 * separate object with the field descriptions. Write joins the parts in output order. The methods
 * for the byte form and the text form each run over the fields and leave the single field to a
 * helper, which picks the emitted line by eFieldType. Kinds without a script form pass through
 * Unsupported, which logs them and hands back the substitute text.
 */
using static CSUtils.EBaseType;
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>One record class as a JavaScript prototype. The garbled comments and uneven indents are part of the output's form.</summary>
sealed class ScriptClassWriter(WeClass record)
{
    const string NotSupported = "..��֧�ֵ�����", Tools = "CSUtils.WeProtoTools.";

    readonly EWeField[] fields = record.weFieldArr;
    /// <summary>
    /// Uses the namespace of the assembly, not that of the class: a class A.B.Hero in the assembly
    /// Game becomes Game.Hero. We_GenerateCodeEditor43_js builds its namespace objects and
    /// registrations from the same two parts, so change them together.
    /// </summary>
    readonly string path = $"{record.weAssembly.o_namespace}.{record.weObjType.Name}";

    /// <summary>
    /// The getter m_fieldArr names the _dic object that is emitted only after the prototype. This
    /// works because a getter's body runs when it is read, not when the prototype is defined. The
    /// code follows the order of the indexes, but the descriptions go layer by layer.
    /// </summary>
    public string Write() => string.Concat(
        $"\n//--------{record.title4.o_onlyId}----\n//----{Remark(record.title4.o_tag)}--\n",
        $"{path} = function(){{}}\n{path}.prototype = {{\n",
        $"\tget m_className() {{return \"{record.weObjType.Name}\";}},\n",
        $"\tget m_typeId() {{return \"{record.title4.o_onlyId}\";}},\n",
        $"\tget m_typeTag() {{return {Quoted(record.title4.o_tag)};}},\n",
        $"\tget m_fieldArr() {{return {path}_dic.m_fieldArr;}},\n",
        "\t_instanceId : 0,\n\n",
        fields.Each(Default),
        S_GetSetValue(),
        SerializeDataByes(),
        DeSerializationDataByte(),
        SerializeDataString(),
        DeSerializationDataString(),
        "}\n\n",
        $"{path}_dic = {{ \n\t\"m_fieldArr\" : {{\n",
        record.FieldsByLayer.Each(Description),
        "\t},\n}\n");

    /// <summary>
    /// Returns the fallback unchanged; the log is its real effect. Called inside switch arms, it
    /// runs only for the kind that was chosen.
    /// </summary>
    string Unsupported(EWeField field, string fallback)
    {
        string what = $"{record.weObjType.FullName}....{field.Name}....{field.o_fieldType.FullName}";
        CLog.E(We_GenerateCodeEditor43_js.tag, "错误.....;//未知..不支持的类型...." + what);
        return fallback;
    }

    /// <summary>
    /// The default follows from the kind alone, not from the value a new record holds. An Int32
    /// field hp gives "hp: 0," and a remark with type name, label and explanation; a bool gets no
    /// remark. A kind outside the list gets no member here.
    /// </summary>
    static string Default(EWeField field)
    {
        if (field.eFieldType == e001_bool) return $"\t{field.Name}: false,\n";
        string value = field.eFieldType switch
        {
            >= e002_sbyte and <= e011_ulong or e017_Enum => "0",
            e012_string => "\"\"",
            e018_arr or e019_arrArr or e026_list or e037_dic => "{}",
            e020_obj or e021_WeProto => "null",
            _ => null,
        };
        string remark = Remark($"{field.o_fieldType.Name}----{field.aField.chineseName}----{field.aField.chineseExplain}");
        return value == null ? "" : $"\t{field.Name}: {value},//{remark}\n";
    }

    /// <summary>
    /// An index without a case makes the emitted getter return 0 and the emitted setter do nothing.
    /// </summary>
    string S_GetSetValue() => string.Concat(
        "\tS_GetValue: function (fieldIndex) {\n\t\tswitch (fieldIndex) {\n",
        fields.Each(field => $"\t\t\tcase {field.Index}:\n\t\t\t\treturn {field.Name};\n"),
        "\t\t}\n\t\treturn 0;\n\t},\n",
        "\tS_SetValue: function (fieldIndex, obj) {\n\t\tswitch (fieldIndex) {\n",
        fields.Each(field => $"\t\t\tcase {field.Index}:\n\t\t\t\t{field.Name} = obj;\n\t\t\t\tbreak;\n"),
        "\t\t}\n\t},\n");

    /// <summary>
    /// The emitted order is the layout of the data: four id parts, instance id, head, fields, end.
    /// The position returned by S_WriterByteHead is handed to S_WriterByteEnd, so the fields must
    /// stay between the two calls.
    /// </summary>
    string SerializeDataByes() => string.Concat(
        "\tSerializeDataByte: function (binaryWriter) {\n",
        "abcd".Index().Each(part => $"\t\tbinaryWriter.Write(m_typeId.{part.Item});//����{part.Index + 1}\n"),
        "\t\tbinaryWriter.Write(m_InstanceId);//ʵ��id\n",
        "\t\tlet startPosition = binaryWriter.S_WriterByteHead();\n\n",
        fields.Each(WriteField),
        "\t\tbinaryWriter.S_WriterByteEnd(startPosition);\n\t},\n");

    /// <summary>
    /// Each value is preceded by its index and guarded, so fields that are zero, false, null or
    /// empty take no space. An Int32 field hp with index 3 becomes "if (hp != 0)" around Write(3)
    /// and Write(hp).
    /// </summary>
    string WriteField(EWeField field)
    {
        string name = field.Name,
            exists = name + " != null",
            hasLength = $"{exists} && {name}.Length > 0",
            hasCount = $"{exists} && {name}.Count > 0";
        (string guard, string write) = field.eFieldType switch
        {
            e001_bool => (name + " != false", $"Write({name});//ֵ"),
            >= e003_byte and <= e011_ulong or e017_Enum => (name + " != 0", $"Write({name});//ֵ"),
            e012_string => ($"string.IsNullOrEmpty({name}) == false", $"S_WriteByteObj({name}, EBaseType.{e012_string});"),
            e018_arr => (hasLength, $"S_WriteByteArray({name}, EBaseType.{field.efieldSubType});//����"),
            e019_arrArr => (hasLength, $"S_WriteByteArrayArray({name}, EBaseType.{field.efieldSubType});//����"),
            e021_WeProto => (exists, $"S_WriteByteObj({name}, EBaseType.{e021_WeProto});//WeProto����"),
            e020_obj => (exists, Unsupported(field, "Write(0);//δ֪obj" + NotSupported)),
            e026_list => (hasCount, Unsupported(field, "Write(0);//list" + NotSupported)),
            e037_dic => (hasCount, Unsupported(field, "Write(0);//dic" + NotSupported)),
            _ => (exists, Unsupported(field, null)),
        };
        return $"\t\tif ({guard}) {{\n\t\t\tbinaryWriter.Write({field.Index});//�ֶ�����\n"
            + (write == null ? "" : $"\t\t\tbinaryWriter.{write}\n") + "\t\t}\n";
    }

    /// <summary>
    /// Since each value follows its index, the emitted loop accepts the fields in any order and
    /// leaves out none that is present before endPosition. The doubled braces come out as {0} and
    /// {1}, for the emitted CLog.ef call to fill.
    /// </summary>
    string DeSerializationDataByte() => string.Concat(
        "\tDeSerializationDataByte : function(binaryReader, uintObjDic, endPosition) {\n",
        "\t\twhile(binaryReader.BaseStream.Position < endPosition) {\n",
        "\t\t\tlet index = binaryReader.ReadByte();\n",
        "\t\t\tswitch (index) {\n",
        fields.Each(field => $"\t\t\t\tcase {field.Index}:\n{ReadField(field)}\t\t\t\t\tbreak;\n"),
        "\t\t\t\tdefault:\n",
        $"\t\t\t\t\tCLog.ef(\"�����л�����.____.{record.weObjType.FullName}.__.{{0}}.__.{{1}}\", index, binaryReader.BaseStream.Position);\n",
        "\t\t\t\t\tbreak;\n\t\t\t}\n\t\t}\n\t},\n");

    string ReadField(EWeField field)
    {
        string type = Dotted(field.o_fieldSubType), kind = $"EBaseType.{field.efieldSubType}";
        // For bool and numbers the reader's method is named after the .NET type: Int32 gives
        // ReadInt32, Single gives ReadSingle. Arrays pass the kind and type of their element
        // instead.
        string read = field.eFieldType switch
        {
            e001_bool or >= e003_byte and <= e011_ulong => $"Read{field.o_fieldType.Name}();",
            e012_string => $"S_ReadByteObj({kind}, {type}, uintObjDic);",
            e017_Enum => $"ReadInt16(); //{field.o_fieldType.FullName}",
            e018_arr => $"S_ReadByteArray({kind}, {type}, uintObjDic);",
            e019_arrArr => $"S_ReadByteArrayArray({kind}, {type}, uintObjDic);",
            e021_WeProto => $"S_ReadByteObj({kind} , {type}, uintObjDic);",
            e020_obj or e026_list or e037_dic => Unsupported(field, "ReadUInt32();//" + NotSupported),
            _ => Unsupported(field, null),
        };
        // Affects only the indent of the emitted line.
        int tabs = field.eFieldType switch { e005_ushort => 3, e003_byte or e008_float or e011_ulong or e012_string => 4, _ => 5 };
        return read == null ? "" : $"{new string('\t', tabs)}{field.Name} = binaryReader.{read}\n";
    }

    /// <summary>
    /// Adds objects, records and dictionaries to the simple kinds. WriteText and ReadText both ask
    /// here, so that they accept the same kinds.
    /// </summary>
    static bool IsOneWord(EBaseType kind) => kind.IsSimple() || kind is e020_obj or e021_WeProto or e037_dic;

    /// <summary>
    /// The emitted method appends to the text it is given and returns it, closed by a line end.
    /// </summary>
    string SerializeDataString() => string.Concat(
        "\t//-----���л��ַ���---------------------\n",
        "\tSerializeDataString: function (str) {\n",
        fields.Each(WriteText),
        "\t\tstr = str + \"\\r\\n\"\n\t\treturn str;\n\t},\n");

    /// <summary>
    /// An Int32 field hp with index 3 is appended as "  &amp;3=" and its value. Other kinds are
    /// left out without a log entry here; ReadText reports those same fields.
    /// </summary>
    static string WriteText(EWeField field)
    {
        string arguments = $"(this.{field.Name}, EBaseType.{field.eFieldType}, EBaseType.{field.efieldSubType});";
        string value = field.eFieldType switch
        {
            e018_arr or e026_list => $"{Tools}S_WriteStringObjArray{arguments}",
            e019_arrArr => $"{Tools}S_WriteStringObjArrayArray{arguments}",
            var kind => IsOneWord(kind) ? $"this.{field.Name};//--{Remark(field.aField.chineseName)}" : null,
        };
        return value == null ? "" : $"\t\tstr = str + \"  &{field.Index}=\" + {value}\n";
    }

    /// <summary>
    /// The emitted loop splits each entry at its separators: "3=25" gives index 3 and the word
    /// "25". Entries with fewer than two parts are skipped, and the try block stands inside the
    /// loop, so a value that fails does not stop the entries after it.
    /// </summary>
    string DeSerializationDataString() => string.Concat(
        "\t//-----�����л��ַ���---------------------\n",
        "\tDeSerializationDataString: function (strArr, uintObjDic) {\n",
        "\t\tfor(let i=0; i< strArr.length; i++) {\n",
        "\t\t\tlet keyValueArr = strArr[i].split(/[=;,\t ]/) ;\n",
        "\t\t\tif (keyValueArr.length < 2) { continue; }\n",
        "\t\t\ttry {\n\t\t\t\tlet index = Number(keyValueArr[0]);\n\t\t\t\tswitch (index) {\n",
        fields.Each(field => $"\t\t\t\t\tcase {field.Index}:\n{ReadText(field)}\t\t\t\t\t\tbreak;\n"),
        "\t\t\t\t}\n\t\t\t} catch { }\n\t\t}\n\t},\n");

    string ReadText(EWeField field)
    {
        // The shape completes the helper's name: "Obj" gives S_ReadStringObj, "ArrArray" gives
        // S_ReadStringArrArray.
        string Read(string shape, EBaseType kind, string remark) =>
            $"\t\t\t\t\t\tthis.{field.Name} = {Tools}S_ReadString{shape}(keyValueArr[1], EBaseType.{kind}, uintObjDic);{remark}\n";
        string element = " //" + field.o_fieldSubType.FullName;
        // Enums come before IsOneWord, which would accept them too, so that their type name can be
        // added as a remark.
        return field.eFieldType switch
        {
            e017_Enum => Read("Obj", e017_Enum, " " + element),
            e018_arr => Read("Arr", field.efieldSubType, element),
            e019_arrArr => Read("ArrArray", field.efieldSubType, element),
            e026_list => Read("List", field.efieldSubType, element),
            var kind => IsOneWord(kind) ? Read("Obj", kind, "") : Unsupported(field, ""),
        };
    }

    static string Description(EWeField field)
    {
        ATableShow hints = field.Hints;
        string linked = hints.o_rfStruct == null ? "null" : Quoted(Dotted(hints.o_rfStruct));
        // The arguments are positional, so their order has to match the AField constructor of the
        // script. The cast writes the show type as a number; without it the enum's name would
        // appear. A missing linked type is the bare word null, not a quoted text.
        return $"\t\t\"{field.Index}\" : new AField({field.Index}, {Quoted(Dotted(field.o_fieldType))}, {Quoted(field.aField.chineseName)}, "
            + $"{Quoted(field.aField.chineseExplain)}, \"{field.Name}\", {(int)hints.o_showType}, "
            + $"{Quoted(hints.o_valueMin)}, {Quoted(hints.o_valueMax)}, {linked}, {hints.o_sortLayer}),\n";
    }
}
