using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace SampleService;

/// <summary>The games' sample materials in pages, as the developers' game browser asks for them: ten files, or a query.</summary>
static class MaterialPages
{
    const int Files = 10, GameMaterial = 21;

    /// <summary>Null for any other request.</summary>
    public static JsonNode Answer(Request request, Answers answers)
    {
        Match file = Regex.Match(request.Path, @"^BaseData/AllGameData/gameData_page00([0-9])\.txt$");
        if (file.Success) return Page(All(answers).Where((_, i) => i % Files == int.Parse(file.Groups[1].Value)));
        if (request.Call != "materials" || request.Number("type") != GameMaterial) return null;
        int size = request.Number("size");
        return Page(All(answers).Skip(request.Number("page") * size).Take(size));
    }

    static IEnumerable<JsonNode> All(Answers answers) => answers.Below("samples")
        .SelectMany(sample => (sample["data"] as JsonObject)?["materials"] as JsonArray ?? [])
        .Where(material => material["game_type"] != null);

    static JsonObject Page(IEnumerable<JsonNode> materials) => new()
    {
        ["error"] = 0,
        ["data"] = new JsonArray([.. materials.Select(material => material.DeepClone())]),
    };
}
