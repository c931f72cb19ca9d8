using System.Collections;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace SampleService;

/// <summary>Things by name, each a row with its JSON. What a call has changed in them is written when it ends.</summary>
public sealed class Table<TName, T>(Store store, string table) : IEnumerable<T>, ITable where T : class
{
    const int LargestRow = 128 << 20;
    static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>What this call has asked for, and the JSON that it had then.</summary>
    readonly Dictionary<TName, (T Thing, string Json)> seen = [];
    readonly List<T> added = [];

    /// <summary>Null when there is none. What is set to null goes.</summary>
    public T this[TName name]
    {
        get
        {
            if (!seen.TryGetValue(name, out var row))
            {
                string json = (string)store.Value($"SELECT Json FROM {table} WHERE Name = $0", name);
                seen[name] = row = (json == null ? null : Read(json), json);
            }
            return row.Thing;
        }
        set
        {
            _ = this[name];
            seen[name] = (value, seen[name].Json);
        }
    }

    public int Count => (int)(long)store.Value($"SELECT count(*) FROM {table}");

    /// <summary>Under a number that nobody asks for.</summary>
    public void Add(T thing) => added.Add(thing);

    /// <summary>Those whose names begin so, in the order in which they came.</summary>
    public IEnumerable<T> Below(string start) =>
        store.Rows($"SELECT Json FROM {table} WHERE Name GLOB $0 ORDER BY rowid", start + "*").Select(Read);

    public IEnumerator<T> GetEnumerator() => store.Rows($"SELECT Json FROM {table} ORDER BY rowid").Select(Read).GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    static T Read(object json) => JsonSerializer.Deserialize<T>((string)json);
    static string Write(T thing) => thing == null ? null : JsonSerializer.Serialize(thing, Readable);

    IEnumerable<Change> ITable.Changes()
    {
        foreach ((TName name, (T thing, string before)) in seen)
        {
            string now = Write(thing);
            if (now == before) continue;
            yield return now == null ? new Change($"DELETE FROM {table} WHERE Name = $0", name) : Put(name, now);
        }
        if (added.Count == 0) yield break;
        // The disk may have taken what it seemed to refuse. Under the same number it counts once.
        long last = store.Value($"SELECT max(Name) FROM {table}") as long? ?? 0;
        foreach (T thing in added) yield return Put(++last, Write(thing));
    }

    IEnumerable<Change> ITable.From(JsonElement all)
    {
        if (!all.TryGetProperty(table, out JsonElement things)) return [];
        return things.ValueKind == JsonValueKind.Array
            ? things.EnumerateArray().Select((thing, i) => Put(i + 1, Write(thing.Deserialize<T>())))
            : things.EnumerateObject().Select(thing => Put(thing.Name, Write(thing.Value.Deserialize<T>())));
    }

    /// <summary>What the database never takes would wait for ever, and all later calls with it.</summary>
    Change Put(object name, string json) => json?.Length > LargestRow
        ? throw new InvalidOperationException($"Too long for a row of {table}.")
        : new($"REPLACE INTO {table} VALUES ($0, $1)", name, json);

    void ITable.Forget()
    {
        seen.Clear();
        added.Clear();
    }
}

interface ITable
{
    IEnumerable<Change> Changes();
    /// <summary>Its things in a document that has those of all tables, by name or in a list.</summary>
    IEnumerable<Change> From(JsonElement all);
    void Forget();
}

sealed record Change(string Sql, params object[] Values);
