using System.Globalization;
using System.Text;
using BinaryReader = CSUtils.Records.BinaryReader;
using BinaryWriter = CSUtils.Records.BinaryWriter;

namespace CSUtils;

/// <summary>Writes and reads values of one type that records don't know by themselves.</summary>
public abstract class IWeCustomType
{
    /// <summary>The type's zero value.</summary>
    public abstract object o_customObj { get; }
    /// <summary>Further names of the type.</summary>
    public abstract string[] o_typeNameArr { get; }
    public Type o_type => o_customObj.GetType();
    public abstract object ReadByteObj(BinaryReader reader);
    public abstract void WriteByteObj(BinaryWriter writer, object value);
    public abstract object ReadStrObj(string text);
    public abstract void WriteStrObj(StringBuilder text, object value);
}

/// <summary>A value made of a few numbers: "1.5_-2" as text; values that can be missing have a mark in front of their bytes.</summary>
/// <param name="kinds">One letter a number: f for decimals, i for whole ones.</param>
public class We_Numbers<T>(string kinds, T zero, Func<T, double[]> take, Func<double[], T> make) : IWeCustomType
{
    static readonly bool canBeMissing = !typeof(T).IsValueType;

    public override object o_customObj => zero;
    public override string[] o_typeNameArr => [typeof(T).Name];

    public override void WriteByteObj(BinaryWriter writer, object value)
    {
        if (canBeMissing) writer.Write(value != null);
        if (value == null) return;
        double[] numbers = take((T)value);
        for (int i = 0; i < kinds.Length; i++)
            if (kinds[i] == 'f') writer.Write((float)numbers[i]);
            else writer.Write((int)numbers[i]);
    }

    public override object ReadByteObj(BinaryReader reader) =>
        canBeMissing && reader.ReadByte() == 0 ? null : make([.. kinds.Select(kind => kind == 'f' ? reader.ReadFloat() : (double)reader.ReadInt32())]);

    public override void WriteStrObj(StringBuilder text, object value) =>
        text.AppendJoin(
            '_',
            take((T)value)
                .Zip(kinds, (number, kind) =>
                    kind == 'f'
                        ? ((float)number).ToString("G7", CultureInfo.InvariantCulture)
                        : ((int)number).ToString(CultureInfo.InvariantCulture)));

    /// <summary>Commas part numbers too. With too few the value is zero.</summary>
    public override object ReadStrObj(string text)
    {
        string[] parts = text.Split(text.Contains('_') ? '_' : ',');
        if (parts.Length < kinds.Length) return zero;
        return make([
            .. kinds.Select((kind, i) =>
                kind == 'f'
                    ? float.Parse(parts[i], CultureInfo.InvariantCulture)
                    : (double)int.Parse(parts[i], CultureInfo.InvariantCulture))
        ]);
    }
}

/// <summary>A curve that stays the same is written as its one value.</summary>
public sealed class We_C4Curve()
    :
        We_Numbers<C4Curve>(
            "ffif",
            C4Curve.zero,
            c => [c.startPos, c.endPos, c.endLevel, c.pow],
            n => new((float)n[0], (float)n[1], (int)n[2], (float)n[3]))
{
    public override void WriteStrObj(StringBuilder text, object value)
    {
        if (value is C4Curve { endLevel: < 1 } constant) text.Append(constant.startPos.ToString("G7", CultureInfo.InvariantCulture));
        else base.WriteStrObj(text, value);
    }

    public override object ReadStrObj(string text) =>
        text.Split('_', ',') is { Length: < 4 } parts ? new C4Curve(float.Parse(parts[0], CultureInfo.InvariantCulture)) : base.ReadStrObj(text);
}

public sealed class We_CInt4 : IWeCustomType
{
    public override object o_customObj => CInt4.zero;
    public override string[] o_typeNameArr => ["C_Int4", "CInt4", "Int4"];
    public override object ReadByteObj(BinaryReader reader) => reader.ReadCInt4();
    public override void WriteByteObj(BinaryWriter writer, object value) => writer.Write((CInt4)value);
    public override object ReadStrObj(string text) => CInt4.Get(text);
    public override void WriteStrObj(StringBuilder text, object value) => text.Append(((CInt4)value).isNull() ? "0" : ((CInt4)value).strId);
}

/// <summary>The arguments of a developer command.</summary>
[ATitle4(3, 8, 11, 5, "命令参数")]
public sealed class CmdPara : WeProto
{
    [AField(30, "参数")] public string[] paraArr = [];
}

/// <summary>Makes the foundation's record types and codecs known, before the first record is read.</summary>
public static class Register_CSUtils
{
    public static void RegisterWeProtoType()
    {
        CLog.i("AutoCodeWeProto", "WeProto数据类型注册..........Register_CSUtils");
        CBaseType.RegisterWeCustomType(new We_Numbers<LimitF>("ff", LimitF.zero, range => [range.min, range.max], n => new((float)n[0], (float)n[1])));
        CBaseType.RegisterWeCustomType(new We_Numbers<LimitInt>("ii", LimitInt.zero, range => [range.min, range.max], n => new((int)n[0], (int)n[1])));
        CBaseType.RegisterWeCustomType(new We_C4Curve());
        CBaseType.RegisterWeCustomType(new We_CInt4());
        WeProto.Register<CmdPara>();
    }
}
