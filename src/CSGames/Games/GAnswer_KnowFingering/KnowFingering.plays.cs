using CSAppScripts;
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
            string leftHat = HatOf("左"), rightHat = HatOf("右");
            if (errs && number == order[^1])
            {
                child.Drag(leftHat, $"RightHand/{number}/Target");
                child.Tap(leftHat);
                child.Wait(0.6f);
                Assert.Equal(Vector2.zero, child.Find(leftHat).Rect.AnchoredPosition);
                child.Drag(rightHat, $"RightHand/{number - 1}/Target");
                child.Wait(0.6f);
            }
            child.Drag(leftHat, $"LeftHand/{number}/Target");
            child.Drag(rightHat, $"RightHand/{number}/Target");
            if (number != order[^1]) child.GoOn();

            string HatOf(string hand) =>
                $"Hats/{number}/" + child.Find($"Hats/{number}").getChildren().Single(hat => hat.GetInChildren<Text>().Value == hand + number).Name;
        }
    }
}
