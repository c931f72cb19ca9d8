namespace CSGames;

/// <summary>Who plays the tune, or what is heard with its measures. None until the child has chosen.</summary>
public enum SoundtrackStep { None, Melody, Effect }

/// <summary>How a tune is dressed in a mode: the steps in their order, and what follows the last one.</summary>
sealed class SoundtrackSteps
{
    const int ThenShown = 2, MelodyAlone = 3, EffectsAlone = 4;

    readonly SoundtrackStep[] steps;

    /// <param name="offered">A step without options is left out, where the child goes through both.</param>
    public SoundtrackSteps(int mode, Soundtrack.Option[] offered)
    {
        bool Offers(int status) => offered.Length == 0 || offered.Any(option => option.Status == status);
        steps = mode switch
        {
            MelodyAlone => [SoundtrackStep.Melody],
            EffectsAlone => [SoundtrackStep.Effect],
            _ when !Offers(Soundtrack.Melody) => [SoundtrackStep.Effect],
            _ when !Offers(Soundtrack.Effect) => [SoundtrackStep.Melody],
            _ => [SoundtrackStep.Melody, SoundtrackStep.Effect],
        };
        (EndsInShowing, HasEffects) = (mode == ThenShown, mode != MelodyAlone);
        First = EndsInShowing || !HasChoice ? steps[0] : SoundtrackStep.None;
    }

    public SoundtrackStep First { get; }
    /// <summary>The finished work is played and is the result. Others are saved.</summary>
    public bool EndsInShowing { get; }
    /// <summary>What was chosen for the measures is seen and heard.</summary>
    public bool HasEffects { get; }
    public bool HasChoice => steps.Length > 1;

    public bool Has(SoundtrackStep step) => steps.Contains(step);
    public bool IsLast(SoundtrackStep step) => step != SoundtrackStep.Melody || !Has(SoundtrackStep.Effect);
}
