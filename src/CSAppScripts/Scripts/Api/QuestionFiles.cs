using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts.ScriptApi;

/// <summary>
/// The pictures and sounds that were fetched for the question bank, by their addresses. What the line has kept back is asked for again
/// when its question needs it.
/// </summary>
public static class QuestionFiles
{
    public const string NoSound = "没有找到声音，直接选答案吧";

    /// <summary>What the question on show waits for, and the picture's place; a sound has none.</summary>
    static HashSet<(string Url, SceneObject Place)> awaited = [];

    static QuestionFiles() => FrameLoop.Beginning += () => awaited = [];

    public static void play(string url) => Find(
        url,
        null,
        path => AudioManager.Instance.PlayMp3(path),
        failed => PanelManager.ShowToast(1, failed.IsMissing ? NoSound : APIRequest.TryLater));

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
            Texture picture = node == null ? null : CTexture2D.LoadTexture2DWWW(path);
            if (picture == null) return;
            node.Active = true;
            node.Get<Image>().Sprite = CTexture2D.Texture2DToSprite(picture);
        });
    }

    /// <summary>Is the chosen option, words or the address of a picture, the answer, or can't it be told from it?</summary>
    public static bool isRight(int chosen, int answer, string[] options) =>
        LookAlikes.IsRight(
            chosen - 1,
            answer - 1,
            [.. options.Select(option => WebCall.IsWebAddress(option) ? QuestionBankUtils.URLtoQuestionPath(option, "", false) : option)]);

    /// <summary>Tells nobody once the question has gone.</summary>
    /// <param name="found">Gets the path.</param>
    static void Find(string url, SceneObject place, Action<string> found, Action<APIRequest> lost = null)
    {
        string path = QuestionBankUtils.URLtoQuestionPath(url, "", false);
        if (File.Exists(path))
        {
            found(path);
            return;
        }
        HashSet<(string, SceneObject)> mine = awaited;
        if (!mine.Add((url, place))) return;
        APIRequest.Create().DownloadFile(url, path, null, (request, isHere, _, _) =>
        {
            mine.Remove((url, place));
            if (mine != awaited) return;
            if (isHere) found(path);
            else lost?.Invoke(request);
        });
    }
}
