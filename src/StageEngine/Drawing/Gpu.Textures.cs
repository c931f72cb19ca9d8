/*
 * Brings textures to the card and keeps count of what lies there. Resolve is the way in: it
 * returns a known place at once when nothing changed, and otherwise has Send put the pixels into a
 * shared page or a texture of their own. Writes to a page wait in its list until SendWaiting
 * passes them on. Each use stamps the frame number, by which DropUnseen picks what has to go; a
 * dropped texture is marked as changed and is sent again when next resolved.
 */
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace StageEngine;

static unsafe partial class Gpu
{
    /// <summary>Where the texture lies, with its latest pixels.</summary>
    public static TexturePlace Resolve(Texture texture)
    {
        TexturePlace place = texture.Place;
        // What was sent to an earlier context is gone, so the texture counts as changed. The
        // surface of a page is left out, as its pixels come from the page's patches.
        if (place != null && place.Context != context && !IsSurface(texture, place))
        {
            texture.Place = place = null;
            texture.Changed = true;
        }
        // The short way, for a place with nothing left to bring over: no changed pixels, no
        // samples ahead of the texture, no patches waiting in the page.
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
        place.IsOpaque = texture.IsOpaque;
        place.LastUse = Drawing.FrameNumber;
        if (place.Page != null)
        {
            SendWaiting(place.Page);
            // The page has no handle until SendWaiting has run for the first time, so it is taken
            // afterwards.
            place.Handle = place.Page.Handle;
        }
        return place;
    }

    static bool IsSurface(Texture texture, TexturePlace place) => place.Page != null && ReferenceEquals(place.Page.Surface, texture);

    static TexturePlace Send(Texture texture)
    {
        // A cell of a page can't repeat by itself, so repeating textures stand alone, as do
        // streaming ones. 640 x 640 still shares; 641 x 10 does not.
        bool shares = texture.StoredWidth <= LargestInPage && texture.StoredHeight <= LargestInPage && !texture.Repeats && !texture.Streams;
        ReadOnlySpan<Color32> pixels = texture.StoredPixels;
        texture.IsOpaque = texture.IsOpaque || IsOpaque(pixels);
        // At full alpha the multiplied colours equal the plain ones, so opaque pixels go as they
        // are, without a copy.
        ReadOnlySpan<byte> bytes = texture.IsOpaque ? MemoryMarshal.AsBytes(pixels) : Premultiply(pixels);
        TexturePlace place = texture.Place;
        texture.DropPixels();
        PixelsVersion++;
        // Listed at the first sending only, or again after a drop. Streaming textures are not
        // listed, so DropUnseen passes them by.
        if (place == null && !texture.Streams)
        {
            List<WeakReference<Texture>> others = shares ? inPages : alone;
            // Both kinds are measured in pages; lone textures count as the number of full pages
            // their pixels would fill.
            long taken = shares ? TextureStore.Pages.Count : pixelsAlone / (AtlasPage.Size * AtlasPage.Size);
            // Comes before the new cell is sought, so that it can use the room set free.
            if (taken >= CrowdedPages) DropUnseen(others);
            others.Add(new WeakReference<Texture>(texture));
        }
        if (!shares) return SendAlone(texture, bytes);
        // A texture sent before keeps its cell and is written over there, so its stored size must
        // still fit.
        if (place == null)
        {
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
        }
        // The edge is repeated into the border, so that filtering at the rim does not pick up a
        // neighbour.
        place.Page.Write(place.CellX, place.CellY, texture.StoredWidth, texture.StoredHeight, PictureBorder, bytes, repeatEdge: true);
        return place;
    }

    public static void DropUnseen()
    {
        // Goes first: cells given back here may leave a page empty for the last step.
        Tidy();
        DropUnseen(alone);
        DropUnseen(inPages);
        // Glyphs lie among the pictures and would hold a page of which nothing else is left.
        if (TextureStore.Pages.Count > UsualPages) GlyphStore.Clear();
        foreach (AtlasPage page in TextureStore.TakeEmpty()) gl.DeleteTexture(page.Handle);
    }

    static void DropUnseen(List<WeakReference<Texture>> sent)
    {
        // Backwards, because the last entry moves into the gap: it has been looked at already.
        for (int i = sent.Count - 1; i >= 0; i--)
        {
            bool lives = sent[i].TryGetTarget(out Texture texture);
            // In frame 1000 a texture last used in frame 401 stays and one from frame 400 goes.
            // Without a place the comparison is false, and the entry is removed.
            if (lives && texture.Place?.LastUse > Drawing.FrameNumber - UnseenFrames) continue;
            if (lives && texture.Place is { } place)
            {
                Free(place);
                (texture.Place, texture.Changed) = (null, true);
            }
            sent[i] = sent[^1];
            sent.RemoveAt(sent.Count - 1);
        }
    }

    /// <summary>
    /// Expects bytes already multiplied by alpha. Storage is made once; later calls overwrite it
    /// and need the same size.
    /// </summary>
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
                    Handle = NewTexture(texture.PointFilter, texture.Repeats, texture.Streams || texture.PointFilter ? 0 : 1000),
                    PixelsAlone = texture.StoredWidth * texture.StoredHeight
                };
                // Free takes the same number off again. Reduced copies are not counted.
                pixelsAlone += place.PixelsAlone;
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
        // Every sending needs this, or the reduced copies would still show the old picture. It
        // works on the texture bound above.
        if (!texture.PointFilter && !texture.Streams) gl.GenerateMipmap(TextureTarget.Texture2D);
        return place;
    }

    /// <summary>
    /// Leaves the new texture bound, which callers rely on when they fill it next.
    /// </summary>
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
        // Without this limit a texture with missing levels would be incomplete under a filter that
        // uses reduced copies.
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, lastLevel);
        return handle;
    }

    static void SendWaiting(AtlasPage page)
    {
        if (page.Handle == 0)
        {
            page.Handle = NewTexture(page.PointFilter, false, page.PointFilter ? 0 : AtlasPage.Levels - 1);
            // Every level up to the limit needs storage, each half as wide and high as the one
            // before.
            for (int level = 0; level < (page.PointFilter ? 1 : AtlasPage.Levels); level++)
                gl.TexImage2D(
                    TextureTarget.Texture2D, level, InternalFormat.Rgba8, (uint)(AtlasPage.Size >> level),
                    (uint)(AtlasPage.Size >> level), 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        }
        // Checked only now, since a page without patches needs its handle too.
        if (page.Waiting.Count == 0) return;
        PixelsVersion++;
        gl.BindTexture(TextureTarget.Texture2D, page.Handle);
        foreach (PixelPatch patch in page.Waiting)
            fixed (byte* data = patch.Rgba)
                gl.TexSubImage2D(
                    TextureTarget.Texture2D, patch.Level, patch.X, patch.Y, (uint)patch.Width, (uint)patch.Height,
                    PixelFormat.Rgba, PixelType.UnsignedByte, data);
        // An empty list lets Resolve take its short way next time.
        page.Waiting.Clear();
    }

    static bool IsOpaque(ReadOnlySpan<Color32> pixels)
    {
        foreach (Color32 c in pixels)
            if (c.a < 255) return false;
        return true;
    }

    static byte[] Premultiply(ReadOnlySpan<Color32> pixels)
    {
        // Needs no zeroing, as the loop writes every pixel.
        byte[] bytes = GC.AllocateUninitializedArray<byte>(pixels.Length * 4);
        Span<Color32> to = MemoryMarshal.Cast<byte, Color32>(bytes.AsSpan());
        for (int i = 0; i < pixels.Length; i++)
        {
            Color32 c = pixels[i];
            // Adding 127 rounds to the nearest: 200 at alpha 130 gives 26127 / 255 = 102, where
            // plain division would give 101.
            to[i] =
                c.a == 255
                    ? c
                    : new Color32((byte)((c.r * c.a + 127) / 255), (byte)((c.g * c.a + 127) / 255),
                        (byte)((c.b * c.a + 127) / 255), c.a);
        }
        return bytes;
    }
}
