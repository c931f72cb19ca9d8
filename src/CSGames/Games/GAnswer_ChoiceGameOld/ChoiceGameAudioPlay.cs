namespace CSGames;

/// <summary>A topic that is a sound.</summary>
public sealed class ChoiceGameAudioPlay : Component, IPointerClick
{

    ChoiceGameState question => Object.GetInParents<ChoiceGameState>();

    protected override void OnFrame()
    {
        if (ChoiceGameCtrl.instance.isPause && Get<PlayBtnVoice>() is { isCanPlay: true } waves) waves.Stop();
    }

    public void OnPointerClick(PointerEvent e)
    {
        if (ChoiceGameCtrl.instance.isPause) return;
        PlayBtnVoice waves = Get<PlayBtnVoice>();
        AudioManager.Instance.PlayMp3(question.topic_question_voiceurl, null, () => { if (waves != null) waves.Stop(); });
        waves.Play();
    }
}
