namespace CSGames;

/// <summary>The game starts the part at <paramref name="index"/>; the modes are for its information only.</summary>
public delegate void RuleControlDelegate(int index, int previousMode, int mode);
public delegate void RuleControlGameOver(bool isGameOver, bool isShowResult);

/// <summary>
/// Leads a play-along game through the "parts" of its material: when one ends, the score decides which comes next or that the game is over.
/// Leaves a pass mark for a later game of the same type in the same lesson.
/// </summary>
public sealed class RuleControl
{
    const int Video = 1, Demonstration = 2, Waiting = 3, PlayAlong = 4, Prompt = 5;
    /// <summary>In place of a part's index: the game ends.</summary>
    const int End = -1;

    public RuleControlDelegate DealGameData;
    public RuleControlGameOver GameOver;
    public LittleGameBase gameBase;
    /// <summary>The material that holds "parts".</summary>
    public JsonNode curJsonNode;
    /// <summary>Written by the game when it starts a part.</summary>
    public int curModeIndex;

    public JsonNode GetJsonNode { get => curJsonNode; set => curJsonNode = value; }

    /// <summary>Of the preference that is 1 when the game was passed.</summary>
    public string PassKey => gameBase == null ? " " : FormattableString.Invariant($"{LessonData.Instance.lessonId}&{(int)gameBase.gameInfo.gameType}");

    int Count => curJsonNode.At("parts").Items().Count();
    JsonNode PartAt(int index) => curJsonNode.At("parts").At(index);
    int ModeOf(int index) => PartAt(index).Int("mode");

    /// <summary>The running part has ended. False when the material has no rule for this: the game then ends itself with its result.</summary>
    public bool GameOverCallback(float _score)
    {
        if (curModeIndex >= Count) return Finish(false);
        JsonNode[] next = [.. PartAt(curModeIndex).At("next").Items()];
        bool isSequential = ModeOf(curModeIndex) == Demonstration || ModeOf(curModeIndex + 1) == Prompt || next.Length == 0;
        return isSequential ? GoOnInOrder(next, _score) : GoOnByScore(next, _score);
    }

    static JsonNode HighestReached(JsonNode[] next, float score) => next.LastOrDefault(step => score >= step.Int("precent"));

    bool GoOnInOrder(JsonNode[] next, float score)
    {
        if (curModeIndex == Count - 1) return Finish(false, isShowResult: true);
        int mode = ModeOf(curModeIndex);
        int target = mode is PlayAlong or Prompt ? next.FirstOrDefault().Int("index") : PartAt(curModeIndex + 1).Int("index");
        if (mode == PlayAlong && HighestReached(next, score) is { } reached)
        {
            target = reached.Int("index");
            if (target == End) return Finish(true);
        }
        return Go(target, mode, ModeOf(target));
    }

    bool GoOnByScore(JsonNode[] next, float score)
    {
        int mode = ModeOf(curModeIndex), first = next[0].Int("index");
        if (next.Length == 1 && first == End && next[0].Int("precent") == 0) return Finish(false);
        if (score <= 0) return mode is Video or PlayAlong or Prompt && Go(first, ModeOf(first), ModeOf(first));

        bool readsAsWaiting = PartAt(curModeIndex).At("data").Int("part_index") == -1;
        JsonNode reached = readsAsWaiting && mode is not (Waiting or PlayAlong) ? null : HighestReached(next, score);
        if (reached == null)
        {
            if (GameOver != null) Mark(false, isUpToStandard: true);
            GameOver?.Invoke(true, false);
            return true;
        }
        if (!readsAsWaiting && mode != PlayAlong) return false;
        int target = reached.Int("index");
        if (target != End) return Go(target, readsAsWaiting ? ModeOf(curModeIndex + 1) : PlayAlong, 0);
        if (!readsAsWaiting && GameOver == null) Mark(true, true);
        return Finish(true);
    }

    /// <summary>A part that the material does not have ends the game.</summary>
    bool Go(int index, int previousMode, int mode)
    {
        if (index < 0 || index >= Count) return Finish(false);
        DealGameData?.Invoke(index, previousMode, mode);
        return true;
    }

    bool Finish(bool isPassed, bool isShowResult = false)
    {
        if (GameOver != null) Mark(isPassed, isPassed);
        GameOver?.Invoke(true, isShowResult);
        return true;
    }

    void Mark(bool isPassed, bool isUpToStandard)
    {
        if (gameBase == null || gameBase.isAssociatedWithThePrevious != 0) return;
        Preferences.Set(PassKey, isPassed ? 1 : 0);
        Preferences.Save();
        gameBase.isUpToStandard = isUpToStandard;
    }
}
