using CSAppScripts;
using CSUtils;
using StageEngine;

/// <summary>Makes texts in the font of music symbols, each as large as what it shows.</summary>
public sealed class MusicScoreTextFactory : Singleton<MusicScoreTextFactory>
{
    /// <summary>The pattern goes with its scene and is made again in the next.</summary>
    Text text;

    public SceneObject getTextObj(string unicode, int fSize)
    {
        if (text == null) text = NewPattern();
        (text.Value, text.Size) = (unicode, fSize);
        SceneObject copy = text.Object.clone<SceneObject>();
        copy.setContentSize(text.PreferredWidth, text.PreferredHeight);
        copy.Active = true;
        return copy;
    }

    static Text NewPattern()
    {
        var textObj = new SceneObject("musicScoreText", typeof(UiRect)) { Active = false };
        textObj.setAnchorsPoint(new Vector2(0, 1));
        textObj.setAnchorPoint(new Vector2(0, 0.26f));
        Text pattern = textObj.Add<Text>();
        (pattern.Font, pattern.Size, pattern.Color) = (Font.Get("VandrelFont"), 80, Color.black);
        (pattern.Wrap, pattern.Truncate) = (false, false);
        return pattern;
    }
}
