using StageEngine;
using Xunit;

namespace Games;

sealed class CardGame : IGamePlays
{
    /// <summary>From the top of each pile: does the card tell the truth?</summary>
    static readonly bool[][] piles = [[true, false, true, false, true], [true, false, true, false]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(3, "judges every card right", child => Judge(child, false), "completed=0 score=40 getStar=3"),
        new(3, "believes every card and looks at the answers", child => Judge(child, true), "completed=0 getStar=1"),
    ];

    static void Judge(Child child, bool believesAll)
    {
        foreach (bool[] pile in piles)
        {
            child.Wait(0.6f);
            Queue<bool> cards = new(pile);
            int right = 0;
            for (int pass = 0; pass < 3 && cards.Count > 0; pass++)
            {
                Queue<bool> again = [];
                foreach (bool isTrue in cards)
                {
                    bool isMissed = believesAll && !isTrue;
                    Swipe(child, isTrue || isMissed);
                    child.Wait(isMissed ? 0.6f : 1.7f);
                    if (!isMissed) { right++; continue; }
                    GoOnAtOnce(child);
                    again.Enqueue(isTrue);
                }
                // 60 % are enough.
                if (right * 100 > 60 * pile.Length) break;
                cards = again;
            }
        }
    }

    /// <summary>The finger is on the button before the right answer comes. The card goes back with the answer that it proposes.</summary>
    static void GoOnAtOnce(Child child)
    {
        SceneObject button = child.Find("BGImg/promptImg");
        Transform front = child.Find("card(Clone)/Front").Transform;
        Vector2 place = Child.PlaceOf(button);
        Touches.Feed(0, place, TouchPhase.Began);
        child.WaitUntil(() => button.Get<Image>().Sprite.Name == "konw", "right answer");
        child.Wait(0.05f);
        Touches.Feed(0, place, TouchPhase.Ended);
        child.Wait(0.8f);
        Assert.Equal((Vector3.one, Vector3.zero), (front.Child(1).LocalScale, front.Child(2).LocalScale));
    }

    public static void Swipe(Child child, bool isTrue)
    {
        SceneObject card = child.Find("card(Clone)/Front");
        Vector2 from = Child.PlaceOf(card);
        child.Drag(card, from + new Vector2(isTrue ? -380 : 380, 0));
    }
}
