using com.quorble.Tuner;
using CSNotation;
using static CSAppScripts.ResourceType;

namespace CSGames;

/// <summary>How the branch layer treats one type of practice. A new kind is an <see cref="IBranchPractice"/> and a row here.</summary>
/// <param name="Create">Asked when the lesson has none yet that suits, and the player's own view of the type is no practice. May be null.</param>
public sealed record BranchPracticeKind(Func<BITResource, IBranchPractice> Create,
    BranchPracticeKind.Pass MustPass, BranchPracticeKind.Frame Around)
{
    public enum Pass { Always, ByRule, ByRuleOrShow, ByLimit }

    /// <summary>What of the layer is seen beside the practice.</summary>
    public enum Frame { Nothing, PaperAndSkip, Tuner, Kalimba }

    public static BranchPracticeKind Of(ResourceType type) => type switch
    {
        // Scores
        ResourceType_NumberedScoreVideo => new(_ => NumberedScorePractice.Create(), Pass.ByRule, Frame.Nothing),
        ResourceType_MusicalNotationVideo => new(_ => MusicalNotationBIT.Create(), Pass.ByRule, Frame.PaperAndSkip),

        // Chords
        ResourceType_Chord => new(_ => ChordPractice.Create(), Pass.ByRule, Frame.PaperAndSkip),
        ResourceType_ChordNew => new(_ => ChordPracticeRhythm.Create(), Pass.Always, Frame.PaperAndSkip),

        // Drums
        ResourceType_DrumGamePractice => new(_ => DrumGamePractice.Create(), Pass.ByRuleOrShow, Frame.PaperAndSkip),
        ResourceType_DrumStavePractice => new(_ => DrumDjembePractice.Create(), Pass.ByRule, Frame.Nothing),

        // Tuners
        ResourceType_Tuner => new(CreateTuner, Pass.ByLimit, Frame.Tuner),
        ResourceType_KalimbaTuner => new(_ => KalimbaTuner.Create(), Pass.ByLimit, Frame.Kalimba),

        _ => null,
    };

    static TunerLand CreateTuner(BITResource resource) =>
        resource.data is TunerData { type: 0 } ? TunerLandGuitar.Create() : TunerLand.Create();

    public bool NeedsPass(in BITEvent_BranchTimeline branch) => MustPass switch
    {
        Pass.ByRule => branch.ruleArr is [> 0, ..],
        Pass.ByRuleOrShow => branch.ruleArr is [> 0, ..] || (int)branch.subType == 1,
        Pass.ByLimit => branch.limitTime == 1,
        _ => true,
    };
}
