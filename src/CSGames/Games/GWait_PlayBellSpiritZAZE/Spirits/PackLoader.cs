namespace CSGames;

/// <summary>Pictures that a template brings, by their names.</summary>
public sealed class PackLoader : Component
{
    static PackLoader instance;

    public Sprite[] clips = [];

    protected override void OnCreated() => instance = this;

    /// <summary>Null without a pack, or when it has none of that name.</summary>
    public static Sprite Get(string name) => instance == null ? null : Array.Find(instance.clips, clip => clip.Name == name);
}
