using CSGames;
using StageEngine;

namespace Games;

sealed class PutBird : IGamePlays
{
    const int Questions = 4;

    public IEnumerable<GamePlay> Plays =>
    [
        new(10, "puts each bird on its line", child => Put(child, 0), "completed=0 score=120 getStar=3"),
        new(10, "puts the last bird one line too high", child => Put(child, 1), "completed=0 score=120 getStar=2"),
        new(137, "lets the birds leap", child => Put(child, 0), "completed=0 score=120 getStar=3"),
        new(137, "needs to be shown the last place", child => Put(child, 3), "completed=0 score=110 getStar=1"),
    ];

    /// <summary>Errs so often in the last question.</summary>
    static void Put(Child child, int mistakes)
    {
        for (int i = 1; i <= Questions; i++)
        {
            child.WaitUntil(() => SceneObject.FindComponent<PutBirdGameTouch>().IsOpen, "turn for the child");
            Vector2 place = Child.PlaceOf(child.Find("SpaceHint"));
            for (int error = 0; i == Questions && error < mistakes; error++)
            {
                child.Drag(child.Find("ccNode-1/imageNode"), place + new Vector2(0, 76));
                child.Wait(0.8f);
            }
            child.Drag(child.Find("ccNode-1/imageNode"), place);
            if (child.Look("ccNode-1/1") is SceneObject sharp) child.Drag(sharp, place + new Vector2(90, 0));
            if (i < Questions) child.GoOn();
        }
    }
}
