using System.Globalization;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using CSAdapter;
using CSAppScripts;
using CSAppScripts.ScriptApi;
using CSGames;
using CSUtils;
using SDL;
using StageEngine;
using StgUtils;
using static SDL.SDL3;

namespace Desktop;

public sealed unsafe partial class DesktopHost
{
    object Pick(string message, string kind, string endings)
    {
        if (window == null) return null;
        nint question = Remember(path => { if (path != null) NativeBridgeHelper.Receive(message, path); });
        // SDL reads the filter until the user has answered.
        SDL_DialogFileFilter* filter = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)sizeof(SDL_DialogFileFilter));
        filter->name = (byte*)Marshal.StringToCoTaskMemUTF8(kind);
        filter->pattern = (byte*)Marshal.StringToCoTaskMemUTF8(endings);
        SDL_ShowOpenFileDialog(&Chosen, question, window.Handle, filter, 1, (byte*)null, false);
        return null;
    }

    static nint Remember(Action<string> answer)
    {
        nint question = Interlocked.Increment(ref lastQuestion);
        asked[question] = answer;
        return question;
    }

    /// <summary>On any thread; without a file when the user gave up.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Chosen(nint question, byte** files, int filter)
    {
        string path = files == null ? null : Marshal.PtrToStringUTF8((nint)files[0]);
        // Some desktops answer a cancelled dialog with an empty name.
        if (asked.TryRemove(question, out Action<string> answer)) answer(path == "" ? null : path);
    }

    /// <summary>Into the user's own pictures or films. A computer has no album to look into, so the folder is named.</summary>
    object SaveTo(Environment.SpecialFolder album, object[] arguments)
    {
        string source = Text(arguments, 0), name = AlbumName(Text(arguments, 1));
        // A run that nobody watches leaves the user's own albums alone.
        string albums = window == null ? Platform.DataFolder : Environment.GetFolderPath(album, Environment.SpecialFolderOption.Create);
        string folder = Path.Combine(albums, Platform.ProductName);
        // In Chinese, Windows and macOS show these folders by other names than they have.
        string shownAs = OperatingSystem.IsLinux() ? "" : Path.GetFileName(albums) switch
        {
            "Pictures" => "图片 ",
            "Videos" => "视频 ",
            "Movies" => "影片 ",
            _ => "",
        };
        BackgroundWork.Run(() => Task.Run(() =>
        {
            bool isSaved = Copy(source, FreeName(folder, name));
            NativeBridgeHelper.Receive("onSaveFile", isSaved ? Yes : No);
            if (isSaved) FrameLoop.Post(() => Say($"文件在 {shownAs}{Path.GetFileName(albums)}/{Platform.ProductName}"));
        }));
        return null;
    }

    /// <summary>A name that ends with a number, which only makes it unlike others, becomes the date and the game.</summary>
    static string AlbumName(string name)
    {
        string words = Path.GetFileNameWithoutExtension(name).TrimEnd([.. "0123456789._"]);
        if (words == Path.GetFileNameWithoutExtension(name)) return UtilTools.SafeName(name);
        LittleGameBase game = LittleGameBase.activeGamePool.Values.Select(agent => agent.gameObj).FirstOrDefault(game => game != null);
        string title = game != null ? game.baseData.material_name : words != "" ? words : ResultData.Instance.staveName;
        string date = DateTime.Now.ToString("yyyy-MM-dd HH.mm", CultureInfo.InvariantCulture);
        return UtilTools.SafeName($"{date} {title}".Trim() + Path.GetExtension(name));
    }

    /// <summary>An album keeps what it has: games use the same name again for the next picture.</summary>
    static string FreeName(string folder, string name)
    {
        string path = Path.Combine(folder, name);
        for (int i = 2; File.Exists(path); i++)
            path = Path.Combine(folder, $"{Path.GetFileNameWithoutExtension(name)} ({i}){Path.GetExtension(name)}");
        return path;
    }

    static bool Copy(string from, string to)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(to));
            File.Copy(from, to, true);
            CFile.Flush(to);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            CLog.Ee("DesktopHost", $"{from} could not be copied to {to}", e);
            return false;
        }
    }

    /// <summary>Of an upload, a second apart: a line that is gone for a moment costs no homework.</summary>
    const int MostAttempts = 5;

    /// <summary>How each upload under way is stopped, by its file.</summary>
    readonly Dictionary<string, Action> uploads = [];

    object Upload(string file, string key, string token)
    {
        string address = AppConfig.GetStr("upload_url", CommParameterAdapter.LocalService + "/storage");
        // The last hundredth is the storage's answer.
        void Progress(float sent) => FrameLoop.Post(() =>
        {
            // What was stopped may still have been sending.
            if (uploads.ContainsKey(file))
                NativeBridgeHelper.Receive("onQiniuUploadProgress", FormattableString.Invariant($"{file}▅{Math.Min(sent, 0.99f)}"));
        });
        void End(bool isStored)
        {
            uploads.Remove(file);
            NativeBridgeHelper.Receive("onQiniuUploadCallback", $"{file}▅{(isStored ? Yes : No)}");
        }
        void Send(int attempts)
        {
            WebCall call = new("POST", address) { Timeout = 60 };
            // After a lost answer the same file comes again.
            call.Headers["Idempotency-Key"] = key;
            call.Form.Add(new("key", key));
            call.Form.Add(new("token", token));
            call.Files.Add(new("file", Path.GetFileName(file), "application/octet-stream", null) { Path = file, Sent = Progress });
            Action stop = uploads[file] = () =>
            {
                call.Abort();
                End(false);
            };
            call.Send(done =>
            {
                if (done.State != WebState.Error || attempts == 1) End(done.IsSuccess && JsonReading.Parse(done.Text).Int("error", -1) == 0);
                else CDelay.Delay(1).onDelayCallback = _ =>
                {
                    if (uploads.GetValueOrDefault(file) == stop) Send(attempts - 1);
                };
            });
        }
        try
        {
            if (!WebCall.IsSafeSource(address)) throw new InvalidOperationException("Files are sent over https only, not to " + address);
            Send(MostAttempts);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or InvalidOperationException)
        {
            CLog.Ee("DesktopHost", "The upload could not begin", e);
            End(false);
        }
        return null;
    }

    object StopUpload(string file)
    {
        if (uploads.TryGetValue(file, out Action stop)) stop();
        return null;
    }

    // Sharing

    static object ShareLink(string url)
    {
        Platform.Clipboard = url;
        SystemTipsUI.Toast(App.isLocalService() ? "链接已复制，只有这台电脑能打开" : "链接已复制，粘贴到聊天里就能发出去");
        return Answer("onShared", Told);
    }

    object ShareFile(string file)
    {
        if (window == null) return Answer("onShared", NotShared);
        nint question = Remember(path =>
        {
            bool isSaved = path != null && Copy(file, WithEnding(path, Path.GetExtension(file)));
            if (isSaved) FrameLoop.Post(() => Say("文件已存好，在聊天里选它就能发出去"));
            NativeBridgeHelper.Receive("onShared", path == null ? NotShared : isSaved ? Told : ShareFailed);
        });
        fixed (byte* name = System.Text.Encoding.UTF8.GetBytes(AlbumName(Path.GetFileName(file)) + '\0')) SDL_ShowSaveFileDialog(
            &Chosen, question, window.Handle, null, 0, name);
        return null;
    }

    /// <summary>By which a chat knows a picture. The user was asked only whether the name as it was typed may be replaced.</summary>
    static string WithEnding(string path, string ending) =>
        path.EndsWith(ending, StringComparison.OrdinalIgnoreCase) ? path : FreeName(Path.GetDirectoryName(path), Path.GetFileName(path) + ending);

    static object Ask(string title, string message, string ok, string cancel)
    {
        if (cancel == "") SystemTipsUI.TipsView(title, message, ok, () => Answer("onAlertCallback", Yes));
        else SystemTipsUI.TipsView2(title, message, ok, cancel, isYes => Answer("onAlertCallback", isYes ? Yes : No));
        return null;
    }
}
