namespace CSGames;

/// <summary>The strip of a reel: its pictures run down without end.</summary>
public sealed class LoopPlayPicture : Component
{
    const float Height = 160;

    public float speed = 1000;
    public List<Sprite> spriteList = [];

    SceneObject imgParent;
    readonly List<UiRect> strips = [];
    float displacement;
    bool isPlaying;

    protected override void OnCreated()
    {
        imgParent = Transform.Find("Image").Object;
        SceneObject first = imgParent.Transform.Find("Image").Object;
        for (int i = 0; i < spriteList.Count; i++)
        {
            SceneObject strip = i == 0 ? first : Copy(first, imgParent.Transform);
            strip.Name = "img" + (i + 1);
            strip.Get<Image>().Sprite = spriteList[i];
            strips.Add(strip.Rect);
        }
        Pause();
    }

    public void Play()
    {
        isPlaying = true;
        imgParent.Active = true;
    }

    public void Pause()
    {
        isPlaying = false;
        Resume();
        imgParent.Active = false;
    }

    /// <summary>Puts the pictures back into their first places.</summary>
    public void Resume()
    {
        displacement = 0;
        Lay();
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        displacement = (displacement + speed * Time.Delta) % (Height * strips.Count);
        Lay();
    }

    void Lay()
    {
        for (int i = 0; i < strips.Count; i++)
        {
            float y = i * Height - displacement;
            strips[i].LocalPosition = new(0, y < -Height ? y + Height * strips.Count : y, 0);
        }
    }
}
