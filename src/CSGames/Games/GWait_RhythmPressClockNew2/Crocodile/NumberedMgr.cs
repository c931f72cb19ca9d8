namespace CSGames;

/// <summary>The pictures of a digit: as it waits, and after a wrong answer.</summary>
public sealed record NumberedMode(int number, Sprite normalSpr, Sprite errorSpr);

/// <summary>Hands out the pictures of the digits that its template brings, from 1 on.</summary>
public sealed class NumberedMgr : Component
{
    [TemplateField] Sprite[] normalSpr = [], errorSpr = [];

    static Dictionary<int, NumberedMode> numberedDict = [];

    /// <summary>The digit that was asked for last.</summary>
    public static NumberedMode curMode { get; private set; }

    static NumberedMgr() => FrameLoop.Beginning += () => (numberedDict, curMode) = ([], null);

    protected override void OnCreated() =>
        numberedDict = normalSpr.Select((normal, i) => new NumberedMode(i + 1, normal, errorSpr[i])).ToDictionary(mode => mode.number);

    public static Sprite GetSprite(int numbered, bool isNormal)
    {
        if (!numberedDict.TryGetValue(numbered, out NumberedMode mode))
        {
            CLog.E(nameof(NumberedMgr), "音符索引不存在" + numbered);
            return null;
        }
        curMode = mode;
        return isNormal ? mode.normalSpr : mode.errorSpr;
    }
}
