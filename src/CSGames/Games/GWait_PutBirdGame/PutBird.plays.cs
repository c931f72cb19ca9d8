using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class PutBird : IGamePlays
{
    /// <summary>Half spaces above the lowest line, for the second bird of each question.</summary>
    static readonly int[] neighbours = [0, 4, 1, 3], leaps = [-2, -1, 0, 1], deep = [6, -4, 12];

    public IEnumerable<GamePlay> Plays =>
    [
        new(10, "puts each bird on its line", child => Put(child, neighbours, 0), "completed=0 score=120 getStar=3 pass_cut=0"),
        new(10, "puts the last bird one line too low", child => Put(child, neighbours, 1), "completed=0 score=120 getStar=2"),
        new(10, "puts birds under the bass clef", child => Put(child, deep, 0), "completed=0 score=90 getStar=3", "低音电线"),
        new(10, "is cheered at school and gets no hint", child => Put(child, deep, 5), "completed=0 score=70 integral=3", "低音电线",
            Edition: Appersion.InstitutionEdition,
            Undisturbed: "The cheer is looked at while it lasts."),
        new(137, "lets the birds leap", child => Put(child, leaps, 0), "completed=0 score=120 getStar=3"),
        new(137, "needs to be shown the last place", child => Put(child, leaps, 3), "completed=0 score=110 getStar=1"),
    ];

    /// <summary>Errs so often in the last question.</summary>
    static void Put(Child child, int[] positions, int mistakes)
    {
        for (int i = 0; i < positions.Length; i++)
        {
            bool isLast = i == positions.Length - 1;
            child.WaitUntil(() => SceneObject.FindComponent<PutBirdGameTouch>().IsOpen, "turn for the child");
            SceneObject bird = child.Look("ccNode-1-1/imageNode") ?? child.Find("ccNode-1/imageNode");
            float bottom = Child.PlaceOf(child.Find("lineNode0")).y, space = Child.PlaceOf(child.Find("lineNode1")).y - bottom;
            Vector2 place = new(Child.PlaceOf(bird).x, bottom + positions[i] * space / 2);
            for (int error = 0; isLast && error < mistakes; error++)
            {
                child.Drag(bird, place - new Vector2(0, space));
                child.Wait(0.8f);
            }
            if (isLast) Assert.Equal(mistakes >= 3 && !BirdGame.IsInstitution, Tween.Running(child.Find("SpaceHint").Get<Image>()));
            child.Drag(bird, place);
            if (child.Look("ccNode-1-1/1") is SceneObject sharp) child.Drag(sharp, place + new Vector2(90, 0));
            child.Wait(0.4f);
            child.Pose("placed " + i);
            if (BirdGame.IsInstitution) Assert.Equal(1, child.Find("Praise/TipImg").Get<Image>().Color.a);
            else if (!isLast) child.GoOn();
        }
    }
}
