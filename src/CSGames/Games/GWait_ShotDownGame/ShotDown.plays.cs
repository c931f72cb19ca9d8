using CSGames;
using StageEngine;

namespace Games;

sealed class ShotDown : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(99, "gives each monster its candy", child => Shoot(child), "completed=0 score=14 getStar=3"),
        new(99, "misses two and catches one of them later", child => Shoot(child, 2, 5, 14), "completed=0 score=13 getStar=3"),
        new(73, "rings the right bells", child => Shoot(child), "completed=0 score=8 getStar=3"),
        new(73, "rings mostly wrong bells", child => Shoot(child, [.. Enumerable.Range(0, 6), .. Enumerable.Range(8, 5)]), "completed=1 score=3 getStar=2"),
        new(1, "throws the right snowballs", child => Shoot(child), "completed=0 score=13 getStar=3"),
        new(1, "misses two", child => Shoot(child, 3, 4), "completed=0 score=11 getStar=3"),
    ];

    /// <param name="wrong">Shots that go astray, counted from 0.</param>
    internal static void Shoot(Child child, params int[] wrong)
    {
        for (int shot = 0; ; shot++)
        {
            BGTouch cannon = SceneObject.FindComponent<BGTouch>();
            child.WaitUntil(() => cannon.IsWaiting || child.Sees("LessonCompleteNewPanel2"), "monster");
            if (!cannon.IsWaiting) return;
            SceneObject right = cannon.RightBullet;
            child.Tap(!wrong.Contains(shot) ? right : child.Find(right.Name == "Bullet1" ? "Bullet2" : "Bullet1"));
        }
    }
}
