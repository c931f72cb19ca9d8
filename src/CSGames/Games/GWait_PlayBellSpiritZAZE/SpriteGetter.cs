namespace CSGames;

/// <summary>Pictures and sounds that a template brings, by their names.</summary>
public sealed class SpriteGetter : Component
{
    public List<SpriteAtlas> List_SpriteCatch = [];
    public List<AudioClip> List_Pack = [];

    /// <summary>From the first atlas that has it; null when none does.</summary>
    public Sprite GetSprite(string name) => List_SpriteCatch.Select(atlas => atlas.Get(name)).FirstOrDefault(sprite => sprite != null);

    public AudioClip GetPack(string name) => List_Pack.First(clip => clip.Name == name);

    public void Dispose() => List_SpriteCatch.ForEach(atlas => atlas.destroy());
}
