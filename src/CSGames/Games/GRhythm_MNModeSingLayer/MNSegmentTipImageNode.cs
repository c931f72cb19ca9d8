namespace CSGames;

/// <summary>Draws the bars that mark the segments on a sung score; the first nine are numbered.</summary>
public sealed class MNSegmentTipImageNode(SceneObject pattern) : CCNode
{
    const string Numerals = "一二三四五六七八九";

    /// <param name="number">From 1.</param>
    public SceneObject createSegmentTipImage(SceneObject parent, int number, float x, float width)
    {
        gameObject = EngineObject.Copy(pattern, parent.Transform);
        gameObject.Name = "SegmentTip" + number;
        gameObject.setPositionX(x);
        gameObject.setContentSizeX(width);
        gameObject.GetInChildren<Text>(true).Value = number <= Numerals.Length ? $"第{Numerals[number - 1]}段" : "";
        return gameObject;
    }
}
