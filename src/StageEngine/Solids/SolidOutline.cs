namespace StageEngine;

/// <summary>While it runs, the solids at and below its object glow and have a rim in the camera's outline colour.</summary>
public sealed class SolidOutline : Component
{
    static readonly List<SolidOutline> running = [];

    static SolidOutline() => FrameLoop.Beginning += running.Clear;

    internal static bool Covers(Solid solid)
    {
        foreach (SolidOutline outline in running)
            if (solid.Transform.IsChildOf(outline.Transform)) return true;
        return false;
    }

    protected override void OnEnabled() => running.Add(this);
    protected override void OnDisabled() => running.Remove(this);
}
