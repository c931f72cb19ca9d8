/*
 * Collects meshes, quads, clips and masks as world-space vertices, indices and draw commands for
 * one camera. Begin empties the stream and End hands it to Gpu; between them Draw and DrawQuad
 * reserve room, write their geometry and call Emit, which lengthens the last command or adds
 * another. Only Emit moves indexCount on, so indices must be written before it. The open clip and
 * mask level are stamped on emitted commands, so pushes and pops must pair up. Describe passes the
 * same commands to a Damage, triangle by triangle.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using Matrix4x4 = System.Numerics.Matrix4x4;
using V3 = System.Numerics.Vector3;
using V4 = System.Numerics.Vector4;

namespace StageEngine;

/// <summary>
/// Ordinary drawing uses None; PushMask marks its commands Raise, and PopMask draws them again as
/// Lower.
/// </summary>
enum StencilUse : byte { None, Raise, Lower }

/// <summary>Triangles in a row that the graphics card draws in one go.</summary>
struct DrawCommand
{
    /// <summary>
    /// The handle of what is bound, so pictures on the same atlas page can share a command.
    /// </summary>
    public uint Texture;
    /// <summary>
    /// A range in the shared index array, always whole triangles.
    /// </summary>
    public int FirstIndex, IndexCount;
    public ClipBox Clip;
    public bool HasClip;
    /// <summary>
    /// How many masks were open when the command was made.
    /// </summary>
    public byte StencilLevel;
    public StencilUse Stencil;
    public MaterialEffect Effect;
    /// <summary>Only for effects that have values of their own.</summary>
    public Material Material;
    /// <summary>
    /// The range of texture coordinates used, lowest in x and y, highest in z and w; filled only
    /// for Streak.
    /// </summary>
    public Vector4 Box;
}

/// <summary>
/// Gathers all that one camera sees in one stream of triangles, and breaks it only where the card must be told something.
/// </summary>
sealed class BatchPainter : Painter
{
    /// <summary>
    /// These arrays grow but never shrink, and are used again after each Begin. The counts below
    /// tell how much of them is valid.
    /// </summary>
    GpuVertex[] vertices = new GpuVertex[16384];
    int[] indices = new int[24576];
    DrawCommand[] commands = new DrawCommand[64];
    int vertexCount, indexCount, commandCount;
    /// <summary>The command that covers the whole target: nothing is seen of those before it.</summary>
    int firstSeen;

    readonly Stack<ClipEntry> clips = new();
    /// <summary>
    /// The commands that each open mask was drawn with, so that PopMask can repeat them.
    /// </summary>
    readonly Stack<(int First, int Count)> masks = new();
    ClipBox clip;
    bool hasClip;
    byte stencilLevel;

    /// <summary>
    /// Remembers the last quad's texture and its place, so a row of quads with the same texture
    /// resolves it once.
    /// </summary>
    Texture lastTexture;
    TexturePlace lastPlace;
    Camera camera;
    Matrix4x4 toClip;
    float halfWidth, halfHeight;
    bool isFlat;

    /// <summary>
    /// What held before the push; IsMask tells PopClip that a mask must be closed as well.
    /// </summary>
    record struct ClipEntry(bool HadClip, ClipBox Before, bool IsMask);

    public override Camera Camera => camera;
    public int Vertices => vertexCount;
    /// <summary>
    /// Leaves out commands hidden by a covering rectangle, whereas Vertices still counts theirs.
    /// </summary>
    public int Commands => commandCount - firstSeen;

    ReadOnlySpan<DrawCommand> Seen => commands.AsSpan(firstSeen, commandCount - firstSeen);

    /// <summary>The matrix leads from the world to -1..1 on a target of this many real pixels.</summary>
    public void Begin(Camera camera, in Matrix4x4 toClip, int width, int height)
    {
        this.camera = camera;
        this.toClip = toClip;
        // Halves, because -1 to 1 is two units wide: a position p lies at (p + 1) * half pixels.
        halfWidth = width / 2f;
        halfHeight = height / 2f;
        // No perspective and no turn: a shift in the world is the same shift on the screen everywhere.
        isFlat =
            toClip.M12 == 0
            && toClip.M21 == 0
            && toClip.M14 == 0
            && toClip.M24 == 0
            && toClip.M34 == 0
            && toClip.M31 == 0
            && toClip.M32 == 0;
        vertexCount = indexCount = commandCount = firstSeen = 0;
        // Forces the first quad to ask for its place again instead of using one from an earlier
        // pass.
        lastTexture = null;
        lastPlace = Gpu.Resolve(Texture.White);
        hasClip = false;
        stencilLevel = 0;
        clips.Clear();
        masks.Clear();
    }

    public void End(bool isAmongSolids = false)
    {
        if (commandCount == 0) return;
        // What covers the rest may itself lie behind a solid.
        if (isAmongSolids) firstSeen = 0;
        // The vertices and indices go over whole, hidden ones included, since commands refer to
        // positions in the full stream; only the list of commands is shortened.
        Gpu.Draw(vertices.AsSpan(0, vertexCount), indices.AsSpan(0, indexCount), Seen, toClip, isAmongSolids);
    }

    /// <summary>Tells where each triangle lies and what it looks like.</summary>
    public void Describe(Damage damage)
    {
        if (camera is not null && camera.ClearsColor) damage.AddEverywhere(Unsafe.BitCast<Color32, uint>(camera.Background));
        foreach (ref readonly DrawCommand command in Seen)
        {
            // Three small numbers are packed side by side: effect from bit 16, stencil use from
            // bit 8, level below. Raise at level 2 adds 1 * 256 + 2.
            ulong settings = Damage.Mix(command.Texture, (uint)command.Effect << 16 | (uint)command.Stencil << 8 | command.StencilLevel);
            (int x, int y, int width, int height) = command.Clip;
            // HashCode.Combine differs between processes, so digests can be compared only within
            // one run.
            if (command.HasClip) settings = Damage.Mix(settings, (uint)HashCode.Combine(x, y, width, height));
            // A streak moves by itself.
            if (command.Effect == MaterialEffect.Streak) settings = Damage.Mix(settings, (ulong)Drawing.FrameNumber);
            // Each triangle starts from the settings alone, so its digest does not depend on its
            // neighbours.
            for (int first = command.FirstIndex; first < command.FirstIndex + command.IndexCount; first += 3)
                DescribeTriangle(damage, indices.AsSpan(first, 3), settings);
        }
    }

    void DescribeTriangle(Damage damage, ReadOnlySpan<int> corners, ulong digest)
    {
        V4 low = new(float.MaxValue), high = new(float.MinValue);
        foreach (int corner in corners)
        {
            ref GpuVertex v = ref vertices[corner];
            V4 at = V4.Transform(new V4(v.X, v.Y, v.Z, 1), toClip);
            // What reaches behind the eye may show anywhere.
            low = V4.Min(low, at.W > 0 ? at / at.W : -V4.One);
            // A corner at or behind the eye contributes -1 to low and 1 to high, so the triangle's
            // box spans the whole target.
            high = V4.Max(high, at.W > 0 ? at / at.W : V4.One);
            // The exact bits of the four floats, taken as two numbers. They are positions after
            // toClip, so a camera that moves changes the digest too.
            Vector128<ulong> place = at.AsVector128().AsUInt64();
            digest = Damage.Mix(Damage.Mix(digest, place[0]), place[1]);
            // Reads U and V in one go, which needs V to follow U directly in GpuVertex.
            digest = Damage.Mix(Damage.Mix(digest, Unsafe.As<float, ulong>(ref v.U)), Unsafe.BitCast<Color32, uint>(v.Color));
        }
        damage.Add(low.X, low.Y, high.X, high.Y, digest);
    }

    V3 ToPixels(V3 world)
    {
        var p = System.Numerics.Vector4.Transform(new System.Numerics.Vector4(world, 1), toClip);
        // The third number is W, not depth. On a target 800 wide, 0.5 after the division lands at
        // 1.5 * 400 = 600.
        return new V3((p.X / p.W + 1) * halfWidth, (p.Y / p.W + 1) * halfHeight, p.W);
    }

    public override float PixelsPerUnit(Vector3 at)
    {
        if (camera is null) return 1;
        // An orthographic view has the same scale at any distance, so 1 will do. Otherwise the
        // distance is measured along the view direction and kept positive for points at or behind
        // the camera.
        float distance = camera.Orthographic ? 1 : MathF.Max(0.01f, Vector3.Dot(at - camera.Transform.Position, camera.Transform.Forward));
        // Pixels of height divided by the world height seen there: 1080 pixels with a half height
        // of 5 give 108.
        return camera.PixelHeight / (2 * camera.HalfHeightAt(distance));
    }

    // Meshes

    public override void Draw(MeshBuilder mesh, in Matrix4x4 toWorld, Material material, Color tint)
    {
        if (mesh.Triangles.Count == 0) return;
        if (material is not null) tint *= material.Color;
        // Triangles before the first run have no texture of their own, so AddRun falls back on the
        // material's or on white.
        if (mesh.Runs.Count == 0 || mesh.Runs[0].FirstIndex > 0)
            AddRun(mesh, 0, mesh.Runs.Count == 0 ? mesh.Triangles.Count : mesh.Runs[0].FirstIndex, null, toWorld, material, tint);
        for (int i = 0; i < mesh.Runs.Count; i++)
        {
            // A run ends where the next begins, the last at the end of the mesh; runs without
            // triangles are skipped.
            int end = i + 1 < mesh.Runs.Count ? mesh.Runs[i + 1].FirstIndex : mesh.Triangles.Count;
            if (end > mesh.Runs[i].FirstIndex) AddRun(mesh, mesh.Runs[i].FirstIndex, end, mesh.Runs[i].Texture, toWorld, material, tint);
        }
    }

    void AddRun(MeshBuilder mesh, int from, int to, Texture texture, in Matrix4x4 toWorld, Material material, Color tint)
    {
        // These spans look straight into the lists, so the mesh must not grow while they are in
        // use.
        ReadOnlySpan<Vertex> source = CollectionsMarshal.AsSpan(mesh.Vertices);
        ReadOnlySpan<int> triangles = CollectionsMarshal.AsSpan(mesh.Triangles)[from..to];
        // Finds the range of vertices this run uses, so only that range is copied.
        int low = int.MaxValue, high = 0;
        foreach (int i in triangles)
        {
            low = Math.Min(low, i);
            high = Math.Max(high, i);
        }

        texture = Choose(texture, material);
        TexturePlace place = Gpu.Resolve(texture);
        // Tint parts as whole numbers from 0 to 256, for Times.
        uint r = Part(tint.r), g = Part(tint.g), b = Part(tint.b), a = Part(tint.a);
        // Rounded to nothing, like a sheet that only catches touches.
        if (a < 2) return;

        Reserve(high + 1 - low, triangles.Length);
        // Moves indices from the mesh to the stream: with low 10 and 100 vertices already present,
        // index 12 becomes 102.
        int shift = vertexCount - low;
        for (int i = 0; i < triangles.Length; i++) indices[indexCount + i] = triangles[i] + shift;

        Matrix4x4 m = toWorld;
        bool isWhite = tint == Color.white;
        Span<GpuVertex> target = vertices.AsSpan(vertexCount, high + 1 - low);
        for (int i = 0; i < target.Length; i++)
        {
            ref readonly Vertex v = ref source[low + i];
            ref GpuVertex t = ref target[i];
            float x = v.Position.x, y = v.Position.y, z = v.Position.z;
            // A row vector times the matrix, with the shift in the fourth row. There is no
            // division by W, so toWorld must not hold a perspective.
            t.X = x * m.M11 + y * m.M21 + z * m.M31 + m.M41;
            t.Y = x * m.M12 + y * m.M22 + z * m.M32 + m.M42;
            t.Z = x * m.M13 + y * m.M23 + z * m.M33 + m.M43;
            // The mesh's coordinates cover its own picture; this maps them to the picture's part
            // of the page.
            t.U = place.U + v.Uv.x * place.ScaleU;
            t.V = place.V + v.Uv.y * place.ScaleV;
            t.Color = isWhite ? v.Color : new Color32(Times(v.Color.r, r), Times(v.Color.g, g), Times(v.Color.b, b), Times(v.Color.a, a));
        }
        // Only meshes that use the page itself as their texture, as glyphs do, and only in a flat
        // view, where one shift suits all vertices.
        if (isFlat && place.Page != null && ReferenceEquals(place.Page.Surface, texture)) LayOnPixels(target);

        vertexCount += target.Length;
        Emit(place, triangles.Length, material, StencilUse.None);
    }

    static Texture Choose(Texture texture, Material material)
    {
        // The texture of the run or quad comes first, then the material's, then plain white.
        if (texture is null && material is not null) texture = material.Texture;
        return texture == null ? Texture.White : texture;
    }

    /// <summary>
    /// Full strength is 256, not 255, so the shift in Times returns a part unchanged: 255 * 256
    /// &gt;&gt; 8 is 255.
    /// </summary>
    static uint Part(float part) => (uint)(Math.Clamp(part, 0, 1) * 256 + 0.5f);
    static byte Times(byte part, uint by) => (byte)(part * by >> 8);

    /// <summary>
    /// Glyphs drawn at the size they were made for are moved by less than a pixel,
    /// so that their pixels meet those of the screen.
    /// </summary>
    void LayOnPixels(Span<GpuVertex> glyphs)
    {
        // Expects at least four vertices, in the corner order of DrawQuad: 0 and 2 are opposite
        // corners, 0 and 3 share an edge along the width.
        ref GpuVertex first = ref glyphs[0], across = ref glyphs[2];
        float perX = toClip.M11 * halfWidth, perY = toClip.M22 * halfHeight;
        // The width on the screen against the width in page pixels; for the glyph to count as
        // drawn at its own size they may differ by 2 percent, 0.4 pixels at 20.
        float width = (across.X - first.X) * perX, made = (across.U - first.U) * AtlasPage.Size;
        if (first.Y != glyphs[3].Y || MathF.Abs(width - made) > 0.02f * made) return;

        V3 at = ToPixels(new V3(first.X, first.Y, first.Z));
        // Only the first corner is rounded and all glyphs get the same shift, which keeps their
        // spacing. A corner at 100.3 moves by -0.3 pixels, divided by perX to get world units.
        float dx = (MathF.Round(at.X) - at.X) / perX, dy = (MathF.Round(at.Y) - at.Y) / perY;
        foreach (ref GpuVertex v in glyphs)
        {
            v.X += dx;
            v.Y += dy;
        }
    }

    // Single pictures

    public override void DrawQuad(Texture texture, Rect at, Vector4 uv, in Matrix4x4 toWorld, Material material, Color tint)
    {
        float skew = 0;
        if (material is not null)
        {
            tint *= material.Color;
            skew = material.Skew;
        }
        // Without a texture the material decides, and that may differ from quad to quad, so such
        // quads are resolved each time.
        if (texture is null || !ReferenceEquals(texture, lastTexture))
        {
            lastPlace = Gpu.Resolve(Choose(texture, material));
            lastTexture = texture;
        }
        TexturePlace place = lastPlace;
        // Must come before the reference and span below, as it may replace both arrays.
        Reserve(4, 6);

        V4 across = toWorld.X * at.width, up = toWorld.Y * at.height;
        V4 corner = toWorld.W + toWorld.X * at.x + toWorld.Y * at.y;
        // The slant is in widths over the full height. With y -5, height 10, width 20 and skew
        // 0.2, the bottom moves by -2 and the top by 2. A height of 0 would divide by zero.
        if (skew != 0 && at.height != 0)
        {
            // The line through the pivot stays where it is.
            corner += across * (skew * at.y / at.height);
            up += across * skew;
        }
        float u0 = place.U + uv.x * place.ScaleU,
            u1 = place.U + uv.z * place.ScaleU,
            v0 = place.V + uv.y * place.ScaleV,
            v1 = place.V + uv.w * place.ScaleV;
        Color32 color = Pack(tint);
        // This reference has no bounds checks; the Reserve above is what keeps the four writes
        // inside the array.
        ref GpuVertex v = ref Unsafe.Add(ref MemoryMarshal.GetArrayDataReference(vertices), vertexCount);
        Put(ref v, corner, u0, v0, color);
        Put(ref Unsafe.Add(ref v, 1), corner + up, u0, v1, color);
        Put(ref Unsafe.Add(ref v, 2), corner + up + across, u1, v1, color);
        Put(ref Unsafe.Add(ref v, 3), corner + across, u1, v0, color);

        int first = vertexCount;
        // Two triangles that share the diagonal: for first = 8 they are 8, 9, 10 and 8, 10, 11.
        // CoversAll accepts only this pattern.
        Span<int> six = indices.AsSpan(indexCount, 6);
        six[5] = first + 3;
        six[0] = six[3] = first;
        six[1] = first + 1;
        six[2] = six[4] = first + 2;
        vertexCount += 4;
        Emit(place, 6, material, StencilUse.None);
    }

    /// <summary>The fourth number lands where the texture coordinates go next.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static void Put(ref GpuVertex v, V4 at, float u, float w, Color32 color)
    {
        // Writes 16 bytes at once, so X, Y and Z must come first in GpuVertex, and U and V must be
        // set afterwards.
        Unsafe.WriteUnaligned(ref Unsafe.As<GpuVertex, byte>(ref v), at);
        v.U = u;
        v.V = w;
        v.Color = color;
    }

    static Color32 Pack(Color color)
    {
        // Clamps, scales and rounds all four parts together: 0.5 becomes 127.5 + 0.5, so 128.
        var parts = Vector128.ConvertToInt32(Vector128.Min(
            Vector128.Max(Unsafe.BitCast<Color, Vector128<float>>(color), Vector128<float>.Zero), Vector128<float>.One) * 255
            + Vector128.Create(0.5f));
        return new Color32((byte)parts[0], (byte)parts[1], (byte)parts[2], (byte)parts[3]);
    }

    // The stream

    void Reserve(int moreVertices, int moreIndices)
    {
        // At least doubles, so many small additions cause few copies. Resizing makes a new array,
        // and spans taken before still point into the old one.
        if (vertexCount + moreVertices > vertices.Length)
            Array.Resize(ref vertices, Math.Max(vertices.Length * 2, vertexCount + moreVertices));
        if (indexCount + moreIndices > indices.Length) Array.Resize(ref indices, Math.Max(indices.Length * 2, indexCount + moreIndices));
    }

    /// <summary>The indices just written are drawn with these settings.</summary>
    void Emit(TexturePlace place, int count, Material material, StencilUse stencil)
    {
        MaterialEffect effect = material is null ? MaterialEffect.None : material.Effect;
        // The covering rectangle always gets a command of its own, at the position firstSeen now
        // names. Merged into the one before, it would be skipped with it.
        if (count == 6 && place.IsOpaque && CoversAll()) firstSeen = commandCount;
        else if (commandCount > 0 && effect != MaterialEffect.Streak)
        {
            ref DrawCommand last = ref commands[commandCount - 1];
            // Merging is possible because the last command ends where the new indices begin. That
            // does not hold after a mask is popped, but its commands are marked Lower and so never
            // match an ordinary draw.
            if (last.Texture == place.Handle && last.Effect == effect && last.HasClip == hasClip && last.Stencil == stencil
                && last.StencilLevel == stencilLevel && last.Clip == clip)
            {
                last.IndexCount += count;
                indexCount += count;
                return;
            }
        }
        AddCommand(new DrawCommand
        {
            Texture = place.Handle,
            FirstIndex = indexCount,
            IndexCount = count,
            Clip = clip,
            HasClip = hasClip,
            Stencil = stencil,
            StencilLevel = stencilLevel,
            Effect = effect,
            Material = effect == MaterialEffect.Streak ? material : null,
            Box = effect == MaterialEffect.Streak ? UvBox(indexCount, count) : default,
        });
        // Comes last, since CoversAll, UvBox and FirstIndex all need the start of the new indices.
        indexCount += count;
    }

    /// <summary>The six indices just written are an upright rectangle that leaves no pixel of the target as it was.</summary>
    bool CoversAll()
    {
        // Inside a mask the answer must be no: firstSeen would otherwise skip the commands that
        // raised the stencil, while those that lower it would still be drawn.
        if (!isFlat || hasClip || stencilLevel > 0) return false;
        ReadOnlySpan<int> six = indices.AsSpan(indexCount, 6);
        ref GpuVertex a = ref vertices[six[0]], b = ref vertices[six[1]], c = ref vertices[six[2]], d = ref vertices[six[5]];
        // Combining the alphas bit by bit gives 255 only if all four are 255.
        if ((a.Color.a & b.Color.a & c.Color.a & d.Color.a) < 255 || six[3] != six[0] || six[4] != six[2]) return false;
        if (a.X != b.X || b.Y != c.Y || c.X != d.X || d.Y != a.Y) return false;

        // Two opposite corners are enough for an upright rectangle; taking the minimum and maximum
        // also allows mirrored ones.
        V4 one = V4.Transform(new V4(a.X, a.Y, a.Z, 1), toClip), other = V4.Transform(new V4(c.X, c.Y, c.Z, 1), toClip);
        V4 low = V4.Min(one, other), high = V4.Max(one, other);
        // Rounding may leave a hair's breadth, in which no pixel has its middle.
        float x = 1 - 0.01f / halfWidth, y = 1 - 0.01f / halfHeight;
        // The depth must lie strictly inside the visible range, or the near or far plane could cut
        // the rectangle away.
        return low.X <= -x && low.Y <= -y && low.Z > -1 && high.X >= x && high.Y >= y && high.Z < 1;
    }

    void AddCommand(in DrawCommand command)
    {
        if (commandCount == commands.Length) Array.Resize(ref commands, commandCount * 2);
        commands[commandCount++] = command;
    }

    Vector4 UvBox(int from, int count)
    {
        // Starts inside out, so coordinates from 0 to 1 replace it at once.
        var box = new Vector4(1, 1, 0, 0);
        foreach (int i in indices.AsSpan(from, count))
            box = new Vector4(
                MathF.Min(box.x, vertices[i].U),
                MathF.Min(box.y, vertices[i].V),
                MathF.Max(box.z, vertices[i].U),
                MathF.Max(box.w, vertices[i].V));
        return box;
    }

    // Clips and masks

    public override void PushClip(Rect local, in Matrix4x4 toWorld)
    {
        // Lower left, upper left, upper right and lower right, in pixels. A and c are opposite
        // corners even after a quarter turn, so they alone give the box further down.
        V3 a = Corner(local.xMin, local.yMin, toWorld);
        V3 b = Corner(local.xMin, local.yMax, toWorld);
        V3 c = Corner(local.xMax, local.yMax, toWorld);
        V3 d = Corner(local.xMax, local.yMin, toWorld);
        const float near = 0.5f;
        bool upright =
            MathF.Abs(a.X - b.X) < near
            && MathF.Abs(c.X - d.X) < near
            && MathF.Abs(a.Y - d.Y) < near
            && MathF.Abs(b.Y - c.Y) < near;
        bool lying =
            MathF.Abs(a.Y - b.Y) < near
            && MathF.Abs(c.Y - d.Y) < near
            && MathF.Abs(a.X - d.X) < near
            && MathF.Abs(b.X - c.X) < near;
        // A box of pixels cannot express any other angle, so the rectangle becomes a stencil mask,
        // and the clip already in force stays.
        if (!upright && !lying)
        {
            clips.Push(new ClipEntry(hasClip, clip, true));
            DrawMask(local, toWorld);
            return;
        }
        clips.Push(new ClipEntry(hasClip, clip, false));
        int left = Pixel(MathF.Min(a.X, c.X), halfWidth);
        int right = Pixel(MathF.Max(a.X, c.X), halfWidth);
        int bottom = Pixel(MathF.Min(a.Y, c.Y), halfHeight);
        int top = Pixel(MathF.Max(a.Y, c.Y), halfHeight);
        var box = new ClipBox(left, bottom, right - left, top - bottom);
        (hasClip, clip) = (true, hasClip ? box.Within(clip) : box);
    }

    /// <summary>
    /// The clamp keeps the edge on the target, and equal edges round alike, so neighbouring clips
    /// meet without a gap: 10.4 gives 10 for both.
    /// </summary>
    static int Pixel(float at, float half) => (int)MathF.Round(Math.Clamp(at, 0, half * 2));

    V3 Corner(float x, float y, in Matrix4x4 toWorld) => ToPixels(V3.Transform(new V3(x, y, 0), toWorld));

    public override void PopClip()
    {
        // Throws when nothing is open, so each call needs its PushClip.
        ClipEntry entry = clips.Pop();
        if (entry.IsMask) PopMask();
        (hasClip, clip) = (entry.HadClip, entry.Before);
    }

    /// <summary>Closes what someone left open when he failed.</summary>
    public void Unwind()
    {
        while (clips.Count > 0) PopClip();
        while (masks.Count > 0) PopMask();
    }

    /// <summary>
    /// One mesh serves all masks, since Draw copies its vertices into the stream before the next
    /// use.
    /// </summary>
    readonly MeshBuilder maskMesh = new();

    void DrawMask(Rect local, in Matrix4x4 toWorld)
    {
        maskMesh.Clear();
        maskMesh.Use(Texture.White);
        maskMesh.AddQuad(local, new Vector4(0, 0, 1, 1), Color.white);
        PushMask(maskMesh, toWorld);
    }

    public override void PushMask(MeshBuilder mesh, in Matrix4x4 toWorld)
    {
        // Drawing the mask may set firstSeen if it covers the target, so the value is kept and put
        // back.
        int first = commandCount, seen = firstSeen;
        // A command of its own, never merged with what came before.
        AddCommand(new DrawCommand { Texture = uint.MaxValue });
        Draw(mesh, toWorld, null, Color.white);
        // A mask is not seen itself.
        firstSeen = seen;
        // Takes the placeholder out again by moving the rest down. With first 4 and a count of 7,
        // the count becomes 6 and two commands move from 5 to 4.
        Array.Copy(commands, first + 1, commands, first, --commandCount - first);
        for (int i = first; i < commandCount; i++)
        {
            commands[i].Effect = MaterialEffect.Mask;
            commands[i].Stencil = StencilUse.Raise;
        }
        // A mesh without triangles gives a count of 0, but the entry is still pushed so that
        // PopMask finds its partner.
        masks.Push((first, commandCount - first));
        // Raised only after drawing, so the mask's own commands carry the level outside it.
        stencilLevel++;
    }

    public override void PopMask()
    {
        (int first, int count) = masks.Pop();
        // The same indices are drawn once more, so undoing a mask adds commands but no vertices.
        for (int i = first; i < first + count; i++)
        {
            DrawCommand undo = commands[i];
            undo.Stencil = StencilUse.Lower;
            // Lowering happens at the level inside the mask: for the outermost one, Raise carries
            // 0, its contents 1 and Lower 1.
            undo.StencilLevel = stencilLevel;
            AddCommand(undo);
        }
        stencilLevel--;
    }
}
