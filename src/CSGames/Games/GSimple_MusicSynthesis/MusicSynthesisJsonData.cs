namespace CSGames;

/// <summary>Who can come on the stage, which places it has, and who stands there at the start.</summary>
public sealed class MusicSynthesisJsonData
{
    public readonly List<string> defultInstrList, defultStagePosList, StagesPosList;
    /// <summary>The file of each performer's loop, in the order of the material.</summary>
    public readonly OrderedDictionary<string, string> musicTypeUrlDic = [];
    /// <summary>The pictures of the performers that move by showing them in turn.</summary>
    public readonly Dictionary<string, List<string>> typeImgDic = [];
    public readonly string imageUrl;

    public MusicSynthesisJsonData(JsonNode material)
    {
        defultInstrList = [.. Texts(material.At("defaultInstrucments")).Select(TitleToUpper)];
        defultStagePosList = [.. Texts(material.At("defaultPosition"))];
        StagesPosList = [.. Texts(material.At("position"))];
        imageUrl = material.Text("bg");
        foreach (JsonNode music in material.At("musicArr").Items().Select(entry => entry.At("music")))
        {
            string type = TitleToUpper(music.Text("type"));
            if (type == "" || !musicTypeUrlDic.TryAdd(type, LessonUtil.URLtoLessonPath(music.Text("url"), false))) continue;
            typeImgDic[type] = [.. Texts(music.At("spriteArr")).Select(url => LessonUtil.SourceOf(url))];
        }
    }

    static IEnumerable<string> Texts(JsonNode list) => list.Items().Select(item => item.AsText());
    static string TitleToUpper(string text) => text == "" ? "" : char.ToUpperInvariant(text[0]) + text[1..];
}
