using System.Text.Json.Nodes;
using CSUtils;
using MusicEngine.Recording;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// Recordings that the service is to get. Each has a note beside its file until it has arrived: should the program end while the
/// MP3 is being made or waits for its turn, the next run goes on with it.
/// </summary>
public static class WaitingRecordings
{
    const string NoteEnding = ".waiting";
    /// <summary>In a note: the result whose answer will name the recording's place.</summary>
    const string ResultField = "follows_result";

    /// <summary>What this run takes care of by itself.</summary>
    static readonly HashSet<string> inHand = [];
    /// <summary>Named by the answers of this run, for the id of each result.</summary>
    static readonly Dictionary<string, Dictionary<string, string>> places = [];

    static WaitingRecordings() => FrameLoop.Beginning += () =>
    {
        inHand.Clear();
        places.Clear();
    };

    static string AllFolders => Platform.DataFolder + "/AudioRecord";
    /// <summary>The folder of the user's recordings.</summary>
    public static string Folder => SafePath.In(AllFolders, SafePath.Name(UserHelper.Instance.UID));

    /// <summary>Those of other users lie in folders of theirs.</summary>
    public static bool IsOwn(string path) =>
        SafePath.IsInside(Folder, path) || SafePath.IsInside(Take.Folder, path)
        || !SafePath.IsInside(AllFolders, path) && !SafePath.IsInside(Take.AllFolders, path);

    static string[] NotedIn(params string[] folders) =>
    [
        .. folders.Where(Directory.Exists)
            .SelectMany(folder => Directory.GetFiles(folder, "*" + NoteEnding, SearchOption.AllDirectories))
            .Select(note => note[..^NoteEnding.Length]),
    ];

    /// <summary>As soon as it is known that the recording will be uploaded; its MP3 may still be in the making.</summary>
    public static void Note(string path, Dictionary<string, string> fields)
    {
        if (inHand.Add(path)) Write(path, fields);
    }

    static void Write(string path, Dictionary<string, string> fields)
    {
        var written = new JsonObject();
        foreach ((string name, string value) in fields) written[name] = value;
        CFile.WriteToDisk(path + NoteEnding, written.ToJsonString());
    }

    static Dictionary<string, string> Read(string path) =>
        (JsonReading.Parse(CFile.ReadAllText(path + NoteEnding, null)) as JsonObject ?? [])
            .ToDictionary(field => field.Key, field => field.Value.AsText());

    /// <summary>The recording belongs to a result and is sent when the service has taken that, in this run or a later one.</summary>
    /// <param name="result">Its id.</param>
    public static void Follow(string path, string result)
    {
        if (inHand.Contains(path)) return;
        Note(path, places.TryGetValue(result, out Dictionary<string, string> place) ? new(place) : new() { [ResultField] = result });
        SendWhenReady(path);
    }

    /// <summary>The answer to a result may say where its recording goes.</summary>
    public static void TakePlace(string result, JsonNode answer)
    {
        JsonNode data = answer.At("data");
        (string key, string token) = (data.Text("qiniu_key", data.Text("key")), data.Text("qiniu_token", data.Text("token")));
        if (key == "" || token == "") return;
        places[result] = QiNiuUploadManager.PlaceOf(key, token);
        // Its child may have left meanwhile.
        foreach (string path in NotedIn(AllFolders, Take.AllFolders).Where(path => Read(path).GetValueOrDefault(ResultField) == result))
        {
            Write(path, places[result]);
            SendWhenReady(path);
        }
    }

    /// <summary>Once its file is complete and its place known; until then it waits.</summary>
    public static void SendWhenReady(string path)
    {
        if (!File.Exists(path + NoteEnding) || !File.Exists(path) || File.Exists(SoundOf(path))) return;
        Dictionary<string, string> fields = Read(path);
        if (!fields.ContainsKey(ResultField)) QiNiuUploadManager.UpLoadRecordFile(path, fields);
    }

    public static void Forget(string path)
    {
        inHand.Remove(path);
        CFile.DeleteFile(path + NoteEnding, null);
    }

    /// <summary>The service did not take it: the next login or run tries again.</summary>
    public static void LeaveForLater(string path) => inHand.Remove(path);

    /// <summary>Goes on with what an earlier run or login has left.</summary>
    public static void Resume()
    {
        foreach (string path in NotedIn(Folder, Take.Folder))
            if (inHand.Add(path)) Resume(path);
        DeleteOld();
    }

    /// <summary>
    /// Who has just played can hear and share its recording. Older ones go, unless they are still to be sent, maybe with a film.
    /// </summary>
    static void DeleteOld()
    {
        if (!Directory.Exists(Folder)) return;
        string filmed = Preferences.GetText(FilmedRound.Key);
        DateTime yesterday = DateTime.UtcNow.AddDays(-1);
        bool IsOver(string path) => File.GetLastWriteTimeUtc(path) < yesterday
            && !File.Exists(path + NoteEnding) && !filmed.Contains(Path.GetFileName(path), StringComparison.Ordinal);
        string[] old = [.. Directory.GetFiles(Folder, "*.mp3").Where(IsOver)];
        // After a school year there are thousands.
        if (old.Length > 0) BackgroundWork.Run(() => Task.Run(() => Array.ForEach(old, path => CFile.DeleteFile(path, null))));
    }

    static void Resume(string path)
    {
        string wav = SoundOf(path);
        if (!File.Exists(wav) && !File.Exists(path)) Forget(path);
        else if (!File.Exists(wav)) SendWhenReady(path);
        else BackgroundWork.Fetch(() => Encode(wav, path), (made, error) =>
        {
            if (made != null) SendWhenReady(made);
            else CLog.E(nameof(WaitingRecordings), $"The recording {wav} waits for the next run: {error}");
        });
    }

    /// <summary>What its MP3 is made from, which goes when that is complete.</summary>
    static string SoundOf(string path) => Path.ChangeExtension(path, ".wav");

    static string Encode(string wav, string mp3)
    {
        Mp3Encoder.Encode(wav, mp3).GetAwaiter().GetResult();
        CFile.DeleteFile(wav, null);
        return mp3;
    }
}
