/*
 * Checks how RuleControl picks the next part of a lesson after a scored or an unscored one. Both
 * tests build a small JSON lesson, replace the callbacks with recorders and compare what was
 * called. The scored test writes the calls into one string, where three numbers mean DealGameData
 * and "over" or "result" means GameOver.
 */
using CSGames;
using CSUtils;
using Xunit;

namespace Tests.Games;

public class RuleControlTests
{
    /// <summary>
    /// With these steps a score of 50 passes 10 but not 80 and leads to part 2; 90 passes 80 and
    /// its index -1 ends the lesson. A score of 5 reaches neither and ends it too, while exactly 0
    /// plays part 2 with other arguments.
    /// </summary>
    const string Steps = "'next': [{'index': 2, 'precent': 10}, {'index': -1, 'precent': 80}]", Waits = ", 'data': {'part_index': -1}";

    /// <summary>
    /// Without steps the following part comes next, and after the last one, index 2, the result is
    /// shown. An index beyond the parts, such as 7, ends the lesson.
    /// </summary>
    [Theory]
    [InlineData("'mode': 2", 3, 50, "over")]
    [InlineData("'mode': 2", 2, 50, "result")]
    [InlineData("'mode': 2", 0, 50, "1 2 3")]
    [InlineData("'mode': 4, " + Steps, 0, 90, "over")]
    [InlineData("'mode': 4, " + Steps, 0, 50, "2 4 0")]
    [InlineData("'mode': 4, " + Steps, 0, 5, "over")]
    [InlineData("'mode': 4, " + Steps, 0, 0, "2 2 2")]
    [InlineData("'mode': 4, " + Steps + Waits, 0, 50, "2 3 0")]
    [InlineData("'mode': 3, " + Steps, 0, 50, "")]
    [InlineData("'mode': 4", 0, 50, "1 4 3")]
    [InlineData("'mode': 5", 0, 50, "1 5 3")]
    [InlineData("'mode': 4, 'next': [{'index': 7, 'precent': 0}]", 0, 50, "over")]
    public void The_score_decides_what_follows(string first, int running, float score, string expected)
    {
        string heard = "", material = "{'parts': [{" + first + "}, {'mode': 3, 'index': 1}, {'mode': 2, 'index': 2}]}";
        RuleControl rules = new()
        {
            curJsonNode = JsonReading.Parse(material.Replace('\'', '"')),
            curModeIndex = running,
            DealGameData = (index, before, mode) => heard += $"{index} {before} {mode}",
            GameOver = (_, isShowResult) => heard += isShowResult ? "result" : "over",
        };
        // This call also fills heard, so it has to come before the comparison below. It returns
        // false just for the row where no callback is expected.
        Assert.Equal(expected != "", rules.GameOverCallback(score));
        Assert.Equal(expected, heard);
    }

    /// <summary>
    /// A missing rule and index 0 both lead to part 1, the one that follows. Other indexes, -1
    /// included, are handed on as they are.
    /// </summary>
    [Theory]
    [InlineData(1, "", 1)]
    [InlineData(1, "0", 1)]
    [InlineData(1, "2", 2)]
    [InlineData(1, "-1", -1)]
    [InlineData(5, "", 1)]
    [InlineData(5, "0", 1)]
    public void A_film_or_a_prompt_leads_on(int mode, string rule, int expected)
    {
        int next = -1;
        string first = rule == "" ? "" : $$"""{"index":{{rule}}}""";
        RuleControl rules = new()
        {
            curJsonNode = JsonReading.Parse($$"""{"parts":[{"mode":{{mode}},"next":[{{first}}]},{"mode":4},{"mode":4}]}"""),
            DealGameData = (index, _, _) => next = index,
        };
        rules.GoOnUnscored();
        Assert.Equal(expected, next);
    }
}
