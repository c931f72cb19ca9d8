using System.Net.NetworkInformation;
using AppScripts;
using CSAdapter;
using CSAppScripts;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;

namespace Desktop;

/// <summary>
/// Gives the app what it finds on a device: its folders, a web service, the content and a host. Then opens the first screen.
/// </summary>
sealed class Launch : IDisposable
{
    readonly Options options;
    readonly FileStream claim;
    readonly FullDiskWatch fullDisk;

    public LocalService Service { get; }

    /// <summary>After the loop was made, which forgets all of it.</summary>
    public Launch(Options options)
    {
        this.options = options;
        string home = Path.GetFullPath(options.Data
            ?? Path.Combine(
                Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
                "MusicClassroom"));
        claim = Claim(home);
        fullDisk = new FullDiskWatch();
        Platform.DataFolder = home + "/app";
        ApplicationData.GivenEdition = options.IsTeacher ? Appersion.InstitutionEdition : options.Edition;
        Platform.PackagedFolder = FindContent();
        Font.RequireFiles();
        Service = new LocalService(home + "/service", 0, options.Journal);
        Service.AddAnswers(Platform.PackagedFolder);
        Service.AddFolder("samples", Platform.PackagedFolder + "/samples");
        Service.AddFolder("scores", Platform.PackagedFolder + "/bgt");
        Service.AddFolder("lessons-files", Platform.PackagedFolder + "/lessons");
        Service.AddFolder("backing", Platform.PackagedFolder + "/BGAudioRes");
        Service.AddFolder("mp3", Platform.PackagedFolder + "/mp3");
        Service.AddFolder("video", Platform.PackagedFolder + "/video");
        Service.AddFolder("adverts", Platform.PackagedFolder + "/adverts");
        Service.AddFolder("abs", Platform.PackagedFolder + "/abs");
        MainAssetsManager.DefaultArtUrl = Service.Address + "/abs/";
        CommParameterAdapter.LocalService = Service.Address;
        CommParameter.baseURL = Service.Address + "/v1/";
        CommParameter.ownService = (Service.Address, Service.Key);
    }

    /// <summary>Only a service elsewhere needs a network.</summary>
    static void LookAtNetwork(object sender, EventArgs change) => Platform.Network =
        NetworkInterface.GetIsNetworkAvailable() || new Uri(CommParameterAdapter.kAPIBaseUrl).IsLoopback
            ? NetworkKind.Local
            : NetworkKind.None;

    static void LookAtNetworkOnce(Scene first, LoadMode mode)
    {
        Scenes.Loaded -= LookAtNetworkOnce;
        LookAtNetwork(null, null);
    }

    /// <summary>
    /// Logins and recordings are their user's alone; and the folder is one
    /// program's, since two would lose each other's results.
    /// </summary>
    static FileStream Claim(string home)
    {
        try
        {
            // A folder that others may share keeps its rights.
            if (Directory.Exists(home))
            {
                MakePrivate(home + "/app");
                MakePrivate(home + "/service");
            }
            else MakePrivate(home);
            return new FileStream(Path.Combine(home, "in-use"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException e) when (IsHeld(e))
        {
            throw new IOException(
                $"音乐教室已经打开了，或者正在打开，请等一等。\nThe program is already running, or just starting, with the data folder {home}.", e);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            throw new IOException(
                "音乐教室的文件夹不能写入。请换一个能写入的文件夹（--data）。\n"
                + "The program can't write to its folder. Please choose one that can be written, with --data.\n" + e.Message, e);
        }
    }

    /// <summary>By another program: the codes of Linux, macOS and Windows.</summary>
    static bool IsHeld(IOException fault) => (uint)fault.HResult is 11 or 35 or 0x80070020;

    static void MakePrivate(string folder)
    {
        Directory.CreateDirectory(folder);
        if (!OperatingSystem.IsWindows())
            File.SetUnixFileMode(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
    }

    /// <summary>Beside the program, or where the build of the repository leaves it.</summary>
    static string FindContent()
    {
        for (string folder = AppContext.BaseDirectory; folder != null; folder = Path.GetDirectoryName(folder))
            foreach (string place in (string[])["content", "out/content"])
                if (File.Exists(Path.Combine(folder, place, "AssetBundles", "main.ab"))) return Path.Combine(folder, place);
        return Platform.PackagedFolder
            ?? throw new FileNotFoundException("The program's content is missing. In the repository, ./run builds it.");
    }

    public static string SceneList() =>
        "Scenes:" + string.Concat(DeveloperScenes.Names(FindContent()).Chunk(5).Select(line => "\n  " + string.Join(' ', line)));

    public void Open()
    {
        if (options.Scene != null && DeveloperScenes.Find(options.Scene) is { } build)
        {
            build();
            return;
        }
        // Who names a screen wants to see that one.
        if ((options.Game ?? options.Card ?? options.Lesson ?? options.Scene) != null) StartAdvertPanel.CloseOpenState(false);
        // Settings that lie elsewhere are waited for a moment while there is none.
        if (!NetworkInterface.GetIsNetworkAvailable()) Platform.Network = NetworkKind.None;
        CSceneManager.OpenScene("AppLaunchScene");
        // The first screen reads the settings, which name the service.
        Scenes.Loaded += LookAtNetworkOnce;
        NetworkChange.NetworkAvailabilityChanged += LookAtNetwork;
        // The menu stands below whatever was asked for, so one can go back to it.
        if (options.Game != null || options.Card != null) AfterSignIn(OpenSample);
        else if (options.Lesson != null) AfterSignIn(() =>
        {
            // Another service has lessons of its own.
            Need(LessonCatalog.Has(options.Lesson) || !CommParameterAdapter.kAPIBaseUrl.StartsWith(Service.Address, StringComparison.Ordinal),
                $"There is no lesson '{options.Lesson}'. The menu has {string.Join(", ", LessonCatalog.All.Select(lesson => lesson.Id))}.");
            if (options.IsTeacher) LessonCatalog.BecomeTeacher();
            LessonCatalog.Open(options.Lesson);
        });
        else if (options.Scene != null) AfterStart(() =>
        {
            // Who names a scene reads what it logs.
            Platform.LogsPlainLines = true;
            Need(Scenes.Has(options.Scene), $"There is no scene named '{options.Scene}'.\n{SceneList()}");
            CSceneManager.Open(options.Scene);
        });
    }

    void OpenSample()
    {
        GameEntry sample = options.Game == null
            ? GameCatalog.All.FirstOrDefault(entry => entry.Name == options.Card)
            : int.TryParse(options.Game, out int type) ? GameCatalog.Find(type, options.Card) : null;
        string missing =
            options.Card == null
                ? $"No sample.json in src/CSGames/Games plays type {options.Game}."
                : $"There is no sample named '{options.Card}'.";
        Need(sample != null && GameCatalog.Open(sample.Type, sample.Name), missing);
    }

    /// <summary>Once: the menu is started anew after the downloads were cleared.</summary>
    static void AfterStart(Action action)
    {
        void Run(object[] parameters)
        {
            CEventManager.Instance.UnRegister("OnStartApp", Run);
            action();
        }
        CEventManager.Instance.Register("OnStartApp", Run);
    }

    static void AfterSignIn(Action action) => AfterStart(() =>
    {
        if (UserHelper.Instance.isLogin) action();
        else SignIn.SendTrial((_, _) => action());
    });

    static void Need(bool isThere, string otherwise)
    {
        if (isThere) return;
        Platform.Log(LogKind.Exception, otherwise, () => "");
        Platform.Quit();
    }

    public void Dispose()
    {
        NetworkChange.NetworkAvailabilityChanged -= LookAtNetwork;
        Service.Dispose();
        fullDisk.Dispose();
        claim.Dispose();
    }
}
