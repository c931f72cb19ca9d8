/*
 * Fills each kind of test message with predictable values, so that a serializer has every
 * container shape to work on. SetMsgTest is the entry point: for the singular, array, set and map
 * messages it sets one plain field, a list and a map, using the matching SetMsgTest method as the
 * factory. FillList and FillMap hold the shared call sequences and receive the accessors as
 * delegates. The count sets the number of entries at both levels, in the outer containers and
 * inside the nested array, set and map messages.
 */
using common.proto1;
using common.proto2;
using EnumTest = common.proto1.EnumTest;

namespace WireCheck;

/// <summary>Fills the test messages with fixed values. The detours are meant: they use every kind of accessor.</summary>
public static class SampleFill
{
    const EnumTest Three = EnumTest.EnumTest_2;

    /// <summary>
    /// The fields are assigned twice because Release comes between; the second pass gives the
    /// returned message its values.
    /// </summary>
    public static MsgTestSingular SetMsgTestSingular(MsgTestSingular message)
    {
        message.Clear();
        Assign();
        message.Release();
        Assign();
        return message;

        void Assign()
        {
            message.m_bool = true;
            message.m_int32 = 1111;
            message.m_int64 = 1111;
            message.m_sint32 = 1111;
            message.m_sint64 = 1111;
            message.m_uint32 = 1111;
            message.m_uint64 = 1111;
            message.m_float = 1111;
            message.m_double = 1111;
            message.m_enum = EnumTest.EnumTest_1;
            message.m_string = "1111";
            message.m_bytes = "1111";
        }
    }

    /// <summary>
    /// Entries are added, released and added again before any is overwritten. The second adding
    /// loop must stay ahead of the setters, because they address indexes 0 to count - 1. The first
    /// pass adds three texts per round and the second only one, so with count 3 that is nine texts,
    /// then three.
    /// </summary>
    public static MsgTestArray SetMsgTestArray(MsgTestArray message, int count)
    {
        message.Clear();
        for (int i = 0; i < count; i++) Add("22", "222", "2222");
        message.Release();
        for (int i = 0; i < count; i++) Add("2222");
        for (int i = 0; i < count; i++)
        {
            message.set_m_bool(i, true);
            message.set_m_int32(i, 2222);
            message.set_m_int64(i, 2222);
            message.set_m_sint32(i, 2222);
            message.set_m_sint64(i, 2222);
            message.set_m_uint32(i, 2222);
            message.set_m_uint64(i, 2222);
            message.set_m_float(i, 2222);
            message.set_m_double(i, 2222);
            message.set_m_enum(i, Three);
            message.set_m_string(i, "2222");
        }
        return message;

        void Add(params string[] texts)
        {
            message.add_m_bool(true);
            message.add_m_int32(2222);
            message.add_m_int64(2222);
            message.add_m_sint32(2222);
            message.add_m_sint64(2222);
            message.add_m_uint32(2222);
            message.add_m_uint64(2222);
            message.add_m_float(2222);
            message.add_m_double(2222);
            message.add_m_enum(Three);
            foreach (string text in texts) message.add_m_string(text);
        }
    }

    /// <summary>
    /// Values are multiples of 1111, so count 3 gives 0, 1111 and 2222. Remove must be given the
    /// same values as Add to undo it, which is why both run through Pass. The last Pass after
    /// Release supplies the final content.
    /// </summary>
    public static MsgTestSet SetMsgTestSet(MsgTestSet message, int count)
    {
        message.Clear();
        Pass(Add);
        Pass(Remove);
        Pass(Add);
        message.Release();
        Pass(Add);
        return message;

        void Pass(Action<int> step)
        {
            for (int i = 0; i < count; i++) step(i * 1111);
        }

        void Add(int value)
        {
            message.add_m_int32(value);
            message.add_m_int64(value);
            message.add_m_sint32(value);
            message.add_m_sint64(value);
            message.add_m_uint32((uint)value);
            message.add_m_uint64((uint)value);
            // The same text is passed three times, so repeated adds are exercised here and
            // repeated removes in Remove.
            for (int i = 0; i < 3; i++) message.add_m_string(value.ToString());
        }

        void Remove(int value)
        {
            message.remove_m_int32(value);
            message.remove_m_int64(value);
            message.remove_m_sint32(value);
            message.remove_m_sint64(value);
            message.remove_m_uint32((uint)value);
            message.remove_m_uint64((uint)value);
            for (int i = 0; i < 3; i++) message.remove_m_string(value.ToString());
        }
    }

    /// <summary>
    /// Finds the adders by reflection, so a new map field is covered without a change here, as long
    /// as its method starts with add_m_ and takes a key and a value. The message is not cleared
    /// first, so entries it already holds are not removed here.
    /// </summary>
    public static MsgTestMap SetMsgTestMap(MsgTestMap message, int count)
    {
        var adders = typeof(MsgTestMap).GetMethods().Where(method => method.Name.StartsWith("add_m_")).ToArray();
        for (int key = 0; key < count; key++)
        {
            foreach (var add in adders)
            {
                var parameters = add.GetParameters();
                add.Invoke(message, [As(parameters[0].ParameterType, key), As(parameters[1].ParameterType, key * 1111)]);
            }
        }
        return message;

        // Convert.ChangeType cannot turn an int into an enum, so enums get a constant, and so do
        // bools. Every round therefore passes the same key to a map keyed by bool. For other
        // types, key 2 becomes 2 or "2", and its value 2222 or "2222".
        static object As(Type type, int number) => type == typeof(bool) ? true : type.IsEnum ? Three : Convert.ChangeType(number, type);
    }

    /// <summary>
    /// Each kind goes through the same steps: plain field, cleared list, filled list, filled map.
    /// The local functions build a new message on every call, so no two entries are given the same
    /// instance. With count 3 that makes 13 messages of each kind: one for the field, six for the
    /// list and six for the map.
    /// </summary>
    public static MsgTest SetMsgTest(MsgTest message, int count)
    {
        MsgTestSingular Singular() => SetMsgTestSingular(new());
        message.m_testsingular = Singular();
        message.clear_m_testsingular_array();
        FillList(count, Singular, message.add_m_testsingular_array, message.set_m_testsingular_array);
        FillMap(count, Singular, message.add_m_testsingular_map, message.remove_m_testsingular_map, message.find_m_testsingular_map);

        MsgTestArray Array() => SetMsgTestArray(new(), count);
        message.m_testarray = Array();
        message.clear_m_testarray_array();
        FillList(count, Array, message.add_m_testarray_array, message.set_m_testarray_array);
        FillMap(count, Array, message.add_m_testarray_map, message.remove_m_testarray_map, message.find_m_testarray_map);

        MsgTestSet Set() => SetMsgTestSet(new(), count);
        message.m_testset = Set();
        message.clear_m_testset_array();
        FillList(count, Set, message.add_m_testset_array, message.set_m_testset_array);
        FillMap(count, Set, message.add_m_testset_map, message.remove_m_testset_map, message.find_m_testset_map);

        MsgTestMap Map() => SetMsgTestMap(new(), count);
        message.m_testmap = Map();
        message.clear_m_testmap_array();
        FillList(count, Map, message.add_m_testmap_array, message.set_m_testmap_array);
        FillMap(count, Map, message.add_m_testmap_map, message.remove_m_testmap_map, null);
        return message;
    }

    /// <summary>
    /// Every entry is added and then replaced by index, so the setters only meet indexes that
    /// exist.
    /// </summary>
    static void FillList<M>(int count, Func<M> filled, Action<M> add, Action<int, M> set)
    {
        for (int i = 0; i < count; i++) add(filled());
        for (int i = 0; i < count; i++) set(i, filled());
    }

    /// <summary>
    /// Adds, removes and adds the same keys again, so the map ends up filled after a removal. The
    /// lookups only exercise find, as their results are dropped; null for find skips them.
    /// </summary>
    static void FillMap<M>(int count, Func<M> filled, Action<int, M> add, Action<int> remove, Func<int, M> find)
    {
        for (int key = 0; key < count; key++) add(key, filled());
        for (int key = 0; key < count; key++) remove(key);
        for (int key = 0; key < count; key++) add(key, filled());
        for (int key = 0; key < count; key++) find?.Invoke(key);
    }
}
