/*
 * Builds a tree of scene objects from the parsed texts and returns the clip player placed on its
 * root. Read makes the root and a reader that serves for this one figure; the constructor parses
 * both texts, then Build adds bones, pictures and clips in that order. Bones come first because
 * pictures and clips look them up by name. Failures from parsing, casts and lookups surface as
 * exceptions, which Read turns into a single kind.
 */
using System.Globalization;
using System.Text.Json.Nodes;

namespace StageEngine;

/// <summary>
/// Makes a cut-out figure from loose files: one picture, an atlas text that names its regions, and a skeleton in JSON.
/// Bones carry slots, each slot shows one region, and animations turn, move and scale the bones.
/// </summary>
public sealed class SkeletonReader
{
    readonly Dictionary<string, Sprite> regions;
    /// <summary>
    /// Path runs from below the root to the bone, such as "body/arm"; clip tracks use it to name
    /// the part they move.
    /// </summary>
    readonly Dictionary<string, (Transform Node, string Path)> bones = [];
    readonly JsonNode skeleton;
    readonly bool isUi;

    SkeletonReader(Texture texture, string skeletonJson, string atlasText, bool isUi)
    {
        regions = ReadAtlas(texture, atlasText);
        skeleton = JsonNode.Parse(skeletonJson);
        this.isUi = isUi;
    }

    /// <summary>
    /// The figure comes switched off, one unit to a pixel. On a canvas its pictures are drawn in the order of their bones.
    /// </summary>
    /// <exception cref="InvalidDataException">The texts describe no figure; nothing is left behind.</exception>
    public static ClipPlayer Read(Texture texture, string skeletonJson, string atlasText, string name, bool isUi)
    {
        SceneObject root = isUi ? new SceneObject(name, typeof(UiRect)) : new SceneObject(name);
        root.Active = false;
        try
        {
            return new SkeletonReader(texture, skeletonJson, atlasText, isUi).Build(root);
        }
        catch (Exception e) when (e is System.Text.Json.JsonException or KeyNotFoundException or FormatException
            or InvalidOperationException or ArgumentException or IndexOutOfRangeException)
        {
            // Every node hangs somewhere below the root, so this one call clears a half-built
            // figure.
            EngineObject.DestroyNow(root);
            throw new InvalidDataException($"The skeleton '{name}' can't be read: {e.Message}", e);
        }
    }

    ClipPlayer Build(SceneObject root)
    {
        foreach (JsonNode bone in Items(skeleton?["bones"]))
        {
            // A parent must be listed before its children: an unknown one throws here and fails
            // the whole read. A bone without a parent hangs on the root, whose name stays out of
            // the path.
            string name = (string)bone["name"];
            (Transform parent, string path) = (string)bone["parent"] is { } above ? bones[above] : (root.Transform, null);
            bones[name] = (NewNode(name, parent, bone), path == null ? name : path + "/" + name);
        }
        // Also catches a JSON text of just "null", so the skeleton is certain to exist from here
        // on.
        if (bones.Count == 0) throw new FormatException("It has no bones.");
        int order = 0;
        foreach (JsonNode slot in Items(skeleton["slots"])) AddPicture(slot, order++);

        ClipPlayer player = root.Add<ClipPlayer>();
        foreach ((string name, JsonNode animation) in Members(skeleton["animations"])) player.Clips.Add(ReadClip(name, animation));
        return player;
    }

    Transform NewNode(string name, Transform parent, JsonNode place)
    {
        Transform node = (isUi ? new SceneObject(name, typeof(UiRect)) : new SceneObject(name)).Transform;
        // Attached before any number is read, so a bad value can't leave a node outside the tree
        // that Read destroys.
        node.SetParent(parent, false);
        node.LocalPosition = new Vector3(Number(place, "x"), Number(place, "y"));
        node.LocalEulerAngles = new Vector3(0, 0, Number(place, "rotation"));
        node.LocalScale = new Vector3(Number(place, "scaleX", 1), Number(place, "scaleY", 1), 1);
        return node;
    }

    void AddPicture(JsonNode slot, int order)
    {
        // A slot without an attachment shows nothing but still uses up an order number.
        if ((string)slot["attachment"] is not { } attachment) return;
        string name = (string)slot["name"];
        // The skin entry is optional: without it the picture sits unturned on its bone, in the
        // region's own size.
        JsonNode place = skeleton["skins"]?["default"]?[name]?[attachment];
        Sprite sprite = regions[(string)place?["path"] ?? attachment];
        var size = new Vector2(Number(place, "width", sprite.Pixels.width), Number(place, "height", sprite.Pixels.height));
        Transform node = NewNode(name + " picture", bones[(string)slot["bone"]].Node, place);
        if (node is UiRect rect)
        {
            node.Object.Add<Image>().Sprite = sprite;
            rect.SizeDelta = size;
            // Puts the picture behind its bone's earlier pictures in the child list but ahead of
            // the child bones. With children A, forearm and the new B, one other child has an
            // image, so B moves to 1: A, B, forearm.
            rect.SiblingIndex = Enumerable.Range(0, rect.Parent.ChildCount - 1).Count(i => rect.Parent.Child(i).Get<Image>() != null);
            return;
        }
        SpriteRenderer renderer = node.Object.Add<SpriteRenderer>();
        renderer.Sprite = sprite;
        renderer.Order = order;
        Vector3 scale = node.LocalScale;
        // Undoes the sprite's pixels per unit: a region 200 pixels wide has a LocalRect 2 wide, so
        // a size of 200 gives a factor of 100.
        node.LocalScale = new Vector3(scale.x * size.x / sprite.LocalRect.width, scale.y * size.y / sprite.LocalRect.height, 1);
    }

    Clip ReadClip(string name, JsonNode animation)
    {
        // The length starts just above zero, so a clip without keys still has one; TimeOf raises
        // it to the latest key while the lists below are filled.
        var clip = new Clip { Name = name, Seconds = 0.001f };
        foreach ((string bone, JsonNode keys) in Members(animation["bones"]))
        {
            clip.Tracks.Add(new ClipTrack
            {
                Part = bones[bone].Path,
                Ease = Ease.Linear,
                Turn = [.. Items(keys["rotate"]).Select(key => new Vector2(TimeOf(key), Number(key, "angle")))],
                Move = [.. Items(keys["translate"]).Select(key => Pair(key, 0))],
                Scale = [.. Items(keys["scale"]).Select(key => Pair(key, 1))],
            });
        }
        return clip;

        // Time goes into x and the values into y and z; a missing axis gets the neutral value, 0
        // for moves and 1 for scales.
        Vector3 Pair(JsonNode key, float plain) => new(TimeOf(key), Number(key, "x", plain), Number(key, "y", plain));

        float TimeOf(JsonNode key)
        {
            float time = Number(key, "time");
            clip.Seconds = Math.Max(clip.Seconds, time);
            return time;
        }
    }

    /// <summary>A line without a colon names a region; "xy" and "size" below it say where it lies, from the upper left.</summary>
    static Dictionary<string, Sprite> ReadAtlas(Texture texture, string text)
    {
        var regions = new Dictionary<string, Sprite>();
        string name = null;
        Vector2? corner = null;
        foreach (string line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            string[] words = line.Split([':', ','], StringSplitOptions.TrimEntries);
            // A new name forgets the last corner, so a "size" with no "xy" since the name, as in a
            // page's heading, makes no region.
            if (words.Length == 1) (name, corner) = (line, null);
            else if (words[0] == "xy") corner = Pair(words);
            else if (words[0] == "size" && corner is { } at)
            {
                Vector2 size = Pair(words);
                // Turns the upper-left origin into a lower-left one: height 512, y 10 and size 100
                // give 402.
                var pixels = new Rect(at.x, texture.Height - at.y - size.y, size.x, size.y);
                regions[name] = new Sprite(texture, pixels, new Vector2(0.5f, 0.5f)) { Name = name };
            }
        }
        return regions;

        static Vector2 Pair(string[] words) =>
            new(float.Parse(words[1], CultureInfo.InvariantCulture), float.Parse(words[2], CultureInfo.InvariantCulture));
    }

    /// <summary>
    /// A missing list, or a value of another kind, counts as empty.
    /// </summary>
    static IEnumerable<JsonNode> Items(JsonNode node) => (node as JsonArray ?? []).Where(item => item != null);
    static IEnumerable<KeyValuePair<string, JsonNode>> Members(JsonNode node) =>
        (node as JsonObject ?? []).Where(pair => pair.Value != null);
    /// <summary>
    /// Accepts a null node, but a member that is no number throws.
    /// </summary>
    static float Number(JsonNode node, string member, float plain = 0) => (float?)node?[member] ?? plain;
}
