using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// What a child can't tell apart is right in either place. Compared are words, addresses of the lesson's pictures and sounds, and paths.
/// </summary>
public static class LookAlikes
{
    /// <summary>A picture that is cut into equal pieces leaves some of them a little larger.</summary>
    const int SizeSlack = 2;
    /// <summary>5 %.</summary>
    const int ColourSlack = byte.MaxValue / 20;
    /// <summary>In bytes. To look at large photos would keep a child waiting for the verdict.</summary>
    public const int LargestToLookAt = 300_000;

    /// <summary>Is this option as good as the answer? Where there are only two that look the same, their places are meant.</summary>
    /// <param name="contents">Of all options the words, the pictures or the sounds; where they have several, one list for each.</param>
    public static bool IsRight(int chosen, int answer, params string[][] contents)
    {
        if (chosen == answer) return true;
        int count = contents[0].Length;
        return count > 2 && answer >= 0 && answer < count
            && Array.TrueForAll(contents, of => Group([of[answer], of[chosen]], LargestToLookAt)[1] == 0);
    }

    /// <summary>For each of them the place of the first that looks and sounds the same.</summary>
    /// <param name="largest">Larger files are the same only when their bytes are.</param>
    public static int[] Group(IEnumerable<string> contents, int largest = int.MaxValue)
    {
        string[] sources = [.. contents.Select(content => WebCall.IsWebAddress(content) ? LessonUtil.URLtoLessonPath(content, false) : content)];
        Look[] looks = [.. sources.AsParallel().AsOrdered().Select(source => new Look(source, largest))];
        return [.. looks.Select(look => Array.FindIndex(looks, look.IsLike))];
    }

    sealed class Look
    {
        readonly string source;
        readonly byte[] file;
        readonly int width, height;
        /// <summary>None for a sound.</summary>
        readonly Color32[] pixels;

        public Look(string source, int largest)
        {
            this.source = source;
            if (!Path.IsPathRooted(source) || !File.Exists(source)) return;
            file = File.ReadAllBytes(source);
            if (file.Length > largest || CTexture2D.Decode(file) is not { } picture) return;
            (width, height, pixels) = (picture.Width, picture.Height, picture.GetPixels());
            EngineObject.DestroyNow(picture);
        }

        public bool IsLike(Look other) =>
            source == other.source || file != null && other.file != null && (file.AsSpan().SequenceEqual(other.file) || ShowsLike(other));

        /// <summary>Over the area that both have, from the upper left corner.</summary>
        bool ShowsLike(Look other)
        {
            if (pixels == null || other.pixels == null) return false;
            if (Math.Abs(width - other.width) > SizeSlack || Math.Abs(height - other.height) > SizeSlack) return false;
            int shared = Math.Min(width, other.width);
            for (int row = 1; row <= Math.Min(height, other.height); row++)
            {
                ReadOnlySpan<Color32> mine = pixels.AsSpan((height - row) * width, shared),
                    theirs = other.pixels.AsSpan((other.height - row) * other.width, shared);
                for (int x = 0; x < shared; x++) if (!IsNear(mine[x], theirs[x])) return false;
            }
            return true;
        }

        /// <summary>The clearer a pixel, the less its colour matters.</summary>
        static bool IsNear(Color32 a, Color32 b)
        {
            bool Differs(int one, int other) => Math.Abs(one * a.a - other * b.a) > ColourSlack * byte.MaxValue;
            return Math.Abs(a.a - b.a) <= ColourSlack && !Differs(a.r, b.r) && !Differs(a.g, b.g) && !Differs(a.b, b.b);
        }
    }
}
