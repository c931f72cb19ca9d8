/*
 * Gives the toolkit tests a landscape stage, a log and simulated fingers. A test places its
 * controls on Layer or opens a Page, moves a finger with Tap, Drag or Finger, and compares what
 * callbacks put into Told through Take.
 */
using StageEngine;
using StgUtils;
using UI00;

namespace Tests.Toolkit;

/// <summary>The app's own canvas at 1334 x 750, with fingers that find what they touch by its place.</summary>
sealed class KitWorld : IDisposable
{
    public StageFixture Stage { get; } = new();
    public List<string> Told { get; } = [];
    public UiRect Layer => UIBase.uiLayer3_ui;

    public KitWorld()
    {
        CCanvas.SetScreenSize(750, 1334, false);
        ScreenResolution.setOrientation(false);
        // The layer is touched before the step so that the frame lays it out.
        _ = Layer;
        Stage.Step();
    }

    /// <summary>One page of the developers' screen, not yet filled.</summary>
    public UiRect Page(string name)
    {
        var page = (UiRect)BuiltIn.LoadGo("Prefabs/Developer/KitPages", Layer).Transform.Find("Panel/" + name);
        page.Object.Active = true;
        Stage.Step();
        return page;
    }

    public static Vector2 Middle(Transform node)
    {
        Rect area = ((UiRect)node).LocalRect;
        return node.ToWorldPoint(new Vector3(area.x + area.width / 2, area.y + area.height / 2));
    }

    public void Tap(Transform node) => Finger([Middle(node)]);

    /// <summary>
    /// Six equal moves, then two more frames on the end point, so the finger rests before it lifts.
    /// </summary>
    public void Drag(Vector2 from, float dx, float dy) =>
        Finger([.. Enumerable.Range(0, 9).Select(i => from + new Vector2(dx, dy) * (Math.Min(i, 6) / 6f))]);

    /// <summary>
    /// Each point gets its own frame, and the lift repeats the last one. The track must not be
    /// empty.
    /// </summary>
    public void Finger(Vector2[] track)
    {
        foreach ((int index, Vector2 point) in track.Index())
        {
            Touches.Feed(0, point, index == 0 ? TouchPhase.Began : TouchPhase.Moved);
            Stage.Step();
        }
        Touches.Feed(0, track[^1], TouchPhase.Ended);
        Stage.Step();
    }

    public string Take()
    {
        string all = string.Join(" ", Told);
        Told.Clear();
        return all;
    }

    public void Dispose() => Stage.Dispose();
}
