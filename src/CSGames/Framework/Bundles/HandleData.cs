/*
 * Builds the tables that tell which bundle holds an asset, what it needs and which files belong to
 * it. Init picks one source, a server or the bundle folder, and sends each list through HttpReq,
 * which hands its lines to a reader. The list of bundles comes before the lists of needs, because
 * those look bundles up with ABPackage.Find. Reading the md5 list can also delete files from the
 * bundle folder. CheckIsCanAutoDownload calls the waiting callback when the tables it checks are
 * filled.
 */
using System.Globalization;
using System.Text;

namespace CSGames;

public static partial class LittleGameAssetsTools
{
    /// <summary>A line of the list of bundle files.</summary>
    public sealed class FileUpdateInfo
    {
        /// <summary>
        /// The path is the key in the table: folder and file name with suffix. downloadUrl is the
        /// address of the list that last changed the entry, so a file name must still be appended
        /// to it.
        /// </summary>
        public string path, md5, downloadUrl;
        public long fileSize;
        /// <summary>0 for the base list, else the number of the increment that last changed it.</summary>
        public int version;
        public override string ToString() => path;
    }

    /// <summary>
    /// Reads the index of the games' bundles, once a run: which bundle holds what, what it needs, and how large its file must be.
    /// </summary>
    public static partial class HandleData
    {
        /// <summary>A content server, or the bundle folder itself.</summary>
        public static string downloadUrl { get; private set; } = "";
        /// <summary>
        /// True from the moment Init starts, not when the lists have arrived; for that, pass a
        /// callback to Init.
        /// </summary>
        public static bool isInitEnd { get; private set; }
        public static readonly Dictionary<string, FileUpdateInfo> m_abFilePath_fileMd5Dic = [];
        static Action<bool> waiting;
        /// <summary>The server was away, so newer bundles may lie here than the index knows. The next <see cref="Init"/> asks again.</summary>
        static bool mayBeOutdated;
        /// <summary>Tools that run as the editor see the bundle folder as the update does, and may route by files of their own.</summary>
        public static bool isEditor => PlatformUtil.isEditor();

        /// <summary>
        /// Each beginning of the frame loop forgets the source and the file table, so the next Init
        /// reads the lists again.
        /// </summary>
        static HandleData() => FrameLoop.Beginning += () =>
        {
            (downloadUrl, isInitEnd, waiting, mayBeOutdated) = ("", false, null, false);
            m_abFilePath_fileMd5Dic.Clear();
        };

        /// <summary>
        /// Matches https as well. Any other address is treated as a folder on the disk.
        /// </summary>
        internal static bool IsRemote(string address) => address.StartsWith("http", StringComparison.Ordinal);

        /// <summary>
        /// Init must come first, since it settles downloadUrl, from which IncrementInit forms its
        /// addresses.
        /// </summary>
        public static void InitData(string baseUrl, params string[] versions)
        {
            Init(baseUrl, null);
            foreach (string version in versions) IncrementInit(version);
        }

        public static void Init(string baseUrl, Action<bool> onComplete)
        {
            if (isInitEnd && !mayBeOutdated)
            {
                CLog.E(tag, "小游戏ab包.init.已经结束.......网络资源路径....." + downloadUrl);
                return;
            }
            (isInitEnd, mayBeOutdated) = (true, false);
            waiting = onComplete;
            // The configured address goes before the caller's, which serves as the default.
            string asked = AppConfig.GetStr("subArtABUrl", baseUrl);
            if (!string.IsNullOrEmpty(asked)) downloadUrl = asked;
            if (!isUseAssetBundleLoad) return;
            // With no usable server the bundle folder becomes the source. HttpReq then answers at
            // once, so lists that can be read are in the tables before Init returns.
            if (!isUseNetworkUpdate || downloadUrl == "" || !WebCall.IsSafeSource(downloadUrl)) downloadUrl = persistentLoadPath;

            string games = Platform.PackagedFolder + "/Games";
            // The editor may take both routing lists from the packaged games, but only without
            // network update and if the file is there. The other lists still come from
            // downloadUrl.
            bool isRoutedHere = isEditor && editor_isUseLocalRouting && !isUseNetworkUpdate
                && File.Exists(games + "/LittleGame_routingABRely.txt");
            string routing = isRoutedHere ? games : downloadUrl;

            // The headers of the other lists name bundles of the first.
            HttpReq(downloadUrl, "/ab-fileList.txt", lines =>
            {
                ReadABFileList(lines);
                HttpReq(downloadUrl, "/ab-rely.txt", ReadABRelyList);
                HttpReq(routing, "/LittleGame_routingABRely.txt", more => { ReadRoutingABRelyList(more); CheckIsCanAutoDownload(); });
            });
            // Needs no bundles to be known, as it only fills a table of paths; so it doesn't wait
            // for the first list.
            HttpReq(routing, "/LittleGame_routingTable.txt", ReadRoutingList);
            HttpReq(downloadUrl, "/ab-md5List.xen", lines => { ReadABMd5(lines, downloadUrl, 0); CheckIsCanAutoDownload(); });
        }

        /// <summary>For tools: reads what a folder has of the index, at once.</summary>
        public static void Editor_InitCoreDataFileLoad(string folder)
        {
            m_abFilePath_fileMd5Dic.Clear();
            Read("/ab-fileList.txt", ReadABFileList);
            Read("/ab-rely.txt", ReadABRelyList);
            Read("/LittleGame_routingTable.txt", ReadRoutingList);
            Read("/LittleGame_routingABRely.txt", ReadRoutingABRelyList);
            Read("/ab-md5List.xen", lines => ReadABMd5(lines, folder, 0));

            // A missing file is skipped without a question to the user, unlike in HttpReq.
            void Read(string name, Action<string[]> reader)
            {
                if (File.Exists(folder + name)) reader(Lines(File.ReadAllText(folder + name)));
            }
        }

        public static void IncrementInit(string version)
        {
            // Version "3" reads from the address of the base with ".3" appended. The text must be
            // a whole number, as it is also stored as the version of the changed files.
            string address = downloadUrl + "." + version;
            CLog.E(tag, "增量ab包........." + address);
            HttpReq(address, "/ab-md5List.xen", lines => ReadABMd5(lines, address, int.Parse(version, CultureInfo.InvariantCulture)));
        }

        /// <summary>
        /// In place of a list that can't be had or read, the one on the disk is enough to play what lies there.
        /// Without it the user is asked, who may try again.
        /// </summary>
        /// <param name="isNeeded">False: a list that can't be had counts as an empty one.</param>
        public static void HttpReq(string address, string fileName, Action<string[]> read, bool isNeeded = true)
        {
            CLog.i(tag, "HttpReq请求Cfg...." + address + fileName);
            if (!isUseAssetBundleLoad) return;
            if (IsRemote(address)) AssetsUpdateTools.CParameter.onHttpGet(address + fileName, 5, Answer);
            else
            {
                byte[] bytes = File.Exists(address + fileName) ? CFile.ReadAllBytes(address + fileName) : null;
                Answer(bytes != null, 0, null, bytes);
            }

            void Answer(bool isSuccess, int code, string text, byte[] bytes)
            {
                if (!isSuccess && !isNeeded)
                {
                    CLog.E(tag, address + fileName + ".....下载失败");
                    read([]);
                    return;
                }
                if (!isSuccess)
                {
                    CLog.Ee(tag, address + fileName + ".....下载失败");
                    AskAgain($"{code}\n小游戏资源/{fileName}..下载失败");
                    return;
                }
                // Files from the disk come as bytes with no text, so they are decoded here. A
                // reader that throws leads to the same question as a failed download.
                try { read(Lines(text ?? Encoding.UTF8.GetString(bytes))); }
                catch (Exception e)
                {
                    CLog.Ee(tag, address + fileName, e);
                    AskAgain($"..{code}\n小游戏-数据解析错误/{fileName}.加载失败");
                }
            }

            void AskAgain(string message)
            {
                // Only the base lists have a counterpart on the disk; the address of an increment
                // differs from downloadUrl, so its failure goes straight to the user.
                if (IsRemote(address) && address == downloadUrl && ReadOwn()) return;
                SystemTipsUI.TipsView("请检查网络", message, "重载资源", () => HttpReq(address, fileName, read, isNeeded));
            }

            bool ReadOwn()
            {
                string path = persistentLoadPath + fileName;
                try
                {
                    // A power failure can leave a file without its content.
                    if (CFile.ReadAllText(path, null) is not { } text || text.AsSpan().ContainsAny('\0', '\uFFFD')) return false;
                    // Set before reading: the md5 list ends in _ClearOblFile, which would
                    // otherwise delete newer bundles by an older list.
                    mayBeOutdated = true;
                    read(Lines(text));
                    return true;
                }
                catch (Exception e)
                {
                    CLog.Ee(tag, path, e);
                    return false;
                }
            }
        }

        /// <summary>
        /// Empty lines are dropped, so the readers may look at line[0] unchecked: "a\r\n\r\nb"
        /// gives "a" and "b".
        /// </summary>
        static string[] Lines(string text) => text.TrimStart('\uFEFF').Replace("\r", "").Split('\n', StringSplitOptions.RemoveEmptyEntries);
        static string WithoutTab(string line) => line.StartsWith('\t') ? line[1..] : line;
        static string WithoutSuffix(string name) => name.EndsWith(".ab", StringComparison.Ordinal) ? name[..^3] : name;

        /// <summary>
        /// Keeps a wrong answer, such as an error page, out of the tables. An empty list passes, as
        /// it enters nothing.
        /// </summary>
        static bool BeginsWithBundle(string[] lines, string marks)
        {
            if (lines.Length == 0 || marks.Contains(lines[0][0])) return true;
            CLog.Ex(tag, "This list does not begin with a bundle: " + lines[0]);
            return false;
        }

        // Bundles and their assets

        public static void ReadABFileList(string[] lines)
        {
            ABPackage current = null;
            foreach (string line in BeginsWithBundle(lines, "█") ? lines : [])
            {
                if (!line.StartsWith('█'))
                {
                    // Asset lines are relative to the folder in the header above them, so their
                    // order in the list matters.
                    if (current != null) ABObj.Get(current.assetsDir + WithoutTab(line)).SetParent(current);
                    continue;
                }
                // Mark, types, mark, name, mark, folder. What follows a broken header belongs to no bundle.
                string[] parts = line.Split('█');
                // The leading mark makes parts[0] empty: "█1█common█art/" gives "", "1", "common"
                // and "art/", so the name is parts[2] and the folder parts[3].
                current = parts.Length > 3 ? ABPackage.Get(parts[2], parts[3]) : null;
                if (current == null) CLog.E(tag, "错误..........info=" + line + "..");
            }
            foreach (LGameInfo row in LittleGameTypeList.gameInfoList)
                if (row.templateName != "" && !ABPackage.m_gameType_abPackageDic.ContainsKey(row.gameType))
                    CLog.E(tag, $"未加载的游戏类型.....{row.gameType}....{row.gameName}.....{row.gameName}");
            CheckIsCanAutoDownload();
        }

        // What a bundle needs

        public static void ReadABRelyList(string[] lines)
        {
            if (BeginsWithBundle(lines, "➜█")) ReadRely(lines.Select(WithoutSuffix), "➜█", false);
        }

        /// <summary>
        /// Lower case comes before the suffix is cut, because WithoutSuffix only knows ".ab":
        /// "\tCommon.AB " becomes "common".
        /// </summary>
        public static void ReadRoutingABRelyList(string[] lines) =>
            ReadRely(lines.Select(line => WithoutSuffix(line.Replace('\t', ' ').Trim().ToLowerInvariant())), "█", true);

        /// <summary>
        /// With onlyKnown, a needed bundle that isn't in the index is logged and left out;
        /// otherwise its name is added all the same.
        /// </summary>
        static void ReadRely(IEnumerable<string> lines, string marks, bool onlyKnown)
        {
            ABPackage current = null;
            foreach (string line in lines)
            {
                // Lines drops empty lines, but trimming or cutting the suffix can leave new ones,
                // and line[0] would throw on them.
                if (line == "") continue;
                if (marks.Contains(line[0]))
                {
                    // An unknown header sets current to null, so the names below it don't land on
                    // the bundle before it.
                    current = ABPackage.Find(line[1..]);
                    // Entered at the header too, so that a bundle without needs has an entry.
                    if (current != null) Enter(current);
                    else if (onlyKnown) CLog.i(tag, "ab包依赖表.路由....不存在的Ab包文件...1......." + line[1..]);
                    continue;
                }
                string name = WithoutTab(line);
                if (onlyKnown && ABPackage.Find(name) == null) CLog.i(tag, "ab包依赖表.路由....不存在的Ab包文件..2........" + name);
                else if (current != null)
                {
                    current.AddRely(name);
                    Enter(current);
                }
            }

            static void Enter(ABPackage package) => ABPackage.m_abFileName_abRelyDic[package.abFileName] = [.. package.relyArr];
        }

        /// <summary>Every bundle that the named one needs, directly or not.</summary>
        public static string[] GetABRelyArr(string name, HashSet<string> names = null)
        {
            // The set is shared by the whole recursion and ends it on circular needs. If a needs b
            // and c, and b needs c, then c is added under b and not followed again.
            names ??= [];
            foreach (string needed in ABPackage.Find(WithoutSuffix(name))?.relyArr ?? [])
                if (names.Add(needed)) GetABRelyArr(needed, names);
            return [.. names];
        }

        public static void ReadRoutingList(string[] lines)
        {
            // Lines with fewer than two filled parts are ignored; for a path listed twice the last
            // line wins.
            foreach (string line in lines)
                if (line.Split('█', StringSplitOptions.RemoveEmptyEntries) is [string asked, string used, ..])
                    ABObj.pathRoutingDic[asked.Trim()] = used.Trim();
        }

        // Files

        public static void ReadABMd5(string[] lines, string address, int version)
        {
            string folder = "";
            foreach (string line in lines)
            {
                if (line[0] is '█' or '◆')
                {
                    // "█art" puts the files below it under "art/"; a mark alone, or two, returns
                    // to the top folder.
                    folder = line[1..] is "" or "█" or "◆" ? "" : line[1..] + "/";
                    continue;
                }
                // Under "█art" the line "abc█120█x.ab" enters "art/x.ab" with md5 "abc" and 120
                // bytes.
                if (WithoutTab(line).Split('█') is not [string md5, string size, string name, ..]) continue;
                if (!long.TryParse(size, NumberStyles.None, CultureInfo.InvariantCulture, out long bytes))
                {
                    // A list that ends early must not decide which files go.
                    CLog.Ex(tag, "The list of bundle files can't be read at: " + line);
                    // What was entered so far stays, but the deletion below is skipped.
                    return;
                }
                Enter(folder + name, md5, bytes, address, version);
            }
            // With an empty table every bundle file would count as unknown and be deleted.
            if (m_abFilePath_fileMd5Dic.Count > 0) _ClearOblFile();
        }

        /// <summary>
        /// An unchanged file keeps its address and version. If the base lists 10 bytes and
        /// increment 3 repeats md5 and size, it stays at version 0; with 12 bytes it moves to
        /// version 3 and that address.
        /// </summary>
        static void Enter(string path, string md5, long size, string address, int version)
        {
            if (!m_abFilePath_fileMd5Dic.TryGetValue(path, out FileUpdateInfo info))
                m_abFilePath_fileMd5Dic[path] = info = new() { path = path };
            else if (info.md5 == md5 && info.fileSize == size) return;
            (info.md5, info.fileSize, info.downloadUrl, info.version) = (md5, size, address, version);
            if (version != 0) CLog.i(tag, "增量版本.............." + address + "...." + path + "..");
        }

        /// <summary>Deletes bundle files that the list doesn't know in this size, so that they are fetched anew.</summary>
        public static void _ClearOblFile()
        {
            // Files are deleted only under network update or in the editor, and not while the
            // index may be older than the folder.
            if (mayBeOutdated || !isUseNetworkUpdate && !isEditor || !Directory.Exists(persistentLoadPath)) return;
            foreach (FileInfo file in new DirectoryInfo(persistentLoadPath).GetFiles("*.ab"))
            {
                if (!m_abFilePath_fileMd5Dic.TryGetValue(file.Name, out FileUpdateInfo info))
                    CFile.Delete(file.FullName, "小游戏文件不在netMd5List当中");
                else if (info.fileSize != file.Length) CFile.Delete(file.FullName, $"小游戏错误文件删除..{file.Length}!={info.fileSize}");
            }
        }

        /// <summary>Tells who waits for the index, once every table holds something.</summary>
        public static void CheckIsCanAutoDownload()
        {
            // Lists from a server can arrive at different times, so this is called repeatedly and
            // returns until the last of these tables has an entry.
            if (waiting == null
                || ABPackage.m_abFileName_abPackageDic.Count == 0
                || ABObj.m_assetsPath_abDic.Count == 0
                || ABPackage.m_abFileName_abRelyDic.Count == 0
                || m_abFilePath_fileMd5Dic.Count == 0)
                return;
            if (downloadUrl == persistentLoadPath) CLog.E(tag, "远程路径为空,本地路径不需要拷贝全部小游戏...........downloadUrl=" + downloadUrl);
            Action<bool> done = waiting;
            // Cleared before the call, so that a later check doesn't tell the same caller twice
            // and a callback set during the call isn't lost.
            waiting = null;
            done(true);
        }
    }
}
