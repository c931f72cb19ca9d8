using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>What the screens of a song's chord practice share: the guide, the level that is played and how the attempt goes.</summary>
public sealed partial class ScorePracticeData : Singleton<ScorePracticeData>
{
    public enum ChordGameType { NULL, SimpleTests, TimeTrial, PrecisionRate, AccordingToTheNameGuessChordsPrecisionRate }

    const string tag = nameof(ScorePracticeData);
    const int ChordsAgainstTheClock = 120, ChordsToTheBeat = 20;

    static ScorePracticeData() => FrameLoop.Beginning += () => Instance._Release();

    // The song

    public string scoreId, bgtPath;
    public PracticeData practiceData;
    public List<StavePart> partList;
    public List<RankingData> rankingList;
    public int numerator = 4, denominator = 4;
    /// <summary>The guide's chords in order; like all sequences here by keys from 1.</summary>
    public Dictionary<int, ChordData> simplebeatRhythmDic;
    /// <summary>The step of the keys that <see cref="InitRhythmArr"/> gives.</summary>
    public int minDenominator;

    // The level. Flags are 0 or 1.

    /// <summary>Its number from 1; 0 is free practice.</summary>
    public int gameType;
    public ChordGameType currentGameType;
    public PracticeRule curRule = new();
    public Dictionary<int, ChordData> currentBeatDic;
    /// <summary>Beats a minute of a row that moves by itself, four to a chord.</summary>
    public int tapo = 80;
    public int hasTime, hasLoadTime = 1, hasRhythmLine, hasRealChordNum, hastimes;
    public int isAutoMove, isCanCheck, isCanDrag, isOnlyName;
    public int leftPadding = 200, rightPadding, itemWigth = 300;
    public float itemScale = 1;

    // The attempt

    public int currentTimes, totalChord, totalRealChord;
    public float percent;
    public bool success;
    /// <summary>By chord name: how often it is asked for, and how often it was right.</summary>
    public Dictionary<string, int> chordResultList, chordTrueResultList;

    public bool HasNext() => gameType < practiceData?.games.Length;

    /// <param name="level">From 1; -1 is the next one and 0 free practice. One that the guide lacks is not entered.</param>
    public void GotoNextLevel(int level)
    {
        (currentTimes, totalChord, totalRealChord, success) = (0, 0, 0, false);
        (chordResultList, chordTrueResultList) = ([], []);
        if (level == -1) level = gameType + 1;
        if (level == 0)
        {
            EnterFreePractice();
            return;
        }
        if (practiceData?.games.ElementAtOrDefault(level - 1) is not { } rule)
        {
            CLog.E(tag, $"The guide has no level {level}.");
            return;
        }
        (gameType, curRule) = (level, rule);
        // Other flags keep the kind of the level before. The first has none.
        if ((TypeOf(rule) ?? (level == 1 ? ChordGameType.SimpleTests : null)) is { } type) Enter(type);
        CLog.i(tag, "设置gameType：" + gameType);
    }

    static ChordGameType? TypeOf(PracticeRule rule) => (rule.has3d, rule.hasBgMusic, rule.hasPicture, rule.hasTimer) switch
    {
        (1, 0, 1, 0) => ChordGameType.SimpleTests,
        (1, 0, 1, 1) => ChordGameType.TimeTrial,
        (1, 1, 1, 0) => ChordGameType.PrecisionRate,
        (0, 1, 0, 0) => ChordGameType.AccordingToTheNameGuessChordsPrecisionRate,
        _ => null,
    };

    void Enter(ChordGameType type)
    {
        bool isSimple = type == ChordGameType.SimpleTests, isTimed = type == ChordGameType.TimeTrial;
        bool moves = !isSimple && !isTimed;
        currentGameType = type;
        currentBeatDic = isSimple
            ? simplebeatRhythmDic
            : InitSimPleRhythmArr2(simplebeatRhythmDic, isTimed ? ChordsAgainstTheClock : ChordsToTheBeat);
        (isCanDrag, hasLoadTime) = (0, 1);
        (leftPadding, rightPadding, itemWigth) = moves ? (500, 1000, 500) : (200, 0, 300);
        isCanCheck = hasRhythmLine = isAutoMove = moves ? 1 : 0;
        (hastimes, hasRealChordNum) = isSimple ? (1, 0) : (0, 1);
        hasTime = isTimed ? 1 : 0;
        isOnlyName = type == ChordGameType.AccordingToTheNameGuessChordsPrecisionRate ? 1 : 0;
        if (!moves) return;
        tapo = type == ChordGameType.PrecisionRate ? 60 : 80;
        chordResultList = currentBeatDic.Values.CountBy(chord => chord.chordName ?? "").ToDictionary();
    }

    void EnterFreePractice()
    {
        (gameType, currentGameType) = (0, ChordGameType.NULL);
        (leftPadding, rightPadding, itemWigth, itemScale, isCanDrag) = (150, 150, 300, 1.5f, 1);
        isAutoMove = isCanCheck = hasTime = hasLoadTime = hasRhythmLine = hastimes = isOnlyName = 0;
    }

    public void AddToResultChord(string chordName, bool isRight)
    {
        if (string.IsNullOrEmpty(chordName) || !isRight) return;
        totalRealChord++;
        chordTrueResultList ??= [];
        chordTrueResultList[chordName] = chordTrueResultList.GetValueOrDefault(chordName) + 1;
    }

    // Sequences

    static IEnumerable<T> Repeated<T>(IEnumerable<T> items, int times) =>
        Enumerable.Repeat(items, Math.Max(0, times)).SelectMany(round => round);
    static Dictionary<int, ChordData> Numbered(IEnumerable<ChordData> chords) =>
        chords.Index().ToDictionary(at => at.Index + 1, at => at.Item);

    public Dictionary<int, ChordData> InitSimPleRhythmArr(PracticeData guide, int times) => Numbered(Repeated(guide?.chords ?? [], times));

    /// <summary>As many whole rounds as fit into the length, and two at least.</summary>
    public Dictionary<int, ChordData> InitSimPleRhythmArr2(Dictionary<int, ChordData> sequence, int length) =>
        sequence is not { Count: > 0 } ? [] : Numbered(Repeated(sequence.Values, Math.Max(2, length / sequence.Count)));

    public List<BeatRhythm> InitRhythmList(StrumRhythm rhythm, PracticeData guide, int times)
    {
        if (guide == null) return null;
        if (guide.chords.Length == 0) return [];
        IEnumerable<BeatRhythm> beats = (rhythm.measureRhythmArr ?? []).SelectMany(measure => measure.beatRhythmArr ?? []);
        return [.. Repeated(beats, times).Select(beat => beat with { beatIndex = beat.beatIndex % guide.chords.Length })];
    }

    /// <summary>The chord of each strum, by keys that leave room for rests and long strums.</summary>
    public Dictionary<int, ChordData> InitRhythmArr(List<BeatRhythm> beats, PracticeData guide)
    {
        if (beats is not { Count: > 0 })
        {
            CLog.i(tag, "wrapRhythmArr未初始化。请调用InitWrapRhythmArr方法");
            return null;
        }
        Dictionary<int, ChordData> chords = [];
        int key = 0;
        foreach (BeatRhythm beat in beats)
        {
            key += minDenominator == 0 ? 0 : beat.denominator / minDenominator;
            if (beat.isEmpty != 1) chords.TryAdd(key, guide.chords[beat.beatIndex]);
        }
        foreach ((int at, ChordData chord) in chords) CLog.i(tag, $"{at}  {chord}");
        return chords;
    }

    public int InitMinDenominator(List<BeatRhythm> beats) => beats.Select(beat => beat.denominator).FirstOrDefault(value => value > 0);
}
