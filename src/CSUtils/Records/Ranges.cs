namespace CSUtils;

/// <summary>A range with a random value inside it.</summary>
public abstract class CLimit<T>(T min, T max)
{
    public T min { get; set; } = min;
    public T max { get; set; } = max;

    public T this[int index]
    {
        get => index switch { 0 => min, 1 => max, _ => throw new IndexOutOfRangeException("Invalid CLimit index!") };
        set
        {
            if (index == 0) min = value;
            else if (index == 1) max = value;
            else throw new IndexOutOfRangeException("Invalid CLimit index!");
        }
    }

    public abstract T Range();
    public override string ToString() => $"{min}_{max}";
}

/// <summary>A minimum above the maximum becomes the maximum.</summary>
public sealed class LimitF : CLimit<float>
{
    public static readonly LimitF zero = new();
    public LimitF() : base(0, 0) { }
    public LimitF(float min, float max) : base(Math.Min(min, max), max) { }
    public override float Range() => (max - min) / 1000000 * Random.Shared.Next(1000000) + min;
}

/// <summary>A minimum above the maximum becomes the maximum, which itself is never drawn.</summary>
public sealed class LimitInt : CLimit<int>
{
    public static readonly LimitInt zero = new();
    public LimitInt() : base(0, 0) { }
    public LimitInt(int min, int max) : base(Math.Min(min, max), max) { }
    public override int Range() => Random.Shared.Next(min, max);
}
