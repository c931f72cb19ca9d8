/*
 * Times the calls to a local web service and the handling of asset lists. Calls sends requests the
 * way the game does and runs frames until the answer is there; Years asks the service directly,
 * before and after its store is filled; Bundles works on files alone. All three write below one
 * temporary folder, which Measure deletes at the end.
 */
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
        Years(table, folder + "/years");
        Bundles(table, folder + "/bundles");
        Directory.Delete(folder, true);
    }

    static void Calls(Table table, string folder)
    {
        Clock clock = new();
        FrameLoop loop = new(clock);
        Platform.DataFolder = folder + "/data";
        using LocalService service = new(folder + "/service");
        // The address is known only once the service runs, so this must come before the first
        // request.
        CommParameter.baseURL = service.Address + "/v1/";

        table.Time("call to the web service and back, with its frame", () =>
        {
            bool isAnswered = false;
            APIRequest.Create()
                .Send(APIRequest.kHttpMethodPOST, "students/study_time", new() { ["study_time"] = "1" }, (_, _, _) =>
                    isAnswered = true);
            // The time of a call includes the frames run while it is awaited.
            while (!isAnswered)
            {
                BackgroundWork.Settle();
                clock.Now += 1 / 60.0;
                loop.RunFrame();
            }
        }, "", 200);
        loop.Quit();
    }

    /// <summary>What fifty children leave behind in five years slows no call down.</summary>
    static void Years(Table table, string folder)
    {
        const string After = ", after 500,000 results";
        (string Name, string Call)[] calls =
        [
            ("result to the service", "students/play_score/5?score=80"),
            ("coins asked from the service", "currency/get_quillo_currency_info"),
            ("sign-in at the service", "user/login?phone=2&code=1234"),
        ];
        // Spares the half million results when nobody wants the figures that need them.
        if (!calls.Any(call => table.Wants(call.Name + After))) return;

        using LocalService service = new(folder);
        using HttpClient http = new();
        http.DefaultRequestHeaders.Add("service_key", service.Key);
        // Waits for the whole answer and throws on an error status, so a refused call cannot pass
        // as a quick one.
        void Ask(string call) => http.GetStringAsync($"{service.Address}/v1/{call}").GetAwaiter().GetResult();
        // The array is filled at once, so these times are taken while the store is still empty of
        // the results below. Twice each time becomes the goal afterwards: 0.40 ms gives "< 0.80".
        double[] before = [.. calls.Select(call => table.Time(call.Name + ", before 500,000 results", () => Ask(call.Call)))];

        Dictionary<string, string> fields = new() { ["score"] = "70", ["result_data"] = new string('x', 300) };
        for (int day = 0; day < 1000; day++)
            service.Store.Remember(() =>
            {
                // Each of the 1,000 rounds adds 500 results, ten for each of the children 1001 to
                // 1050. Result 123 of day 45 goes to child 1024 with the number 3 + 15 = 18.
                for (int i = 0; i < 500; i++) service.Store.Results.Add(new(1001 + i % 50, $"{i % 10 + day % 30}", DateTime.Now, fields));
                return true;
            });
        foreach ((int i, (string name, string call)) in calls.Index())
            table.Time(name + After, () => Ask(call), FormattableString.Invariant($"< {2 * before[i]:0.00}"));
    }

    static void Bundles(Table table, string bundles)
    {
        Directory.CreateDirectory(bundles);
        // The picture number modulo 100 gives the folder, so p7 lies in Game7, where the search
        // below looks for it.
        File.WriteAllText(
            bundles + AssetBundleUtils.ab_fileListFileName,
            "█a.ab█Assets/ResourcesAB/\n"
                + string.Join('\n', Enumerable.Range(0, 2000).Select(i => $"Game{i % 100}/Sprites/p{i}.png")));
        // A new object each time, so that every run reads the index again.
        table.Time("index of 2,000 assets, read", () => new AssetBundleData().Init(bundles, true, true), "", 50);
        AssetBundleData data = new();
        data.Init(bundles, true, true);
        table.Time("1,000 assets found by their load path", () =>
        {
            for (int i = 0; i < 1000; i++) ABObj.Find("Game7/Sprites/p7", typeof(Sprite), data);
        });

        for (int i = 0; i < 100; i++) File.WriteAllBytes($"{bundles}/{i}.ab", new byte[100_000]);
        // The list must be made after the files are written. Nothing changes between it and the
        // comparison, so what is timed is a check that finds the files as listed.
        AssetsUpdateTools.FileMd5Util.GenFileMd5List(bundles);
        var list = AssetsUpdateTools.FileMd5Util.FileMd5Dic_ReadTxt(File.ReadAllText(bundles + AssetsUpdateTools.FileMd5Util.cMd5ListName));
        table.Time("10 MB of bundles compared with their list",
            () => AssetsUpdateTools.FileMd5Util.GetLocalFileChenge(bundles, list, false, true), "", 20);
    }
}
