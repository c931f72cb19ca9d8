namespace CSGames;

/// <summary>Who a game is and what its material asks of the host.</summary>
public sealed class LGameData
{
    public string game_id { get; set; } = "";
    public int game_Type { get; set; }
    public int material_id { get; set; }
    public string material_name { get; set; } = "";
    public int lesson_id { get; set; }
    public int course_type { get; set; }
    /// <summary>It runs by itself, not in a lesson or homework.</summary>
    public bool inMiniGame { get; set; }
    /// <summary>A recorded video of the game is handed in.</summary>
    public bool isJob;
    public bool _isEnterStageShow, _isNeedAloneVideo, _israplayKit;

    public bool isEnterStageShow => _isEnterStageShow;
    public bool isNeedAloneVideo => _isNeedAloneVideo;
    public bool israplayKit => _israplayKit;
}
