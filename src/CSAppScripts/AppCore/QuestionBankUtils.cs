using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Where the pictures and sounds of questions are kept: by the first letters of their names, for all questions together.</summary>
public static class QuestionBankUtils
{
    const int FolderLetters = 3;

    public static string GetRootPath() =>
        Directory.CreateDirectory(Platform.DataFolder + "/questionBank").FullName.Replace('\\', '/') + "/";

    public static string getLastPath(string url) => WebStore.FileNameOf(url);

    public static string URLtoQuestionPath(string url, string questionId, bool isMp4)
    {
        string name = SafePath.Name(getLastPath(url));
        string folder = SafePath.In(GetRootPath(), SafePath.Name(name[..Math.Min(FolderLetters, name.Length)]));
        Directory.CreateDirectory(folder);
        return WebStore.PlaceOf(url ?? "", SafePath.In(folder, isMp4 ? name + ".mp4" : name));
    }
}
