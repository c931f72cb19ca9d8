using StageEngine;
using Xunit;

namespace Games;

sealed class KnowFingering : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(78, "knows the fingers", child => Dress(child, false), "completed=0 score=100 getStar=3"),
        new(78, "mixes up hands and fingers", child => Dress(child, true), "completed=0 score=100 getStar=1"),
    ];

    static void Dress(Child child, bool errs)
    {
        int[] order = [1, 5, 3, 2, 4];
        foreach (int number in order)
        {
            child.Wait(0.5f);
            if (errs && number == order[^1])
            {
                child.Drag($"Hats/{number}/left", $"RightHand/{number}/Target");
                child.Tap($"Hats/{number}/left");
                child.Wait(0.6f);
                Assert.Equal(Vector2.zero, child.Find($"Hats/{number}/left").Rect.AnchoredPosition);
                child.Drag($"Hats/{number}/right", $"RightHand/{number - 1}/Target");
                child.Wait(0.6f);
            }
            child.Drag($"Hats/{number}/left", $"LeftHand/{number}/Target");
            child.Drag($"Hats/{number}/right", $"RightHand/{number}/Target");
            if (number != order[^1]) child.GoOn();
        }
    }
}
