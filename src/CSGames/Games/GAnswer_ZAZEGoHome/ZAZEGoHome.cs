namespace CSGames;

/// <summary>Through the meadow; the child gets its stars after each question.</summary>
public sealed class ZAZEGoHome : ZAZEGoHomeBase
{
    public AudioClip audioClipResult;
    /// <summary>Wrong taps on the question that is shown.</summary>
    int level;

    protected override int FlowerSpread => 100;
    protected override void Missed() => level++;

    protected override void _InitData(JsonNode node)
    {
        level = 0;
        base._InitData(node);
    }

    protected override void GoOn(Action next) => EndQuestion(level, () =>
    {
        level = 0;
        next();
    });

    protected override void WelcomeHome() => transZAZE.setVisible(false);

    protected override void PlayFanfare() => AudioManager.Instance.Play(audioClipResult);
    protected override void Report() => EndQuestion(level, null);

    protected override void ListenTo(SceneObject toggle, string address) => ClickListener.Get(toggle).onClick = _ =>
    {
        AudioManager.Instance.StopMp3();
        AudioManager.Instance.PlayUrl(address, null, () =>
        {
            if (replayBtnAni != null) replayBtnAni.Stop();
            if (toggle != null) toggle.Get<Toggle>().SetSilently(false);
        });
    };
}
