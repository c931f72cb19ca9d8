namespace StageEngine;

/// <summary>
/// Two cameras without a lens, for runs with a made clock: a face sways before a wall, blue for the front camera and sandy for the
/// back one, above a green floor. A bar on the floor grows by a pixel with each picture.
/// </summary>
public sealed class MadeCamera : ICameraDevice
{
    public static readonly Color32 FrontWall = new(0xBF, 0xE6, 0xFF), BackWall = new(0xFF, 0xF3, 0xD6), Floor = new(0xBF, 0xE5, 0x8A);
    static readonly Color32 skin = new(0xFF, 0xC9, 0x3C), ink = new(0x33, 0x41, 0x5C), shirt = new(0xFF, 0x9F, 0x43);
    static readonly CameraMode[] modes = [new(1280, 720, 25), new(640, 360, 25), new(320, 180, 25)];

    public IReadOnlyList<CameraFacts> Cameras { get; set; } =
    [new("Made front camera", true, modes), new("Made back camera", false, modes)];
    /// <summary>As when another program has them: they can be switched on, and show nothing.</summary>
    public bool IsBusy { get; set; }
    /// <summary>How many are switched on now.</summary>
    public int OpenCount { get; private set; }

    public ICameraStream Open(string name, CameraMode mode)
    {
        if (Cameras.FirstOrDefault(camera => name == null || camera.Name == name) is not { } found) return null;
        OpenCount++;
        return new Pictures(this, mode, found.IsFrontFacing ? FrontWall : BackWall);
    }

    sealed class Pictures(MadeCamera camera, CameraMode mode, Color32 wall) : ICameraStream
    {
        readonly double start = Time.RealNow;
        int shown = -1;

        public Color32[] Next(Color32[] free)
        {
            int due = (int)((Time.RealNow - start) * mode.Rate);
            if (due == shown || camera.IsBusy) return null;
            shown = due;
            Paint(free);
            return free;
        }

        void Paint(Color32[] pixels)
        {
            (int width, int height) = (mode.Width, mode.Height);
            int floor = height / 5, unit = height / 30;
            int x = width / 2 + (int)(MathF.Sin(shown * 2f / mode.Rate) * width / 8), y = height * 3 / 5;
            pixels.AsSpan(0, floor * width).Fill(Floor);
            pixels.AsSpan(floor * width).Fill(wall);
            Disc(pixels, x, y - 11 * unit, 7 * unit, shirt);
            Disc(pixels, x, y, 6 * unit, skin);
            Disc(pixels, x - 2 * unit, y + unit, unit * 2 / 3, ink);
            Disc(pixels, x + 2 * unit, y + unit, unit * 2 / 3, ink);
            Disc(pixels, x, y - 5 * unit / 2, unit + shown % 8 * unit / 16, ink);
            for (int row = 0; row < unit / 2; row++) pixels.AsSpan(row * width, shown % width).Fill(ink);
        }

        void Disc(Color32[] pixels, int x, int y, int radius, Color32 color)
        {
            for (int row = Math.Max(0, y - radius); row < Math.Min(mode.Height, y + radius); row++)
            {
                int reach = (int)MathF.Sqrt(radius * radius - (row - y) * (row - y));
                int from = Math.Max(0, x - reach), to = Math.Min(mode.Width, x + reach);
                pixels.AsSpan(row * mode.Width + from, to - from).Fill(color);
            }
        }

        public void Dispose() => camera.OpenCount--;
    }
}
