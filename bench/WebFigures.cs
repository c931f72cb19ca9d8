using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;

namespace Bench;

sealed class WebFigures : IFigures
{
    sealed class Clock : IClock { public double Now { get; set; } }

    public void Measure(Table table)
    {
        string folder = Directory.CreateTempSubdirectory("bench").FullName;
        Calls(table, folder);
        Bundles(table, folder + "/bundles");
        Directory.Delete(folder, true);
    }

    static void Calls(Table table, string folder)
    {
        Clock clock = new();
        FrameLoop loop = new(clock);
        Platform.DataFolder = folder + "/data";
        using LocalService service = new(folder + "/service");
        CommParameter.baseURL = service.Address + "/v1/";

        table.Time("call to the web service and back, with its frame", () =>
        {
            bool isAnswered = false;
            APIRequest.Create()
                .Send(APIRequest.kHttpMethodPOST, "students/study_time", new() { ["study_time"] = "1" }, (_, _, _) =>
                    isAnswered = true);
            while (!isAnswered)
            {
                BackgroundWork.Settle();
                clock.Now += 1 / 60.0;
                loop.RunFrame();
            }
        }, "", 200);
        loop.Quit();
    }

    static void Bundles(Table table, string bundles)
    {
        Directory.CreateDirectory(bundles);
        File.WriteAllText(
            bundles + AssetBundleUtils.ab_fileListFileName,
            "█a.ab█Assets/ResourcesAB/\n"
                + string.Join('\n', Enumerable.Range(0, 2000).Select(i => $"Game{i % 100}/Sprites/p{i}.png")));
        table.Time("index of 2,000 assets, read", () => new AssetBundleData().Init(bundles, true, true), "", 50);
        AssetBundleData data = new();
        data.Init(bundles, true, true);
        table.Time("1,000 assets found by their load path", () =>
        {
            for (int i = 0; i < 1000; i++) ABObj.Find("Game7/Sprites/p7", typeof(Sprite), data);
        });

        for (int i = 0; i < 100; i++) File.WriteAllBytes($"{bundles}/{i}.ab", new byte[100_000]);
        AssetsUpdateTools.FileMd5Util.GenFileMd5List(bundles);
        var list = AssetsUpdateTools.FileMd5Util.FileMd5Dic_ReadTxt(File.ReadAllText(bundles + AssetsUpdateTools.FileMd5Util.cMd5ListName));
        table.Time("10 MB of bundles compared with their list",
            () => AssetsUpdateTools.FileMd5Util.GetLocalFileChenge(bundles, list, false, true), "", 20);
    }
}
