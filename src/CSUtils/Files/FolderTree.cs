using System.Globalization;
using System.Text;

namespace CSUtils;

// A list of paths as an indented folder tree: "0█a" opens folder a at layer 0, a bare name is a file in the folder above it.
public static partial class CFile
{
    public class DirFile(DirFile parentDir, string dirName)
    {
        public DirFile parentDir = parentDir;
        public string dirName = dirName;
        public OrderedDictionary<string, DirFile> dirFileDic;

        public DirFile AddSub(string name)
        {
            dirFileDic ??= [];
            if (!dirFileDic.TryGetValue(name, out DirFile sub)) dirFileDic[name] = sub = new DirFile(this, name);
            return sub;
        }

        public void Writestring(StringBuilder text, int layer)
        {
            if (dirFileDic == null) text.Append(dirName).Append('\n');
            else if (layer >= 0) text.Append(layer).Append(CString.cSplit07).Append(dirName).Append('\n');
            foreach (DirFile sub in dirFileDic?.Values ?? Enumerable.Empty<DirFile>()) sub.Writestring(text, layer + 1);
        }
    }

    public static string FileListToDfStr(IEnumerable<string> fileList)
    {
        var root = new DirFile(null, "");
        foreach (string file in fileList) file.Replace('\\', '/').Split('/').Aggregate(root, (dir, name) => dir.AddSub(name));
        var text = new StringBuilder();
        root.Writestring(text, -1);
        return text.ToString();
    }

    /// <summary>
    /// A file belongs to the folder line above it, so one written after a
    /// sub-folder of its own folder reads back inside that.
    /// </summary>
    public static List<string> DfStrToFileList(string dfStr)
    {
        List<string> files = [], folders = [];
        foreach (string line in dfStr.Split('\n'))
        {
            int cut = line.IndexOf(CString.cSplit07);
            if (cut >= 0)
            {
                int layer = Math.Clamp(int.Parse(line[..cut], CultureInfo.InvariantCulture), 0, folders.Count);
                folders.RemoveRange(layer, folders.Count - layer);
                folders.Add(line[(cut + 1)..]);
            }
            else if (line.Length > 0) files.Add(string.Join('/', folders.Append(line)));
        }
        return files;
    }

    /// <summary>Makes the paths relative to the folder, in place.</summary>
    public static void RemoveFileListHead(string dir, List<string> fileList)
    {
        int head = dir.Length + (dir.EndsWith('/') || dir.EndsWith('\\') ? 0 : 1);
        for (int i = 0; i < fileList.Count; i++) fileList[i] = fileList[i][head..].Replace('\\', '/');
    }
}
