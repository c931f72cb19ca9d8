namespace CSGames;

/// <summary>The game starts the part at <paramref name="index"/>; the modes are for its information only.</summary>
public delegate void RuleControlDelegate(int index, int previousMode, int mode);
public delegate void RuleControlGameOver(bool isGameOver, bool isShowResult);

/// <summary>
/// Leads through the "parts" of a material: when one ends, its rules and the score decide which comes next or that the game is over. A part
/// without rules leads to the following one. Below the lowest rule a play-along game ends, while cards take their first rule.
/// Leaves a pass mark for a later game of the same type in the same lesson.
/// </summary>
public sealed class RuleControl
{
    /// <summary>In place of a part's index: the game is over and has its result; the parts are through, and there is none.</summary>
    public const int End = -1, Through = -2;

    public RuleControlDelegate DealGameData;
    public RuleControlGameOver GameOver;
    public LittleGameBase gameBase;
    /// <summary>The material that holds "parts".</summary>
    public JsonNode curJsonNode;
    /// <summary>Written by the game when it starts a part.</summary>
    public int curModeIndex;

    public JsonNode GetJsonNode { get => curJsonNode; set => curJsonNode = value; }

    /// <summary>Of the preference that is 1 when the game was passed.</summary>
    public string PassKey =>
        gameBase == null ? " " : FormattableString.Invariant($"{LessonData.Instance.lessonId}&{(int)gameBase.gameInfo.gameType}");

    /// <summary>What comes after a part when no rule says otherwise.</summary>
    static int Following(JsonNode parts, int position) => parts.At(position + 1).Int("index", position + 1);

    int Count => curJsonNode.At("parts").Items().Count();
    JsonNode PartAt(int index) => curJsonNode.At("parts").At(index);
    int ModeOf(int index) => PartAt(index).Int("mode");

    /// <summary>
    /// The running part has ended. False when the material has no rule for this: the game then ends itself with its result.
    /// </summary>
    public bool GameOverCallback(float _score)
    {
        if (curModeIndex >= Count) return Finish(false);
        JsonNode parts = curJsonNode.At("parts");
        JsonNode[] next = RulesOf(parts, curModeIndex);
        return GoesByRules(parts, curModeIndex) ? GoOnByScore(next, _score) : GoOnInOrder(next, _score);
    }

    static JsonNode[] RulesOf(JsonNode parts, int position) => [.. parts.At(position).At("next").Items()];
    static JsonNode HighestReached(JsonNode[] next, float score) => next.LastOrDefault(step => score >= step.Int("precent"));

    /// <summary>Elsewhere the parts follow each other, unless one that was played or listened to leads on.</summary>
    static bool GoesByRules(JsonNode parts, int position) =>
        RulesOf(parts, position).Length > 0
            && parts.At(position).Int("mode") != PlayAlongPart.Demonstration
            && parts.At(position + 1).Int("mode") != PlayAlongPart.Prompt;

    static int InOrder(JsonNode parts, int position, float score)
    {
        JsonNode[] rules = RulesOf(parts, position);
        int mode = parts.At(position).Int("mode");
        JsonNode reached = mode == PlayAlongPart.PlayAlong ? HighestReached(rules, score) : null;
        bool isLed = rules.Length > 0 && mode is PlayAlongPart.PlayAlong or PlayAlongPart.Prompt;
        return isLed ? (reached ?? rules[0]).Int("index") : Following(parts, position);
    }

    /// <summary>A film, or words to listen to, has ended; there is no score. Their first rule counts.</summary>
    public void GoOnUnscored()
    {
        int mode = ModeOf(curModeIndex);
        // A film's 0 and the words' own number only mean that it goes on.
        int goesOn = mode == PlayAlongPart.Prompt ? curModeIndex : 0;
        int led = PartAt(curModeIndex).At("next").At(0).Int("index", goesOn);
        DealGameData?.Invoke(led == goesOn ? Following(curJsonNode.At("parts"), curModeIndex) : led, mode, 0);
    }

    /// <summary>The same for picture cards, which have no game to call back.</summary>
    /// <returns>A position, or <see cref="End"/> or <see cref="Through"/>.</returns>
    public static int After(JsonArray parts, int position, int score)
    {
        bool goesByRules = GoesByRules(parts, position);
        if (!goesByRules && position == parts.Count - 1) return Through;
        JsonNode[] rules = RulesOf(parts, position);
        // A score that meets no rule takes the first, so that nobody is left standing.
        int next = !goesByRules ? InOrder(parts, position, score)
            : ((score > 0 ? HighestReached(rules, score) : null) ?? rules[0]).Int("index");
        return next >= 0 && next < parts.Count ? next : End;
    }

    bool GoOnInOrder(JsonNode[] next, float score)
    {
        if (curModeIndex == Count - 1) return Finish(false, isShowResult: true);
        int mode = ModeOf(curModeIndex), target = InOrder(curJsonNode.At("parts"), curModeIndex, score);
        bool isLastReached = mode == PlayAlongPart.PlayAlong && HighestReached(next, score)?.Int("index") == End;
        return isLastReached ? Finish(true) : Go(target, mode, ModeOf(target));
    }

    bool GoOnByScore(JsonNode[] next, float score)
    {
        int mode = ModeOf(curModeIndex), first = next[0].Int("index");
        if (next.Length == 1 && first == End && next[0].Int("precent") == 0) return Finish(false);
        if (score <= 0)
            return mode is PlayAlongPart.Video or PlayAlongPart.PlayAlong or PlayAlongPart.Prompt
                && Go(first, ModeOf(first), ModeOf(first));

        bool readsAsWaiting = PartAt(curModeIndex).At("data").Int("part_index") == -1;
        JsonNode reached = readsAsWaiting && mode is not (PlayAlongPart.Waiting or PlayAlongPart.PlayAlong)
            ? null
            : HighestReached(next, score);
        if (reached == null)
        {
            if (GameOver != null) Mark(false, isUpToStandard: true);
            GameOver?.Invoke(true, false);
            return true;
        }
        if (!readsAsWaiting && mode != PlayAlongPart.PlayAlong) return false;
        int target = reached.Int("index");
        if (target != End) return Go(target, readsAsWaiting ? ModeOf(curModeIndex + 1) : PlayAlongPart.PlayAlong, 0);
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
