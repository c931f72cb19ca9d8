/*
 * Turns a record or an array of records, with all they hold, into text and back.
 * SerializableString collects the records, writes the head and leaves each record to
 * WeProtoStrTools. DeSerializationString splits the text, creates the records of known types, then
 * fills them and last calls DeSerializationData, because a field may refer to a record further
 * down. The generic methods narrow its result to one type.
 */
using System.Globalization;
using System.Text;

namespace CSUtils;

// The text form: a head, then each record as "type▅number▅index〓value▅...", every one closed by ▌. Blanks don't count.
public abstract partial class WeProto
{
    const char part = WeProtoStrTools.part, recordEnd = CString.cSplit04;

    /// <param name="isAddExplain">With the names of types and fields, for readers.</param>
    public static string SerializableString(object obj, bool isAddExplain = false, Type[] ignoreTypeArr = null, bool isResetId = false)
    {
        try
        {
            // A null obj gives an empty list, so the text is a head alone, which reads back as
            // null.
            List<WeProto> records = RecursionGenAllWeObj(obj, ignoreTypeArr, out bool isArray, isResetId);
            // The numbers of e018_arr and e021_WeProto. An array with records 1 and 2 gets the
            // head "18▅2▅1▅2", once the blanks are gone.
            var text = new StringBuilder(isArray ? "18" : "21");
            if (isArray)
            {
                text.Append($" {part}{records.Count} ");
                foreach (WeProto record in records) text.Append($" {part}{record.m__serializeId} ");
            }
            text.Append("\r\n").Append(recordEnd);
            foreach (WeProto record in records)
            {
                WeProtoStrTools.WriteStr(text, record, isAddExplain);
                text.Append("\r\n").Append(recordEnd);
            }
            return text.ToString();
        }
        catch (Exception e)
        {
            CLog.Ex(tag, "超级错误", e);
            // Holds no record end, so DeSerializationString returns null for it before it parses
            // the head.
            return "null";
        }
    }

    public static object DeSerializationString(string weProtoStr, out bool isArray)
    {
        isArray = false;
        string[] pieces = (weProtoStr ?? "")
            .Replace("\r", "")
            .Replace("\n", "")
            .Replace(" ", "")
            .Split(recordEnd, StringSplitOptions.RemoveEmptyEntries);
        if (pieces.Length < 2) return null;

        string[] head = pieces[0].Split(part);
        isArray = int.Parse(_ClearBomHead(head[0]), CultureInfo.InvariantCulture) == (int)EBaseType.e018_arr;
        Dictionary<int, WeProto> records = [];
        List<(WeProto Record, string[] Parts)> found = [];
        foreach (string piece in pieces.Skip(1))
        {
            string[] parts = piece.Split(part);
            if (parts.Length < 2) continue;
            // The type may stand as a tag or as an id. The tag is tried first, as its lookup logs
            // nothing on a miss; a record of unknown type is left out.
            if ((GetWeProtoObj(parts[0], true) ?? GetWeProtoObj(CInt4.Get(parts[0]), true)) is not { } record) continue;
            record.m__serializeId = int.Parse(WeProtoStrTools.WithoutNotes(parts[1]), CultureInfo.InvariantCulture);
            records[record.m__serializeId] = record;
            found.Add((record, parts));
        }
        // The fields start at 2, after type and number.
        foreach (var (record, parts) in found) WeProtoStrTools.ReadStr(record, parts, 2, records);
        // Not caught here: an exception from a record's rebuilding reaches the caller.
        foreach (var (record, _) in found) record.DeSerializationData();
        if (!isArray) return found.Count == 0 ? null : found[0].Record;
        // The head holds the kind, the count and then the numbers, hence the 2. A number without a
        // record gives a null element.
        return head.Skip(2)
            .Take(int.Parse(head[1], CultureInfo.InvariantCulture))
            .Select(id => records.GetValueOrDefault(int.Parse(id, CultureInfo.InvariantCulture)))
            .ToArray();
    }

    /// <summary>The record of this type that the text holds; of an array the first one.</summary>
    public static T DeSerializationString<T>(string weProtoStr) where T : WeProto
    {
        object root = DeSerializationString(weProtoStr, out bool isArray);
        if (!isArray) return root as T;
        // isArray is set only after the early return of null, so root is an array here, though its
        // elements may be null.
        T first = ((WeProto[])root).FirstOrDefault(record => record?.GetType() == typeof(T)) as T;
        if (first == null) CLog.E(tag, "是数组无法完成反序列化..............");
        return first;
    }

    public static T[] DeSerializationStrings<T>(string weProtoStr) where T : WeProto
    {
        object root = DeSerializationString(weProtoStr, out bool isArray);
        if (isArray) return CArray.ListToNewArr<T>(root);
        if (root != null) CLog.E(tag, "不是数组无法完成反序列化..............");
        return null;
    }

    /// <summary>Fills the record from lines written by hand: "30=a,b".</summary>
    public void LoadTxtData(string[] dataLineArr)
    {
        // From 0, as these lines have no type and number before the fields.
        if (dataLineArr != null) WeProtoStrTools.ReadStr(this, dataLineArr, 0, null);
    }

    public static string _ClearBomHead(string text)
    {
        int first = text.AsSpan().IndexOfAnyInRange('\0', '~');
        return first < 0 ? text : text[first..];
    }

    public override string ToString()
    {
        var text = new StringBuilder();
        WeProtoStrTools.WeToString.ToString(this, text);
        return text.ToString();
    }
}
