/*
 * Opens many screens with long texts and drawn staves and measures whether a child could read
 * them. Each View says how to open a screen, which entries of contents to try and how large they
 * must be. The theory takes one View by name, opens it once for each content, waits, and lets
 * Complaints look through the running texts and images. The constructor first writes the staves
 * and a song for each content into a folder, which the test serves as "view". Complaints are
 * gathered over all contents, so one run shows everything that is wrong with a screen.
 */
using System.Text.Json;
using System.Text.RegularExpressions;
using CSAppScripts;
using CSGames;
using SampleService;
using StageEngine;
using StgComm;
using Tests.Foundation;
using Xunit;

namespace Games;

/// <summary>All that a teacher writes or draws is whole, in its own shape and large enough to read, wherever a child looks at it.</summary>
[Collection("stage")]
public sealed class MaterialInViewTests : IClassFixture<Classroom>, IDisposable
{
    /// <summary>
    /// The English sentence has twelve words and ends in a space so that it can be repeated; where
    /// it comes last, the space is trimmed.
    /// </summary>
    const string Twelve = "这一段是哪种乐器在演奏呢",
        English = "Listen to the little song and then choose the instrument that plays ";

    /// <summary>A staff has its lines a tenth of the shorter side apart.</summary>
    static readonly (string Name, int Width, int Height)[] staves = [("square", 301, 301), ("wide", 1204, 301), ("tall", 301, 903)];

    /// <summary>
    /// The keys are what a View lists. The place of a value here is also the file name of its song,
    /// which Song looks up by the value, so no two texts may be equal. Staves cannot be used with
    /// Song: their ${base} has been replaced by then, and the search would give -1.
    /// </summary>
    static readonly Dictionary<string, string> contents = new()
    {
        ["1 character"] = "弦",
        ["12 characters"] = Twelve,
        ["30 characters"] = $"{Twelve}，{Twelve}，请选一选",
        ["60 characters"] = $"{Twelve}，{Twelve}，{Twelve}，{Twelve}，请仔细听一听",
        ["12 words"] = English.TrimEnd(),
        ["30 words"] = English + English + "it all again",
        ["60 words"] = string.Concat(Enumerable.Repeat(English, 5)).TrimEnd(),
        ["a low note"] = "低音降SOL",
        ["a long syllable"] = "everywhere",
        ["a long word"] = "Schlagzeuginstrument",
        ["a square staff"] = "${base}/view/square.png",
        ["a wide staff"] = "${base}/view/wide.png",
        ["a tall staff"] = "${base}/view/tall.png",
    };

    /// <summary>
    /// Joined into a View's Contents and split again at ", ", so no key of contents may contain a
    /// comma followed by a space.
    /// </summary>
    const string Staves = "a square staff, a wide staff, a tall staff", Words = "1 character, 12 characters, 30 characters, 12 words";

    /// <param name="Open">Puts the content into a material and opens that.</param>
    /// <param name="Letters">How high these and the spaces of a staff are at least, in pixels of a screen of the usual size.</param>
    /// <param name="Seconds">Until the content is there.</param>
    /// <param name="Times">So often at least.</param>
    sealed record View(Action<Classroom, string> Open, string Contents, float Letters = 14, float Spaces = 8, float Seconds = 3, int Times = 1);

    /// <summary>
    /// Only builds the functions that open the screens; nothing is opened or read from disk until a
    /// test calls Open. In the materials "#" marks where the content goes. A View that asks for
    /// less than 14 or 8 pixels says so itself.
    /// </summary>
    static readonly Dictionary<string, View> views = new()
    {
        ["eggs"] = new(Card(112, "和弦蛋瀑布", "imgUrl"), Staves, Spaces: 1.9f, Seconds: 6),
        ["flowers"] = new(Card(124, "花儿认音高", "imgBeatUrl"), Staves, Spaces: 2),
        ["styles of music"] = new(Card(125, "百变小星星", "imgUrl"), Staves, Spaces: 2),
        ["instruments on the beats of 64"] = new(Beats(64), Staves, Spaces: 2),
        ["instruments on the beats of 97"] = new(Beats(97), Staves, Spaces: 2),
        ["instruments on the beats of 101"] = new(Beats(101), Staves, Spaces: 2),
        ["instruments on the beats of 136"] = new(Beats(136), Staves, Spaces: 2),
        ["heads at the notes"] = new(Card(99, "小钟体验课", "small_url"), Staves, Spaces: 1),
        ["the question of 8"] = new(Game(8, Asks("#", "快", "慢")), $"{Words}, a square staff, a wide staff"),
        ["the spoken question of 8"] = new(Game(8, Asks("#", "快", "慢").Replace("\"answer", $"\"topic_voice\": \"{Sound}\", \"answer")), Words),
        ["four options of 8"] = new(Game(8, Asks("", "#", "中", "快", "慢")), $"{Words}, a wide staff", Spaces: 5.2f),
        ["four options of 63"] = new(Game(63, Asks("", "#", "中", "快", "慢")), $"{Words}, 60 characters, 30 words"),
        ["eight options of 63"] = new(Game(63, Asks("", [.. Enumerable.Repeat("#", 8)])), "12 characters, 60 characters", Letters: 16),
        ["four options of 63 beside a picture"] = new(Game(63, Asks(Picture, "#", "中", "快", "慢")), $"{Words}, 60 characters, 30 words"),
        ["eight pictures of 63"] = new(Game(63, Asks("", [.. Enumerable.Repeat("#", 8)])), "a square staff", Spaces: 12),
        ["an option of 63 among pictures"] = new(Game(63, Asks("", Picture, "#")), "12 characters"),
        ["an option of 63 among staves"] = new(Game(63, Asks("", "${base}/view/wide.png", "#")), Words),
        ["an option of 63 among sounds"] = new(Game(63, Asks("", Sound, "#")), "12 characters, a square staff", Spaces: 8),
        ["two options of 55"] = new(Game(55, Selects(2)), "a square staff, a wide staff"),
        ["eight options of 55"] = new(Game(55, Selects(8)), "a square staff, a wide staff", Spaces: 4),
        ["four options of 66"] = new(Game(66, Selects(4)), "a square staff, a wide staff"),
        ["places"] = new(
            Game(7, $$"""{ "count": 4, "material_data": [{ "left": "#", "right": "{{Picture}}" }] }"""),
            $"12 characters, {Staves}",
            Spaces: 5),
        ["biscuits"] = new(Card(83, "图片饼干", "imgUrl|wrongImg"), Staves, Spaces: 7),
        ["the title of a train"] = new(Card(20, "弦乐器小火车", "name"), Words),
        ["the name of a group"] = new(Card(19, "拼乐器", "groupName"), Words),
        ["the name of a finished instrument"] = new(
            (room, content) =>
            {
                // The finished instrument's name is the thing to be read, so opening includes the
                // play: with a single piece, one drag completes it.
                Game(19, $$"""{ "material_data": [{ "instrumentArr": [{ "name": "#", "spices": [{ "realImg": "{{Picture}}" }] }] }] }""")(room, content);
                room.Child.Find("Tray/0");
                room.Child.Wait(0.5f);
                room.Child.Drag("Tray/0", "Places/_0");
            },
            $"{Words}, a long word"),
        ["the title of a song in 42"] = new(Song(42, "灯笼鼓"), "12 characters, 30 characters"),
        ["the title of a song in 43"] = new(Song(43, "雪地舞会"), "12 characters, 30 characters"),
        ["the title of a song in 68"] = new(Song(68, "火山音符"), "12 characters, 30 characters"),
        ["the words of a song in 33"] = new(Song(33, "滚球过山坡"), "a long syllable"),
        ["the words of a song in 82"] = new(Song(82, "黑键小卡片"), "a long syllable"),
        ["the words of a song in 84"] = new(Song(84, "卡片弹奏课"), "a long syllable", Seconds: 12),
        ["the cursor of 82"] = new(
            Game(82, """{ "material_data": [{ "bgt": "${base}/samples/GRhythm_MovePicturePlayGame/ducks.bgt", "cursor": "#" }] }"""),
            "a square staff, a tall staff"),
        ["bells to shoot with"] = new(Card(73, "夜空敲小钟", "name"), "a low note"),
        ["keys to compose with"] = new(
            Game(123,
                """
                { "material_data": [{ "mode": 1, "midi_soundfile": "default.sf2", "midi_preset": [{ "name": "唱名", "preset": 12 }],
                  "msString": "@M{\\time 2/4 \\tempo 100 \\key C}, `4 4 `,c c;", "noteRanges": [{ "name": "#", "pitch": 60, "ms": "c" }] }] }
                """),
            "a low note",
            Letters: 13),
        ["options of a lesson's quiz"] = new(
            Quiz(
                """
                { "text": "哪一个？", "answer": 1, "options": [
                  { "picture": "#", "text": "快" }, { "picture": "#" }, { "picture": "#", "sound": "${base}/samples/GAnswer_ChoiceGame/same.mp3" }] }
                """),
            Staves,
            Spaces: 3.2f),
        ["a homework's own picture for a pass"] = new(EndOfHomework(0, "result_success_image_name"), Staves, Spaces: 4),
        ["a homework's own picture for a failure"] = new(EndOfHomework(1, "result_fail_image_name"), "a square staff", Spaces: 4),
        ["a medal"] = new(
            (room, content) =>
            {
                OpenLyingScreen(room);
                ResultPanel.ShowMedal(content, null, null);
            },
            Staves,
            Spaces: 4),
        ["the question of the bank"] = new(
            Bank("""{ "topic_main": "#", "music_img": "${base}/view/wide.png", "options": ["快", "慢"] }"""),
            $"{Words}, 60 words"),
        ["a question about a sound in the bank"] = new(
            Bank($$"""{ "topic_main": "#", "music_file": "{{Sound}}", "options": ["{{Picture}}", "{{Picture}}"] }"""),
            $"{Words}, 60 characters"),
        ["an explanation of the bank"] = new(
            (room, content) =>
            {
                // The explanation belongs to an answered question, so an option is tapped as part
                // of opening.
                Bank("""{ "topic_main": "哪一个？", "options": ["快", "慢"], "answer_detail": { "text": "#" } }""")(room, content);
                room.Child.Find("Options/Option2");
                room.Child.Wait(0.5f);
                room.Child.Tap("Options/Option2");
            },
            "12 characters, 60 characters, 60 words"),
        ["two pictures of the bank"] = new(
            Bank("""{ "topic_main": "哪一个？", "music_img": "#", "music_img1": "#", "options": ["快", "慢"] }"""),
            Staves,
            Spaces: 3,
            Times: 2),
    };

    const string Picture = "${base}/samples/GAnswer_ChoiceGame/pictures-1.png", Sound = "${base}/samples/GAnswer_ChoiceGame/same.mp3";

    /// <summary>
    /// The options pass through the serialiser, which leaves "#" as it is and writes Chinese
    /// characters as escapes that read back the same. The main topic and later the content are put
    /// in raw, so neither may hold quotes or backslashes.
    /// </summary>
    static string Asks(string main, params string[] options) => $$"""
        { "material_data": [{ "answer": "0", "topic_request": "哪一个？", "topic_main": "{{main}}", "options": {{JsonSerializer.Serialize(options)}} }] }
        """;

    /// <summary>
    /// Repeats one option, so the content appears as often as there are options and all of them
    /// compete for the room on the screen.
    /// </summary>
    static string Selects(int count) => $$"""
        { "material_data": [{ "selectList": [{ "answer": 0, "options": [{{string.Join(",", Enumerable.Repeat("""{ "type": 0, "option": "#" }""", count))}}] }] }] }
        """;

    /// <summary>As those of games and lessons; the menu stands.</summary>
    static void OpenLyingScreen(Classroom room)
    {
        CSceneManager.Open("MetronomeScene");
        room.Child.Wait(1);
    }

    /// <summary>
    /// Shows the panel at the end directly, with the wished status, instead of playing the game
    /// through: 0 goes with the picture for a pass, 1 with that for a failure.
    /// </summary>
    static Action<Classroom, string> EndOfHomework(int status, string key) => (room, content) =>
    {
        // Must be found in the sample exactly like this, with one space. Otherwise Replace changes
        // nothing, the picture is never named, and the test complains that it is not there.
        const string Group = "\"game_group\": {";
        GameCatalog.OpenSample(MaterialTests.Sample(55, Selects(2)).Replace(Group, $"{Group} \"{key}\": \"{content}\","));
        room.Child.Find("PanelOptions/Option0");
        SceneObject.FindComponent<HomeWorkScene>().ShowResultPanel(new GameResultInfo { status = status, getStar = 1 });
    };

    static Action<Classroom, string> Quiz(string question) => (room, content) =>
    {
        OpenLyingScreen(room);
        // The module gets its questions directly and not through a sample, so ${base} is replaced
        // here.
        string questions = $$"""{ "questions": [{{question.Replace("#", content).Replace("${base}", room.Service.Address)}}] }""";
        AnswerModule.Instance.Init(room.Child.Find("Canvas"), questions);
    };

    static Action<Classroom, string> Bank(string question) => (room, content) =>
    {
        string data = question.Replace("#", content).Replace("${base}", room.Service.Address);
        // The prepared body answers the next request for material, so it has to be set before the
        // bank opens.
        room.Service.Faults.Next("get_material", Fault.Body($$"""{ "error": 0, "data": [{ "question_id": "1", "data": {{data}} }] }"""));
        GameCatalog.Open(0, "乐理小测验");
    };

    /// <summary>
    /// Replaces every "#", so a material that has two of them shows the content twice.
    /// </summary>
    static Action<Classroom, string> Game(int type, string games) =>
        (_, content) => GameCatalog.OpenSample(MaterialTests.Sample(type, games.Replace("#", content)));

    /// <summary>A sample with the content under these keys.</summary>
    static Action<Classroom, string> Card(int type, string card, string keys) => (_, content) =>
        GameCatalog.OpenSample(
            Regex.Replace(File.ReadAllText(GameCatalog.Find(type, card).File), $"(\"({keys})\": *)\"[^\"]*\"", $"$1\"{content}\""));

    /// <summary>With a song that has this title and these words.</summary>
    static Action<Classroom, string> Song(int type, string card) => (room, content) =>
        Card(type, card, "bgt")(room, $"${{base}}/view/{Array.IndexOf([.. contents.Values], content)}.bgt");

    /// <summary>
    /// The literal is not interpolated, so ${base} stays for the sample to resolve. Both pitches
    /// get the same picture, and each one that is shown is measured.
    /// </summary>
    static Action<Classroom, string> Beats(int type) => Game(type,
        """
        { "material_data": [{ "bgt": "${base}/samples/GRhythm_RhythmInstrumentIdentifyGame/market.bgt", "isVirtualIstrument": 1,
          "pitchImgArr": [{ "pitch": 60, "imgUrl": "#" }, { "pitch": 62, "imgUrl": "#" }] }] }
        """);

    readonly Classroom room;
    readonly TempFolder folder = new();

    public MaterialInViewTests(Classroom room)
    {
        this.room = room;
        foreach ((string name, int width, int height) in staves)
            File.WriteAllBytes($"{folder.Path}/{name}.png", DrawStaff(width, height));
        // Writes a song for every content, with its index as the file name. The text is the title
        // and also stands seven times as the words, one for each of the seven notes after the
        // opening measure.
        foreach ((int i, string text) in contents.Values.Index())
            File.WriteAllText(
                $"{folder.Path}/{i}.bgt",
                $$"""
                @Stave{\title "{{text}}" \program 0}
                @M{\time 4/4 \tempo 96 \key C}, `1 `,o; `4 4 4 4 `,c c g g; `4 4 2 `,a a g;
                @L "{{text}} {{text}} {{text}} {{text}} {{text}} {{text}} {{text}}"
                """);
    }

    public void Dispose() => folder.Dispose();

    static byte[] DrawStaff(int width, int height)
    {
        var picture = new Texture(width, height);
        // The shorter side is 301 in all three staves, so the lines are 30 pixels apart in each.
        // Complaints reckons with the same tenth, and the two must be changed together.
        int space = Math.Min(width, height) / 10;
        var pixels = new Color32[width * height];
        Array.Fill(pixels, new Color32(255, 250, 235, 255));
        // Five lines around the middle, each three full rows thick, which lie together in the
        // array because it runs row by row. In the square staff they begin at rows 90, 120, 150,
        // 180 and 210.
        for (int line = -2; line <= 2; line++)
            pixels.AsSpan((height / 2 + line * space) * width, 3 * width).Fill(new Color32(30, 30, 60, 255));
        picture.SetPixels(pixels);
        return picture.ToPng();
    }

    public static IEnumerable<object[]> Names => views.Keys.Select(name => new object[] { name });

    [Theory, MemberData(nameof(Names))]
    public void A_child_can_read_it(string name)
    {
        View view = views[name];
        List<string> complaints = [];
        foreach (string content in view.Contents.Split(", "))
        {
            room.Enter();
            room.Service.AddFolder("view", folder.Path);
            // Replaced before opening because Complaints compares the shown text with this value
            // and finds the staff by its ending.
            string value = contents[content].Replace("${base}", room.Service.Address);
            view.Open(room, value);
            room.Child.Wait(view.Seconds);
            room.TakePicture($"{name}, {content}");
            // The same content may stand in several places with the same flaw; Distinct tells it
            // once. AddRange runs through the complaints here, while the screen is still open, as
            // they are only worked out on demand.
            complaints.AddRange(Complaints(view, value).Distinct().Select(complaint => $"{content}: {complaint}"));
            // Done after every content, whether or not a quiz was opened, so that none lies over
            // the next screen.
            AnswerModule.Instance.Close();
            room.Leave();
        }
        Assert.Empty(complaints);
        Assert.Empty(room.Faults);
    }

    static IEnumerable<string> Complaints(View view, string content)
    {
        (int width, int height) = (Platform.ScreenWidth, Platform.ScreenHeight);
        // How many real pixels make one of a screen of 1334 by 750, whichever way it is held. The
        // tighter side decides: 2000 by 1500 gives about 1.5 and not 2. Sizes are divided by this,
        // so the limits hold on any screen.
        float pixel = MathF.Min(Math.Max(width, height) / 1334f, Math.Min(width, height) / 750f);
        int shown = 0;
        // Only a text that is exactly the content counts. One that was shortened or joined with
        // other words is not found and ends in the last complaint.
        foreach (Text text in SceneObject.FindComponents<Text>().Where(text => text.IsRunning && text.Value == content))
        {
            shown++;
            (float letters, bool isWhole) = Measure(text);
            // Turns the font size into pixels by the ratio of the box on the screen to the box in
            // its own units. A size of 28 in a box 50 high that takes up 25 pixels gives 14, which
            // just passes at pixel 1.
            letters *= Child.BoxOf(text.Object).height / text.Rect.LocalRect.height / pixel;
            if (!isWhole) yield return "The text leaves its place.";
            if (letters < view.Letters) yield return $"The letters are {letters:0.0} high.";
            if (SceneObject.FindComponents<Button>().Concat<Component>(SceneObject.FindComponents<PlayBtnVoice>())
                .Any(button => button.IsRunning && IsBeside(text, button)))
                yield return "A button lies over it.";
        }
        // For a text no staff matches, and the default has a size of 0 by 0, so that the loop
        // below passes over the images.
        var staff = staves.FirstOrDefault(staff => content.EndsWith(staff.Name + ".png"));
        foreach (Image image in SceneObject.FindComponents<Image>())
        {
            // A staff is recognised by the size of its pixels alone, so each of the three needs a
            // size that no other picture on a screen has.
            if (!image.IsRunning || image.Sprite == null || image.Sprite.Pixels.Size != new Vector2(staff.Width, staff.Height)) continue;
            shown++;
            Vector2 box = Child.BoxOf(image.Object).Size;
            float across = box.x / staff.Width, up = box.y / staff.Height, space = MathF.Min(staff.Width, staff.Height) / 10f;
            // Such an image keeps its shape within its box, so a box of another shape is no flaw.
            // Any other image is stretched to its box, and both directions may differ by five
            // percent at most.
            bool isFitted = image.PreserveAspect && image.Type is ImageType.Simple or ImageType.Filled;
            if (!isFitted && MathF.Abs(across / up - 1) > 0.05f) yield return "The picture is out of shape.";
            // The smaller scale counts. The wide staff, 1204 by 301, in a box of 602 by 301 is
            // drawn at half its size if it keeps its shape, and its spaces of 30.1 become 15.05 at
            // pixel 1.
            space *= MathF.Min(across, up) / pixel;
            if (space < view.Spaces - 0.05f) yield return $"The staff has spaces of {space:0.0}.";
        }
        // Comes after both loops, as texts and images are counted together. Without it, a screen
        // on which the content is missing would have nothing to complain about and pass.
        if (shown < view.Times) yield return "It is not there.";
    }

    /// <summary>On the same panel or that around it, and in the text's place.</summary>
    static bool IsBeside(Text text, Component button) =>
        (button.Transform.Parent == text.Transform.Parent || button.Transform.Parent == text.Transform.Parent.Parent)
        && Child.BoxOf(button.Object).Overlaps(Child.BoxOf(text.Object));

    /// <summary>The size in which it is drawn, and whether all of it has room then.</summary>
    static (float Size, bool IsWhole) Measure(Text text)
    {
        Vector2 box = text.Rect.LocalRect.Size;
        // A text with BestFit is tried from its largest size downwards; any other has only its own
        // size.
        int own = text.Size, size = text.BestFit ? text.MaxSize : own;
        bool Fits()
        {
            // Sets the size on the text itself, because the preferred height and width follow from
            // it. The size comes from the variable outside, which the loop below lowers. A text
            // that wraps needs only the height; the half unit allows for rounding.
            text.Size = size;
            return text.PreferredHeight <= box.y + 0.5f && (text.Wrap || text.PreferredWidth <= box.x + 0.5f);
        }
        while (!Fits() && text.BestFit && size > text.MinSize) size--;
        // Asked again because the loop also ends at the smallest size without a fit. With sizes
        // from 40 down to 20, a text that fits from 26 gives 26 and true, and one that would need
        // 18 gives 20 and false.
        bool isWhole = Fits();
        // Puts the size back, so that measuring leaves the text as it was.
        text.Size = own;
        return (size, isWhole);
    }
}
