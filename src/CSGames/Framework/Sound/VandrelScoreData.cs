/*
 * Turns the beats of a laid-out score into plain objects for games. VandrelScoreData copies the
 * head of a MusicScoreRender and keeps its tracks; a caller takes a track's beats from
 * trackBeatDic and passes them to GetNoteDataList for one entry a note, or to
 * GetNotEmptyBeatRenderArr for one entry a beat. A result is good only until the next call of the
 * same method, so copy it to keep it longer.
 */
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>A note as games use it: when it sounds, how wide it lies on the strip, and what to press.</summary>
public sealed class VandrelNoteData
{
    /// <summary>
    /// 1 marks a rest. It comes from the beat, so the notes of one beat agree on it.
    /// </summary>
    public byte isEmpty;
    public int duration;
    public byte isDotted, isGhost;
    /// <summary>Length and start in seconds, then the same in layout units.</summary>
    public float beatTime, offsetTime, beatWidth, beatOffsetWidth;
    /// <summary>
    /// The pitch comes from the beat's pitchArr, the other three from the NoteRender at the same
    /// index.
    /// </summary>
    public int pitch, wireIndex, fretIndex, dynamic;
    public bool isTied;
    public int numbered, measureIndex, positionIndex;
}

/// <summary>Notes that sound together.</summary>
public sealed class VandrelBeatData
{
    public float beatTime { get; set; }
    /// <summary>
    /// Copied from the beat, not counted in the list: once rests are left out, an entry's place in
    /// beatDataList no longer tells which beat it is.
    /// </summary>
    public int beatRenderIndex { get; set; }
    public float beatOffsetTime { get; set; }
    public float beatWidth { get; set; }
    public float beatOffsetWidth { get; set; }
    /// <summary>String and fret, in turn.</summary>
    public int[] soundArr { get; set; }
    /// <summary>
    /// Runs parallel to noteRenderArr: the same index is the same note.
    /// </summary>
    public int[] pitchArr { get; set; }
    public int length { get; set; }
    public NoteRender[] noteRenderArr;
    public byte upArpeggio { get; set; }
    public byte downArpeggios { get; set; }
    public byte upStroke { get; set; }
    public byte downStroke { get; set; }
}

/// <summary>A laid-out score as flat lists. Each list is one object that every call fills anew.</summary>
public sealed class VandrelScoreData
{
    public string title;
    /// <summary>In seconds.</summary>
    public float totalTime;
    public int tempo, trackNum;
    public string lyrics;
    public TrackRender[] trackRenderArr = [];
    readonly Dictionary<int, BeatRender[]> _trackBeatDic = [];
    public readonly List<VandrelNoteData> noteDataList = [];
    public readonly List<VandrelBeatData> beatDataList = [];

    /// <summary>
    /// Leaves the score without tracks: the dictionary is then empty and a track's width 0.
    /// </summary>
    public VandrelScoreData() { }

    public VandrelScoreData(MusicScoreRender score, bool withLyrics)
    {
        (title, totalTime, tempo, trackNum, trackRenderArr) =
            (score.title, score.totalTime, score.tempo, score.trackNum, score.trackRenderArr);
        // Otherwise lyrics stays null.
        if (withLyrics) lyrics = score.lyrics;
    }

    /// <summary>
    /// Each read fills the dictionary again, so hold it in a local variable; reading the property
    /// inside a loop over it changes what is being walked.
    /// </summary>
    public Dictionary<int, BeatRender[]> trackBeatDic => GetBeatRendersArr();

    public Dictionary<int, BeatRender[]> GetBeatRendersArr()
    {
        _trackBeatDic.Clear();
        // The key is the track's index, counted from 0.
        for (int track = 0; track < trackRenderArr.Length; track++) _trackBeatDic[track] = trackRenderArr[track].beatRenderArr;
        return _trackBeatDic;
    }

    /// <summary>
    /// A beat of three notes gives three entries with the same times and widths. With withoutEmpty
    /// false, rests go through too, but a beat whose length is 0 still adds nothing.
    /// </summary>
    public List<VandrelNoteData> GetNoteDataList(BeatRender[] beats, bool withoutEmpty)
    {
        noteDataList.Clear();
        foreach (BeatRender beat in beats)
            if (!withoutEmpty || beat.isEmpty != 1) SetVandrelNoteDataList(beat);
        return noteDataList;
    }

    /// <summary>
    /// Adds to noteDataList without clearing it; GetNoteDataList clears it first. Called alone, it
    /// appends to what the last call left.
    /// </summary>
    public void SetVandrelNoteDataList(BeatRender beat)
    {
        // Relies on pitchArr and noteRenderArr holding at least length entries.
        for (int i = 0; i < beat.length; i++)
        {
            NoteRender note = beat.noteRenderArr[i];
            noteDataList.Add(new()
            {
                isEmpty = beat.isEmpty,
                duration = beat.duration,
                isDotted = beat.isDotted,
                isGhost = note.isGhost,
                beatTime = beat.beatTime,
                offsetTime = beat.beatOffsetTime,
                beatWidth = beat.beatWidth,
                beatOffsetWidth = beat.beatOffsetWidth,
                pitch = beat.pitchArr[i],
                wireIndex = note.index,
                fretIndex = note.fret,
                dynamic = note.dynamic,
                isTied = note.isTied == 1,
                numbered = note.numbered,
                measureIndex = beat.measureRenderIndex,
                positionIndex = note.positionIndex,
            });
        }
    }

    /// <summary>
    /// Rests are skipped, and the arrays are handed on without copying, so treat them as read-only.
    /// </summary>
    public List<VandrelBeatData> GetNotEmptyBeatRenderArr(BeatRender[] beats)
    {
        beatDataList.Clear();
        foreach (BeatRender beat in beats)
            if (beat.isEmpty != 1)
                beatDataList.Add(new()
                {
                    beatTime = beat.beatTime,
                    beatRenderIndex = beat.beatRenderIndex,
                    beatOffsetTime = beat.beatOffsetTime,
                    beatWidth = beat.beatWidth,
                    beatOffsetWidth = beat.beatOffsetWidth,
                    soundArr = beat.soundArr,
                    pitchArr = beat.pitchArr,
                    length = beat.length,
                    noteRenderArr = beat.noteRenderArr,
                    upArpeggio = beat.upArpeggio,
                    downArpeggios = beat.downArpeggio,
                    upStroke = beat.upStroke,
                    downStroke = beat.downStroke,
                });
        return beatDataList;
    }

    /// <summary>
    /// A track past the last one has width 0; the index must not be negative.
    /// </summary>
    public float GetTrackRenderWidth(int track) => track < trackRenderArr.Length ? trackRenderArr[track].totalWidth : 0;
}
