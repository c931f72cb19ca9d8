using System.Text;
using BinaryReader = CSUtils.Records.BinaryReader;
using BinaryWriter = CSUtils.Records.BinaryWriter;

namespace CSUtils;

/// <summary>Writes and reads values of one type that records don't know by themselves: as bytes, as text and as source.</summary>
public abstract class IWeCustomType
{
    /// <summary>The source that stands for a missing value.</summary>
    public virtual string o_defNull => o_type.FullName + ".zero";
    /// <summary>The type's zero value.</summary>
    public abstract object o_customObj { get; }
    /// <summary>Further names of the type.</summary>
    public virtual string[] o_typeNameArr => [o_type.Name];
    public Type o_type => o_customObj.GetType();

    protected abstract object _ReadByteObj(BinaryReader reader);
    protected abstract void _WriteByteObj(BinaryWriter writer, object value);
    protected abstract void _WriteStrObj(StringBuilder text, object value);
    protected abstract object _ReadStrObj(string text);
    protected abstract void _WriteNewCode(StringBuilder text, object value);

    public object ReadByteObj(BinaryReader reader) => _ReadByteObj(reader);

    /// <summary>A value of another type is thrown back: left out, it would shift all bytes behind it.</summary>
    public void WriteByteObj(BinaryWriter writer, object value) => _WriteByteObj(writer, value);

    public object ReadStrObj(string text) => string.IsNullOrEmpty(text) ? null : _ReadStrObj(text);

    public void WriteStrObj(StringBuilder text, object value)
    {
        if (value != null && Fits(value)) _WriteStrObj(text, value);
    }

    public void WriteNewCode(StringBuilder text, object value)
    {
        if (value == null) text.Append(o_defNull);
        else if (Fits(value)) _WriteNewCode(text, value);
    }

    bool Fits(object value)
    {
        if (o_type.IsInstanceOfType(value)) return true;
        CLog.E(GetType().Name, $"强制转换无效.....{value}");
        return false;
    }
}
