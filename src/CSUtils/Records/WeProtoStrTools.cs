/*
 * Turns records into text and back. WriteStr writes a head with the type and the serialize id,
 * then each field as part, index, equals and value; with isAddExplain it adds names and notes,
 * which ReadStr strips again through WithoutNotes. ReadStr takes the text already cut at part and
 * fills the record field by field through ReadStrObj. Other records are written as reference
 * numbers, so reading needs the records dictionary to resolve them. The separators are shared by
 * both directions, and a change to one must suit both. WeToString only describes a record for the
 * log.
 */
using System.Collections;
using System.Globalization;
using System.Text;

namespace CSUtils;

/// <summary>The fields of one record in the text form.</summary>
public static partial class WeProtoStrTools
{
    const string tag = "WeProtoStrTools";
    internal const char part = CString.cSplit01;
    const char equals = CString.cSplit06, note = CString.cSplit21, noteText = CString.cSplit12,
        comment = CString.cSplit11, itemEnd = CString.cSplit08, rowEnd = CString.cSplit05;

    /// <summary>Files written by hand may use commas, + and @ in arrays. Read once.</summary>
    public static readonly bool weProto_isSupportOblStrSplit = CSConfig.GetBool("WeProto_isSupportOblStrSplit", true);
    /// <summary>
    /// Static fields are set in the order they are written, so the two arrays must stay below the
    /// flag they test. The marks that the writer uses are split on whatever the flag says.
    /// </summary>
    static readonly char[] itemEnds = weProto_isSupportOblStrSplit ? [itemEnd, ',', '，'] : [itemEnd];
    static readonly char[] rowEnds = weProto_isSupportOblStrSplit ? [rowEnd, '+', '@'] : [rowEnd];

    public static void WriteStr(StringBuilder text, WeProto weObj, bool isAddExplain)
    {
        // A negative m__typeId.a means that the head names the type by its tag instead of its id.
        text.Append(weObj.m__typeId.a >= 0 ? weObj.m__typeId.strId : weObj.m__typeTag).Append(part).Append(weObj.m__serializeId);
        if (isAddExplain) text.Append($"  {note}__{weObj.m__typeTag}____.{weObj.GetType().FullName}\r\n");
        foreach (AField field in weObj.GetAFieldArr())
        {
            // The index is written even when no value follows. In the short form such a field has
            // no second piece when split at equals, so ReadStr passes it over and it stays as
            // Clear left it.
            text.Append(isAddExplain ? $"   {part}{field.o_index}{note}{field.fieldName} {equals} " : $"{part}{field.o_index}{equals}");
            object value = field.member.GetValue(weObj);
            // Its records are not in this file, and their numbers may be those of others.
            if (field.eFieldType is EBaseType.e020_obj or EBaseType.e037_dic) WriteStrObj(text, value, field.eFieldType, "");
            else WriteGuarded(text, value, field.eFieldType, WriteStrObj);
            if (!isAddExplain) continue;
            // A line break becomes two backslashes, which keeps the note on the field's own line.
            string explanation = field.chineseExplain == "" ? "" : noteText + field.chineseExplain.Replace("\n", @"\\");
            text.Append($"\t{note}----------------{field.chineseName}{explanation}\r\n");
        }
    }

    /// <summary>A value that can't be written is logged and left out, and the rest goes on.</summary>
    static void WriteGuarded(StringBuilder text, object value, EBaseType code, Action<StringBuilder, object> write)
    {
        // The length before the write is the point to go back to, so a value that fails halfway
        // leaves no fragment behind for the reader.
        int start = text.Length;
        try { write(text, value); }
        catch (Exception e)
        {
            text.Length = start;
            CLog.Ex(tag, $"错误...{code}...{value}", e);
        }
    }

    /// <summary>One value, an array or an array of arrays.</summary>
    public static void WriteStrObj(StringBuilder text, object value)
    {
        // The order of cases matters: byte[] and byte[][] are ILists too, so they must be caught
        // before the general list case. Null writes nothing, but inside a list its separator still
        // follows, so later items keep their places.
        switch (value)
        {
            case null: break;
            case bool flag: text.Append(flag ? '1' : '0'); break;
            case string s: text.Append(s); break;
            // Seven digits at most, with a point whatever the culture: 16777216f is written as
            // 1.677722E+07 and reads back as 16777220.
            case float f: text.Append(f.ToString("G7", CultureInfo.InvariantCulture)); break;
            case double d: text.Append(d.ToString(CultureInfo.InvariantCulture)); break;
            case Enum e: text.Append(e.ToString("D")); break;
            case WeProto record: text.Append(record.ReferenceId); break;
            case byte[] or IDictionary: break;
            // Sent through the codes overload, which writes the bytes one by one; the general list
            // case would hand each row to the empty byte[] case and lose it.
            case byte[][] rows: WriteStrObjArrArr(text, rows, EBaseType.e003_byte, ""); break;
            case IList items:
                // Rows end with rowEnd, plain items with itemEnd. The int rows {1, 2} and {3}
                // become 1, itemEnd, 2, itemEnd, rowEnd, 3, itemEnd, rowEnd.
                bool hasRows = CBaseType.ItemType(items.GetType()).IsArray;
                foreach (object item in items)
                {
                    int start = text.Length;
                    WriteStrObj(text, item);
                    if (hasRows) EndRow(text, start, item);
                    else text.Append(itemEnd);
                }
                break;
            default:
                if (value.GetType().IsPrimitive) text.Append(CultureInfo.InvariantCulture, $"{value}");
                else CBaseType.CodecOf(value.GetType()).WriteStrObj(text, value);
                break;
        }
    }

    /// <summary>A plus sign parts the rows of hand-written arrays, so no exponent in them may have one.</summary>
    static void EndRow(StringBuilder text, int start, object row)
    {
        // Only the row just written is searched, from start on. E+07 becomes E07, which parses to
        // the same number; in string rows E+ is text and stays.
        if (row is not string[]) text.Replace("E+", "E", start, text.Length - start);
        text.Append(rowEnd);
    }

    /// <summary>
    /// Everything from the first comment or note mark on is dropped. This also strips the field
    /// name that the explained form puts behind the index.
    /// </summary>
    internal static string WithoutNotes(string text) => text.Split(comment)[0].Split(note)[0].Trim();

    /// <summary>
    /// When one record is cut at part, its type and id are items 0 and 1, so its fields start at 2.
    /// Old values are cleared first, as fields missing from the text are not touched afterwards.
    /// </summary>
    public static void ReadStr(WeProto weObj, string[] parts, int startIndex, Dictionary<int, WeProto> records)
    {
        weObj.Clear();
        foreach (string line in parts.Skip(startIndex))
        {
            // Both the plain = and the equals mark are accepted. A line lacking an index or a
            // value is skipped, but an index that is no number throws.
            if (line.Split(['=', equals], StringSplitOptions.RemoveEmptyEntries) is not [string index, string value, ..]) continue;
            ReadStr(weObj, int.Parse(WithoutNotes(index), CultureInfo.InvariantCulture), WithoutNotes(value), records);
        }
    }

    /// <summary>One field; an index that the record doesn't have is passed over.</summary>
    public static void ReadStr(WeProto weObj, int fieldIndex, string text, Dictionary<int, WeProto> records)
    {
        if (!weObj.GetWeFieldDic().TryGetValue(fieldIndex, out WeField field)) return;
        // Kinds without a text form are logged and the field is left alone.
        if (field.aField.eFieldType is EBaseType.e030_bytes or >= EBaseType.e040_T) CLog.E(tag, field.aField.UnsupportedText);
        else field.value = ReadStrObj(text.Trim(), field.aField.fieldType, records);
    }

    /// <summary>One value, an array or an array of arrays.</summary>
    public static object ReadStrObj(string text, Type type, Dictionary<int, WeProto> records)
    {
        // Lists come back as object[], and int[][] as object[] holding object[]; no conversion to
        // the declared type happens here. Numbers that are malformed or out of range throw.
        switch (CBaseType.GetEType(type))
        {
            case EBaseType.e001_bool: return text == "1";
            case EBaseType.e012_string: return text;
            case EBaseType.e017_Enum: return Enum.ToObject(type, int.Parse(text, CultureInfo.InvariantCulture));
            case EBaseType.e020_obj or EBaseType.e021_WeProto or EBaseType.e037_dic:
                // The text is a reference number. An empty text, a number not in records or a null
                // records all give null.
                return text == "" ? null : records?.GetValueOrDefault(int.Parse(text, CultureInfo.InvariantCulture));
            case EBaseType.e022_weCustomType: return CBaseType.CodecOf(type).ReadStrObj(text);
            // Must precede the general list case, as it mirrors the writer's own path for byte
            // rows.
            case EBaseType.e019_arrArr when type == CBaseType.e003_byteArrArr: return ReadStrArrArr(text, EBaseType.e003_byte, records, "");
            case EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list when CBaseType.ItemType(type) is { } element:
                return Array.ConvertAll(Items(text, element.IsArray), item => ReadStrObj(item, element, records));
            case >= EBaseType.e002_sbyte and <= EBaseType.e011_ulong: return Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
            default:
                CLog.E(tag, "错误.....;//未知..不支持的类型...." + type.FullName);
                return null;
        }
    }

    /// <summary>One line for the log.</summary>
    public static class WeToString
    {
        public static void ToString(WeProto weProto, StringBuilder text) => Describe(weProto, text, []);

        /// <param name="open">The records being described further out; a record may hold its own holder.</param>
        static void Describe(WeProto record, StringBuilder text, HashSet<WeProto> open)
        {
            // The set holds only the records on the current path, because each is removed when
            // done. A record met twice side by side is described twice; one met inside itself
            // gives "..." and ends the recursion.
            if (record == null || !open.Add(record))
            {
                text.Append(record == null ? "null" : "...");
                return;
            }
            text.Append($"[[({record.m__typeId}){record.m__typeTag}=>");
            foreach (AField field in record.GetAFieldArr())
            {
                object value = field.member.GetValue(record);
                text.Append(field.fieldName).Append('=');
                switch (field.eFieldType)
                {
                    case EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list: text.Append("未编写"); break;
                    // A value that is not a WeProto turns into null in the cast and is shown as
                    // "null".
                    case EBaseType.e020_obj or EBaseType.e021_WeProto or EBaseType.e037_dic: Describe(value as WeProto, text, open); break;
                    case EBaseType.e022_weCustomType: WriteStrObj(text, value); break;
                    default:
                        text.Append(CultureInfo.InvariantCulture,
                            $"{(value is byte[] bytes ? CBytes.ToStr(bytes, 100) : value)}");
                        break;
                }
                text.Append(", ");
            }
            text.Append($"...byLen={record.__byLen}]]");
            open.Remove(record);
        }
    }
}
