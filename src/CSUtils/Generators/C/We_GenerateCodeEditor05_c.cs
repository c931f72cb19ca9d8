/*
 * Turns record classes into C source: a header and a source file for each structure, and a
 * registration pair in the root of the output folder. S_GenerateCode first settles which record
 * gets which C name and only then writes, because S_GenHead finds the headers of held records
 * through the shared CCClass.o_dic. WriteField and ReadField supply the generated lines for a
 * single field and must change together: what one puts into the stream after a field's index, the
 * other has to take out again.
 */
using static CSUtils.EBaseType;
using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>Writes each record class as a C structure with its binary writer and reader.</summary>
public static class We_GenerateCodeEditor05_c
{
    const string tag = "We_GenerateCodeEditor05_c";
    const string ss_using0 = "#include <stdio.h>\n//#include <iostream>\n\n#include ?../@WeProto.h?\n#include ?../@WeProtoTools.h?\n"
        + "//#include ?../../@cLibrary/log/CLog.h?\n#include ?../../@cLibrary/CInt4.h?\n#include ?../../@cLibrary/A_Attribute.h?             \n"
        + "#include ?../../@cLibrary/Binary/BinaryWriter.h?\n#include ?../../@cLibrary/Binary/BinaryReader.h?\n"
        + "#include ?../../@cLibrary/c_baseType.h?\n#include ?../../@cLibrary/cpPlatform.h?\n"
        + "#include ?../../@cLibrary/Array.h?\n#include ?../../@cLibrary/CLog.h?\n                                             \n"
        + "//using namespace std;\n\n#ifdef __cplusplus\nextern ?C? {\n#endif\n\n";
    /// <summary>
    /// Closes the extern block that ss_using0 opens, so a header that takes one needs the other.
    /// </summary>
    const string ss_end = "\n\n\n#ifdef __cplusplus\n}\n#endif\n\n\n";
    const string Methods = "\t//-------对象方法---------------\n";

    /// <summary>Made anew by each run. The run-time's headers lie one and two folders above it.</summary>
    public static string OutputFolder { get; set; }

    public static void S_GenerateCode(ECodeType codeType, WeAssembly[] assemblies)
    {
        // When this yields a folder, the output of the run before is already deleted, so
        // everything has to be written again.
        if (NativeOutput.Open(OutputFolder, tag) is not { } output) return;

        Dictionary<string, CCClass> named = [];
        // The arrays matter: Claim logs and registers while it filters, so the query must run just
        // once. Enumerated again, it would find the names taken and drop the records.
        CCClass[][] groups = [.. NativeOutput.Describe(assemblies, tag)
            .Select(assembly => assembly.o_classList.Select(xml => new CCClass(xml)).Where(record => Claim(named, record)).ToArray())];
        // Writes the header by which NativeOutput.Open knows a generated folder before the
        // records, so a run that breaks off later does not block the next one.
        S_GenRegister(groups, output);
        foreach (CCClass record in groups.SelectMany(group => group))
        {
            output.Write(record.Path + ".h", S_GenHead(record, record.o_FullName));
            CLog.i(tag, $"保存路径.........{record.o_namespace}....{record.o_FullName}");
            output.Write(record.Path + ".c", S_GenClass(record, record.o_FullName));
        }
    }

    /// <summary>
    /// The first record to ask keeps a name; a later one is logged and gets neither files nor
    /// registration. Names can meet because StructName drops capital C and turns dots into
    /// underscores: A.CItem and A.Item both become A_Item. The dictionary named lives for one run
    /// only, so the next run may claim the same names again.
    /// </summary>
    static bool Claim(Dictionary<string, CCClass> named, CCClass record)
    {
        string name = record.o_FullName;
        if (!named.TryAdd(name, record))
        {
            CLog.Ee(tag,
                $"{record.xml.o_fullName} is left out: its C name {name} is that of {named[name].xml.o_fullName}. Rename one of them.");
            return false;
        }
        CCClass.o_dic[name] = record;
        return true;
    }

    /// <summary>
    /// The registration function calls each record's _new function and hands the instance over, so
    /// its source file includes the headers of the records.
    /// </summary>
    static void S_GenRegister(CCClass[][] groups, NativeOutput output)
    {
        output.Write(NativeOutput.RegisterHeader, "#pragma once", NativeOutput.Includes(ss_using0, ""),
            "void S_RegisterAllWeProtoType();\r\n", ss_end);
        output.Write("WeProto_Register.c",
            NativeOutput.RegisterIncludes(groups.Select(group => group.Select(record => record.Path))),
            "\n\nvoid S_RegisterAllWeProtoType(){\n\n",
            groups.Each(group =>
                $"\r\n\r\n\t//{TagList(group.Select(record => record.Tag))}\r\n\r\n"
                + group.Each(record =>
                    $"\tWeProto_RegisterWeProtoType({record.Id}, {record.o_FullName}_new(), {Quoted(record.Tag)}, NULL);\r\n")),
            "\r\n}");
    }

    static string S_GenHead(CCClass record, string name) => string.Concat(
        "#pragma once\n\n\n",
        record.o_fields.Each(field =>
            CCClass.o_dic.TryGetValue(field.HeldStruct ?? "", out CCClass held) ? $"#include \"../{held.Path}.h\"\n" : ""),
        NativeOutput.Includes(ss_using0, "../"),
        $"\n\n#define {name}_TypeTag  {Quoted(record.Tag)};\r\n",
        $"\n\n\n//----{Remark(record.Tag)}---\r\n",
        $"typedef struct {name}{{\r\n",
        "\tint m__serializeId;//序列化是要使用的实例Id\r\n",
        "\tCInt4* m_typeId;// { get { return m_TypeId; } }\r\n",
        "\tchar* m_typeTag;// { get { return m_TypeTag; } }\r\n",
        "\tuint M_ValueMemrySize;\r\n",
        "\n\n" + Methods,
        $"\tstruct {name}*(*S_new)(void);\n",
        $"\tvoid(*S_GetClassObjs)(struct {name}*,Array *);\n",
        $"\tA_Field*(*S_GetWeFields)(struct {name}*,int *);\n",
        $"\tvoid(*S_ClearData)(struct {name}*);\n",
        $"\tvoid(*SerializeDataByte)(struct {name}*, BinaryWriter *);\n",
        $"\tvoid(*DeSerializationDataByte)(struct {name}*, BinaryReader *, ulong, HashTable *);\n",
        "\t//-------对象数据---------------\n\n",
        record.o_fields.Each(field => $"\t//-{field.o_原始类型}----{field.Index}----{Remark(field.Label)}\r\n"
            + $"\t{field.o_typeName} {field.Name};//--{Remark(field.Explanation)}\r\n"),
        $"\n}} {name};\n\n",
        $"{name} *{name}_new();\r\n",
        $"CInt4 *{name}_TypeId();\r\n",
        $"void {name}_GetClassObjs( {name} *this2, Array *len);\r\n",
        $"A_Field *{name}_GetWeFields( {name} *this2, int *len);\r\n",
        $"void {name}_ClearData( {name} *this2 );\r\n",
        $"void {name}_SerializableByte( {name} *this2 , BinaryWriter* binaryWriter);\r\n",
        $"void {name}_DeSerializationByte( {name} *this2 , BinaryReader* bytes,ulong endPosition, HashTable* uintObjDic);\r\n",
        ss_end);

    static string S_GenClass(CCClass record, string name) => string.Concat(
        $"\n\n#include \"{name}.h\"\r\n\r\n",
        S_GetNewObj(record, name),
        CInt4_Get(record, name),
        "\r\n//清空对象-------------------\r\n",
        $"void {name}_ClearData( {name} *this ) {{\r\n",
        record.o_fields.Each(field => $"\t//-{Remark(field.Label)}----{Remark(field.Explanation)}\r\n{Reset(field)}"),
        "}\r\n",
        "\r\n//获取所有WeProto对象-------------------\r\n",
        $"void {name}_GetClassObjs( {name} *this, Array* WeProtoArray) {{\n",
        record.o_fields.Where(field => field.HoldsRecords).Each(HeldRecords),
        "}\n\n",
        $"A_Field * {name}_GetWeFields( {name} *this ,int *len){{ return NULL; }}\r\n",
        SerializeDataByes(record, name),
        DeSerializationDataByte(record, name));

    /// <summary>
    /// malloc leaves the memory undefined, so the new object goes through ClearData before its
    /// fields are used. For the same reason ClearData must not free what the pointers hold: here
    /// they hold garbage.
    /// </summary>
    static string S_GetNewObj(CCClass record, string name) => string.Concat(
        "\r\n//创建对象-------------------\r\n",
        $"{name}* {name}_new() {{\r\n",
        $"\t{name}* nn = ({name}*)malloc(sizeof({name}));\r\n",
        "\tnn->m__serializeId = -1;\r\n",
        $"\tnn->m_typeId = {name}_TypeId();\r\n",
        $"\tnn->m_typeTag = {Quoted(record.Tag)};\r\n",
        $"\tnn->M_ValueMemrySize = sizeof({name});\r\n\n",
        $"\t{name}_ClearData(nn);//初始化归零数据---\r\n",
        "\n\n" + Methods,
        $"\tnn->S_new = {name}_new;\n",
        $"\tnn->S_GetClassObjs = {name}_GetClassObjs;\n",
        $"\tnn->S_GetWeFields = {name}_GetWeFields;\n",
        $"\tnn->S_ClearData = {name}_ClearData;\n",
        $"\tnn->SerializeDataByte = {name}_SerializableByte;\n",
        $"\tnn->DeSerializationDataByte = {name}_DeSerializationByte;\n",
        Methods + "\n",
        "\treturn nn;\r\n}\r\n\r\n");

    /// <summary>
    /// A global pointer starts as NULL in C, so the first call fetches the id and later calls
    /// return the same pointer.
    /// </summary>
    static string CInt4_Get(CCClass record, string name) => string.Concat(
        $"\r\nCInt4* {name}_TypeId_;\r\n",
        "//对象类型Id-------------------\r\n",
        $"CInt4* {name}_TypeId() {{ \r\n",
        $"\tif ({name}_TypeId_ == NULL) {{  \r\n",
        $"\t\t {name}_TypeId_ = CInt4_Get({record.Id}); \r\n",
        "\t}\r\n",
        $"\treturn {name}_TypeId_;\r\n",
        "}\r\n\r\n");

    /// <summary>
    /// Zero and NULL are also the values WriteField leaves out of the stream. e020_obj and e037_dic
    /// give no line, as their members are only comments in the structure.
    /// </summary>
    static string Reset(CCField field) => field.Kind switch
    {
        e001_bool => $"\tthis->{field.Name} = cp_false;\r\n",
        >= e003_byte and <= e011_ulong or e017_Enum => $"\tthis->{field.Name} = 0;\r\n",
        e012_string or e018_arr or e019_arrArr or e021_WeProto => $"\tthis->{field.Name} = NULL;// \"\";\r\n",
        _ => "",
    };

    static string HeldRecords(CCField field) => field.Kind switch
    {
        e018_arr => $"\tArray_addArray(WeProtoArray, this->{field.Name}, cp_false);//数组\n",
        e019_arrArr => $"\tArray_addArrayArray(WeProtoArray, this->{field.Name}, cp_false);//数组\n",
        _ => $"\tArray_add(WeProtoArray, this->{field.Name});//数组\n",
    };

    /// <summary>The word in the names of the run-time's writers and readers.</summary>
    static string Width(EBaseType kind) => kind == e008_float ? "Float" : CBaseType.GetTypeList(kind).Name;

    /// <summary>The number of dots tells the places apart in the log.</summary>
    static string Unsupported(string name, CCField field, int dots, string fallback, string end = "")
    {
        // An unsupported type stops nothing: the error is logged and the caller uses the fallback
        // in place of the real call.
        CLog.E(tag, $"错误....不支持的类型{new string('.', dots)}{name}....{field.Name}....{field.o_typeName}{end}");
        return fallback;
    }

    /// <summary>
    /// After the two ids comes a head whose position goes to Binary_WriterByteEnd, so the fields
    /// must stay between these two calls. The generated reader starts at the first field index; its
    /// caller has to consume the ids and the head before.
    /// </summary>
    static string SerializeDataByes(CCClass record, string name) => string.Concat(
        "\n\n//-------二进制---------序列化-------------------\n",
        $"void {name}_SerializableByte({name} *this, BinaryWriter* binaryWriter) {{\n",
        "\tBinary_WriteInt32(binaryWriter,this->m_typeId->o_id);//类型id\n",
        "\tBinary_WriteInt32(binaryWriter,this->m__serializeId);//实例id\n",
        "\tuint startPosition = Binary_WriterByteHead(binaryWriter);\n\n",
        record.o_fields.Each(field => WriteField(name, field)),
        "\tBinary_WriterByteEnd(binaryWriter,startPosition);\n",
        "}\n");

    /// <summary>
    /// A field at its default is left out; another is written as an index byte and its value. A
    /// uint with index 3 and value 7 gives the byte 3 and then the 7, with value 0 nothing. The
    /// index must fit into a byte: 260 would arrive as 4. An enum travels as a short, so its values
    /// must lie between -32768 and 32767.
    /// </summary>
    static string WriteField(string name, CCField field)
    {
        // The switch yields a guard and the tail of a call; Binary_Write is put in front below, so
        // Char(...) becomes Binary_WriteChar(...).
        string value = "this->" + field.Name, exists = value + " != NULL", isFilled = $"{exists} && {value}.Count>0";
        (string guard, string write) = field.Kind switch
        {
            e001_bool => (value + " != cp_false", $"Char(binaryWriter,{value});//值"),
            >= e003_byte and <= e011_ulong => (value + " != 0", $"{Width(field.Kind)}(binaryWriter,{value});//值"),
            e017_Enum => (value + " != 0", $"int16(binaryWriter,(short){value});//值"),
            e012_string => ($"string_IsNullOrEmpty({value})==cp_false", $"ByteObj(binaryWriter,{value}, {field.Kind});"),
            e018_arr => (exists, $"ByteArray(binaryWriter,{value}, {field.ElementKind});//数组"),
            e019_arrArr => (exists, $"ByteArrayArray(binaryWriter,{value}, {field.ElementKind});//数组"),
            e021_WeProto => (exists, $"ByteObj(binaryWriter, {value},{field.Kind});//WeProto对象"),
            e020_obj => (exists, Unsupported(name, field, 5, "Obj(binaryWriter,(uint)0);//未知obj..不支持的类型")),
            e026_list => (isFilled, Unsupported(name, field, 4, "List(binaryWriter,(uint)0);//list..不支持的类型")),
            e037_dic => (isFilled, Unsupported(name, field, 5, "Dic(binaryWriter,(uint)0);//dic..不支持的类型")),
            _ => (value + " != null", Unsupported(name, field, 7, null)),
        };
        return $"\tif ({guard}) {{\n\t\tBinary_WriteChar(binaryWriter,(byte){field.Index});//字段索引\n"
            + (write == null ? "" : $"\t\tBinary_Write{write}\n") + "\t}\n";
    }

    /// <summary>
    /// Clears first, because the writer leaves defaults out and a reused object would keep its old
    /// values. An index without a case is only logged and the next byte is taken for an index, so
    /// writer and reader must come from the same fields.
    /// </summary>
    static string DeSerializationDataByte(CCClass record, string name) => string.Concat(
        "\n\n//-------二进制---------反序列化-------------------\n",
        $"void {name}_DeSerializationByte({name} *this, BinaryReader* bytes,ulong endPosition, HashTable* uintObjDic) {{\n",
        $"\t//LogErrorFormat(\".反序列化...开始.___________________________.{name}.____{{0}}.___.{{1}}\",",
        "binaryReader.BaseStream.Position, endPosition);\n",
        $"\t{name}_ClearData(this);\n",
        "\twhile(bytes->offect < endPosition) {\n",
        "\t\tbyte index = Binary_ReadByte(bytes);\n",
        "\t\t//LogErrorFormat(\"____.{0}.__.{1}_\", index, binaryReader.BaseStream.Position );\n",
        "\t\tswitch (index) {\n",
        record.o_fields.Each(field => ReadField(name, field)),
        "\t\t\tdefault:\n",
        $"\t\t\t\tLogErrorFormat(\"反序列化错误.____.{name}.____.%d__.%zu\\n\", index, bytes->offect);\n",
        "\t\t\t\tbreak;\n\t\t}\n\t}\n}\n");

    static string ReadField(string name, CCField field)
    {
        // Reads one uint because WriteField passes (uint)0 for the same three kinds; change both
        // together.
        const string Placeholder = "Binary_ReadUInt32(bytes);//..不支持的类型";
        // The kind goes into the C text by its name, such as e012_string, so the run-time's
        // headers have to define these names.
        string read = field.Kind switch
        {
            e001_bool or >= e003_byte and <= e011_ulong => $"Binary_Read{Width(field.Kind)}(bytes);",
            e017_Enum => $"({field.o_typeName}) Binary_ReadInt16(bytes);",
            e012_string or e021_WeProto => $"Binary_ReadByteObj(bytes,{field.Kind},uintObjDic);",
            e018_arr => $"Binary_ReadByteArray(bytes, {field.ElementKind},uintObjDic);",
            e019_arrArr => $"Binary_ReadByteArrayArray(bytes,{field.ElementKind}, uintObjDic);",
            e020_obj => Unsupported(name, field, 6, Placeholder),
            e026_list => Unsupported(name, field, 4, Placeholder),
            e037_dic => Unsupported(name, field, 5, Placeholder),
            _ => Unsupported(name, field, 5, null, "\\n"),
        };
        return $"\t\t\tcase {field.Index}:\n" + (read == null ? "" : $"\t\t\t\tthis->{field.Name} = {read}\n") + "\t\t\t\tbreak;\n";
    }
}
