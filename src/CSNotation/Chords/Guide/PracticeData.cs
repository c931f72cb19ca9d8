namespace CSNotation;

/// <summary>The practice guide of a song: its chords and the levels in which they are learned.</summary>
public sealed class PracticeData
{
    public string title, describe = "描述";
    /// <summary>1 while the song is among the favourites.</summary>
    public int collection;
    public int capo;
    public int[] into_condition = [], tuner_arr = [];
    public ChordData[] chords = [];
    /// <summary>The same chords, for diagrams.</summary>
    public ChordNodeInfor[] chordInforArr = [];
    public PracticeRule[] games = [];
}

/// <summary>One level of a guide. Its flags are 0 or 1.</summary>
public sealed class PracticeRule
{
    public int tempo = 120;
    public string targetTitle = "", stepTitle = "";
    public int has3d = 1, hasPicture = 1, hasBgMusic, hasFinger = 1, hasTimer = 1;
    /// <summary>Each row holds the numbers of a <see cref="PassRule"/>.</summary>
    public int[][] pass_condition = [];
    public StrumRhythm rhythm = new([], 0, 0);

    public PassRule[] how_pass => [.. pass_condition.Select(row => new PassRule(row[0], row[1], row[2], row[3], row[4]))];
    public int[] passRule => [.. pass_condition.SelectMany(row => row)];
    public int ruleSize => pass_condition.Length == 0 ? PassRule.Size : passRule.Length / pass_condition.Length;
}

/// <param name="precision">Percent of the chords.</param>
/// <param name="limit_time">Seconds.</param>
public readonly record struct PassRule(int play_times, int right_number, int precision, int limit_time, int cost_time)
{
    public const int Size = 5;
}

public readonly record struct StrumRhythm(MeasureRhythm[] measureRhythmArr, int measureLength, int beatIndexLength);

public readonly record struct MeasureRhythm(int numerator, int denominator, BeatRhythm[] beatRhythmArr, int beatLength);

/// <summary>One strum of the guide's chord number <paramref name="beatIndex"/>; a rest when it is empty.</summary>
public readonly record struct BeatRhythm(
    int duration, int numerator, int denominator, int isDotted, int isDoubleDotted, int nTuplet,
    int isEmpty, int isDead, int isTied, int direction, int type, int beatIndex);

/// <summary>A section of a score, in measures from 0.</summary>
public readonly record struct StavePart(int title, int start, int end);

/// <summary>How well one chord was played, from 0 to 1.</summary>
public readonly record struct ResultST(string key, float value);

public sealed class RankingData
{
    public int rank, score, uid, level, vip_level;
    /// <summary>The name of the grade's picture.</summary>
    public string plevel;
    public string nickname, share_url, avatar;
}
