/*
 * Adapts a FishShoal to the game framework: data, play, pause and back are handed on to it, and
 * its end comes back through OnReportPlayData. That turns the saved percent into stars and sends
 * the time along.
 */
namespace CSGames;

/// <summary>The shoal as a game of the framework: stars by the share of fish that were saved.</summary>
public sealed class GWait_EatFishGame : LittleGameBase
{
    /// <summary>
    /// The shoal reckons with these values: it multiplies by them to choose a side and negates them
    /// to turn, so they must stay 1 and -1.
    /// </summary>
    public enum FishDirection { Right = 1, Left = -1 }
    public enum FishStatus { Live = 0, Death = 1, Freedom = 2 }
    public enum FishGameStatus { Stop = 0, Playing = 1, End = 2 }
    public enum FishGameOverStatus { Passed = 0, UNPassed = 1 }

    FishShoal Shoal => Get<FishShoal>();

    public static GWait_EatFishGame Create() => CreateHidden<GWait_EatFishGame>(49);

    protected override void OnCreated() => Shoal.Ended = OnReportPlayData;
    protected override void _InitData(JsonNode node) => Shoal.rePlay();
    protected override void _BranchPlay() => StartPlayGame();
    protected override void _BranchPause() => StopPlayGame();
    protected override void _BranchBack() => StopPlayGame();

    public void setData(string data) => Shoal.rePlay();
    public void setInCourse(bool incourse) => isInCourse = incourse;
    public void InitGameData() => Shoal.InitGameData();
    public void StartPlayGame() => Shoal.Start();
    public void StopPlayGame() => Shoal.Stop();
    public static void recordVolumeCallback(float level) => VoiceMeter.recordVolumeCallback(level);

    void OnReportPlayData() => EndWithStars(StarsFor(Shoal.SavedPercent), Shoal.TimeJson);
}
