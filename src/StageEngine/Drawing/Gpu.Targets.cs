/*
 * Creates render targets on the card, directs drawing into them, and gets their pixels out again.
 * A smooth target has two framebuffers: drawing goes into the multisampled one, and IsAhead notes
 * that the texture is behind until Finished copies the samples over. Begin comes before Draw and
 * sets the region and smoothness that Draw works with. Reading and copying go through Finished and
 * change the bound framebuffer, so further drawing into a target needs another Begin.
 */
using Silk.NET.OpenGL;

namespace StageEngine;

static unsafe partial class Gpu
{
    public static TargetPlace Target(RenderTarget target)
    {
        // Handles of an earlier context mean nothing in this one, so such a place is replaced by a
        // new one.
        if (target.Place is TargetPlace known && known.Context == context) return known;
        uint width = (uint)target.Width, height = (uint)target.Height;
        var place = new TargetPlace
        {
            Context = context,
            Handle = NewTexture(target.PointFilter, false, 0),
            Framebuffer = gl.GenFramebuffer(),
            DepthStencil = gl.GenRenderbuffer()
        };
        // Reserves room in the texture that NewTexture has just left bound; no pixels are sent.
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
            gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, samples, InternalFormat.Rgba8, width, height);
            gl.FramebufferRenderbuffer(
                FramebufferTarget.Framebuffer,
                FramebufferAttachment.ColorAttachment0,
                RenderbufferTarget.Renderbuffer,
                place.SmoothColor);
        }
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, place.DepthStencil);
        // Samples must match the colour buffer or the framebuffer is incomplete; 0 gives plain
        // storage. It is attached to the framebuffer bound last: the smooth one if there is one,
        // otherwise that of the texture.
        gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, target.IsSmooth ? samples : 0u,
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
        // New storage holds undefined pixels, so it is cleared before anyone can see it.
        Clear(Color.clear, true, new ClipBox(0, 0, target.Width, target.Height));
        // The clearing reached only the smooth buffer. The texture is still undefined until
        // Finished copies it over.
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
        // A blit obeys the scissor box, and one left from drawing would cut the copy short.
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

    /// <summary>
    /// Clears stencil and depth along with the colour, or without it, inside the box alone.
    /// </summary>
    static void Clear(Color color, bool clearsColor, ClipBox box)
    {
        Scissor(box);
        // Clearing obeys the write masks, and Draw leaves depth and stencil closed for writing.
        gl.StencilMask(0xFF);
        gl.DepthMask(true);
        gl.ColorMask(true, true, true, true);
        // Blending expects colours already multiplied by their alpha: (1, 0.5, 0) at alpha 0.5 is
        // cleared to (0.5, 0.25, 0, 0.5).
        gl.ClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
        gl.Clear(ClearBufferMask.StencilBufferBit | ClearBufferMask.DepthBufferBit | (clearsColor ? ClearBufferMask.ColorBufferBit : 0));
    }

    /// <summary>What is drawn next goes there, or into that box of it alone.</summary>
    public static void Begin(RenderTarget target, Color background, bool clearsColor, ClipBox? only = null)
    {
        if (only == null) PixelsVersion++;
        // Draw cuts the clip of every command down to this region.
        region = only ?? new ClipBox(0, 0, target.Width, target.Height);
        TargetPlace place = Target(target);
        place.IsAhead = target.IsSmooth;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target.IsSmooth ? place.Smooth : place.Framebuffer);
        // The viewport spans the whole target even when a box is given, so shapes keep their place
        // and the scissor alone limits them.
        gl.Viewport(0, 0, (uint)target.Width, (uint)target.Height);
        isSmooth = target.IsSmooth;
        Clear(background, clearsColor, region);
    }

    /// <summary>
    /// Waits for the card and returns straight colours, bottom row first.
    /// </summary>
    public static Color32[] Read(RenderTarget target)
    {
        var pixels = new Color32[target.Width * target.Height];
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Finished(target).Framebuffer);
        fixed (Color32* to = pixels)
            gl.ReadPixels(0, 0, (uint)target.Width, (uint)target.Height, PixelFormat.Rgba, PixelType.UnsignedByte, to);
        // Undoes the multiplication by alpha. Full alpha needs no change, and alpha 0 would divide
        // by zero.
        foreach (ref Color32 c in pixels.AsSpan())
            if (c.a is > 0 and < 255) c = new Color32(Whole(c.r, c.a), Whole(c.g, c.a), Whole(c.b, c.a), c.a);
        return pixels;
    }

    /// <summary>Lets the card copy a target into a buffer, made at the first call, while the program goes on.</summary>
    public static void BeginRead(RenderTarget target, ref uint buffer)
    {
        // The buffer gets its size from the target of the first call, so a later target must not
        // be larger.
        bool isNew = buffer == 0;
        if (isNew) buffer = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, buffer);
        if (isNew)
            gl.BufferData(BufferTargetARB.PixelPackBuffer, (nuint)(target.Width * target.Height * 4), null,
                BufferUsageARB.StreamRead);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Finished(target).Framebuffer);
        // With a pack buffer bound, null is an offset into it, not an address, and the call need
        // not wait for the pixels.
        gl.ReadPixels(0, 0, (uint)target.Width, (uint)target.Height, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        // Left bound, it would make Read take its pointer for an offset too.
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, 0);
    }

    /// <summary>
    /// Fetches what BeginRead asked for, waiting if the copy is not done. Colours stay multiplied
    /// by alpha, unlike those from Read. The span must not be longer than the buffer, which remains
    /// for the next BeginRead until DeleteBuffer.
    /// </summary>
    public static void EndRead(uint buffer, Span<Color32> pixels)
    {
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, buffer);
        void* read = gl.MapBufferRange(BufferTargetARB.PixelPackBuffer, 0, (nuint)(pixels.Length * 4), MapBufferAccessMask.ReadBit);
        // Null once the card was taken away.
        if (read != null) new ReadOnlySpan<Color32>(read, pixels.Length).CopyTo(pixels);
        gl.UnmapBuffer(BufferTargetARB.PixelPackBuffer);
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, 0);
    }

    public static void DeleteBuffer(uint buffer) => gl.DeleteBuffer(buffer);

    /// <summary>
    /// Rounds to the nearest: 64 at alpha 128 gives (16320 + 64) / 128 = 128. A part above its
    /// alpha would exceed a byte, so it stops at 255.
    /// </summary>
    static byte Whole(byte part, byte alpha) => (byte)Math.Min(255, (part * 255 + alpha / 2) / alpha);

    /// <summary>Scales one target into another, or into the window when there is none; or what of it falls into that box.</summary>
    public static void Copy(RenderTarget from, RenderTarget to, int x, int y, int width, int height, ClipBox? only = null)
    {
        uint target = to is null ? 0 : Target(to).Framebuffer;
        // The copy goes straight into the texture. Were the flag still set, the next Finished
        // would cover it with the older smooth buffer.
        if (to is not null) Target(to).IsAhead = false;
        // Finished may bind both framebuffers and switch the scissor off, so the drawing side and
        // the box are set after it.
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, Finished(from).Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target);
        if (only is { } box) Scissor(box); else gl.Disable(EnableCap.ScissorTest);
        gl.ColorMask(true, true, true, true);
        // At equal size pixels are taken over exactly; otherwise they are blended.
        bool same = width == from.Width && height == from.Height;
        gl.BlitFramebuffer(
            0, 0, from.Width, from.Height, x, y, x + width, y + height, ClearBufferMask.ColorBufferBit,
            same ? BlitFramebufferFilter.Nearest : BlitFramebufferFilter.Linear);
    }

    /// <summary>
    /// Framebuffer 0 is the window. Its depth and stencil are cleared too.
    /// </summary>
    public static void ClearWindow(int width, int height, Color color)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        gl.Viewport(0, 0, (uint)width, (uint)height);
        Clear(color, true, new ClipBox(0, 0, width, height));
    }
}
