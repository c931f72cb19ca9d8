using System.IO.Compression;

namespace CSUtils;

// A developer's trial of compression, on two fixed files of the working folder.
public static partial class CFile
{
    public static void ZipFile(string filePath)
    {
        string text = File.ReadAllText(filePath);
        using var packed = new StreamWriter(new GZipStream(File.Create("mmm.rar"), CompressionMode.Compress));
        packed.Write(text);
    }

    /// <summary>Writes the text of "myCompression.rar" to the console.</summary>
    public static void UnZipFile()
    {
        using var packed = new StreamReader(new GZipStream(File.OpenRead("myCompression.rar"), CompressionMode.Decompress));
        Console.WriteLine(packed.ReadToEnd());
    }
}
