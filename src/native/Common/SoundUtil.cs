namespace com.quorble.common;

public static class SoundUtil
{
    /// <summary>Hertz of a MIDI pitch; 69 is 440 Hz.</summary>
    public static float convertPitchToFre(int picth) => (float)(440 * Math.Pow(2, (picth - 69) / 12f));

    /// <summary>The MIDI pitch of a fret; strings count from 1, and one that the instrument lacks gives -1.</summary>
    public static int convertSoundToPitch(byte[] tuneArr, int stringIndex, int fretIndex, int capo) =>
        stringIndex > tuneArr.Length ? -1 : tuneArr[stringIndex - 1] + fretIndex + capo;

    public static int[] convertSoundArrToPitchArr(byte[] tuneArr, int[] soundArr, int capo)
    {
        var pitches = new int[soundArr.Length / 2];
        for (int i = 0; i < pitches.Length; i++) pitches[i] = convertSoundToPitch(tuneArr, soundArr[2 * i], soundArr[2 * i + 1], capo);
        return pitches;
    }
}
