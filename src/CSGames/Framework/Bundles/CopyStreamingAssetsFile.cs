using System.Text;

namespace CSGames;

public static partial class LittleGameAssetsTools
{
    public static partial class HandleData
    {
        /// <summary>Brings the packaged bundles into the bundle folder.</summary>
        public static class CopyStreamingAssetsFile
        {
            public static string streamingAssetsFilePath => Platform.PackagedFolder + "/AssetBundle_LittleGames";
            public static string streamingAssets_fileListPath => streamingAssetsFilePath + "/fileList.txt";

            /// <summary>
            /// After a new or changed install, and when a file is lost or damaged,
            /// the folder holds exactly what this package brings.
            /// </summary>
            public static void Start()
            {
                string target = persistentLoadPath, source = streamingAssetsFilePath, list = streamingAssets_fileListPath;
                // Read before anything is deleted: without it the old games are better than none.
                string text = "";
                GetLoadFileData(list, true, (_, read, _) => text = read ?? "");
                string[] files = [.. Lines(text), "/ab-md5List.xen"];
                // What a content server has brought may differ from the package.
                bool isSound = isUseNetworkUpdate
                    ? Directory.Exists(target)
                    : files.All(file => StreamingABFileCopy.IsSound(source, target, file));
                if (isSound && BuildInfo.appOpenType == EAppOpenType.e01_open && !BuildInfo.IsCopyOwed(target))
                {
                    CLog.i(tag, "不是第一次打开...不拷贝streamingAssets....fullPath=" + list);
                    return;
                }
                if (text == "")
                {
                    CLog.E(tag, "拷贝文件到沙盒.......拷贝.失败...fullPath=" + list);
                    return;
                }
                CLog.E(tag, (Directory.Exists(target) ? "覆盖安装..拷贝文件到沙盒...fullPath=" : "第一次安装,或者卸载安装..拷贝文件到沙盒.........fullPath=") + list);
                FolderCommit.Abandon(target);
                if (Directory.Exists(target)) CFile.DeleteDir(target, $"{BuildInfo.appOpenType}.需要删除老游戏资源");
                Directory.CreateDirectory(target);

                bool isWhole = true;
                for (int i = 0; i < files.Length; i++)
                {
                    bool isCopied = SafePath.TryIn(target, files[i].TrimStart('/'), out SafePath path)
                        && StgFile.CopyStreamingAssetsFile(source + files[i], path, "拷贝文件到沙盒");
                    if (!isCopied) CLog.E(tag, $"拷贝文件到沙盒.......拷贝.失败......{i}......{source + files[i]}");
                    isWhole &= isCopied;
                }
                if (isWhole) BuildInfo.CopyIsDone(target);
            }

            /// <summary>A packaged file, at once.</summary>
            /// <param name="callback">Whether it was there, and its text or its bytes.</param>
            public static void GetLoadFileData(string path, bool isText, Action<bool, string, byte[]> callback)
            {
                byte[] bytes = CFile.ReadAllBytes(path, null);
                callback(bytes != null, isText && bytes != null ? Encoding.UTF8.GetString(bytes) : null, isText ? null : bytes);
            }
        }
    }
}
