using System.Collections;
using System.Globalization;

namespace CSGames;

// Games that report each question.
public abstract partial class LittleGameBase
{
    /// <summary>The question bank is the host.</summary>
    protected static bool InTestLibrary => CSceneManager.GetCurrentScene().Name == nameof(TestLibraryScene);

    /// <summary>Three for the first attempt, one for the third and all later ones.</summary>
    protected static int StarsAfter(int mistakes) => Math.Max(1, 3 - mistakes);

    /// <summary>For the part that was right, in percent.</summary>
    protected static int StarsFor(int percent) => percent switch { >= 61 and <= 100 => 3, >= 11 and <= 60 => 2, _ => 1 };

    /// <summary>For routines: so many seconds, of which those of a pause don't count.</summary>
    protected IEnumerator Unpaused(float seconds)
    {
        while (seconds > 0)
        {
            yield return null;
            if (!IsPaused) seconds -= Time.Delta;
        }
    }

    /// <summary>Random whole numbers between two bounds. Unless isSame allows repeats, each comes once at most.</summary>
    public static List<int> GetRandom(
        int minNum, bool isIncludeMinNum, int maxNum, bool isIncludeMaxNum, int ResultCount, Random generator, bool isSame)
    {
        (int from, int to) = (isIncludeMinNum ? minNum : minNum + 1, isIncludeMaxNum ? maxNum + 1 : maxNum);
        if (isSame) return [.. Enumerable.Range(0, ResultCount).Select(_ => generator.Next(from, to))];
        int[] numbers = [.. Enumerable.Range(from, Math.Max(0, to - from))];
        generator.Shuffle(numbers);
        return [.. numbers.Take(ResultCount)];
    }

    /// <summary>Points for each question or level, by the seconds that one took on average.</summary>
    protected static int TimeFactor(float seconds) => seconds > 90 ? 60 : seconds > 60 ? 80 : 100;

    /// <summary>
    /// Reports a question that was answered right. The host calls <paramref name="next"/>
    /// when the child goes on; without it this was the last one.
    /// </summary>
    protected void EndQuestion(int mistakes, Action next, int score = 0, string jsonData = "", int passCut = 0, int allCut = 0)
    {
        GameResultInfo result = ResultOf(mistakes, next);
        if (next == null && ApplicationData.Instance.isChallenge) result.mode = ResultMode.ChallengeGoesOn;
        (result.score, result.jsonData, result.passCut, result.allCut) = (score, jsonData, passCut, allCut);
        GameEnd(result);
    }

    /// <summary>The same for games that have more to say.</summary>
    protected GameResultInfo ResultOf(int mistakes, Action next)
    {
        int stars = StarsAfter(mistakes);
        return new()
        {
            isPostToServer = true,
            isShowDefaultPanel = false,
            isCanNext = false,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
            showIntegralTime = showIntegralTime,
            getStar = stars,
            integral = stars,
            isCanNextQuestion = next != null,
            nextQusetion = next,
        };
    }

    /// <summary>Reports a game that is over after one round.</summary>
    protected void EndWithStars(int stars, string jsonData, int mode = ResultMode.Usual) => GameEnd(new GameResultInfo
    {
        getStar = stars,
        integral = stars,
        mode = mode,
        showIntegralTime = showIntegralTime,
        jsonData = jsonData,
        postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
        isShowDefaultPanel = false,
        isCanNext = false,
    });
}
