/*
 * Checks the way of a score from its text or JSON to laid-out notes, and the order in which its
 * measures are played. Tests of the layout call BGTParse.parseStr first and BGTParse.render next;
 * no score is passed between the two, so render works on what was parsed last and the order
 * matters. Other tests go around this shared state and get a ScoreDocument straight from
 * ScoreText, ScoreFile or ScoreJson. The native records are tested apart from that, by their
 * offsets and by converting a block of memory that Filled builds and Empty inspects.
 */
using System.Runtime.InteropServices;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using MusicEngine.Scores;
using MusicEngine.Synth;
using Xunit;
using Native = com.quorble.BGT.BGTParse_Internal;

namespace Tests.Music;

/// <summary>
/// xUnit runs the classes of one collection one after another. A class that parsed at the same time
/// could replace the current score between parseStr and render.
/// </summary>
[Collection("stage")]
public class ScoreTests
{
    /// <summary>
    /// Three 4/4 measures of 1, 5 and 6 beats: a whole rest, then 4 4 8 8 4, then 4. 8, a triplet
    /// of eighths and 4. A letter gives the sounding pitch without regard to the key, so a plain f
    /// is 65 although G major has an f sharp.
    /// </summary>
    const string Spring = """
        @Stave{\title "春晓"}  @M{\time 4/4 \tempo 60  \key G},`1 `,o;`4 4 8 8 4 `,f e d c b;  `4. 8 8:3 8:3 8:3 4 `,f# f f+a+d' o ~b, c; @L "春 眠 不 觉晓处  处 - 闻"
        """;

    [Fact]
    public void FreedScoresAreLetGoButForTheLastOnes()
    {
        // The references are weak because a list of the scores themselves would keep all 500
        // alive.
        var scores = new List<WeakReference>();
        for (int i = 0; i < 500; i++)
        {
            BGTParse.parseStr(Spring);
            BGTParse.render(new RenderInfor { spaceHeight = 10, baseNoteWidth = 20 }, null);
            BGTParse.bgt_free();
            // The pointer is looked up after bgt_free, so a score that was just freed must still
            // be found; only later scores push it out.
            scores.Add(new WeakReference(ScoreEngine.Find(BGTParse.currentMSRenderPtr())));
        }
        GC.Collect();
        // The last 64 of 500 are the indexes 436 to 499. Both sides are compared as whole
        // sequences, so an older score that stays alive fails the test just as a recent one that
        // is gone.
        Assert.Equal(Enumerable.Range(500 - 64, 64), Enumerable.Range(0, 500).Where(i => scores[i].IsAlive));
    }

    /// <summary>Notes and sign agree, also after the score was stored; a clef that is written stays written.</summary>
    [Theory]
    [InlineData(@"\program 33 \tune 43,38,33,28", 2, false)]
    [InlineData(@"\program 33 \tune 43,38,33,28 \clef 1", 1, true)]
    [InlineData(@"\program 41 \tune 69,62,55,48", 3, false)]
    [InlineData(@"\program 0", 1, false)]
    [InlineData(@"\program 0 \clef 1", 1, true)]
    public void ATrackWithoutAClefHasTheUsualOneOfItsInstrument(string stave, int clef, bool isNamed)
    {
        ScoreDocument score = ScoreText.Parse($"@Stave{{{stave}}} `1 `,o; `1 `,o;");
        // The second round reads what ScoreJson wrote. Program 0 has clef 1 with or without \clef
        // 1, so only NamesClef can tell these two cases apart, and it has to survive the storing.
        foreach (ScoreDocument read in new[] { score, ScoreJson.Parse(ScoreJson.Write(score)) })
            Assert.Equal((clef, clef, isNamed), (read.Tracks[0].Bars[0].Clef, read.Tracks[0].Bars[1].Clef, read.Tracks[0].NamesClef));
    }

    /// <summary>Sizes and places that other components rely on byte for byte.</summary>
    [Theory]
    [InlineData(typeof(Native.NoteRender), 112, "fingerArr", 8, "graceRender", 32, "_octave", 110)]
    [InlineData(typeof(Native.BeatRender), 320, "noteRenderArr", 56, "lyrics", 128, "_isMono", 316)]
    [InlineData(typeof(Native.MeasureRender), 440, "beatRenderArr", 368, "voiceArr", 416, "denominator1", 437)]
    [InlineData(typeof(Native.TrackRender), 888, "measureRenderArr", 368, "stringNum", 528, "__frame_lenArr", 880)]
    [InlineData(typeof(Native.MusicScoreRender), 264, "trackRenderArr", 32, "totalTime", 64, "velocita", 256)]
    [InlineData(typeof(Native.BgtInfor), 88, "tuneArrArr", 64, "totalTime", 72, "key", 80)]
    [InlineData(typeof(Native.RenderInfor), 160, "spaceHeight", 148, "baseNoteWidth", 152, "type", 156)]
    [InlineData(typeof(Native.PercussionInfor), 72, "positionArrArr", 32, "layoutArr", 56, "length", 64)]
    public void RecordsLieInMemoryAsAgreed(Type record, int size, string a, int atA, string b, int atB, string c, int atC)
    {
        // The size notices a field added at the end, which would leave the offsets below
        // unchanged.
        Assert.Equal(size, Marshal.SizeOf(record));
        // The offsets notice fields that changed places, which can leave the size as it was.
        Assert.Equal([atA, atB, atC], new[] { a, b, c }.Select(f => (int)Marshal.OffsetOf(record, f)));
    }

    /// <summary>Whoever adds a field to a record of the app must also see to it that something arrives there.</summary>
    [Fact]
    public void EveryFieldOfAMeasureAndWhatHangsFromItArrives()
    {
        // Depth 8 is the number of pointers that may be followed one after another; it has to
        // reach from the score down to the notes and grace notes.
        var score = BGTParse.convertMusicScoreRender(Filled(typeof(Native.MusicScoreRender), 8));
        MeasureRender measure = score.trackRenderArr[0].measureRenderArr[0];
        BeatRender beat = measure.beatRenderArr[0];

        Assert.Equal([], Empty(measure));
        // A name in the expected list is a field that still has its default after the conversion.
        // The list must match exactly, so it changes when such a field starts to be filled or
        // another one stops.
        Assert.Equal(["voiceNum"], Empty(measure.voiceArr[0]));
        Assert.Equal(["baseFret"], Empty(beat));
        Assert.Equal(["baseFret"], Empty(beat.graceRender));
        Assert.Equal([], Empty(beat.noteRenderArr[0]));
    }

    /// <summary>
    /// Names the public fields that are null or, for value types, equal to their default. Zero
    /// counts as empty, which is why Filled writes 2; an empty string or array counts as arrived.
    /// </summary>
    static IEnumerable<string> Empty(object record) =>
        from field in record.GetType().GetFields()
        let value = field.GetValue(record)
        where value == null || field.FieldType.IsValueType && value.Equals(Activator.CreateInstance(field.FieldType))
        select field.Name;

    /// <summary>
    /// A native record in which each number is 2, each text begins with that, and each run has a filled record and an empty one.
    /// </summary>
    static IntPtr Filled(Type record, int depth)
    {
        // 2048 bytes hold two of the largest record measured above, 2 * 888 = 1776. Two are needed
        // because counts are filled with 2 as well.
        IntPtr block = Marshal.AllocHGlobal(2048);
        // AllocHGlobal leaves old bytes in the block. Zeroing makes untouched pointers null, ends
        // each text after its first character and leaves the second record of a run empty.
        Marshal.Copy(new byte[2048], 0, block, 2048);
        // For a pointer to a pointer only the first slot is set; the next stays null.
        if (record.IsPointer) Marshal.WriteIntPtr(block, Filled(record.GetElementType(), depth - 1));
        else if (record.IsPrimitive || record == typeof(void)) Marshal.WriteByte(block, 2);
        else
            foreach (var field in record.GetFields())
            {
                // The offset is asked from the marshaller, so the bytes land where the native
                // layout has the field, gaps included.
                IntPtr at = block + Marshal.OffsetOf(record, field.Name);
                // One byte at the lowest address reads as 2 in an integer of any width on a
                // little-endian machine. A float becomes a tiny number that is not zero, which is
                // enough for Empty.
                if (!field.FieldType.IsPointer) Marshal.WriteByte(at, 2);
                else if (depth > 0) Marshal.WriteIntPtr(at, Filled(field.FieldType.GetElementType(), depth - 1));
            }
        // At depth 0 the pointers of a record stay null; without that limit a record type that
        // leads back to itself would recurse without end.
        return block;
    }

    /// <summary>
    /// Lays out a text and returns its first track only. Each head puts a count-in measure in front
    /// of the music, and a lineWidth of -1 leaves the track in one line.
    /// </summary>
    static TrackRender LayOut(string text, int heads = 0, float lineWidth = -1)
    {
        BGTParse.parseStr(text, new(heads));
        var score = BGTParse.render(new RenderInfor { spaceHeight = 10, baseNoteWidth = 20, type = 1 }, null, null, lineWidth);
        return score.trackRenderArr[0];
    }

    [Fact]
    public void TextScoreBecomesNotesWordsAndTimes()
    {
        // One head adds four beats in front, so the whole rest is beat 4, the first f is beat 5
        // and the last measure begins with beat 10.
        var track = LayOut(Spring, heads: 1);
        var beats = track.beatRenderArr;

        // Words go to struck notes: rests and the tied b get none and use none up. The dash uses
        // up the chord at beat 12, so the last word lands on beat 15.
        Assert.Equal([null, null, null, null, null, "春", "眠", "不", "觉", "晓", "处", "处", null, null, null, "闻"], beats.Select(b => b.lyrics));
        Assert.Equal([65, 64, 62, 60, 71], beats.Skip(5).Take(5).Select(b => b.pitchArr[0]));
        // A quarter counts 1. The head fills 0 to 4 and the whole rest 4 to 8; the dotted quarter
        // at 12 puts the next eighth at 13.5.
        Assert.Equal([0f, 1, 2, 3, 4, 8, 9, 10, 10.5f, 11, 12, 13.5f], beats.Take(12).Select(b => b.beatOffsetTime));
        // Three eighths in the time of two share one quarter.
        Assert.Equal(1 / 3f, beats[12].beatTime, 4);
        // In G major f is a natural once in the measure, and the f sharp of the next measure needs no sign.
        Assert.Equal((1, 0), (beats[5].noteRenderArr[0].isReset1, beats[10].noteRenderArr[0].isReset1));
        // The f sharp belongs to the key and shows neither sign; the plain f right after it in the
        // same measure needs a natural.
        Assert.Equal((0, 1), (beats[10].noteRenderArr[0].isAsc1, beats[11].noteRenderArr[0].isReset1));
        // The first octave of G major begins on the g above middle c.
        Assert.Equal((3, 0), (beats[9].numbered, beats[9].octave));
        // The c is the fourth step but lies below that g, hence octave -1.
        Assert.Equal((4, -1), (beats[8].numbered, beats[8].octave));
        var last = track.measureRenderArr[3];
        // One triplet: 3 is the kind, 2 the index of its first beat within the measure, and 3 the
        // number of its beats.
        Assert.Equal([3, 2, 3], last.tupletArr.Concat(last.tupletIndexArr).Concat(last.tupletCountArr));
        Assert.Equal(4, BGTParse.getHeadMeasureTime(new() { trackRenderArr = [track] }, 1));
    }

    /// <summary>Screens scroll, search and judge along these arrays and stop without a word when one has a hole.</summary>
    [Theory]
    [InlineData(-1)]
    [InlineData(300)]
    public void LayoutHasNoHoles(float lineWidth)
    {
        // Each of the 8 rounds has three 3/4 measures in both staves, for example 8 8 8 16 16 4 =
        // 0.5 * 3 + 0.25 * 2 + 1 = 3. The staves must stay equally long, as both are compared with
        // the same totalTime.
        string piece = """@Stave{\part 1} @M{\time 3/4 \tempo 90 \key F}"""
            + string.Concat(Enumerable.Repeat("`8 8 8 16 16 4 `,c d e f g a;`2. `,c+e+g;`4 4 8 8 `,o b o c';", 8))
            + """@Stave{\clef 2 \part 1}""" + string.Concat(Enumerable.Repeat("`4 4 4 `,c, e, g,;`8:3 8:3 8:3 2 `,c, d, e, f,;`2. `,o;", 8));
        BGTParse.parseStr(piece);
        var score = BGTParse.render(new RenderInfor { spaceHeight = 10, baseNoteWidth = 20 }, [0, 1], null, lineWidth);

        foreach (var track in score.trackRenderArr)
        {
            var lineOf = track.measureRenderArr.Select(m => track.multipleIndexArr.Count(first => first <= m.measureRenderIndex)).ToArray();
            Assert.Equal(lineWidth > 0, track.multipleLength > 1);
            for (int i = 1; i < track.beatRenderLength; i++)
            {
                var (before, beat) = (track.beatRenderArr[i - 1], track.beatRenderArr[i]);
                bool isNewLine = lineOf[before.measureRenderIndex] != lineOf[beat.measureRenderIndex];
                // Within a line each beat begins where the one before ends; a new line begins
                // again at 0.
                Assert.Equal(isNewLine ? 0 : before.beatOffsetWidth + before.beatWidth, beat.beatOffsetWidth, 2);
                // A line that is followed by another must be stretched to the full width. The last
                // line is not held to this.
                if (isNewLine) Assert.Equal(lineWidth, before.beatOffsetWidth + before.beatWidth, 1);
                // Time runs on over line breaks, unlike the offsets in width.
                Assert.Equal(before.beatOffsetTime + before.beatTime, beat.beatOffsetTime, 3);
                Assert.True(beat.beatWidth > 0 && beat.beatTime > 0 && beat.beatRenderIndex == i);
            }
            Assert.All(track.measureRenderArr, m => Assert.Equal(m.length, m.lineGroupArr.Sum()));
            // Equal counts mean that group numbers are not used again in a later measure.
            Assert.Equal(track.measureRenderArr.Sum(m => m.lineGroupLength),
                track.beatRenderArr.Select(b => b.groupNum).Distinct().Count());
            // Each inner array is a flat run of triples that begin with a track index, so the
            // triples of this track must be as many as its beats.
            Assert.Equal(track.beatRenderLength, track.microBeatIndexArrArr.Sum(t => t.Chunk(3).Count(c => c[0] == track.trackIndex)));
            // 24 measures with three quarters each.
            Assert.Equal(24 * 3, track.tempoRenderLength);
            Assert.Equal(score.totalTime, track.beatRenderArr[^1].beatOffsetTime + track.beatRenderArr[^1].beatTime, 3);
        }
    }

    [Fact]
    public void AStaffThatEndsEarlyRestsInItsOwnClef()
    {
        // The staves have 2, 1 and 1 bars. The shorter ones are filled up to two, and the third
        // shows that the added bar takes clef 2 from its own staff, not clef 1 from the first.
        var score = ScoreFile.Parse("""@Stave{} `1 `,c; `1 `,d; @Stave{\clef 1} `1 `,e; @Stave{\clef 2} `1 `,c,;""");
        Assert.Equal(["1 1", "1 1", "2 2"], score.Tracks.Select(track => string.Join(' ', track.Bars.Select(bar => bar.Clef))));
    }

    [Fact]
    public void EachLineOfAPageHasRoomForWhatStandsOnIt()
    {
        // Eight dashes carry the word to the first note of the third measure, and four dashes
        // carry the chord to the second measure.
        string bars = string.Concat(Enumerable.Repeat("`4 4 4 4 `,c d e f;", 4));
        // The chord of the second measure has frets but no name.
        BGTParse.parseStr($$"""@M{\time 4/4}{{bars}} @L "- - - - - - - - a" @C "- - - - :0,0,0,3" """);
        var paper = new RenderInfor { baseWidth = 250, baseNoteWidth = 35, detMargin = 15, spaceHeight = 22, top = 20, bottom = 50 };
        // The page is so narrow that each measure gets a line of its own, so the index of a line
        // is also that of its measure.
        BGTUtil.layoutMusicScoreRenderToVertical(BGTParse.render(paper, null), paper, out LineRender[] lines, false, 0);

        Assert.Equal([0, 1, 2, 3], lines.Select(line => line.measureStartIndex));
        // The last line has neither word nor chord and serves as the measure of a bare line: the
        // word adds 40 and the chord 115.
        Assert.Equal([100, 115, 40, 0], lines.Select(line => line.lineHeight - lines[3].lineHeight));
        Assert.Equal([0, 1, 0, 0], lines.Select(line => line.chordLength));
    }

    [Fact]
    public void BeamedStemsEndOnOneLineAndClearTheirNotes()
    {
        // In 2/4 the beams break at the quarter: 8 16 16 form one group and 8 8 the next.
        var beats = LayOut("""@M{\time 2/4}`8 16 16 8 8`,c' e' d' g f;""").beatRenderArr;

        Assert.Equal([0, 0, 0, 1, 1], beats.Select(b => b.groupNum - beats[0].groupNum));
        // Rise of the stem ends over their distance. Equal slopes from 0 to 1 and from 1 to 2 put
        // all three ends on one straight line.
        float Slope(int a, int b) => (beats[b].endY - beats[a].endY) / (beats[b].beatOffsetMeasureWidth - beats[a].beatOffsetMeasureWidth);
        Assert.Equal(Slope(0, 1), Slope(1, 2), 3);
        // The factor direction makes the length positive both ways: -1 * (-30) is 30. The limit of
        // 25 is 2.5 times the spaceHeight that LayOut sets.
        Assert.All(beats, b => Assert.True(b.direction * (b.endY - b.startY) >= 25));
        Assert.Equal([-1, -1, -1, 1, 1], beats.Select(b => (int)b.direction));
    }

    [Theory]
    [InlineData("|0 1 2:2", "0 1 2 0 1 2")]
    [InlineData("|0 1v1:2 2v2 3", "0 1 0 2 3")]
    [InlineData("|0 |1:3 2", "0 1 1 1 2")]
    [InlineData("0 1f 2j31", "0 1 2 0 1")]
    [InlineData("0 1s 2j4 3j12 4c 5", "0 1 2 3 1 2 4 5")]
    [InlineData("|0 1v1:2 2v2j1 3", "0 1 0 2 0 2 3")]
    public void RepeatsAndJumpsAreFollowed(string printed, string played)
    {
        // The number that begins each sign is only a label for the reader; it equals the position
        // in the list, and that is what Source is compared with.
        var score = new ScoreDocument { Measures = printed.Split(' ').Select(Measure).ToList() };
        // In "0 1s 2j4 3j12 4c 5" the jump j4 is passed over the first time. Measure 3 then leads
        // back to mark 2 at measure 1, and now j4 leaves measure 2 for mark 4: 0 1 2 3 1 2 4 5.
        Assert.Equal(played, string.Join(' ', PlayOrder.Unroll(score, 0).Select(m => m.Source)));

        // Reads one sign: | begins a repeat, :n ends one that is played n times in all, v is a
        // volta, j a jump, and f, s and c are the marks 1, 2 and 4.
        static Measure Measure(string sign)
        {
            // Returns the whole number behind the mark, so j31 gives 31, and 0 when the mark is
            // absent. A mark without a digit behind it makes int.Parse throw.
            int Number(char mark) =>
                sign.IndexOf(mark) is int at and >= 0 ? int.Parse(string.Concat(sign[(at + 1)..].TakeWhile(char.IsDigit))) : 0;
            int mark = sign.Contains('f') ? 1 : sign.Contains('s') ? 2 : sign.Contains('c') ? 4 : 0;
            return new()
            {
                RepeatStart = sign[0] == '|',
                RepeatEnd = Number(':'),
                Voltas = Number('v') > 0 ? [Number('v')] : null,
                JumpStarts = mark > 0 ? [mark] : null,
                JumpEnds = Number('j') > 0 ? [Number('j')] : null,
            };
        }
    }

    /// <summary>The highest string is drawn above the others: a hand that goes down goes up the page.</summary>
    [Theory]
    [InlineData("v", true, "52 55 60 64")]
    [InlineData("^", false, "64 60 55 52")]
    public void AStrumSoundsTheWayItsArrowPoints(string sign, bool pointsUp, string pitches)
    {
        // Each note is string:fret. The tuning gives 64+0, 59+1, 55+0 and 50+2, that is 64 60 55
        // 52 from string 1 to string 4.
        string text = @"@Stave{\program 24 \tune 64,59,55,50,45,40} `1 `,1:0+2:1+3:0+4:2" + sign + ";";
        BeatRender beat = LayOut(text).beatRenderArr[0];
        Assert.Equal((pointsUp, !pointsUp), (beat.upStroke > 0, beat.downStroke > 0));
        // Only the starts of notes count, and sorting them by time shows which string sounds
        // first.
        var struck = ScoreEvents.Of(new PlayedScore(ScoreFile.Parse(text))).Where(e => e.Kind == NoteEventKind.On && e.Track == 0);
        Assert.Equal(pitches, string.Join(' ', struck.OrderBy(e => e.Time).Select(e => e.Key)));
    }

    [Fact]
    public void JsonKeepsEverything()
    {
        var score = ScoreFile.Parse(Spring);
        // The text has neither a slur nor grace notes, so both are added by hand to pass through
        // the JSON too.
        score.Ranges.Add(new() { Kind = RangeKind.Slur, FromBar = 1, ToBar = 2, ToBeat = 1 });
        score.Tracks[0].Bars[1].Beats[0].Grace = new() { Notes = [new() { Pitch = 62 }] };
        string json = ScoreJson.Write(score);
        // ScoreFile.Parse takes JSON as well as score text. Comparing two written texts spares the
        // score classes an equality of their own.
        Assert.Equal(json, ScoreJson.Write(ScoreFile.Parse(json)));
    }

    /// <summary>
    /// Each case pairs a broken input with a part of its message. In the first, two quarters make 2
    /// where 4/4 asks for 4.
    /// </summary>
    [Theory]
    [InlineData("`4 4 `,c d;", "track 1, bar 1: the notes last 2 quarters, but a 4/4 measure has 4")]
    [InlineData("`4 4 4 4 `,c d e;", "4 durations for 3 notes")]
    [InlineData("`1 `,c", "does not end with ;")]
    [InlineData("""{"format":"score","measures":[{}],"tracks":[{"bars":[{"beats":[{"d":3}]}]}]}""", "tracks 1, bars 1, beats 1: \"d\" must be 1, 2, 4")]
    [InlineData("""{"format":"score","measures":[{}],"tracks":[{"bars":[{"beat":[]}]}]}""", "tracks 1, bars 1 has a name that means nothing here")]
    [InlineData("""{"format":"score","measures":[{""", "this is no JSON")]
    [InlineData("BGT\u0001\u0002", "'B' is not expected here")]
    [InlineData("", "no measure")]
    public void BrokenScoresSayWhatIsWrong(string text, string complaint)
    {
        // GetTempFileName creates the file at once, so the finally block has to delete it even
        // when the assertion fails.
        string path = Path.GetTempFileName();
        try
        {
            File.WriteAllText(path, text);
            // ThrowsAny also accepts types derived from IOException, while any other exception
            // fails the test.
            Assert.Contains(complaint, Assert.ThrowsAny<IOException>(() => BGTParse.parse(path, null)).Message);
        }
        finally { File.Delete(path); }
    }
}
