/*
 * Writes a record or an array of records, with all they hold, into one byte array and reads it
 * back. SerializableByte takes the list from RecursionGenAllWeObj and writes it in that order, a
 * single root first. DeSerializationByte goes through the bytes twice, creating the records and
 * then filling them, and at the end calls DeSerializationData on each. The generic methods narrow
 * its result to one type. Types must be registered before reading.
 */
using BinaryReader = CSUtils.Records.BinaryReader;
using BinaryWriter = CSUtils.Records.BinaryWriter;

namespace CSUtils;

// The binary form: a head byte, for arrays the numbers of all records, then each record as type, number, length and fields.
public abstract partial class WeProto
{
    /// <summary>The file last written with this record as its root, or read with it as the first.</summary>
    public byte[] __currBytes { get; private set; }
    public int __byLen => __currBytes?.Length ?? -1;
    /// <summary>Where its fields began and ended in the file that it was read from.</summary>
    public int startPos { get; private set; }
    /// <summary>
    /// The first position after the fields: a start of 20 and a length of 12 give 32.
    /// </summary>
    public int endPos { get; private set; }

    /// <param name="isTry">Null instead of an exception.</param>
    public static byte[] SerializableByte(object obj, Type[] ignoreTypeArr = null, bool isTry = false, bool isResetId = false)
    {
        if (obj == null)
        {
            CLog.E(tag, "超级出错误.....array==null_____无法序列化");
            return null;
        }
        try
        {
            // This changes the records too: SerializeData runs on each, and numbers are given
            // where they are below zero, or to all when two are alike. It must come before the
            // head, which needs the final numbers.
            List<WeProto> records = RecursionGenAllWeObj(obj, ignoreTypeArr, out bool isArray, isResetId);
            var writer = new BinaryWriter();
            writer.Write((byte)(isArray ? EBaseType.e018_arr : EBaseType.e021_WeProto));
            if (isArray)
            {
                writer.Write((uint)records.Count);
                foreach (WeProto record in records) writer.Write(record.m__serializeId);
            }
            foreach (var (place, record) in records.Index()) writer.WriteWeProto(record, out _, $"[{place}]");
            byte[] bytes = writer.ToBytes();
            if (obj is WeProto root) root.__currBytes = bytes;
            return bytes;
        }
        catch (Exception e) when (isTry)
        {
            CLog.Ex(tag, e);
            return null;
        }
    }

    public static object DeSerializationByte(byte[] bytes, out bool isArray)
    {
        isArray = false;
        if (bytes == null) return null;
        var reader = new BinaryReader(bytes);
        isArray = reader.ReadByte() == (byte)EBaseType.e018_arr;
        int[] ids = isArray ? new int[reader.ReadCount(4)] : [];
        for (int i = 0; i < ids.Length; i++) ids[i] = reader.ReadInt32();

        // First all records, since they may refer to later ones, then their fields.
        Dictionary<int, WeProto> records = [];
        List<WeProto> found = [];
        while (reader.offect < bytes.Length)
        {
            CInt4 type = reader.ReadCInt4();
            int id = reader.ReadInt32(), length = reader.ReadCount(1), start = reader.offect;
            reader.offect += length;
            // The reader already stands behind the record, so one of an unregistered type is
            // passed over and the next can still be read.
            if (GetWeProtoObj(type, true) is not { } record) continue;
            record.m__serializeId = id;
            records[id] = record;
            (record.startPos, record.endPos) = (start, reader.offect);
            found.Add(record);
        }
        foreach (var (place, record) in found.Index())
        {
            reader.offect = record.startPos;
            reader.ReadWeProto(record, records, out _, record.endPos, $"[{place}]");
        }
        for (int i = 0; i < found.Count; i++)
        {
            // Caught one by one: a record whose rebuilding fails is logged and stays in the
            // result, and the others are still rebuilt.
            try { found[i].DeSerializationData(); }
            catch (Exception e) { CLog.Ex(tag, $"错误.{i}_{found.Count}", e); }
        }
        // A number whose record was passed over gives a null element.
        if (isArray) return Array.ConvertAll(ids, id => records.GetValueOrDefault(id));
        if (found.Count == 0) return null;
        // Keeps the caller's array itself, not a copy.
        found[0].__currBytes = bytes;
        return found[0];
    }

    /// <summary>
    /// From an array it takes the first record of exactly this type; a single root may also be of a
    /// derived type. Without a match the array stays in root, so that the log names what was found.
    /// </summary>
    public static T DeSerializationByte<T>(byte[] bytes) where T : WeProto
    {
        object root = DeSerializationByte(bytes, out _);
        if (root is WeProto[] array) root = Array.Find(array, record => record?.GetType() == typeof(T)) ?? root;
        if (root is T found) return found;
        if (root == null) CLog.Ee(tag, "DeSerializationByte...数据解析失败....." + typeof(T).FullName);
        else CLog.Ee(tag, $"DeSerializationByte..数据类型转换失败....0..{root.GetType().FullName}......{typeof(T).FullName}");
        return null;
    }

    /// <summary>
    /// A single record isn't wrapped into an array: it is logged and gives null. Null bytes give
    /// null without a log.
    /// </summary>
    public static T[] DeSerializationBytes<T>(byte[] bytes) where T : WeProto
    {
        object root = DeSerializationByte(bytes, out bool isArray);
        if (isArray) return CArray.ListToNewArr<T>(root);
        if (root != null) CLog.E(tag, "不是数组无法完成反序列化..............");
        return null;
    }

    /// <summary>Fills the record from bare fields, without any head.</summary>
    public void LoadBytesData(byte[] bytes) => new BinaryReader(bytes).ReadWeProto(this, [], out _, bytes.Length);
}
