using System.Xml.Linq;
using CSUtils;

namespace CServer;

public static partial class CToot
{
    /// <summary>"配置文件.txt" in the current folder: XML with groups of entries, each three attributes and a text.</summary>
    public sealed class Cxml
    {
        const int NewEntries = 5;

        public sealed class C节点(XElement element)
        {
            public readonly string m名字 = element.Name.LocalName, m值 = element.Value;
            public readonly string m01 = Needed(element, "m1"), m02 = Needed(element, "m2"), m03 = Needed(element, "m3");

            static string Needed(XElement element, string name) =>
                element.Attribute(name)?.Value ?? throw new InvalidDataException($"The entry '{element.Name}' has no attribute '{name}'");
        }

        public static Cxml ccc;

        public readonly Dictionary<string, List<C节点>> o_数据列表 = [];

        /// <summary>Null when the file is missing; one with these groups is written then, to be filled in.</summary>
        public static Dictionary<string, List<C节点>> S_获取配置信息(params string[] sss)
        {
            ccc ??= new Cxml();
            string path = Path.Combine(Environment.CurrentDirectory, "配置文件.txt");
            if (!File.Exists(path))
            {
                CLog.i(tag, "配置文件.txt 信息错误,请尽快进行配置 \n" + path);
                ccc.S_创建xml文件(path, sss);
                return null;
            }
            ccc.S_读取xml(path);
            CLog.i(tag, "配置文件-------------------");
            foreach ((string group, List<C节点> entries) in ccc.o_数据列表)
            {
                CLog.i(tag, group);
                foreach (C节点 entry in entries)
                    CLog.i(tag, Secrets.Shown(group, $"      {entry.m01}    {entry.m02}   {entry.m03}   {entry.m值}"));
            }
            return ccc.o_数据列表;
        }

        public void S_创建xml文件(string path, string[] sss)
        {
            var document = new XDocument(new XDeclaration("1.0", "utf-8", null), new XElement("root"));
            foreach (string group in sss) S_创建节点组(document.Root, group);
            try { document.Save(path); }
            catch (Exception e) { CLog.i(tag, "出错___" + e.Message + "___" + e.StackTrace); }
        }

        public void S_创建节点组(XElement root, string z名字)
        {
            static XElement Entry(int i) => new("mm", new XAttribute("m1", 0), new XAttribute("m2", 0), new XAttribute("m3", 0), i + "m");
            root.Add(new XElement(z名字, Enumerable.Range(0, NewEntries).Select(Entry)));
        }

        /// <summary>Groups that were read earlier and are missing now stay.</summary>
        public void S_读取xml(string path)
        {
            using FileStream file = File.OpenRead(path);
            foreach (XElement group in XDocument.Load(file).Elements("root").Elements())
                o_数据列表[group.Name.LocalName] = [.. group.Elements().Select(entry => new C节点(entry))];
        }
    }
}
