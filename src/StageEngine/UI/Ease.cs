namespace StageEngine;

public enum Ease
{
    Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart, InSine, OutSine,
    InOutSine, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack, InElastic,
    OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce,
    InQuint, OutQuint, InOutQuint
}

/// <summary>How a change runs from 0 to 1. All begin at exactly 0 and end at exactly 1.</summary>
public static class Easing
{
    public static float At(Ease ease, float t)
    {
        if (t <= 0) return 0;
        if (t >= 1) return 1;
        if (ease == Ease.Linear) return t;
        // After the linear one they come in threes: in, out, in and out.
        int kind = ((int)ease - 1) / 3;
        return (((int)ease - 1) % 3) switch
        {
            0 => In(kind, t),
            1 => 1 - In(kind, 1 - t),
            _ => t < 0.5f ? In(kind, t * 2, 1.525f) / 2 : 1 - In(kind, 2 - t * 2, 1.525f) / 2,
        };
    }

    /// <param name="more">Both ways together swing back further, or the swing would hardly show.</param>
    static float In(int kind, float t, float more = 1) => kind switch
    {
        0 => t * t,
        1 => t * t * t,
        2 => t * t * t * t,
        3 => 1 - MathF.Cos(t * MathF.PI / 2),
        4 => MathF.Pow(2, 10 * (t - 1)),
        5 => 1 - MathF.Sqrt(1 - t * t),
        6 => t * t * ((1.70158f * more + 1) * t - 1.70158f * more),
        7 => -MathF.Pow(2, 10 * (t - 1)) * MathF.Sin((t - 1.075f) * 2 * MathF.PI / 0.3f),
        8 => 1 - Fall(1 - t),
        _ => t * t * t * t * t,
    };

    /// <summary>A ball that falls and bounces three times.</summary>
    static float Fall(float t)
    {
        const float width = 2.75f, strength = 7.5625f;
        if (t < 1 / width) return strength * t * t;
        (float middle, float height) = t < 2 / width ? (1.5f, 0.75f) : t < 2.5f / width ? (2.25f, 0.9375f) : (2.625f, 0.984375f);
        t -= middle / width;
        return strength * t * t + height;
    }
}
