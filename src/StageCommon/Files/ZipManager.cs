/*
 * Unpacks zip archives into folders, as background jobs or directly from bytes in memory, and
 * packs files into new archives. UnZip puts a ZipWorker into a list, and one repeating timer runs
 * Update, which lets the workers report and stops the timer once the list is empty. The list and
 * the timer's flag carry no lock, so UnZip and Update belong on the same thread. Extract does the
 * work entry by entry, with or without a worker that follows it. MakeZipFile works on the calling
 * thread and has told its last state before it returns.
 */
using System.Text;
using CSUtils;
using ICSharpCode.SharpZipLib.Zip;
using StageEngine;
using StgUtils;
using Archive = ICSharpCode.SharpZipLib.Zip.ZipFile;

namespace StgComm;

/// <summary>Unpacks archives in the background and reports on the main thread; packs at once.</summary>
public sealed partial class ZipManager : Singleton<ZipManager>
{
    const string tag = "ZipManager";

    /// <summary>
    /// Packing tells Ready once, Running after each file that was added, and then Finish or Error
    /// as the last state.
    /// </summary>
    public enum ZipStatusType { Error = -1, Ready = 0, Running = 1, Finish = 2 }

    /// <summary>Archive, folder, state, share done, the caller's data, log text.</summary>
    public delegate void OnZipallBack(string zipFilePath, string outDirPath, ZipStatusType status, float percent,
        object callbackData, string log);

    /// <summary>
    /// Must run before Open: .NET knows GB18030 only after the code pages provider is registered,
    /// and GetEncoding would throw without it.
    /// </summary>
    static ZipManager() => Encoding.RegisterProvider(CodePagesEncodingProvider.Instance);

    // Archives made by old tools carry Chinese names without saying so.
    static Archive Open(Stream stream, string password = null) =>
        new(stream, false, StringCodec.FromEncoding(Encoding.GetEncoding("GB18030"))) { Password = password };

    // Unpacking

    const string ZIPMANAGER_UPDATE = "ZIPMANAGER_UPDATE";
    /// <summary>
    /// Jobs that were started and whose end has not been reported yet.
    /// </summary>
    readonly List<ZipWorker> mZipWorkerList = [];
    /// <summary>
    /// True while the repeating timer exists, so that many jobs share one timer.
    /// </summary>
    bool isUpdate;

    public ZipManager() => FrameLoop.Beginning += () =>
    {
        // List and flag are reset together. A flag left at true would make the next UnZip return
        // before it sets up a timer, and its job would never report.
        mZipWorkerList.Clear();
        isUpdate = false;
    };

    /// <summary>Ends once, with Finish or Error.</summary>
    public void UnZip(
        string zipFilePath, string outDirPath, string passWord, object callbackData, OnZipallBack onCallback,
        Func<ZipEntry, bool> onIgnoreFile = null)
    {
        // A missing archive is reported inside this call, before UnZip returns, and no worker is
        // made for it.
        if (!File.Exists(zipFilePath))
        {
            CLog.Ex(tag, "文件不存在,无法解压......." + zipFilePath);
            onCallback?.Invoke(zipFilePath, outDirPath, ZipStatusType.Error, 0, callbackData, "文件不存在");
            return;
        }
        CLog.E(tag, "开始解压....." + zipFilePath + "....." + outDirPath);
        var worker = new ZipWorker(zipFilePath, outDirPath, passWord, callbackData, onCallback, onIgnoreFile);
        worker.Start();
        mZipWorkerList.Add(worker);
        if (isUpdate) return;
        isUpdate = true;
        CDelay.Delay(0.02f, true, ZIPMANAGER_UPDATE).onDelayCallback = _ => Update();
    }

    /// <summary>Every job tells how far it is; those that have ended are forgotten.</summary>
    public void Update()
    {
        CLog.i(tag, "解压刷新...Update....");
        // Runs over a copy, because a callback may call UnZip, which adds to the list, and a List
        // that changes during its own enumeration throws.
        foreach (ZipWorker worker in mZipWorkerList.ToArray())
        {
            // Asked once: what ends during its report is told of in the next one.
            bool isOver = worker.isFinish;
            // Removed before the report, so that a callback that throws can't keep an ended job in
            // the list. The catch below is per worker, so the other jobs still report.
            if (isOver) mZipWorkerList.Remove(worker);
            try { worker.Update(isOver); }
            catch (Exception e) { CLog.Ex(tag, "解压回调错误....." + worker.zipFilePath, e); }
        }
        // Counted after the callbacks: if one of them has just started another archive, the timer
        // stays, and UnZip has relied on that because isUpdate was still true.
        if (mZipWorkerList.Count > 0) return;
        isUpdate = false;
        CDelay.RemoveDelay(ZIPMANAGER_UPDATE);
    }

    public static void UnZip(
        string zipFilePath, string outDirPath,
        Action<bool> callback) => Instance.UnZip(zipFilePath, outDirPath, "", null, (_, _, status, _, _, _) =>
    {
        // Ready and Running are swallowed here; the caller hears true for Finish and false for
        // Error.
        if (status is ZipStatusType.Finish or ZipStatusType.Error) callback?.Invoke(status == ZipStatusType.Finish);
    });

    /// <summary>
    /// Failures are thrown to the caller. The stream is closed together with the archive, because
    /// Open passes false for leaving it open.
    /// </summary>
    static void Extract(Stream archive, string folder, string password = null, Func<ZipEntry, bool> isWanted = null,
        ZipWorker worker = null)
    {
        using Archive zip = Open(archive, password);
        // The total includes entries that are skipped later. Reach is likewise called before the
        // filter, so the worker's count can still arrive at the total.
        worker?.Count(zip.Count);
        foreach (ZipEntry entry in zip)
        {
            worker?.Reach(entry);
            // Our own archives begin their names with a slash. An entry that leads out of the folder is left out.
            if (isWanted?.Invoke(entry) == false || !SafePath.TryIn(folder, entry.Name, out SafePath target)) continue;
            // An entry without a name is neither a folder nor a file to write, so nothing happens
            // for it. ExtractEntry must write to the path that Replace hands it and not to the
            // target itself.
            if (entry.IsDirectory) Directory.CreateDirectory(target);
            else if (entry.Name != "") CFile.Replace(target, path => ExtractEntry(zip, entry, path, worker));
        }
    }

    static void ExtractEntry(Archive zip, ZipEntry entry, string path, ZipWorker worker)
    {
        using Stream content = zip.GetInputStream(entry);
        using FileStream file = File.Create(path);
        // Copies in pieces of 65,536 bytes and tells the worker, if there is one, about them.
        long copied = StreamPieces.Copy(content, file, entry.Size, 1 << 16, worker == null ? null : worker.Write);
        // An entry that declares 1,000 bytes but yields 900 throws here, inside Replace. A size of
        // -1, which means unknown, passes.
        if (copied < entry.Size) throw new InvalidDataException($"The entry '{entry.Name}' ends too early");
        // A lesson's archive is never unpacked again.
        if (worker != null) file.Flush(flushToDisk: true);
    }

    public static bool UnZipData(byte[] bytes, string folder)
    {
        try
        {
            // Works on the calling thread. Entries written before a failure are not removed, so
            // false may leave part of the archive in the folder.
            Extract(new MemoryStream(bytes), folder);
            return true;
        }
        catch (Exception e)
        {
            Platform.Log(LogKind.Error, "Unzip Data error: " + e.Message, e);
            return false;
        }
    }

    /// <summary>What the first entry holds; null when the archive cannot be read.</summary>
    public static byte[] UnZipData(byte[] bytes)
    {
        try
        {
            using Archive zip = Open(new MemoryStream(bytes));
            using Stream entry = zip.GetInputStream(0);
            // An archive without entries has already thrown at index 0 and gives null, while an
            // entry without content gives an empty array.
            var content = new MemoryStream();
            entry.CopyTo(content);
            return content.ToArray();
        }
        catch (Exception e)
        {
            Platform.Log(LogKind.Error, "Unzip Data error: " + e.Message, e);
            return null;
        }
    }

    // Packing

    public static void ZipFile(
        string sourceDir, string targetFile, Action<bool, string> callback,
        string[] ignoreSuffixArr = null) => Instance.MakeZipFile(sourceDir, targetFile, (status, _, _) =>
    {
        if (status is ZipStatusType.Finish or ZipStatusType.Error) callback?.Invoke(status == ZipStatusType.Finish, targetFile);
    }, ignoreSuffixArr);

    /// <summary>One file, or a folder with all below it. Level 0 stores, 9 is smallest, -1 the usual.</summary>
    public void MakeZipFile(
        string sourceDir,
        string zipTargetDir,
        Action<ZipStatusType, string, float> stateCallBack,
        string[] ignoreSuffixArr = null,
        int compressionLevel = -1,
        string password = "",
        string comment = "",
        string directoryOption = "")
    {
        // Both paths are put into full form, because the filter below compares them with file
        // paths as plain strings.
        string source = SafePath.Full(sourceDir), target = SafePath.Full(zipTargetDir);
        bool isFile = File.Exists(source);
        if (!isFile && !Directory.Exists(source))
        {
            CLog.E(tag, $"原路径不对..无法压缩....{source}....{target}....{compressionLevel}");
            stateCallBack?.Invoke(ZipStatusType.Error, "目标路径不存在", 0);
            return;
        }
        CLog.i(tag, $"压缩开始..{source}...{target}....isFile={isFile}....level={compressionLevel}....prefix={directoryOption}");
        try
        {
            // The target is left out, since it may lie in the folder that is being packed.
            // Suffixes are compared with case, so ".log" does not drop "a.LOG", and a single file
            // is not filtered at all.
            string[] files = isFile
                ? [source]
                :
                [
                    .. CFile.GetFiles(source, null, false)
                        .Where(f => f != target && ignoreSuffixArr?.Any(s => f.EndsWith(s, StringComparison.Ordinal)) != true)
                ];
            CFile.Replace(target, path =>
            {
                // Disposing the stream writes the archive's directory, and that happens before
                // control returns to Replace. A callback that throws in here fails the archive
                // like a write error.
                using var zip = new ZipOutputStream(File.Create(path))
                {
                    Password = password,
                    NameTransform = null,
                    UseZip64 = UseZip64.Off,
                };
                zip.SetLevel(compressionLevel);
                if (!string.IsNullOrEmpty(comment)) zip.SetComment(comment);
                stateCallBack?.Invoke(ZipStatusType.Ready, "压缩开始", 0);
                for (int i = 0; i < files.Length; i++)
                {
                    // With source "/a/src", the file "/a/src/x/y.txt" becomes "/x/y.txt", or
                    // "logs/x/y.txt" with the option "logs". A single "/a/b.txt" becomes "b.txt",
                    // without a slash.
                    string name = directoryOption + (isFile ? Path.GetFileName(source) : files[i][source.TrimEnd('/').Length..]);
                    CLog.i(tag, $"文件压缩......{i}....{name}.....{files[i]}");
                    // With four files the shares are 0, 0.25, 0.5 and 0.75, so 1 is not reached. A
                    // file that was left out is not reported.
                    if (Add(zip, files[i], name)) stateCallBack?.Invoke(ZipStatusType.Running, name, (float)i / files.Length);
                }
            });
            CLog.i(tag, "压缩完成.." + source + "..." + target);
        }
        catch (Exception e)
        {
            CLog.Ee(tag, "压缩失败.." + source + "..." + target, e);
            stateCallBack?.Invoke(ZipStatusType.Error, "压缩失败" + e.Message, 0);
            return;
        }
        // Outside the try, so that a callback that throws here does not cause an Error after
        // Finish. The share is 0 again, so listeners must go by the state.
        stateCallBack?.Invoke(ZipStatusType.Finish, "压缩完成", 0);
    }

    /// <summary>A file that can't be opened is left out; a failure to write fails the archive.</summary>
    static bool Add(ZipOutputStream zip, string file, string name)
    {
        // Declared outside the try, so that the catch covers only the opening; errors while
        // copying go up and fail the archive.
        FileStream content;
        // Log pages are packed while they are being written.
        try { content = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Nothing has been put into the archive yet, so no empty entry stays behind.
            CLog.Ee(tag, "压缩文件出错", e);
            return false;
        }
        using (content)
        {
            // The entry is marked as having a Unicode name, so readers need not guess its code
            // page.
            zip.PutNextEntry(new ZipEntry(name) { IsUnicodeText = true });
            content.CopyTo(zip);
            zip.CloseEntry();
        }
        return true;
    }
}
