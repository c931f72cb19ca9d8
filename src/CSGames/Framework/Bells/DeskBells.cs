using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.Midi;

namespace CSGames;

/// <summary>The eight desk bells by number, 1 for do up to 8 for the high do: how they sound and how the ear listens for them.</summary>
public static class DeskBells
{
    public const int HighDo = 8;
    /// <summary>Where the sound font keeps them.</summary>
    public const int Bank = 1, Preset = 1;
    const int Loud = 127, MiddleC = 60;
    static readonly int[] pitches = [84, 86, 88, 89, 91, 93, 95, 96];

    /// <summary>The bell of a note, 0 for a rest. A do above the octave in which its score writes the bells is the high one.</summary>
    /// <param name="octave">That of the bells: 0 in most scores.</param>
    public static int BellOf(in NoteRender note, int octave = 0) => BellOf(note.numbered, note.octave, octave);
    public static int BellOf(int numbered, int noteOctave, int octave) => numbered == 1 && noteOctave > octave ? HighDo : numbered;

    static bool IsBell(int number) => number is >= 1 and <= HighDo;

    /// <summary>Middle C for a number that no bell has.</summary>
    public static int PitchOf(int number) => IsBell(number) ? pitches[number - 1] : MiddleC;

    /// <summary>0 for a number that no bell has.</summary>
    public static float FrequencyOf(int number) => IsBell(number) ? AudioProcess.getFreNew(PitchOf(number)) : 0;

    public static void Ring(int number, int track = 0) => MidiToolbox.midiToolbox_playNode([PitchOf(number)], [Loud], track, 0);

    /// <summary>Asks the ear for the bells of a beat, within the next second.</summary>
    /// <param name="key">With which the answer comes; the beat's index without it.</param>
    public static void Expect(in BeatRender beat, float[] frequencies, int? key = null) => AudioProcess.audioDispatch(new AudioEvent
    {
        timeStamp = AudioProcess.getTimeStamp(),
        soundArr = beat.soundArr,
        duration = 1,
        beatIndex = key ?? beat.beatRenderIndex,
        sfftFlag = 1,
        sfft_isFirst = beat.beatRenderIndex == 0 ? 1 : 0,
        sfft_referFreArr = frequencies,
        sfft_tieFreArr = [],
        sfft_validFreArr = [],
    });
}
