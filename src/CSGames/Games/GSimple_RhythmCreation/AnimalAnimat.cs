/*
 * Shows one animal through a single SpriteAnimation, either idling in a loop or playing an
 * instrument once. PlaySequence starts sound, held picture and movement together and books the
 * return to PlayIdle; StopSequence cancels that return and freezes the animal. RhythmCreation_Mono
 * decides which animal plays what and when.
 */
namespace CSGames;

/// <summary>An animal that waits, and for half a second plays the instrument it is given.</summary>
public sealed class AnimalAnimat : Component
{
    public enum InstrumentType { Bell, Guiro, Triangle, Castanet, HandDrum, EggShaker, TwinToneBlock, Candy }

    const float PlayTime = 0.5f;

    [TemplateField]
    public sealed class AnimalSpriteClip
    {
        public AudioClip audioClipTone;
        public Sprite instrument;
        public List<Sprite> animalSequence;
    }

    [TemplateField] List<Sprite> animalAnimatIdle;
    [TemplateField] AnimalSpriteClip animalAnimatBell, animalAnimatGuiro, animalAnimatTriangle, animalAnimatCastanet;
    [TemplateField] AnimalSpriteClip animalAnimatHandDrum, animalAnimatEggShaker, animalAnimatTwinToneBlock, animalAnimatCandy;
    /// <summary>What it holds.</summary>
    [TemplateField] Image effect;

    public void PlayIdle()
    {
        effect.Object.Active = false;
        Show(animalAnimatIdle, isLoop: true);
    }

    AnimalSpriteClip ClipOf(InstrumentType type) => type switch
    {
        InstrumentType.Bell => animalAnimatBell,
        InstrumentType.Guiro => animalAnimatGuiro,
        InstrumentType.Triangle => animalAnimatTriangle,
        InstrumentType.Castanet => animalAnimatCastanet,
        InstrumentType.HandDrum => animalAnimatHandDrum,
        InstrumentType.EggShaker => animalAnimatEggShaker,
        InstrumentType.TwinToneBlock => animalAnimatTwinToneBlock,
        _ => animalAnimatCandy,
    };

    public void PlaySequence(InstrumentType type)
    {
        AnimalSpriteClip clip = ClipOf(type);
        // Played once on the shared source, while the pictures and the return to idling run on
        // their own.
        Get<AudioSource>().PlayOnce(clip.audioClipTone);
        effect.Sprite = clip.instrument;
        effect.Object.Active = true;
        // A quick second note may come while the last punch still runs. Without the kill and the
        // reset to full size, the picture could keep a wrong scale.
        Tween.Kill(effect.Transform);
        effect.Transform.LocalScale = Vector3.one;
        Tween.PunchScale(effect.Transform, new Vector3(0.2f, 0.2f, 0), 0.3f);
        Show(clip.animalSequence, isLoop: false);
        // The return booked by an earlier note would cut this one short, so each note begins its
        // half second anew.
        DropWaits(PlayIdle);
        After(PlayTime, PlayIdle);
    }

    public void StopSequence()
    {
        // Otherwise a note stopped by a pause would set the animal idling again in the middle of
        // it.
        DropWaits(PlayIdle);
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
