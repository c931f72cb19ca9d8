namespace StageEngine;

public static partial class Drawing
{
    /// <summary>A graphics card fills pixels for nothing, but pays for each pass.</summary>
    static int MostBoxes => Gpu.IsCard ? 1 : 5;

    static readonly Damage damage = new();
    /// <summary>What each camera saw, and the overlay, kept until it is known where to paint.</summary>
    static readonly List<BatchPainter> passes = [];

    /// <summary>Only what differs from the frame before is painted again. For a window that is drawn all the time.</summary>
    public static bool PaintsChangesOnly { get; set; }
    /// <summary>The screen differs from what <see cref="Show"/> put into the window last.</summary>
    public static bool HasNewPicture { get; private set; }

    /// <summary>False, with nothing painted, when there are solids or cameras with targets: their changes are not followed.</summary>
    static bool RenderChanges(List<Camera> cameras)
    {
        int count = 0;
        foreach (Camera camera in cameras)
        {
            if (camera.WaitsForTarget) continue;
            solids.Collect(camera);
            if (camera.Target != null || !solids.All.IsEmpty) return false;
        }

        RenderTarget target = Screen;
        foreach (Camera camera in cameras)
        {
            if (camera.WaitsForTarget) continue;
            list.Collect(camera);
            Paint(Pass(count++), camera, camera.ToClip, target);
        }
        list.CollectOverlay();
        Paint(Pass(count++), null, OverlayToClip, target);

        damage.Begin(target.Width, target.Height, Gpu.PixelsVersion);
        for (int i = 0; i < count; i++) passes[i].Describe(damage);
        foreach (ClipBox box in damage.Find(MostBoxes))
        {
            HasNewPicture = true;
            for (int i = 0; i < count; i++)
            {
                Camera camera = passes[i].Camera;
                bool clears = camera is not null && camera.ClearsColor;
                if (clears || i == 0) Gpu.Begin(target, clears ? camera.Background : Color.black, true, box);
                passes[i].End();
            }
        }
        return true;
    }

    static BatchPainter Pass(int index)
    {
        if (index == passes.Count) passes.Add(new BatchPainter());
        return passes[index];
    }
}
