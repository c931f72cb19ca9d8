namespace StageEngine;

/// <summary>Many short-lived pictures. Plays from the start each time it is switched on.</summary>
public sealed class ParticleEmitter : WorldRenderer
{
    struct Particle { public Vector2 Place, Speed; public float Age, Life, Size, Angle, Spin; public int Picture; }

    Particle[] particles = [];
    int count;
    float age, owed;
    Random random;

    /// <summary>Each particle takes one of them.</summary>
    public List<Sprite> Sprites { get; set; } = [];
    /// <summary>At once, when it starts.</summary>
    public int Burst { get; set; }
    /// <summary>A second, for as long as it emits.</summary>
    public float Rate { get; set; }
    public float EmitSeconds { get; set; } = float.PositiveInfinity;
    public int Most { get; set; } = 200;
    /// <summary>Least and most seconds.</summary>
    public Vector2 Life { get; set; } = new(0.6f, 1.2f);
    /// <summary>Least and most, in local units a second.</summary>
    public Vector2 Speed { get; set; } = new(100, 300);
    /// <summary>Degrees from the right, and how far to each side of it.</summary>
    public float Direction { get; set; } = 90;
    public float Spread { get; set; } = 180;
    /// <summary>Particles begin anywhere in this box round the object.</summary>
    public Vector2 Area { get; set; }
    public Vector2 Gravity { get; set; } = new(0, -500);
    /// <summary>Least and most, as a width in local units; then the part that is left at the end.</summary>
    public Vector2 Size { get; set; } = new(20, 40);
    public float EndSize { get; set; } = 0.3f;
    /// <summary>Least and most degrees a second.</summary>
    public Vector2 Spin { get; set; } = new(-180, 180);
    public Color StartColor { get; set; } = Color.white;
    public Color EndColor { get; set; } = new(1, 1, 1, 0);
    public bool IsAlive => count > 0 || age < EmitSeconds && Rate > 0;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (particles.Length < Most) particles = new Particle[Most];
        // Its own source: sparks must not change what the game draws by lot.
        random = new Random(Id);
        count = 0;
        age = owed = 0;
        for (int i = 0; i < Burst; i++) Emit();
    }

    protected override void OnFrame()
    {
        float delta = Time.Delta;
        for (int i = count - 1; i >= 0; i--)
        {
            ref Particle p = ref particles[i];
            p.Age += delta;
            if (p.Age >= p.Life)
            {
                p = particles[--count];
                continue;
            }
            p.Speed += Gravity * delta;
            p.Place += p.Speed * delta;
            p.Angle += p.Spin * delta;
        }
        if (age < EmitSeconds) owed += Rate * MathF.Min(delta, EmitSeconds - age);
        age += delta;
        for (; owed >= 1; owed--) Emit();
    }

    float Between(Vector2 range) => range.x + (range.y - range.x) * random.NextSingle();

    void Emit()
    {
        if (count >= particles.Length || Sprites.Count == 0) return;
        float way = (Direction + Spread * (random.NextSingle() * 2 - 1)) * MathF.PI / 180;
        particles[count++] = new Particle
        {
            Place = new Vector2(Area.x * (random.NextSingle() - 0.5f), Area.y * (random.NextSingle() - 0.5f)),
            Speed = new Vector2(MathF.Cos(way), MathF.Sin(way)) * Between(Speed),
            Life = Between(Life),
            Size = Between(Size),
            Spin = Between(Spin),
            Angle = random.NextSingle() * 360,
            Picture = random.Next(Sprites.Count),
        };
    }

    public override void Paint(Painter painter)
    {
        System.Numerics.Matrix4x4 world = Transform.ToWorld;
        for (int i = 0; i < count; i++)
        {
            ref Particle p = ref particles[i];
            Sprite sprite = Sprites[p.Picture];
            float t = p.Age / p.Life, width = p.Size * (1 + (EndSize - 1) * t), height = width * sprite.Pixels.height / sprite.Pixels.width;
            var place = System.Numerics.Matrix4x4.CreateRotationZ(p.Angle * MathF.PI / 180);
            (place.M41, place.M42) = (p.Place.x, p.Place.y);
            painter.DrawQuad(
                sprite.Texture, new Rect(-width / 2, -height / 2, width, height), sprite.Uv, place * world, Material,
                Color.Lerp(StartColor, EndColor, t));
        }
    }
}
