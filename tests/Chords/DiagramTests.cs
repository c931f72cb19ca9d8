/*
 * Draws chords with the two kinds of diagram, ChordNode and ChordNodeItem, and reads the result
 * back from the object tree. OpenSheet lays a sheet over the canvas in the other screen
 * orientation, and the tests place their diagrams on it; Dispose removes it and turns the screen
 * back. Chords are written as short texts, which Numbers and Small turn into arrays, and Shown
 * lists the visible children so that a whole drawing compares as one line. The last test needs no
 * sheet and only checks arithmetic.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using CSNotation;
using Games;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;
using static CSNotation.ChordNodeItem;

namespace Tests.Chords;

/// <summary>The two ways to draw a chord.</summary>
[Collection("stage")]
public sealed class DiagramTests(Classroom room) : IClassFixture<Classroom>, IDisposable
{
    /// <summary>
    /// Stays null in tests that never call OpenSheet, and Dispose then leaves the screen alone.
    /// </summary>
    SceneObject sheet;

    /// <summary>
    /// An "x" becomes -1, a silent string or no finger. A null text stays null, which stands for a
    /// chord without fingering.
    /// </summary>
    static int[] Numbers(string text) => text == null ? null : [.. text.Split(' ').Select(n => n == "x" ? -1 : int.Parse(n))];
    static sbyte[] Small(string text) => Numbers(text)?.Select(n => (sbyte)n).ToArray();
    /// <summary>
    /// Only active children count, in tree order, so a wrong order of drawing fails as well as a
    /// missing part.
    /// </summary>
    static string Shown(SceneObject list) => string.Join(' ', list.getChildren().Where(child => child.Active).Select(child => child.Name));

    /// <summary>
    /// The room has to be entered first, because the canvas is found through its child. The
    /// orientation is changed before the sheet gets its size of 1334 by 750.
    /// </summary>
    void OpenSheet()
    {
        room.Enter();
        ScreenResolution.setOrientation(false);
        room.Child.Wait(0.1f);
        sheet = new SceneObject("Sheet", typeof(UiRect), typeof(Image));
        sheet.setParent(room.Child.Find("Canvas"));
        sheet.setContentSize(1334, 750);
        sheet.setColor(Color.Parse("#5B6FA8"));
    }

    public void Dispose()
    {
        if (sheet == null) return;
        sheet.destroy();
        ScreenResolution.setOrientation(true);
    }

    /// <summary>
    /// Rows run from the base fret to the highest one: 12 and 17 need six, which adds lines to the
    /// drawing, while 5 to 7 fit in three. Without fingering, as in Fmaj7, the dots are named
    /// finger-1.
    /// </summary>
    [Fact]
    public void A_diagram_has_the_rows_dots_and_barres_of_its_chord()
    {
        OpenSheet();
        (string Name, string Frets, string Fingers, int BaseFret, int Rows, string Drawn)[] chords =
        [
            ("C", "0 1 0 2 3 x", "x 1 x 2 3 x", 1, 3, "finger1 finger2 finger3"),
            ("A", "5 5 6 7 7 5", "1 1 2 4 3 1", 5, 3, "barre1 finger1 finger1 finger2 finger4 finger3 finger1"),
            ("Fmaj7", "x 8 10 10 9 x", null, 8, 3, "finger-1 finger-1 finger-1 finger-1"),
            ("Am", "0 0 0 2", "0 0 0 2", 1, 3, "finger2"),
            ("Cadd9", "5 0 0 1", "4 0 0 0", 1, 5, "finger4 finger0"),
            ("G#7sus4(b5)", "12 17 0 0 x x", "1 4 0 0 x x", 12, 6, "h_line1 h_line2 h_line3 h_line4 h_line5 finger1 finger4"),
        ];
        List<ChordNode> nodes = [];
        foreach (var chord in chords)
        {
            var record = new ChordInfor { name = chord.Name, fretArr = Small(chord.Frets), fingerArr = Small(chord.Fingers) };
            // Six strings select type 0, the guitar; the chords with four strings take type 1.
            ChordNode node = ChordNode.Make(sheet.Transform, record.fretArr.Length == 6 ? 0 : 1, record);
            // Count is read before the node is added, so the first stands at -500 and each further
            // one 200 to the right.
            node.chordGameObj.setPosition(-500 + 200 * nodes.Count, 150);
            nodes.Add(node);
            Assert.Equal((chord.BaseFret, chord.Rows), (node.baseFret, node.fretNum));
            Assert.Equal(chord.Drawn, Shown(node.chordGameObj.getChildByName("chordBorder")));
        }
        SceneObject dark = EngineObject.Copy(MainAssetsManager.Load<SceneObject>("Prefabs/Chords/GuitarChord"), sheet.Transform);
        dark.setPosition(-500, -150);
        new GuitarChordNode(dark, CCStaveSpriteSet.Instance).showTestData();

        // The first string is silent, so the first expected tone belongs to the second.
        nodes[2].updateChordStatus(0, [7, 2], [400.5f, 300], [400, 300, 200, 100], 0, false);
        nodes[0].setChordStatus(1, 0);
        nodes[0].setChordStatus(2, 2);
        nodes[0].setHighLight(true);
        nodes[1].setStatusShowMode(1);
        nodes[1].updateChordStatus(0);
        nodes[3].showChordMode(ChordNode.ChordMode.OnlyName);
        room.Child.Wait(0.6f);
        room.TakePicture("diagrams");
        // The height is cut to a whole number, so fractions do not matter in the comparison.
        int Level(int n) => (int)nodes[2].chordGameObj.getChildByName("chordBorder/string" + n).Rect.Size.y;
        Assert.Equal((0, 83, 0), (Level(1), Level(2), Level(3)));
        Assert.Equal("chordBox chordBorder OXContainer chordNameObj DoneFlag matchFlag", Shown(nodes[0].chordGameObj));
        Assert.EndsWith("fretBase1 ErrorFlag", Shown(nodes[1].chordGameObj));
        // OnlyName was set on this node alone; the first one still shows its full diagram above.
        Assert.Equal("OnlyNameText", Shown(nodes[3].chordGameObj));

        Text finger = nodes[0].chordGameObj.getChildByName("chordBorder/finger3/Text").Get<Text>();
        Assert.Equal("3", finger.Value);
        // The mode is set on the second node, yet the text read afterwards belongs to the first:
        // hiding the finger numbers reaches the other diagrams too.
        nodes[1].showChordMode(ChordNode.ChordMode.NoFinger);
        Assert.Equal("", finger.Value);
    }

    /// <summary>
    /// Style and configuration are set before the chord data, so the drawing is made with them in
    /// place. The tone names are the same for all widgets, whatever the frets.
    /// </summary>
    ChordNodeItem Widget(ChordNodeStyle style, float x, float y, string frets, string fingers, ConfigDelegate config = null)
    {
        var item = EngineObject.Copy(MainAssetsManager.Load<SceneObject>("Prefabs/Chords/ChordNodeItem"), sheet.Transform)
            .Get<ChordNodeItem>();
        item.Object.setPosition(x, y);
        item.setStyle(style);
        item.configUI(config);
        string[] tones = ["F", "C", "A", "F", "C", "F"];
        item.setChordData(new() { name = "F", baseFret = 1, fretArr = Numbers(frets), fingerArr = Numbers(fingers), toneNameArr = tones });
        return item;
    }

    [Fact]
    public void The_widget_draws_every_style_and_tells_which_button_was_tapped()
    {
        OpenSheet();
        List<ExtendButtonType> taps = [];
        // The callback records the type of the tapped button, which makes the list a log of taps
        // in order.
        ChordNodeItem lite = Widget(ChordNodeStyle.Lite, -550, 240, "0 1 0 2 3 x", null, item =>
            (item.EXTEND_BUTTON_TYPE, item.ChordClickCallback) = (ExtendButtonType.Add, (_, _, type) => taps.Add(type)));
        ChordNodeItem high =
            Widget(ChordNodeStyle.Normal, -330, 230, "8 10 10 9 8 8", "1 3 4 2 1 1", item => item.SHOW_FINGER_COLOR = true);
        ChordNodeItem wide = Widget(ChordNodeStyle.Normal, -110, 230, "5 0 0 1", "4 0 0 1");
        ChordNodeItem lying = Widget(ChordNodeStyle.Game, -450, -140, "1 1 2 3 x x", "1 1 2 3 x x");
        ChordNodeItem big = Widget(ChordNodeStyle.BIG, 340, 0, "1 1 2 3 3 1", "1 1 2 4 3 1");
        ChordNodeItem named = Widget(ChordNodeStyle.Normal, -110, -140, "0 1 0 2", "0 1 0 2", item => item.SHOW_CHORD_NAME_ONLY = true);
        high.showOutLine(true);
        room.Child.Wait(0.1f);
        room.TakePicture("widgets");
        // Each chord is handed over with base fret 1, yet the second one ends at 8, so the widget
        // works the base out from the frets. Reaching fret 5 from fret 1 takes six lines, one more
        // than the rows.
        Assert.Equal([(1, 5), (8, 5), (1, 6)], new[] { lite, high, wide }.Select(item => (item.baseFret, item.lineNum)));
        Assert.Equal(new Vector2(30, 40), lying.Object.getChildByName("Border/crossDotObj").Rect.Size);
        // The numbers come in the order of the fingering that was passed in.
        Assert.Equal("112431", string.Concat(big.Object.getChildByName("Border/Dots").GetAllInChildren<Text>().Select(n => n.Value)));
        Assert.Equal("Name", Shown(named.Object));

        // A tap on the widget itself reports Hidden and one on its button reports Add. Once the
        // lock is shown, the same tap on the widget reports Lock.
        room.Child.Tap(lite.Object);
        room.Child.Tap("ExtendButton");
        lite.showLock(true);
        room.Child.Tap(lite.Object);
        Assert.Equal([ExtendButtonType.Hidden, ExtendButtonType.Add, ExtendButtonType.Lock], taps);
    }

    /// <summary>
    /// The interval counts letters, with the root as 1, and not semitones: from C (0) the third is
    /// E at 4, from D (2) it is F at 5. Results stay within the octave, so 10 with a second wraps
    /// round to 0.
    /// </summary>
    [Theory]
    [InlineData(0, 3, 4)]
    [InlineData(2, 3, 5)]
    [InlineData(10, 2, 0)]
    [InlineData(7, 1, 7)]
    public void Roots_step_by_letters(int root, int interval, int reached) =>
        Assert.Equal(reached, ChordUtil.Instance.toneAddWidth(root, interval));
}
