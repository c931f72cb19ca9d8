namespace CSGames;

/// <summary>An animal that waits, and for half a second plays the instrument it is given.</summary>
public sealed class AnimalAnimat : Component
{
    public enum InstrumentType { Bell, Guiro, Triangle, Castanet, HandDrum, EggShaker, TwinToneBlock, Candy }

    const float PlayTime = 0.5f;

    [TemplateField] List<Sprite> idle, playing;
    /// <summary>In the order of <see cref="InstrumentType"/>.</summary>
    [TemplateField] List<Sprite> instruments;
    [TemplateField] List<AudioClip> tones;
    /// <summary>What it holds.</summary>
    [TemplateField] Image effect;

    public void PlayIdle()
    {
        effect.Object.Active = false;
        Show(idle, isLoop: true);
    }

    public void PlaySequence(InstrumentType type)
    {
        Get<AudioSource>().PlayOnce(tones[(int)type]);
        effect.Sprite = instruments[(int)type];
        effect.Object.Active = true;
        Tween.Kill(effect.Transform);
        effect.Transform.LocalScale = Vector3.one;
        Tween.PunchScale(effect.Transform, new Vector3(0.2f, 0.2f, 0), 0.3f);
        Show(playing, isLoop: false);
        CancelCalls(PlayIdle);
        CallLater(PlayIdle, PlayTime);
    }

    public void StopSequence()
    {
        CancelCalls(PlayIdle);
        effect.Object.Active = false;
        Get<SpriteAnimation>().Stop();
    }

    void Show(List<Sprite> pictures, bool isLoop)
    {
        var animation = Get<SpriteAnimation>();
        animation.Init(pictures);
        animation.isLoop = isLoop;
        animation.Play();
    }
}
