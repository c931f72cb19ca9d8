namespace CSUtils;

public partial class AssetsUpdateTools
{
    public enum EFileType { e01_noChange = 1, e02_new = 2, e03_delete = 3 }

    /// <summary>One file as a list describes it. Two are equal when their content is.</summary>
    public sealed class Md5File(string path, string md5, long size, uint index) : IEquatable<Md5File>
    {
        /// <summary>A record: path, md5, size, and one byte that says the file is complete.</summary>
        public const int cLength = 301, cProgressPos = 300;
        const ushort PathField = 258, Md5Field = 34;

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

        public void Write(byte[] buffer)
        {
            isDownloadComplete = fileType == EFileType.e01_noChange;
            uint at = index * cLength;
            BytesUtils.Write(buffer, ref at, PathField, m_path);
            BytesUtils.Write(buffer, ref at, Md5Field, m_md5);
            BytesUtils.Write(buffer, ref at, m_fileSizeBit);
            BytesUtils.Write(buffer, ref at, isDownloadComplete);
        }

        public static Md5File Read(byte[] buffer, uint readPos, uint index)
        {
            string path = BytesUtils.ReadString(buffer, ref readPos, PathField);
            string md5 = BytesUtils.ReadString(buffer, ref readPos, Md5Field);
            long size = BytesUtils.ReadInt64(buffer, ref readPos);
            return new(path, md5, size, index) { isDownloadComplete = BytesUtils.ReadBoolean(buffer, ref readPos) };
        }

        /// <summary>Marks the file as complete in the open file of records.</summary>
        public void RefreshProgress(Stream records)
        {
            isDownloadComplete = true;
            records.Position = index * cLength + cProgressPos;
            CLog.i("UpdatePart.Md5File", $"下载完成.进度写入bytes.......{this}.......{records.Position}/{records.Length}");
            records.WriteByte(1);
        }

        public bool Equals(Md5File other) => other is not null && m_md5 == other.m_md5 && m_fileSizeBit == other.m_fileSizeBit;
        public override bool Equals(object obj) => Equals(obj as Md5File);
        public override int GetHashCode() => System.Runtime.CompilerServices.RuntimeHelpers.GetHashCode(this);
        public static bool operator ==(Md5File a, Md5File b) => a is null ? b is null : a.Equals(b);
        public static bool operator !=(Md5File a, Md5File b) => !(a == b);
        public override string ToString() => $"(({index}▅{m_md5}▅{m_fileSizeBit}▅{m_path}))";
    }
}
