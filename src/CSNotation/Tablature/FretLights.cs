using com.quorble.BGT.structs;
using CSAppScripts;

namespace CSNotation;

/// <summary>Shows a tablature on the frets of a connected ukulele: the present beat steadily, the next one flashing.</summary>
public sealed class FretLights
{
    /// <summary>The chord met last, with its beat and measure.</summary>
    sbyte[] _nextChordData;
    int _nextChordIndex, _nextChordMeasureIndex;
    /// <summary>Pairs of string and fret of the next beat that lie outside that chord, or null.</summary>
    int[] _nextSoundArr;

    public static bool CanShow(in TrackRender track) => track.stringNum == 4 && BLEHelper.instance.isConnected;

    public void _findAndTurnOnNextBeatToFlash(in TrackRender track, int index)
    {
        while (index < track.beatRenderLength && track.beatRenderArr[index].isEmpty == 1) index++;
        if (index >= track.beatRenderLength) return;

        ref BeatRender beat = ref track.beatRenderArr[index];
        if (beat.fretArr != null || beat.measureRenderIndex != _nextChordMeasureIndex)
        {
            (_nextChordData, _nextChordIndex, _nextChordMeasureIndex) = (beat.fretArr, index, beat.measureRenderIndex);
            _nextSoundArr = null;
        }
        else if (_nextChordData != null) _nextSoundArr = _checkNoteInChord(beat.noteRenderArr, _nextChordData);
        _turnOnBeatRenderLight(track, index, true);
    }

    static int[] _checkNoteInChord(NoteRender[] notes, sbyte[] chord)
    {
        int[] outside = [.. notes.Where(note => chord[note.index] != note.fret)
            .SelectMany(note => new[] { note.index + 1, (int)note.fret })];
        return outside.Length == 0 ? null : outside;
    }

    public void _turnOnBeatRenderLight(in TrackRender track, int index, bool isFlash)
    {
        BLEHelper lights = BLEHelper.instance;
        ref BeatRender beat = ref track.beatRenderArr[index];
        if (_nextChordData != null && _nextSoundArr != null)
        {
            if (isFlash) lights.TurnOnLight(track.stringNum, _nextSoundArr, true, false);
            else lights.TurnOnLight(track.stringNum, _nextChordData, _nextSoundArr, false, track.capo);
        }
        else if (_nextChordData != null && beat.measureRenderIndex == _nextChordMeasureIndex && index != _nextChordIndex)
        {
            if (!isFlash) lights.TurnOnLight(track.stringNum, _nextChordData, false, track.capo);
        }
        else Light(track, beat.fretArr, beat.soundArr, isFlash);
    }

    /// <summary>A beat that was tapped: the chord in force, or else its own notes.</summary>
    public static void turnLightBeatIndex(in TrackRender track, int index)
    {
        if (!BLEHelper.instance.isConnected) return;
        ref BeatRender beat = ref track.beatRenderArr[index];
        if (beat.isEmpty == 1) BLEHelper.instance.TurnOffAllLight();
        else Light(track, CCBeatNode.ChordInForce(track.beatRenderArr, beat), beat.soundArr, false);
    }

    static void Light(in TrackRender track, sbyte[] chord, int[] sounds, bool isFlash)
    {
        if (chord != null) BLEHelper.instance.TurnOnLight(track.stringNum, chord, isFlash, track.capo);
        else BLEHelper.instance.TurnOnLight(track.stringNum, sounds ?? [], isFlash, true);
    }
}
