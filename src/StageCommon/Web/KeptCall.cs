using CSUtils;
using StgUtils;

namespace StgComm;

/// <summary>
/// A call of the <see cref="Outbox"/>. Its file is named after its id and method; the first line is the address, each other one a
/// parameter. A picture that goes with it lies beside.
/// </summary>
sealed class KeptCall(EHttpMethod method, string url, Dictionary<string, string> fields)
{
    const char Separator = '〓';
    /// <summary>Behind a value that a line could not hold as it is.</summary>
    const string Escaped = "%";
    const string Read = "_data.txt", Posted = "_post.txt";

    string path;

    public string Id { get; init; } = Outbox.NewId();
    public EHttpMethod Method => method;
    public string Url => url;
    public Dictionary<string, string> Fields => fields;
    /// <summary>The file of a picture; null without one.</summary>
    public string Picture { get; set; }
    /// <summary>How long an answer may take.</summary>
    public double Seconds { get; set; } = 10;
    /// <summary>Where it lies until the service has taken it; empty for one that is only worth sending now.</summary>
    public string Folder { get; set; } = "";
    public bool IsKept => Folder != "";
    /// <summary>Where those lie that may only go when the service has taken this one.</summary>
    public string Followers => $"{Folder}/{Id}";
    string OwnPicture => $"{Folder}/{Id}.jpg";
    public APIRequest.APIResponseCallback Answered { get; set; }
    /// <summary>Not to be sent before; how often the service refused it.</summary>
    public double RestsUntil;
    public int Refusals;
    /// <summary>How often it did not get through although others did, and how many answers they had got by then.</summary>
    public int Misses, AnswersBefore = -1;

    /// <summary>Once. While the disk is full it stays in memory, and the next time may succeed.</summary>
    public void Write()
    {
        if (!IsKept || path != null) return;
        string file = $"{Folder}/{Id}{(method == APIRequest.kHttpMethodGET ? Read : Posted)}";
        try
        {
            if (Picture != OwnPicture && File.Exists(Picture))
            {
                Directory.CreateDirectory(Folder);
                File.Copy(Picture, OwnPicture, overwrite: true);
                Picture = OwnPicture;
            }
            CFile.WriteToDisk(file, url + "\n" + string.Concat((fields ?? []).Select(p => Line(p.Key, p.Value ?? ""))));
            path = file;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.Ee("Outbox", "A result could not be kept on the disk", e);
        }
    }

    /// <summary>At once, for its folder may be read in the next moment. What a virus scanner holds goes later.</summary>
    public void Delete()
    {
        if (path != null) Delete(path);
        if (!IsKept) return;
        Delete(OwnPicture);
        CFile.DeleteDir(Followers, null);
    }

    static void Delete(string file)
    {
        try { if (File.Exists(file)) File.Delete(file); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            BackgroundWork.Run(() => Task.FromResult(CFile.DeleteFile(file, null)));
        }
    }

    /// <summary>The service has taken this one, and its followers are calls like any other.</summary>
    /// <returns>False when they can't be moved yet; the service may be asked once more then.</returns>
    public bool TryFreeFollowers(List<KeptCall> freed)
    {
        if (!IsKept || !Directory.Exists(Followers)) return true;
        try
        {
            foreach (string follower in Directory.GetFiles(Followers, "*.txt"))
            {
                string free = $"{Folder}/{Path.GetFileName(follower)}";
                // It was flushed when it was written, and a game may be running.
                CFile.MoveFile(follower, free, null);
                if (TryRead(free, out KeptCall call)) freed.Add(call);
            }
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.Ee("Outbox", "What follows a call can't be moved: " + url, e);
            return false;
        }
    }

    /// <summary>Whoever asked is told once.</summary>
    public void Tell(APIRequest request, bool isSuccess, string text)
    {
        APIRequest.APIResponseCallback answered = Answered;
        Answered = null;
        try { answered?.Invoke(request, isSuccess, text); }
        catch (Exception e) { CLog.Ex("Outbox", "What follows a call failed: " + url, e); }
    }

    /// <summary>One that can't be read stays where it is.</summary>
    public static bool TryRead(string path, out KeptCall call)
    {
        call = null;
        try
        {
            string[] lines = CFile.ReadAllText(path, null).Split('\n', StringSplitOptions.RemoveEmptyEntries);
            var fields = new Dictionary<string, string>();
            foreach (string[] pieces in lines.Skip(1).Select(line => line.Split(Separator)))
                fields[pieces[0]] = pieces is [_, _, Escaped, ..] ? Uri.UnescapeDataString(pieces[1]) : pieces[1];
            bool isPosted = path.EndsWith(Posted, StringComparison.Ordinal);
            string id = Path.GetFileName(path).Split('_')[0];
            call = new(isPosted ? APIRequest.kHttpMethodPOST : APIRequest.kHttpMethodGET, lines[0], fields)
            {
                Id = id,
                path = path,
                Folder = Path.GetDirectoryName(path),
            };
            if (File.Exists(call.OwnPicture)) call.Picture = call.OwnPicture;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or IndexOutOfRangeException)
        {
            CLog.Ee("Outbox", "A kept call can't be read: " + path, e);
        }
        return call != null;
    }

    static string Line(string key, string value)
    {
        bool isPlain = value.AsSpan().IndexOfAny('\r', '\n', Separator) < 0;
        return key + Separator + (isPlain ? value : Uri.EscapeDataString(value) + Separator + Escaped) + "\n";
    }
}
