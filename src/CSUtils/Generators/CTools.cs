namespace CSUtils.Generators;

public static class CTools
{
    /// <summary>Makes the folder that the file is to lie in.</summary>
    public static void S_FixDir(string filePath) => CFile.MakeParent(filePath);
}
