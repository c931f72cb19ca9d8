using CSAppScripts;
using StageEngine;
using StgUtils;

namespace com.quorble.MusicalNotation;

/// <summary>One of the two staves: its lines and the containers of its nodes. Those that a strip does not have are null.</summary>
/// <param name="suffix">What the containers' names end in.</param>
public sealed class StripStaff(SceneObject lines, SceneObject root, string suffix = "")
{
    /// <summary>Back to front.</summary>
    public static readonly string[] Containers =
    [
        "sectionBgTipContentNode", "beatContentNode", "measureContentNode", "chordContentNode",
        "lyricsContentNode", "effectContentNode", "selectedContentNode",
        "customContentNode", "customTempoContentNode", "numberedScoreContentNode",
    ];

    public readonly SceneObject Lines = lines, Root = root;
    public readonly SceneObject SectionTips = Optional(root, Containers[0]);
    public readonly SceneObject Beats = root.getChildByName(Containers[1] + suffix);
    public readonly SceneObject Measures = root.getChildByName(Containers[2] + suffix);
    public readonly SceneObject Chords = root.getChildByName(Containers[3] + suffix);
    public readonly SceneObject Lyrics = root.getChildByName(Containers[4] + suffix);
    public readonly SceneObject Effects = root.getChildByName(Containers[5] + suffix);
    public readonly SceneObject Selected = root.getChildByName(Containers[6] + suffix);
    public readonly SceneObject Custom = Optional(root, Containers[7]);
    public readonly SceneObject CustomTempo = Optional(root, Containers[8]);

    static SceneObject Optional(SceneObject root, string name) => root.getChildren().Find(child => child.Name == name);

    /// <summary>Also of what hosts have put there.</summary>
    public void Empty()
    {
        foreach (SceneObject container in new[] { Beats, Measures, Chords, Lyrics, Effects, Custom, CustomTempo })
            container.removeAllChildren();
    }

    /// <summary>
    /// Sizes a set of five lines, the top one first.
    /// On a small screen they are as thick as a pixel; thinner ones are not always drawn.
    /// </summary>
    public static void SetUpLines(SceneObject lines, float space, float thickness)
    {
        lines.setContentSizeY(4 * space);
        for (int n = 0; n < 5; n++)
        {
            SceneObject line = lines.Transform.Child(n).Object;
            (float place, float height) = LineAt(lines, space * n, thickness);
            line.setContentSizeY(height);
            line.setPositionY(-place);
        }
    }

    /// <summary>
    /// Lines are whole pixels thick and apart, or some would fall between two rows of pixels and look thicker than the others.
    /// </summary>
    /// <param name="distance">From the first line.</param>
    public static (float Distance, float Thickness) LineAt(SceneObject lines, float distance, float thickness)
    {
        float scale = lines.GetInParents<Canvas>() is { } canvas ? lines.Transform.WorldScale.y / canvas.RootCanvas.Rect.WorldScale.y : 1;
        // A window that is smaller than the device shows fewer pixels.
        float pixel = ScreenResolution.width / (scale * Math.Max(1, Platform.ScreenWidth * MathF.Min(1, Drawing.Density)));
        return (pixel * MathF.Round(distance / pixel), pixel * MathF.Max(1, MathF.Round(thickness / pixel)));
    }
}
