using System.Text.Json.Nodes;
using CSUtils;
using MusicEngine.Recording;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// Sound recordings that the service is to get. Each has a note beside its file until it has arrived: should the program end while the
/// MP3 is being made or waits for its turn, the next run goes on with it.
/// </summary>
public static class WaitingSounds
{
    const string NoteEnding = ".waiting";

    /// <summary>What this run takes care of by itself.</summary>
    static readonly HashSet<string> inHand = [];
    static WaitingSounds() => FrameLoop.Beginning += inHand.Clear;

    /// <summary>The folder of the user's recordings.</summary>
    public static string Folder => SafePath.In(Platform.DataFolder + "/AudioRecord", SafePath.Name(UserHelper.Instance.UID));

    /// <summary>As soon as it is known that the recording will be uploaded; its MP3 may still be in the making.</summary>
    public static void Note(string mp3Path, Dictionary<string, string> fields)
    {
        if (!inHand.Add(mp3Path)) return;
        var written = new JsonObject();
        foreach ((string name, string value) in fields) written[name] = value;
        CFile.WriteAllText(mp3Path + NoteEnding, written.ToJsonString(), null);
    }

    public static void Forget(string mp3Path)
    {
        inHand.Remove(mp3Path);
        CFile.DeleteFile(mp3Path + NoteEnding, null);
    }

    /// <summary>The service did not take it: the next login or run tries again.</summary>
    public static void LeaveForLater(string mp3Path) => inHand.Remove(mp3Path);

    /// <summary>Goes on with what an earlier run or login has left.</summary>
    public static void Resume()
    {
        if (!Directory.Exists(Folder)) return;
        foreach (string note in Directory.GetFiles(Folder, "*" + NoteEnding))
        {
            string mp3 = note[..^NoteEnding.Length];
            if (inHand.Add(mp3)) Resume(mp3, JsonReading.Parse(CFile.ReadAllText(note, null)) as JsonObject ?? []);
        }
    }

    static void Resume(string mp3, JsonObject written)
    {
        string wav = Path.ChangeExtension(mp3, ".wav");
        Dictionary<string, string> fields = written.ToDictionary(field => field.Key, field => field.Value.AsText());
        if (File.Exists(mp3)) QiNiuUploadManager.UpLoadRecordFile(mp3, fields);
        else if (!File.Exists(wav)) Forget(mp3);
        else BackgroundWork.Fetch(() => Encode(wav, mp3), (made, error) =>
        {
            if (made != null) QiNiuUploadManager.UpLoadRecordFile(made, fields);
            else CLog.E(nameof(WaitingSounds), $"The recording {wav} waits for the next run: {error}");
        });
    }

    static string Encode(string wav, string mp3)
    {
        Mp3Encoder.Encode(wav, mp3).GetAwaiter().GetResult();
        File.Delete(wav);
        return mp3;
    }
}
