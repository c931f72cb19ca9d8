/*
 * Checks the record format in its two forms, bytes and text, along with JSON filling, type names,
 * value codecs and the low-level byte helpers. Sample and Note are the test records; the static
 * constructor registers them with the library's own types, so that an id in the data can be turned
 * back into a type. Most tests write a record, then compare the output with a literal or read it
 * back and compare fields. Record numbers continue from one call to the next unless isResetId is
 * passed, so tests with literal output pass it.
 */
using System.Text;
using CSUtils;
using StageEngine;
using StgUtils;
using Xunit;
using BinaryWriter = CSUtils.Records.BinaryWriter;

namespace Tests.Foundation;

public class RecordTests
{
    /// <summary>
    /// 300 does not fit in one byte, so a codec that narrows the enum too far would lose it.
    /// </summary>
    public enum Kind { None, Far = 300 }

    [ATitle4(7, 1, 2, 3, "Sample")]
    public sealed class Sample : WeProto
    {
        [AField(1)] public int n;
        [AField(2)] public string[] s = [];
        /// <summary>
        /// The initializer is not zero, so a stored zero must overwrite it on reading.
        /// </summary>
        [AField(3)] public int startsAtFive = 5;
        [AField(4)] public float f;
        [AField(5)] public int[] whole;
        [AField(6)] public Sample next;
        [AField(7)] public Sample[] others = [];
        [AField(8)] public string text = "";
        [AField(9)] public Vector3 place;
        [AField(10)] public int[][] rows;
        [AField(11)] public Kind kind;
        [AField(12)] public List<byte[]> blocks = [];
        /// <summary>
        /// Does not survive the byte form: Full sets 8 and SameAsFull expects 0.
        /// </summary>
        [AField(13, eFieldWeType: EFieldWeType.localNoSerialize)] public int local;
    }

    /// <summary>
    /// Holds kinds of fields that the formats cannot all carry. The later fields, last and blocks,
    /// show that a reader still finds its place after one that was left out.
    /// </summary>
    [ATitle4(7, 1, 2, 4, "Note")]
    public sealed class Note : WeProto
    {
        [AField(1)] public object any;
        [AField(2)] public DateTime day;
        [AField(3)] public float[][] rows;
        [AField(4)] public double[][] far;
        [AField(5)] public Vector3[][] places;
        [AField(6)] public WeProto[] all = [];
        [AField(7)] public DateTime[] days = [];
        [AField(8)] public int last;
        [AField(9)] public byte[][] blocks;
    }

    static RecordTests()
    {
        WeProto.Register<Note>();
        Register_CSUtils.RegisterWeProtoType();
        Register_StgUtils.RegisterWeProtoType();
        WeProto.Register<Sample>();
    }

    static string Hex(byte[] bytes) => string.Join(' ', bytes.Select(b => b.ToString("X2")));

    [Fact]
    public void BytesAreLaidOutAsAgreed()
    {
        // 15 is the type code 21, 04 starts an id of four single bytes, then come the record
        // number 1 and the body length 0. A null array adds nothing to the body.
        Assert.Equal("15 04 03 08 0B 05 00 00 00 01 00 00 00 00",
            Hex(WeProto.SerializableByte(new CmdPara { paraArr = null }, isResetId: true)));
        var record = new Sample
        {
            n = 7,
            s = null,
            startsAtFive = 5,
            f = -2,
            whole = [1, 2],
            others = null,
            blocks = null,
            text = "abc",
            kind = (Kind)0x10000,
        };
        // The body is 0x26 = 38 bytes: three fields of 5 (n, startsAtFive, f), 17 for whole and 6
        // for text. Field whole is its number, the count 2, the byte length 8 and two integers.
        // Null and zero fields leave no bytes, and neither does kind, since the low 16 bits of
        // 0x10000 are zero. startsAtFive is written although it equals its initializer.
        Assert.Equal("15 04 07 01 02 03 00 00 00 01 00 00 00 26 "
            + "01 00 00 00 07 03 00 00 00 05 04 C0 00 00 00 05 00 00 00 02 00 00 00 08 00 00 00 01 00 00 00 02 08 00 03 61 62 63",
            Hex(WeProto.SerializableByte(record, isResetId: true)));

        var ids = new BinaryWriter();
        ids.Write(CInt4.Get(0, 0, 0, 9));
        ids.Write(CInt4.zero);
        ids.Write(CInt4.Get(0, 300, 0, 0));
        // The first byte of an id picks its layout: 01 is followed by the last part alone, 00 by
        // nothing, and 0A by four parts of four bytes, because 300 (01 2C) is too large for a
        // single byte.
        Assert.Equal("01 09 00 0A 00 00 00 00 00 00 01 2C 00 00 00 00 00 00 00 00", Hex(ids.ToBytes()));
    }

    [Fact]
    public void ValuesTravelByTheirCodes()
    {
        var writer = new BinaryWriter();
        writer.WriteObj(Kind.Far, EBaseType.e017_Enum, out _);
        // A null element counts as written, so the count is 2, and it must come back as null in
        // its place.
        writer.WriteArrArr(new LimitInt[][] { [new(-1, 5), null] }, EBaseType.e022_weCustomType, out int written, "LimitInt", false);
        var reader = new CSUtils.Records.BinaryReader(writer.ToBytes());
        Assert.Equal(300, reader.ReadObj<int>(EBaseType.e017_Enum, null, out _));
        LimitInt[] row = Assert.Single(reader.ReadArrArr<LimitInt>(EBaseType.e022_weCustomType, null, out int read, "LimitInt", false));
        Assert.Equal((2, 2, 5, null), (written, read, row[0].max, row[1]));
        Assert.Equal(11, LogLines.During(BinaryWriter.test_002).Count);

        var text = new StringBuilder();
        WeProtoStrTools.WriteStrObjArrArr(text, new int[][] { [1, 2], null }, EBaseType.e006_int, "");
        // ◆ ends each item and ✚ each row. The null row leaves just its ✚, which is why it reads
        // back as an empty row.
        Assert.Equal("1◆2◆✚✚", text.ToString());
        Assert.Equal([[1, 2], []], WeProtoStrTools.ReadStrArrArr(text.ToString(), EBaseType.e006_int, null, ""));
    }

    [Fact]
    public void AnUnknownFieldIsNamedInTheLog()
    {
        // A Sample header of 14 bytes announcing a body of one byte, 0x63 = 99, which is no field
        // of Sample. The log therefore gives 14 as the start and 15 as the position after the
        // field number.
        byte[] bytes = Convert.FromHexString("150407010203000000010000000163");
        var lines = LogLines.During(() => Assert.Throws<InvalidDataException>(() => WeProto.DeSerializationByte(bytes, out _)));
        Assert.Contains("超级错误....startPos=14....[0]->Sample...99....offect=15", Assert.Single(lines).Text);
    }

    [Fact]
    public void MethodsAreDescribedAndRunByName()
    {
        var method = typeof(Command).GetMethod(nameof(Command.GetCmd_ParaArr));
        int kind = CBaseType_WeProtoExtend.Fun_GetPara(method, out _, out _, out string first,
            out _, out _, out string names, out string types);
        // An out parameter needs a variable to pass, so the description includes a declaration for
        // paraList besides the argument list.
        Assert.Equal((4, "paraList=new List<string>(); ", "paraArr, indexStart, out paraList"), (kind, first, names));
        Assert.EndsWith("<string>, int, out List<string>, bool", types);

        // The last logged line stands for the result; a name without a method ends in a log line
        // too, not in an exception.
        static string Run(string name) =>
            LogLines.During(() => CAssembly.LoadAssembly_RunFuc("CSUtils.dll", "CSUtils.Hook", name))[^1].Text;
        Assert.Contains("5 + 4 = 9", Run("Test_Main"));
        Assert.Contains("运行错误.....CSUtils.dll..CSUtils.Hook.None()", Run("None"));
    }

    static Sample Full()
    {
        var shared = new Sample { text = "shared" };
        var record = new Sample
        {
            n = -3,
            s = ["x", "y"],
            startsAtFive = 0,
            f = 0.5f,
            whole = [4],
            next = shared,
            others = [shared, null, new() { n = 9 }],
            text = "音",
            place = new(1, -2, 0.25f),
            rows = [[1, 2], [3]],
            kind = Kind.Far,
            blocks = [[1, 2]],
            local = 8,
        };
        // Closes a ring: record leads to shared and shared back to record. A writer, reader or
        // copier that followed references without remembering them would not end.
        shared.next = record;
        return record;
    }

    /// <summary>
    /// Checks identity as well as values: the ring must close on the same object, and others[0]
    /// must be the very object in next. It expects local to be 0, so callers clear that field by
    /// some means first, unless the form drops it.
    /// </summary>
    static void SameAsFull(Sample record, bool withBlocks)
    {
        Assert.Equal(
            (-3, 0, 0.5f, "音", new Vector3(1, -2, 0.25f), Kind.Far, 0),
            (record.n, record.startsAtFive, record.f, record.text, record.place, record.kind, record.local));
        Assert.Equal(["x", "y"], record.s);
        Assert.Equal([[1, 2], [3]], record.rows);
        Assert.Same(record, record.next.next);
        Assert.Same(record.next, record.others[0]);
        Assert.Null(record.others[1]);
        Assert.Equal(9, record.others[2].n);
        if (withBlocks) Assert.Equal([1, 2], record.blocks[0]);
    }

    [Fact]
    public void RecordsComeBackAsTheyWere()
    {
        SameAsFull(WeProto.DeSerializationByte<Sample>(WeProto.SerializableByte(Full())), true);
        // Field 13 is local; its entry is cut out of the text before reading.
        SameAsFull(WeProto.DeSerializationString<Sample>(WeProto.SerializableString(Full()).Replace("▅13〓8", "")), false);
        // With explanations the text names its fields, so the value is changed by name instead.
        string changed = WeProto.SerializableString(Full(), isAddExplain: true).Replace("local 〓 8", "local 〓 0");
        SameAsFull(WeProto.DeSerializationString<Sample>(changed), false);
        Sample copy = (Sample)Full().CloneAndCopy();
        // A copy in memory keeps local, so it is cleared by hand.
        copy.local = 0;
        SameAsFull(copy, true);
    }

    [Fact]
    public void ArraysListEveryRecordOnce()
    {
        Sample child = new(), first = new() { next = child }, second = new();
        byte[] bytes = WeProto.SerializableByte(new[] { first, second }, isResetId: true);
        // 12 is the array code 18, then come the count 3 and the record numbers 1, 2 and 3. The
        // count includes the child, which is reached through first and not listed in the array.
        Assert.StartsWith("12 00 00 00 03 00 00 00 01 00 00 00 02 00 00 00 03", Hex(bytes));
        Sample[] read = WeProto.DeSerializationBytes<Sample>(bytes);
        // A child follows its parent, so the order is first, child, second.
        Assert.Same(read[1], read[0].next);
        // Asking for the wrong type gives null and one log line, not an exception.
        var lines = LogLines.During(() => Assert.Null(WeProto.DeSerializationByte<CmdPara>(bytes)));
        Assert.Contains("数据类型转换失败....0..CSUtils.WeProto[]......CSUtils.CmdPara", Assert.Single(lines).Text);

        // Both were read from files of their own, so their children share a number.
        Sample a = WeProto.DeSerializationByte<Sample>(WeProto.SerializableByte(new Sample { next = new() { n = 1 } }));
        Sample b = WeProto.DeSerializationByte<Sample>(WeProto.SerializableByte(new Sample { next = new() { n = 2 } }));
        // The result holds a, its child, b and its child, so b is read[2]. If the two children
        // kept their shared number, both parents would get the same one.
        read = WeProto.DeSerializationBytes<Sample>(WeProto.SerializableByte(new[] { a, b }));
        Assert.Equal([1, 2], [read[0].next.n, read[2].next.n]);
    }

    [Fact]
    public void TextIsReadableAndMayBeWrittenByHand()
    {
        string text = WeProto.SerializableString(new CmdPara { paraArr = ["x", "y"] }, isResetId: true);
        // The parts are the type code 21 in decimal, the id, the record number 1, then field 30
        // with its items.
        Assert.Equal("21\r\n▌3_08_011_005▅1▅30〓x◆y◆\r\n▌", text);
        // Written by hand, the text may start with a byte order mark, use the title for the id,
        // plain line feeds, = for 〓 and commas for ◆, with no separator after the last item.
        Assert.Equal(["1", "2", "3"], WeProto.DeSerializationString<CmdPara>("\uFEFF21\n▌命令参数▅1▅30=1,2,3\n▌").paraArr);
        Assert.Equal("[[(3_08_011_005)命令参数=>paraArr=未编写, ...byLen=-1]]", new CmdPara().ToString());
    }

    [Fact]
    public void FilesLeaveOutWhatTheyCannotHoldAndKeepLargeNumbers()
    {
        // The Uri and the dates are the values that cannot be held. The large numbers have an
        // exponent in their usual text, such as 2E+07, which the text reader must accept. The
        // empty middle row of blocks must not vanish or shift its neighbours.
        Note note = new()
        {
            any = new Uri("http://a"),
            day = DateTime.MaxValue,
            rows = [[2e7f, 1], [3]],
            far = [[1e20]],
            places = [[new(3e8f, 0, 0)]],
            days = [DateTime.MaxValue],
            last = 9,
            blocks = [[1, 2], [], [3]],
        };
        Note[] both =
        [
            WeProto.DeSerializationString<Note>(WeProto.SerializableString(note)),
            WeProto.DeSerializationByte<Note>(WeProto.SerializableByte(note)),
        ];
        Assert.All(both, read =>
        {
            Assert.Equal((null, default, 9), (read.any, read.day, read.last));
            Assert.Equal([[2e7f, 1], [3]], read.rows);
            Assert.Equal([[1e20]], read.far);
            Assert.Equal([[1, 2], [], [3]], read.blocks);
            Assert.Equal([[new(3e8f, 0, 0)]], read.places);
        });
    }

    [Fact]
    public void AReferenceToARecordThatIsLeftOutLeadsNowhere()
    {
        Note list = new() { all = [new Sample(), new CmdPara()] };
        Type[] leftOut = [typeof(Sample)];
        // Gives the records numbers beforehand, so the passes below meet a sample that already
        // carries one.
        WeProto.SerializableByte(list);
        Note[] read =
        [
            WeProto.DeSerializationByte<Note>(WeProto.SerializableByte(list, leftOut, isResetId: true)),
            WeProto.DeSerializationString<Note>(WeProto.SerializableString(list, ignoreTypeArr: leftOut, isResetId: true)),
        ];
        // The omitted sample leaves a null in its slot, and the CmdPara keeps index 1.
        Assert.All(read, note => Assert.Equal([null, typeof(CmdPara)], note.all.Select(held => held?.GetType())));

        // The sample has the number 1 of its own file.
        Sample elsewhere = new();
        WeProto.SerializableByte(elsewhere, isResetId: true);
        // With the count restarted the note is number 1 too, so writing the sample's old number
        // would make the note refer to itself.
        Assert.Null(WeProto.DeSerializationString<Note>(WeProto.SerializableString(new Note { any = elsewhere }, isResetId: true)).any);
    }

    [Fact]
    public void JsonFillsNestedRecordsAndArrays()
    {
        var record = new Sample();
        // Covers the conversions: 2.5 is cut to 2 for an int, the number 5 becomes text, and next
        // arrives as a string that itself contains JSON. The unknown key is passed over without
        // failing the call.
        string json = """{"n":2.5,"rows":[[1,2],[3]],"kind":300,"text":5,"next":"{\"n\":7}","others":[{"s":["a"]}],"unknown":1}""";
        Assert.True(CSimpleJSON.JSON.CopyToWeProto(JsonReading.Parse(json), record));
        Assert.Equal((2, Kind.Far, "5", 7, "a"), (record.AsInt("n"), record.kind, record.text, record.next.n, record.others[0].s[0]));
        Assert.Equal([[1, 2], [3]], record.rows);
        Assert.Contains("next=[[(7_01_002_003)Sample=>n=7, ", record.ToString());
        // Full is a ring, so at some depth next must be shortened to dots for the text to end.
        Assert.Contains("next=..., ", Full().ToString());
        // Broken JSON inside the nested string makes the whole call return false.
        Assert.False(CSimpleJSON.JSON.CopyToWeProto(JsonReading.Parse("""{"next":"{broken"}"""), record));
    }

    /// <summary>
    /// One number selects the constructor with one argument, four the full one, whose third
    /// argument is an integer and so has no f. Empty text for a Vector2 becomes its zero.
    /// </summary>
    [Theory]
    [InlineData("C4Curve", "2.5", "new CSUtils.C4Curve(2.5f)")]
    [InlineData("C4Curve", "1_2_3_0.5", "new CSUtils.C4Curve(1f,2f,3,0.5f)")]
    [InlineData("Int4", "3_8_11_5", "CSUtils.CInt4.Get(3,8,11,5)")]
    [InlineData("Vector2", "", "StageEngine.Vector2.zero")]
    [InlineData("Bounds", "0_0_0_2_4_6", "new StageEngine.Bounds(new StageEngine.Vector3(0f,0f,0f),new StageEngine.Vector3(2f,4f,6f))")]
    public void ValuesAreWrittenAsSource(string type, string text, string source)
    {
        IWeCustomType codec = CBaseType.GetWeCustomObj(type);
        var written = new StringBuilder();
        codec.WriteNewCode(written, codec.ReadStrObj(text));
        Assert.Equal(source, written.ToString());
    }

    /// <summary>
    /// Short names match in upper or mixed case. An array of bytes has a code of its own, apart
    /// from other arrays, and a nested type's + becomes a dot in source.
    /// </summary>
    [Theory]
    [InlineData("INT", EBaseType.e006_int, "int")]
    [InlineData("Str[]", EBaseType.e018_arr, "string[]")]
    [InlineData("BYTE[]", EBaseType.e030_bytes, "byte[]")]
    [InlineData("Vector3[][]", EBaseType.e019_arrArr, "StageEngine.Vector3[][]")]
    [InlineData("Tests.Foundation.RecordTests+Sample", EBaseType.e021_WeProto, "Tests.Foundation.RecordTests.Sample")]
    [InlineData("System.Collections.Generic.Dictionary`2[System.String,System.Single[]]", EBaseType.e037_dic, "Dictionary<string,float[]>")]
    public void TypesAreFoundByName(string name, EBaseType code, string inSource)
    {
        Assert.Equal(code, CBaseType.GetStrEType(name));
        Assert.Equal(inSource, CBaseType.GetCSClassName(CBaseType.GetStrType(name)));
    }

    [Fact]
    public void FixedFieldsAreCutBetweenCharactersAndVarintsEndAtTheirLastByte()
    {
        var bytes = new byte[9];
        uint at = 0;
        BytesUtils.Write(bytes, ref at, 7, "音乐");
        BytesUtils.Write(bytes, ref at, (short)-2);
        // Seven bytes less two for the length leave five, but 音乐 needs six, so just 音 with its
        // three bytes is stored and two zeros fill up. The next value then starts at 7 as planned.
        Assert.Equal("00 03 E9 9F B3 00 00 FF FE", Hex(bytes));
        // 32 set bits in groups of seven make four full bytes and a last one with 4 bits, 0F.
        Assert.Equal("FF FF FF FF 0F", Hex(VarintUtil.WriteRawVarint32(-1, VarintUtil.ComputeRawVarint32Size(-1))));
        // AC gives 0x2C = 44 and has its high bit set, so 02 adds 2 * 128 = 256. 02 has no high
        // bit, so 05 is not read.
        Assert.Equal(300, VarintUtil.GetVarintValue([0xAC, 0x02, 0x05]));
    }

    [Fact]
    public void DamagedFilesEndInAnError()
    {
        byte[] bytes = WeProto.SerializableByte(Full());
        // Cuts the file at every length from one byte up. A cut may still read, but if it fails,
        // then with one of these two exceptions; another kind fails the test.
        for (int length = 1; length < bytes.Length; length++)
        {
            try { WeProto.DeSerializationByte(bytes[..length], out _); }
            catch (Exception e) when (e is EndOfStreamException or InvalidDataException) { }
        }
        // An array that claims 0x7FFFFFFF records with none following must be refused as invalid
        // data.
        Assert.Throws<InvalidDataException>(() => WeProto.DeSerializationByte([0x12, 0x7F, 0xFF, 0xFF, 0xFF], out _));
    }

    /// <summary>
    /// Text, value and bytes must match in both directions. Curves and limits start with 01, while
    /// vectors and bounds go straight to their floats. 1.677722E+07 is 16777220, or 4B 80 00 02,
    /// which shows that the exponent form loses nothing here.
    /// </summary>
    [Theory]
    [InlineData("CSUtils.C4Curve", "1_2_3_0.5", "01 3F 80 00 00 40 00 00 00 00 00 00 03 3F 00 00 00")]
    [InlineData("LimitF", "0.5_2", "01 3F 00 00 00 40 00 00 00")]
    [InlineData("LimitInt", "-1_5", "01 FF FF FF FF 00 00 00 05")]
    [InlineData("Int4", "3_08_011_005", "04 03 08 0B 05")]
    [InlineData("StageEngine.Vector2", "1_-2", "3F 80 00 00 C0 00 00 00")]
    [InlineData("Vector2", "1.677722E+07_1E-05", "4B 80 00 02 37 27 C5 AC")]
    [InlineData("Bounds", "0_0_0_2_4_6", "00 00 00 00 00 00 00 00 00 00 00 00 40 00 00 00 40 80 00 00 40 C0 00 00")]
    public void ValuesHaveOneFormEach(string type, string text, string bytes)
    {
        IWeCustomType codec = CBaseType.GetWeCustomObj(type);
        object value = codec.ReadStrObj(text);
        var written = new StringBuilder();
        codec.WriteStrObj(written, value);
        Assert.Equal(text, written.ToString());
        // Commas must read the same as underscores.
        if (type != "Int4") Assert.Equal(codec.ReadStrObj(text).ToString(), codec.ReadStrObj(text.Replace('_', ',')).ToString());
        var writer = new BinaryWriter();
        codec.WriteByteObj(writer, value);
        Assert.Equal(bytes, Hex(writer.ToBytes()));
    }
}
