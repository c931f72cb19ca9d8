using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace Tests.Staff;

/// <summary>A strip of 600 × 400 with stand-in pictures of round sizes: a whole head is 48 wide, a black one 36, accidentals 20.</summary>
sealed class StaffWorld : IDisposable
{
    public readonly StageFixture Stage = new();
    public readonly MusicalNotationGameLayer Strip;
    readonly SceneObject canvas;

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
        MainAssetsManager.LittleGame.onLoadEvent = (path, _) => Template(path[(path.LastIndexOf('/') + 1)..]);
        canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(PointerCaster));
        Strip = AddStrip(space);
    }

    static SceneObject Template(string name)
    {
        if (name == "scrollViewNode")
        {
            var view = SceneObject.NewPrototype(name, typeof(UiRect), typeof(ScrollView));
            SceneObject.NewPrototype("Scrollbar Horizontal", typeof(UiRect), typeof(ScrollBar)).Transform.SetParent(view.Transform, false);
            return view;
        }
        var made = SceneObject.NewPrototype(name, name == "spriteNode" ? [typeof(SpriteRenderer)] : []);
        if (name != "MNSpriteSet") return made;
        var page = new Texture(4, 4);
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
            var child = SceneObject.NewPrototype(picture, typeof(SpriteRenderer));
            child.Get<SpriteRenderer>().Sprite = new Sprite(page, new Rect(0, 0, width, height), new Vector2(0.5f, 0.5f)) { Name = picture };
            child.Transform.SetParent(made.Transform, false);
        }
    }

    /// <summary>Notes 50 wide for an eighth, the cursor 200 from the left.</summary>
    public MusicalNotationGameLayer AddStrip(float space = 30)
    {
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
        MainAssetsManager.LittleGame.onLoadEvent = null;
        Stage.Dispose();
    }
}
