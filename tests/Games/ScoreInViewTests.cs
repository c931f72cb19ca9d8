/*
 * Puts ordinary scores into the sample lessons of many games and checks that they are drawn
 * legibly and asked for correctly. Open writes a score to a temporary folder, lets the classroom's
 * service serve it, points the sample at it and starts the game. The layout test then finds clefs,
 * key signs and notes by the endings of their object names and compares their boxes on the screen.
 * The other tests play the scores and check stars, the number of notes, timing or the names sung.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using CSAppScripts;
using StageEngine;
using Tests.Foundation;
using Xunit;

namespace Games;

/// <summary>Ordinary scores, such as any teacher writes, in games that lay them out in a way of their own.</summary>
[Collection("stage")]
public sealed class ScoreInViewTests(Classroom room) : IClassFixture<Classroom>, IDisposable
{
    /// <summary>What lies highest or lowest comes first, so that the first picture shows it.</summary>
    static readonly Dictionary<string, string> scores = new()
    {
        ["sharps"] = Score("E", "`1 `,o; `4 4 4 4 `,e f# g# a; `4 4 2 `,b g# e;"),
        ["flats"] = Score("Ab", "`4 4 4 4 `,a ab g eb; `4 4 2 `,f g ab;"),
        ["five-flats"] = Score("Db", "`4 4 4 4 `,d db f ab; `4 4 2 `,g gb db;"),
        ["bass"] = Score("C", "`1 `,o; `4 4 2 `,g,, e,, c,,; `4 4 4 4 `,c, e, g, c,;", clef: 2),
        ["high"] = Score("C", "`1 `,o; `4 4 2 `,e'' c'' a'; `4 4 4 4 `,c' e' g' c'';"),
        ["key of d"] = Score("D", "`1 `,o; `4 4 4 4 `,f# g a b; `4 4 4 4 `,f#' g' g, f;"),
        ["low"] = Score("C", "`1 `,o; `4 4 4 4 `,g, c e f;"),
        ["piano"] = Score("C", "`1 `,o; `4 4 4 4 `,c c g g; `4 4 2 `,a a g;") + LeftHand,
        ["voice"] = Score("C", "`1 `,o; `4 4 4 4 `,c c g g; `4 4 2 `,a a g;", program: 52)
            + "@Stave{\\program 0}\n`1 `,o; `1 `,c'+e'; `1 `,c'+f';" + LeftHand,
        ["flute"] = Score("C", "`1 `,o; `4 4 4 4 `,e' f' e' f'; `4 4 2 `,e' f' e';", program: 73)
            + "@Stave{\\program 0}\n`1 `,o; `4 4 4 4 `,c c g g; `4 4 2 `,a a g;\n@L \"一 闪 一 闪 亮 晶 晶\"\n" + LeftHand,
        ["held"] = Score("C", "`4 4 4 4 `,c' d' ~d' o; `2 4 4 `,e' o c';"),
        ["two-hands"] = Score("E", "`1 `,o; `4 4 4 4 `,e f# g# a; `4 4 2 `,b g# e;") + LeftHand,
    };

    /// <summary>
    /// A second staff for the scores it's appended to. Its three bars match their three, the first
    /// being a whole rest.
    /// </summary>
    const string LeftHand = "@Stave{\\program 0 \\clef 2}\n`1 `,o; `2 2 `,c,+g, c,+g,; `2 2 `,c,+g, c,+g,;";

    /// <summary>
    /// Builds one staff with its header; LeftHand or further staves are simply added to the end of
    /// the string.
    /// </summary>
    static string Score(string key, string notes, int clef = 1, int program = 0) =>
        $"@Stave{{\\program {program} \\clef {clef}}}\n@M{{\\time 4/4 \\tempo 96 \\key {key}}},\n{notes}\n";

    /// <summary>
    /// xUnit creates the class anew for each test case, so every case writes to its own folder and
    /// Dispose removes it.
    /// </summary>
    readonly TempFolder folder = new();
    Child Child => room.Child;

    public void Dispose() => folder.Dispose();

    /// <summary>
    /// Starts the card's own sample with its score swapped, so the rest of the lesson stays as the
    /// catalog has it. The score must be a key of the dictionary above, as it also names the file.
    /// </summary>
    void Open(int type, string card, string score)
    {
        room.Enter();
        File.WriteAllText($"{folder.Path}/{score}.bgt", scores[score]);
        room.Service.AddFolder("view", folder.Path);
        string text = File.ReadAllText(GameCatalog.Find(type, card).File);
        // Swaps the value of each "bgt" or "bgtUrl" and keeps the key through $1. The pattern has
        // no group called base, so Regex leaves ${base} in the replacement as plain text, in the
        // form the samples use for the service address.
        JsonNode sample = JsonNode.Parse(Regex.Replace(text, "(\"bgt(Url)?\": *)\"[^\"]*\"", $"$1\"${{base}}/view/{score}.bgt\""));
        JsonNode entry = sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0];
        // Only two-hands asks for the large staff; the others clear the flag in case the sample
        // sets it.
        entry["is_max_stave"] = score == "two-hands" ? 1 : 0;
        // No film comes first.
        if (entry["parts"]?[0]["mode"] != null) entry["parts"] = JsonNode.Parse("""[{"mode":4,"next":[{"index":-1}]}]""");
        GameCatalog.OpenSample(sample.ToJsonString());
    }

    /// <param name="paper">What the notes have to lie on; else it is the screen.</param>
    [Theory]
    [InlineData(93, "来视唱啦", "sharps flats bass high low")]
    [InlineData(109, "双手弹小星星", "piano sharps flats")]
    [InlineData(132, "口风琴", "piano sharps flats")]
    [InlineData(134, "跟着谱子弹", "piano sharps flats")]
    [InlineData(138, "钢琴陪练", "piano five-flats")]
    [InlineData(138, "双手陪练", "two-hands")]
    [InlineData(91, "小钟叮当", "sharps flats")]
    [InlineData(96, "来吹奏啦", "sharps flats")]
    [InlineData(13, "一首小节线", "sharps flats")]
    [InlineData(110, "峡谷滑索", "piano sharps bass")]
    [InlineData(135, "彩色琴键", "piano")]
    [InlineData(122, "音乐过河", "bass")]
    [InlineData(119, "唱飞小鸟", "bass")]
    [InlineData(2, "低音泡泡鸟", "sharps flats")]
    [InlineData(15, "篝火鼓手", "high", "Sheet")]
    public void A_score_can_be_read_in_the_first_picture(int type, string card, string names, string paper = null)
    {
        foreach (string name in names.Split(' '))
        {
            Open(type, card, name);
            // Type 135 draws no clef, so its layer is awaited instead.
            Child.WaitUntil(() => type == 135 ? Child.Sees("mnLayer") : Pieces("celfNode").Any(), "clef");
            Child.Wait(3);
            room.TakePicture($"{type} {card} {name}");

            int staves = name == "two-hands" ? 2 : 1;
            Assert.Equal(staves == 2, Child.Sees("part2ContentNode"));
            var screen = new Rect(0, 0, Platform.ScreenWidth, Platform.ScreenHeight);
            // Key signs have one of two name endings. "keyNode" doesn't end with "key", so no
            // piece is counted twice.
            Rect[] clefs = [.. Pieces("celfNode")], key = [.. Pieces("key"), .. Pieces("keyNode")];
            Assert.Equal(type == 135 ? 0 : staves, clefs.Length);
            // E major has four sharps, A flat four flats and D flat five. Two-hands shows the four
            // sharps on both staves, which makes 8; the other scores used here are in C.
            Assert.Equal(name switch { "sharps" or "flats" => 4, "five-flats" => 5, "two-hands" => 8, _ => 0 }, key.Length);
            // A share of 1 means the sign lies wholly on the screen; one cut off at an edge gives
            // less.
            Assert.All([.. clefs, .. key], sign => Assert.Equal(1, ShareOf(sign, screen), 0.001f));
            foreach (Rect bird in Pieces("Bubble")) Assert.All(key, sign => Assert.False(sign.Overlaps(bird), "A bird hides the key."));
            // A bass clef is nearly as wide as it is high.
            if (name == "bass") Assert.True(clefs[0].width > 0.6f * clefs[0].height, "The clef is not the score's own.");

            // Notes are held to the height of the screen, or of the paper if one is named. In type
            // 93 they must also keep clear of the buttons above and below. Only yMin and yMax are
            // compared, as notes may still be beyond the sides.
            Rect bounds = paper == null ? screen : Child.BoxOf(Child.Find(paper));
            if (type == 93) bounds = Between(Child.Find("TeacherSingButton"), Child.Find("ScoreTypeSwitchButton"));
            // The notes of a large staff are still on their way.
            foreach (Rect note in Pieces("doColor").Concat(Pieces("Wing")))
                Assert.True(note.yMin >= bounds.yMin && note.yMax <= bounds.yMax, $"{name}: a note lies at {note.yMin} to {note.yMax}.");
            // The room is left after each score because Open enters it again for the next one.
            room.Leave();
        }
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// A band from the top of the low object to the bottom of the high one. Its width is 0, so it
    /// serves for comparing heights only.
    /// </summary>
    static Rect Between(SceneObject low, SceneObject high) => new(0, Child.BoxOf(low).yMax, 0, Child.BoxOf(high).yMin - Child.BoxOf(low).yMax);

    /// <summary>
    /// Sprites in the scene and images of the interface are searched alike, but a sprite's box must
    /// first be projected through the camera.
    /// </summary>
    static IEnumerable<Rect> Pieces(string nameEnd)
    {
        foreach (Component piece in SceneObject.FindComponents<SpriteRenderer>().Cast<Component>().Concat(SceneObject.FindComponents<Image>()))
            if (piece.Object.Name.EndsWith(nameEnd)) yield return piece is SpriteRenderer sprite ? BoxOf(sprite) : Child.BoxOf(piece.Object);
    }

    /// <summary>
    /// Projects two opposite corners of the sprite, which gives its full box only while the piece
    /// isn't rotated.
    /// </summary>
    static Rect BoxOf(SpriteRenderer piece)
    {
        Rect at = piece.Sprite.LocalRect;
        Vector2 low = Place(at.xMin, at.yMin), high = Place(at.xMax, at.yMax);
        return new(low.x, low.y, high.x - low.x, high.y - low.y);

        Vector2 Place(float x, float y) => Camera.Main.WorldToScreen(piece.Transform.ToWorldPoint(new Vector3(x, y)));
    }

    /// <summary>
    /// The part of the piece's area that lies inside seen. A piece of 100 by 50 with 20 of its
    /// width outside gives 80 * 50 / 5000 = 0.8. Clamping both sides at 0 keeps two negative
    /// overlaps from multiplying to a positive share.
    /// </summary>
    static float ShareOf(Rect piece, Rect seen)
    {
        float width = MathF.Min(piece.xMax, seen.xMax) - MathF.Max(piece.xMin, seen.xMin);
        float height = MathF.Min(piece.yMax, seen.yMax) - MathF.Max(piece.yMin, seen.yMin);
        return MathF.Max(0, width) * MathF.Max(0, height) / (piece.width * piece.height);
    }

    /// <summary>
    /// Seven notes, as many as the melody staff of the piano, voice and flute scores holds.
    /// </summary>
    static readonly (float, int)[] melody = LittleStar.Melody[..7];

    [Theory]
    [InlineData(93, "来视唱啦", "piano")]
    [InlineData(93, "来视唱啦", "voice")]
    [InlineData(93, "来视唱啦", "flute")]
    [InlineData(94, null, "voice")]
    [InlineData(134, "跟着谱子弹", "piano")]
    public void The_melody_of_a_piano_part_is_all_that_is_asked_for(int type, string card, string score)
    {
        Open(type, card, score);
        // Clears what was posted during opening, so that the three stars awaited below come from
        // the playing.
        room.Journal.Clear();
        Child.WaitUntil(() => LittleStar.Staff != null, "staff");
        // The same melody is sung in type 93, tapped along the staff in type 94 and sounded in
        // time in 134. Notes taken from an accompanying staff would not match it.
        if (type == 93) SingFruitGame.Sing(Child, melody);
        else if (type == 94) LittleStar.AlongTheStaff(Child, _ => Child.Tap("mnPractice/mnLayer"), melody);
        else Child.InTime(Child.Sound, melody);
        Child.AwaitPost("getStar=3");
        Child.AwaitPanel();
        room.TakePicture($"{type} result of a melody, {score}");
        Assert.Empty(room.Faults);
    }

    /// <summary>The staff of 120 has no room for the last one.</summary>
    [Theory, InlineData(120, "听写音高", "BeatParent/Note", 3), InlineData(122, "音乐过河", "m_selectBottom/box_", 4)]
    public void A_note_that_is_held_on_is_asked_for_once(int type, string card, string asked, int count)
    {
        Open(type, card, "held");
        // Counts by parent and name together, since the prefix in asked spans both.
        int Count() => SceneObject.FindComponents<UiRect>().Count(part => $"{part.Parent?.Name}/{part.Name}".StartsWith(asked));
        Child.WaitUntil(() => Count() > 0, "notes", 40);
        // Waits on after the first note appears, so that a surplus one for the held note would be
        // there to be counted.
        Child.Wait(2);
        Assert.Equal(count, Count());
    }

    [Fact]
    public void A_finished_xylophone_plays_rests_and_held_notes_in_time()
    {
        Open(28, "拼木琴", "held");
        PuzzleMusical.PutTogether(Child, "Xylophone", 8);
        List<(string Pitch, double At)> heard = [];
        SceneObject[] chips = Child.Find("PanelData/Scroll View/Viewport/Content").getChildren().FindAll(chip => chip.Active).ToArray();
        // A chip swells while its note sounds. The pause of 0.5 seconds is shorter than a quarter
        // of 0.625, so the next note isn't missed, and it lets the swelling pass before the search
        // starts again.
        while (heard.Count < 4)
        {
            SceneObject last = null;
            Child.WaitUntil(() => (last = Array.Find(chips, chip => chip.Transform.LocalScale.x > 1)) != null, "note", 4);
            heard.Add((last.Name, Time.Now));
            Child.Wait(0.5f);
        }
        Assert.Equal("72 74 76 72", string.Join(' ', heard.Select(note => note.Pitch)));
        // Quarters at tempo 96.
        Assert.Equal([0, 1, 4, 7], heard.Select(note => Math.Round((note.At - heard[0].At) / 0.625f)));
    }

    /// <summary>From the low sol to the high mi of the key. A sign changes what is sung, not the name.</summary>
    [Fact]
    public void Sight_singing_names_notes_by_their_letters_in_each_key()
    {
        // Bullets count letters from c = 1, with 7 added or taken off per octave: f# is 4, f#' is
        // 11 and g, is 5 - 7 = -2. The voice of a sharpened note adds its pitch, as in 4-66, while
        // the final plain f is just 4. The score's g' would be 12, outside the range, so seven of
        // its eight notes are asked.
        Open(0, "认谱视唱", "key of d");
        (int Bullet, string Voice)[] song = [(4, "4-66"), (5, "5"), (6, "6"), (7, "7"), (11, "11-78"), (-2, "-2"), (4, "4")];
        Child.WaitUntil(() => SceneObject.FindComponent<CSGames.BGTouch>() is { IsWaiting: true }, "first note", 40);
        // The row offers each bullet once in rising order, although 4 is asked twice.
        Assert.Equal(["-2", "4", "5", "6", "7", "11"], ShotDown.Row(Child));
        foreach ((int bullet, string voice) in song)
        {
            ShotDown.Shoot(Child, [bullet]);
            Child.WaitUntil(() => StgComm.AudioManager.Instance.Get<AudioSource>().Clip?.Name == voice, voice, 1);
            room.TakePicture("sight-singing " + voice);
        }
        Assert.Empty(room.Faults);
    }
}
