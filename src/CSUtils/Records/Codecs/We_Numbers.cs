using System.Globalization;
using System.Text;
using BinaryReader = CSUtils.Records.BinaryReader;
using BinaryWriter = CSUtils.Records.BinaryWriter;

namespace CSUtils;

/// <summary>A value made of a few numbers: "1.5_-2" as text; values that can be missing have a mark in front of their bytes.</summary>
/// <param name="kinds">One letter a number: f for decimals, i for whole ones.</param>
public abstract class We_Numbers<T>(string kinds, T zero, Func<T, double[]> take, Func<double[], T> make) : IWeCustomType
{
    static readonly bool canBeMissing = !typeof(T).IsValueType;
    static readonly CultureInfo plain = CultureInfo.InvariantCulture;

    public override object o_customObj => zero;

    protected override void _WriteByteObj(BinaryWriter writer, object value)
    {
        if (canBeMissing) writer.Write(value != null);
        if (value == null) return;
        double[] numbers = take((T)value);
        for (int i = 0; i < kinds.Length; i++)
            if (kinds[i] == 'f') writer.Write((float)numbers[i]);
            else writer.Write((int)numbers[i]);
    }

    protected override object _ReadByteObj(BinaryReader reader) =>
        canBeMissing && reader.ReadByte() == 0
            ? null
            : make([.. kinds.Select(kind => kind == 'f' ? reader.ReadFloat() : (double)reader.ReadInt32())]);

    /// <summary>The value's numbers, each decimal with the suffix behind it.</summary>
    protected virtual string[] Texts(T value, string suffix) =>
        [.. take(value).Zip(kinds, (number, kind) =>
                kind == 'f'
                    ? ((float)number).ToString("G7", plain) + suffix
                    : ((int)number).ToString(plain))];

    protected override void _WriteStrObj(StringBuilder text, object value) => text.AppendJoin('_', Texts((T)value, ""));

    protected override void _WriteNewCode(StringBuilder text, object value) =>
        text.Append($"new {o_type.FullName}({string.Join(',', Texts((T)value, "f"))})");

    /// <summary>Commas part numbers too. With too few the value is zero.</summary>
    protected override object _ReadStrObj(string text)
    {
        string[] parts = text.Split(text.Contains('_') ? '_' : ',');
        if (parts.Length < kinds.Length) return zero;
        return make([.. kinds.Select((kind, i) => kind == 'f' ? float.Parse(parts[i], plain) : (double)int.Parse(parts[i], plain))]);
    }
}

// A range comes out of a file as it was stored; only one that somebody has written as text is put right.

public sealed class We_LimitF() : We_Numbers<LimitF>(
    "ff", LimitF.zero, range => [range.min, range.max], n => new() { min = (float)n[0], max = (float)n[1] })
{
    protected override object _ReadStrObj(string text) =>
        base._ReadStrObj(text) is LimitF range && range != LimitF.zero ? new LimitF(range.min, range.max) : LimitF.zero;
}

public sealed class We_LimitInt() : We_Numbers<LimitInt>(
    "ii", LimitInt.zero, range => [range.min, range.max], n => new() { min = (int)n[0], max = (int)n[1] })
{
    protected override object _ReadStrObj(string text) =>
        base._ReadStrObj(text) is LimitInt range && range != LimitInt.zero ? new LimitInt(range.min, range.max) : LimitInt.zero;
}

/// <summary>A curve that stays the same is written as its one value.</summary>
public sealed class We_C4Curve() : We_Numbers<C4Curve>(
    "ffif", C4Curve.zero, c => [c.startPos, c.endPos, c.endLevel, c.pow], n => new((float)n[0], (float)n[1], (int)n[2], (float)n[3]))
{
    protected override string[] Texts(C4Curve value, string suffix) => base.Texts(value, suffix)[..(value.endLevel < 1 ? 1 : 4)];

    protected override object _ReadStrObj(string text) =>
        text.Split('_', ',') is { Length: < 4 } parts
            ? new C4Curve(float.Parse(parts[0], CultureInfo.InvariantCulture))
            : base._ReadStrObj(text);
}
