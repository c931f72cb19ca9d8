/*
 * Resolves a request path against the front-end folder and the web root and sends what it finds.
 * Dir passes a file to WebSrcDir, has ReadDir build a table for a folder, and answers 404 for
 * anything else. ReadDir puts the page together from GetHead and one SetTable row per entry. Every
 * branch has to see to the sending itself, because the dispatcher sends nothing after Dir.
 */
using System.Globalization;
using System.Text;
using CSUtils;
using static System.Net.WebUtility;

namespace CSWeb;

/// <summary>Answers every path without a route: a file of the front end or the web root, or a folder's listing.</summary>
public static class Req_localDir
{
    /// <summary>
    /// The suffix "" only fills the constructor's list. FileType.Get never finds these two by it,
    /// since the key it looks up begins with a dot.
    /// </summary>
    static readonly FileType file = new("", "[文件]", ""), folder = new("/src/img/dirIcon.jpg", "[文件夹]", "");

    public static void Dir(CReqInfo reqInfo)
    {
        string path = reqInfo.fileName, root = CWebServer.webRootDir;
        // A last step up is taken here; any other makes the path a missing one.
        bool isUp = path.EndsWith("/../", StringComparison.Ordinal);
        // For "/a/b/../" the last "../" is cut off, "/a/b/" is resolved and checked, and the next
        // line takes its parent. At the root itself the result is null, so the step can't leave
        // the web root.
        string inRoot = WebAccess.Below(root, isUp ? path[..^"../".Length] : path);
        if (isUp) inRoot = inRoot == null || inRoot == root ? null : Path.GetDirectoryName(inRoot);
        string inFrontEnd = WebAccess.Below(CWebServer.webSrcDir, path);

        // The front end comes first, so its file hides one of the same path in the web root.
        // Exists is false for a null path, so paths that lead out fall through to the 404.
        if (File.Exists(inFrontEnd)) WebSrcDir.ReadFile(reqInfo, inFrontEnd, path, CWebServer.webSrcDir);
        else if (File.Exists(inRoot)) WebSrcDir.ReadFile(reqInfo, inRoot, path, root);
        else if (Directory.Exists(inRoot)) ReadDir(reqInfo, new DirectoryInfo(inRoot));
        else
        {
            reqInfo.resp.code = 404;
            // The path comes from the request and is encoded before it goes into the HTML answer.
            reqInfo.resp.txt = "404 文件不存在...." + HtmlEncode(inRoot ?? path);
            reqInfo.Send();
        }
    }

    public static void ReadDir(CReqInfo reqInfo, DirectoryInfo currDir)
    {
        // A folder without a parent passes "", which GetHead takes as the root because it is
        // shorter than the root's path.
        StringBuilder page = GetHead(reqInfo, "当前目录 " + currDir.Name, currDir.Parent?.FullName ?? "");
        page.Append("\t\t<table>\n\t\t\t<tr><th colspan=\"4\"><hr></th></tr>\n");
        foreach (FileSystemInfo entry in currDir.GetFileSystemInfos())
        {
            // Escaping keeps signs such as "#" and "?" within the name: "a b#.txt" becomes
            // "a%20b%23.txt". The links are relative to the page's address, so folders get a
            // closing "/" for the links on their own page to work.
            string href = Uri.EscapeDataString(entry.Name);
            string time = entry.LastWriteTime.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
            if (entry is FileInfo info) SetTable(page, file.iconUrl, file.alt, href, entry.Name, time, CString.GetFileSizeStr(info.Length));
            else SetTable(page, CWebServer.urlRoot + folder.iconUrl, folder.alt, href + "/", entry.Name, time, "");
        }
        page.Append("\t\t</table>\n</body></head>\n");
        // Set as bytes, not as text, so that Response can state a Content-Length.
        reqInfo.resp.bytes = Encoding.UTF8.GetBytes(page.ToString());
        SendPage(reqInfo);
    }

    internal static void SendPage(CReqInfo reqInfo)
    {
        reqInfo.resp.SetHead("Accept-Ranges", "bytes");
        reqInfo.resp.SetHead("Keep-Alive", "timeout=5, max=100");
        reqInfo.resp.SetHead("Connection", "Keep-Alive");
        reqInfo.Send();
    }

    /// <summary>
    /// Encodes href and name for HTML. The icon address, alt text, time and size are inserted as
    /// they come, so a caller must pass values that need no encoding.
    /// </summary>
    public static void SetTable(StringBuilder ssb, string iconUrl, string alt, string href, string name, string lastWriteTime,
        string fileSize) =>
        ssb.Append("\t\t\t<tr>\n")
        .Append($"\t\t\t\t<td valign=\"top\"><img src=\"{iconUrl}\" width=\"20\" height=\"20\" alt = \"{alt}\"></td>\n")
        .Append($"\t\t\t\t<td><a href=\"{HtmlEncode(href)}\">{HtmlEncode(name)}</a></td>")
        .Append($"<td align=\"right\">{lastWriteTime}</td>")
        .Append($"<td align=\"right\">{fileSize}</td>\n")
        .Append("\t\t\t</tr>\n");

    /// <summary>A page up to where its content begins.</summary>
    public static StringBuilder GetHead(CReqInfo reqInfo, string fileName, string parentFullName)
    {
        string site = CWebServer.urlRoot;
        // Comparing lengths is enough for folders inside the root. With the root "/srv/web" (8
        // signs), the root's own parent "/srv" has 4 and gives no link back, while the parent of
        // "/srv/web/a" has 8 and does.
        bool isRoot = parentFullName.Length < CWebServer.webRootDir.Length;
        string back = isRoot ? "<h5>当前是根目录...不能返回了</h5><br/>" : "<a href='../'>返回父目录</a><br/>";
        // With two dollar signs only doubled braces insert a value, so the script's single braces
        // stay as they are.
        return new StringBuilder($$"""
            <!DOCTYPE html>
            <html>
            <head>
                <meta http-equiv='Content-Type' content='text/html; charset=UTF-8'>
                <title>CWebServer</title>
                <link rel='icon' href='{{site}}/src/img/favicon.ico.png' type='image/x-icon'>
                <link rel='shortcut icon' href='{{site}}/src/img/favicon.ico.png' type='image/x-icon'>
                <script src='{{site}}/src/Init.js'></script>
                <script src='{{site}}/src/JSUtils/localDir.js'></script>
                <script>
                    function ReqUrl(_url, map) {
                        WebGet(_url, map, answer => document.body.innerHTML = answer);
                    }
                    function btn_search() {
                        const value = document.getElementById('_searchDirText').value;
                        console.log('输入框信息..........' + value);
                        ReqUrl('__searchDir', new Map([['value', value]]));
                    }
                </script>
            </head>
            <body>
                <div>
                    {{site}}<br/>{{back}}
                    <input type='text' id='_searchDirText'>
                    <button id='_searchDir' onclick='btn_search()'>搜索目录</button>
                    <br/>
                    <button id='_creatView' onclick='_creatView()'>搜索目录</button>
                    <br/>
                    <font>{{HtmlEncode(fileName)}}</font><br/>
                </div>

            """.ReplaceLineEndings("\n"));
    }
}
