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
    /// <summary>
    /// Above so many pages, pictures that were not seen for a while make room for a new one.
    /// So do those with a texture of their own, when together they are as large.
    /// </summary>
    const int CrowdedPages = 6, UnseenFrames = 600;
    /// <summary>What a screen takes for itself.</summary>
    const int UsualPages = 2;

    static GL gl;
    static readonly uint[] programs = new uint[4];
    static readonly int[] clipPlaces = new int[4];
    static int streakPlace, boxPlace;
    /// <summary>For each pixel, where edges are drawn smoothly.</summary>
    static uint samples;
    static int leastPlace;
    static bool isSmooth;
    /// <summary>The pixels of the target that may be touched.</summary>
    static ClipBox region;
    static uint vertexArray, vertexBuffer, indexBuffer;
    static readonly ConcurrentQueue<TexturePlace> forgotten = new();
    static readonly List<WeakReference<Texture>> inPages = [], alone = [];
    /// <summary>What the textures of their own hold together.</summary>
    static long pixelsAlone;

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
        samples = (uint)Math.Min(4, gl.GetInteger(GLEnum.MaxSamples));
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
        alone.Clear();
        pixelsAlone = 0;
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
        while (forgotten.TryDequeue(out TexturePlace place)) Free(place);
    }

    static void Free(TexturePlace place)
    {
        if (place.Context != context) return;
        if (place.Page != null)
        {
            place.Page.Free(place.CellX, place.CellY, place.CellWidth, PictureBorder);
            return;
        }
        gl.DeleteTexture(place.Handle);
        pixelsAlone -= place.PixelsAlone;
        if (place is not TargetPlace target) return;
        gl.DeleteFramebuffer(target.Framebuffer);
        gl.DeleteRenderbuffer(target.DepthStencil);
        gl.DeleteFramebuffer(target.Smooth);
        gl.DeleteRenderbuffer(target.SmoothColor);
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

    // Drawing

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
        return (float)(Time.Now % (run + pause)) / run;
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
