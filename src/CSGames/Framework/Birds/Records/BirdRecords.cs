namespace CSGames;

/// <summary>What a bird game tells the service about its stages; the members are the keys.</summary>
public sealed class GameOverData1 : IStageRecord
{
    public float total_time;
    public int is_timing, game_type;
    public string game_id = "";
    /// <summary>The first three stages that were scored.</summary>
    public Material_Data1[] material_datasArr = new Material_Data1[3];
    /// <summary>For each stage: 1 when it was passed.</summary>
    public int[] resultOldArr = [];
    public float min_time, max_rate, percentage, time_consumed;
    public int label_one_id, completed_status, index, questionBack, score_level, integral = -1;
    public string question_id = "";

    public void Begin(int stages, int gameType, string gameId) => (resultOldArr, game_type, game_id) = (new int[stages], gameType, gameId);
    public void Mark(int stage, bool isPassed) => resultOldArr[stage] = isPassed ? 1 : 0;

    public void Note(int attempt, float rate, float seconds)
    {
        if (attempt < material_datasArr.Length) material_datasArr[attempt] = new() { use_time = seconds, correct_rate = rate };
        min_time = time_consumed = seconds;
        max_rate = percentage = rate;
    }
}

/// <summary>The older form. It knows no times.</summary>
public sealed class GameOverData : IStageRecord
{
    public float total_time;
    public int is_timing, game_type;
    public string game_id = "";
    public Material_Data[] material_datasArr = new Material_Data[3];
    public int[] resultArr = [];
    public float end_time, max_rate, percentage, time_consumed;
    public int label_one_id, completed_status, index, questionBack, score_level;
    public string question_id = "";

    public void Begin(int stages, int gameType, string gameId) => (resultArr, game_type, game_id) = (new int[stages], gameType, gameId);
    public void Mark(int stage, bool isPassed) => resultArr[stage] = isPassed ? 1 : 0;

    public void Note(int attempt, float rate, float seconds)
    {
        if (attempt < material_datasArr.Length) material_datasArr[attempt] = new() { correct_rate = rate };
        max_rate = percentage = rate;
    }
}

public sealed class Material_Data1 : Material_Data;

public class Material_Data
{
    /// <summary>Seconds, and the part that was answered right.</summary>
    public float use_time, correct_rate;
}

public static class BirdRecords
{
    static readonly System.Text.Json.JsonSerializerOptions asItStands = new() { IncludeFields = true };

    /// <summary>Every field under its own name, in their order.</summary>
    public static string ToJson<T>(T record) => System.Text.Json.JsonSerializer.Serialize(record, asItStands);
}

/// <summary>What the child answered, for those who look on.</summary>
public sealed class LiveGameData
{
    public float timeCost;
    public string[] userOptions = [];
    public float percentOfPass;
    public string[] options = [];
    public string name = "", stem = "";
    public int count;
}
