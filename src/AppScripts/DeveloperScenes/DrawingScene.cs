/*
 * Builds a scene of renderer samples from a prefab and adds in code what is drawn or moved there.
 * Build loads the prefab into a new canvas and puts this component on it; OnCreated then finds the
 * panels by their paths and fills them one after another. The paths must therefore match the names
 * in the prefab. Follow and Lamp are small helpers that keep working afterwards, one steering the
 * second camera and the other colouring the meeting zone.
 */
using StageEngine;
using StgUtils;

namespace AppScripts;

/// <summary>One of each thing that the renderer draws, side by side.</summary>
sealed class DrawingScene : Component
{
    static readonly Color Ink = Color.Parse("#33415C");

    internal static void Build()
    {
        Canvas canvas = WidgetScene.MakeCanvas(halfHeight: 375);
        // The component goes onto the root of the loaded prefab, since the paths in OnCreated
        // start from there.
        BuiltIn.LoadGo("Prefabs/Developer/Drawing", canvas.Transform).Add<DrawingScene>();
    }

    protected override void OnCreated()
    {
        // World pictures stand in a canvas at a hundred times their size.
        foreach (string name in (string[])["Order/Cat", "Order/Dog", "Order/Bird"])
            Transform.Find(name).LocalScale = new Vector3(100, 100, 1);
        DrawLines();
        Transform.Find("Effects/Grey").Object.Get<Image>().Material = new Material("Custom/GrayShader");
        Transform.Find("Effects/Streak").Object.Get<Image>().Material = CUITools.logoLight;
        CopyPicture();
        LayTiles();
        Transform.Find("Meeting/Zone").Object.Add<Lamp>();
        UiRect runner = Transform.Find("Meeting/Runner") as UiRect;
        // The runner eases to x = 110 in 1.5 seconds and back, without end, so the zone's Lamp
        // keeps getting begin and end calls.
        Tween.MoveAnchoredX(runner, 110, 1.5f).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);
    }

    void DrawLines()
    {
        LineRenderer line = Transform.Find("Lines/Line").Object.Get<LineRenderer>();
        line.Points.AddRange([new(-130, 40), new(-80, 70), new(-30, 20), new(20, 60)]);
        line.Widths.AddRange([3, 9, 18]);

        // Vertex colours, a negative width and nothing at all, as notation builds them.
        MeshBuilder mesh = Transform.Find("Lines/Mesh").Object.Get<MeshRenderer>().Mesh;
        mesh.AddQuad(new Rect(-130, -30, 60, 50), new Vector4(0, 0, 1, 1), Color.Parse("86CFFF"));
        // A width of -60 from x = 0 covers -60 to 0, with the left and right corners changed
        // about.
        mesh.AddQuad(new Rect(0, -30, -60, 50), new Vector4(0, 0, 1, 1), Color.Parse("3DC98A"));
        mesh.AddQuad(default, default, Color.white);
        // The quads already hold vertices in this mesh, so the triangle counts from the index
        // returned here and not from zero.
        int first = mesh.Add(new Vector3(20, -30), default, Color.red);
        mesh.Add(new Vector3(70, 40), default, Color.green);
        mesh.Add(new Vector3(120, -30), default, Color.blue);
        mesh.AddTriangle(first, first + 1, first + 2);

        // A sloped beam: turned, and sheared so that its ends stay upright.
        SpriteRenderer beam = Transform.Find("Lines/Beam").Object.Get<SpriteRenderer>();
        beam.Sprite = new Sprite(Texture.White);
        beam.Material = new Material("Shader/SkewMat");
        const float slope = 0.4f, length = 90, thickness = 14;
        // The shear undoes the lean that the turn gives the ends. It is scaled by thickness over
        // length because the beam is stretched unevenly: 0.4 * 14 / 90 is about 0.062.
        beam.Material.Set("_HorizontalSkew", slope * thickness / length);
        beam.Transform.LocalScale = new Vector3(length * 25, thickness * 25, 1);
        // The angle whose tangent is the slope, in degrees: 0.4 gives about 21.8.
        beam.Transform.LocalEulerAngles = new Vector3(0, 0, MathF.Atan(slope) * 180 / MathF.PI);
    }

    /// <summary>A second camera sees the same world pictures, and its own picture hangs in the panel.</summary>
    void CopyPicture()
    {
        Camera second = new SceneObject("Second Camera").Add<Camera>();
        second.HalfHeight = 80;
        second.Depth = -1;
        second.Background = Color.Parse("FFF3D6");
        // Twice the 260 by 160 at which the copy is shown, so the proportions agree and the
        // picture is not squashed.
        second.Target = new RenderTarget(520, 320);
        second.Object.Add<Follow>().Target = Transform.Find("Order/Dog");
        RawImage copy = new SceneObject("Copy", typeof(UiRect), typeof(RawImage)).Get<RawImage>();
        copy.Transform.SetParent(Transform.Find("Copies"), false);
        copy.Rect.SizeDelta = new Vector2(260, 160);
        copy.Rect.AnchoredPosition = new Vector2(0, -15);
        copy.Texture = second.Target;
    }

    void LayTiles()
    {
        // Neighbours cut from one picture meet without a seam at an odd size.
        Texture whole = new(64, 64);
        whole.Fill(Color.Parse("4DA3FF"));
        Transform floor = Transform.Find("Tiles/Seamless");
        for (int i = 0; i < 16; i++)
        {
            Image tile = new SceneObject("Tile", typeof(UiRect), typeof(Image)).Get<Image>();
            tile.Transform.SetParent(floor, false);
            // The remainder gives the column and the whole quotient the row: tile 6 takes the 16
            // by 16 cut at (32, 16).
            tile.Sprite = new Sprite(whole, new Rect(i % 4 * 16, i / 4 * 16, 16, 16), Vector2.zero);
            tile.Rect.SizeDelta = new Vector2(33.3f, 33.3f);
            // Taking off 1.5 centres four tiles around zero, at -49.95, -16.65, 16.65 and 49.95.
            // The step equals the tile's size, so the edges touch.
            tile.Rect.AnchoredPosition = new Vector2((i % 4 - 1.5f) * 33.3f, (i / 4 - 1.5f) * 33.3f);
        }

        Texture pixels = new(4, 4) { PointFilter = true };
        // Adding the row number shifts each row by one and makes a chequerboard; i alone would
        // give stripes. Pixels 3 and 4 are both yellow, pixel 5 is ink.
        pixels.SetPixels([.. Enumerable.Range(0, 16).Select(i => (Color32)((i + i / 4) % 2 == 0 ? Ink : Color.Parse("FFC93C")))]);
        Transform.Find("Tiles/Pixels").Object.Get<Image>().Sprite = new Sprite(pixels);
    }

    /// <summary>
    /// Keeps its object 50 units below the target on the z axis, at the same x and y, so the dog
    /// stays in the middle of the second camera's picture.
    /// </summary>
    sealed class Follow : Component
    {
        public Transform Target;
        protected override void OnLateFrame() => Transform.Position = Target.Position - new Vector3(0, 0, 50);
    }

    /// <summary>
    /// Shows overlap calls as colour: yellow when another shape comes in, pale blue when it goes.
    /// Until the first call the image keeps the colour of the prefab.
    /// </summary>
    sealed class Lamp : Component, IOverlap
    {
        public void OnOverlapBegin(OverlapShape other) => Get<Image>().Color = Color.Parse("FFC93C");
        public void OnOverlapEnd(OverlapShape other) => Get<Image>().Color = Color.Parse("BFE6FF");
    }
}
