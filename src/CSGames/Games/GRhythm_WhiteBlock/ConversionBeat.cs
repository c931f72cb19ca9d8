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

    /// <summary>Rests take no room, except the very first. A tied note lengthens the tile that it is held with.</summary>
    public static ConversionBeat[] ConversionData(in TrackRender track)
    {
        BeatRender[] beats = track.beatRenderArr;
        var rows = new ConversionBeat[beats.Length];
        float start = 0;
        for (int i = 0; i < beats.Length; i++)
        {
            int last = Stroke.LastBeatOf(track, i);
            ConversionNote[] tiles = Stroke.IsTied(track, i) ? [] : TilesOf(beats[i], last > i || beats[i].duration < Quarter);
            float height = i > 0 && tiles.Length == 0 ? 0 : beats[i..(last + 1)].Sum(HeightOf);
            rows[i] = new(start, height, tiles);
            start += height;
        }
        return rows;
    }

    static float HeightOf(BeatRender beat) => RowHeight * Quarter / Math.Clamp(beat.duration, 1, Quarter);

    /// <summary>Short chords have a tile for each hand.</summary>
    static ConversionNote[] TilesOf(BeatRender beat, bool isLong)
    {
        if (beat.isEmpty == 1 || beat.length == 0) return [];
        if (isLong) return [new(RandomSource.Range(1, 5), Hold)];
        return beat.length == 1 ? [new(RandomSource.Range(1, 5), 0)] : [new(RandomSource.Range(1, 3), 0), new(RandomSource.Range(3, 5), 0)];
    }

    public bool IsHold => noteaArr is [{ sliderIndex: Hold }];
}
