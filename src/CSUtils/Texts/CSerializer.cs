using System.Globalization;
using System.Text;
using System.Text.Json;
using System.Xml.Serialization;

namespace CSUtils;

/// <summary>Whole objects as bytes or XML.</summary>
public static class CSerializer
{
    const string tag = "CSerializer";
    static readonly JsonSerializerOptions fields = new() { IncludeFields = true };

    public static byte[] S_BytesSerialize(object obj) => obj == null ? null : JsonSerializer.SerializeToUtf8Bytes(obj, obj.GetType(), fields);
    public static T S_BytesDeserialize<T>(byte[] bytes) => JsonSerializer.Deserialize<T>(bytes, fields);

    public static string S_XmlSerializer(object obj)
    {
        var text = new StringWriter(new StringBuilder(), CultureInfo.InvariantCulture);
        try { new XmlSerializer(obj.GetType()).Serialize(text, obj); }
        catch (Exception e) { CLog.E(tag, "S_XmlSerializer出错__" + CLog.GetInfo(e)); }
        return text.ToString();
    }

    public static T S_XmlDeserialize<T>(string xml) where T : class
    {
        try { return (T)new XmlSerializer(typeof(T)).Deserialize(new StringReader(xml)); }
        catch (Exception e)
        {
            CLog.E(tag, "S_XmlDeserialize出错__" + CLog.GetInfo(e));
            return null;
        }
    }
}
