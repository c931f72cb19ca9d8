using AppScripts;
using SampleService;
using StageEngine;
using StgComm;

namespace Desktop;

/// <summary>Gives the app what it finds on a device: its folders, a web service and the content. Then opens the first screen.</summary>
sealed class Launch : IDisposable
{
    readonly Options options;
    readonly LocalService service;

    /// <summary>After the loop was made, which forgets all of it.</summary>
    public Launch(Options options)
    {
        this.options = options;
        string home = Path.GetFullPath(options.Data
            ?? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "MusicClassroom"));
        Directory.CreateDirectory(home);
        Platform.DataFolder = home + "/app";
        Platform.PackagedFolder = FindContent();
        service = new LocalService(home + "/service", 0, options.Journal);
        CommParameter.baseURL = service.Address + "/v1/";
    }

    /// <summary>Beside the program, or where the build of the repository leaves it.</summary>
    static string FindContent()
    {
        for (string folder = AppContext.BaseDirectory; folder != null; folder = Path.GetDirectoryName(folder))
            foreach (string place in (string[])["content", "out/content"])
                if (Directory.Exists(Path.Combine(folder, place, "AssetBundles"))) return Path.Combine(folder, place);
        return Platform.PackagedFolder ?? throw new FileNotFoundException("The program's content is missing. In the repository, build it with: dotnet run --project tools/ContentBuild");
    }

    public void Open()
    {
        if (options.Game != null) throw new FormatException("--game can't start a game yet: there are none.");
        if (options.Lesson != null) throw new FormatException("--lesson can't start a lesson yet: there are none.");
        if (options.Scene == null) Playground.Open();
        else if (DeveloperScenes.Find(options.Scene) is { } build) build();
        else MainAssetsManager.ForceEnter(null, OpenScene);
    }

    void OpenScene()
    {
        if (Scenes.Source(options.Scene) != null)
        {
            Scenes.Load(options.Scene, LoadMode.Single);
            return;
        }
        Platform.Log(LogKind.Exception, $"There is no scene named '{options.Scene}'.");
        Platform.Quit();
    }

    public void Dispose() => service.Dispose();
}
