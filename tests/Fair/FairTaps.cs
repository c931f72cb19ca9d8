using com.quorble.MusicalNotation;
using Games;
using StageEngine;

namespace Fair;

/// <summary>Games that are played by taps in time with music.</summary>
sealed class FairTaps : IFairGames
{
    public IEnumerable<FairGame> Games =>
    [
        new(15, OnStaff("Touch/Skin"), Lowest: "completed=2", HasWrong: false),
    ];

    /// <summary>The time of the staff whose notes pass a mark. Null while it stands.</summary>
    internal static double? StaffTime => SceneObject.FindComponent<MusicalNotationGameLayer>() is { IsRun: 1 } staff ? staff.CurPlayTime : null;

    static Action<FairRound> OnStaff(string pad) => round =>
    {
        Vector2 place = Child.PlaceOf(round.Child.Find(pad));
        round.Strike(() => StaffTime, _ => [place]);
    };
}
