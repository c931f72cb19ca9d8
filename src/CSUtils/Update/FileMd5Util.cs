/*
 * Describes a folder of assets as a text list plus a version, reads such a list back, and works
 * out which files are missing, changed or surplus. GenFileMd5List walks the folders, hashes what
 * it finds and saves both files; TryReadTxt turns a list into a map from relative path to entry.
 * CompareMd5Change sets two such maps against each other, while GetLocalFileChenge and
 * DeleteNoMatchingFile set one against the files on disk. The map can also be kept as records of
 * fixed size. Nothing is remembered between calls, but the switches for content checks and logging
 * come from the shared CParameter.
 */
using System.Globalization;
using System.Text;

namespace CSUtils;

public partial class AssetsUpdateTools
{
    /// <summary>The two files that describe a folder of assets: its version, and each file with md5 and size.</summary>
    public static class FileMd5Util
    {
        /// <summary>
        /// The leading slash belongs to these names: they are appended directly to a folder path
        /// that has no slash at its end.
        /// </summary>
        public const string cVersionName = "/ab-version.xen";
        public const string cMd5ListName = "/ab-md5List.xen";
        public const string cMd5ListBytesName = "/ab-md5list.bytes";
        public const string cxen = ".xen";
        const string tag = "UpdatePart.FileMd5Util";

        /// <summary>
        /// Matched case-sensitively against the end of the path. ".xen" also keeps the version and
        /// the text list out of the list they belong to.
        /// </summary>
        static readonly string[] ignoreSuffixArr = [".xen", ".meta", ".manifest", ".DS_Store", ".git"];
        /// <summary>
        /// Looked for anywhere in the full path, so "/.git" also leaves out "/.gitignore" and
        /// everything under a root that itself lies below such a folder.
        /// </summary>
        static readonly string[] ignoreDirArr = ["/.git", "/.svn"];

        // Writing

        /// <summary>Developer command: describes the folder "fileDir" in itself.</summary>
        public static void ___GenFileMd5List(Dictionary<string, object> parameters)
        {
            string folder = FieldGet_DictionarySO.GetStr(parameters, "fileDir", "", true);
            if (folder != "") GenFileMd5List(folder);
        }

        /// <summary>
        /// The folder is passed twice to reach the params overload; with one argument C# would
        /// choose this method again.
        /// </summary>
        public static Dictionary<string, List<Md5File>> GenFileMd5List(string saveDir) => GenFileMd5List(saveDir, saveDir);

        /// <summary>
        /// Writes list and version into <paramref name="saveDir"/>. Null, and nothing
        /// written, when there is no file or one cannot be read.
        /// </summary>
        public static Dictionary<string, List<Md5File>> GenFileMd5List(string saveDir, params string[] assetDirArr)
        {
            var dirs = new Dictionary<string, List<Md5File>>();
            foreach (string assetDir in assetDirArr)
                if (!ListFolder(SafePath.Full(assetDir).TrimEnd('/'), dirs)) return null;
            // Folders without listed files add no entry, so zero here means that no root had a
            // file.
            if (dirs.Count == 0) return null;

            // The list goes first and the version after it, because the version needs the total
            // that is summed while the list is written.
            FileMd5Dic_SaveToTxt(dirs, saveDir, out long total);
            CFile.WriteAllText(saveDir + cVersionName, GetVersionTimeStr($"{CString.GetFileSizeStr(total)}/{total}"), Encoding.ASCII, null);
            return dirs;
        }

        static bool ListFolder(string root, Dictionary<string, List<Md5File>> dirs)
        {
            // A missing root is logged and treated as empty, not as a failure, so the remaining
            // roots are still listed.
            if (!Directory.Exists(root))
            {
                CLog.Ex(tag, "错误....目录不存在.无法生成md5..." + root);
                return true;
            }
            // GetDirectories returns only what lies below, so the root is added by hand. Ordinal
            // sorting makes the order of folders independent of culture and file system.
            List<string> folders = [root, .. Directory.GetDirectories(root, "*", SearchOption.AllDirectories).Select(SafePath.Full)];
            folders.Sort(string.CompareOrdinal);
            foreach (string folder in folders)
            {
                var files = new List<Md5File>();
                foreach (string file in Directory.GetFiles(folder).Select(SafePath.Full).Where(IsListed))
                {
                    string md5 = GetFileMD5(file, out long length);
                    // A list with such an entry could never be fulfilled by anyone.
                    if (md5 == null) return false;
                    // Cutting off the root and its slash turns "/a/b/c.txt" under "/a" into
                    // "b/c.txt". The number 0 is not written to the text; TryReadTxt numbers the
                    // entries when it reads them.
                    files.Add(new Md5File(file[(root.Length + 1)..], md5, length, 0));
                }
                // The key is the folder relative to its root, "" for the root itself. Files are
                // ordered from smallest to largest.
                if (files.Count > 0)
                    dirs[folder.Length == root.Length ? "" : folder[(root.Length + 1)..]] =
                        [.. files.OrderBy(f => f.m_fileSizeBit)];
            }
            return true;
        }

        static bool IsListed(string path) =>
            !ignoreSuffixArr.Any(s => path.EndsWith(s, StringComparison.Ordinal))
            && !ignoreDirArr.Any(d => path.Contains(d, StringComparison.Ordinal));

        /// <summary>
        /// A folder line is followed by its files: an entry named a.png with 12 bytes in folder ui
        /// gives "█ui", then a tab and "md5█12█a.png". The root gives a bare "█". TryReadTxt
        /// depends on this order of fields and on the folder line coming first.
        /// </summary>
        public static void FileMd5Dic_SaveToTxt(Dictionary<string, List<Md5File>> dirs, string saveDir, out long total)
        {
            var text = new StringBuilder();
            total = 0;
            foreach ((string dir, List<Md5File> files) in dirs)
            {
                text.Append('█').Append(dir).Append("\r\n");
                foreach (Md5File file in files)
                {
                    text.Append('\t')
                        .Append(file.m_md5)
                        .Append('█')
                        .Append(file.m_fileSizeBit)
                        .Append('█')
                        .Append(file.name)
                        .Append("\r\n");
                    total += file.m_fileSizeBit;
                }
            }
            CLog.E(tag, "Txt保存路径......." + saveDir + cMd5ListName);
            CFile.WriteAllText(saveDir + cMd5ListName, text.ToString(), Encoding.UTF8, null);
        }

        /// <summary>
        /// Uses local time down to the millisecond, so describing unchanged files again normally
        /// yields another version. The invariant culture keeps ":" from being replaced by a local
        /// time separator.
        /// </summary>
        public static string GetVersionTimeStr(string text) =>
            "android_" + DateTime.Now.ToString("yy-MM-dd::HH:mm:ss:fff", CultureInfo.InvariantCulture) + "_" + text;

        /// <summary>
        /// Gives lower-case hex, which matters because CompareFileMd5 compares the text exactly. A
        /// file that is missing, locked or forbidden gives null and length -1; other exceptions
        /// reach the caller.
        /// </summary>
        public static string GetFileMD5(string fullPath, out long length)
        {
            try
            {
                using FileStream file = File.OpenRead(fullPath);
                length = file.Length;
                return Convert.ToHexStringLower(System.Security.Cryptography.MD5.HashData(file));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                length = -1;
                CLog.Ee(tag, "读取md5失败...." + fullPath, e);
                return null;
            }
        }

        // Reading

        public static Dictionary<string, Md5File> FileMd5Dic_ReadTxt(string text)
        {
            // The result of the check is dropped, so a caller here cannot tell a whole map from
            // one cut short.
            TryReadTxt(text, out Dictionary<string, Md5File> files);
            return files;
        }

        public static Dictionary<string, Md5File> FileMd5Dic_ReadTxt(string[] lines) => FileMd5Dic_ReadTxt(string.Join('\n', lines));

        /// <summary>False when reading stopped early: the map then lacks files and must not decide what is deleted.</summary>
        public static bool TryReadTxt(string text, out Dictionary<string, Md5File> files)
        {
            files = [];
            string dir = "";
            uint count = 0;
            // Null becomes one empty line, which is skipped: the result is true with an empty map,
            // so callers must check the count themselves. Removing "\r" lets both kinds of line
            // end read alike.
            string[] lines = (text ?? "").TrimStart('\uFEFF').Replace("\r", "").Split('\n');
            for (int i = 0; i < lines.Length; i++)
            {
                string line = lines[i];
                if (line.StartsWith('█'))
                {
                    // Both "█" and "██" stand for the root folder.
                    dir = line[1..] is "█" ? "" : line[1..];
                    continue;
                }
                string[] fields = (line.StartsWith('\t') ? line[1..] : line).Split('█');
                // Blank lines, such as the one after the last line end, and others with too few
                // fields are passed over without counting as errors.
                if (fields.Length < 3) continue;

                string path = dir == "" ? fields[2] : dir + "/" + fields[2];
                bool isSize = long.TryParse(fields[1], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out long size);
                // One bad size or path ends the reading; entries from earlier lines stay in the
                // map.
                if (!isSize || !StaysInside(path))
                {
                    CTips.TipsView("ab-md5List.xen_格式错误", line);
                    CLog.Ee(tag, $"ab-md5List.xen_格式错误...{i}.....{line}");
                    return false;
                }
                // A repeated path replaces the earlier entry but still uses up a number: the same
                // path twice leaves one entry numbered 1.
                files[path] = new Md5File(path, fields[0], size, count++);
            }
            return true;
        }

        /// <summary>
        /// Listed paths are later joined to a folder for writing and deleting, so each is tried
        /// under a made-up root and must come back unaltered. A path that resolving would change,
        /// such as "a/../b", is refused too. EndsWith leaves room for a drive letter before "/x".
        /// </summary>
        static bool StaysInside(string path) =>
            SafePath.TryIn("/x", path, out SafePath full) && full.Path.EndsWith("/x/" + path, StringComparison.Ordinal);

        // The list as records of one size

        /// <summary>The entries must be numbered from 0 without a gap. The folder loses its version.</summary>
        public static string FileMd5Dic_SaveToBytes(Dictionary<string, Md5File> md5Dic, string saveDir)
        {
            if (string.IsNullOrEmpty(saveDir))
            {
                CLog.Ex(tag, "保存路径不存在.........");
                return null;
            }
            // Write receives the whole buffer and no position, so an entry's place must follow
            // from its own number.
            var bytes = new byte[md5Dic.Count * Md5File.cLength];
            foreach (Md5File file in md5Dic.Values) file.Write(bytes);
            string path = saveDir + cMd5ListBytesName, version = saveDir + cVersionName;
            CLog.E(tag,
                $"Bytes保存路径.....Length=={bytes.Length}......array=={md5Dic.Count}......configSavePath=={path}..\nversionSavePath=={version}");
            // The version goes before the records are written, so a stop in between cannot leave
            // it standing beside a half-written file.
            CFile.DeleteFile(version, null);
            CFile.WriteAllByte(path, bytes);
            return path;
        }

        /// <summary>Only the files that are complete.</summary>
        public static Dictionary<string, Md5File> FileMd5Dic_ReadBytes(string fullPath)
        {
            byte[] bytes = CFile.ReadAllBytes(fullPath, null) ?? [];
            Dictionary<string, Md5File> files = [];
            // The division rounds down, so an incomplete record at the end is ignored.
            for (uint i = 0; i < bytes.Length / Md5File.cLength; i++)
                if (Md5File.Read(bytes, i * Md5File.cLength, i) is { isDownloadComplete: true } file) files[file.m_path] = file;
            return files;
        }

        // Comparing

        public static bool CompareFileMd5(string fileFullName, Md5File expected, out string tagLog) =>
            CompareFileMd5(fileFullName, expected, CParameter.isCompareFileMd5, out tagLog);

        static bool CompareFileMd5(string fileFullName, Md5File expected, bool byContent, out string tagLog)
        {
            var file = new FileInfo(fileFullName);
            // A missing file gets -1, which keeps it apart from an existing empty file of length
            // 0.
            long length = file.Exists ? file.Length : -1;
            // A file of another size need not be read to know that it differs.
            string md5 = byContent && length == expected.m_fileSizeBit ? GetFileMD5(fileFullName, out _) : "";
            // The md5 is "" when the sizes differ and null when reading failed, so an unreadable
            // file counts as different. Without byContent an equal size is enough.
            bool matches = length == expected.m_fileSizeBit && (!byContent || md5 == expected.m_md5);
            tagLog = $"(md5是否匹配={matches}..{md5}/{expected.m_md5}..{length}/{expected.m_fileSizeBit})";
            return matches;
        }

        /// <summary>The listed files that the folder lacks or holds wrongly.</summary>
        public static Dictionary<string, Md5File> GetLocalFileChenge(string localDir, Dictionary<string, Md5File> md5Dic,
            bool isDelectLocalFile) => GetLocalFileChenge(localDir, md5Dic, isDelectLocalFile, CParameter.isCompareFileMd5);

        public static Dictionary<string, Md5File> GetLocalFileChenge(
            string localDir, Dictionary<string, Md5File> md5Dic, bool isDelectLocalFile, bool byContent)
        {
            // Starts from everything listed and strikes out what matches. With a, b and c listed,
            // and a right, b wrong and d surplus on disk, b and c remain. The copy keeps the
            // caller's map intact, though the entries are shared.
            var missing = new Dictionary<string, Md5File>(md5Dic);
            foreach (string path in FilesBelow(localDir))
            {
                string full = localDir + "/" + path;
                if (!missing.TryGetValue(path, out Md5File expected))
                {
                    // The version and list files are not exempt here, unlike in
                    // DeleteNoMatchingFile: unless listed, they are deleted too.
                    if (isDelectLocalFile) CFile.DeleteFile(full, "多余的文件.需要删除");
                    continue;
                }
                if (CompareFileMd5(full, expected, byContent, out string compared))
                {
                    if (CParameter.isShowLog) CLog.i(tag, "md5大小比较...." + compared + "......" + path);
                    missing.Remove(path);
                }
                else if (isDelectLocalFile) CFile.DeleteFile(full, "文件不同..需要删除在下载." + compared);
            }
            return missing;
        }

        static IEnumerable<string> FilesBelow(string dir)
        {
            string root = SafePath.Full(dir).TrimEnd('/');
            // A folder that does not exist yet yields no paths, which makes every listed file
            // count as missing.
            if (Directory.Exists(root))
                return Directory.GetFiles(root, "*", SearchOption.AllDirectories)
                    .Select(f => SafePath.Full(f)[(root.Length + 1)..]);
            CLog.E(tag, "热更新目录.本地还不存在....." + dir);
            return [];
        }

        /// <summary>New, changed and removed files between two lists; a removed one is marked so when asked.</summary>
        public static Dictionary<string, Md5File> CompareMd5Change(
            Dictionary<string, Md5File> networkCfg,
            Dictionary<string, Md5File> localCfg,
            out Dictionary<string, Md5File> noChangeCfg,
            bool isChengeState)
        {
            var changes = new Dictionary<string, Md5File>();
            noChangeCfg = [];
            foreach ((string path, Md5File file) in networkCfg)
            {
                // Null when the path is new, which puts the file among the changes.
                Md5File local = localCfg.GetValueOrDefault(path);
                bool isSame = local == file;
                (isSame ? noChangeCfg : changes)[path] = file;
                if (!isChengeState) continue;
                // Marks the caller's own entries, in both maps. A file whose content changed is
                // marked e02_new, like one that was not there before.
                file.fileType = isSame ? EFileType.e01_noChange : EFileType.e02_new;
                if (local is not null) local.fileType = file.fileType;
            }
            foreach ((string path, Md5File file) in localCfg)
            {
                if (networkCfg.ContainsKey(path)) continue;
                // A removed file is represented by its local entry. Without marking, only a look
                // into networkCfg tells it from a new one.
                changes[path] = file;
                if (isChengeState) file.fileType = EFileType.e03_delete;
            }
            return changes;
        }

        /// <summary>Removes what is not listed or has the wrong size, and folders left empty.</summary>
        public static void DeleteNoMatchingFile(string localDir, Dictionary<string, Md5File> netMd5Dic, string callLog)
        {
            var unseen = new HashSet<string>(netMd5Dic.Keys);
            foreach (string path in FilesBelow(localDir).ToArray())
            {
                string full = localDir + "/" + path;
                // The added slash limits the exemption to the top of the folder; a file of the
                // same name deeper down is treated like any other.
                if ("/" + path is cVersionName or cMd5ListName) continue;
                if (!netMd5Dic.TryGetValue(path, out Md5File expected))
                {
                    CFile.DeleteFile(full, callLog + "...删除.没有记录的黑户文件");
                    continue;
                }
                // Struck out before the size is checked, so a file deleted for its size is not
                // also reported as absent.
                unseen.Remove(path);
                long length = new FileInfo(full).Length;
                // Only the size is compared, so a file with other content but the same length
                // stays.
                if (length != expected.m_fileSizeBit)
                    CFile.DeleteFile(full, $"{callLog}..可能是上次下载失败或下载一半就退出了app..{length}/{expected.m_fileSizeBit}");
            }
            foreach (string path in unseen) CLog.E(tag, "本地不存在的文件,在md5列表里存在......可能是用户删除了文件.........." + path);
            foreach (string dir in Directory.Exists(localDir) ? Directory.GetDirectories(localDir, "*", SearchOption.AllDirectories) : [])
            {
                // The folder names were collected beforehand, so one may already have gone with
                // its parent. A folder holding nothing but empty folders counts as empty.
                if (!Directory.Exists(dir) || Directory.EnumerateFiles(dir, "*", SearchOption.AllDirectories).Any()) continue;
                CFile.DeleteDir(dir, callLog);
                CLog.E(tag, "删除空目录................................." + dir);
            }
        }

        public static void ShowLog(Dictionary<string, Md5File> md5Dic, string headLog)
        {
            if (!CParameter.isShowLog) return;
            int i = 0;
            // The number shown is the position in this loop, not the entry's own number.
            foreach (Md5File file in md5Dic.Values) CLog.E(tag, $"{headLog}__________{i++}__________{file}");
            CLog.E(tag, $"____________{headLog}={md5Dic.Count}");
        }
    }
}
