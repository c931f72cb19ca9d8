using System.Globalization;

namespace CSGames;

static class CountingText
{
    /// <summary>Points roll from the old number to the new one.</summary>
    public static void CountUp(this Text label, int from, int to)
    {
        float shown = from;
        Tween.Kill(label);
        Tween.Value(() => shown, value => label.Value = ((int)(shown = value)).ToString(CultureInfo.InvariantCulture), to, 0.4f, label);
    }
}
