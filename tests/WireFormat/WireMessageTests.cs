/*
 * Checks whole messages: their exact bytes, field presence, list, set and map accessors, parsing,
 * and the console program's output files. Is compares a message with literal hex through the codec
 * tests' Writes, while Parse and Written go through the stream methods that report failure as
 * false. Most tests change a message and then use Is to show which fields remain, since an absent
 * field adds no bytes. The last test runs the program in a temporary folder and parses what it
 * leaves there.
 */
using System.Diagnostics;
using common.miniproto;
using common.proto1;
using common.proto2;
using WireCheck;
using Xunit;
using static Tests.WireFormat.WireCodecTests;

namespace Tests.WireFormat;

public class WireMessageTests
{
    static void Is(string hex, ProtoBase message) => Writes(hex, message.ByteSize(), stream => message.Code(stream, 0));
    static bool Parse(ProtoBase message, MemoryStream stream) => message.ParseFromStream(stream, (ulong)stream.Length);

    static byte[] Written(ProtoBase message)
    {
        MemoryStream stream = new();
        Assert.True(message.SerializeToStream(stream, message.ByteSize()));
        return stream.ToArray();
    }

    [Fact]
    public void Filled_messages_are_their_known_bytes()
    {
        // The numeric fields hold 1111, which is 8 * 128 + 87 and so D7 08 as a varint; the
        // fixed-width fields hold it as 57 04 with zero padding.
        Is("0801 10D708 1D57040000 2557040000 28D708 315704000000000000 395704000000000000 4500E08A44 4900000000005C9140 5001"
            + "5A0431313131 620431313131", SampleFill.SetMsgTestSingular(new()));
        Is("0A0101 1202AE11 1A04AE080000 2204AE080000 2A02AE11 3208AE08000000000000 3A08AE08000000000000 420400E00A45"
            + "4A0800000000005CA140 520103 5A050432323232", SampleFill.SetMsgTestArray(new(), 1));
        Is("0A0100 120400000000 1A0400000000 220100 2A080000000000000000 32080000000000000000 3A020130",
            SampleFill.SetMsgTestSet(new(), 1));
        // The duplicate 5 is dropped and the members come out in ascending order, not in the order
        // given: -1 takes five bytes, then 5 takes one.
        Is("0A06FFFFFFFF0F05", new MsgTestSet { m_int32 = [5, -1, 5] });
        // Fields are written by ascending number, whatever the initializer's order. From field 16
        // on a tag needs two bytes: 92 03 is 402 = 50 * 8 + 2, so field 50. The m_sint32int32 key
        // is four fixed bytes under tag 0D, not a zigzag varint, and the zero key of m_int32float
        // is written too.
        Is("4A08070DFFFFFFFF1001 920308070800150000803F EA0407060A0161120162", new MsgTestMap
        {
            m_stringstring = new() { ["a"] = "b" },
            m_sint32int32 = new() { [-1] = 1 },
            m_int32float = new() { [0] = 1 },
        });
        // An empty message still counts as present: it is a lone 00 inside the list, and 22 00 as
        // a field of its own.
        Is("120402080100 1A0706080512020801 2200", new MsgTest
        {
            m_testsingular_array = [new() { m_bool = true }, new()],
            m_testsingular_map = new() { [5] = new() { m_bool = true } },
            m_testarray = new(),
        });
    }

    [Fact]
    public void Each_shape_goes_through_absent_present_cleared_and_assigned_null()
    {
        MsgTestArray list = new();
        MsgTestSet set = new();
        MsgTestMap map = new();
        (ProtoBase, Action, Action, Func<bool>, Func<int>, Func<object>, string, string)[] shapes =
        [
            (list, () => list.add_m_bool(true), () => list.m_bool = null, list.has_m_bool, list.m_bool_size, list.m_bool_enumerator,
                "m_bool_", "0A 01 01"),
            (set, () => set.add_m_int32(5), () => set.m_int32 = null, set.has_m_int32, set.m_int32_size, set.m_int32_enumerator,
                "m_int32_", "0A 01 05"),
            (map, () => map.add_m_int32bool(1, true), () => map.m_int32bool = null, map.has_m_int32bool, map.m_int32bool_size,
                map.m_int32bool_enumerator, "m_int32bool_", "0A 05 04 08 01 10 01"),
        ];
        // The delegates are bound to the same message instance, so each add also proves that the
        // field can be filled again after Clear or Release.
        foreach (var (message, add, assignNull, has, size, elements, member, hex) in shapes)
        {
            foreach (Action withdraw in new[] { message.Clear, message.Release, assignNull })
            {
                add();
                Assert.Equal((true, 1), (has(), size()));
                Is(hex, message);
                withdraw();
                // Clear and Release withdraw the field, but assigning null leaves it marked
                // present with size 0. In all three cases the enumerator throws and nothing is
                // written.
                Assert.Equal((withdraw == assignNull, 0), (has(), size()));
                Assert.Equal("has not " + member, Assert.Throws<NullReferenceException>(elements).Message);
                Is("", message);
            }
        }

        MsgTestSingular single = new() { m_int32 = 5, m_string = "ab", m_bytes = null };
        Is("10 05 5A 02 61 62", single);
        single.Clear();
        // Clear drops the presence mark but leaves the number 5 readable, so has_m_int32 must be
        // asked before the value is relied on. The string becomes empty here, and null only after
        // Release.
        Assert.Equal((false, 5, "", null), (single.has_m_int32(), single.m_int32, single.m_string, single.m_bytes));
        single.Release();
        Assert.Null(single.m_string);
    }

    [Fact]
    public void Indexes_never_grow_a_list_and_removing_the_last_member_withdraws_the_field()
    {
        MsgTestArray list = new() { m_int32 = [5] };
        // Setting an index in an absent list adds no element but does make the field present,
        // hence 0A 00 in the bytes.
        list.set_m_bool(0, true);
        list.set_m_int32(0, 6);
        Is("0A 00 12 01 06", list);
        // An index past the end gives the default, and an absent list does so even for -1; a list
        // that exists throws on a negative index.
        Assert.Equal((6, 0, null), (list.get_m_int32(0), list.get_m_int32(1), list.get_m_string(-1)));
        Assert.Throws<ArgumentOutOfRangeException>(() => list.get_m_int32(-1));

        MsgTestSet set = new() { m_sint32 = [7] };
        MsgTestMap map = new() { m_int32bool = new() { [1] = true } };
        Assert.Throws<ArgumentException>(() => map.add_m_int32bool(1, false));
        set.remove_m_sint32(7);
        map.remove_m_int32bool(1);
        Assert.False(set.has_m_sint32() || map.has_m_int32bool());
        Assert.Throws<KeyNotFoundException>(() => map.find_m_int32bool(1));
    }

    [Fact]
    public void Unknown_fields_are_skipped_a_group_is_refused_and_a_repeated_message_merges()
    {
        MsgTestSingular single = new();
        // Field 15 comes as a varint, as eight bytes and as a length-prefixed block. 0D is field 1
        // with a four-byte wire type that doesn't match m_bool, so it is skipped as well. Skipped
        // fields are not kept for writing.
        Assert.True(Parse(single, Bytes("78 9601  79 0102030405060708  7A 02 0102  0D 01020304  10 05")));
        Is("10 05", single);
        // 7B opens a group, which ends the parse with false. The 08 01 read before it stays, while
        // the 10 05 from the previous parse is gone.
        Assert.False(Parse(single, Bytes("08 01 7B 10 05")));
        Is("08 01", single);
        Assert.True(Parse(new MsgNull(), Bytes("08 96 01")));

        MsgTest nested = new();
        // The second occurrence of field 1 adds to the nested message instead of replacing it, so
        // both inner fields survive.
        Assert.True(Parse(nested, Bytes("0A 02 08 01 0A 02 10 05")));
        Is("0A 04 08 01 10 05", nested);
    }

    [Fact]
    public void What_cannot_be_written_gives_false()
    {
        // The message needs two bytes, 08 01, and is given a size of 1.
        Assert.False(new MsgTestSingular { m_bool = true }.SerializeToStream(new MemoryStream(), 1));
        Assert.False(new MsgTestArray { m_string = [null] }.SerializeToStream(new MemoryStream(), 99));
        Assert.False(new MsgTestSingular { m_enum = (common.proto1.EnumTest)(-1) }.SerializeToStream(new MemoryStream(), 99));
    }

    [Fact]
    public void Cut_and_damaged_messages_are_refused_without_large_allocations()
    {
        byte[] whole = Written(SampleFill.SetMsgTest(new(), 1));
        MsgTest message = new();
        // Each proper prefix, the empty one included, is parsed with the full length announced, so
        // a cut on a field boundary must be noticed too.
        for (int length = 0; length < whole.Length; length++)
            Assert.False(message.ParseFromStream(new MemoryStream(whole, 0, length), (ulong)whole.Length));

        Random random = new(1);
        byte[] Damaged(int run)
        {
            // Each run damages a fresh copy, so damage doesn't pile up, and the fixed seed keeps
            // the sequence repeatable. The start stays below Length - 8, so the eight bytes fit.
            byte[] bytes = [.. whole];
            random.NextBytes(bytes.AsSpan(random.Next(whole.Length - 8), 8));
            return bytes;
        }

        // Both announce lengths far beyond their data: 2^28 - 1 for a string in a nested message
        // and 2^35 - 1 for an unknown field.
        byte[] hugeText = Bytes("0A 7F 5A FF FF FF 7F").ToArray(), hugeUnknown = Bytes("7A FF FF FF FF 7F").ToArray();
        foreach (byte[] bytes in Enumerable.Range(0, 500).Select(Damaged).Append(hugeText).Append(hugeUnknown))
        {
            // Damaged runs lazily, before the loop body, so its copy isn't measured. The counter
            // covers this thread alone, so tests running in parallel don't disturb it.
            long before = GC.GetAllocatedBytesForCurrentThread();
            // The result is not asserted, because damaged bytes may still form a valid message;
            // the parse must only return without throwing and stay within the allocation limit.
            Parse(message, new MemoryStream(bytes));
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 2_000_000);
        }
    }

    [Fact]
    public void The_console_program_leaves_two_files_that_hold_every_filled_value()
    {
        DirectoryInfo folder = Directory.CreateTempSubdirectory();
        string FileOf(int number) => Path.Combine(folder.FullName, $"output{number}Stream.txt");
        // The old file is longer than the expected 10947 bytes, so the length check below fails if
        // the program overwrites it without truncating.
        File.WriteAllBytes(FileOf(2), new byte[30000]);
        using Process program = Process.Start(new ProcessStartInfo("dotnet", [typeof(SampleFill).Assembly.Location])
        {
            WorkingDirectory = folder.FullName,
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        });
        // Output is drained before waiting, because a child blocked on a full pipe would never
        // exit.
        string printed = program.StandardOutput.ReadToEnd();
        program.WaitForExit();
        byte[][] files = [File.ReadAllBytes(FileOf(1)), File.ReadAllBytes(FileOf(2))];
        // The files are already in memory, so the folder can go before the assertions and a
        // failing one doesn't leave it behind.
        folder.Delete(true);

        Assert.Equal(("按任意键退出...", 0), (printed.TrimEnd(), program.ExitCode));
        Assert.Equal([21964, 10947], files.Select(file => file.Length));
        foreach (byte[] file in files)
        {
            MsgTest read = new();
            Assert.True(Parse(read, new MemoryStream(file)));
            // Writing the parsed message again must reproduce the file byte for byte, which covers
            // the fields not looked up below.
            Assert.Equal(file, Written(read));
            Assert.Equal(1111.0, read.find_m_testmap_map(1).find_m_stringdouble("1"));
            Assert.True(read.get_m_testset_array(1).m_string_contains("1111"));
        }
    }
}
