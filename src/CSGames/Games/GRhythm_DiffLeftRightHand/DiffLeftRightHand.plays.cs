namespace Games;

sealed class DiffLeftRightHand : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(79, "knows both hands", child => Answer(child, right: true), "completed=0 score=80 integral=3"),
        new(79, "mixes them up first", child => Answer(child, right: false), "completed=0 score=80 integral=3"),
    ];

    static void Answer(Child child, bool right)
    {
        for (int i = 0; i < 8; i++)
        {
            int hand = child.Sees("Monsters/Left") ? 0 : 1;
            if (!right) child.Tap("Buttons/Button_" + (1 - hand));
            child.Wait(0.5f);
            child.Tap("Buttons/Button_" + hand);
            if (right && i == 0)
            {
                // The one that swims off still counts.
                child.Tap("Buttons/Button_" + hand);
                Xunit.Assert.True(child.Look(hand == 0 ? "Monsters/Left" : "Monsters/Right").Rect.AnchoredPosition.x < 0);
                i++;
            }
            child.Wait(1.2f);
        }
        child.Reports(right ? "wrongNum=0 clickNum=8 percentage=100" : "wrongNum=8 clickNum=16 percentage=50");
    }
}
