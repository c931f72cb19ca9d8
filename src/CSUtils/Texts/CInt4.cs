/*
 * Keeps one shared object for each id of four numbers, so that comparing references compares
 * values. The Get overloads for arrays, texts and packed numbers all end in the one that takes
 * four ints, which looks the id up by its text and builds it only when it is missing. A second
 * dictionary remembers texts and display names that led to an id, and both dictionaries are
 * guarded by the lock on the first. CInt4NameUtils builds on these ids to hand out unique tags,
 * and its collections are shared without a lock.
 */
using System.Globalization;
using System.Text.RegularExpressions;

namespace CSUtils;

/// <summary>How many bytes an id takes in the binary form.</summary>
public enum EInt4Type { e00_null = 0, e01_null = 1, e04_byte4 = 4, e10_short4 = 10, e12_int4 = 12 }

/// <summary>An id of four numbers. There is one object for each, so ids can be held and compared by reference.</summary>
public sealed class CInt4
{
    public const int cByteMax1 = 256, cByteMax2 = 65536, cByteMax3 = 16777216, cUshortMax = 32768;
    public const long cIntMax1 = 65536, cIntMax2 = 4294967296, cIntMax3 = 281474976710656;

    /// <summary>
    /// Must stand above zero, minValue and maxValue: static fields are set in the order of the
    /// text, and those three already call Get, which needs this dictionary.
    /// </summary>
    static readonly Dictionary<string, CInt4> strId_int4ObjDic = [];
    static readonly Dictionary<string, CInt4> name_int4ObjDic = [];

    /// <summary>Stands for no id.</summary>
    public static readonly CInt4 zero = Get(0, 0, 0, 0);
    public static readonly CInt4 minValue = Get(-32768, 0, 0, 0);
    /// <summary>
    /// Each part is one above what e10_short4 can hold, so this id is of type e12_int4 and its
    /// packed id is -1.
    /// </summary>
    public static readonly CInt4 maxValue = Get(32768, 65536, 65536, 65536);

    /// <summary>Supplies display names.</summary>
    public static Func<CInt4, string> onGetNameEvent;

    /// <summary>
    /// Stays null until onGetNameEvent has supplied a name; up to then o_name shows strId.
    /// </summary>
    string name;

    CInt4(int a, int b, int c, int d, string strId)
    {
        array = [a, b, c, d];
        this.strId = strId;
        orderId = string.Create(CultureInfo.InvariantCulture, $"{a:000}_{b:000}_{c:000}_{d:000}");
        // Has to come after array is filled, because the type and the packed number are worked out
        // from the parts.
        o_lenType = CalcInt4Type.GetType(this, out long packed);
        id = packed;
    }

    /// <summary>
    /// The elements must stay as they were built: strId, orderId and id are computed once and would
    /// no longer match.
    /// </summary>
    public int[] array { get; }
    public int a => array[0];
    public int b => array[1];
    public int c => array[2];
    public int d => array[3];
    /// <summary>3_08_011_005</summary>
    public string strId { get; }
    /// <summary>Sorts as the numbers do: 003_008_011_005.</summary>
    public string orderId { get; }
    public EInt4Type o_lenType { get; }
    /// <summary>The four parts in one number, -1 when they don't fit.</summary>
    public long id { get; }

    public string o_name
    {
        get
        {
            if (name != null || onGetNameEvent == null) return name ?? strId;
            name = onGetNameEvent(this);
            // Lets Get(string) find the id by its display name. The supplier must not return null,
            // which can't be a key, and of two ids with one name the later one is found.
            lock (strId_int4ObjDic) name_int4ObjDic[name] = this;
            return name;
        }
    }

    /// <summary>
    /// The widths are minimums, so a larger part is written in full and two different ids never
    /// share a text.
    /// </summary>
    public static string GetStrId(int aa, int bb, int cc, int dd) =>
        string.Create(CultureInfo.InvariantCulture, $"{aa}_{bb:00}_{cc:000}_{dd:000}");

    public static CInt4 Get(int aa, int bb, int cc, int dd)
    {
        string strId = GetStrId(aa, bb, cc, dd);
        // Lookup and creation share one lock; otherwise two threads could each make an object for
        // the same id, and comparing references would fail.
        lock (strId_int4ObjDic)
        {
            if (!strId_int4ObjDic.TryGetValue(strId, out CInt4 known)) strId_int4ObjDic[strId] = known = new CInt4(aa, bb, cc, dd, strId);
            return known;
        }
    }

    /// <summary>
    /// Null or an array of another length gives null here, not zero as with texts.
    /// </summary>
    public static CInt4 Get(int[] int4Arr) => int4Arr is [int a, int b, int c, int d] ? Get(a, b, c, d) : null;

    /// <summary>Reads "3_8_11_5" with underscores or commas; what is no id gives <see cref="zero"/>.</summary>
    public static CInt4 Get(string name)
    {
        if (name == null) return zero;
        lock (strId_int4ObjDic)
            if (name_int4ObjDic.TryGetValue(name, out CInt4 known)) return known;

        string[] parts = name.Split(['_', ',', '，'], StringSplitOptions.RemoveEmptyEntries);
        // Parts after the fourth are ignored, so a file name may follow the id. A text refused
        // here is not remembered, so it can still become a display name later.
        if (parts.Length < 4 || parts.Take(4).Any(part => part.Any(c => c != '-' && !char.IsAsciiDigit(c)))) return zero;
        int Part(int index) => int.Parse(parts[index], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture);
        CInt4 id = Get(Part(0), Part(1), Part(2), Part(3));
        lock (strId_int4ObjDic) name_int4ObjDic[name] = id;
        return id;
    }

    /// <summary>The id whose <see cref="id"/> this is, read as four bytes when it fits into them.</summary>
    public static CInt4 Get(long id) => id is >= 0 and < cIntMax2
        ? Get((int)(id >> 24), (int)(id >> 16 & 255), (int)(id >> 8 & 255), (int)(id & 255))
        : Get((int)(id >> 48), (int)(id >> 32 & 65535), (int)(id >> 16 & 65535), (int)(id & 65535));

    public override string ToString() => strId;
    public string ToString(string _s) => string.Join(_s, array);
    public override bool Equals(object obj) => ReferenceEquals(this, obj);
    /// <summary>
    /// Agrees with comparing by reference, since each object has its own fixed strId. String hashes
    /// change from run to run, so don't store it.
    /// </summary>
    public override int GetHashCode() => strId.GetHashCode();
    public static bool operator ==(CInt4 left, CInt4 right) => ReferenceEquals(left, right);
    public static bool operator !=(CInt4 left, CInt4 right) => !ReferenceEquals(left, right);

    public static class CalcInt4Type
    {
        public static EInt4Type GetType(CInt4 int4, out long id)
        {
            // The narrowest form that holds the parts wins: 3_8_11_5 is e04_byte4, 300_8_11_5 is
            // e10_short4 and 40000_8_11_5 is e12_int4. Only the first part may be negative in the
            // short form.
            EInt4Type type = int4 is null or { a: 0, b: 0, c: 0, d: 0 } ? EInt4Type.e00_null
                : int4.array.All(part => part is >= 0 and <= 255) ? EInt4Type.e04_byte4
                : int4.a is >= -32768 and <= 32767 && int4.array.Skip(1).All(part => part is >= 0 and <= 65535) ? EInt4Type.e10_short4
                : EInt4Type.e12_int4;
            id = CalcId(int4, type);
            return type;
        }

        /// <summary>
        /// For 3_8_11_5 the byte form gives 3 * 16777216 + 8 * 65536 + 11 * 256 + 5 = 50858757. The
        /// zero id falls to the last case and gets -1 as well.
        /// </summary>
        public static long CalcId(CInt4 int4, EInt4Type type) => type switch
        {
            EInt4Type.e04_byte4 => int4.a * (long)cByteMax3 + int4.b * cByteMax2 + int4.c * cByteMax1 + int4.d,
            EInt4Type.e10_short4 => int4.a * cIntMax3 + int4.b * cIntMax2 + int4.c * cIntMax1 + int4.d,
            _ => -1,
        };
    }
}

public static class CInt4_Extend
{
    public static bool isNull(this CInt4 id) => id == null || id == CInt4.zero;
    public static bool isNoNull(this CInt4 id) => !id.isNull();
}

/// <summary>Makes identifiers out of file names that begin with an id.</summary>
public static class CInt4NameUtils
{
    public static readonly Dictionary<CInt4, string> o_onlyPathNameDic = [];
    public static readonly List<string> o_nameList = [];

    /// <summary>"3_8_11_5_My Song-2.txt" gives MySong_2; a tag that is taken gets a number behind it.</summary>
    public static string GetNameTag(CInt4 onlyPath, string fullname)
    {
        // The first file name seen for an id decides its tag; later names are ignored until
        // S_ClearNameTag.
        if (o_onlyPathNameDic.TryGetValue(onlyPath, out string known)) return known;
        string name = string.Join('_', Path.GetFileNameWithoutExtension(fullname).Replace(" ", "").Split('_').Skip(4));
        name = Regex.Replace(name, @"[\p{P}*]", "_");
        string free = name;
        // The number starts at 0, so a second MySong_2 becomes MySong_20 and a third MySong_21.
        for (int i = 0; o_nameList.Contains(free); i++) free = name + i;
        o_nameList.Add(free);
        return o_onlyPathNameDic[onlyPath] = free;
    }

    /// <summary>
    /// Both go together: tags still held in the dictionary but gone from the list could be given
    /// out twice.
    /// </summary>
    public static void S_ClearNameTag()
    {
        o_onlyPathNameDic.Clear();
        o_nameList.Clear();
    }
}
