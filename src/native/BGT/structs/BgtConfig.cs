namespace com.quorble.BGT.structs;

/// <summary>How a score is read. headNum is the number of count-in measures.</summary>
public struct BgtConfig(int headNum)
{
    public int headNum = headNum, isNolinear, isGame, gameIndex, isTieLyrics;

    public override readonly string ToString() => $"headNum={headNum},isNolinear={isNolinear},isGame={isGame},isTieLyrics={isTieLyrics}";
}
