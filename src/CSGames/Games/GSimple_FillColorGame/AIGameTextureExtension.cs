namespace CSGames;

/// <summary>Fills areas of a picture with a colour.</summary>
public static class AIGameTextureExtension
{
    /// <summary>Pictures have at most 32,767 pixels a side.</summary>
    public readonly struct Point(int x, int y)
    {
        public readonly short x = (short)x, y = (short)y;
    }

    /// <summary>Everything of one colour that hangs together, sideways or up and down.</summary>
    public static void FloodFillArea(this Texture texture, int x, int y, Color color)
    {
        Color32[] pixels = texture.GetPixels();
        Color32 from = pixels[x + y * texture.Width], to = color;
        if (from == to) return;
        Fill(texture, pixels, Array.ConvertAll(pixels, pixel => pixel == from), x, y, to);
    }

    /// <summary>Everything up to a border of the given colour, whatever lies inside.</summary>
    public static void FloodFillBorder(this Texture texture, int x, int y, Color color, Color border)
    {
        Color32[] pixels = texture.GetPixels();
        Color32 end = border;
        Fill(texture, pixels, Array.ConvertAll(pixels, pixel => pixel != end), x, y, color);
    }

    /// <summary>Row by row; a row hands on one point for each stretch that is open above and below it.</summary>
    static void Fill(Texture texture, Color32[] pixels, bool[] isOpen, int x, int y, Color32 color)
    {
        int width = texture.Width, height = texture.Height;
        Queue<Point> points = new([new(x, y)]);
        while (points.TryDequeue(out Point point))
        {
            int row = point.y * width, left = point.x, right = point.x;
            while (left > 0 && isOpen[row + left - 1]) left--;
            while (right < width && isOpen[row + right]) right++;
            Array.Fill(pixels, color, row + left, right - left);
            Array.Clear(isOpen, row + left, right - left);
            if (point.y + 1 < height) AddStretches(point.y + 1, left, right);
            if (point.y > 0) AddStretches(point.y - 1, left, right);
        }
        texture.SetPixels(pixels);

        void AddStretches(int y, int left, int right)
        {
            for (int x = left; x < right; x++)
                if (isOpen[y * width + x] && (x == left || !isOpen[y * width + x - 1])) points.Enqueue(new(x, y));
        }
    }
}
