/*
 * Checks the arithmetic rules of the play-along games by calling them directly, with no scene
 * opened and no state kept between rows. The tempo tables turn a written and an asked tempo into a
 * playback speed and a choice of the slow track; the other rules settle the backing, the score of
 * a run and the height of the keys.
 */
using CSGames;
using Xunit;

namespace Games;

public sealed class PlayAlongRuleTests
{
    /// <summary>
    /// Where the speed is not 1 it is asked / written: 60 / 80 = 0.75, and 70 / 60 = 7 / 6. With an
    /// asked tempo of 0 the speed is 1.
    /// </summary>
    [Theory]
    [InlineData(134, 80, 60, 0.75f, true)]
    [InlineData(134, 50, 55, 1.1f, true)]
    [InlineData(109, 50, 55, 1.1f, false)]
    [InlineData(109, 50, 40, 0.8f, true)]
    [InlineData(109, 65, 60, 1, false)]
    [InlineData(109, 70, 70, 1, false)]
    [InlineData(88, 60, 70, 7 / 6f, false)]
    [InlineData(88, 80, 70, 0.875f, true)]
    [InlineData(88, 80, 50, 1, false)]
    [InlineData(132, 50, 0, 1, true)]
    [InlineData(132, 80, 0, 1, false)]
    [InlineData(132, 65, 52, 0.8f, true)]
    public void A_part_gets_the_speed_and_track_of_its_games_table(int type, int written, int asked, float speed, bool isSlowTrack)
    {
        // The last arm takes whatever is left, so a row with a new type number would be checked
        // against MouthOrgan without complaint.
        TempoTable table = type switch
        {
            134 => TempoChoice.Keyboard,
            109 => TempoChoice.Piano,
            88 => TempoChoice.GrandStaff,
            _ => TempoChoice.MouthOrgan,
        };
        Assert.Equal(new TempoChoice(speed, isSlowTrack), table(written, asked));
    }

    [Theory]
    [InlineData(50, 55, true)]
    [InlineData(50, 40, false)]
    [InlineData(60, 70, true)]
    [InlineData(80, 60, false)]
    public void The_materials_own_track_stands_in_for_a_slow_one_that_is_missing(int written, int asked, bool standsIn) =>
        Assert.Equal(standsIn, TempoChoice.SuitsOwnTrack(written, asked));

    [Theory]
    [InlineData(65, 0, false)]
    [InlineData(50, 50, false)]
    [InlineData(50, 40, true)]
    [InlineData(60, 70, true)]
    [InlineData(70, 55, false)]
    [InlineData(96, 0, true)]
    public void The_keyboard_practice_is_accompanied_at_the_tempos_of_its_table(int written, int asked, bool isAccompanied) =>
        Assert.Equal(isAccompanied, KeyboardPianoAndClockPractice.HasBacking(written, asked));

    /// <summary>
    /// The first three totals fit 55 points for the share of right notes plus 45 for the share in
    /// time: 16 of 20 and 12 of 20 give 44 + 27 = 71. One right note of ten would come to 5.5 that
    /// way, but 20 is expected; a run with nothing counted stays at 0.
    /// </summary>
    [Theory]
    [InlineData(16, 20, 12, 71, "3 4 5 4", 3)]
    [InlineData(30, 30, 0, 55, "2 5 5 3", 3)]
    [InlineData(6, 10, 6, 60, "3 3 5 3", 2)]
    [InlineData(1, 10, 0, 20, "2 2 3 2", 1)]
    [InlineData(0, 0, 0, 0, "2 2 3 2", 1)]
    public void A_run_earns_its_total_and_stars(int right, int counted, int inTime, int total, string stars, int resultStars)
    {
        var score = new PlayAlongScore(right, counted, inTime, inTime);
        Assert.Equal(total, score.totalScore, 0.001f);
        Assert.Equal(stars, $"{score.rhythmStar} {score.pitchStar} {score.completionStar} {score.totalStar}");
        Assert.Equal(resultStars, PlayAlongScore.ResultStars(score.correctNum));
    }

    [Theory]
    [InlineData(1334, 750, false, 230)]
    [InlineData(1200, 1100, false, 114.9f)]
    [InlineData(1600, 900, true, 185)]
    public void The_keys_get_their_share_of_the_screen(float width, float height, bool isShow, float board) =>
        Assert.Equal(board, KeyPlayGame.BoardHeight(width, height, isShow), 0.01f);
}
