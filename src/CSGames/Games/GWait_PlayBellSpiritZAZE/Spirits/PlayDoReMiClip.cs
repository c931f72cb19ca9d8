namespace CSGames;

/// <summary>Plays clips by number, one at a time. The last one says that it is the child's turn.</summary>
public sealed class PlayDoReMiClip : Component
{
    public AudioClip[] audioClips = [];

    public int YouTurnMp3 => audioClips.Length - 1;

    /// <param name="endAction">After the clip's length, also when another has taken its place; never for a number without a clip.</param>
    public void PlayClipByIndex(int index, Action endAction = null)
    {
        if (index < 0 || index >= audioClips.Length) return;
        AudioSource player = Object.GetOrAdd<AudioSource>();
        player.Clip = audioClips[index];
        player.Play();
        if (endAction != null) After(player.Clip.Length, endAction);
    }

    /// <summary>Each takes the place of the one before, so the last is heard.</summary>
    public void PlayClipByArr(int[] indices, Action action)
    {
        for (int i = 0; i < indices?.Length; i++) PlayClipByIndex(indices[i], i == indices.Length - 1 ? action : null);
    }
}
