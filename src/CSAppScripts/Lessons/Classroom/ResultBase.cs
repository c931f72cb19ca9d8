namespace CSAppScripts;

public delegate void StaveResultDataCallback(string lessonId, string resId, ResultStaveData data);
public delegate void StrResultDataCallback(string lessonId, string resId, ResultStrData data);
public delegate void MusicalBasisGameResultDataCallback(string lessonId, string resId, ResultMusicBasisGameData data);

/// <summary>How one practice of a lesson's branch went.</summary>
public class ResultBase
{
    public int pass, time_consumed, percentage;
    public string res_id, lesson_id;
    public ResourceType res_type;
    public int sub_type;
}

public sealed class ResultStrData : ResultBase { public string str; }

/// <summary>One run of a score.</summary>
public sealed class ResultStaveData : ResultBase
{
    public int rank, level, score;
    public string level_name;
    /// <summary>Shares of the judged beats.</summary>
    public float early, late, perfect, error;
    /// <summary>The status of each judged beat.</summary>
    public int[] data_arr;
}

public sealed class ResultMusicBasisGameData : ResultBase
{
    public int status, score, level, passCut, allCut, mode;
    public string jsonData = "";
}
