/*
 * Builds the objects of the strip and looks after the pools that its notes are taken from.
 * OnCreated makes the tree once; SetUpLines and SetUpScrolling then fit it to the staff size and
 * to the line mode. MakePools fills named pools that strips of a scene share. Removed nodes come
 * back through OnRevemoFromParentHandle, which one strip at a time holds in a static handle, and
 * ReleasePools passes that handle on and clears the pools when no other strip needs them.
 */
using com.quorble.common;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace com.quorble.MusicalNotation;

// The objects that the strip consists of, and the pools that its notes come from.
public partial class MusicalNotationGameLayer
{
    static readonly Color CursorColor = Color.Parse("#79FF00A0");
    static readonly List<MusicalNotationGameLayer> living = [];
    /// <summary>
    /// ReleasePools clears just these names, so a pool added to MakePools needs its name here as
    /// well.
    /// </summary>
    static readonly string[] poolNames =
        ["spriteNode", "imageNode", "skewNode", "ccNode", "mnChordNameNode", "mnSimpleNameNode", "lyricsNode", "lineNode"];

    /// <summary>
    /// Static fields outlive the strips they refer to, so both are emptied whenever the frame loop
    /// begins.
    /// </summary>
    static MusicalNotationGameLayer() => FrameLoop.Beginning += () =>
    {
        living.Clear();
        PanelExtends.onRevemoFromParentHandle = null;
    };

    [NotCopied] public SceneObject GetContentNode { get => contentNode; set => contentNode = value; }
    public SceneObject GetPart1ContentNode => upper.Root;
    public SceneObject GetPart2ContentNode => lower.Root;
    public SceneObject GetSectionBgTipContentNode => upper.SectionTips;

    protected override void OnCreated()
    {
        base.OnCreated();
        living.Add(this);
        // Assigned, not added: the newest strip takes the handle over from the one before.
        PanelExtends.onRevemoFromParentHandle = OnRevemoFromParentHandle;

        SceneObject lines = NewRect("stringContentNode", Object, new(0, 0.5f), new(1, 0.5f), new(0, 0.5f));
        for (int n = 1; n <= 5; n++)
        {
            SceneObject line = NewRect(n.ToString(System.Globalization.CultureInfo.InvariantCulture),
                lines, new(0, 1), new(1, 1), new(0.5f, 0.5f));
            Picture(line, spriteSet.unit44, Color.black);
        }
        // Copied once the five lines are in place, so that the lower staff gets them too. Later
        // changes to one set do not reach the other, which is why SetUpLines treats both.
        SceneObject lines2 = EngineObject.Copy(lines, Object.Transform);
        lines2.Name = "stringContentNode2";
        lines2.Active = false;

        contentNode = NewRect("contentNode", Object, new(0, 0.5f), new(0, 0.5f), new(0, 0.5f));
        SceneObject part1 = NewRect("part1ContentNode", contentNode, Vector2.zero, Vector2.zero, Vector2.zero);
        foreach (string name in StripStaff.Containers) NewRect(name, part1, Vector2.zero, Vector2.zero, Vector2.zero);
        // The containers must all exist by now, as the second part gets its own only through this
        // copy.
        SceneObject part2 = EngineObject.Copy(part1, contentNode.Transform);
        part2.Name = "part2ContentNode";
        part2.Active = false;
        upper = new StripStaff(lines, part1);
        lower = new StripStaff(lines2, part2);

        staveLeftNode = NewRect("staveLeftNode", contentNode, new(0, 0.5f), new(0, 0.5f), new(1, 0.5f));
        SceneObject brace = NewRect("staveLeftImage", staveLeftNode, new(1, 0), Vector2.one, new(1, 0.5f));
        Picture(brace, spriteSet.staveLeft, Color.black);
        SceneObject bar = NewRect("staveLeftBar", staveLeftNode, new(1, 0), Vector2.one, new(0, 0.5f));
        Picture(bar, spriteSet.unit44, Color.black);

        cursorNode = NewRect("cursorNode", Object, new(0, 0.5f), new(0, 0.5f), new(0.5f, 0.5f));
        Picture(cursorNode, spriteSet.unit44, CursorColor);
        cursorNode.setContentSizeX(4);

        multipleContentNode = NewRect("multipleContentNode", Object, new(0, 1), Vector2.one, new(0.5f, 1));
        multipleContentNode.Active = false;

        SceneObject view = EngineObject.Copy(
            MainAssetsManager.LittleGame.Load<SceneObject>(MNNode.MNGamePrefabPath + "scrollViewNode"), Object.Transform);
        view.Name = "scrollViewNode";
        scrollViewRect = view.Get<ScrollView>();
        // The strip's own rectangle is the window through which the content is seen.
        scrollViewRect.Viewport = Rect;
        scrollViewRect.Changed.Add(onScrollviewChanged);
        // Found by name, so the prefab must keep a child called exactly this.
        scrollBar = view.getChildByName("Scrollbar Horizontal").Get<ScrollBar>();

        // Behind what the host has put into the strip; the scroll view lies on top, so that fingers reach it.
        int place = 0;
        // Later siblings are drawn over earlier ones: the cursor at 3 covers the notes at 2, and
        // both cover the staff lines at 0 and 1.
        foreach (SceneObject part in new[] { lines, lines2, contentNode, cursorNode, multipleContentNode })
            part.Transform.SiblingIndex = place++;
    }

    void SetUpLines()
    {
        float space = Space;
        StripStaff.SetUpLines(upper.Lines, space, splitWidth);
        StripStaff.SetUpLines(lower.Lines, space, splitWidth);
        (upper.Lines.Active, lower.Lines.Active) = (ShowsLines, false);
        // The distance between the staves plus one staff of four spaces: with a space of 10 and a
        // distance of 120 the height is 160, enough for both staves.
        float height = 4 * space + TRACK_SPACE_HEIGHT;
        staveLeftNode.setContentSize(contentSize.x + cursorOffsetWidth, height);
        // Relies on the order in OnCreated, where the brace is made before the bar.
        UiRect brace = staveLeftNode.Transform.Child(0).Object.Rect, bar = staveLeftNode.Transform.Child(1).Object.Rect;
        (brace.SizeDelta, brace.AnchoredPosition) = (new(1.1f * space, 0), new(-0.4f * space, 0));
        // Never thinner than 1.5. The bar stretches with its parent, so the second number makes it
        // longer by one line width, half at each end.
        bar.SizeDelta = new(MathF.Max(1.5f, splitWidth), splitWidth);
    }

    void SetUpScrolling()
    {
        (contentNode.Active, multipleContentNode.Active) = (!MULTIPLE_LINE_MODE, MULTIPLE_LINE_MODE);
        // Must be the container that was just made active, since the scroll view moves only its
        // content.
        scrollViewRect.Content = MULTIPLE_LINE_MODE ? multipleContentNode.Rect : contentNode.Rect;
        scrollViewRect.HorizontalBar = scrollBar;
        scrollBar.Object.Active = !MULTIPLE_LINE_MODE;
        (scrollViewRect.Horizontal, scrollViewRect.Vertical) = (enableScroll && !MULTIPLE_LINE_MODE, enableScroll && MULTIPLE_LINE_MODE);
    }

    // Pools

    /// <summary>What the pool "spriteNode" holds copies of.</summary>
    public static SceneObject NewSpriteNode(Transform parent)
    {
        // Comes back inactive, as it serves as a pattern for copies and is not meant to be seen
        // itself.
        SceneObject made = EngineObject.Copy(
            MainAssetsManager.LittleGame.Load<SceneObject>(MNNode.MNGamePrefabPath + "spriteNode"), parent);
        made.Get<SpriteRenderer>().SortingLayer = SortingLayers.Get("MNSprite");
        (made.Layer, made.Active) = (StgUtils.CCanvas.SceneSpriteLayer, false);
        return made;
    }

    /// <summary>Strips of one scene share them, so what is there stays.</summary>
    void MakePools()
    {
        // An inactive root hides all nodes that wait in the pools.
        ObjectPool.getInstance().getPoolRootObject().Active = false;
        if (spriteNode == null) spriteNode = NewSpriteNode(Object.Transform);
        StaffPools.Make("spriteNode", 20, () => EngineObject.Copy(spriteNode));
        // Starts from the same pattern as "spriteNode". On return, these nodes are sorted by their
        // picture, see OnRevemoFromParentHandle.
        StaffPools.Make("imageNode", 300, () => EngineObject.Copy(spriteNode));
        StaffPools.Make("skewNode", 40, () =>
        {
            SceneObject slanted = EngineObject.Copy(spriteNode);
            // Each slanted node has a material of its own, so changing one leaves the others
            // alone.
            slanted.Get<SpriteRenderer>().Material = new Material("Shader/SkewMat");
            return slanted;
        });
        StaffPools.Make("ccNode", 200, () => new SceneObject("ccNode"));
        StaffPools.Make("mnChordNameNode", 20, SpritePen.NewText);
        // For what a host writes at its own nodes.
        StaffPools.Make("mnSimpleNameNode", 4, SpritePen.NewText);
        StaffPools.Make("lyricsNode", 60, SpritePen.NewText);
    }

    /// <summary>A pool of images of the canvas that all show one picture.</summary>
    public void _createPoolWithSpriteImage(string name, int num, Sprite spr) => StaffPools.Make(name, num, () =>
    {
        SceneObject image = ImagePen.NewImage();
        image.setSprite(spr);
        return image;
    });

    /// <summary>The last strip of a scene takes the pools along; the youngest of the others goes on collecting removed nodes.</summary>
    void ReleasePools()
    {
        // A handle that belongs to another strip is left alone. This strip must have left the
        // living list by now, or it would hand the handle to itself and count as a remaining strip
        // of its scene.
        if (PanelExtends.onRevemoFromParentHandle == OnRevemoFromParentHandle)
            PanelExtends.onRevemoFromParentHandle = living.Count > 0 ? living[^1].OnRevemoFromParentHandle : null;

        // Pools of another scene than the present one go with that scene.
        if (Object.Scene != Scenes.OfNewObjects || living.Exists(other => other.Object.Scene == Object.Scene) || SharesScene) return;
        // Pools that NotationPools holds are spared, even when the last strip goes.
        foreach (string name in poolNames)
            if (!NotationPools.Holds(name)) ObjectPool.getInstance().clearPool(name);
    }

    /// <summary>Gives removed nodes back to their pools; true leaves an object to whoever removes it.</summary>
    public bool OnRevemoFromParentHandle(SceneObject node)
    {
        string name = node.Name;
        bool isContainer = name.StartsWith("ccNode", StringComparison.Ordinal);
        // The scale would otherwise stay with the container and show at its next use.
        if (isContainer && isAIRecital) node.setScale1(1);
        string key = isContainer ? "ccNode" : name.StartsWith("imageNode", StringComparison.Ordinal) ? PanelExtends.PictureKey(node) : name;
        // A line node keeps its inner structure for reuse, and only the measures and beats in its
        // parts are taken out. Other nodes lose all their children, except those named
        // "SingFruitBeat", which keep theirs.
        if (name.StartsWith("lineNode", StringComparison.Ordinal))
        {
            key = "lineNode";
            foreach (string part in LineParts)
            {
                node.getChildByName(part + "/measureContentNode").removeAllChildren();
                node.getChildByName(part + "/beatContentNode").removeAllChildren();
            }
        }
        else if (!name.StartsWith("SingFruitBeat", StringComparison.Ordinal))
        {
            int dash = key.IndexOf('-');
            // A pool for the full key comes first. Without one, the part before the dash counts,
            // so "spriteNode-3" goes back to "spriteNode".
            if (dash > 0 && !ObjectPool.getInstance().hasPool(key)) key = key[..dash];
            node.removeAllChildren();
        }
        ObjectPool pools = ObjectPool.getInstance();
        if (!pools.hasPool(key)) return true;
        // False keeps the node's local values rather than its place on the screen, so the pool
        // root's own position does not alter them.
        node.Transform.SetParent(pools.getPoolRootObject().Transform, false);
        pools[key] = node;
        return false;
    }
}
