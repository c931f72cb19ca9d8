/*
 * Fills a train of five wagons in three ways, by drags that go through Put, and checks that
 * leaving early does nothing and that a departure gives one result.
 */
namespace Games;

sealed class LiteracySort : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(26, "fills the train in an order of its own", child => Fill(child, [3, 1, 5, 2, 4]), "completed=0 getStar=-1"),
        new(26, "wants to leave too early and changes places", TooEarly, "completed=0 getStar=-1"),
        new(26, "pauses while the train leaves", PauseAtTheEnd, "completed=0 getStar=-1"),
    ];

    /// <summary>
    /// The position in wagons is the picture, from 0, and the value its wagon, from 1: a 3 in front
    /// puts Item0 on Wagon3.
    /// </summary>
    public static void Fill(Child child, int[] wagons)
    {
        for (int i = 0; i < wagons.Length; i++) Put(child, i, wagons[i]);
        child.Tap("OkBtn");
        child.Wait(2);
    }

    static void TooEarly(Child child)
    {
        Put(child, 0, 2);
        // Home it goes again when another takes its place.
        Put(child, 1, 2);
        // Only one picture is laid at this point, so the train must stay and Fill can still move
        // the pictures.
        child.Tap("OkBtn");
        child.Wait(1);
        Fill(child, [1, 3, 4, 5, 2]);
    }

    static void PauseAtTheEnd(Child child)
    {
        int results = 0;
        var game = child.Find("OkBtn").GetInParents<CSGames.LittleGameBase>();
        game.onResultCallback += (_, _, _, _, _, _, _, _, _, _) => results++;
        for (int i = 0; i < 5; i++) Put(child, i, i + 1);
        child.Tap("OkBtn");
        game.BranchPause();
        game.BranchPlay();
        // The game is played again after the pause but the train is leaving, so this tap must not
        // bring a second result.
        child.Tap("OkBtn");
        child.Wait(2);
        Xunit.Assert.Equal(1, results);
    }

    /// <summary>The picture stands on the finger, so the finger goes to the wagon itself.</summary>
    static void Put(Child child, int item, int wagon)
    {
        child.Drag(child.Find("Item" + item), Child.PlaceOf(child.Find($"Wagon{wagon}/Body")));
        child.Wait(0.3f);
    }
}
