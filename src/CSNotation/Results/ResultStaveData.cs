using CSAppScripts;

namespace CSNotation;

public delegate void StaveResultDataCallback(string lessonId, string resId, ResultStaveData data);

/// <summary>One run of a score, as the lesson gets it.</summary>
public sealed class ResultStaveData
{
    public bool pass;
    public string res_id, lesson_id, level_name;
    public ResourceType res_type;
    public int rank, level, score;
    /// <summary>Shares of the judged beats.</summary>
    public float early, late, perfect, error;
    /// <summary>The status of each judged beat.</summary>
    public int[] data_arr;
}
