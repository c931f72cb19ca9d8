/*
 * Wraps a FishShoal for hosts that set data, play, pause and wait for a result. Create makes the
 * object, OnCreated hooks the end of the shoal, and that end is passed to the registered callback,
 * if there is one. After an ended round setData has to come before BranchPlay, because it resets
 * the shoal.
 */
using static CSGames.GWait_EatFishGame;

namespace CSGames;

/// <summary>The shoal for hosts of the older kind: passed or not, in ten values.</summary>
public sealed class EatFishGameMain : Component
{
    [NotCopied] MusicalBasisGameResultCallback resultCallback;

    FishShoal Shoal => Get<FishShoal>();

    public static EatFishGameMain Create()
    {
        LittleGameAssetsTools.LoadAssetBundle(49);
        return Copy(LittleGameAssetsTools.Load<SceneObject>("GWait_EatFishGame/Prefabs/EatFishGamePrefab")).Get<EatFishGameMain>();
    }

    protected override void OnCreated()
    {
        Shoal.Ended = OnReportPlayData;
        Object.GetInChildren<VoiceMeter>().LevelHeard = level =>
            CLog.i(nameof(EatFishGameMain), FormattableString.Invariant($"{level}=============="));
    }

    public void registerGameResultCallback(MusicalBasisGameResultCallback callbck) => resultCallback = callbck;
    public void setData(string data) => Shoal.rePlay();
    public void BranchPlay() => Shoal.Start();
    public void BranchPause() => Shoal.Stop();
    public void BranchBack() => Shoal.Stop();

    void OnReportPlayData()
    {
        // A pass sends 1 and 0 at the two places that depend on it, anything else 0 and -1.
        bool isPassed = Shoal.gameOverStatus == FishGameOverStatus.Passed;
        resultCallback?.Invoke(0, 0, 0, isPassed ? 1 : 0, 1, isPassed ? 0 : -1, Shoal.TimeJson, "", -1, 0);
    }
}
