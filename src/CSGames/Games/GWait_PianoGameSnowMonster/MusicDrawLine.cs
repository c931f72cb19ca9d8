namespace CSGames;

/// <summary>Draws evenly spaced lines across the screen, around the middle of its object.</summary>
public sealed class MusicDrawLine : Component
{
    List<SceneObject> List_Line = [];

    /// <summary>Those of the last drawing, from the top.</summary>
    public List<SceneObject> GetMusicLine() => List_Line;

    /// <summary>The lines of an earlier drawing stay where they are.</summary>
    public void DrawMuiscLine(int count, float height, Color LineColor, float LineWidth)
    {
        if (count < 0) return;
        List_Line = [];
        for (int i = 0; i < count; i++)
        {
            var line = new SceneObject(FormattableString.Invariant($"MusicLine{i}"), typeof(UiRect));
            line.Add<Image>().Color = LineColor;
            line.Transform.SetParent(Transform, false);
            line.Rect.SizeDelta = new Vector2(1.5f * Platform.ScreenWidth, LineWidth);
            line.Rect.AnchoredPosition = new Vector2(0, ((count - 1) / 2f - i) * height);
            List_Line.Add(line);
        }
    }
}
