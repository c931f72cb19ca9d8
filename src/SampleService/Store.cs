using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using CSUtils;

namespace SampleService;

public sealed class Account
{
    public int Uid { get; set; }
    public string Phone { get; set; }
    public string Token { get; set; }
    public Dictionary<string, string> Profile { get; set; } = [];
    public int Coins { get; set; }
    public int CoinsToday { get; set; }
    public DateTime CoinDay { get; set; }
    public HashSet<string> CompletedLessons { get; set; } = [];
    /// <summary>By item of a combined lesson that was left between two of them.</summary>
    public Dictionary<string, string> NextPractices { get; set; } = [];
    /// <summary>By song.</summary>
    public Dictionary<string, int> BestScores { get; set; } = [];
    /// <summary>The grades of these scores.</summary>
    public Dictionary<string, string> BestLevels { get; set; } = [];
    public HashSet<string> Favourites { get; set; } = [];

    internal bool IsWhole => Profile != null && CompletedLessons != null && NextPractices != null
        && BestScores != null && BestLevels != null && Favourites != null;
}

public sealed record Result(int Uid, string Material, DateTime Time, Dictionary<string, string> Fields);

/// <summary>A work of a user; it is listed once its file is stored.</summary>
public sealed record Recording(int Uid, string Key, string Name);

public sealed class State
{
    public Dictionary<int, Account> Accounts { get; set; } = [];
    public List<Result> Results { get; set; } = [];
    /// <summary>Keys that may still be uploaded, with their tokens.</summary>
    public Dictionary<string, string> UploadTokens { get; set; } = [];
    public List<Dictionary<string, string>> Submissions { get; set; } = [];
    public List<Recording> Recordings { get; set; } = [];
    public Dictionary<string, JsonObject> Works { get; set; } = [];
    /// <summary>The answers to the latest calls that had an id: a repeat gets the same one and changes nothing.</summary>
    public OrderedDictionary<string, JsonNode> Taken { get; set; } = [];

    internal bool IsWhole =>
        Results != null && UploadTokens != null && Submissions != null && Recordings != null && Works != null && Taken != null
        && Accounts?.Values.All(account => account is { IsWhole: true }) == true;
}

/// <summary>What the service remembers, in one readable file.</summary>
public sealed class Store
{
    /// <summary>Of the 64 levels that a file of JSON can have, the first three lead to a work's document.</summary>
    internal const int DeepestDocument = 60;

    static readonly JsonSerializerOptions Readable = new() { WriteIndented = true, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    readonly string file;
    /// <summary>What the file holds: a call that only reads leaves it alone.</summary>
    byte[] written = [];
    long waitsAgain;

    internal Store(string folder)
    {
        folder = Path.GetFullPath(folder);
        UploadFolder = Path.Combine(folder, "uploads");
        Directory.CreateDirectory(UploadFolder);
        file = Path.Combine(folder, "service.json");
        State = Read();
    }

    public State State { get; }
    public string UploadFolder { get; }
    /// <summary>Replaced by tests that look at another day.</summary>
    public Func<DateTime> Clock { get; set; } = () => DateTime.Now;

    public Account Account(int uid)
    {
        if (!State.Accounts.TryGetValue(uid, out Account account)) State.Accounts[uid] = account = new Account { Uid = uid };
        return account;
    }

    public void Save()
    {
        lock (State)
        {
            byte[] now = JsonSerializer.SerializeToUtf8Bytes(State, Readable);
            if (now.AsSpan().SequenceEqual(written)) return;
            string beside = file + ".tmp";
            try
            {
                using (FileStream stream = File.Create(beside))
                {
                    stream.Write(now);
                    // Some file systems would keep the new name without its content when the power fails.
                    stream.Flush(flushToDisk: true);
                }
                if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(beside, UnixFileMode.UserRead | UnixFileMode.UserWrite);
                HeldFile.Move(beside, file, ref waitsAgain);
                written = now;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // On a full disk, or while another program holds the file, all stays in memory, and the next request or the end of the program tries again.
                Console.Error.WriteLine($"Sample service: {file} cannot be written yet. {e.Message}");
            }
        }
    }

    State Read()
    {
        if (!File.Exists(file)) return new State();
        try
        {
            State state = JsonSerializer.Deserialize<State>(File.ReadAllText(file));
            return state is { IsWhole: true } ? state : throw new JsonException("A list or an account is null.");
        }
        catch (JsonException e)
        {
            string kept = file + ".unreadable";
            HeldFile.Move(file, kept);
            Console.Error.WriteLine($"Sample service: {file} cannot be read and is kept as {kept}; starting anew. {e.Message}");
            return new State();
        }
    }
}
