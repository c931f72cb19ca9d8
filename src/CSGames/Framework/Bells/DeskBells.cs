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
    public const int MiddleC = 60;
    const int Loud = 127;
    static readonly int[] pitches = [84, 86, 88, 89, 91, 93, 95, 96];

    /// <summary>
    /// The bell that sounds a written pitch, whatever the key; 0 for one that no bell has.
    /// Each do above the lowest is the high one.
    /// </summary>
    /// <param name="lowestDo">Where the score writes the first bell.</param>
    public static int BellOf(int pitch, int lowestDo = MiddleC) =>
        NoteName.Of(pitch) == 1 && pitch > lowestDo ? HighDo : NoteName.Of(pitch);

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
