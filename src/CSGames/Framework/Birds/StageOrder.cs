namespace CSGames;

/// <summary>
/// Which score of a material comes next. One or two may be tried again if they fail; of
/// more, those that failed come again until enough are passed.
/// </summary>
public sealed class StageOrder(int count, float passPercentage, int moreAttempts = 2)
{
    /// <summary>Seconds of rest before a score comes again or the next one begins.</summary>
    public const float Rest = 7;

    readonly Queue<int> ahead = new(Enumerable.Range(1, Math.Max(0, count - 1)));
    readonly List<int> failed = [];
    int repeatNum;

    public int Current { get; private set; }
    public int Passed { get; private set; }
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
        if (ahead.Count == 0 && count > 2 && (float)Passed / count < passPercentage)
        {
            failed.ForEach(ahead.Enqueue);
            failed.Clear();
        }
        if (!ahead.TryDequeue(out int next)) return false;
        Current = next;
        return true;
    }

    /// <summary>Says that the same score comes again, and how often it still may.</summary>
    public void Announce(SceneObject game)
    {
        if (repeatNum == 0) return;
        PanelManager.ShowToast(1, "没关系，再试一次！", game);
        AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/gameNum{Math.Max(1, moreAttempts + 1 - repeatNum)}.mp3");
    }
}
