/*
 * Builds the stage for the staff tests: a fixture, a canvas and a strip of notes. The constructor
 * first points asset loading at Template, which makes prototypes in code from the last part of a
 * path, and then creates the canvas and the strip. AddStrip and AddLayer hang further staffs on
 * the same canvas, so a test can run several side by side. Names and Pieces read back which nodes
 * and pictures stand in the tree. Dispose takes the loader away again and ends the fixture.
 */
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace Tests.Staff;

/// <summary>A strip of 600 × 400 with stand-in pictures of round sizes: a whole head is 48 wide, a black one 36, accidentals 20.</summary>
sealed class StaffWorld : IDisposable
{
    /// <summary>
    /// Field initialisers run before the constructor's body, so the fixture is up before the
    /// loader, the canvas or a strip is touched.
    /// </summary>
    public readonly StageFixture Stage = new();
    public readonly MusicalNotationGameLayer Strip;
    readonly SceneObject canvas;

    /// <summary>
    /// Width and height by picture name. A name that is missing here gets 30 by 30 in Add.
    /// </summary>
    static readonly Dictionary<string, (int, int)> Sizes = new()
    {
        ["noteHeadWhole"] = (48, 30),
        ["noteHeadHalf"] = (36, 30),
        ["noteHeadQuarter"] = (36, 30),
        ["inflexionAsc"] = (20, 84),
        ["inflexionDesc"] = (20, 74),
        ["inflexionReset"] = (20, 81),
    };

    public StaffWorld(float space = 30)
    {
        // Set before the strip is made, so that what it loads comes from Template. What follows
        // the last slash is the name: "a/b/lineNode" gives "lineNode". Without a slash LastIndexOf
        // gives -1, the slice begins at 0 and the path is kept whole.
        MainAssetsManager.LittleGame.onLoadEvent = (path, _) => Template(path[(path.LastIndexOf('/') + 1)..]);
        canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(PointerCaster));
        Strip = AddStrip(space);
    }

    static SceneObject Template(string name)
    {
        if (name == "scrollViewNode")
        {
            var view = SceneObject.NewPrototype(name, typeof(UiRect), typeof(ScrollView));
            view.setContentSize(600, 400);
            SceneObject.NewPrototype("Scrollbar Horizontal", typeof(UiRect), typeof(ScrollBar)).Transform.SetParent(view.Transform, false);
            return view;
        }
        if (name == "lineNode") return LineTemplate();
        // A name without a case of its own gives an empty prototype and not null. Of these,
        // "spriteNode" alone starts with a renderer.
        var made = SceneObject.NewPrototype(name, name == "spriteNode" ? [typeof(SpriteRenderer)] : []);
        if (name != "MNSpriteSet") return made;
        var page = new Texture(4, 4);
        // Reflection finds the public Sprite fields, so a field added to MNSpriteSet gets its
        // picture without a change here. The digits are added by name below, from tempo_0 and
        // index_0 up to 9.
        foreach (var field in typeof(MNSpriteSet).GetFields().Where(f => f.FieldType == typeof(Sprite))) Add(field.Name);
        for (int i = 0; i < 10; i++)
        {
            Add("tempo_" + i);
            Add("index_" + i);
        }
        return made;

        void Add(string picture)
        {
            (int width, int height) = Sizes.GetValueOrDefault(picture, (30, 30));
            // The pictures share one 4 by 4 page, smaller than the rects cut from it. What counts
            // here is the size of the rect, the pivot in its middle and the name that Pieces looks
            // for.
            var child = SceneObject.NewPrototype(picture, typeof(SpriteRenderer));
            child.Get<SpriteRenderer>().Sprite = new Sprite(page, new Rect(0, 0, width, height),
                new Vector2(0.5f, 0.5f))
            { Name = picture };
            child.Transform.SetParent(made.Transform, false);
        }
    }

    /// <summary>
    /// A null parent gives a root, as LineTemplate needs for the line itself.
    /// </summary>
    static SceneObject Node(SceneObject parent, string name, params Type[] parts)
    {
        var node = new SceneObject(name, [typeof(UiRect), .. parts]);
        node.setParent(parent);
        node.setContentSize(0, 0);
        return node;
    }

    static void AddLines(SceneObject parent, string name)
    {
        SceneObject lines = Node(parent, name);
        // The lines are named from "1" to "5", not from zero.
        for (int i = 1; i <= 5; i++) Node(lines, i.ToString());
    }

    static SceneObject LineTemplate()
    {
        SceneObject line = Node(null, "lineNode"), content = Node(line, "contentNode");
        line.setAnchorsPoint(new Vector2(0, 1));
        content.Rect.AnchorMin = content.Rect.AnchorMax = content.Rect.Pivot = new Vector2(0, 0.5f);
        Node(line, "leftBrackets");
        foreach (string name in new[] { "part1ContentNode", "part2ContentNode" })
        {
            SceneObject part = Node(content, name);
            part.setAnchorsPoint(new Vector2(0, 0.5f));
            AddLines(part, "stringContentNode");
            Node(part, "beatContentNode");
            Node(part, "measureContentNode");
        }
        return line;
    }

    /// <summary>The staff that judges on its own, beside the strip.</summary>
    public MusicalNotationLayer AddLayer()
    {
        SceneObject root = Node(canvas, "layer"), content = Node(root, "contentNode");
        root.setContentSize(600, 400);
        Node(root, "Bg", typeof(Image));
        Node(root, "cursorNode");
        Node(Node(content, "staveLeftNode"), "Brace", typeof(Image));
        SceneObject view = Node(root, "scrollViewNode", typeof(ScrollView));
        view.Get<ScrollView>().HorizontalBar = Node(view, "Scrollbar Horizontal", typeof(ScrollBar)).Get<ScrollBar>();
        // The suffix goes on the containers and the five lines, not on the part:
        // "part2ContentNode" holds names that end in "2". The lines hang on the root, the
        // containers under the content node.
        foreach ((string part, string suffix) in new[] { ("part1ContentNode", ""), ("part2ContentNode", "2") })
        {
            AddLines(root, "stringContentNode" + suffix);
            SceneObject staff = Node(content, part);
            foreach (string name in StripStaff.Containers) Node(staff, name + suffix);
        }
        // Added last, because a component on an active object is created within Add, and by then
        // its tree must be standing.
        return root.Add<MusicalNotationLayer>();
    }

    /// <summary>Notes 50 wide for an eighth, the cursor 200 from the left.</summary>
    public MusicalNotationGameLayer AddStrip(float space = 30)
    {
        // The node gets its parent and its size before the strip is added and initUI is called.
        var node = new SceneObject("mnLayer", typeof(UiRect));
        node.Transform.SetParent(canvas.Transform, false);
        node.setContentSize(600, 400);
        var strip = node.Add<MusicalNotationGameLayer>();
        strip.initUI(50, space, 120, 0, false, 200, false, true, false);
        return strip;
    }

    /// <summary>Names of what stands in a container, without the common beginning.</summary>
    public static string[] Names(SceneObject container) => [.. container.getChildren().Select(node => node.Name["ccNode-".Length..])];

    /// <summary>The pieces of a node that show this picture.</summary>
    public static SceneObject[] Pieces(SceneObject node, string picture) =>
        [.. node.GetAllInChildren<SpriteRenderer>().Where(r => r.Sprite != null && r.Sprite.Name == picture).Select(r => r.Object)];

    public void Dispose()
    {
        // The loader is reached through a static member and would otherwise go on serving
        // templates after this world is gone.
        MainAssetsManager.LittleGame.onLoadEvent = null;
        Stage.Dispose();
    }
}
