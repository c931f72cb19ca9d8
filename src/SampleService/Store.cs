using System.Text.Json;
using System.Text.Json.Nodes;
using CSUtils;
using Microsoft.Data.Sqlite;
using SQLitePCL;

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

/// <summary>What the service remembers, in one database.</summary>
/// <remarks>Nothing locks its file, since locks fail on some sticks and network drives: one program at a time uses a data folder.</remarks>
public sealed class Store : IDisposable
{
    /// <summary>Of the 64 levels that an answer can have, the first lead to a work's document.</summary>
    internal const int DeepestDocument = 60;

    /// <remarks>A repeated call comes soon, or after a long time without the service in which few others came.</remarks>
    const string Schema = """
        CREATE TABLE Accounts (Name INTEGER PRIMARY KEY, Json TEXT NOT NULL);
        CREATE INDEX Phones ON Accounts (json_extract(Json, '$.Phone'));
        CREATE TABLE Works (Name TEXT PRIMARY KEY, Json TEXT NOT NULL);
        CREATE TABLE Recordings (Name TEXT PRIMARY KEY, Json TEXT NOT NULL);
        CREATE TABLE UploadTokens (Name TEXT PRIMARY KEY, Json TEXT NOT NULL);
        CREATE TABLE Submissions (Name INTEGER PRIMARY KEY, Json TEXT NOT NULL);

        CREATE TABLE Taken (Name TEXT PRIMARY KEY, Json TEXT NOT NULL);
        CREATE TRIGGER KeepLatest AFTER INSERT ON Taken BEGIN
            DELETE FROM Taken WHERE rowid <= new.rowid - 3000;
        END;

        CREATE TABLE Results (Name INTEGER PRIMARY KEY, Json TEXT NOT NULL);
        CREATE TABLE BestPoints (Material TEXT, Uid INTEGER, Points INTEGER, PRIMARY KEY (Material, Uid)) WITHOUT ROWID;
        CREATE TRIGGER KeepBest AFTER INSERT ON Results WHEN json_extract(new.Json, '$.Fields.score') NOT GLOB '*[^0-9]*' BEGIN
            INSERT INTO BestPoints VALUES (json_extract(new.Json, '$.Material'), json_extract(new.Json, '$.Uid'),
                    CAST(json_extract(new.Json, '$.Fields.score') AS INTEGER))
                ON CONFLICT DO UPDATE SET Points = max(Points, excluded.Points);
        END;

        PRAGMA user_version = 1;
        """;

    const int Malformed = 1, Corrupt = 11, NoDatabase = 26;

    readonly string file, earlier;
    readonly ITable[] tables;
    /// <summary>What the disk has not taken yet.</summary>
    readonly List<Change> waiting = [];
    SqliteConnection data;
    /// <summary>The whole database lies in memory, since the disk has not taken it yet.</summary>
    bool isNew;
    /// <summary>Since the first call: the window does not wait for it. A file that is missing later may come back, with its stick.</summary>
    bool isFound;
    bool isClosed;

    internal Store(string folder)
    {
        folder = Path.GetFullPath(folder);
        UploadFolder = Path.Combine(folder, "uploads");
        Directory.CreateDirectory(UploadFolder);
        (file, earlier) = (Path.Combine(folder, "service.db"), Path.Combine(folder, "service.json"));
        tables =
        [
            Accounts = new(this, nameof(Accounts)),
            Works = new(this, nameof(Works)),
            Recordings = new(this, nameof(Recordings)),
            UploadTokens = new(this, nameof(UploadTokens)),
            Submissions = new(this, nameof(Submissions)),
            Taken = new(this, nameof(Taken)),
            Results = new(this, nameof(Results)),
        ];
    }

    public Table<int, Account> Accounts { get; }
    public Table<string, JsonObject> Works { get; }
    /// <summary>By owner and key.</summary>
    public Table<string, Recording> Recordings { get; }
    /// <summary>By the keys that may still be uploaded.</summary>
    public Table<string, string> UploadTokens { get; }
    public Table<int, Dictionary<string, string>> Submissions { get; }
    /// <summary>The answers to the latest calls that had an id: a repeat gets the same one and changes nothing.</summary>
    public Table<string, JsonObject> Taken { get; }
    public Table<int, Result> Results { get; }
    public string UploadFolder { get; }
    /// <summary>Replaced by tests that look at another day.</summary>
    public Func<DateTime> Clock { get; set; } = () => DateTime.Now;

    public Account Account(int uid) => Accounts[uid] ??= new Account { Uid = uid };

    /// <summary>Null when nobody has signed in with this number.</summary>
    public Account AccountOf(string phone) =>
        Value("SELECT Name FROM Accounts WHERE json_extract(Json, '$.Phone') = $0", phone) is long uid ? Accounts[(int)uid] : null;

    public int LargestUid => Value("SELECT max(Name) FROM Accounts") is long uid ? (int)uid : 0;

    /// <summary>How many others have had more points with this material.</summary>
    public int CountBetter(string material, int uid, int points) => (int)(long)Value(
        "SELECT count(*) FROM BestPoints WHERE Material = $0 AND Uid <> $1 AND Points > $2", material, uid, points);

    /// <summary>All that the call changes is kept, or nothing.</summary>
    public T Remember<T>(Func<T> call)
    {
        lock (tables)
        {
            try
            {
                T answer = call();
                Save();
                return answer;
            }
            catch (Exception e)
            {
                Recover(e);
                throw;
            }
            finally { Array.ForEach(tables, table => table.Forget()); }
        }
    }

    public void Dispose()
    {
        lock (tables)
        {
            Save();
            Close();
            isClosed = true;
        }
    }

    internal object Value(string sql, params object[] values) => Rows(sql, values).FirstOrDefault();

    /// <returns>The first column.</returns>
    internal List<object> Rows(string sql, params object[] values)
    {
        lock (tables)
        {
            if (data == null) Open(showsWaiting: true);
            using SqliteCommand command = data.CreateCommand();
            command.CommandText = sql;
            foreach ((int i, object value) in values.Index()) command.Parameters.AddWithValue($"${i}", value);
            using SqliteDataReader reader = command.ExecuteReader();
            List<object> rows = [];
            while (reader.Read()) rows.Add(reader.GetValue(0));
            return rows;
        }
    }

    /// <param name="showsWaiting">To read also what the disk has not taken yet. Nothing can be written then.</param>
    void Open(bool showsWaiting)
    {
        ObjectDisposedException.ThrowIf(isClosed, this);
        if (!isFound)
        {
            if (!IsThere()) StartAnew();
            if (!isNew && File.Exists(earlier)) Try(() => HeldFile.Move(earlier, earlier + ".old"));
            isFound = true;
        }
        showsWaiting &= waiting.Count > 0;
        data ??= Connect(file, showsWaiting ? "MEMORY" : "TRUNCATE");
        if (!showsWaiting) return;
        // One that can only be read refuses even what would stay in memory.
        if (raw.sqlite3_db_readonly(data.Handle, "main") == 1)
        {
            using SqliteConnection disk = data;
            data = Connect(":memory:", "MEMORY");
            disk.BackupDatabase(data);
        }
        // A transaction that stays in memory and is never committed.
        Rows("PRAGMA cache_spill = OFF; BEGIN");
        foreach (Change change in waiting) Rows(change.Sql, change.Values);
    }

    bool IsThere()
    {
        if (IsMissing) return false;
        try
        {
            data = Connect(file, "TRUNCATE");
            // A first start that was broken off leaves an empty database.
            return (long)Value("PRAGMA user_version") > 0;
        }
        catch (SqliteException e)
        {
            Recover(e);
            if (IsMissing) return false;
            throw;
        }
    }

    /// <summary>Without its folder the disk is away, with all that it has.</summary>
    bool IsMissing => !File.Exists(file) && Directory.Exists(UploadFolder);

    static SqliteConnection Connect(string file, string journal)
    {
        SqliteConnectionStringBuilder place = new()
        {
            DataSource = file,
            Mode = SqliteOpenMode.ReadWrite,
            Vfs = OperatingSystem.IsWindows() ? "win32-none" : "unix-none",
            Pooling = false,
        };
        SqliteConnection made = new(place.ConnectionString);
        try
        {
            made.Open();
            using SqliteCommand command = made.CreateCommand();
            // Each answer waits until the disk has it. Temporary files would fail on a full one.
            command.CommandText =
                $"PRAGMA journal_mode = {journal}; PRAGMA synchronous = FULL; PRAGMA fullfsync = ON; PRAGMA temp_store = MEMORY";
            command.ExecuteNonQuery();
            return made;
        }
        catch
        {
            made.Dispose();
            throw;
        }
    }

    void Close()
    {
        data?.Dispose();
        data = null;
    }

    void Save()
    {
        Change[] changes = [.. tables.SelectMany(table => table.Changes())];
        // Until now the connection has only shown what waits.
        if (waiting.Count > 0) Close();
        waiting.AddRange(changes);
        if (waiting.Count > 0) Try(Write);
        if (isNew) Try(PutOnDisk);
    }

    /// <summary>On a full disk, or while another program holds the file, all stays in memory, and the next call or the end tries again.</summary>
    void Try(Action write)
    {
        try { write(); }
        catch (Exception e) when (e is SqliteException or IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"Sample service: {file} cannot be written yet. {e.Message}");
            Recover(e);
        }
    }

    void Write()
    {
        if (data == null) Open(showsWaiting: false);
        Rows("BEGIN");
        foreach (Change change in waiting) Rows(change.Sql, change.Values);
        Rows("COMMIT");
        waiting.Clear();
    }

    void PutOnDisk()
    {
        using (File.Open(file, FileMode.OpenOrCreate)) { }
        // Its journal gets the same rights.
        if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(file, UnixFileMode.UserRead | UnixFileMode.UserWrite);
        using (SqliteConnection disk = Connect(file, "TRUNCATE"))
        using (SqliteCommand version = disk.CreateCommand())
        {
            version.CommandText = "PRAGMA user_version";
            if ((long)version.ExecuteScalar() == 0) data.BackupDatabase(disk);
            else Console.Error.WriteLine($"Sample service: {file} was only away for a while; what came meanwhile is not in it.");
        }
        Close();
        isNew = false;
    }

    /// <summary>A new connection may find all well again: a stick can have been away for a moment.</summary>
    void Recover(Exception fault)
    {
        if (isNew) return;
        Close();
        if (!TellsDamage(fault) || !IsDamaged()) return;
        isFound = false;
        string kept = file + ".unreadable";
        foreach (string ending in (string[])["", "-journal"])
            if (File.Exists(file + ending)) HeldFile.Move(file + ending, kept + ending);
            else HeldFile.Delete(kept + ending);
        Console.Error.WriteLine($"Sample service: {file} cannot be read and is kept as {kept}; starting anew. {fault.Message}");
    }

    /// <summary>SQLite says so also while the disk does not answer.</summary>
    bool IsDamaged()
    {
        try
        {
            using (FileStream all = File.OpenRead(file)) all.CopyTo(Stream.Null);
            data = Connect(file, "TRUNCATE");
            return (string)Value("PRAGMA integrity_check") != "ok" || Accounts.Any(account => !account.IsWhole);
        }
        catch (Exception e) { return TellsDamage(e); }
        finally { Close(); }
    }

    static bool TellsDamage(Exception fault) =>
        fault is JsonException or SqliteException { SqliteErrorCode: Malformed or Corrupt or NoDatabase };

    void StartAnew()
    {
        Close();
        data = Connect(":memory:", "MEMORY");
        Rows(Schema);
        if (File.Exists(earlier)) TakeOver();
        Write();
        isNew = true;
        Try(PutOnDisk);
    }

    /// <summary>Earlier versions kept the same tables in one JSON document.</summary>
    void TakeOver()
    {
        Rows("BEGIN");
        try
        {
            using FileStream stream = File.OpenRead(earlier);
            using JsonDocument all = JsonDocument.Parse(stream);
            foreach (Change row in tables.SelectMany(table => table.From(all.RootElement))) Rows(row.Sql, row.Values);
            Rows("UPDATE OR REPLACE Recordings SET Name = json_extract(Json, '$.Uid') || '/' || json_extract(Json, '$.Key')");
            if (Accounts.Any(account => !account.IsWhole)) throw new JsonException("A list is null.");
            Rows("COMMIT");
        }
        // Of SQLite's words only those for a value that is missing or of another kind: when memory is short, the file is sound.
        catch (Exception e) when (e is JsonException or InvalidOperationException or SqliteException { SqliteErrorCode: 19 or 20 })
        {
            Rows("ROLLBACK");
            string kept = earlier + ".unreadable";
            HeldFile.Move(earlier, kept);
            Console.Error.WriteLine($"Sample service: {earlier} cannot be read and is kept as {kept}; starting anew. {e.Message}");
        }
    }
}
