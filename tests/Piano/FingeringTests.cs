/*
 * Checks the two ways of choosing fingers for piano notes: PianoFingeringProcess, which finds
 * patterns for a list of beats, and PianoFingerProcess, which follows the hands through a rendered
 * score. Track and Score build such scores from short strings, and MidiProcessTests uses them too.
 * Fingers are numbered from 0 to 4, and expected results are written as strings with one group to
 * a beat.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using pianoFinger.code;
using Xunit;

namespace Tests.Piano;

public class FingeringTests
{
    /// <summary>Beats of half a second, like "60 64+67 -"; a dash rests.</summary>
    internal static TrackRender Track(string beats, int instrument = 0)
    {
        // A rest becomes a beat without pitches but keeps its half second, so beat i begins at i ×
        // 0.5 s in any track.
        BeatRender[] made = [.. Pitches(beats).Select(pitches => new BeatRender
        {
            pitchArr = pitches,
            dynamicArr = Array.ConvertAll(pitches, _ => 100),
            noteRenderArr = new NoteRender[pitches.Length],
            beatTime = 0.5f,
        })];
        return new()
        {
            beatRenderArr = made,
            beatRenderLength = made.Length,
            beatTimeOffsetArr = [.. made.Select((_, i) => i * 0.5f)],
            instrument = instrument
        };
    }

    /// <summary>
    /// The length is taken from the first track alone, so at least one track is needed, and a
    /// shorter first track makes the score short.
    /// </summary>
    internal static MusicScoreRender Score(params TrackRender[] tracks) =>
        new() { trackRenderArr = tracks, trackNum = tracks.Length, totalTime = tracks[0].beatRenderLength * 0.5f };

    /// <summary>
    /// "60+64 -" becomes [[60, 64], []]: a chord and a rest.
    /// </summary>
    static int[][] Pitches(string beats) =>
        [.. beats.Split(' ').Select(beat => beat == "-" ? [] : beat.Split('+').Select(int.Parse).ToArray())];

    [Theory]
    [InlineData("60 62 64 65 67", 1, "0 1 2 3 4", "01111")]
    [InlineData("60 62 64 65 67 69 71 72", 1, "0 1 2 0 1 2 3 4", "01121111")]
    [InlineData("48 47 45 43 41", 0, "0 1 2 0 1", "01121")]
    [InlineData("60+72 60+74 60+64+67 60+64+67+72 60+62+64+65+67", 0, "40 - 420 4320 43210", "01000")]
    public void Patterns_finger_a_line(string beats, int direction, string fingers, string statuses)
    {
        // In the scale of eight notes the fourth beat returns to finger 0, and its status is 2.
        // 60+74 spans fourteen semitones and gets no fingers: its entry is null, written here as a
        // dash.
        FingerEntity result = PianoFingeringProcess.calPianoFingering(Pitches(beats), null, direction);
        Assert.Equal(fingers, string.Join(' ', result.fingerIndexArrArr.Select(beat => beat == null ? "-" : string.Concat(beat))));
        Assert.Equal(statuses, string.Concat(result.statusArr));
    }

    [Theory]
    [InlineData("60 62 64 65 67 69 71 72", 0, "0 1 2 3 0 1 2 3", "00001000")]
    [InlineData("60 59 57 55 53 52 50 48", 1, "0 1 2 3 0 1 2 3", "00001000")]
    [InlineData("- 60 72 74", 0, "- 0 0 1", "0060")]
    [InlineData("60 72 71", 0, "0 4 3", "030")]
    [InlineData("60+64 60+67", 0, "13 04", "00")]
    public void Hands_move_through_their_staves(string beats, int hand, string fingers, string moves)
    {
        // The track with instrument 40 stands first yet takes no place in the result: index 0 and
        // 1 are the two piano tracks. Both have the same beats, so the row's hand alone decides
        // which is read.
        FingeringData[] result =
            PianoFingerProcess.ProcessMusicScoreRender(Score(Track("70", 40), Track(beats), Track(beats)), -1, -1)[hand];
        static string Down(FingeringData state) =>
            state.keyArr == null ? "-" : string.Concat(Enumerable.Range(0, 5).Where(i => state.keyArr[i] != 0));
        Assert.Equal(fingers, string.Join(' ', result.Select(Down)));
        Assert.Equal(moves, string.Concat(result.Select(state => state.type)));
    }

    [Fact]
    public void Leaps_and_clusters_up_to_the_ends_of_the_keyboard_stay_on_five_fingers()
    {
        // The fixed seed gives the same beats on each run. A cluster has up to seven neighbouring
        // keys and begins at 102 at the highest, so it ends at 108, the last key.
        Random random = new(7);
        string Beat() => string.Join('+', Enumerable.Range(random.Next(21, 103), random.Next(4) == 0 ? random.Next(2, 8) : 1));
        string beats = "21 108 22 107 " + string.Join(' ', Enumerable.Range(0, 600).Select(_ => Beat()));
        FingeringData[][] hands = PianoFingerProcess.ProcessMusicScoreRender(Score(Track(beats), Track(beats)), -1, -1);
        for (int hand = 0; hand < 2; hand++)
        {
            // Seven keys in a beat must leave five fingers down and not fail; smaller beats use
            // one finger to a key.
            Assert.Equal(Pitches(beats).Select(keys => Math.Min(5, keys.Length)),
                hands[hand].Select(state => state.keyArr.Count(key => key != 0)));
            FingerEntity patterns = PianoFingeringProcess.calPianoFingering(Pitches(beats), null, hand);
            Assert.All(patterns.fingerIndexArrArr.SelectMany(beat => beat ?? []), finger => Assert.InRange(finger, 0, 4));
        }
    }
}
