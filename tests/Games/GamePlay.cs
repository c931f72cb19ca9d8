using CSAppScripts;
using CSGames;

namespace Games;

/// <summary>One way to play a game to its end.</summary>
/// <param name="Type">The game type.</param>
/// <param name="Story">What the child does, for the name of the test.</param>
/// <param name="Play">From the first frame in which the game runs until its result is on the way.</param>
/// <param name="Result">Fields that reach the service, such as "completed=0 getStar=3". Null where the play checks that itself.</param>
/// <param name="Name">The name of the sample, for a type that has several.</param>
/// <param name="Leaves">The game has a panel of its own after a round; the play ends with the button that leads back to the menu.</param>
/// <param name="Edition">What the program is during this play.</param>
/// <param name="Mode">How the game is told that it is hosted, in place of its host's own mode.</param>
/// <param name="Undisturbed">Why nothing may come between in this play. In all others something does, once.</param>
public sealed record GamePlay(
    int Type,
    string Story,
    Action<Child> Play,
    string Result,
    string Name = null,
    bool Leaves = false,
    Appersion Edition = Appersion.StandardEdition,
    LittleGameMode? Mode = null,
    string Undisturbed = null)
{
    /// <summary>See <see cref="IGamePlays.PauseButtons"/>.</summary>
    public string PauseButtons { get; init; }

    public override string ToString() => $"{Type}: a child {Story}";
}

/// <summary>Stands in each game's folder as NAME.plays.cs: for every type one play that wins and one that errs.</summary>
public interface IGamePlays
{
    IEnumerable<GamePlay> Plays { get; }

    /// <summary>
    /// Where the host shows no pause button: the name of the game's own, and after a blank that of the one that goes on, if it is another.
    /// </summary>
    string PauseButtons => null;
}
