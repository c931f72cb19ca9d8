/*
 * Runs the file helpers against a real temporary folder: copying and moving, interrupted writes,
 * tree listings, relative paths, removal of empty folders and the confinement of paths to a root.
 * Each test gets its own TempFolder, which Dispose deletes with everything in it. Paths are built
 * by the folder's indexer, which only joins text, so a test can pass unusual spellings on
 * unchanged.
 */
using CSUtils;
using Xunit;

namespace Tests.Foundation;

public class FileTests : IDisposable
{
    readonly TempFolder folder = new();
    public void Dispose() => folder.Dispose();

    [Fact]
    public void CopyingOntoItselfLosesNothing()
    {
        CFile.WriteAllText(folder["a/b/x.txt"], "x");
        // The same file under another spelling, which a plain comparison of the two texts would
        // take for a different one.
        string other = folder["a/../a/b/x.txt"];
        CFile.CopyFile(folder["a/b/x.txt"], other);
        CFile.MoveFile(folder["a/b/x.txt"], other);
        CFile.CopyDir(folder["a"], folder["a/b/../"]);
        // Source a/b lies inside target a, so the call has to refuse before it touches anything;
        // the read below proves x.txt survived.
        Assert.Throws<IOException>(() => CFile.CopyDir(folder["a/b"], folder["a"]));
        Assert.Throws<IOException>(() => CFile.MoveDir(folder["a/b"], folder["a"]));
        Assert.Equal("x", CFile.ReadAllText(folder["a/b/x.txt"]));

        CFile.CopyDir(folder["a"], folder["c"]);
        Assert.Equal("x", CFile.ReadAllText(folder["c/b/x.txt"]));
    }

    [Fact]
    public void AWriteThatStopsHalfWayLeavesTheOldFile()
    {
        CFile.WriteAllText(folder["a.txt"], "old");
        // Three bytes are handed over before the exception, so the failure comes in the middle of
        // the write.
        IEnumerable<byte[]> Broken() { yield return [1, 2, 3]; throw new IOException("no space"); }
        Assert.Throws<IOException>(() => CFile.WriteAllBytes(folder["a.txt"], Broken()));
        Assert.Equal("old", CFile.ReadAllText(folder["a.txt"]));
        // One file left means that the broken write leaves no partial file beside the old one.
        Assert.Single(Directory.GetFiles(folder.Path));
    }

    [Fact]
    public void ListsFoldersAsATree()
    {
        // A folder line holds its depth, the block sign and its name; the files of that folder
        // follow. Backslashes are read as separators too.
        Assert.Equal("0█a\nx.txt\n1█b\ny.txt\n", CFile.FileListToDfStr(["a/x.txt", @"a\b\y.txt"]));
        Assert.Equal(["a/x.txt", "a/b/y.txt"], CFile.DfStrToFileList("0█a\nx.txt\n1█b\ny.txt\n"));
    }

    /// <summary>
    /// Whole segments are compared: /a/bc and /a/bd share the text /a/b, yet the result climbs to
    /// /a.
    /// </summary>
    [Theory]
    [InlineData("/a/b/c", "/a/d", "../../d")]
    [InlineData("/a/bc", "/a/bd", "../bd")]
    [InlineData("/a/b", "/a/b/c/d", "c/d")]
    [InlineData("/a/b", "/a/b", "")]
    public void FindsRelativePaths(string root, string target, string expected) =>
        Assert.Equal(expected, CFile.GetRelativePath(root, target));

    [Fact]
    public void EmptyFoldersGo()
    {
        Directory.CreateDirectory(folder["x/y/z"]);
        CFile.WriteAllText(folder["m/.DS_Store"], "");
        CFile.KillEmptyDirectory(folder.Path);
        // x/y held only z, and still this call leaves it, whereas DeleteNullDir below removes the
        // chain up to x.
        Assert.True(Directory.Exists(folder["x/y"]));
        CFile.DeleteNullDir(folder.Path);
        Assert.False(Directory.Exists(folder["x"]));
        Assert.True(Directory.Exists(folder["m"]));
        // Unlike DeleteNullDir, this one counts a folder holding just .DS_Store as empty.
        CFile.KillEmptyFolder(folder.Path);
        Assert.False(Directory.Exists(folder["m"]));
    }

    /// <summary>
    /// Dots are resolved before the decision: img/../../a.png climbs above the root and is refused.
    /// Question marks and colons become their full-width forms.
    /// </summary>
    [Theory]
    [InlineData("img/a.png", "/img/a.png")]
    [InlineData("/img//./a.png", "/img/a.png")]
    [InlineData("a.php?id=1:2", "/a.php？id=1：2")]
    [InlineData("img/../../a.png", null)]
    [InlineData(@"..\a.png", null)]
    public void PathsFromOutsideStayInTheirFolder(string relative, string expected)
    {
        bool isInside = SafePath.TryIn(folder.Path, relative, out SafePath path);
        Assert.Equal(expected != null, isInside);
        if (isInside) Assert.Equal(folder.Path + expected, path);
    }
}
