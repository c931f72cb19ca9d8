using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>One run of the downloader over its files, several at a time. It ends once, unless it is cancelled.</summary>
public sealed class LessonDownload(PendingFile[] files, int slots, int totalSize)
{
    const string tag = "LessonDownloadManager", UnpackedSuffix = ".dat";
    const int MostRetries = 8;
    /// <summary>Seconds; a service that is silent for so long is asked for no more, for somebody may be looking at a screen that waits.</summary>
    const float MostSilence = 20;

    readonly APIRequest[] requests = new APIRequest[Math.Min(slots, files.Length)];
    readonly Queue<PendingFile> waiting = new(files);
    readonly bool asksSizes = totalSize < 1;
    int asked, answered, done, archivesBusy;
    bool isOver, isIncomplete;
    /// <summary>At these the service or the line has failed. The last attempt comes after all other files.</summary>
    readonly HashSet<PendingFile> late = [];
    /// <summary>The address of a file that was not given, as a service or line that is down does for all.</summary>
    string doubtful;
    /// <summary>The servers from which nothing comes.</summary>
    readonly Dictionary<string, Silence> silent = [];
    bool wasHeard;
    float received;
    double heardAt;

    public Action<float> Progress { get; init; }
    public Action<bool> Ended { get; init; }
    public Action<int> SizeKnown { get; init; }
    /// <summary>Told which file failed too often.</summary>
    public Action<string> GaveUp { get; init; }
    public int AllSize { get; private set; } = Math.Max(0, totalSize);
    /// <summary>The service could not be reached or was too busy, or others answered for it, so another time more may come.</summary>
    public bool IsCutShort => IsLineDown || doubtful != null;
    /// <summary>Nothing comes any more. Otherwise what did not come is missing there, while the service gives all else.</summary>
    public bool IsLineDown { get; private set; }

    bool IsSilent => Time.RealNow - heardAt > MostSilence;

    public IReadOnlyList<PendingFile> Files => files;

    public void Start()
    {
        heardAt = Time.RealNow;
        for (int slot = 0; slot < requests.Length; slot++)
            if (asksSizes) AskNextSize(slot); else LoadNext(slot);
    }

    public void Cancel()
    {
        isOver = true;
        foreach (APIRequest request in requests) request?.Cancel();
    }

    void End(bool isSuccess)
    {
        if (isOver) return;
        Cancel();
        Ended(isSuccess);
    }

    /// <param name="File">It got no answer, and nothing was heard from the server since.</param>
    /// <param name="IsLost">The server is out of reach, and nothing more is asked there.</param>
    sealed record Silence(PendingFile File, bool IsLost);

    Silence SilenceAt(PendingFile file) => silent.GetValueOrDefault(WebStore.ServerOf(file.url));

    bool IsLost(PendingFile file) => SilenceAt(file) is { IsLost: true };

    /// <summary>One file may hang. When the next gets no answer either, it is the server.</summary>
    bool IsOutOfReach(PendingFile file) => SilenceAt(file) is { } silence && silence.File != file;

    void Hear(PendingFile file)
    {
        (wasHeard, heardAt) = (true, Time.RealNow);
        if (SilenceAt(file) is { IsLost: false }) silent.Remove(WebStore.ServerOf(file.url));
    }

    /// <summary>The files of other servers may still come.</summary>
    void Lose(PendingFile file)
    {
        CLog.E(tag, "Nothing comes from the server of " + file.url);
        IsLineDown = true;
        silent[WebStore.ServerOf(file.url)] = new(file, IsLost: true);
        // When nothing was ever heard, nobody waits for one server after the other.
        if (wasHeard) heardAt = Time.RealNow; else End(false);
    }

    /// <summary>Answers may name files of the program itself, but no others on this machine.</summary>
    static bool IsAllowed(string url)
    {
        if (WebCall.IsWebAddress(url)) return true;
        string path = CString.SetWWWPath(url);
        return AppConfig.isDebug
            || path.StartsWith('/')
                && !path.StartsWith("//", StringComparison.Ordinal)
                && (SafePath.IsInside(Platform.DataFolder, path) || SafePath.IsInside(Platform.PackagedFolder, path));
    }

    APIRequest RequestFor(PendingFile file, int slot, out string url)
    {
        file.reqObjIndex = slot;
        bool isLocal = file.url.StartsWith("file://", StringComparison.Ordinal);
        url = isLocal ? "" : file.url;
        return requests[slot] = isLocal ? new APIRequest(file.url) : APIRequest.Create();
    }

    // Sizes first, for an honest progress

    void AskNextSize(int slot)
    {
        if (asked >= files.Length) return;
        PendingFile file = files[asked++];
        AskSize(file, slot, size =>
        {
            file.size = size;
            AllSize += size;
            if (++answered < files.Length) AskNextSize(slot);
            else
            {
                SizeKnown(AllSize);
                for (int i = 0; i < requests.Length && !isOver; i++) LoadNext(i);
            }
        });
    }

    /// <summary>0 when nobody knows.</summary>
    void AskSize(PendingFile file, int slot, Action<int> then)
    {
        if (!IsAllowed(file.url) || IsLost(file))
        {
            then(0);
            return;
        }
        RequestFor(file, slot, out string url).ReqContentSize(url, (request, isSuccess, size) =>
        {
            if (isOver) return;
            if (request.respCode > 0) Hear(file);
            if (IsSilent) Lose(file);
            if (!isOver) then(isSuccess ? size : 0);
        });
    }

    /// <summary>Tells the service how large the lesson is, for the next learner's progress.</summary>
    public static void ReportSize(string lessonId, int size, int repeats = 5) =>
        APIRequest.Create().Quiet().Send(
            APIRequest.kHttpMethodGET,
            "lessons/lesson_file_size",
            new() { ["lesson_id"] = lessonId, ["lesson_file_total_size"] = $"{size}" },
            (_, isSuccess, _) =>
            {
                if (!isSuccess && repeats > 0) ReportSize(lessonId, size, repeats - 1);
            });

    // The files

    void LoadNext(int slot)
    {
        while (waiting.TryDequeue(out PendingFile next))
        {
            if (!IsAllowed(next.url))
            {
                CLog.Ex(tag, "An answer names a file outside the program's folders: " + next.url);
                isIncomplete = true;
            }
            else if (!IsLost(next))
            {
                Load(next, slot);
                return;
            }
            done++;
        }
        EndIfDone();
    }

    void Load(PendingFile file, int slot)
    {
        received -= file.currDownloadSize;
        file.currDownloadSize = 0;
        APIRequest request = RequestFor(file, slot, out string url);
        request.downloadWantedLength = file.size;
        // A name that could not be resolved may be known elsewhere.
        request.isUseHttpDNS = file.failLoopReqCount > 0;
        request.DownloadFile(
            url,
            file.savePath,
            (r, _) => Count(file, r.currDownloadSize),
            (r, isSuccess, _, _) =>
            {
                if (r.respCode > 0) Hear(file);
                Take(file, slot, isSuccess);
            },
            true);
    }

    void Count(PendingFile file, long bytes)
    {
        if (isOver) return;
        Hear(file);
        file.currDownloadSize += bytes;
        received += bytes;
        // Of files whose size nobody knows, all that came counts as nearly everything.
        Progress(AllSize > 0 ? Math.Clamp(received / AllSize, 0, 1) : received > 0 ? 1 : 0);
    }

    void Take(PendingFile file, int slot, bool isSuccess)
    {
        if (isOver) return;
        if (isSuccess)
        {
            // A guard against viruses may have taken it.
            if (file.IsArchive && !File.Exists(file.savePath))
            {
                SystemTipsUI.TipsView("网络较差", "zip资源下载失败,请退出游戏重新进入");
                End(false);
                return;
            }
            if (file.IsArchive) Unpack(file);
            Finish(slot, isWhole: true);
        }
        else if (requests[slot].request?.Error is WrongLengthException wrong)
        {
            string failure = $"文件大小校验失败 - {wrong.Length}/{wrong.Wanted} - {requests[slot].respCode}......{file.savePath}";
            CLog.E(tag, failure);
            LogTracker.LogWithURL(file.url, failure, LogTrackerType.DownloadError);
            Retry(file, slot, isSizeWrong: true);
        }
        else Retry(file, slot);
    }

    void Finish(int slot, bool isWhole)
    {
        done++;
        isIncomplete |= !isWhole;
        if (!isWhole && !requests[slot].IsMissing) doubtful = requests[slot].url;
        LoadNext(slot);
    }

    bool IsStray(int slot) => requests[slot].request?.Error is StrayPageException;

    void Retry(PendingFile file, int slot, bool isSizeWrong = false)
    {
        bool isUnknown = IsStray(slot) || requests[slot].IsMissing, isFailing = !isUnknown && !isSizeWrong;
        if (IsSilent && IsOutOfReach(file)) Lose(file);
        if (isOver) return;
        if (IsLost(file))
        {
            Finish(slot, isWhole: false);
            return;
        }
        if (file.failLoopReqCount >= MostRetries)
        {
            string text = "下载8次都失败....." + file.savePath + "......" + file.url;
            CLog.Ex(tag, text);
            GaveUp?.Invoke(text);
            Finish(slot, isWhole: false);
            return;
        }
        // What the service does not have keeps nobody from the other files. After the first of them, each is asked for once.
        if (isUnknown && isIncomplete || isFailing && late.Contains(file))
        {
            CLog.E(tag, "The service does not give this file either: " + file.url);
            Finish(slot, isWhole: false);
            return;
        }
        file.failLoopReqCount++;
        bool hangs = requests[slot].request?.State is WebState.TimedOut or WebState.ConnectionTimedOut;
        if (isFailing && (hangs || late.Count > 0 || file.failLoopReqCount == MostRetries))
        {
            late.Add(file);
            if (requests[slot].respCode <= 0) silent.TryAdd(WebStore.ServerOf(file.url), new(file, IsLost: false));
            waiting.Enqueue(file);
            LoadNext(slot);
        }
        else if (isFailing)
        {
            // A line that is gone for a moment would be asked in vain for all attempts at once.
            CDelay.Delay(1).onDelayCallback = _ =>
            {
                if (!isOver) Load(file, slot);
            };
        }
        else if (!isSizeWrong || !asksSizes) Load(file, slot);
        else AskSize(file, slot, size =>
        {
            file.size = size;
            Load(file, slot);
        });
    }

    // Archives are unpacked while the rest loads.

    void Unpack(PendingFile file)
    {
        archivesBusy++;
        ZipManager.Instance.UnZip(file.savePath, Path.GetDirectoryName(file.savePath), "", file, (archive, _, status, _, _, _) =>
        {
            if (isOver || status is not (ZipManager.ZipStatusType.Finish or ZipManager.ZipStatusType.Error)) return;
            // The mark keeps the archive from being fetched again.
            if (status == ZipManager.ZipStatusType.Finish) File.WriteAllText(archive + UnpackedSuffix, "");
            else isIncomplete = true;
            CFile.DeleteFile(archive, null);
            archivesBusy--;
            EndIfDone();
        });
    }

    void EndIfDone()
    {
        if (done < files.Length || archivesBusy > 0) return;
        if (IsLineDown) End(false);
        else if (doubtful == null) End(!isIncomplete);
        else JudgeLine();
    }

    /// <summary>It is good when the service still has a file that is here already.</summary>
    void JudgeLine()
    {
        if (WebStore.KnownBeside(doubtful) is not { } known)
        {
            CLog.E(tag, "Nothing has ever come from there: " + doubtful);
            IsLineDown = true;
            End(false);
            return;
        }
        requests[0] = APIRequest.Create();
        requests[0].ReqContentSize(known.Url, (_, isSuccess, size) =>
        {
            IsLineDown = !isSuccess || size != known.Length;
            End(false);
        });
    }
}
