using StageEngine;
using StgComm;

namespace CSAppScripts.ScriptApi;

/// <summary>The pictures and sounds that were fetched for the question bank, by their addresses.</summary>
public static class QuestionFiles
{
    /// <summary>A sound that the line has kept back, and that is asked for again.</summary>
    static string awaited;

    static QuestionFiles() => FrameLoop.Beginning += () => awaited = null;

    static string PathOf(string url) => QuestionBankUtils.URLtoQuestionPath(url, "", false);

    public static void play(string url)
    {
        string path = PathOf(url);
        if (File.Exists(path))
        {
            AudioManager.Instance.PlayMp3(path);
            return;
        }
        if (awaited == url) return;
        awaited = url;
        APIRequest.Create().DownloadFile(url, path, null, (_, isHere, _, _) =>
        {
            // The child may be at another question by now.
            if (awaited != url) return;
            awaited = null;
            if (isHere) AudioManager.Instance.PlayMp3(path);
            else PanelManager.ShowToast(1, APIRequest.TryLater);
        });
    }

    public static void stop()
    {
        awaited = null;
        AudioManager.Instance.StopMp3();
    }

    public static void show(SceneObject node, string url)
    {
        Texture picture = File.Exists(PathOf(url)) ? CTexture2D.LoadTexture2DWWW(PathOf(url)) : null;
        node.Active = picture != null;
        if (picture != null) node.Get<Image>().Sprite = CTexture2D.Texture2DToSprite(picture);
    }
}
