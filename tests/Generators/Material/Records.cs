using System.Collections.Generic;
using System.Text;
using CSUtils;

namespace Sample;

[ATitle4(90, 1, 2, 3, "a \"song\"\\")]
public partial class Song : WeProto
{
    public enum Mood { Low = -2, Calm = 0, Glad = 3 }

    [AField(1, "100% \"on\"", "two\nlines\\")] public bool flag = false;
    // Some fields are named like variables of the generated methods, and some are declared out of order.
    [AField(2)] public byte small;
    [AField(3)] public short index;
    [AField(4)] public ushort wideShort;
    [AField(5)] public int whole;
    [AField(6)] public uint wideWhole;
    [AField(7)] public float single;
    [AField(8)] public double value;
    [AField(9)] public long huge;
    [AField(10)] public ulong wideHuge;
    [AField(11)] public string title = "";
    [AField(12)] public Mood mood;
    [AField(13)] public int[] beats = [];
    [AField(14)] public int[][] bars = [];
    [AField(15)] public CNote first;
    [AField(250)] public int 拍 { get; set; }
#if ALL_KINDS
    [AField(201)] public List<CNote> list = [];
    [AField(202)] public CNote[][] rows = [];
    [AField(203)] public Pitch pitch = new(60);
    [AField(204)] public string quoted = "say \"a\"\\";
    [AField(205)] public Mood[] moods = [Mood.Low, Mood.Glad];
    [AField(206)] public string[] words = ["\"a\""];
    [AField(207)] public float speed = 1.5f;
    [AField(20, "shown last", (byte)1)] public CNote last;
    [AField(21)] public sbyte shift;
#endif

    [ATitle4(90, 1, 2, 4, "note")]
    public partial class CNote : WeProto
    {
        [AField(1)] public int key;
    }

    public static Song Filled() => new()
    {
        flag = true,
        small = 200,
        index = -3,
        wideShort = 60000,
        whole = -5,
        wideWhole = 4000000000,
        single = 1.5f,
        value = 2.5,
        huge = -9,
        wideHuge = 10,
        title = "la",
        mood = Mood.Low,
        beats = [1, 2],
        bars = [[3]],
        first = new() { key = 60 },
        拍 = 4,
#if ALL_KINDS
        list = [new() { key = 61 }],
        rows = [[new() { key = 62 }]],
        pitch = new(64),
        speed = 0,
        last = new() { key = 63 },
        shift = -1,
#endif
    };
}

[ATitle4(90, 1, 2, 3, "other")] public class SameId : WeProto;
[ATitle4(90, 1, 2, 5, "a \"song\"\\")] public class SameTag : WeProto;

#if FAULTY
[ATitle4(90, 1, 2, 6, null)]
public class Faulty(int unused) : WeProto
{
    [AField(1)] public sbyte shift;
    [AField(1)] public Dictionary<int, int> map;
}
#endif

public record Pitch(int Key)
{
    public static readonly Pitch zero = new(0);
}

public class PitchCodec : IWeCustomType
{
    public override object o_customObj => Pitch.zero;
    protected override object _ReadByteObj(CSUtils.Records.BinaryReader reader) => new Pitch(reader.ReadInt32());
    protected override void _WriteByteObj(CSUtils.Records.BinaryWriter writer, object value) => writer.Write(((Pitch)value).Key);
    protected override object _ReadStrObj(string text) => new Pitch(int.Parse(text));
    protected override void _WriteStrObj(StringBuilder text, object value) => text.Append(((Pitch)value).Key);
    protected override void _WriteNewCode(StringBuilder text, object value) => text.Append($"new Sample.Pitch({((Pitch)value).Key})");
}
