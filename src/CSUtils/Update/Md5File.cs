namespace CSUtils;

public partial class AssetsUpdateTools
{
    public enum EFileType { e01_noChange = 1, e02_new = 2, e03_delete = 3 }

    /// <summary>One file as a list describes it. Two are equal when their content is.</summary>
    public sealed class Md5File(string path, string md5, long size, uint index) : IEquatable<Md5File>
    {
        string _dir, _name;

        /// <summary>Below the described folder, with forward slashes.</summary>
        public string m_path { get; } = path;
        public string m_md5 { get; } = md5;
        public long m_fileSizeBit { get; } = size;
        public uint index { get; } = index;
        public bool isDownloadComplete = true;
        public EFileType fileType = EFileType.e01_noChange;

        public string dir { get { Split(); return _dir; } }
        public string name { get { Split(); return _name; } }

        void Split()
        {
            if (_name != null) return;
            int slash = m_path.LastIndexOf('/');
            (_dir, _name) = slash > 0 ? (m_path[..slash], m_path[(slash + 1)..]) : ("", m_path);
        }

        public bool Equals(Md5File other) => other is not null && m_md5 == other.m_md5 && m_fileSizeBit == other.m_fileSizeBit;
        public override bool Equals(object obj) => Equals(obj as Md5File);
        public override int GetHashCode() => System.Runtime.CompilerServices.RuntimeHelpers.GetHashCode(this);
        public static bool operator ==(Md5File a, Md5File b) => a is null ? b is null : a.Equals(b);
        public static bool operator !=(Md5File a, Md5File b) => !(a == b);
        public override string ToString() => $"(({index}▅{m_md5}▅{m_fileSizeBit}▅{m_path}))";
    }
}
