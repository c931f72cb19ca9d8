namespace CSGames;

/// <summary>The woodpecker's clips call this when the beak strikes and when it is back.</summary>
public sealed class PeckerGameAnimEvent : Component
{
    public delegate void ShowVoice(bool isShown);
    public event ShowVoice ShowVoiceDel;

    public void SetVoiceShow() => ShowVoiceDel?.Invoke(true);
    public void CloseVoiceImage() => ShowVoiceDel?.Invoke(false);
}
