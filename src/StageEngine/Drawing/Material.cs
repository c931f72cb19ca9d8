namespace StageEngine;

/// <summary>How a surface is drawn, by the program's name, with named values.</summary>
public sealed class Material : EngineObject
{
    /// <summary>Null until there is one; most have none.</summary>
    Dictionary<string, float> values;
    Texture texture;
    Sprite whole;

    /// <summary>Names without a program of their own draw like the default one.</summary>
    public Material(string program = "default")
    {
        Program = Name = program;
        Effect = program switch
        {
            "Custom/GrayShader" => MaterialEffect.Grey,
            "Custom/logo闪光" => MaterialEffect.Streak,
            _ => MaterialEffect.None,
        };
    }

    public string Program { get; }
    /// <summary>Used where the mesh names no texture, or the solid no picture.</summary>
    public Texture Texture
    {
        get => texture;
        set => (texture, whole) = (value, null);
    }

    /// <summary>All of the texture; null without one.</summary>
    internal Sprite Picture => texture == null ? null : whole ??= new Sprite(texture);
    public Color Color { get; set; } = Color.white;
    internal MaterialEffect Effect { get; }
    /// <summary>How far the top edge is pushed along the bottom one, in parts of the width.</summary>
    internal float Skew { get; private set; }

    public bool Has(string name) => values?.ContainsKey(name) == true;
    public float Get(string name) => values?.GetValueOrDefault(name) ?? 0;
    public void Set(string name, float value)
    {
        (values ??= [])[name] = value;
        if (name == "_HorizontalSkew") Skew = value;
    }

    protected override EngineObject CopyAsset()
    {
        var copy = new Material(Program) { Texture = Texture, Color = Color };
        foreach ((string name, float value) in values ?? []) copy.Set(name, value);
        return copy;
    }
}

enum MaterialEffect : byte { None, Grey, Streak, Mask }
