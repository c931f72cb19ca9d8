/*
 * Draws a string as a glyph mesh in the world and keeps that mesh from one paint to the next. The
 * properties only store values; the next Paint notices a difference. Paint works out how many
 * pixels the text needs, asks IsStale whether the mesh still fits, and lets Build lay it out anew
 * and record what it was built for.
 */
namespace StageEngine;

/// <summary>Text that stands in the world, held at the object's place by its anchor.</summary>
public sealed class TextMesh : WorldRenderer, IColored
{
    readonly TextLayout layout = new();
    readonly MeshBuilder mesh = new();
    int builtGeneration = -1;
    float builtFor, lastWanted;
    string value = "";
    TextSettings settings = new(null, 30, FontStyle.Normal, Color.white, TextAlign.UpperLeft, 1, true, false, false);
    TextSettings builtSettings;

    public string Value { get => value; set => this.value = value ?? ""; }
    public Font Font { get => settings.Font; set => settings.Font = value; }
    public int Size { get => settings.Size; set => settings.Size = value; }
    public FontStyle Style { get => settings.Style; set => settings.Style = value; }
    public TextAlign Anchor { get => settings.Align; set => settings.Align = value; }
    public float LineSpacing { get => settings.LineSpacing; set => settings.LineSpacing = value; }
    public bool RichText { get => settings.RichText; set => settings.RichText = value; }
    /// <summary>At 10, text of size 30 is 30 units high.</summary>
    public float CharacterSize { get; set; } = 10;
    public Color Color { get; set; } = Color.white;

    public float PreferredWidth => TextLayout.PreferredWidth(value, settings) * CharacterSize / 10;

    public override void Paint(Painter painter)
    {
        if (value.Length == 0 || Color.a <= 0) return;
        System.Numerics.Matrix4x4 m = Transform.ToWorld;
        // The second row of the matrix is where the local up axis lands, so its length is the
        // vertical scale: scale 2 with CharacterSize 10 gives 2.
        float height = MathF.Sqrt(m.M21 * m.M21 + m.M22 * m.M22 + m.M23 * m.M23) * CharacterSize / 10;
        float wanted = height * painter.PixelsPerUnit(new Vector3(m.M41, m.M42, m.M43));
        if (wanted <= 0) return;
        if (IsStale(wanted)) Build(wanted);
        lastWanted = wanted;
        bool ownColors = layout.HasOwnColors;
        painter.Draw(mesh, System.Numerics.Matrix4x4.CreateScale(CharacterSize / 10) * m, Material, ownColors ? Color.white : Color);
    }

    bool IsStale(float wanted)
    {
        if (builtGeneration != TextLayout.Generation
            || layout.Text != value
            || builtSettings != settings
            || layout.HasOwnColors && layout.Color != Color)
            return true;
        // While it grows or shrinks its old glyphs are scaled; it becomes crisp again where it comes to rest.
        float change = wanted / builtFor;
        // Built for 20 pixels, a wish for 24 waits until two paints in a row ask for it; a wish
        // for 33 is a change of 1.65 and rebuilds at once.
        return MathF.Abs(change - 1) > 0.01f && (wanted == lastWanted || change is < 0.6f or > 1.6f);
    }

    void Build(float pixelsPerUnit)
    {
        layout.Set(value, settings, default);
        // Only a first layout tells whether the text has colors of its own. If so, Color goes into
        // the mesh and Paint draws it with white; otherwise Color is passed when drawing and a new
        // one needs no rebuild.
        if (layout.HasOwnColors) layout.Set(value, settings with { Color = Color }, default);
        mesh.Clear();
        layout.Build(mesh, default, pixelsPerUnit);
        builtGeneration = TextLayout.Generation;
        builtFor = pixelsPerUnit;
        builtSettings = settings;
    }
}
