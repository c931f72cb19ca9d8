/*
 * Supplies the tree's nodes, from memory or from the disk. GetSubArr wraps each kind's _GetSubArr
 * and hands parent and depth to the children, so a tree has to be walked from the root down before
 * these values are right.
 */
using CSUtils;
using StageEngine;

namespace UI00;

public partial class UICompDirTree
{
    public abstract class UFileData
    {
        public abstract string name { get; set; }
        public abstract bool isDir { get; set; }
        public virtual Sprite icon => null;
        public virtual string showPathName { get; set; }
        public virtual bool dirIsOpen { get; set; }
        public int dirDepth { get; private set; }
        public UFileData parentFD { get; private set; }

        protected abstract UFileData[] _GetSubArr();

        /// <summary>The children, who learn their parent and depth by it; null for what can have none.</summary>
        public UFileData[] GetSubArr()
        {
            UFileData[] children = _GetSubArr();
            foreach (UFileData child in children ?? []) (child.parentFD, child.dirDepth) = (this, dirDepth + 1);
            // A node with children becomes a folder; an empty result leaves isDir as it was.
            // DirData ignores the assignment, since its entry decides.
            if (children is { Length: > 0 }) isDir = true;
            return children;
        }
    }

    /// <summary>A node that exists in memory only.</summary>
    public sealed class UTestData : UFileData
    {
        public readonly List<UFileData> subList = [];

        public override string name { get; set; }
        public override bool isDir { get; set; }
        /// <summary>
        /// The path is built at the first read and kept, so the parent's GetSubArr must have run
        /// before. Under "/a", a node "b" gives "/a/b"; without a parent it gives "/b".
        /// </summary>
        public override string showPathName { get => field ??= $"{parentFD?.showPathName}/{name}"; set; }

        /// <summary>
        /// Each call copies the list, so nodes added later appear at the next call.
        /// </summary>
        protected override UFileData[] _GetSubArr() => [.. subList];
    }

    /// <summary>A folder or file of the device. A folder is read once.</summary>
    public sealed class DirData(FileSystemInfo entry) : UFileData
    {
        UFileData[] subArray;

        public DirectoryInfo directoryInfo => entry as DirectoryInfo;
        public FileInfo fileInfo => entry as FileInfo;
        public override string name { get => entry.Name; set { } }
        public override bool isDir { get => directoryInfo != null; set { } }
        public override string showPathName { get => entry.FullName; set { } }

        protected override UFileData[] _GetSubArr() => isDir ? subArray ??= Read() : null;

        UFileData[] Read()
        {
            try
            {
                // Folders come before files, and the lines keep this order.
                FileSystemInfo[] entries = [.. directoryInfo.GetDirectories(), .. directoryInfo.GetFiles()];
                return [.. entries.Select(child => new DirData(child))];
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                CLog.E(nameof(UICompDirTree), $"The folder {entry.FullName} can't be read: {e.Message}");
                // An unreadable folder counts as empty, and subArray keeps that result, so it
                // isn't tried again by this node.
                return [];
            }
        }
    }
}
