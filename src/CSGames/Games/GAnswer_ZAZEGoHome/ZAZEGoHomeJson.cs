using System.Globalization;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace CSGames;

/// <summary>The material of both games: questions with their options. Its members are the keys of the material.</summary>
public sealed class ZAZEGoHomeJson
{
    public ListSelect[] selectList;

    static readonly JsonSerializerOptions mapping = new()
    {
        IncludeFields = true,
        NumberHandling = JsonNumberHandling.AllowReadingFromString,
        Converters = { new NumbersAsText() },
    };

    /// <summary>Null when the material has another form; the log then says why.</summary>
    public static ZAZEGoHomeJson GetCreationCard(JsonNode node)
    {
        try { return GameMaterial.EntryOf(node).Deserialize<ZAZEGoHomeJson>(mapping); }
        catch (Exception fault) when (fault is JsonException or InvalidOperationException)
        {
            CLog.Ex(nameof(ZAZEGoHomeJson), "Json结构解析出错 : " + fault.Message);
            return null;
        }
    }

    /// <summary>Ids come as texts or as numbers.</summary>
    sealed class NumbersAsText : JsonConverter<string>
    {
        public override string Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            reader.TokenType == JsonTokenType.Number ? reader.GetInt64().ToString(CultureInfo.InvariantCulture) : reader.GetString();
        public override void Write(Utf8JsonWriter writer, string value, JsonSerializerOptions options) => writer.WriteStringValue(value);
    }
}

public sealed class ListSelect
{
    /// <summary>Which of the options is right, counted from 0.</summary>
    public int answer;
    /// <summary>A sound that asks; without one the options speak for themselves.</summary>
    public string question;
    public string id;
    public Option[] options;
}

public sealed class Option
{
    public const int Audio = 1, Picture = 0, Words = -1;
    public string id;
    public int type;
    /// <summary>The address of a sound or picture, or the words.</summary>
    public string option;
}
