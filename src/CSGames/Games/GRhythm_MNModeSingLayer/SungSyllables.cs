using System.Runtime.InteropServices;

namespace CSGames;

/// <summary>
/// Cuts what a child sings into measures, asks a recogniser about one after the other, and matches its answers with the notes.
/// </summary>
public sealed class SungSyllables
{
    /// <summary>
    /// Is given 16-bit sound at 16 kHz and its measure, and answers through <see cref="dealSpeechCallback"/> on the main thread.
    /// </summary>
    public Action<byte[], int> Recognise;
    public bool enableWritePcmFile;

    readonly List<short> recordStreamShorts = [];
    readonly Queue<(byte[] Bytes, int Measure)> bytesList = [];
    readonly Dictionary<int, int[]> mearsureAsrResultDict = [];
    /// <summary>
    /// By measure its notes: the key of the moment, which two staves may share, the digit, and the sample where it begins.
    /// </summary>
    readonly Dictionary<int, List<(int Key, int Digit, int Start)>> notes = [];

    public int curSendASRIndex { get; private set; }
    public int curGetASRIndex { get; private set; }
    public bool IsWaiting => bytesList.Count > 0;

    public SungSyllables() => Recognise = HearVowels;

    /// <summary>Our own recogniser: it cuts the measure at its notes and answers with the vowel of each.</summary>
    void HearVowels(byte[] bytes, int measure)
    {
        short[] sound = MemoryMarshal.Cast<byte, short>(bytes).ToArray();
        int[] starts = [.. notes.GetValueOrDefault(measure, []).Select(note => Math.Min(note.Start, sound.Length))];
        int[] heard = SungVowels.Of(starts.Select(start => sound[start..starts.FirstOrDefault(next => next > start, sound.Length)]));
        dealSpeechCallback($$"""{"error":0,"status":0,"index":{{measure}},"guess_list":[{{string.Join(',', heard)}}]}""");
    }

    public void Clear()
    {
        recordStreamShorts.Clear();
        bytesList.Clear();
        mearsureAsrResultDict.Clear();
        notes.Clear();
    }

    public void Expect(int measure, int key, int digit)
    {
        notes.TryAdd(measure, []);
        notes[measure].Add((key, digit, recordStreamShorts.Count));
    }

    /// <summary>Takes samples of the ear, which runs at twice the recogniser's rate.</summary>
    public void recordStreamCallback(IntPtr samples, int length)
    {
        for (int i = 0; i + 1 < length; i += 2)
            recordStreamShorts.Add((short)((Marshal.ReadInt16(samples, 2 * i) + Marshal.ReadInt16(samples, 2 * i + 2)) / 2));
    }

    /// <summary>A measure is over.</summary>
    public void processRecordStream(int measure)
    {
        if (recordStreamShorts.Count == 0) return;
        CLog.i(nameof(SungSyllables), $"recordStreamShorts === processRecordStream index={measure} === length =========== {recordStreamShorts.Count}");
        byte[] bytes = UtilTools.shortArr2ByteArr([.. recordStreamShorts]);
        recordStreamShorts.Clear();
        if (enableWritePcmFile) writeFile($"{Platform.DataFolder}/test-16bit16k-{measure}.pcm", bytes);
        bytesList.Enqueue((bytes, measure));
        if (bytesList.Count == 1) processAudioBytes();
    }

    static void writeFile(string fileName, byte[] bytes)
    {
        CLog.i(nameof(SungSyllables), "Write to =========== " + fileName);
        File.WriteAllBytes(fileName, bytes);
        CLog.i(nameof(SungSyllables), "Write to  ok=========== " + fileName);
    }

    void processAudioBytes()
    {
        if (!bytesList.TryPeek(out var first)) return;
        curSendASRIndex = first.Measure;
        Recognise(first.Bytes, first.Measure);
    }

    public void dealSpeechCallback(string json)
    {
        CLog.i(nameof(SungSyllables), "===asr===aiSpeechCallback=== json=" + json);
        JsonNode answer = JsonReading.Parse(json);
        curGetASRIndex = answer.Int("index");
        mearsureAsrResultDict[curGetASRIndex] = [.. answer.At("guess_list").Items().Select(guess => guess.AsInt())];
        bytesList.TryDequeue(out _);
        processAudioBytes();
    }

    /// <summary>By the key of each moment 1 when its syllable was sung, else 0.</summary>
    public Dictionary<int, int> dealASRResult()
    {
        Dictionary<int, int> matches = [];
        foreach ((int measure, var sung) in notes)
        {
            int[] digits = [.. sung.Select(note => note.Digit)];
            int[] results = MusicPracticeManager._compareNumberedAndGuessList(digits, mearsureAsrResultDict.GetValueOrDefault(measure, []));
            foreach (((int key, _, _), int result) in sung.Zip(results)) matches[key] = matches.GetValueOrDefault(key) | result;
        }
        return matches;
    }
}
