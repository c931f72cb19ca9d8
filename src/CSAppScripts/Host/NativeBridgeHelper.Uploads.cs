/*
 * Uploads local files by way of the host, and has it save pictures and films to the user's album.
 * UploadToCDN enters the upload in a shared table and starts a guessed progress. The host's
 * answers name the upload by a path, followed by the separator and a number: onQiniuUploadProgress
 * lets real fractions take over from the guess, and onQiniuUploadCallback removes the entry and
 * tells the caller. The answers reach the table from the frame loop, and it is a plain Dictionary,
 * so uploads must be started there as well.
 */
using System.Globalization;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

public sealed partial class NativeBridgeHelper
{
    const char Separator = '▅';
    const float GuessedUploadSeconds = 5;

    /// <summary>An upload under way, found under the path here and under the one there.</summary>
    public sealed class CUploadData
    {
        public static readonly Dictionary<string, CUploadData> filePath_uploadDic = [];

        public string localFilePath, remoteFilePath, token, fileSizeStr;
        public object gameObj;
        public Action<bool, string> onEndCallback;
        public Action<float> onProgress;
        public UIFakeProgress uiFakeProgress;

        /// <summary>
        /// One object stands under two keys, so an answer may name either path. Whoever walks
        /// through the values meets it twice.
        /// </summary>
        internal void Enter() => filePath_uploadDic[localFilePath] = filePath_uploadDic[remoteFilePath] = this;

        internal void Leave()
        {
            filePath_uploadDic.Remove(localFilePath);
            filePath_uploadDic.Remove(remoteFilePath);
            StopGuessing();
        }

        /// <summary>
        /// Can be called repeatedly: the field is null after the first time, which also tells
        /// onQiniuUploadProgress that no guess is running.
        /// </summary>
        internal void StopGuessing()
        {
            uiFakeProgress?.End(false);
            uiFakeProgress = null;
        }
    }

    /// <summary>
    /// The callback comes once, with the file's full path; never for a file that is on its way already, nor without an owner.
    /// </summary>
    public static void UploadToCDN(
        string localFilePath, string remoteFilePath, string token, object gameObj, Action<bool, string> onEndCallback,
        Action<float> onProgress = null)
    {
        if (!File.Exists(localFilePath))
        {
            if (string.IsNullOrEmpty(localFilePath)) CLog.E(tag, "UploadToCDN..文件为空..无法上传.......");
            else CLog.Ee(tag, "UploadToCDN..本地文件不存在无法上传......." + localFilePath);
            // This failure is reported inside the call itself, with the path as it was given and
            // without a look at the owner.
            onEndCallback?.Invoke(false, localFilePath);
            return;
        }
        // The full path is the key, so that relative and absolute spellings of one file meet in
        // the same entry; IsUploadToCDNing converts in the same way.
        string path = Path.GetFullPath(localFilePath);
        // A file already under way, or a target already in use, is turned down without calling
        // back. The remote path serves as a key and so must not be null.
        if (CUploadData.filePath_uploadDic.ContainsKey(path) || CUploadData.filePath_uploadDic.ContainsKey(remoteFilePath))
        {
            CLog.E(tag, "UploadToCDN..同一个文件不能 反复上传......." + path);
            return;
        }
        CUploadData upload = new()
        {
            localFilePath = path,
            remoteFilePath = remoteFilePath,
            token = token,
            gameObj = gameObj,
            onEndCallback = onEndCallback,
            onProgress = onProgress,
            fileSizeStr = CString.GetFileSizeStr(new FileInfo(path).Length),
            uiFakeProgress = new UIFakeProgress(),
        };
        CLog.E(tag, $"UploadToCDN..上传文件.......{path}..{upload.fileSizeStr}....{remoteFilePath}");
        // Entered before the host is told, so that its answers find the upload.
        upload.Enter();
        upload.uiFakeProgress.Start(path, GuessedUploadSeconds, (_, fraction, _) => upload.onProgress?.Invoke(fraction));
        // Without a host a failure is posted as a message. It arrives on a later frame, so the
        // caller sees the same order of events as with a real upload.
        if (HasHost) Tell("uploadVideo", path, remoteFilePath, token);
        // Nobody could ever answer.
        else Receive("onQiniuUploadCallback", path + Separator + "0");
    }

    /// <summary>Those whose progress somebody watches. Each ends as one that has failed.</summary>
    internal static void StopWatchedUploads()
    {
        // Distinct, because each upload is in the table under two keys. The array is a copy, so
        // entries may go while the loop runs.
        foreach (CUploadData upload in CUploadData.filePath_uploadDic.Values.Distinct().Where(upload => upload.onProgress != null).ToArray())
            Tell("stopUpload", upload.localFilePath);
    }

    public static bool IsUploadToCDNing(string localFilePath) =>
        !string.IsNullOrEmpty(localFilePath) && CUploadData.filePath_uploadDic.ContainsKey(Path.GetFullPath(localFilePath));

    static bool HasOwner(CUploadData upload, string text)
    {
        // Answers for an owner that is gone are logged and dropped, so that callbacks do not work
        // on a dead object.
        if (upload.gameObj.IsAlive()) return true;
        CLog.Ee(tag, "UploadToCDN..游戏对象==null, 不需要回调了......." + text);
        return false;
    }

    public void onQiniuUploadProgress(string text) => Guard(() =>
    {
        string[] parts = text.Split(Separator);
        // Invariant culture, because the host writes a point whatever the device's language. A
        // text without a readable number throws, and Guard logs it.
        float fraction = float.Parse(parts[1], CultureInfo.InvariantCulture);
        if (!CUploadData.filePath_uploadDic.TryGetValue(parts[0], out CUploadData upload))
        {
            CLog.Ex(tag, "UploadToCDN..不存在的上传回调......." + text);
            return;
        }
        if (!HasOwner(upload, text)) return;
        // The guess runs on until a real fraction passes it: at a guessed 0.3, a real 0.2 leaves
        // it going and 0.4 ends it.
        if (upload.uiFakeProgress != null && fraction > upload.uiFakeProgress.currProgress) upload.StopGuessing();
        upload.onProgress?.Invoke(fraction);
    });

    public void onQiniuUploadCallback(string text) => Guard(() =>
    {
        CLog.E(tag, "UploadToCDN..上传文件.完成..onQiniuUploadCallback......" + text);
        (string key, bool isSuccess) = text.Split(Separator) is [string k, string result, ..] ? (k, result == "1") : ("", false);
        if (!isSuccess) CLog.LogUpload(CLogType.Error, "UploadToCDN.上传失败....." + text);
        if (!CUploadData.filePath_uploadDic.TryGetValue(key, out CUploadData upload))
        {
            CLog.Ex(tag, "UploadToCDN..不存在的上传回调......." + text);
            return;
        }
        // Removed before the callback, so that the callback can upload the same file again, and
        // before the owner check, so that a dead owner leaves no entry behind.
        upload.Leave();
        if (HasOwner(upload, text)) upload.onEndCallback?.Invoke(isSuccess, upload.localFilePath);
    });

    // Pictures and films for the user's own album

    /// <summary>As a picture file in the app's folder; a second one within the same second is not written.</summary>
    public static string SaveTextureToLocalPath(Texture texture)
    {
        DateTime now = DateTime.Now;
        string path = $"{Platform.DataFolder}/QR_{now.Year}{now.Month}{now.Day}{now.Hour}{now.Minute}{now.Second}.png";
        if (!File.Exists(path)) File.WriteAllBytes(path, texture.ToPng());
        Platform.Log(LogKind.Log, path);
        return path;
    }

    /// <summary>The callback gets "1" when the copy exists.</summary>
    public static void SavePNGToPhotoAlbum(string startPath, string pngName, Action<string> cbk) =>
        SaveToAlbum("savePhotoAlbum", startPath, pngName, cbk);

    public void SaveVideoToPhotoAlbum(string startPath, string pngName, Action<string> cbk)
    {
        CLog.E(tag, $"SaveVideoToPhotoAlbum...保存视频到相册.........{startPath}.....{pngName}");
        SaveToAlbum("saveVideoToPhotoAlbum", startPath, pngName, cbk);
    }

    static void SaveToAlbum(string method, string startPath, string name, Action<string> callback)
    {
        // Pictures and films share this one slot, which onSaveFile reads; a second save before the
        // answer replaces the first callback.
        saveFileCallback = callback;
        if (requestPermission(StoragePermission)) Tell(method, startPath, name);
    }
}
