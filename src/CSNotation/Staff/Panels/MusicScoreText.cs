using CSAppScripts;
using StageEngine;

/// <summary>Shows the font of music symbols: once as a text, and once symbol by symbol on the object "Line".</summary>
public sealed class MusicScoreText : Component
{
    static readonly string[] Symbols = ["\uE001", "\uE002", "\uE003", "\uE021", "\uE022", "\uE023", "\uE031", "\uE041", "\uE042"];
    const int Tilted = 6;

    public Text testText;

    protected override void OnFirstFrame()
    {
        testText.Value = string.Join(' ', Symbols);
        SceneObject line = SceneObject.Find("Line");
        float x = 0;
        for (int i = 0; i < 8; i++)
        {
            SceneObject symbol = MusicScoreTextFactory.Instance.getTextObj(Symbols[i], 80);
            line.addChild(symbol);
            if (i >= Tilted) x -= 2;
            if (i == Tilted) symbol.setRotation(-15);
            symbol.setPositionX(x);
            x += symbol.getContentSize().x;
        }
    }
}
