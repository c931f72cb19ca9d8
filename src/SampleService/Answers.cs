/*
 * Finds the answer to a call as a JSON file in a list of folders, and builds the common envelope
 * for answers made in code. Find tries the call's own file, then "_any.json" beside it, then the
 * accepted list, and returns null when none fits. Read and Below pass what they load through
 * Prepare, which parses the text anew each time, so a caller may change the tree it gets without
 * touching later answers. The folder list is shared and is read or changed under its lock.
 */
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace SampleService;

/// <summary>Answers that lie ready as files. "_any.json" answers for every other last part of a path.</summary>
sealed class Answers
{
    static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    readonly List<string> folders = [];
    readonly HashSet<string> accepted;
    readonly string address;

    public Answers(string folder, string address)
    {
        this.address = address;
        folders.Add(folder);
        accepted = [.. File.ReadAllLines(Path.Combine(folder, "accepted.txt")).Select(l => l.Trim()).Where(l => l != "" && l[0] != '#')];
    }

    /// <summary>
    /// Goes to the front, so in Read a folder added later wins over the earlier ones.
    /// </summary>
    public void Add(string folder) { lock (folders) folders.Insert(0, folder); }

    /// <summary>All answers that lie directly below this path, by name.</summary>
    public IEnumerable<JsonNode> Below(string path)
    {
        string[] places;
        lock (folders) places = [.. folders.Select(folder => Path.Combine(folder, path)).Where(Directory.Exists)];
        // Files are read only as the caller enumerates, after the lock is released; the array
        // above has fixed the folders by then.
        return places.SelectMany(place => Directory.GetFiles(place, "*.json"))
            .Order()
            .Select(file => Prepare(File.ReadAllText(file), file));
    }

    public JsonNode Find(string call)
    {
        string parent = call.Contains('/') ? call[..(call.LastIndexOf('/') + 1)] : "";
        return Read(call) ?? Read(parent + "_any") ?? (IsAccepted(call) ? Success() : null);
    }

    bool IsAccepted(string call) =>
        accepted.Contains(call) || accepted.Any(a => a.EndsWith('*') && call.StartsWith(a[..^1], StringComparison.Ordinal));

    public JsonNode Read(string call)
    {
        string[] places;
        lock (folders) places = [.. folders];
        foreach (string folder in places)
        {
            string file = Folders.Inside(folder, call + ".json");
            if (file != null && File.Exists(file)) return Prepare(File.ReadAllText(file), file);
        }
        return null;
    }

    /// <summary>Callers read the message under either name.</summary>
    public static JsonObject Success(JsonNode data = null) => Envelope(0, "", data);
    public static JsonObject Refusal(int error, string message) => Envelope(error, message, null);

    static JsonObject Envelope(int error, string message, JsonNode data) =>
        new() { ["error"] = error, ["msg"] = message, ["message"] = message, ["data"] = data ?? new JsonObject() };

    JsonNode Prepare(string text, string file)
    {
        try
        {
            // The address goes in before parsing, so it also reaches texts inside nested
            // documents.
            JsonNode answer = JsonNode.Parse(text.Replace("${base}", address), null, new JsonDocumentOptions
            {
                CommentHandling = JsonCommentHandling.Skip,
                AllowTrailingCommas = true
            });
            PackDocuments(answer);
            return answer;
        }
        catch (JsonException e)
        {
            throw new InvalidDataException($"{file} is no valid JSON: {e.Message}", e);
        }
    }

    /// <summary>Documents inside an answer travel as texts; in the files they stand open, so that people can read them.</summary>
    static void PackDocuments(JsonNode node)
    {
        if (node is JsonArray list)
            foreach (JsonNode item in list) PackDocuments(item);
        if (node is not JsonObject o) return;

        // The loop runs over a copy because it assigns to the object. Inner documents are packed
        // first, so an outer one contains them already as texts.
        foreach ((string key, JsonNode value) in o.ToArray())
        {
            PackDocuments(value);
            if (key is "event_data" or "url" && value is JsonObject or JsonArray) o[key] = value.ToJsonString(Readable);
        }
    }
}
