using com.quorble.BGT.structs;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>The chords that are to be played in the chord game: filled by whoever opens it.</summary>
public sealed class ChordGameData : Singleton<ChordGameData>
{
    /// <summary>0 guitar, 1 ukulele.</summary>
    public int instrument_type;
    public int[] tuneArr = [];
    public int capo, key;
    public ChordInfor[] chordInforArr = [];

    static ChordGameData() => FrameLoop.Beginning += () => Instance._Release();
}
