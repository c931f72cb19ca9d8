/*
 * Checks how TemplateLoader turns XML into scene objects: member values, references between nodes,
 * events, placement, fragments and the wording of faults. TestGame and TestWave offer one member
 * for each kind of value the loader has to fill, and TestGame notes in Heard which handlers were
 * called. Load parses a text with the small Assets source, and tests about living objects then
 * copy the result under a canvas, since a template itself is only the pattern. The expected fault
 * texts fix file, line and node path, so changing a message means changing them too.
 */
using StageEngine;
using Xunit;

namespace Content;

/// <summary>
/// The attribute is on the class, as this is no Component but a plain value that fills the waves
/// list of TestGame.
/// </summary>
[TemplateField] public sealed class TestWave { public float speed; public SceneObject fish; }

public sealed class TestGame : Component
{
    public Text levelText;
    public UiRect[] cards;
    public List<Color> colors;
    public Vector2 step;
    public ScrollMovement movement;
    public List<TestWave> waves;
    public AudioClip rightSound;
    public int Opened { get; private set; }
    /// <summary>
    /// Private, but open to templates through the attribute. The member hidden has none, and the
    /// fault test relies on the loader refusing it.
    /// </summary>
    [TemplateField] int secret;
    public int Secret => secret;
    int hidden => secret;
    public int Shown => hidden;
    public List<string> Heard { get; } = [];
    /// <summary>
    /// Needs cards to be filled already, so a correct count proves that members are set before the
    /// creation step runs.
    /// </summary>
    protected override void OnCreated() => Opened = cards.Length;
    public void OnOk() => Heard.Add("ok");
    public void OnChoose(int option) => Heard.Add("choose " + option);
    public void onScrollviewChanged(Vector2 at) => Heard.Add("scroll");
}

[Collection("stage")]
public class TemplateTests
{
    /// <summary>Answers with what the test needs: sounds and fragments by name.</summary>
    sealed class Assets : IAssetSource, ITemplateFiles
    {
        /// <summary>
        /// A test adds its fragments here before loading. The key is the element name used in the
        /// XML, and with .xml added it becomes the file named in faults.
        /// </summary>
        public readonly Dictionary<string, string> Fragments = [];
        /// <summary>
        /// Knows a single asset, the clip "right"; any other path or type gives null.
        /// </summary>
        public EngineObject Get(string path, Type type) =>
            path == "right" && type == typeof(AudioClip) ? new AudioClip("right", new float[10], 1, 44100) : null;
        public (string File, string Xml)? Fragment(string name) =>
            Fragments.TryGetValue(name, out string xml) ? (name + ".xml", xml) : null;
        public IReadOnlyList<string> Pictures(string folder) => [folder + "/a", folder + "/b"];
    }

    /// <summary>
    /// Returns the first root. The name Test.xml is the one that faults in the given text must
    /// mention.
    /// </summary>
    static SceneObject Load(string xml, Assets assets = null) => TemplateLoader.Load(xml, "Test.xml", assets ?? new())[0];

    [Fact]
    public void CopyOfTemplateRefersToItsOwnNodesAndHearsItsOwnButtons()
    {
        using StageFixture stage = new();
        var template = Load("""
            <node name="Game">
              <TestGame levelText="Top/Level" cards="Cards/*" colors="#FF0000, #00F" step="3 -4.5" movement="clamped" secret="7" rightSound="right">
                <waves speed="2" fish="Card2" /><waves speed="0.5" />
              </TestGame>
              <node name="Top"><text name="Level" value="第 1 关" /></node>
              <node name="Cards"><image name="Card1" /><image name="Card2"><Button clicked="OnChoose(2)" /></image></node>
              <image name="Ok" clicked="OnOk"><Button /></image>
              <node name="List"><ScrollView changed="onScrollviewChanged" /></node>
            </node>
            """);

        var copy = EngineObject.Copy(template, new SceneObject("Canvas", typeof(UiRect), typeof(Canvas)).Transform);
        var game = copy.Get<TestGame>();
        Assert.Equal(2, game.Opened);
        // Has to be the copy's own node; a reference still leading into the template would fail
        // here.
        Assert.Same(copy.Transform.Find("Top/Level").Get<Text>(), game.levelText);
        Assert.Equal("第 1 关", game.levelText.Value);
        Assert.Equal([Color.red, Color.blue], game.colors);
        Assert.Equal((new Vector2(3, -4.5f), ScrollMovement.Clamped, 7, 2f), (game.step, game.movement, game.Secret, game.waves[0].speed));
        Assert.Same(copy.Transform.Find("Cards/Card2").Object, game.waves[0].fish);
        Assert.Equal("right", game.rightSound.Name);

        copy.Transform.Find("Ok").Get<Button>().Clicked.Raise();
        copy.Transform.Find("Cards/Card2").Get<Button>().Clicked.Raise();
        copy.Transform.Find("List").Get<ScrollView>().Changed.Raise(default);
        Assert.Equal(["ok", "choose 2", "scroll"], game.Heard);
        // The three events were raised on the copy, so an entry here would mean that its buttons
        // still called the template's component.
        Assert.Empty(template.Get<TestGame>().Heard);
    }

    /// <summary>
    /// The canvas is 1334 by 750 and x, y give the node's middle from its lower left corner. With
    /// 'top right', the right edge is at 1334 - 40 = 1294 and the middle 50 further in, at 1244.
    /// Margins of four numbers go left, bottom, right, top: the width is 1334 - 10 - 30 = 1294, the
    /// height 750 - 20 - 40 = 690, and the middle is 10 + 647 = 657 by 20 + 345 = 365.
    /// </summary>
    [Theory]
    [InlineData("", 1334, 750, 667, 375)]
    [InlineData("size='200 80' at='10 -20'", 200, 80, 677, 355)]
    [InlineData("size='100 50' anchor='top right' at='-40 -30'", 100, 50, 1244, 695)]
    [InlineData("stretch='width' size='0 60' anchor='bottom' margin='40 0'", 1254, 60, 667, 30)]
    [InlineData("stretch='all' margin='10 20 30 40'", 1294, 690, 657, 365)]
    public void PlaceWordsPutTheNodeWhereTheySay(string place, float width, float height, float x, float y)
    {
        using StageFixture stage = new();
        var canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas));
        var rect = EngineObject.Copy(Load($"<node name='n' {place}/>"), canvas.Transform).Rect;
        Span<Vector3> corners = stackalloc Vector3[4];
        rect.WorldCorners(corners);
        // Two opposite corners give the middle whatever the pivot is. It is compared relative to
        // the canvas, whose own middle is 667 by 375, and rounded to hide float noise.
        Vector3 middle = (corners[0] + corners[2]) / 2, all = canvas.Rect.Position;
        Assert.Equal(new Vector2(width, height), rect.Size);
        Assert.Equal((x - 667, y - 375), (MathF.Round(middle.x - all.x, 2), MathF.Round(middle.y - all.y, 2)));
    }

    [Theory]
    [InlineData("<node name='a'>\n<image colr='#fff'/></node>", "Test.xml(2): node 'a/image': none of Image, UiRect has a member 'colr'")]
    [InlineData("<node name='a'>\n<TestGame levelTxt='b'/></node>", "Test.xml(2): TestGame has no member 'levelTxt'")]
    [InlineData(
        "<node name='a'><TestGame levelText='Lvel'/><node name='b'><text name='Lvel'/><text name='Lvel'/></node></node>",
        "there is no node or template 'Lvel'; did you mean a/b/Lvel or a/b/Lvel?")]
    [InlineData("<node name='a'><TestGame hidden='1'/></node>", "TestGame has no member 'hidden'; 'hidden' needs [TemplateField]")]
    [InlineData("<node name='a'><TestGame step='1 x'/></node>", "'1 x' is no Vector2")]
    [InlineData("<node name='a'><TestGame movement='fast'/></node>", "'fast' is no ScrollMovement (Unrestricted, Elastic, Clamped)")]
    [InlineData("<node name='a'><TestGamee/></node>", "there is no component class 'TestGamee'")]
    [InlineData("<node name='a'><image><Button clicked='OnNothing'/></image></node>",
        "no component from here upwards has a public method 'OnNothing'")]
    [InlineData("<node name='a'><buton/></node>", "'buton' is neither a kind of node nor a fragment")]
    [InlineData("<node name='a'>", "Test.xml(1)")]
    [InlineData("<node name='a'>\n<inked ink='blu'/></node>", "Test.xml(2): node 'a/inked/image': 'blu' is no Color")]
    [InlineData("<node name='a'><inked/></node>", "inked.xml(2): node 'a/inked/image': 'inc' is no Color")]
    public void FaultsNameFileLineAndNode(string xml, string expected)
    {
        using StageFixture stage = new();
        var assets = new Assets();
        assets.Fragments["inked"] = "<node>\n<image color='{ink=inc}'/></node>";
        Assert.Contains(expected, Assert.Throws<TemplateException>(() => Load(xml, assets)).Message);
    }

    [Fact]
    public void FragmentsTakeAttributesChildrenAndChanges()
    {
        using StageFixture stage = new();
        var assets = new Assets();
        // {w=10} takes the attribute w or else 10, the Icon exists only if icon is given, and
        // content marks where the caller's children go.
        assets.Fragments["badge"] =
            "<image size='{w=10} 20'><Button/><text name='Value' value='{value=0}'/><image name='Icon' if='icon'/><node name='In'><content/></node></image>";
        // Passes on a value that the caller may leave out; badge then falls back to its own
        // default, hence the "0" expected below.
        assets.Fragments["gold"] = "<badge color='#FFCC00' value='{value}'/>";
        var made = Load(
            "<node name='a'><gold name='g' w='30' active='false'><image name='more'/><change node='Value' "
                + "fontSize='50'/></gold><badge icon='x' value='5'/></node>",
            assets);

        var gold = made.Transform.Find("g");
        // gold does not mention w, yet the 30 reaches the badge inside it and gives 30 by 20.
        Assert.Equal((new Vector2(30, 20), false, "0"),
            (gold.Object.Rect.SizeDelta, gold.Object.Active, gold.Find("Value").Get<Text>().Value));
        // The change element reaches into the finished fragment and sets a member of its Value
        // node, for which badge has no attribute.
        Assert.Equal(50, gold.Find("Value").Get<Text>().Size);
        Assert.NotNull(gold.Find("In/more"));
        Assert.Null(gold.Find("Icon"));
        // The second badge was given no name, so it is found under the name of its fragment.
        Assert.NotNull(made.Transform.Find("badge/Icon"));
        Assert.Equal("5", made.Transform.Find("badge/Value").Get<Text>().Value);
    }
}
