using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using CSUtils;

namespace CSWeb;

/// <summary>
/// Who may use the file server, and where. This machine may read without the access code; other machines, other sites' pages
/// and every change need it: as the parameter "accessCode" or the header "X-Access-Code". For reading, a browser may also give
/// it as the password that it is asked for.
/// </summary>
static partial class WebAccess
{
    /// <summary>Empty when none is set: nothing matches it then.</summary>
    public static string Code { get; set; } = "";

    [GeneratedRegex(@"(?<=^(?:x-access-code|authorization|cookie):)[^\r\n]*", RegexOptions.IgnoreCase | RegexOptions.Multiline)]
    private static partial Regex SecretHeader();

    /// <summary>A request's text as it may be logged.</summary>
    public static string Shown(string request) => Secrets.Hide(SecretHeader().Replace(request, " " + Secrets.Mask));

    /// <summary>Given on purpose. A remembered password would be sent along with any other site's forged request.</summary>
    public static bool ShowsCode(CReqInfo request) =>
        IsCode(FieldGet_Dictionary.GetStr(request.dataDic, "accessCode")) || IsCode(request.Header("X-Access-Code"));

    public static bool Allows(CReqInfo request, IPAddress peer)
    {
        if (ShowsCode(request)) return true;
        if (WebReq_Register.Changes(request.fileName)) return false;
        return IsCode(Password(request.Header("Authorization")))
            || IPAddress.IsLoopback(peer) && NamesThisMachine(request.Header("Host")) && !IsForOtherSite(request);
    }

    /// <summary>Another site's page can't read the answer, but might run it as a script.</summary>
    static bool IsForOtherSite(CReqInfo request)
    {
        string origin = request.Header("Origin"), site = request.Header("Sec-Fetch-Site");
        return origin != "" && origin != "http://" + request.Header("Host") || site is not ("" or "none" or "same-origin");
    }

    // A site can point its own name at this machine, and would then be allowed to read what we answer.
    static bool NamesThisMachine(string host) =>
        host == "" || Uri.TryCreate("http://" + host, UriKind.Absolute, out Uri uri) && uri.IsLoopback;

    static bool IsCode(string text) =>
        Code != "" && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(text), Encoding.UTF8.GetBytes(Code));

    static string Password(string authorization)
    {
        var bytes = new byte[authorization.Length];
        if (authorization.Split(' ') is not ["Basic", string coded] || !Convert.TryFromBase64String(coded, bytes, out int count)) return "";
        return Encoding.UTF8.GetString(bytes, 0, count).Split(':', 2)[^1];
    }

    /// <summary>The path below the root; null when it leads out, by a step up or through a link.</summary>
    public static string Below(string root, string relative)
    {
        if (!SafePath.TryIn(root, relative, out SafePath path)) return null;
        for (string step = path; step.Length > root.Length; step = Path.GetDirectoryName(step))
            if (new FileInfo(step).LinkTarget != null) return null;
        return path;
    }

    /// <summary>What a file call names: relative to the web root, or a full path inside it. Null for anything else.</summary>
    public static string InWebRoot(string path)
    {
        string root = CWebServer.webRootDir;
        path = path.Replace('\\', '/');
        if (!Path.IsPathRooted(path)) return Below(root, path);
        return (path + "/").StartsWith(root.TrimEnd('/') + "/", StringComparison.Ordinal) ? Below(root, path[root.Length..]) : null;
    }

    public static string NeedInWebRoot(string path) =>
        InWebRoot(path) ?? throw new UnauthorizedAccessException($"'{path}' is outside the web root");
}
