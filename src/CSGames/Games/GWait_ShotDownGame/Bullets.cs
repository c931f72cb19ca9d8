namespace CSGames;

/// <summary>The row of bullets below the cannon. Each is named "Bullet" and the number of its note.</summary>
public sealed class Bullets : Component
{
    const float btnSpace = 140, RowWidth = 1240;
    static readonly string[] letters = ["", "c", "d", "e", "f", "g", "a", "b", "gc"];

    [TemplateField] SceneObject bullet;
    /// <summary>By the note's place in the scale, then the high do: as usual, and before a material's own background.</summary>
    [TemplateField] Sprite[] normal = [], newBullet = [];
    [TemplateField] Sprite correct, error;

    readonly List<(SceneObject Bullet, int Note)> row = [];
    /// <summary>Those that show how the last shot went, with their own pictures.</summary>
    readonly List<(Image Image, Sprite Own)> marked = [];
    Sprite[] pictures = [];

    public SceneObject this[int note] => row.Find(one => one.Note == note).Bullet;
    public (SceneObject Bullet, int Note) At(Transform touched) => row.Find(one => touched.IsChildOf(one.Bullet.Transform));

    public static int SoundNameConversion(string soundName) => Math.Max(0, Array.IndexOf(letters, soundName));

    public void Clear(bool isChangeBg)
    {
        foreach ((SceneObject old, _) in row) DestroyNow(old);
        row.Clear();
        marked.Clear();
        pictures = isChangeBg ? newBullet : normal;
    }

    /// <summary>Under its syllable. 1 is do; 8 and more lie an octave higher, 0 and less an octave lower.</summary>
    public void Add(int note)
    {
        string octave = note > 7 ? "高" : note < 1 ? "低" : "";
        Add(note, octave + BgtExtend.pitchNameArr[DegreeOf(note)], "");
    }

    public void Add(int note, string label, string url)
    {
        SceneObject made = Copy(bullet, Transform);
        made.Name = "Bullet" + note;
        made.Get<Image>().Sprite = pictures[(note == BGBeatNode.HighDo ? note : DegreeOf(note)) - 1];
        BirdGame.ShowPicture(url, made.Get<Image>());
        Text text = made.GetInChildren<Text>();
        text.Value = label;
        if (label.Any(letter => !char.IsAscii(letter))) text.MaxSize = 24;
        row.Add((made, note));

        float space = MathF.Min(btnSpace, RowWidth / row.Count);
        Transform.LocalScale = Vector3.one * (space / btnSpace);
        for (int i = 0; i < row.Count; i++) row[i].Bullet.Rect.AnchoredPosition = new((i - (row.Count - 1) / 2f) * btnSpace, 0);
    }

    static int DegreeOf(int note) => (note + 13) % 7 + 1;

    public void Mark(SceneObject one, bool isCorrect)
    {
        if (one == null) return;
        Image image = one.Get<Image>();
        marked.Add((image, image.Sprite));
        image.Sprite = isCorrect ? correct : error;
    }

    public void Unmark()
    {
        foreach ((Image image, Sprite own) in marked) image.Sprite = own;
        marked.Clear();
    }
}
