using com.quorble.BGT.structs;

namespace CSGames;

/// <param name="index">The lane, 1 to 4 from the left.</param>
/// <param name="sliderIndex">2 for a tile that is held.</param>
public readonly record struct ConversionNote(int index, int sliderIndex);

/// <summary>A row of the board: where it starts, how high it is, and its tiles.</summary>
public readonly record struct ConversionBeat(float beatOffsetWidth, float beatWidth, ConversionNote[] noteaArr)
{
    const int Quarter = 4, Hold = 2;
    const float RowHeight = 120;

    /// <summary>Rests take no room, except the very first.</summary>
    public static ConversionBeat[] ConversionData(BeatRender[] beats)
    {
        var rows = new ConversionBeat[beats.Length];
        float start = 0;
        for (int i = 0; i < beats.Length; i++)
        {
            ConversionNote[] tiles = TilesOf(beats[i]);
            float height = i > 0 && tiles.Length == 0 ? 0 : RowHeight * Quarter / Math.Clamp(beats[i].duration, 1, Quarter);
            rows[i] = new(start, height, tiles);
            start += height;
        }
        return rows;
    }

    /// <summary>Short chords have a tile for each hand.</summary>
    static ConversionNote[] TilesOf(BeatRender beat)
    {
        if (beat.isEmpty == 1 || beat.length == 0) return [];
        if (beat.duration < Quarter) return [new(RandomSource.Range(1, 5), Hold)];
        return beat.length == 1 ? [new(RandomSource.Range(1, 5), 0)] : [new(RandomSource.Range(1, 3), 0), new(RandomSource.Range(3, 5), 0)];
    }

    public bool IsHold => noteaArr is [{ sliderIndex: Hold }];
}
