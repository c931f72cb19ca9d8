using StageEngine;
using StgComm;

namespace CSAppScripts.ScriptApi;

/// <summary>
/// The pictures and sounds that were fetched for the question bank, by their addresses. What the line has kept back is asked for again
/// when its question needs it.
/// </summary>
public static class QuestionFiles
{
    /// <summary>What the question on show waits for, and the picture's place; a sound has none.</summary>
    static HashSet<(string Url, SceneObject Place)> awaited = [];

    static QuestionFiles() => FrameLoop.Beginning += () => awaited = [];

    public static void play(string url) => Find(url, null, path =>
    {
        if (path != null) AudioManager.Instance.PlayMp3(path);
        else PanelManager.ShowToast(1, APIRequest.TryLater);
    });

    /// <summary>Before the next question, and when the child leaves.</summary>
    public static void stop()
    {
        awaited = [];
        AudioManager.Instance.StopMp3();
    }

    /// <summary>Of a picture that does not come the child was told when the quiz opened.</summary>
    public static void show(SceneObject node, string url)
    {
        node.Active = false;
        Find(url, node, path =>
        {
            Texture picture = node == null || path == null ? null : CTexture2D.LoadTexture2DWWW(path);
            if (picture == null) return;
            node.Active = true;
            node.Get<Image>().Sprite = CTexture2D.Texture2DToSprite(picture);
        });
    }

    /// <param name="found">Gets its path, or null when the line does not bring it. Not called once the question has gone.</param>
    static void Find(string url, SceneObject place, Action<string> found)
    {
        string path = QuestionBankUtils.URLtoQuestionPath(url, "", false);
        if (File.Exists(path))
        {
            found(path);
            return;
        }
        HashSet<(string, SceneObject)> mine = awaited;
        if (!mine.Add((url, place))) return;
        APIRequest.Create().DownloadFile(url, path, null, (_, isHere, _, _) =>
        {
            mine.Remove((url, place));
            if (mine == awaited) found(isHere ? path : null);
        });
    }
}
