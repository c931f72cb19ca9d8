namespace CSGames;

/// <summary>The pictures of the digits 1 to 7: as they wait, and after a wrong answer.</summary>
public sealed class NumberedMgr : Component
{
    [TemplateField] Sprite[] normalSpr = [], errorSpr = [];

    public Sprite GetSprite(int numbered, bool isNormal)
    {
        Sprite sprite = (isNormal ? normalSpr : errorSpr).ElementAtOrDefault(numbered - 1);
        if (sprite == null) CLog.E(nameof(NumberedMgr), "音符索引不存在" + numbered);
        return sprite;
    }
}
