namespace StageEngine;

/// <summary>A named movement of the nodes below a <see cref="ClipPlayer"/>.</summary>
[TemplateField]
public sealed class Clip
{
    public string Name { get; set; }
    public float Seconds { get; set; } = 1;
    public bool Loop { get; set; }
    /// <summary>What follows when it has ended; without it the last moment stays.</summary>
    public string Then { get; set; }
    public List<ClipTrack> Tracks { get; set; } = [];
    public List<ClipCall> Calls { get; set; } = [];
}

/// <summary>What one node does. Each key is a time and what is added to the node's own place in the template.</summary>
[TemplateField]
public sealed class ClipTrack
{
    /// <summary>Path from the player's node; "." is that node itself.</summary>
    public string Part { get; set; } = ".";
    public Ease Ease { get; set; } = Ease.InOutSine;
    /// <summary>Time, x, y.</summary>
    public List<Vector3> Move { get; set; } = [];
    /// <summary>Time, x, y; multiplied with the node's own scale.</summary>
    public List<Vector3> Scale { get; set; } = [];
    /// <summary>Time, degrees.</summary>
    public List<Vector2> Turn { get; set; } = [];
    /// <summary>Time, alpha; multiplied with the node's own.</summary>
    public List<Vector2> Fade { get; set; } = [];
    /// <summary>Shown one after the other, spread over the clip.</summary>
    public List<Sprite> Sprites { get; set; } = [];
}

/// <summary>A method that components beside the player are asked for at a moment of the clip.</summary>
[TemplateField]
public sealed class ClipCall
{
    public float At { get; set; }
    public string Method { get; set; }
    public string Argument { get; set; }
}

/// <summary>While the flag has this value, the clip plays. The first rule that holds counts.</summary>
[TemplateField]
public sealed class ClipRule
{
    public string Flag { get; set; }
    public bool Value { get; set; } = true;
    public string Clip { get; set; }
}
