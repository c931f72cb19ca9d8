using System.Collections.Concurrent;
using System.Text;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Files kept from the web. One transfer at a time fills a place: whoever wants the same address there meanwhile shares its outcome.
/// A note beside each file tells where it came from, so that nobody gets another address's file of the same name.
/// </summary>
public static class WebStore
{
    /// <summary>Lies beside the files and has a note under the name of each.</summary>
    const string Notes = ".from";
    /// <summary>Bytes. File systems take 255, and on its way a file has more behind its name.</summary>
    const int LongestName = 230;
    const int LongestEnding = 8;

    sealed record Wish(WebCall Call, Action<WebCall> Done);

    static readonly Dictionary<string, List<Wish>> places = [];
    /// <summary>Which address a place belongs to, also before its file has come.</summary>
    static readonly ConcurrentDictionary<string, string> owners = [];
    /// <summary>Places whose file was found to be no network's page; what comes later is looked at on its arrival.</summary>
    static readonly ConcurrentDictionary<string, bool> genuine = [];

    /// <summary>For each server the latest file that came from it or was found to be here, as address and place.</summary>
    static readonly ConcurrentDictionary<string, (string Url, string Path)> latest = [];

    static WebStore() => FrameLoop.Beginning += () =>
    {
        places.Clear();
        owners.Clear();
        genuine.Clear();
        latest.Clear();
    };

    /// <summary>Downloads may have to name a page as theirs; a setting.</summary>
    public static void NameReferer(WebCall call)
    {
        if (AppConfig.GetStr("download_referer", "") is { Length: > 0 } page) call.Headers["Referer"] = page;
    }

    /// <summary>
    /// The file name at the end of an address, without what follows a question mark. One that no file could have is replaced: each
    /// Chinese letter of an address takes nine signs.
    /// </summary>
    public static string FileNameOf(string url)
    {
        string name = (url ?? "").Trim().Split('/')[^1].Split('?')[0];
        if (Encoding.UTF8.GetByteCount(name) <= LongestName) return name;
        string ending = Path.GetExtension(name);
        return CString.GetMD5(name) + (ending.Length > LongestEnding ? "" : ending);
    }

    /// <summary>Whether the file is here and came from this address.</summary>
    public static bool Has(string url, string path)
    {
        if (!CFile.HasContent(path)) return false;
        if (!WebCall.IsWebAddress(url)) return true;
        if (OwnerOf(path, AddressOf(url)) != AddressOf(url) || DropStray(url, path) || IsOutdated(url, path)) return false;
        latest[ServerOf(url)] = (url, path);
        return true;
    }

    /// <summary>A file from the same server that is here: its address and length, or null.</summary>
    public static (string Url, long Length)? KnownBeside(string url) =>
        latest.TryGetValue(ServerOf(url), out (string Url, string Path) known) && File.Exists(known.Path)
            ? (known.Url, new FileInfo(known.Path).Length)
            : null;

    /// <summary>An earlier version has kept a network's pages as files.</summary>
    static bool DropStray(string url, string path)
    {
        bool isStray = !genuine.ContainsKey(path) && StrayPage.IsIn(path, url);
        if (isStray) CFile.DeleteFile(path, null); else genuine[path] = true;
        return isStray;
    }

    /// <summary>
    /// A new version of the program may bring another film or sound under the same name. A first start that lies in the future
    /// tells nothing: the clock was set back since.
    /// </summary>
    static bool IsOutdated(string url, string path) =>
        Uri.TryCreate(url, UriKind.Absolute, out Uri uri) && uri.IsLoopback
            && BuildInfo.FirstStart < DateTime.UtcNow && File.GetLastWriteTimeUtc(path) < BuildInfo.FirstStart;

    /// <summary>Where the file of an address lies: the wanted place, or one beside it when that belongs to another address.</summary>
    public static string PlaceOf(string url, string wanted)
    {
        if (!WebCall.IsWebAddress(url)) return wanted;
        string address = AddressOf(url), ending = Path.GetExtension(wanted);
        string beside = $"{wanted[..^ending.Length]}-{CString.GetMD5(address)[..8]}{ending}";
        if (File.Exists(beside)) return beside;
        return OwnerOf(wanted, address) == address ? wanted : beside;
    }

    /// <summary>Fetches a file, also when an older one lies there; that stays until the new one is whole.</summary>
    /// <param name="done">Whether it is here, or else the reason.</param>
    /// <returns>Aborting it takes the wish back.</returns>
    public static WebCall Fetch(string url, string path, Action<bool, string> done)
    {
        var call = new WebCall("GET", url) { SavePath = path };
        NameReferer(call);
        Fetch(call, ended => done(ended.IsSuccess, ended.IsSuccess ? "" : $"{Secrets.Hide(url)}: {ended.State} {ended.Code}"));
        return call;
    }

    /// <summary>The same with a call of the caller's making.</summary>
    /// <param name="done">Gets the call that was made in the end, which may be somebody else's.</param>
    public static void Fetch(WebCall call, Action<WebCall> done)
    {
        if (!places.TryGetValue(call.SavePath, out List<Wish> wishes)) places[call.SavePath] = wishes = [];
        call.Aborted = () => TakeBack(call, wishes);
        wishes.Add(new(call, done));
        if (wishes.Count == 1) call.Send(ended => End(ended, wishes));
    }

    static void End(WebCall call, List<Wish> wishes)
    {
        string address = AddressOf(call.Url);
        if (call.IsSuccess && WebCall.IsWebAddress(call.Url))
        {
            Note(address, call.SavePath);
            latest[ServerOf(call.Url)] = (call.Url, call.SavePath);
        }
        Wish[] answered = [.. wishes.Where(wish => AddressOf(wish.Call.Url) == address)];
        wishes.RemoveAll(answered.Contains);
        BeginNext(call.SavePath, wishes);
        foreach (Wish wish in answered)
        {
            try { wish.Done(call); }
            catch (Exception e) { CLog.Ex(nameof(WebStore), "What follows a transfer failed: " + Secrets.Hide(call.Url), e); }
        }
    }

    static void TakeBack(WebCall call, List<Wish> wishes)
    {
        int index = wishes.FindIndex(wish => wish.Call == call);
        if (index < 0) return;
        wishes.RemoveAt(index);
        if (index == 0) BeginNext(call.SavePath, wishes);
    }

    static void BeginNext(string place, List<Wish> wishes)
    {
        if (wishes.Count > 0) wishes[0].Call.Send(ended => End(ended, wishes));
        else places.Remove(place);
    }

    // Notes

    /// <summary>
    /// Without what may differ between two requests for one file: scheme, query, and the port of a service on this machine.
    /// </summary>
    static string AddressOf(string url) =>
        Uri.TryCreate(url, UriKind.Absolute, out Uri uri) ? (uri.IsLoopback ? "localhost" : uri.Authority) + uri.AbsolutePath : url;

    public static string ServerOf(string url) => Uri.TryCreate(url, UriKind.Absolute, out Uri uri) ? uri.Authority : "";

    static string NotePath(string path) => Path.Combine(Path.GetDirectoryName(path) ?? "", Notes, Path.GetFileName(path));

    /// <summary>
    /// A file that an installation or an earlier version has brought has no note:
    /// it is that of the first address that asks for it.
    /// </summary>
    static string OwnerOf(string path, string asking)
    {
        string note = NotePath(path);
        bool isNoted = File.Exists(note);
        string owner = owners.GetOrAdd(path, _ => isNoted ? File.ReadAllText(note) : asking);
        if (!isNoted && File.Exists(path)) Note(owner, path);
        return owner;
    }

    static void Note(string address, string path)
    {
        owners[path] = address;
        try { CFile.Replace(NotePath(path), note => File.WriteAllText(note, address)); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.Ee(nameof(WebStore), "Where this file came from could not be noted: " + path, e);
        }
    }
}
