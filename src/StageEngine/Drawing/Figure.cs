namespace StageEngine;

/// <summary>
/// A cut-out figure as one widget: pictures that hang together and move by the clips of a <see cref="ClipPlayer"/>.
/// The look stands below it in the template, or is a template of its own and can be changed for another.
/// </summary>
public sealed class Figure : Graphic
{
    SceneObject made;
    ClipPlayer player;
    bool wasMade;
    Color shown = Color.white;
    readonly List<(IColored Part, Color Own)> parts = [];

    /// <summary>The template with the pictures and the clips. Shown from <see cref="Restart"/> on.</summary>
    public SceneObject Data { get; set; }
    public string StartingAnimation { get; set; } = "idle";
    public bool StartingLoop { get; set; } = true;
    public float TimeScale { get; set; } = 1;

    /// <summary>With the clip's name at each end of a pass, also of one that repeats.</summary>
    public event Action<string> Completed;

    public string Current => Player?.Current ?? "";
    public bool Has(string name) => Player?.Has(name) ?? false;

    public ClipPlayer Player
    {
        get
        {
            if (!wasMade) Make();
            return player;
        }
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (!wasMade) Restart();
    }

    /// <summary>Takes over <see cref="Data"/> and plays the starting animation, or rests without one. Listeners are dropped.</summary>
    public void Restart()
    {
        Completed = null;
        Make();
        if (player == null) return;
        if (string.IsNullOrEmpty(StartingAnimation) || !player.Play(StartingAnimation, StartingLoop)) player.Rest();
    }

    void Make()
    {
        wasMade = true;
        if (Data != null && (made == null || made.Name != Data.Name))
        {
            if (made != null) DestroyNow(made);
            made = Copy(Data, Transform);
            made.Name = Data.Name;
            made.Active = true;
        }
        if (player != null) player.Completed -= Tell;
        player = made != null ? made.GetInChildren<ClipPlayer>(true) : Object.GetInChildren<ClipPlayer>(true);
        if (player != null)
        {
            player.Completed += Tell;
            player.KeepsState = true;
        }
        parts.Clear();
        foreach (IColored part in Object.GetAllInChildren<IColored>(true))
            if (!ReferenceEquals(part, this)) parts.Add((part, part.Color));
        shown = Color.white;
    }

    void Tell(string clip) => Completed?.Invoke(clip);

    /// <summary>At once. False when the figure has no such animation.</summary>
    public bool SetAnimation(string name, bool loop) => Player != null && player.Play(name, loop);
    /// <summary>After the present one.</summary>
    public void AddAnimation(string name, bool loop) => Player?.PlayNext(name, loop);

    protected override void OnLateFrame()
    {
        if (player != null) player.Speed = TimeScale;
        if (shown == Color) return;
        // Alpha belongs to the clips too, so it is scaled by what changed.
        float fade = shown.a > 0 ? Color.a / shown.a : Color.a;
        shown = Color;
        foreach ((IColored part, Color own) in parts) part.Color = (own * Color).WithAlpha(Math.Clamp(part.Color.a * fade, 0, 1));
    }

    protected override void BuildMesh(MeshBuilder mesh) { }
}
