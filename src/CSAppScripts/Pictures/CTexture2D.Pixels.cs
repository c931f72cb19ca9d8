/*
 * Copies, cuts, scales, blurs and tints pictures on the processor. Most methods take a Reader,
 * which looks up pixels of the source, and pass Paint or Columns a function that says which colour
 * belongs at each place. Paint gives a new texture, Columns an array that can be worked on and
 * turned back by Arr_ToTex. Only the blur changes what it was given.
 */
using StageEngine;

namespace CSAppScripts;

// Pixel by pixel, meant for small pictures. A colour array is a list of columns: [x][y].
public static partial class CTexture2D
{
    static Texture Paint(int width, int height, Func<int, int, Color32> pixel)
    {
        // Stored row by row: in a picture 4 wide, (1, 2) is at 2 * 4 + 1 = 9.
        var pixels = new Color32[width * height];
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) pixels[y * width + x] = pixel(x, y);
        var texture = new Texture(width, height);
        texture.SetPixels(pixels);
        return texture;
    }

    /// <summary>Beyond the edges it finds the edge.</summary>
    static Func<int, int, Color32> Reader(Texture texture)
    {
        // The pixels are fetched once, so later lookups cost only an index.
        Color32[] pixels = texture.GetPixels();
        return (x, y) => pixels[Math.Clamp(y, 0, texture.Height - 1) * texture.Width + Math.Clamp(x, 0, texture.Width - 1)];
    }

    static Color[][] Columns(int width, int height, Func<int, int, Color> color) =>
        [.. Enumerable.Range(0, width).Select(x => Enumerable.Range(0, height).Select(y => color(x, y)).ToArray())];

    public static Texture CopyTexture(Texture texture) => texture == null ? null : Paint(texture.Width, texture.Height, Reader(texture));
    public static Texture GetTexture(RenderTarget target) => CopyTexture(target);

    public static Texture Tex2DSplit(Texture texture, Rect rect) =>
        Tex2DSplit(texture, (int)rect.x, (int)rect.y, (int)rect.width, (int)rect.height);

    /// <summary>A cut that reaches over the right or upper edge is moved back, and made smaller when it must be.</summary>
    public static Texture Tex2DSplit(Texture texture, int x, int y, int width, int height)
    {
        // With a room of 100, a cut of 30 from 80 moves to 70, and one of 120 becomes 0 to 100. A
        // negative start that ends within the room passes unchanged, and Reader then repeats the
        // edge.
        static (int, int) Fit(int from, int length, int room) =>
            from + length <= room ? (from, length) : length <= room ? (room - length, length) : (0, room);
        (x, width) = Fit(x, width, texture.Width);
        (y, height) = Fit(y, height, texture.Height);
        Func<int, int, Color32> at = Reader(texture);
        return Paint(width, height, (i, j) => at(x + i, y + j));
    }

    public static Color[][] Tex2DSplit22(Texture texture, int x, int y, int blockWidth, int blockHeight)
    {
        // Not fitted like Tex2DSplit: the block keeps its size and position, and what lies outside
        // repeats the edge.
        Func<int, int, Color32> at = Reader(texture);
        return Columns(blockWidth, blockHeight, (i, j) => at(x + i, y + j));
    }

    public static Texture SizeSmall(Texture texture, Vector2Int size)
    {
        // Takes one source pixel for each new one, without averaging: from 100 to 30 wide, x = 29
        // reads 29 * 100 / 30 = 96.
        Func<int, int, Color32> at = Reader(texture);
        return Paint(size.x, size.y, (x, y) => at(x * texture.Width / size.x, y * texture.Height / size.y));
    }

    public static Color[][] SizeBig(Color[][] colors, int width, int height)
    {
        // From 3 to 6 the indexes 0 to 5 read 0, 0, 1, 1, 1, 2. The factor had - 1 keeps the
        // result within the array.
        static int Nearest(int index, int had, int wanted) => (int)MathF.Round((had - 1) * index / (float)wanted, MidpointRounding.ToEven);
        return Columns(width, height, (x, y) => colors[Nearest(x, colors.Length, width)][Nearest(y, colors[0].Length, height)]);
    }

    public static Color GetTexColor(Color[][] colors, int w, int h) =>
        colors[Math.Clamp(w, 0, colors.Length - 1)][Math.Clamp(h, 0, colors[0].Length - 1)];

    /// <summary>Blurs in place, so that what lies left and below is read blurred already.</summary>
    public static Color[][] Arr_模糊(Color[][] colors)
    {
        for (int x = 0; x < colors.Length; x++)
            for (int y = 0; y < colors[x].Length; y++)
            {
                (float r, float g, float b, float a) = (0, 0, 0, 0);
                // i / 3 picks the column and i % 3 the row: 0 is the lower left neighbour, 4 the
                // pixel itself. At an edge GetTexColor repeats pixels, so there are nine values to
                // divide by everywhere.
                for (int i = 0; i < 9; i++)
                {
                    Color near = GetTexColor(colors, x + i / 3 - 1, y + i % 3 - 1);
                    (r, g, b, a) = (r + near.r, g + near.g, b + near.b, a + near.a);
                }
                colors[x][y] = new Color(r / 9, g / 9, b / 9, a / 9);
            }
        return colors;
    }

    /// <summary>
    /// Needs at least one column, whose length sets the height for all.
    /// </summary>
    public static Texture Arr_ToTex(Color[][] colors) => Paint(colors.Length, colors[0].Length, (x, y) => colors[x][y]);

    public static Texture SetGrey(Texture texture)
    {
        Func<int, int, Color32> at = Reader(texture);
        return Paint(texture.Width, texture.Height, (x, y) =>
        {
            Color32 color = at(x, y);
            // Adding 1 rounds to the nearest: a sum of 4 gives 1, a sum of 5 gives 2, and the
            // largest, 765, still gives 255.
            byte mean = (byte)((color.r + color.g + color.b + 1) / 3);
            return new Color32(mean, mean, mean, color.a);
        });
    }

    /// <summary>Wanders through the hues as the number grows.</summary>
    public static Color ChangeColor(float ff)
    {
        // Sets the three channels a third of a full turn apart. The remainder by pi keeps the
        // sines from going below 0 for numbers from 0 up, and the colours repeat after pi; 0 gives
        // about (0, 0.87, 0.87).
        const float Third = 2 * MathF.PI / 3;
        return new Color(MathF.Sin(ff % MathF.PI), MathF.Sin((ff + Third) % MathF.PI), MathF.Sin((ff + 2 * Third) % MathF.PI), 1);
    }
}
