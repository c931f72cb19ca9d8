/*
 * Logs handled requests in memory and, if a path is given, in a file. The service calls Add once
 * the status is decided and before the reply goes out; Add first builds an entry without the
 * secrets. The list and the writer share one lock, since requests arrive in parallel.
 */
using System.Text.Encodings.Web;
using System.Text.Json;

namespace SampleService;

/// <summary>One request as the journal keeps it: secrets are left out.</summary>
public sealed record JournalEntry(
    string Method, string Path, IReadOnlyDictionary<string, string> Fields, IReadOnlyDictionary<string, string> Headers,
    long BodyLength, int Status)
{
    public string this[string field] => Fields.GetValueOrDefault(field, "");
    public override string ToString() => $"{Method} {Path}";
}

/// <summary>Every request that reached the service, in order; also as a file with a JSON line each.</summary>
public sealed class Journal : IDisposable
{
    const int Longest = 2_000;
    static readonly string[] Secrets = ["token", "code", "record_Token", "service_key"];
    static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    readonly List<JournalEntry> entries = [];
    readonly StreamWriter file;

    internal Journal(string path)
    {
        if (!string.IsNullOrEmpty(path)) file = new StreamWriter(path) { AutoFlush = true };
    }

    /// <summary>
    /// A copy taken under the lock, so callers can walk it while requests are still being added.
    /// </summary>
    public JournalEntry[] Entries { get { lock (entries) return [.. entries]; } }

    public JournalEntry[] For(string path) => [.. Entries.Where(e => e.Path.Contains(path, StringComparison.Ordinal))];

    public void Clear() { lock (entries) entries.Clear(); }

    public void Dispose() { lock (entries) file?.Dispose(); }

    internal void Add(Request request, int status)
    {
        var entry = new JournalEntry(request.Method, request.Path, Open(request.Fields), Open(request.Headers), request.BodyLength, status);
        lock (entries)
        {
            // At 2,000 entries the oldest 1,000 go at once; the file keeps their lines.
            if (entries.Count == Longest) entries.RemoveRange(0, Longest / 2);
            entries.Add(entry);
            if (file?.BaseStream != null) file.WriteLine(JsonSerializer.Serialize(entry, Readable));
        }
    }

    /// <summary>
    /// Secrets are matched in any case. The new dictionary is case-sensitive, even for headers,
    /// whose source is not.
    /// </summary>
    static Dictionary<string, string> Open(Dictionary<string, string> pairs) =>
        pairs.Where(p => !Secrets.Contains(p.Key, StringComparer.OrdinalIgnoreCase)).ToDictionary(p => p.Key, p => p.Value);
}
