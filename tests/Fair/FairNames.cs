/*
 * Plays each listed game as a child who goes by what a note is called, and asserts that the game
 * takes the same fixed names whatever the key signature. The theory receives only a game's name;
 * it looks up the FairGame, fills a key into Song and hands both to FairSession.Judge. The play
 * methods then read a name, letter, digit or picture from the running stage, or take the pitch
 * from the score, and work with a number from 1 for do to 7 for si. That number less one indexes
 * names, bells and whiteKeys alike, so the three must keep the same order.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using Games;
using StageEngine;
using Xunit;

namespace Fair;

/// <summary>
/// A child who knows where do, re and mi lie on the staff, the piano and the bells goes by what a game calls its notes. With a song in
/// another key than C that has to be right too.
/// </summary>
[Collection("stage")]
public sealed class FairNames(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>On white keys alone. The question mark stands for one of the keys, which take turns.</summary>
    const string Song = @"@M{\time 4/4 \tempo 96 \key ?}, `1 `,o; `4 4 2 `,g d e; `4 4 2 `,e d g;";
    /// <summary>
    /// The f sharp is 66, which whiteKeys does not hold. A player of this song has to add a sign to
    /// a white key, as Cards does with 65 + 1, or move the whole song, as Echo does.
    /// </summary>
    const string BlackKey = @"@M{\time 4/4 \tempo 96 \key G}, `1 `,o; `4 4 2 `,g f# g; `4 4 2 `,a d g;";
    /// <summary>
    /// Both c (60, 72) and e (64, 76) come in two octaves, so the name alone does not settle the
    /// place and Perch has to read the octave as well.
    /// </summary>
    const string TwoOctaves = @"@M{\time 4/4 \tempo 96 \key C}, `4 4 4 4 `,e c' g c; `2 2 `,a e';";
    /// <summary>The sign stands in the key, and c flat is a white key.</summary>
    const string FlatKey = @"@M{\time 4/4 \tempo 96 \key F}, `1 `,o; `4 4 2 `,g bb cb; `4 4 2 `,a d g;";
    /// <summary>do mi sol do on its strings, of which only two have a fret under a finger.</summary>
    const string Ukulele = @"@Stave{\tune 69,64,60,67} @M{\time 4/4 \tempo 96 \key C}, `1 `,o; `4 4 2 `,3:0 2:0 4:0; `4 4 2 `,1:3 2:1 3:2;";
    static readonly string[] keys = ["G", "F", "D"];
    static readonly string[] names = ["do", "re", "mi", "fa", "sol", "la", "si"];
    /// <summary>
    /// Ring builds object paths from these, so they keep the capitals and the Ti of the bells'
    /// objects, where names has si.
    /// </summary>
    static readonly string[] bells = ["Do", "Re", "Mi", "Fa", "Sol", "La", "Ti"];
    /// <summary>
    /// MIDI pitches of the octave from middle c, so sol, number 5, is whiteKeys[4] = 67.
    /// </summary>
    static readonly int[] whiteKeys = [60, 62, 64, 65, 67, 69, 71];

    /// <summary>
    /// The position of an entry picks its key, so one put in between changes the key of those after
    /// it. An entry with a Write of its own ignores the text it is given and keeps the key of its
    /// own song. Names have to differ, because the theory takes the first that matches.
    /// </summary>
    static readonly FairGame[] games =
    [
        Read(1, round => ShotDown.Shoot(round.Child, round.Notes.Select(NameOf))),
        Read(2, round => Answer(round, questions: 6, inGroup: 2, () => SceneObject.FindComponent<TouchBird>().IsListening, Sing)),
        Read(10, PerchAll),
        Read(10, PerchAll) with { On = "birds of one name in two octaves", Write = _ => new("two octaves", TwoOctaves) },
        Read(1, ShootLetters) with { On = "by letters", Change = ListLetters },
        Read(73, ShootLetters) with { Card = "夜空敲小钟" },
        Read(82, PressCards) with { Card = "看示范弹卡片", Change = FairKeys.Unfilmed },
        Read(84, PressCards) with { Change = Awaiting },
        Cards(83, child => NameIn(child, "Card/Name"), "音符饼干"),
        Cards(115, child => NameIn(child, "Card/Name")),
        Cards(86, _ => NumberedMgr.curMode.number),
        Cards(133, _ => PictureNumber("note-"), change: "PianoToggle"),
        Cards(135, _ => PictureNumber("balloon-"), change: null),
        Read(93, SingFruit) with { Card = "唱歌摘果子", Change = InTurns },
        Read(124, HangNames) with { Card = "花儿认音高" },
        Read(122, Cross) with { Change = entry => entry["games"].AsArray().RemoveAt(1) },
        Read(91, Ring) with { Card = "小钟叮当", On = "a song for a ukulele", Write = _ => new("ukulele", Ukulele) },
        Cards(86, _ => NumberedMgr.curMode.number) with { On = "a song with a black key", Write = _ => new("black key", BlackKey) },
        Cards(133, _ => PictureNumber("note-"), change: "PianoToggle") with { On = "a song with a black key", Write = _ => new("black key", BlackKey) },
        Cards(135, _ => PictureNumber("balloon-"), change: null) with { On = "a song with a black key", Write = _ => new("black key", FlatKey) },
        Read(87, Echo) with { On = "a song with a black key", Write = _ => new("black key", BlackKey) },
    ];

    public static TheoryData<string> Names => [.. games.Select(game => game.Name)];

    [Theory, MemberData(nameof(Names))]
    public void What_a_note_is_called_is_what_counts_in_every_key(string name)
    {
        using FairSession session = new(room);
        // The remainder lets the keys go round: entry 0 is in G, 1 in F, 2 in D and 3 in G again.
        int at = Array.FindIndex(games, game => game.Name == name);
        // Null means that the judge has nothing to object to. In D, for example, the note g would
        // be fa if counted from d, but has to stay sol.
        Assert.Null(session.Judge(games[at], Song.Replace("?", keys[at % keys.Length]), Manner.Exact));
    }

    static FairGame Read(int type, Action<FairRound> play) => new(type, play, Write: text => new("another key", text));

    /// <summary>Answered on the keys of the screen.</summary>
    /// <param name="read">The name on the card, 1 for do up to 7 for si.</param>
    static FairGame Cards(int type, Func<Child, int> read, string card = null, string change = "Bar/Keys") =>
        Read(type, round => FairKeys.Answer(round, change, _ =>
        {
            // A name that is not found reads as 0 and makes the index -1, which throws instead of
            // pressing some other key. The signs of all running texts are added up, so this counts
            // on no more than one card's sign being on the screen: fa with a sharp is 65 + 1 = 66.
            int white = whiteKeys[read(round.Child) - 1];
            round.Child.PressKey(white + SceneObject.FindComponents<Text>().Where(text => text.IsRunning).Sum(SignOf));
        })) with
        { Card = card };

    static int SignOf(Text text) => text.Value switch { "♯" => 1, "♭" => -1, _ => 0 };

    /// <summary>
    /// Capitals do not matter, and an unknown name gives 0, since IndexOf returns -1.
    /// </summary>
    static int NameIn(Child child, string path) => Array.IndexOf(names, child.Read(path).ToLowerInvariant()) + 1;

    /// <summary>The material's picture for each name ends with its number.</summary>
    static int PictureNumber(string picture) => SceneObject.FindComponents<Image>()
        .Where(image => image.IsRunning && image.Sprite?.Name.Contains(picture) == true)
        .Select(image => int.Parse(Path.GetFileNameWithoutExtension(image.Sprite.Name)[^1..]))
        .First();

    static void ListLetters(JsonNode entry)
    {
        entry["isShowName"] = 1;
        // The list is replaced as a whole, so the bullets can carry only these seven letters. They
        // are lower case here, while ShootLetters looks for capitals on the screen.
        entry["noteList"] = new JsonArray([.. "cdefgab".Select(letter => new JsonObject { ["name"] = $"{letter}", ["img"] = "" })]);
    }

    static void ShootLetters(FairRound round)
    {
        List<SceneObject> bullets = round.Child.Find("BulletGrid").getChildren();
        // One letter from each bullet makes a position in this string the position in the list.
        // For a g, NameOf gives 5 and the letter G; if the string is "ECG", bullet 2 is meant, and
        // the digits after "Bullet" in its object's name are what gets shot.
        string letters = string.Concat(bullets.Select(bullet => bullet.GetInChildren<Text>().Value));
        ShotDown.Shoot(round.Child, round.Notes.Select(note =>
            int.Parse(bullets[letters.IndexOf("CDEFGAB"[NameOf(note) - 1])].Name["Bullet".Length..])));
    }

    static void Awaiting(JsonNode entry)
    {
        FairKeys.Parts(3)(entry);
        entry["wait_time"] = 1;
    }

    /// <summary>A strip that waits at each card.</summary>
    static void PressCards(FairRound round)
    {
        Child child = round.Child;
        var strip = SceneObject.FindComponent<MovePicturePlayGameLayer>();
        child.WaitUntil(() => strip.isCollision, "first card", 40);
        child.Tap("PianoToggle");
        for (int card = 1; card <= round.Notes.Count; card++)
        {
            // The key comes from the name on the card and not from the score, which only tells how
            // many cards there are. Waiting afterwards until the collision is over keeps the next
            // turn from answering while the strip still stands at this card.
            child.WaitUntil(() => strip.isCollision, "waiting card");
            child.PressKey(whiteKeys[NameIn(child, $"BeatContentNode/ccNode-{card}/Name") - 1]);
            child.WaitUntil(() => !strip.isCollision, "next card", 12);
        }
    }

    /// <summary>The character sings the first measure.</summary>
    static void InTurns(JsonNode entry) => (entry["startNoteIndexArr"], entry["endNoteIndexArr"]) = (new JsonArray(1), new JsonArray(3));

    static void SingFruit(FairRound round)
    {
        // The character has sung notes 1 to 3, so the child's part leaves out three notes and the
        // first call of ReadNext gives node 4. Each call moves on by one, so it may be called just
        // once for each note, in order.
        int fruit = 3;
        int ReadNext() => NameIn(round.Child, $"ccNode-{++fruit}/SingFruitBeat/Text");
        FairRound answer = round with { Notes = [.. round.Notes.Skip(fruit)] };
        MadeSound.Voice.Follow(answer, () => FairTaps.StaffTime, _ => [whiteKeys[ReadNext() - 1]]);
    }

    /// <summary>
    /// Pitches are in rising order, so a chord goes by its lowest note. Only 60 to 71 have a
    /// number; a black key or another octave gives 0.
    /// </summary>
    static int NameOf(FairNote note) => Array.IndexOf(whiteKeys, note.Pitches[0]) + 1;

    /// <summary>In the words of the question.</summary>
    static int Asked(Child child) => Array.IndexOf(names, child.Read("Ask/Text").Split('“', '”')[1].Replace(High, "")) + 1;
    /// <summary>
    /// Stands in the question before the name of an upper note. Asked takes it out so that the rest
    /// matches names, and Perch looks for it to find the octave.
    /// </summary>
    const string High = "高音";

    static void Answer(FairRound round, int questions, int inGroup, Func<bool> isOpen, Action<Child, int> answer)
    {
        for (int i = 0; i < questions; i++)
        {
            // Goes on between groups only: with six questions in twos that is before the third and
            // the fifth. The text is read after isOpen holds, so that it belongs to the question
            // now open.
            if (i > 0 && i % inGroup == 0) round.Child.GoOn();
            round.Child.WaitUntil(isOpen, "turn");
            answer(round.Child, Asked(round.Child));
        }
    }

    static void Sing(Child child, int name)
    {
        // Counted before the voice begins, as otherwise a bird freed at once would already be in
        // the number and the wait below would not end.
        int free = SceneObject.FindComponent<TouchBird>().correctNum;
        child.Sing(Bells.HertzOf(whiteKeys[name - 1]));
        child.WaitUntil(() => SceneObject.FindComponent<TouchBird>().correctNum > free, "bird set free");
        child.Hush();
    }

    static void PerchAll(FairRound round) =>
        Answer(round, questions: 3, inGroup: 1, () => SceneObject.FindComponent<PutBirdGameTouch>().IsOpen, Perch);

    static void Perch(Child child, int name)
    {
        int octave = child.Read("Ask/Text").Contains(High) ? 1 : 0;
        SceneObject bird = child.Find("ccNode-1/imageNode");
        // Two neighbouring lines give the space, and each step of the scale is half of it. Sol is
        // (5 - 3) / 2 = 1 space above the lowest line, and the upper do (1 - 3 + 7) / 2 = 2.5
        // spaces.
        float bottom = Child.PlaceOf(child.Find("lineNode0")).y, space = Child.PlaceOf(child.Find("lineNode1")).y - bottom;
        // Mi sits on the lowest line.
        child.Drag(bird, new(Child.PlaceOf(bird).x, bottom + (name - 3 + 7 * octave) * space / 2));
        child.Wait(0.4f);
    }

    /// <summary>Each box says where on the staff it belongs.</summary>
    static void Cross(FairRound round)
    {
        Child child = round.Child;
        // The rest before the first note counts too.
        int[] beats = [1, 2, 3, 4, 5, 6];
        child.WaitUntil(() => child.Sees("box_6_0"), "boxes", 30);
        child.Wait(1);
        float HeightOf(string path) => Child.PlaceOf(child.Find(path)).y;
        float mi = HeightOf("pitchLine_0"), space = HeightOf("pitchLine_2") - mi;
        List<string> free = [.. beats.Select(beat => $"boxBg_{beat}_0")];
        foreach (int box in beats.OrderBy(beat => HeightOf($"box_{beat}_0")).ToArray())
        {
            float height = mi + (Array.IndexOf(names, child.Read($"box_{box}_0")) - 2) * space / 2;
            string place = free.MinBy(place => MathF.Abs(HeightOf(place) - height));
            // The song is g d e e d g, so each name has two places at one height. Taking the used
            // one off the list sends the second box to the other.
            free.Remove(place);
            RiverCrossing.DragTo(child, box, place);
        }
    }

    static void Ring(FairRound round)
    {
        const string Panel = "PianoResultRankPanel/View/Buttons/Next";
        // The upper do is 72, outside whiteKeys, and NameOf would give 0 for it, so it gets its
        // own clock by name.
        round.Strike(() => FairTaps.StaffTime, note =>
            [Child.PlaceOf(round.Child.Find("clocks/Clock_" + (note.Pitches[0] == 72 ? "Do_H" : bells[NameOf(note) - 1])))]);
        round.Child.WaitUntil(() => round.Child.Sees(Panel), "result", 40);
        round.Child.Wait(1);
        round.Child.Tap(Panel);
    }

    /// <summary>The monsters sing every song from do.</summary>
    static void Echo(FairRound round)
    {
        var game = SceneObject.FindComponent<CSGames.GWait_PianoGameSnowMonster>();
        round.Child.Tap("PianoToggle");
        round.Child.AnswerNotes(() => game.IsTurn, _ =>
        {
            // Moves a song in G so that g becomes c: 67 gives 60, f sharp 66 gives 71 and d 62
            // gives 67. It fits that key alone, and pitches from 55 up, because the remainder of a
            // negative number is negative.
            foreach (FairNote note in round.Notes) round.Child.PressKey(60 + (note.Pitches[0] - 55) % 12);
        }, 3, 3);
        round.Child.GoOn();
        round.Child.Tap("Buttons/Sure");
    }

    /// <summary>A flower that sounds like a card has its name.</summary>
    static void HangNames(FairRound round)
    {
        Child child = round.Child;
        foreach (FairNote[] row in round.Notes.Chunk(3))
        {
            // Each row holds three notes, and only the first row starts with the song's first
            // note, so the child goes on before every later row.
            if (row[0] != round.Notes[0]) child.GoOn();
            child.WaitUntil(() => child.Find("btn_Voice").Get<Button>().Interactable, "end of the song", 30);
            // The cards are numbered by name and the pots by place: g d e takes cards 5, 2 and 3
            // to pots 0, 1 and 2.
            foreach ((int flower, FairNote note) in row.Index()) child.Drag($"Bottom/{NameOf(note)}", $"Pitch_{flower}/Pot");
            child.Wait(1.3f);
        }
    }
}
