namespace StageEngine;

/// <summary>
/// Mirrored is for grounds that an AspectFitter lays over their whole parent: on a longer
/// one they stay as high as it and go on to both sides.
/// </summary>
public enum ImageType { Simple, Sliced, Tiled, Filled, Mirrored }
public enum FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 }

/// <summary>Shows a sprite, or a plain surface without one. Setting a sprite never resizes it.</summary>
public class Image : Graphic
{
    const int MaxTiles = 4000;
    static readonly Vector4 WholeUv = new(0, 0, 1, 1);

    Sprite sprite;
    ImageType imageType;
    float fillAmount = 1;
    FillMethod fillMethod = FillMethod.Radial360;
    int fillOrigin;
    bool fillClockwise = true, preserveAspect;

    public Sprite Sprite
    {
        get => sprite;
        set
        {
            if (ReferenceEquals(sprite, value)) return;
            sprite = value;
            MarkDirty();
            if (Rect is not null) Layout.Changed(Rect);
        }
    }
    public ImageType Type { get => imageType; set { if (imageType == value) return; imageType = value; MarkDirty(); } }
    public float FillAmount
    {
        get => fillAmount;
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (fillAmount == value) return;
            fillAmount = value;
            MarkDirty();
        }
    }
    public FillMethod FillMethod { get => fillMethod; set { fillMethod = value; MarkDirty(); } }
    /// <summary>
    /// Horizontal: left, right. Vertical: bottom, top. Radial90: lower left, upper left, upper right, lower right.
    /// Radial180: bottom, left, top, right. Radial360: bottom, right, top, left.
    /// </summary>
    public int FillOrigin { get => fillOrigin; set { fillOrigin = value; MarkDirty(); } }
    public bool FillClockwise { get => fillClockwise; set { fillClockwise = value; MarkDirty(); } }
    public bool PreserveAspect { get => preserveAspect; set { preserveAspect = value; MarkDirty(); } }

    Vector2 NativeSize => sprite == null ? Rect.WishedSize : sprite.Pixels.Size * (100 / sprite.PixelsPerUnit);
    internal override Vector2 Preferred => NativeSize;
    // Derived kinds may draw anywhere.
    private protected override Area Room => GetType() == typeof(Image) ? Area.Of(Rect.LocalRect) : base.Room;

    public override void SetNativeSize() { if (sprite != null) Rect.SetSize(NativeSize); }

    protected override void BuildMesh(MeshBuilder mesh)
    {
        bool hasSprite = sprite != null;
        mesh.Use(hasSprite ? sprite.Texture : Texture.White);
        Vector4 uv = hasSprite ? sprite.Uv : WholeUv;
        Rect at = imageType is ImageType.Simple or ImageType.Filled ? Fitted(Rect.LocalRect) : Rect.LocalRect;
        switch (imageType)
        {
            case ImageType.Sliced when hasSprite && sprite.Border != Vector4.zero: AddSliced(mesh, at, uv); break;
            case ImageType.Tiled when hasSprite: AddTiled(mesh, at, uv); break;
            case ImageType.Filled: AddFilled(mesh, at, uv); break;
            case ImageType.Mirrored: AddMirrored(mesh, at, uv); break;
            default: mesh.AddQuad(at, uv, Color.white); break;
        }
    }

    Rect Fitted(Rect box)
    {
        if (!preserveAspect || sprite == null) return box;
        Vector2 picture = sprite.Pixels.Size;
        if (picture.x <= 0 || picture.y <= 0) return box;
        float scale = MathF.Min(box.width / picture.x, box.height / picture.y);
        Vector2 size = picture * scale, pivot = Rect.Pivot;
        return new(box.x + (box.width - size.x) * pivot.x, box.y + (box.height - size.y) * pivot.y, size.x, size.y);
    }

    /// <summary>Corners keep their size, edges stretch one way, the middle both.</summary>
    void AddSliced(MeshBuilder mesh, Rect at, Vector4 uv)
    {
        Vector4 b = sprite.Border;
        Vector2 pixels = sprite.Pixels.Size;
        float unit = 100 / sprite.PixelsPerUnit;
        // Borders that would overlap shrink, both ways alike: round corners stay round.
        float s =
            unit
            * MathF.Min(1,
                MathF.Min(at.width / MathF.Max(1e-3f, (b.x + b.z) * unit), at.height / MathF.Max(1e-3f, (b.y + b.w) * unit)));
        float du = (uv.z - uv.x) / pixels.x, dv = (uv.w - uv.y) / pixels.y;
        ReadOnlySpan<float> x = [at.xMin, at.xMin + b.x * s, at.xMax - b.z * s, at.xMax],
            u = [uv.x, uv.x + b.x * du, uv.z - b.z * du, uv.z];
        ReadOnlySpan<float> y = [at.yMin, at.yMin + b.y * s, at.yMax - b.w * s, at.yMax],
            v = [uv.y, uv.y + b.y * dv, uv.w - b.w * dv, uv.w];
        for (int i = 0; i < 3; i++)
            for (int j = 0; j < 3; j++)
                if (x[i + 1] > x[i] && y[j + 1] > y[j])
                    mesh.AddQuad(new Rect(x[i], y[j], x[i + 1] - x[i], y[j + 1] - y[j]),
                        new Vector4(u[i], v[j], u[i + 1], v[j + 1]), Color.white);
    }

    /// <summary>Whole sprites from the lower left, cut at the far edges.</summary>
    void AddTiled(MeshBuilder mesh, Rect at, Vector4 uv)
    {
        Vector2 tile = NativeSize;
        if (tile.x <= 0 || tile.y <= 0 || at.width / tile.x * (at.height / tile.y) > MaxTiles)
        {
            mesh.AddQuad(at, uv, Color.white);
            return;
        }
        for (float y = at.yMin; y < at.yMax - 1e-3f; y += tile.y)
            for (float x = at.xMin; x < at.xMax - 1e-3f; x += tile.x)
            {
                float w = MathF.Min(tile.x, at.xMax - x), h = MathF.Min(tile.y, at.yMax - y);
                mesh.AddQuad(new Rect(x, y, w, h),
                    new Vector4(uv.x, uv.y, uv.x + (uv.z - uv.x) * w / tile.x, uv.y + (uv.w - uv.y) * h / tile.y), Color.white);
            }
    }

    void AddMirrored(MeshBuilder mesh, Rect at, Vector4 uv)
    {
        float kept = Transform.Parent is UiRect parent && at.height > 0 ? MathF.Min(1, parent.Size.y / at.height) : 1;
        var middle = new Rect(at.x + at.width * (1 - kept) / 2, at.y + at.height * (1 - kept) / 2, at.width * kept, at.height * kept);
        if (kept < 1 && kept > 0)
        {
            var turned = new Vector4(uv.z, uv.y, uv.x, uv.w);
            // One unit lies below the middle, or a gap would shine through.
            float next = middle.width - 1;
            mesh.AddQuad(middle with { x = middle.x - next }, turned, Color.white);
            mesh.AddQuad(middle with { x = middle.x + next }, turned, Color.white);
        }
        mesh.AddQuad(middle, uv, Color.white);
    }

    void AddFilled(MeshBuilder mesh, Rect at, Vector4 uv)
    {
        if (fillAmount <= 0) return;
        if (fillAmount >= 1) { mesh.AddQuad(at, uv, Color.white); return; }
        float rest = 1 - fillAmount;
        switch (fillMethod)
        {
            case FillMethod.Horizontal: AddPart(mesh, at, uv, fillOrigin == 1 ? rest : 0, 0, fillOrigin == 1 ? 1 : fillAmount, 1); break;
            case FillMethod.Vertical: AddPart(mesh, at, uv, 0, fillOrigin == 1 ? rest : 0, 1, fillOrigin == 1 ? 1 : fillAmount); break;
            // The centre as a part of the rect, the angle where an anticlockwise sweep begins, and its whole length.
            case FillMethod.Radial90:
                AddSector(
                    mesh, at, uv, fillOrigin is 2 or 3 ? 1 : 0, fillOrigin is 1 or 2 ? 1 : 0,
                    fillOrigin switch { 0 => 0, 1 => -90, 2 => 180, _ => 90 }, 90);
                break;
            case FillMethod.Radial180:
                AddSector(mesh, at, uv, fillOrigin switch { 1 => 0, 3 => 1, _ => 0.5f }, fillOrigin switch { 0 => 0, 2 => 1, _ => 0.5f },
                    fillOrigin switch { 0 => 0, 1 => -90, 2 => 180, _ => 90 }, 180);
                break;
            default: AddSector(mesh, at, uv, 0.5f, 0.5f, fillOrigin switch { 0 => -90, 1 => 0, 2 => 90, _ => 180 }, 360); break;
        }
    }

    static void AddPart(MeshBuilder mesh, Rect at, Vector4 uv, float x0, float y0, float x1, float y1) =>
        mesh.AddQuad(
            new Rect(at.x + at.width * x0, at.y + at.height * y0, at.width * (x1 - x0), at.height * (y1 - y0)),
            new Vector4(uv.x + (uv.z - uv.x) * x0, uv.y + (uv.w - uv.y) * y0, uv.x + (uv.z - uv.x) * x1,
                uv.y + (uv.w - uv.y) * y1),
            Color.white);

    /// <summary>
    /// A fan around the centre. Angles are measured in a space where the rect reaches one unit from the centre on
    /// each side that it has, so half an amount is half the picture whatever its shape.
    /// </summary>
    void AddSector(MeshBuilder mesh, Rect at, Vector4 uv, float cx, float cy, float from, float whole)
    {
        if (fillClockwise) from += whole;
        float end = from + whole * fillAmount * (fillClockwise ? -1 : 1);
        float step = fillClockwise ? -1 : 1;
        float reachX = cx == 0.5f ? 0.5f : 1, reachY = cy == 0.5f ? 0.5f : 1;

        int centre = AddAt(mesh, at, uv, cx, cy);
        int last = -1;
        for (float angle = from; ;)
        {
            float radians = angle * MathF.PI / 180, x = MathF.Cos(radians), y = MathF.Sin(radians);
            float longest = MathF.Max(MathF.Abs(x), MathF.Abs(y));
            int corner = AddAt(mesh, at, uv, Math.Clamp(cx + x / longest * reachX, 0, 1), Math.Clamp(cy + y / longest * reachY, 0, 1));
            if (last >= 0) mesh.AddTriangle(centre, last, corner);
            last = corner;
            if ((end - angle) * step <= 1e-4f) return;
            // The outline only bends at multiples of 45 degrees.
            float bend = step > 0 ? (MathF.Floor(angle / 45 + 1e-4f) + 1) * 45 : (MathF.Ceiling(angle / 45 - 1e-4f) - 1) * 45;
            angle = (end - bend) * step > 0 ? bend : end;
        }
    }

    static int AddAt(MeshBuilder mesh, Rect at, Vector4 uv, float x, float y) =>
        mesh.Add(new Vector3(at.x + at.width * x, at.y + at.height * y),
            new Vector2(uv.x + (uv.z - uv.x) * x, uv.y + (uv.w - uv.y) * y), Color.white);
}

/// <summary>Shows any texture or a region of it: video, camera, downloaded pictures, render targets.</summary>
public sealed class RawImage : Graphic
{
    Texture texture;
    Rect region = new(0, 0, 1, 1);

    public Texture Texture { get => texture; set { if (ReferenceEquals(texture, value)) return; texture = value; MarkDirty(); } }
    /// <summary>In parts of the texture; (0, 0, 1, 1) is all of it.</summary>
    public Rect Region { get => region; set { region = value; MarkDirty(); } }

    public override void SetNativeSize()
    {
        if (texture != null) Rect.SetSize(new Vector2(texture.Width * region.width, texture.Height * region.height));
    }

    protected override void BuildMesh(MeshBuilder mesh)
    {
        mesh.Use(texture != null ? texture : Texture.White);
        mesh.AddQuad(Rect.LocalRect, new Vector4(region.xMin, region.yMin, region.xMax, region.yMax), Color.white);
    }
}
