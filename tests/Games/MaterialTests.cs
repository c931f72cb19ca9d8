/*
 * Plays made-up game materials from opening to posted result, and checks materials that lack a
 * time limit or strings. Each entry of Materials pairs a game type and its JSON with a Play
 * action; Names hands the keys to the theory, which wraps the JSON with Sample, starts it through
 * Open and lets Play steer the Child. ExpectWhole inspects pictures and words before and after the
 * play. The tests share the fixture's one Classroom, so Open clears the journal before a game
 * starts, and a test calls room.Leave when it is done. Small builders such as Repeat, Weight and
 * Bars write the JSON.
 */
using System.Text.RegularExpressions;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

/// <summary>Other teachers' materials bring more, longer and other things than the samples. A child plays them to their end as well.</summary>
[Collection("stage")]
public sealed class MaterialTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// The ${base} stays in the text as it stands: a plain string doesn't fill it, and the $$ raw
    /// strings that take these constants in fill double braces alone. Both end in a slash, so a
    /// file name can follow directly.
    /// </summary>
    const string Puzzle = "${base}/samples/GSimple_Puzzle/", Notes = "${base}/samples/GAnswer_BalanceGame/";

    /// <summary>
    /// Shared by three entries. One of them swaps the path of chime.bgt by Replace; the path of
    /// chime-song.mp3 doesn't contain that text, so the recording stays the same while the score
    /// changes.
    /// </summary>
    const string LowSong = """
        { "passRate": 60, "wxp": 1, "yf": 1, "material_data": [{ "mode": 2,
          "bgt": "${base}/samples/GWait_RhythmPressClockNew2/chime.bgt", "mp3": "${base}/samples/GWait_RhythmPressClockNew2/chime-song.mp3" }] }
        """;

    /// <param name="Games">Its "game_data".</param>
    /// <param name="Play">How a child wins.</param>
    /// <param name="Result">What the service gets then.</param>
    /// <param name="Open">How it is opened, where that is not as homework alone.</param>
    sealed record Material(int Type, string Games, Action<Child> Play, string Result = "getStar=3", string Open = "");

    /// <summary>By what is special about them.</summary>
    static readonly Dictionary<string, Material> Materials = new()
    {
        ["an upright instrument in four parts, a lying one in five"] = new(19,
            $$"""
            { "material_data": [{ "groupName": "西洋管弦乐器", "instrumentArr": [
              { "name": "小提琴", "direction": 1, "spices": [{{Repeat(4, i => Piece("pipa", i % 3))}}] },
              { "name": "长笛", "direction": 0, "spices": [{{Repeat(5, i => Piece("guzheng", i % 3))}}] }] }] }
            """,
            child =>
            {
                // The numbers follow the two instruments of the material: four pieces for the
                // first, five for the second. A change to either "spices" list has to be made here
                // too.
                foreach (int parts in (int[])[4, 5])
                {
                    // Piece(…, i % 3) gives pieces 0 and 3 the same picture, and in the second
                    // instrument 1 and 4 as well. The child still lays each on the place of its
                    // own index.
                    for (int i = 0; i < parts; i++) child.Drag("Tray/" + i, "Places/_" + i);
                    child.Wait(1);
                    child.Tap("Whole/Next");
                    // Just the first instrument is followed by another. After the second, Play
                    // returns and the test itself waits for the result.
                    if (parts == 4) child.GoOn();
                }
            }),
        ["scales with six given notes and ten wide ones to choose from"] = new(4,
            $$"""
            { "count": 6, "material_data": [{{Repeat(6, _ => Note("eighth", 0.5f))}},
              {{Repeat(10, i => Weight(Puzzle + "guzheng", i < 8 ? 4 : 1.5f))}}] }
            """,
            child => Lay(child, 14, 15)),
        ["planets with tall and wide notes of every colour"] = new(34,
            $$"""
            { "count": 6, "material_data": [{{Repeat(6, _ => Weight(Puzzle + "erhu", 0.5f))}},
              {{Repeat(10, i => Weight(Puzzle + "guzheng", i < 8 ? 4 : 1.5f))}}] }
            """,
            child => Lay(child, 14, 15)),
        ["a tune to compose and nobody to perform it"] = new(123,
            """
            { "material_data": [{ "midi_soundfile": "default.sf2", "midi_preset": [{ "name": "唱名", "preset": 12 }],
              "msString": "@M{\\time 2/4 \\tempo 100 \\key C}, `2 `,o; `4 4 `,c c;",
              "noteRanges": [{ "name": "Do", "pitch": 60, "ms": "c" }, { "name": "Re", "pitch": 62, "ms": "d" }],
              "selectOptions": [[]] }] }
            """,
            CreativeMS.Compose),
        ["bar lines in a wide picture, and a tall one of the beats"] = new(16,
            Bars(),
            child => PlaceBarLines.DivideAll(child, [[1]], null),
            "score=100"),
        ["sausages in a wide picture, and a tall one of the plate"] = new(35,
            Bars(),
            child => PlaceBarLines.DivideAll(child, [[1]], null)),
        ["a tall and a wide performer"] = new(23,
            $$"""
            { "material_data": [{ "isNew": true, "countDown": 5, "position": ["1-1", "1-2"], "musicArr": [
              { "music": { "type": "erhu", "url": "{{Puzzle}}erhu-tune.mp3", "spriteArr": ["{{Puzzle}}erhu.png"] } },
              { "music": { "type": "guzheng", "url": "{{Puzzle}}guzheng-tune.mp3", "spriteArr": ["{{Puzzle}}guzheng.png"] } }] }] }
            """,
            child => child.Carry("Content/Guzheng", "Stage1")),
        ["a piano, an erhu and a pipa"] = new(23, Band("piano", "erhu", "pipa"), child => FillStage(child, "Piano", "Erhu", "Pipa")),
        ["bells by other names"] = new(72, Band("sol", "ti"), child => FillStage(child, "Sol", "Ti"), "completed=0"),
        ["twelve tall and wide elves"] = new(29,
            $$"""
            { "material_data": [{ "window": [0, 1, 2, 3, 4, 5, 6], "sprite": [{{Repeat(12, i => $"{i % 2}")}}],
              "spriteUrlArr": ["{{Puzzle}}erhu.png", "{{Puzzle}}guzheng.png"],
              "musicList": [{{Repeat(12, i => $$"""{ "audio": "${base}/samples/GAnswer_LearnStaveGame/do.mp3", "name": "{{i % 7}}" }""")}}] }] }
            """,
            child => LearnStave.Call(child, [.. Enumerable.Range(0, 12).Select(i => i % 7)])),
        ["nine places with long names"] = new(7,
            $$"""
            { "count": 9, "material_data": [{{Repeat(9, i =>
              $$"""{ "left": "西洋管弦乐器第{{i}}组", "right": "${base}/samples/GAnswer_NinePlaceGame/things-{{i + 1}}.png" }""")}}] }
            """,
            child =>
            {
                // The bubbles get five seconds before the first drag; the other material of this
                // type, with four places, is given two.
                child.Wait(5);
                // Entry i holds the words and the picture that belong together, so bubble i on
                // place _i is right nine times, as score=100 demands.
                for (int i = 0; i < 9; i++) child.Drag($"Bubble/{i}", $"_{i}");
                child.Wait(1.2f);
                child.Tap("game3(Clone)/Next");
            },
            "score=100"),
        ["scales with a quarter and its triplet"] = new(4,
            $$"""{ "count": 1, "material_data": [{{Note("quarter", 1)}}, {{Repeat(3, _ => Note("eighth", 0.33f))}}] }""",
            child => Lay(child, 1, 2, 3)),
        ["bar lines whose places touch"] = new(16,
            $$"""
            { "material_data": [{ "music_img": "{{Puzzle}}guzheng.png", "target_area": [{{Repeat(11, i =>
              $$"""{ "x": 0.{{1000 + i * 690}}, "y": 0.2, "width": 0.069, "height": 0.6, "isCorrect": {{(i is 3 or 7 ? 1 : 0)}} }""")}}] }] }
            """,
            child =>
            {
                // Nobody hits the middle.
                foreach ((int line, int place) in ((int, int)[])[(0, 3), (1, 7)])
                    child.Drag(child.Find($"line{line}/line"), Child.PlaceOf(child.Find($"Marks/hint{place}")) - new Vector2(3, 0));
                // Place i begins at 0.1000 + i × 0.0690 and is 0.069 wide, so each ends where the
                // next begins: place 3 covers 0.3070 to 0.3760, where place 4 starts. Places 3 and
                // 7 are the correct ones. A drop three units left of the middle must still count
                // for them and not for a neighbour.
                child.Tap("Sheet/Submit");
            },
            "score=100"),
        ["scales that only eight notes balance"] = new(4,
            $$"""{ "count": 1, "material_data": [{{Note("whole", 4)}}, {{Repeat(8, _ => Note("eighth", 0.5f))}}] }""",
            child => Lay(child, 1, 2, 3, 4, 5, 6, 7, 8)),
        ["scales at sea that only eight notes balance"] = new(103,
            $$"""{ "material_data": [{ "count": 1, "materials": [{{Note("whole", 4)}}, {{Repeat(8, _ => Note("eighth", 0.5f))}}] }] }""",
            child => Lay(child, 1, 2, 3, 4, 5, 6, 7, 8)),
        ["a whole piano with its gaps at the ends"] = new(74,
            $$"""{ "material_data": [[{ "options": [2, 3, 3], "keyboard": [{{Repeat(14, i => $$"""{ "name": {{2 + i % 2}}, "show": {{(i is 0 or 1 or 13 ? 0 : 1)}} }""")}}] }]] }""",
            child =>
            {
                // Two groups further on lies one of the same size.
                Vector2 Place(int group) => Child.PlaceOf(child.Find("BottomKey" + group));
                // Groups of two and three black keys alternate, so groups two apart are evenly
                // spaced and a missing one can be reckoned from two that are shown. With group 2
                // at x = 300 and group 4 at x = 500, group 0 belongs at 2 × 300 - 500 = 100.
                // Groups 0, 1 and 13 are the hidden ones.
                Vector2[] gaps = [2 * Place(2) - Place(4), 2 * Place(3) - Place(5), 2 * Place(11) - Place(9)];
                for (int i = 0; i < gaps.Length; i++)
                {
                    // The options 2, 3, 3 have the same order as the gaps: group 0 lacks two keys,
                    // groups 1 and 13 lack three. Sorting either list alone would break the match.
                    child.Drag(child.Find("TopKey" + i), gaps[i]);
                    child.Wait(0.6f);
                }
            }),
        ["a piano whose first group is missing"] = new(74,
            $$"""{ "material_data": [[{ "options": [2, 2, 3], "keyboard": [{{Repeat(6, i => $$"""{ "name": {{2 + i % 2}}, "show": {{(i is 0 or 3 or 4 ? 0 : 1)}} }""")}}] }]] }""",
            child =>
            {
                // BoxOf gives edges where PlaceOf gives a point. Edges are needed here because two
                // missing groups lie side by side and have no shown neighbours on both sides.
                Rect Box(string part) => Child.BoxOf(child.Find(part));
                // Of the six groups, 1, 2 and 5 are shown and 0, 3 and 4 are missing. Group 2 has
                // two black keys, so its box supplies the width for the missing groups 0 and 4 of
                // that size.
                Rect piano = Box("Inside"), pair = Box("BottomKey2"), last = Box("BottomKey5");
                // The middle between two edges, at the height of the shown pair: edges 100 and 300
                // give x = 200.
                Vector2 Hole(float from, float to) => new((from + to) / 2, pair.Center.y);
                // The last group ends the piano. At the other end there is a hole for two black keys.
                Assert.Equal(last.xMax, piano.xMax, 1f);
                // The space before group 1 has to be as wide as a pair, within 4 units. Without it
                // the first top key would have no place to go.
                Assert.Equal(pair.width, Box("BottomKey1").x - piano.x, 4f);
                // TopKey0 is a two and fills the hole for group 0, between the piano's left edge
                // and group 1.
                child.Drag(child.Find("TopKey0"), Hole(piano.x, Box("BottomKey1").x));
                child.Wait(0.6f);
                // Groups 3 and 4 leave one common hole between group 2 and group 5. Its last
                // stretch, one pair wide, belongs to group 4, the other missing two.
                child.Drag(child.Find("TopKey1"), Hole(last.x - pair.width, last.x));
                child.Wait(0.6f);
                // What is left of the common hole, from the end of group 2 to the beginning of
                // group 4, takes the three of group 3.
                child.Drag(child.Find("TopKey2"), Hole(pair.xMax, last.x - pair.width));
            }),
        ["eight flowers and eight names without pictures"] = new(124,
            """{ "material_data": [{ "bgt": "${base}/samples/GWait_ListenPitchGame/garden.bgt", "perMeasureCount": [8], "bottomButton": [1, 2, 3, 4, 5, 6, 7, 8] }] }""",
            child => ListenPitchGame.Name(child, [1, 2, 3, 3, 2, 1, 1, 3])),
        ["eggs without a height at which they count"] = new(112,
            """{ "material_data": [{ "bgt": "${base}/samples/GRhythm_ChordEggWaterfall/eggs.bgt", "isUseMajor": 1 }] }""",
            child => ChordEggWaterfall.Catch(child, 15),
            "score=150"),
        ["two places that say the same"] = new(7,
            $$"""
            { "count": 4, "material_data": [
              { "left": "弦乐器", "right": "{{Puzzle}}erhu-1.png" }, { "left": "弦乐器", "right": "{{Puzzle}}erhu-2.png" },
              { "left": "弦乐器", "right": "{{Puzzle}}erhu-3.png" }, { "left": "鼓", "right": "{{Puzzle}}erhu-4.png" }] }
            """,
            child =>
            {
                child.Wait(2);
                // The first three entries share the words 弦乐器, and 鼓 stands alone. Bubbles 0, 1
                // and 2 go to places 2, 0 and 1, so each lands on a place with the same words but
                // another index, while bubble 3 stays with its own.
                int[] places = [2, 0, 1, 3];
                for (int i = 0; i < 4; i++) child.Drag($"Bubble/{i}", $"_{places[i]}");
            },
            "score=0"),
        ["a train among several games of a homework"] = new(20,
            $$"""{ "material_data": [{ "groupArr": [{ "instrumentList": [{ "img": "{{Puzzle}}erhu.png", "isTrue": 1 }] }] }] }""",
            child => InstrumentClassify.Carry(child, isRight: true),
            Open: """ "allCount": "1", "jsonData": "${data}" """),
        ["lamps for which nobody chose an arrangement"] = new(12, """{ "material_data": [{}] }""", LearnStave.HangAll),
        ["bullets for do, re, mi, sol and la of another key"] = new(73,
            """
            { "material_data": [{ "bgt": "${base}/samples/GRhythm_ExperienceRhythmGame/pond-cicada-music.bgt",
              "noteList": [{ "name": "c" }, { "name": "d" }, { "name": "e" }, { "name": "g" }, { "name": "a" }] }] }
            """,
            child => ShotDown.Shoot(child, "1515" + "1653" + "231" + "1653" + "231")),
        ["fifteen missing bar lines"] = new(13,
            $$"""
            { "material_data": [{ "bgt": "${base}/samples/GRhythm_BodyPercussion/bridge-music.bgt",
              "line_index_arr": [{{Repeat(15, i => $"{i + 1}")}}] }] }
            """,
            child =>
            {
                // Fifteen bar lines don't get dragged from one view of the staff, so the scroll
                // view is kept and moved before each of them.
                var staff = SceneObject.FindComponent<DragMNCommonLayer>().GetScrollViewNode().Get<ScrollView>();
                PutAll(right: 14);
                // Back to the beginning of the staff, away from the wrong line at its end. Without
                // this the hint could be in view although nothing had scrolled to it.
                staff.NormalizedPosition = Vector2.zero;
                child.Tap("BottomButton");
                child.Wait(3.5f);
                // The hint has to lie within the width of the screen 3.5 seconds after the check,
                // which shows that the staff has moved to the mistake.
                Assert.InRange(Child.PlaceOf(child.Find("OnStaff/Hint")).x, 0, Platform.ScreenWidth);
                child.Tap("BottomButton");
                child.Wait(0.6f);
                // Goes through all fifteen once more, now with the last one right too, before the
                // final tap on the button.
                PutAll(right: 15);
                child.Tap("BottomButton");

                // Lays every line in order; those up to the given number go to the right place and
                // the rest to a wrong one.
                void PutAll(int right)
                {
                    for (int line = 1; line <= 15; line++)
                    {
                        staff.NormalizedPosition = new((line - 1) / 14f, 0);
                        child.Wait(0.1f);
                        DragBarLine.Put(child, line, isRight: line <= right);
                    }
                }
            },
            "score=100"),
        ["a final bar line counted among the missing ones, and one named twice"] = new(13,
            """
            { "material_data": [{ "bgt": "${base}/samples/GAnswer_DragBarLineGame/two-tigers.bgt", "line_index_arr": [1, 1, 2, 3, 4] }] }
            """,
            child =>
            {
                // The list has five entries but just three lines are to be laid: 1 is named twice
                // and counts once, and 4 is the final bar line, which isn't missing.
                for (int line = 1; line <= 3; line++) DragBarLine.Put(child, line, isRight: true);
                child.Tap("BottomButton");
            },
            "score=100"),
        ["a tune for black keys on white ones"] = new(85,
            """
            { "material_data": [{ "itemList": [{ "bgt": "${base}/samples/GAnswer_DragBarLineGame/little-bee.bgt" }] }] }
            """,
            child =>
            {
                // The layer is kept because its list of turns tells when the next note is due.
                var game = SceneObject.FindComponent<ExperienceRhythmGameLayer>();
                for (int note = 0; note < 10; note++)
                {
                    // Turn grows with the notes, so a count above 3 means that the turn with index
                    // 3 has begun. This keeps the child from tapping twice for one note.
                    child.WaitUntil(() => game.Turn.Count > note, "note");
                    // 按白键 asks for a white key, and pitch 60 is one. With any other request the
                    // child taps nothing and waits for the next turn.
                    if (child.Read("Ask").Contains("按白键")) child.Tap(child.Find("Keyboard").Get<KeyboardManager>().GetKeyForPitch(60).Object);
                }
            }),
        ["a tune for black keys beyond those on the screen"] = new(85,
            """
            { "material_data": [{ "itemList": [{ "bgt": "${base}/samples/GRhythm_ExperienceRhythmGame/pond-cicada-music.bgt" }] }] }
            """,
            child =>
            {
                var game = SceneObject.FindComponent<ExperienceRhythmGameLayer>();
                for (int note = 0; note < 18; note++)
                {
                    child.WaitUntil(() => game.Turn.Count > note, "note");
                    // The finger goes to where Lamp1 is at this moment and not to a key of a known
                    // pitch, so the right key is met wherever it stands on the screen.
                    Fair.FairKeys.Hold(child, [Child.PlaceOf(child.Find("Lamp1"))]);
                }
                // Checked in addition to the stars that the theory waits for: all 18 notes were
                // held, so the share must be whole.
                child.Reports("percentage=1");
            }),
        ["a wide picture in two rows of six"] = new(44,
            $$"""
            { "material_data": [{ "countdown": 600, "finishImg": "{{Puzzle}}guzheng.png",
              "imgList": [{{Repeat(12, i => $$"""{ "img": "{{Puzzle}}guzheng-{{i % 3 + 1}}.png" }""")}}] }] }
            """,
            child => ExchangePuzzle.PutTogether(child, 6, rows: 2),
            "pass_cut=1"),
        ["sixteen colours"] = new(40,
            $$"""{ "material_data": [{ "mainImg": "{{Puzzle}}guzheng.png", "colors": [{{Repeat(16, i => Quoted(Green(i)))}}] }] }""",
            child =>
            {
                // Green wrote the colours of the material and gives the names of their objects
                // here as well, so the two can't drift apart.
                for (int i = 0; i < 16; i++) child.Tap("ColorGroups/" + Green(i));
                child.Tap("EndBtn");
                child.Wait(1);
                child.Tap("ResultPanel/ContinueBtn");
            },
            "getStar=-1"),
        ["a tune with six options"] = new(38,
            $$"""
            { "material_data": [{ "type": "0", "audioLeft": "{{Puzzle}}erhu-note-1.mp3", "answer": 0,
              "options": [{{Repeat(6, i => Quoted("乐器演奏的音色不一样" + i))}}] }] }
            """,
            child => child.Tap(child.Find("PanelOptions").Transform.Child(0).Object),
            "getStar=-1"),
        ["small bells for a song around middle c"] = new(70, LowSong,
            child =>
            {
                child.WaitForMusic();
                // The bell drawn at the note has to be higher on the screen than the top of the
                // large bell of the same name, or the two would cover each other.
                Assert.True(Child.PlaceOf(child.Find("ccNode-1/RhythmClockNodePar/Clock_Do")).y > Child.PlaceOf(child.Find("clocks/Clock_Do/top")).y);
                child.TapBells();
                // The colour is read from the strip itself. No part of the strip in that colour
                // after the song means that no beat was counted as missed.
                Color missed = child.Strip().WrongBeatColor;
                Assert.DoesNotContain(child.Strip().Object.GetAllInChildren<SpriteRenderer>(), part => part.Color == missed);
            },
            "getStar=3 score=130"),
        ["note heads for a song where the bells sound"] = new(70,
            LowSong.Replace("GWait_RhythmPressClockNew2/chime.bgt", "GRhythm_RhythmPressClock/chime.bgt"),
            child =>
            {
                child.WaitForMusic();
                // The height of the pause control is the upper bound: no part of the strip may
                // stand above it, however high the notes of the song are.
                float pause = Child.PlaceOf(child.Find("PlayCtrl")).y;
                Assert.DoesNotContain(child.Strip().Object.GetAllInChildren<SpriteRenderer>(), part => Child.PlaceOf(part.Object).y > pause);
                child.TapBells();
            },
            "getStar=3 score=130"),
        ["real bells for a song around middle c"] = new(70, LowSong, child => child.RingBells(), "getStar=3 score=130"),
        ["a bell for each note of the scale"] = new(72,
            $$"""
            { "material_data": [{ "countDown": 5, "position": ["1-1"], "musicArr": [{{Repeat(7, i =>
              $$"""{ "music": { "type": "{{"do re mi fa so la si".Split(' ')[i]}}", "url": "${base}/samples/GSimple_MusicSynthesis/do.mp3" } }""")}}] }] }
            """,
            child => child.Carry("Content/Si", "Stage1"),
            "completed=0"),
        ["twelve performers who are still in reach in the fourth round"] = new(23,
            $$"""
            { "material_data": [{ "isNew": true, "speed": 0.3, "countDown": 3, "position": ["1-1"], "musicArr": [{{Repeat(12, i => $$"""
              { "music": { "type": "Player{{i}}", "url": "${base}/samples/GSimple_MusicSynthesis/drum.mp3",
                "spriteArr": ["${base}/samples/GSimple_MusicSynthesis/drummer-1.png"] } }
              """)}}] }] }
            """,
            child =>
            {
                // Rounds 1 to 3 pass without a performer being carried; each ends in the panel
                // whose Again button starts the next. The child plays in the fourth, where Player0
                // must still be within reach.
                for (int round = 1; round < 4; round++)
                {
                    SceneObject again = child.Find("LessonCompleteNewPanel2/View/Again");
                    child.Wait(0.5f);
                    child.Tap(again);
                }
                child.Carry("Content/Player0", "Stage1");
                // The carry alone could have missed, so the performer must also be found on the
                // stage.
                Assert.True(child.Sees("Stage1/Player0"));
            }),
        ["a photo without a frame"] = new(54, """{ "material_data": [{ "inviteText": "来听音乐会！" }] }""",
            child =>
            {
                child.Wait(1.5f);
                child.Tap("btns/take");
                child.Tap("btns/goon");
            }),
        ["addresses copied with a blank"] = new(63,
            $$"""
            { "material_data": [{ "answer": 1, "topic_request": "", "topic_main": " {{Puzzle}}erhu-note-1.mp3",
              "options": [" {{Puzzle}}erhu.png", " {{Puzzle}}guzheng.png"] }] }
            """,
            child => ChoiceGame.Answer(child, [1]),
            "completed=0"),
        ["four instruments of two characters"] = new(63,
            """{ "material_data": [{ "answer": 1, "topic_request": "哪一个？", "options": ["琵琶", "二胡", "笛子", "古筝"] }] }""",
            child =>
            {
                // Two characters are to stand side by side. With wrapping on, a narrow box could
                // put them below each other.
                Assert.False(child.Find("Option0/Text").Get<Text>().Wrap);
                ChoiceGame.Answer(child, [1]);
            },
            "completed=0"),
        ["a right card that names its answer once"] = new(3,
            """{ "rate": 60, "count": 1, "material_data": [{ "status": "true", "topic": "它有四根弦", "answer": "小提琴" }] }""",
            child =>
            {
                // The card's status is true, so a swipe to false is the mistake that brings up the
                // right answer.
                CardGame.Swipe(child, isTrue: false);
                child.Wait(1.7f);
                // Compared as a whole and not with Contains, so an answer written twice would
                // fail.
                Assert.Equal("小提琴", child.Read("RightAnswer/Words"));
                child.Tap("BGImg/promptImg");
                child.Wait(0.8f);
                // After the prompt is tapped away the same card is answered rightly, which ends
                // the game.
                CardGame.Swipe(child, isTrue: true);
            },
            "completed=0"),
        ["a dance of any length"] = new(108,
            """{ "material_data": [{ "demo_video_url": "${base}/samples/GShow_BodyRhythm/body-demo.mp4" }] }""",
            child => BodyRhythmPanel.Move(child)),
        ["numbers written as texts"] = new(55,
            """
            { "material_data": [{ "selectList": [{ "answer": "1",
              "options": [{ "type": "-1", "option": "鼓" }, { "type": "-1", "option": "小提琴" }] }] }] }
            """,
            child =>
            {
                child.Wait(1);
                // The answer is the text "1" and not the number 1. It still has to mean the second
                // option, counted from 0.
                child.Tap("PanelOptions/Option1");
            }),
    };

    /// <summary>
    /// Calls entry with 0 to count - 1 and puts a comma between the results but none after the
    /// last, as JSON demands: Repeat(3, i =&gt; $"{i + 1}") gives 1, 2, 3.
    /// </summary>
    static string Repeat(int count, Func<int, string> entry) => string.Join(", ", Enumerable.Range(0, count).Select(entry));

    /// <summary>
    /// Adds the quotes and escapes nothing, so the text must hold neither a quote nor a backslash.
    /// </summary>
    static string Quoted(string text) => $"\"{text}\"";
    /// <summary>
    /// Sixteen steps of green as two hex digits: 0 gives #000000, 10 gives #00A000 and 15 gives
    /// #00F000. From 16 on there would be three digits and no valid colour.
    /// </summary>
    static string Green(int i) => $"#00{i * 16:X2}00";

    /// <summary>
    /// Callers count from 0 and the picture files from 1, so Piece("pipa", 2) names pipa-3.png and
    /// pipa-place-3.png.
    /// </summary>
    static string Piece(string instrument, int i) =>
        $$"""{ "realImg": "{{Puzzle}}{{instrument}}-{{i + 1}}.png", "outlineImg": "{{Puzzle}}{{instrument}}-place-{{i + 1}}.png" }""";

    /// <summary>
    /// Takes a bare picture name and looks for it among the notes; Weight adds the ending .png.
    /// </summary>
    static string Note(string picture, float beats) => Weight(Notes + picture, beats);
    /// <summary>
    /// The invariant culture writes 0.5 with a point. A computer set to a decimal comma would
    /// otherwise write 0,5 and spoil the JSON.
    /// </summary>
    static string Weight(string picture, float beats) => FormattableString.Invariant($$"""{ "url": "{{picture}}.png", "value": {{beats}} }""");

    /// <summary>
    /// The players differ in type alone and share one tune. None has a "spriteArr", so the game has
    /// to find a figure for each type by itself.
    /// </summary>
    static string Band(params string[] players) => $$"""
        { "material_data": [{ "countDown": 5, "position": ["1-1", "1-2", "2-2"], "musicArr": [{{Repeat(players.Length, i =>
          $$"""{ "music": { "type": "{{players[i]}}", "url": "{{Puzzle}}erhu-tune.mp3" } }""")}}] }] }
        """;

    static void FillStage(Child child, params string[] players)
    {
        // The last player goes to the second stage and the others to the first: of Piano, Erhu and
        // Pipa, Pipa stands on Stage2. Players are compared by name, so the names have to differ.
        foreach (string player in players) child.Carry("Content/" + player, player == players[^1] ? "Stage2" : "Stage1");
    }

    /// <summary>
    /// The three areas begin at 0.2, 0.4 and 0.6, and i % 2 makes the middle one correct, which is
    /// the [[1]] that callers hand to DivideAll. A fifth area would be written 0.10 and land at the
    /// left.
    /// </summary>
    static string Bars() => $$"""
        { "material_data": [{ "music_img": "{{Puzzle}}guzheng.png", "beat": "{{Puzzle}}erhu.png", "target_area": [{{Repeat(3, i =>
          $$"""{ "x": 0.{{i * 2 + 2}}, "y": 0.2, "width": 0.05, "height": 0.6, "isCorrect": {{i % 2}} }""")}}] }] }
        """;

    /// <summary>
    /// The numbers are positions in "material_data", the given notes included. With six given ones,
    /// 14 and 15 are the last two of the ten to choose from, and 2 × 1.5 balances 6 × 0.5. In the
    /// same way eight notes of 0.5 balance a whole of 4, and three of 0.33 come to 0.99 against 1.
    /// </summary>
    static void Lay(Child child, params int[] notes)
    {
        child.Wait(1.8f);
        foreach (int note in notes) BalanceGame.Lay(child, note);
    }

    /// <summary>A sample of that type with these games.</summary>
    internal static string Sample(int type, string games, string open = "") =>
        $$"""
        { "open": { {{open}} }, "data": { "materials": [
          { "id": {{type}}99, "type": "game", "game_type": {{type}}, "game_group": { "game_data": [{{games}}] } }] } }
        """;

    /// <summary>
    /// Hands over the keys alone, as the theory's argument is a string; the test looks the Material
    /// with its Play action up again.
    /// </summary>
    public static IEnumerable<object[]> Names => Materials.Keys.Select(name => new object[] { name });

    /// <summary>
    /// Returns when the game runs or when it was refused, so a caller has to look at room.Refusal
    /// before it plays.
    /// </summary>
    Child Open(string sample)
    {
        room.Enter();
        // A fixed seed gives the same shuffles at each run, so a failure can be repeated.
        RandomSource.Seed(1);
        room.Journal.Clear();
        GameCatalog.OpenSample(sample);
        // Waiting for the game alone would run into the time limit with a refused material. The
        // pattern is false while there is no game yet.
        room.Child.WaitUntil(() => room.Refusal != null || SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game");
        room.Child.Wait(0.5f);
        return room.Child;
    }

    /// <summary>Pictures of the material have their own shape and colours, and its words stay in their places.</summary>
    static void ExpectWhole(string games)
    {
        static bool IsWhole(Image image)
        {
            // Both sizes are needed, since the box may have any size as long as its proportions
            // are those of the picture.
            Vector2 picture = image.Sprite.Pixels.Size, box = image.Rect.LocalRect.Size;
            // The alpha is set to 1 first, so a faded picture passes and a tinted one fails. The
            // quotient compares proportions: a picture of 200 × 100 gives 1 in a box of 100 × 50,
            // but 0.83 in one of 100 × 60, which is more than 5 percent off.
            return image.Color with { a = 1 } == Color.white
                && (image.PreserveAspect || MathF.Abs(box.x * picture.y / (box.y * picture.x) - 1) < 0.05f);
        }

        // Measures a text in its box. The size may be changed for that, so it is noted first.
        static bool Fits(Text text)
        {
            int size = text.Size;
            // A text with BestFit may shrink, so it fails only if it's too big even at its
            // smallest size.
            if (text.BestFit) text.Size = text.MinSize;
            Vector2 box = text.Rect.LocalRect.Size;
            // A wrapped text grows downwards and is measured by its height; one that doesn't wrap
            // grows sideways and is measured by its width.
            bool fits = text.Wrap ? text.PreferredHeight <= box.y : text.PreferredWidth <= box.x;
            // Without this the text would stay at its smallest size in the game and in the
            // pictures taken later.
            text.Size = size;
            return fits;
        }

        // A slash in a sprite's name marks a picture that came from the material. Images without a
        // sprite drop out through the comparison with true, and what is left is listed by name for
        // the failure message.
        Assert.Empty(SceneObject.FindComponents<Image>()
            .Where(image => image.IsRunning && image.Sprite?.Name.Contains("/") == true && !IsWhole(image))
            .Select(image => $"{image.Name}: {image.Sprite.Name}"));
        // A text counts if it stands in the JSON as a whole value in quotes. Words that the game
        // has put together or written itself aren't measured.
        Assert.Empty(SceneObject.FindComponents<Text>()
            .Where(text => text.IsRunning && text.Value != "" && games.Contains($"\"{text.Value}\"") && !Fits(text))
            .Select(text => text.Value));
    }

    /// <summary>
    /// Runs once for each material: open, look, play, look again, then wait for the result.
    /// </summary>
    [Theory, MemberData(nameof(Names))]
    public void A_child_can_see_reach_and_finish(string name)
    {
        Material material = Materials[name];
        Child child = Open(Sample(material.Type, material.Games, material.Open));
        // Open also returns after a refusal. Checked here, it fails with its reason and not later
        // with a missing object.
        Assert.Null(room.Refusal);
        room.TakePicture(name);
        ExpectWhole(material.Games);
        material.Play(child);
        // Looks again because the play may have brought up pictures and words that weren't there
        // at the beginning.
        ExpectWhole(material.Games);
        // Result is added to what each game has to post. Where Result is completed=0 it repeats
        // the first part and so asks for nothing more.
        child.WaitUntil(() => Classroom.HasPosted("completed=0 isCanNextQuestion=False " + material.Result), "result");
        room.TakePicture(name + ", done");
        room.Leave();
        // Checked after leaving, so that faults on the way out count as well.
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// The child does nothing in these games, so a result can come only from time running out by
    /// itself.
    /// </summary>
    [Theory]
    [InlineData(28)]
    [InlineData(38)]
    [InlineData(44)]
    [InlineData(46)]
    [InlineData(56)]
    [InlineData(60)]
    [InlineData(69)]
    public void A_material_without_a_time_limit_gets_a_usual_one(int type)
    {
        string sample = File.ReadAllText(GameCatalog.Find(type).File);
        // Cuts "countdown" or "count_down" with its number and a comma behind it out of the
        // sample. The pattern begins with a blank, so it finds the entry only where a blank stands
        // before it.
        Child child = Open(Regex.Replace(sample, """ "count_?down": \d+,?""", ""));
        Assert.Null(room.Refusal);
        // Waits up to 190 seconds for the result, far longer than the other waits here.
        child.WaitUntil(() => room.Journal.For("play_score").Any(), "end of the time", 190);
        room.Leave();
    }

    /// <summary>
    /// The material has a score that exists but holds no strings, so the game must be refused and
    /// not begin with an empty tablature.
    /// </summary>
    [Theory]
    [InlineData(47)]
    [InlineData(48)]
    [InlineData(65)]
    [InlineData(117)]
    [InlineData(139)]
    public void A_score_without_strings_is_no_tablature(int type)
    {
        Open(Sample(type, """{ "material_data": [{ "modultType": 1, "bgt": "${base}/samples/GSimple_PuzzleMusical/stars.bgt" }] }"""));
        Assert.NotNull(room.Refusal);
        room.Leave();
    }
}
