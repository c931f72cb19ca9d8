using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

// Which syllables were sung. The program has no speech service: a host that has one cuts the microphone's stream into measures,
// sends the oldest block and hands the answer to baiduAsrCallback. All of it happens on the main thread.
public sealed partial class MusicPracticeManager
{
    /// <summary>Beats are grouped by measure; otherwise in threes, counted from 1.</summary>
    public bool useMeasureCollision = true;
    /// <summary>The group to which the collected sound belongs.</summary>
    [NotCopied] public int curMeasureIndex;
    /// <summary>Where the groups begin.</summary>
    [NotCopied] public float[] measureWidthOffsetArr1 { get; private set; } = [];
    /// <summary>16-bit little-endian sound that waits for an answer, oldest first.</summary>
    public IReadOnlyCollection<(byte[] Bytes, int Index)> bytesList => speechQueue;

    readonly Queue<(byte[] Bytes, int Index)> speechQueue = [];
    readonly List<short> recordStreamShorts = [];
    readonly Dictionary<int, int[]> mearsureAsrResultDict = [];
    Dictionary<int, int[]> measureIndex2BeatIndexListDict = [];
    bool canRecordStream;

    void GroupBeats()
    {
        measureWidthOffsetArr1 = useMeasureCollision
            ? track.measureWidthOffsetArr
            : [.. beats.Chunk(3).Select(three => three[0].beatOffsetWidth)];
        int GroupOf(BeatRender beat) => useMeasureCollision ? beat.measureRenderIndex : beat.beatRenderIndex / 3 + 1;
        measureIndex2BeatIndexListDict = beats.Where(beat => beat.isEmpty != 1)
            .GroupBy(GroupOf, beat => beat.beatRenderIndex)
            .ToDictionary(group => group.Key, group => group.ToArray());
    }

    void SetStreaming(bool isOn)
    {
        if (enableAudioProcess && AudioProcess.AudioPtr != 0) AudioProcess.enableRecordStreamCal(isOn ? 1 : 0);
    }

    public void startRecordStream()
    {
        canRecordStream = true;
        AudioProcess.audioCallBackWith((RecordStreamCallBack)recordStreamCallback, APCallbackType.APCallbackType_RecordStream);
    }

    public void stopRecordStream()
    {
        canRecordStream = false;
        processRecordStream();
    }

    static void recordStreamCallback(IntPtr dataArrPtr, int length)
    {
        if (_practiceManager == null || !_practiceManager.runStatus || !_practiceManager.canRecordStream || length <= 0) return;
        var samples = new short[length];
        Marshal.Copy(dataArrPtr, samples, 0, length);
        _practiceManager.recordStreamShorts.AddRange(samples);
    }

    public void processRecordStream()
    {
        if (recordStreamShorts.Count > 0) addAudioBytesList(UtilTools.shortArr2ByteArr([.. recordStreamShorts]), curMeasureIndex);
        recordStreamShorts.Clear();
    }

    public void addAudioBytesList(byte[] bytes, int index) => speechQueue.Enqueue((bytes, index));

    /// <param name="complate">The oldest block has its answer.</param>
    public void processAudioBytes(bool complate)
    {
        if (complate) speechQueue.TryDequeue(out _);
    }

    public void clearAudioBytes() => speechQueue.Clear();

    public static void baiduAsrCallback(string json)
    {
        if (_practiceManager != null) _practiceManager.dealSpeechCallback(json);
    }

    void dealSpeechCallback(string json)
    {
        if (JsonReading.Parse(json) is JsonObject answer)
            mearsureAsrResultDict[answer.Int("index")] = [.. answer.At("guess_list").Items().Select(guess => guess.AsInt())];
        processAudioBytes(true);
    }

    /// <summary>For each sounding beat 1 when its syllable was sung, else 0.</summary>
    Dictionary<int, int> dealASRResult()
    {
        Dictionary<int, int> beatASRResultDict = [];
        foreach ((int measure, int[] indices) in measureIndex2BeatIndexListDict)
        {
            int[] digits = Array.ConvertAll(indices, index => (int)beats[index].numbered);
            int[] sung = _compareNumberedAndGuessList(digits, mearsureAsrResultDict.GetValueOrDefault(measure, []));
            foreach ((int index, int result) in indices.Zip(sung)) beatASRResultDict[index] = result;
        }
        return beatASRResultDict;
    }

    /// <summary>Guesses 8 to 10 stand for syllables that sound alike.</summary>
    static bool _compareNumberedAndGuess(int numbered, int guess) => guess switch
    {
        <= 0 => false,
        8 => numbered is 1 or 5,
        9 => numbered is 2 or 3 or 7,
        10 => numbered is 4 or 6,
        _ => guess == numbered,
    };

    /// <summary>With too many or too few guesses, a beat may find its own some places away.</summary>
    public static int[] _compareNumberedAndGuessList(int[] digits, int[] guesses)
    {
        var result = new int[digits.Length];
        int slack = Math.Abs(digits.Length - guesses.Length);
        if (guesses.Length >= digits.Length)
        {
            var isUsed = new bool[guesses.Length];
            for (int beat = 0; beat < digits.Length; beat++)
                for (int at = Math.Max(0, beat - slack); at <= beat + slack && result[beat] == 0; at++)
                    if (!isUsed[at] && _compareNumberedAndGuess(digits[beat], guesses[at])) (isUsed[at], result[beat]) = (true, 1);
            return result;
        }
        for (int beat = 0, guess = 0; beat < digits.Length && guess < guesses.Length; beat++)
        {
            int found = Array.FindIndex(digits, beat, digit => _compareNumberedAndGuess(digit, guesses[guess]));
            if ((found < 0 ? digits.Length : found) - beat > 2 * slack) continue;
            guess++;
            if (found < 0) continue;
            result[found] = 1;
            beat = found;
        }
        return result;
    }
}
