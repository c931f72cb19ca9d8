using System.Buffers.Binary;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>
/// One recording and what has become of it. It counts as saved, uploaded or submitted only after that succeeded, each happens once,
/// and presses while it is busy are ignored. A new recording is a new take, so nothing is left over from the one before.
/// </summary>
/// <param name="recorded">The recorded film that this one was made of, to be sent in its place. A later visit offers that one.</param>
public sealed class Take(string path, Take recorded = null)
{
    const string WaitingVoice = "WithinClassAudio/12", FolderName = "/VideoRecord";

    static long lastStamp;
    /// <summary>Who was signed in when each film of this run began; nobody for a guest's.</summary>
    static readonly Dictionary<string, string> filmedFor = [];
    /// <summary>
    /// Where each recording of this run was sent, and when that was first asked. It goes there again, also on a later visit: with a new
    /// ticket the service would list a second work.
    /// </summary>
    static readonly Dictionary<string, (UploadTicket Ticket, double Time)> sent = [];
    /// <summary>Seconds after which a ticket may have run out.</summary>
    const float TicketLife = 3600;

    /// <summary>The folders of all users' films, and that of this user's.</summary>
    internal static string AllFolders => Platform.DataFolder + FolderName;
    internal static string Folder => $"{AllFolders}/{UserHelper.Instance.UID}";
    /// <summary>Of films that were joined out of others to be sent. A later run of the program joins them anew.</summary>
    public static string JoinedFolder => AllFolders + "/joined";

    /// <summary>The question for an upload ticket while it is being asked. A screen's own method that asks it does not name the film.</summary>
    internal static TicketQuestion Asking { get; private set; }

    /// <summary>While it is copied into the album. Whoever asked last hears how that went: a stage takes over what its game is saving.</summary>
    Action<bool> saved;
    /// <summary>The screen that has uploaded it.</summary>
    object screen;
    string owner = filmedFor.GetValueOrDefault(recorded?.Path ?? path ?? "", Outbox.OwnFolder);

    public string Path { get; } = path ?? "";
    /// <summary>
    /// The account that what it earns belongs to, as the <see cref="Outbox"/> knows it. A guest's is of the one that signs in to upload it.
    /// </summary>
    public string Owner => owner == "" ? Outbox.OwnFolder : owner;
    public bool Exists => File.Exists(Path);
    /// <summary>A film that can be played: an MP4 with its index, whose boxes end with the file.</summary>
    public bool IsWhole
    {
        get
        {
            if (!Exists) return false;
            using FileStream file = File.OpenRead(Path);
            Span<byte> head = stackalloc byte[16];
            bool hasIndex = false;
            long place = 0;
            while (place + 8 <= file.Length)
            {
                file.Position = place;
                file.ReadAtLeast(head, head.Length, throwOnEndOfStream: false);
                long size = BinaryPrimitives.ReadUInt32BigEndian(head);
                // The size of a large box follows its name; the last box may leave it out.
                if (size == 1) size = BinaryPrimitives.ReadInt64BigEndian(head[8..]);
                if (size == 0) size = file.Length - place;
                if (size < 8 || size > file.Length - place) return false;
                hasIndex |= head[4..8].SequenceEqual("moov"u8);
                place += size;
            }
            return hasIndex && place == file.Length;
        }
    }
    public bool IsSaved { get; private set; } = recorded?.IsSaved == true;
    public bool IsUploaded => Ticket != null;
    public bool IsSubmitted { get; private set; }
    /// <summary>It is being uploaded or submitted.</summary>
    public bool IsBusy { get; private set; }
    /// <summary>It is on its way or with the teacher, so that the child can't record anew in its place.</summary>
    public bool IsGiven => IsBusy || IsSubmitted;
    /// <summary>Under which it is stored; null until it is.</summary>
    public UploadTicket Ticket { get; private set; }

    /// <summary>In the user's folder, named by the time in milliseconds, never twice the same.</summary>
    public static string NewPath()
    {
        lastStamp = Math.Max(lastStamp + 1, TimeUtil.TimeUtil.currentMillisecond());
        string film = SafePath.In(Folder, $"{lastStamp}.mp4");
        if (Outbox.OwnFolder != "") filmedFor[film] = Outbox.OwnFolder;
        return film;
    }

    /// <summary>What waits of this name, for this user: two children of one family film the same homework.</summary>
    public static string KeyOf(string name)
    {
        string key = $"{name}_{UserHelper.Instance.UID}";
        // Earlier versions had one key for all users.
        if (!Preferences.Has(key) && Left(name) is { Exists: true } left) Preferences.Set(key, left.Path);
        return key;
    }

    /// <summary>For a later visit (<see cref="Left"/>), also when the program is ended in the next moment.</summary>
    public static void Keep(string key, string path)
    {
        Preferences.Set(key, path);
        Preferences.Save();
    }

    /// <summary>What this user recorded on an earlier visit and has not handed in; without a path when there is nothing.</summary>
    /// <param name="key">The preference that keeps its path.</param>
    public static Take Left(string key)
    {
        string path = PlaceOf(Preferences.GetText(key ?? ""));
        return new(File.Exists(path) && IsOwn(path) ? path : "");
    }

    /// <summary>Where a film lies of which a path is noted: the data folder may have been moved since.</summary>
    internal static string PlaceOf(string noted)
    {
        int folder = noted.LastIndexOf(FolderName, StringComparison.Ordinal);
        return folder < 0 ? noted : SafePath.Full(Platform.DataFolder + noted[folder..]);
    }

    /// <summary>Whether it is this user's film, which may still be being written.</summary>
    public static bool IsOwn(string path) => SafePath.IsInside(Folder, path);

    /// <summary>The screen that has handed a film in, by the film, until the service answers.</summary>
    static readonly Dictionary<string, Component> handedIn = [];

    static Take() => FrameLoop.Beginning += () =>
    {
        handedIn.Clear();
        filmedFor.Clear();
        sent.Clear();
    };

    public static void NoteHandIn(string path, Component screen) => handedIn[path] = screen;
    public static void NoteAnswer(string path) => handedIn.Remove(path);

    /// <summary>The child leaves the screen for good.</summary>
    /// <returns>Whether a film of its is still on its way.</returns>
    public static bool NoteLeaving(Component screen)
    {
        string[] films = [.. handedIn.Where(pair => pair.Value == screen).Select(pair => pair.Key)];
        foreach (string film in films) handedIn[film] = null;
        return films.Length > 0;
    }

    /// <summary>Its child has left before the answer. Offered again to one who is back by then, it would count twice.</summary>
    public bool IsOnItsWay => handedIn.TryGetValue(Path, out Component screen) && screen == null;

    /// <summary>
    /// The tickets of stored films until the service has answered to their hand-in. Uploaded anew on a later visit, a film would reach the
    /// teacher twice when only the answer was lost.
    /// </summary>
    static readonly FilmNotes<UploadTicket> unanswered = new("unanswered_films");

    string Offered => recorded?.Path ?? Path;

    /// <summary>No other film is made of it to be sent: it was made for that, or is stored already, maybe since an earlier visit.</summary>
    public bool IsReadyToSend => recorded != null || IsUploaded || unanswered.Find(Path) != null;

    void Remember()
    {
        if (IsOwn(Offered)) unanswered.Keep(Offered, Ticket with { Token = "" });
    }

    internal static void ForgetTicket(string key) => unanswered.Forget(ticket => ticket.Key == key);

    public void Delete()
    {
        recorded?.Delete();
        // The album may not have begun to copy it, or has no room for it.
        if (saved != null) saved += isSaved => { if (isSaved) Delete(); };
        else if (Exists) CFile.DeleteFile(Path, null);
    }

    /// <summary>Nobody needs the program's own file of a film that the album has, or is getting.</summary>
    public void DeleteKept()
    {
        if (IsSaved || saved != null) Delete();
    }

    /// <summary>The child records another in its place, also when nobody knows whether the service has taken this one.</summary>
    public void GiveUp()
    {
        if (IsUploaded) Outbox.Forget(UploadChain.HandInOf(Ticket.Key));
        Delete();
    }

    /// <summary>The child has left. A hand-in that was not answered goes on without it, unless the film is offered again.</summary>
    public void Leave()
    {
        if (IsUploaded && !IsGiven) Outbox.TakeOver(UploadChain.HandInOf(Ticket.Key));
    }

    /// <summary>Into the album, under the time in seconds, with a toast that says how it went.</summary>
    public void Save() => Save(UploadChain.Saved);

    /// <summary>The child is done with it, and finds it in the album, where it may have put it already.</summary>
    public void Keep()
    {
        if (Exists && !IsSaved) Save();
    }

    public void Save(string toast) =>
        Save($"{TimeUtil.TimeUtil.getTimeStamp()}.mp4", isSaved => UploadChain.Toast(isSaved ? toast : UploadChain.SaveFailed));

    public void Save(string name, Action<bool> done)
    {
        if (saved != null)
        {
            saved = done;
            return;
        }
        if (IsSaved || !Exists)
        {
            done(IsSaved);
            return;
        }
        saved = done;
        NativeBridgeHelper.Instance.SaveVideoToPhotoAlbum(Path, name, answer =>
        {
            (Action<bool> tell, saved, IsSaved) = (saved, null, answer == "1");
            tell?.Invoke(IsSaved);
        });
    }

    /// <summary>Token, then storage. A take that is stored already answers at once. Of a failure the child is told here.</summary>
    public void Upload(UploadPlan plan, Action<UploadOutcome> done)
    {
        if (IsBusy) return;
        if (IsUploaded || !Exists)
        {
            if (!IsUploaded) UploadChain.Toast(plan.Failure ?? UploadChain.NoFile);
            done(IsUploaded ? UploadOutcome.Uploaded : UploadOutcome.NoFile);
            return;
        }
        if (Owner != Outbox.OwnFolder)
        {
            // It would be a work of whoever has signed in since.
            UploadChain.Toast(plan.Failure ?? UploadChain.NotHandedIn);
            done(UploadOutcome.Failed);
            return;
        }
        IsBusy = true;
        screen = plan.Owner;
        owner = Owner;
        int stops = UploadChain.Stops;
        plan.Starting?.Invoke();
        if (plan.Speaks) AudioInfoData.PlayAudio(WaitingVoice, null);
        string recording = $"{owner} {Offered} {File.GetLastWriteTimeUtc(Offered).Ticks}";
        if (!sent.TryGetValue(recording, out var before) || Time.RealNow >= before.Time + TicketLife)
            sent[recording] = before = (null, Time.RealNow);
        UploadTicket last = before.Ticket;
        if (unanswered.Find(Offered) is { } known) Stored(known, isStored: true);
        else if (last != null) Store(last);
        else AskTicket();

        void AskTicket()
        {
            // The service repeats its answer to an old question, and that ticket may have run out.
            TicketQuestion question = new($"{recording} {before.Time}", plan.SignsGuestsIn);
            Asking = question;
            try
            {
                if (plan.AskTicket != null) plan.AskTicket(Answer);
                else UploadChain.RequestTicket(plan.TokenCall, plan.TokenFields, Answer, plan.Failure);
            }
            finally { Asking = null; }

            void Answer(UploadTicket ticket)
            {
                if (ticket == null) End(question.Refusal);
                else Store(ticket);
            }
        }

        void Store(UploadTicket ticket)
        {
            if (last == null) sent[recording] = (ticket, before.Time);
            if (NativeBridgeHelper.IsUploadToCDNing(Path)) End(UploadOutcome.Failed);
            else NativeBridgeHelper.UploadToCDN(Path, ticket.Key, ticket.Token, this, (isStored, _) => Stored(ticket, isStored), Progress);
        }

        bool WasStopped() => stops != UploadChain.Stops;

        void Progress(float fraction)
        {
            if (plan.Owner.IsAlive()) plan.Progress?.Invoke(fraction);
        }

        void Stored(UploadTicket ticket, bool isStored)
        {
            if (isStored)
            {
                Ticket = ticket;
                Remember();
            }
            // Failed twice, it may have run out.
            else if (last != null && !WasStopped()) sent.Remove(recording);
            if (plan.StatisticsId != null) UploadChain.Report(plan.StatisticsId, IsUploaded ? UploadChain.Stored : UploadChain.NotStored);
            if (!IsUploaded) LogFailure(Path);
            End(IsUploaded ? UploadOutcome.Uploaded : UploadOutcome.Failed);
        }

        void End(UploadOutcome outcome)
        {
            IsBusy = false;
            if (!plan.Owner.IsAlive()) return;
            if (plan.Speaks) AudioManager.Instance.StopMp3();
            if (outcome == UploadOutcome.Failed && !WasStopped()) UploadChain.Toast(plan.Failure ?? UploadChain.UploadFailed);
            done(outcome);
        }
    }

    /// <summary>The same behind a waiting toast of this kind, for screens without an overlay.</summary>
    public void UploadBehindToast(UploadPlan plan, int toastKind, Action<UploadOutcome> done) =>
        Upload(plan with { Starting = () => UploadChain.ShowWaiting(toastKind) }, outcome =>
        {
            PanelManager.HideToast();
            done(outcome);
        });

    public static void LogFailure(string path) => Platform.Log(LogKind.Error, $"首先判断文件是否存在：{File.Exists(path)},如果文件有，那就是其他问题了");

    /// <summary>
    /// Hands the stored take in as homework, shows the service's words and tells the statistics.
    /// After a refusal it may be tried again.
    /// </summary>
    /// <param name="isOffered">Whether a later visit offers the film again.</param>
    /// <param name="place">Where the child hands it in, if that is less than the screen that has uploaded it.</param>
    public void Submit(string materialId, string lessonId, Action<bool> done, bool isOffered = true, object place = null) =>
        Submit((key, answered) => HandIn(place ?? screen, key, materialId, lessonId, answered, isOffered), done);

    /// <summary>The same for a film that is known by its key alone.</summary>
    public static void HandIn(
        object screen, string key, string materialId, string lessonId, Action<bool> answered, bool isOffered = true) =>
        UploadChain.SubmitJob(key, materialId, lessonId, (isAccepted, message, _) =>
        {
            UploadChain.TellOfHandIn(screen, isAccepted, message);
            UploadChain.Report(materialId, UploadChain.Answered, message);
            answered?.Invoke(isAccepted);
        }, isOffered);

    /// <param name="send">Hands the storage key in and tells whether it was accepted.</param>
    public void Submit(Action<string, Action<bool>> send, Action<bool> done)
    {
        if (IsBusy || !IsUploaded || IsSubmitted) return;
        if (Owner != Outbox.OwnFolder)
        {
            // It would be the homework of whoever has signed in since. Its own child finds it at the next visit.
            UploadChain.Toast(UploadChain.NotHandedIn);
            done(false);
            return;
        }
        IsBusy = true;
        // An earlier refusal may have made it forgotten.
        Remember();
        send(Ticket.Key, isAccepted =>
        {
            (IsBusy, IsSubmitted) = (false, isAccepted);
            if (!screen.IsAlive()) Leave();
            done(isAccepted);
        });
    }
}
