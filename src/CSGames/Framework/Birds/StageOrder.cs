namespace CSGames;

/// <summary>
/// Which score of a material comes next. One or two may be tried again if they fail; of
/// more, those that failed come again, until as many were passed as the rate asks of that round, or no attempt is left.
/// </summary>
public sealed class StageOrder(int count, float passPercentage, int moreAttempts = 2)
{
    /// <summary>Seconds of rest before a score comes again or the next one begins.</summary>
    public const float Rest = 7;
    public const string RestWords = "休息一下，再来一段。";

    readonly Queue<int> ahead = new(Enumerable.Range(1, Math.Max(0, count - 1)));
    readonly List<int> failed = [];
    int repeatNum, furtherRounds;
    /// <summary>The scores of this round, when it isn't the first.</summary>
    int? failedNum;

    public int Current { get; private set; }
    public int Passed { get; private set; }
    /// <summary>All that were passed so far, measured by the scores of this round.</summary>
    public float Share => Math.Min(1, (float)Passed / Math.Max(1, failedNum ?? count));
    /// <summary>One of two is enough, and of more as many as the rate asks.</summary>
    public bool IsPassed => count > 2 ? Share >= passPercentage : Passed > 0;
    /// <summary>The score that has just failed comes again.</summary>
    public bool IsRetry => repeatNum > 0;

    /// <summary>False when this was the last.</summary>
    public bool GoOn(bool isPassed)
    {
        if (isPassed) Passed++;
        else if (count <= 2 && repeatNum < moreAttempts)
        {
            repeatNum++;
            return true;
        }
        else failed.Add(Current);
        repeatNum = 0;
        if (ahead.Count == 0 && count > 2 && Share < passPercentage && furtherRounds < moreAttempts)
        {
            furtherRounds++;
            failedNum = failed.Count;
            failed.ForEach(ahead.Enqueue);
            failed.Clear();
        }
        if (!ahead.TryDequeue(out int next)) return false;
        Current = next;
        return true;
    }

    /// <summary>Says that a score follows; if it is the same one again, how often it still may.</summary>
    public void Announce(SceneObject game)
    {
        PanelManager.ShowToast(1, repeatNum == 0 ? RestWords : "没关系，再试一次！", game);
        if (repeatNum == 0) return;
        AudioManager.Instance.PlayMp3(GetGameNumAudio(Math.Max(1, moreAttempts + 1 - repeatNum)));
    }

    static string GetGameNumAudio(int triesLeft) => $"{Platform.PackagedFolder}/mp3/gameNum{triesLeft}.mp3";
}
