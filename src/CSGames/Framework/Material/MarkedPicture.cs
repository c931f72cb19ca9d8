namespace CSGames;

/// <summary>A picture from the material, as large as its node allows, with marks on it.</summary>
public sealed class MarkedPicture : Component
{
    // Set by the template
    public Image picture;
    public SceneObject marks, markTemplate;

    /// <summary>Made when the picture has come, and invisible at first.</summary>
    [NotCopied] public List<Image> Marks { get; } = [];

    /// <param name="areas">In parts of the picture, from its lower left corner.</param>
    public void Show(string url, IReadOnlyList<Rect> areas)
    {
        Clear();
        MaterialPicture.Show(url, picture, () =>
        {
            Clear();
            Vector2 size = picture.Sprite.Pixels.Size;
            size *= Math.Min(Rect.Size.x / size.x, Rect.Size.y / size.y);
            picture.Rect.SizeDelta = size;
            foreach (Rect area in areas)
            {
                Image mark = Copy(markTemplate, marks.Transform).Get<Image>();
                mark.Object.Name = "hint" + Marks.Count;
                mark.Rect.SizeDelta = new(area.width * size.x, area.height * size.y);
                mark.Rect.AnchoredPosition = new((area.Center.x - 0.5f) * size.x, (area.Center.y - 0.5f) * size.y);
                mark.Color = mark.Color.WithAlpha(0);
                Marks.Add(mark);
            }
        });
    }

    void Clear()
    {
        marks.removeAllChildren();
        Marks.Clear();
    }
}
