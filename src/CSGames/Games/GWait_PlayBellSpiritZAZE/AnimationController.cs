namespace CSGames;

/// <summary>Named lists of pictures for one <see cref="ImageAnimation"/>.</summary>
public sealed class AnimationController : Component
{
    readonly Dictionary<string, List<Sprite>> Dic_Animation = [];
    ImageAnimation AniPlayer;

    public void SetAnimationPlayer(ImageAnimation player)
    {
        if (player != null) AniPlayer = player;
    }

    /// <summary>The first clip of a name stays.</summary>
    public void SetAnimationClip(string name, List<Sprite> sprites)
    {
        if (sprites is { Count: > 0 }) Dic_Animation.TryAdd(name, sprites);
    }

    /// <param name="onComplete">After each pass.</param>
    public void PlayAni(string name, int loopTimes, Action onComplete = null)
    {
        if (!Dic_Animation.TryGetValue(name, out List<Sprite> clip)) return;
        (AniPlayer.List_Sprite, AniPlayer.PlayComplete, AniPlayer.Loop, AniPlayer.PlayTimes) = (clip, onComplete, false, loopTimes);
        AniPlayer.Play();
    }

    public void SetCompleteReset(bool state) => AniPlayer.isRest = state;
}
