using com.quorble.common;

namespace com.quorble.Audio;

// From strings, frets and pitches to the frequencies that are listened for.
public static unsafe partial class AudioProcess
{
    public static float getFreNew(int picth) => SoundUtil.convertPitchToFre(picth);

    public static float[] convertPitchArrToFreArr(int[] pitchArr) => Array.ConvertAll(pitchArr, getFreNew);

    /// <summary>Here strings count from 0.</summary>
    public static float convertSoundToFre(byte[] tuneArr, int strIndex, int fretIndex, int capo) =>
        getFreNew(tuneArr[strIndex] + fretIndex + capo);

    /// <summary>The frequencies of a beat that the ear can tell apart.</summary>
    public static float[] convertSoundArrToFreArr(byte[] tuneArr, int[] soundArr, int capo)
    {
        if (tuneArr == null || soundArr == null) return null;
        var tones = new List<float>();
        for (int i = 0; i + 1 < soundArr.Length; i += 2) tones.Add(convertSoundToFre(tuneArr, soundArr[i] - 1, soundArr[i + 1], capo));
        return WithoutDoublings(tones);
    }

    /// <summary>From low to high, without those that lie on another or an octave or two above one.</summary>
    public static float[] WithoutDoublings(IEnumerable<float> frequencies)
    {
        float[] tones = [.. frequencies.Order()];
        return [.. tones.Where((tone, i) => !tones.Take(i).Any(lower => IsDoubling(lower, tone)))];
    }

    static bool IsDoubling(float lower, float tone) =>
        tone - lower < 1 || Math.Abs(tone / lower - 2) < 0.01 || Math.Abs(tone / lower - 4) < 0.01;

    /// <summary>In a strum a pressed string may also sound open.</summary>
    public static float[] validFreArr(byte[] tuneArr, int[] soundArr, int stringNum, int capo, float[] sfft_referFreArr,
        float[] sfft_tieFreArr)
    {
        if (sfft_referFreArr == null || sfft_tieFreArr == null) return null;
        if (soundArr == null || soundArr.Length < 6) return [];
        var pressed = new List<int>();
        for (int i = 0; i + 1 < soundArr.Length; i += 2) if (soundArr[i + 1] >= 1) pressed.Add(soundArr[i] - 1);
        if (pressed.Count < 1 || pressed.Count > (stringNum == 4 ? 3 : 5)) return [];
        return
        [
            .. pressed.Select(s => convertSoundToFre(tuneArr, s, 0, capo))
                .Where(f => !_freInArr(f, sfft_referFreArr) && !_freInArr(f, sfft_tieFreArr))
                .Order()
        ];
    }

    public static bool _freInArr(float fre, float[] freArr)
    {
        foreach (float x in freArr)
            if (Math.Abs(fre - x) <= 1 || Math.Abs(2 * fre - x) <= 1 || Math.Abs(fre - 2 * x) <= 1) return true;
        return false;
    }

    /// <summary>Pairs of string and fret for the strings that are played; -1 is a string that is not.</summary>
    public static int[] fretArrToDataArr(int[] fretArr, int stringBegin, int stringNum)
    {
        var pairs = new List<int>();
        int count = stringNum >= 1 ? stringNum : fretArr.Length;
        for (int i = 0; i < count; i++) if (fretArr[i] != -1) pairs.AddRange([stringBegin + i, fretArr[i]]);
        return [.. pairs];
    }

    public static bool isSameBeatSound(int[] soundArr1, int[] soundArr2)
    {
        if (soundArr1 == null || soundArr2 == null || soundArr1.Length != soundArr2.Length) return false;
        for (int i = 0; i + 1 < soundArr1.Length; i += 2)
        {
            bool isThere = false;
            for (int j = 0; j + 1 < soundArr2.Length; j += 2)
                isThere |= soundArr1[i] == soundArr2[j] && soundArr1[i + 1] == soundArr2[j + 1];
            if (!isThere) return false;
        }
        return true;
    }
}
