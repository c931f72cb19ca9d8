namespace CSGames;

/// <summary>What the train game and its pieces share.</summary>
public sealed class ClassifyGameManager : CSUtils.Singleton<ClassifyGameManager>
{
    static ClassifyGameManager() => FrameLoop.Beginning += () => Instance._Release();

    public int version, clickNum, dragNum, wrongNum;
    /// <summary>The material brings its own background and prompts.</summary>
    public bool isChangeGameMode;
    public bool isGaming;
    /// <summary>One more than the wrong drops of this group.</summary>
    public int choiceQusetionCount = 1;
}
