using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

// Art sets: further folders of bundles, fetched when somebody wants them and added to the main index.
public static partial class MainAssetsManager
{
    /// <summary>The sets last asked for.</summary>
    public static int[] artIndexArr { get; private set; }

    /// <summary>Where the sets are when the settings name no place.</summary>
    public static string DefaultArtUrl { get; set; } = "";

    /// <summary>One set after the other, from a place in the array on. A set that fails does not hold up the others.</summary>
    /// <param name="callback">Whether all arrived; if not, the names of those that did not.</param>
    public static void SubArtUpdate(
        int[] artIndexArr, int artIndex, Action<int, string> onArtState, Action<float, string> onProgress, Action<bool, string> callback)
    {
        MainAssetsManager.artIndexArr = artIndexArr;
        if (!AppConfig.isUseAssetBundleLoad)
        {
            foreach (int index in artIndexArr) data.Init($"Packages/com.tolvek.{CArt.GetArtName(index)}/ResourcesAB", false, false);
            callback?.Invoke(true, "");
            return;
        }
        List<string> failed = [];
        Fetch(artIndex);

        void Fetch(int place)
        {
            if (place >= artIndexArr.Length)
            {
                CLog.i(tag, "下载全部完成.........................");
                callback?.Invoke(failed.Count == 0, string.Join(',', failed));
                return;
            }
            string name = CArt.GetArtName(artIndexArr[place]);
            onArtState?.Invoke(place, name);
            UpdateArt(name, onProgress, (isSuccess, message) =>
            {
                if (isSuccess) CLog.i(tag, $"{isSuccess} .. ....... .. {message}");
                else
                {
                    CLog.Ee(tag, $"SubArtUpdate.{name}...资源更新失败 .. ....... .. {message}");
                    failed.Add(name);
                }
                Fetch(place + 1);
            });
        }
    }

    static void UpdateArt(string name, Action<float, string> onProgress, Action<bool, string> onEnd)
    {
        string url = (AppConfig.GetStr("subArtABUrl", DefaultArtUrl) + name).Replace("${currPlatform}", CSystemInfo.currPlatformName);
        string folder = Platform.DataFolder + "/abs/" + name;
        if (name == "" || !WebCall.IsSafeSource(url))
        {
            onEnd(false, "Art sets are fetched by their name and over https only, not from " + url);
            return;
        }
        StgUpdateTools.Register();
        var update = new StgUpdateTools();
        update.Fetch(url, folder, false, onProgress, (_, isSuccess, message) =>
        {
            if (isSuccess) data.Init(folder, true, false);
            onEnd(isSuccess, message);
        });
    }

    public static void Test_AllLoad(Action callback) => SubArtUpdate(CArt.GetAllArtIndex(), 0, null, null, (_, _) => callback?.Invoke());
}
