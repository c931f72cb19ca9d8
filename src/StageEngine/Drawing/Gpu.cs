using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Silk.NET.OpenGL;

namespace StageEngine;

[StructLayout(LayoutKind.Sequential)]
struct GpuVertex { public float X, Y, Z, U, V; public Color32 Color; }

/// <summary>A render target on the graphics card.</summary>
sealed class TargetPlace : TexturePlace
{
    /// <summary>
    /// What cameras draw into. With several samples a pixel it is a buffer of its own,
    /// brought into the texture when someone looks at it.
    /// </summary>
    public uint Framebuffer, DepthStencil;
    public uint Smooth, SmoothColor;
    public bool IsAhead;
}

/// <summary>The only place that talks to the graphics card. Everything runs on the thread that owns the context.</summary>
static unsafe partial class Gpu
{
    /// <summary>Pictures up to this size share pages.</summary>
    const int LargestInPage = 640, PictureBorder = 4;
    /// <summary>Above so many pages, pictures that were not seen for a while make room.</summary>
    const int CrowdedPages = 6, UnseenFrames = 600;

    static GL gl;
    static readonly uint[] programs = new uint[4];
    static readonly int[] clipPlaces = new int[4];
    static int streakPlace, boxPlace;
    /// <summary>For each pixel, where edges are drawn smoothly.</summary>
    const int Samples = 4;
    static int leastPlace;
    static bool isSmooth;
    /// <summary>The pixels of the target that may be touched.</summary>
    static ClipBox region;
    static uint vertexArray, vertexBuffer, indexBuffer;
    static readonly ConcurrentQueue<TexturePlace> forgotten = new();
    static readonly List<WeakReference<Texture>> inPages = [];

    /// <summary>Counts the contexts of this run; what was sent to an earlier one is gone.</summary>
    static int context;

    public static bool IsReady => gl != null;
    /// <summary>Grows whenever pixels of a texture change, so that the same triangles may look different.</summary>
    public static ulong PixelsVersion { get; private set; }
    /// <summary>Smooth edges cost a graphics card next to nothing, a processor that stands in for one too much.</summary>
    public static bool IsCard { get; private set; }

    public static void Start(Func<string, nint> address)
    {
        if (gl != null) Stop();
        context++;
        gl = GL.GetApi(address);
        string renderer = gl.GetStringS(StringName.Renderer) ?? "";
        IsCard = !Array.Exists(
            ["llvmpipe", "softpipe", "swrast", "SwiftShader", "Basic Render", "GDI Generic", "Software"],
            name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));
        vertexArray = gl.GenVertexArray();
        vertexBuffer = gl.GenBuffer();
        indexBuffer = gl.GenBuffer();
        gl.BindVertexArray(vertexArray);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertexBuffer);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indexBuffer);
        uint stride = (uint)sizeof(GpuVertex);
        gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, stride, (void*)0);
        gl.VertexAttribPointer(1, 2, VertexAttribPointerType.Float, false, stride, (void*)12);
        gl.VertexAttribPointer(2, 4, VertexAttribPointerType.UnsignedByte, true, stride, (void*)20);
        for (uint i = 0; i < 3; i++) gl.EnableVertexAttribArray(i);
        Array.Clear(programs);
    }

    /// <summary>The context goes away, and everything on it.</summary>
    public static void Stop()
    {
        if (gl == null) return;
        foreach (AtlasPage page in TextureStore.Pages) gl.DeleteTexture(page.Handle);
        Tidy();
        gl.DeleteVertexArray(vertexArray);
        gl.DeleteBuffer(vertexBuffer);
        gl.DeleteBuffer(indexBuffer);
        foreach (uint program in programs) gl.DeleteProgram(program);
        lit?.Delete(gl);
        lit = null;
        gl = null;
        inPages.Clear();
        TextureStore.Reset();
    }

    public static void Forget(TexturePlace place)
    {
        if (place != null) forgotten.Enqueue(place);
    }

    /// <summary>Frees what was dropped since the last frame.</summary>
    public static void Tidy()
    {
        TidyMeshes();
        while (forgotten.TryDequeue(out TexturePlace place))
        {
            if (place.Context != context) continue;
            if (place.Page != null) { place.Page.Free(place.CellX, place.CellY, place.CellWidth, PictureBorder); continue; }
            gl.DeleteTexture(place.Handle);
            if (place is not TargetPlace target) continue;
            gl.DeleteFramebuffer(target.Framebuffer);
            gl.DeleteRenderbuffer(target.DepthStencil);
            gl.DeleteFramebuffer(target.Smooth);
            gl.DeleteRenderbuffer(target.SmoothColor);
        }
    }

    /// <summary>Most runs need only the first one.</summary>
    static void Build(MaterialEffect effect)
    {
        uint program = programs[(int)effect] = Shaders.Build(gl, effect);
        clipPlaces[(int)effect] = gl.GetUniformLocation(program, "toClip");
        leastPlace = effect == MaterialEffect.Mask ? gl.GetUniformLocation(program, "least") : leastPlace;
        if (effect != MaterialEffect.Streak) return;
        streakPlace = gl.GetUniformLocation(program, "streak");
        boxPlace = gl.GetUniformLocation(program, "box");
    }

    // ---- textures ----

    /// <summary>Where the texture lies, with its latest pixels.</summary>
    public static TexturePlace Resolve(Texture texture)
    {
        TexturePlace place = texture.Place;
        if (place != null && place.Context != context && !IsSurface(texture, place))
        {
            texture.Place = place = null;
            texture.Changed = true;
        }
        if (place != null
            && !texture.Changed
            && (place.Page == null ? place is not TargetPlace { IsAhead: true } : place.Page.Waiting.Count == 0))
        {
            place.LastUse = Drawing.FrameNumber;
            return place;
        }
        if (texture is RenderTarget target) place = Finished(target);
        else if (place == null || !IsSurface(texture, place) && texture.Changed) place = Send(texture);
        texture.Changed = false;
        texture.Place = place;
        place.LastUse = Drawing.FrameNumber;
        if (place.Page != null)
        {
            SendWaiting(place.Page);
            place.Handle = place.Page.Handle;
        }
        return place;
    }

    static bool IsSurface(Texture texture, TexturePlace place) => place.Page != null && ReferenceEquals(place.Page.Surface, texture);

    static TexturePlace Send(Texture texture)
    {
        bool shares = texture.StoredWidth <= LargestInPage && texture.StoredHeight <= LargestInPage && !texture.Repeats && !texture.Streams;
        ReadOnlySpan<byte> bytes = texture.IsOpaque ? MemoryMarshal.AsBytes(texture.StoredPixels) : Premultiply(texture.StoredPixels);
        TexturePlace place = texture.Place;
        texture.DropPixels();
        PixelsVersion++;
        if (!shares) return SendAlone(texture, bytes);
        if (place == null)
        {
            if (TextureStore.Pages.Count >= CrowdedPages) DropUnseen();
            AtlasPage page = TextureStore.Place(texture.StoredWidth, texture.StoredHeight, PictureBorder, texture.PointFilter,
                out int x, out int y);
            const float texel = 1f / AtlasPage.Size;
            place = new TexturePlace
            {
                Context = context,
                Page = page,
                CellX = x,
                CellY = y,
                CellWidth = texture.StoredWidth,
                U = (x + PictureBorder) * texel,
                V = (y + PictureBorder) * texel,
                ScaleU = texture.StoredWidth * texel,
                ScaleV = texture.StoredHeight * texel,
            };
            inPages.Add(new WeakReference<Texture>(texture));
        }
        place.Page.Write(place.CellX, place.CellY, texture.StoredWidth, texture.StoredHeight, PictureBorder, bytes, repeatEdge: true);
        return place;
    }

    static void DropUnseen()
    {
        for (int i = inPages.Count - 1; i >= 0; i--)
        {
            bool lives = inPages[i].TryGetTarget(out Texture texture);
            if (lives && texture.Place?.LastUse > Drawing.FrameNumber - UnseenFrames) continue;
            if (lives && texture.Place is { } place)
            {
                place.Page?.Free(place.CellX, place.CellY, place.CellWidth, PictureBorder);
                (texture.Place, texture.Changed) = (null, true);
            }
            inPages[i] = inPages[^1];
            inPages.RemoveAt(inPages.Count - 1);
        }
    }

    static TexturePlace SendAlone(Texture texture, ReadOnlySpan<byte> bytes)
    {
        TexturePlace place = texture.Place;
        fixed (byte* data = bytes)
        {
            if (place == null)
            {
                place = new TexturePlace
                {
                    Context = context,
                    Handle = NewTexture(texture.PointFilter, texture.Repeats, texture.Streams || texture.PointFilter ? 0 : 1000)
                };
                gl.TexImage2D(
                    TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)texture.StoredWidth, (uint)texture.StoredHeight,
                    0, PixelFormat.Rgba, PixelType.UnsignedByte, data);
            }
            else
            {
                gl.BindTexture(TextureTarget.Texture2D, place.Handle);
                gl.TexSubImage2D(
                    TextureTarget.Texture2D, 0, 0, 0, (uint)texture.StoredWidth, (uint)texture.StoredHeight,
                    PixelFormat.Rgba, PixelType.UnsignedByte, data);
            }
        }
        if (!texture.PointFilter && !texture.Streams) gl.GenerateMipmap(TextureTarget.Texture2D);
        return place;
    }

    static uint NewTexture(bool pointFilter, bool repeats, int lastLevel)
    {
        uint handle = gl.GenTexture();
        gl.BindTexture(TextureTarget.Texture2D, handle);
        // Blending two reduced copies costs a processor twice the time; it takes the sharper one.
        TextureMinFilter copies = IsCard ? TextureMinFilter.LinearMipmapLinear : TextureMinFilter.LinearMipmapNearest;
        var reduced = pointFilter ? TextureMinFilter.Nearest : lastLevel > 0 ? copies : TextureMinFilter.Linear;
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)reduced);
        gl.TexParameter(
            TextureTarget.Texture2D,
            TextureParameterName.TextureMagFilter,
            (int)(pointFilter ? TextureMagFilter.Nearest : TextureMagFilter.Linear));
        int wrap = (int)(repeats ? TextureWrapMode.Repeat : TextureWrapMode.ClampToEdge);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, wrap);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, wrap);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, lastLevel);
        // Reduced pictures stay a little crisper than the rule of the card would have them.
        if (lastLevel > 0) gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureLodBias, IsCard ? -0.4f : -0.7f);
        return handle;
    }

    static void SendWaiting(AtlasPage page)
    {
        if (page.Handle == 0)
        {
            page.Handle = NewTexture(page.PointFilter, false, page.PointFilter ? 0 : AtlasPage.Levels - 1);
            for (int level = 0; level < (page.PointFilter ? 1 : AtlasPage.Levels); level++)
                gl.TexImage2D(
                    TextureTarget.Texture2D, level, InternalFormat.Rgba8, (uint)(AtlasPage.Size >> level),
                    (uint)(AtlasPage.Size >> level), 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        }
        if (page.Waiting.Count == 0) return;
        PixelsVersion++;
        gl.BindTexture(TextureTarget.Texture2D, page.Handle);
        foreach (PixelPatch patch in page.Waiting)
            fixed (byte* data = patch.Rgba)
                gl.TexSubImage2D(
                    TextureTarget.Texture2D, patch.Level, patch.X, patch.Y, (uint)patch.Width, (uint)patch.Height,
                    PixelFormat.Rgba, PixelType.UnsignedByte, data);
        page.Waiting.Clear();
    }

    static byte[] Premultiply(ReadOnlySpan<Color32> pixels)
    {
        byte[] bytes = GC.AllocateUninitializedArray<byte>(pixels.Length * 4);
        Span<Color32> to = MemoryMarshal.Cast<byte, Color32>(bytes.AsSpan());
        for (int i = 0; i < pixels.Length; i++)
        {
            Color32 c = pixels[i];
            to[i] =
                c.a == 255
                    ? c
                    : new Color32((byte)((c.r * c.a + 127) / 255), (byte)((c.g * c.a + 127) / 255),
                        (byte)((c.b * c.a + 127) / 255), c.a);
        }
        return bytes;
    }

    // ---- targets ----

    public static TargetPlace Target(RenderTarget target)
    {
        if (target.Place is TargetPlace known && known.Context == context) return known;
        uint width = (uint)target.Width, height = (uint)target.Height;
        var place = new TargetPlace
        {
            Context = context,
            Handle = NewTexture(target.PointFilter, false, 0),
            Framebuffer = gl.GenFramebuffer(),
            DepthStencil = gl.GenRenderbuffer()
        };
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, width, height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, place.Framebuffer);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D,
            place.Handle, 0);
        if (target.IsSmooth)
        {
            place.Smooth = gl.GenFramebuffer();
            place.SmoothColor = gl.GenRenderbuffer();
            gl.BindFramebuffer(FramebufferTarget.Framebuffer, place.Smooth);
            gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, place.SmoothColor);
            gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, Samples, InternalFormat.Rgba8, width, height);
            gl.FramebufferRenderbuffer(
                FramebufferTarget.Framebuffer,
                FramebufferAttachment.ColorAttachment0,
                RenderbufferTarget.Renderbuffer,
                place.SmoothColor);
        }
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, place.DepthStencil);
        gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, target.IsSmooth ? Samples : 0u,
            InternalFormat.Depth24Stencil8, width, height);
        gl.FramebufferRenderbuffer(
            FramebufferTarget.Framebuffer,
            FramebufferAttachment.DepthStencilAttachment,
            RenderbufferTarget.Renderbuffer,
            place.DepthStencil);
        GLEnum status = gl.CheckFramebufferStatus(FramebufferTarget.Framebuffer);
        if (status != GLEnum.FramebufferComplete)
            throw new InvalidOperationException(
                $"The graphics card refused a target of {target.Width} x {target.Height} pixels ({status}).");
        target.Place = place;
        Clear(Color.clear, true, new ClipBox(0, 0, target.Width, target.Height));
        place.IsAhead = target.IsSmooth;
        return place;
    }

    /// <summary>The target with its texture up to date.</summary>
    static TargetPlace Finished(RenderTarget target)
    {
        TargetPlace place = Target(target);
        if (!place.IsAhead) return place;
        place.IsAhead = false;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, place.Smooth);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, place.Framebuffer);
        gl.Disable(EnableCap.ScissorTest);
        gl.ColorMask(true, true, true, true);
        gl.BlitFramebuffer(0, 0, target.Width, target.Height, 0, 0, target.Width, target.Height, ClearBufferMask.ColorBufferBit,
            BlitFramebufferFilter.Nearest);
        return place;
    }

    static void Scissor(ClipBox box)
    {
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor(box.X, box.Y, (uint)box.Width, (uint)box.Height);
    }

    static void Clear(Color color, bool clearsColor, ClipBox box)
    {
        Scissor(box);
        gl.StencilMask(0xFF);
        gl.DepthMask(true);
        gl.ColorMask(true, true, true, true);
        gl.ClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
        gl.Clear(ClearBufferMask.StencilBufferBit | ClearBufferMask.DepthBufferBit | (clearsColor ? ClearBufferMask.ColorBufferBit : 0));
    }

    /// <summary>What is drawn next goes there, or into that box of it alone.</summary>
    public static void Begin(RenderTarget target, Color background, bool clearsColor, ClipBox? only = null)
    {
        if (only == null) PixelsVersion++;
        region = only ?? new ClipBox(0, 0, target.Width, target.Height);
        TargetPlace place = Target(target);
        place.IsAhead = target.IsSmooth;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target.IsSmooth ? place.Smooth : place.Framebuffer);
        gl.Viewport(0, 0, (uint)target.Width, (uint)target.Height);
        isSmooth = target.IsSmooth;
        Clear(background, clearsColor, region);
    }

    public static Color32[] Read(RenderTarget target)
    {
        var pixels = new Color32[target.Width * target.Height];
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Finished(target).Framebuffer);
        fixed (Color32* to = pixels)
            gl.ReadPixels(0, 0, (uint)target.Width, (uint)target.Height, PixelFormat.Rgba, PixelType.UnsignedByte, to);
        foreach (ref Color32 c in pixels.AsSpan())
            if (c.a is > 0 and < 255) c = new Color32(Whole(c.r, c.a), Whole(c.g, c.a), Whole(c.b, c.a), c.a);
        return pixels;
    }

    /// <summary>Lets the card copy a target into a buffer, made at the first call, while the program goes on.</summary>
    public static void BeginRead(RenderTarget target, ref uint buffer)
    {
        bool isNew = buffer == 0;
        if (isNew) buffer = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, buffer);
        if (isNew)
            gl.BufferData(BufferTargetARB.PixelPackBuffer, (nuint)(target.Width * target.Height * 4), null,
                BufferUsageARB.StreamRead);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Finished(target).Framebuffer);
        gl.ReadPixels(0, 0, (uint)target.Width, (uint)target.Height, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, 0);
    }

    public static void EndRead(uint buffer, Span<Color32> pixels)
    {
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, buffer);
        fixed (Color32* to = pixels) gl.GetBufferSubData(BufferTargetARB.PixelPackBuffer, 0, (nuint)(pixels.Length * 4), to);
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, 0);
    }

    public static void DeleteBuffer(uint buffer) => gl.DeleteBuffer(buffer);

    static byte Whole(byte part, byte alpha) => (byte)Math.Min(255, (part * 255 + alpha / 2) / alpha);

    /// <summary>Scales one target into another, or into the window when there is none.</summary>
    public static void Copy(RenderTarget from, RenderTarget to, int x, int y, int width, int height)
    {
        uint target = to is null ? 0 : Target(to).Framebuffer;
        if (to is not null) Target(to).IsAhead = false;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, Finished(from).Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target);
        gl.Disable(EnableCap.ScissorTest);
        gl.ColorMask(true, true, true, true);
        bool same = width == from.Width && height == from.Height;
        gl.BlitFramebuffer(
            0, 0, from.Width, from.Height, x, y, x + width, y + height, ClearBufferMask.ColorBufferBit,
            same ? BlitFramebufferFilter.Nearest : BlitFramebufferFilter.Linear);
    }

    public static void ClearWindow(int width, int height, Color color)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        gl.Viewport(0, 0, (uint)width, (uint)height);
        Clear(color, true, new ClipBox(0, 0, width, height));
    }

    // ---- drawing ----

    /// <summary>Flat things hide each other by their order alone; among solids they also lie behind those that are nearer.</summary>
    public static void Draw(ReadOnlySpan<GpuVertex> vertices, ReadOnlySpan<int> indices, ReadOnlySpan<DrawCommand> commands,
        in Matrix4x4 toClip, bool isAmongSolids)
    {
        gl.BindVertexArray(vertexArray);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertexBuffer);
        gl.BufferData(BufferTargetARB.ArrayBuffer, vertices, BufferUsageARB.StreamDraw);
        gl.BufferData(BufferTargetARB.ElementArrayBuffer, indices, BufferUsageARB.StreamDraw);
        gl.Enable(EnableCap.Blend);
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        if (isAmongSolids) gl.Enable(EnableCap.DepthTest); else gl.Disable(EnableCap.DepthTest);
        gl.DepthMask(false);
        gl.Disable(EnableCap.CullFace);
        gl.ActiveTexture(TextureUnit.Texture0);

        uint texture = uint.MaxValue;
        int program = -1, stencil = -1;
        ClipBox clip = default;
        gl.Disable(EnableCap.StencilTest);
        foreach (ref readonly DrawCommand command in commands)
        {
            ClipBox box = command.HasClip ? command.Clip.Within(region) : region;
            if (box.Area == 0) continue;
            if (clip != box) Scissor(clip = box);
            if (program != (int)command.Effect)
            {
                program = (int)command.Effect;
                if (programs[program] == 0) Build(command.Effect);
                gl.UseProgram(programs[program]);
                fixed (Matrix4x4* m = &toClip) gl.UniformMatrix4(clipPlaces[program], 1, false, (float*)m);
                if (command.Effect == MaterialEffect.Mask) gl.Uniform1(leastPlace, isSmooth ? 0.01f : 0.5f);
            }
            if (texture != command.Texture) gl.BindTexture(TextureTarget.Texture2D, texture = command.Texture);
            int wanted = command.StencilLevel | (int)command.Stencil << 8;
            if (stencil != wanted) UseStencil(command.Stencil, command.StencilLevel);
            stencil = wanted;
            if (command.Effect == MaterialEffect.Streak)
            {
                Material m = command.Material;
                gl.Uniform4(streakPlace, m.Get("Flash Angle"), m.Get("Flash Width"), StreakAt(m), 0);
                gl.Uniform4(boxPlace, command.Box.x, command.Box.y, command.Box.z, command.Box.w);
            }
            gl.DrawElements(PrimitiveType.Triangles, (uint)command.IndexCount, DrawElementsType.UnsignedInt,
                (void*)(command.FirstIndex * sizeof(int)));
        }
        gl.Disable(EnableCap.ScissorTest);
        UseStencil(StencilUse.None, 0);
    }

    /// <summary>How far the light has come, 0 to 1, and beyond while it waits.</summary>
    static float StreakAt(Material m)
    {
        float run = MathF.Max(0.01f, m.Get("Loop Time")), pause = MathF.Max(0, m.Get("Time Interval"));
        return Time.Now % (run + pause) / run;
    }

    static void UseStencil(StencilUse use, int level)
    {
        // A half covered pixel of a mask lets half of its samples through.
        if (use != StencilUse.None && isSmooth)
            gl.Enable(EnableCap.SampleAlphaToCoverage);
        else
            gl.Disable(EnableCap.SampleAlphaToCoverage);
        if (use == StencilUse.None && level == 0)
        {
            gl.Disable(EnableCap.StencilTest);
            gl.ColorMask(true, true, true, true);
            return;
        }
        bool writes = use != StencilUse.None;
        gl.Enable(EnableCap.StencilTest);
        gl.ColorMask(!writes, !writes, !writes, !writes);
        gl.StencilFunc(StencilFunction.Equal, level, 0xFF);
        gl.StencilMask(writes ? 0xFFu : 0);
        gl.StencilOp(
            StencilOp.Keep,
            StencilOp.Keep,
            use switch { StencilUse.Raise => StencilOp.Incr, StencilUse.Lower => StencilOp.Decr, _ => StencilOp.Keep });
    }
}
