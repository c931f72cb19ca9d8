using StageEngine;
using StgComm;

namespace CSAppScripts.ScriptApi;

/// <summary>The pictures and sounds that were fetched for the question bank, by their addresses.</summary>
public static class QuestionFiles
{
    static string PathOf(string url) => QuestionBankUtils.URLtoQuestionPath(url, "", false);

    public static void play(string url)
    {
        if (File.Exists(PathOf(url))) AudioManager.Instance.PlayMp3(PathOf(url));
        else PanelManager.ShowToast(1, APIRequest.TryLater);
    }

    public static void stop() => AudioManager.Instance.StopMp3();

    public static void show(SceneObject node, string url)
    {
        Texture picture = File.Exists(PathOf(url)) ? CTexture2D.LoadTexture2DWWW(PathOf(url)) : null;
        node.Active = picture != null;
        if (picture != null) node.Get<Image>().Sprite = CTexture2D.Texture2DToSprite(picture);
    }
}
