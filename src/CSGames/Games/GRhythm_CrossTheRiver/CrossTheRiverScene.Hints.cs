/*
 * Watches over the time in which the child drags boxes. StartHints sets up a check once a second,
 * and CheckTips then looks for a solution, blinks the hints, nudges the child or ends the scene at
 * its time limit. SuccessOrFailTips gives the sound for an answer; its memory of the last one is
 * static and so shared by all scenes.
 */
namespace CrossTheRiver;

// While the child drags: the hints, the time limit, and the sounds for right and wrong.
public abstract partial class CrossTheRiverScene
{
    /// <summary>Seconds of dragging before the hints begin.</summary>
    const float guideStartTime = 10;
    static bool lastIsSuccessTips;
    static double LastSuccessOrFailTipsTime = float.MinValue;

    int dragCount, gameLimitMaxTime;
    double userDragBoxStartTime;

    /// <summary>
    /// If the clock starts again from 0, an old time of 500 would give a negative gap and silence
    /// the next sound.
    /// </summary>
    static CrossTheRiverScene() => FrameLoop.Beginning += () => LastSuccessOrFailTipsTime = float.MinValue;

    void StartHints()
    {
        dragCount = 0;
        root.DropWaits();
        root.Every(1, WhileCurrent(() =>
        {
            if (!employer.IsPaused && _gameState == EGameState.e05_userDragBox) CheckTips((int)(Time.Now - userDragBoxStartTime));
        }));
    }

    void CheckTips(int seconds)
    {
        // Looked at first, so a solution found in the last second wins over the time limit.
        if (CheckBoxIsDragEnd(false)) return;
        if (seconds > guideStartTime)
        {
            CrossTheRiverBoxBg.Tips(true);
            // Whole seconds are compared, so hints begin at 11 and nudges come at 12, 16, 20 and
            // so on.
            if (seconds % 4 == 0) Nudge();
        }
        if (seconds < gameLimitMaxTime) return;
        // Stops this check and the scene's other waiting actions until GameReset.
        hasEnded = true;
        CrossTheRiverBox.FrozenAllBox();
        employer.m_guideHand.Object.Active = false;
        employer.TimeOut();
    }

    void Nudge()
    {
        // Goes by the count from the last nudge. If all six boxes are out at second 12, the hand
        // still shows then, and the figure jumps at 16.
        if (dragCount < CrossTheRiverBox.boxList.Count)
        {
            dragCount = CrossTheRiverBox.boxList.Count(box => box.isDragged);
            GuideHand(0, null);
            return;
        }
        Role.PlayAnim("jump", false);
        After(1, () => Role.PlayAnim("idle", true));
    }

    public void GuideHand(float delay, Action end)
    {
        SceneObject hand = employer.m_guideHand.Object;
        hand.Active = false;
        After(delay, () =>
        {
            hand.Transform.SetLast();
            // The state may have changed during the delay, in which case the hand stays hidden but
            // end still runs.
            hand.Active = _gameState == EGameState.e05_userDragBox;
            After(2.4f, () =>
            {
                hand.Active = false;
                end?.Invoke();
            });
        });
    }

    /// <summary>After a wrong answer the teacher plays the score again.</summary>
    public static void SuccessOrFailTips(bool isSuccessTips, Vector3 rolePos, CrossTheRiverScene scene)
    {
        // The same answer within a second is not sounded twice; the opposite answer is let
        // through.
        if (isSuccessTips == lastIsSuccessTips && Time.Now - LastSuccessOrFailTipsTime < 1) return;
        (lastIsSuccessTips, LastSuccessOrFailTipsTime) = (isSuccessTips, Time.Now);
        CLog.i(_tag, $"播放提示语音........isSuccessTips={isSuccessTips}.........rolePos={rolePos}");
        if (isSuccessTips) MusicPool.PlayMusic("effect_correctTips_mp3", 1, 0, false, null);
        else MusicPool.PlayMusic("effect_errorTips_mp3", 1, 0, false, () => scene.After(0.5f, scene.PlayScoreAgain));
    }

    void PlayScoreAgain()
    {
        if (_gameState == EGameState.e05_userDragBox) employer.npc.BgtPlay(true, null);
    }
}
