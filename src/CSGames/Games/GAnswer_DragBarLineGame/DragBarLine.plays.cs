using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using StageEngine;

namespace Games;

sealed class DragBarLine : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(13, "counts the beats", child => Play(child, 0), "completed=0 score=100"),
        new(13, "adds up the points of a mini-game", child => Play(child, 0),
            "completed=0 score=300", Mode: CSGames.LittleGameMode.MiniGame),
        new(13, "counts wrong at first", child => Play(child, 1), "completed=0 score=100"),
        new(13, "counts one score wrong three times", FailThrice, "completed=2 score=0", "一首小节线"),
    ];

    /// <param name="mistakes">Scores that are answered wrong.</param>
    internal static void Play(Child child, int mistakes)
    {
        for (int score = 0; score < 3; score++)
        {
            child.Wait(0.6f);
            for (int line = 1; child.Sees("Slot" + line); line++) Put(child, line, isRight: score >= mistakes || line > 1);
            child.Tap("BottomButton");
            child.Wait(1);
            if (score < 2) Xunit.Assert.Equal(score < mistakes ? "00" : "100", child.Read("Score/Value"));
            child.Pose("judged");
            if (score < 2) child.Tap("BottomButton");
        }
    }

    static void FailThrice(Child child)
    {
        for (int attempt = 0; attempt < 3; attempt++)
        {
            for (int line = 1; line <= 3; line++) Put(child, line, isRight: line > 1);
            if (attempt == 0) SubmitWhileHolding(child);
            else child.Tap("BottomButton");
            child.Wait(1);
            if (attempt == 2) return;
            child.Pose("wrong");
            Xunit.Assert.Equal("再来一次", child.Read("BottomButton"));
            child.Wait(2.5f);
            Xunit.Assert.False(child.Sees("Feedback/Error"));
            child.Tap("BottomButton");
            child.Wait(0.6f);
        }
    }

    /// <summary>Another finger is still carrying a line.</summary>
    static void SubmitWhileHolding(Child child)
    {
        Vector2 line = Child.PlaceOf(child.Find("OnStaff/Line"));
        Touches.Feed(1, line, TouchPhase.Began);
        child.Wait(0.05f);
        Touches.Feed(1, line + new Vector2(0, 20), TouchPhase.Moved);
        child.Wait(0.05f);
        child.Tap("BottomButton");
        Touches.Feed(1, line, TouchPhase.Ended);
        child.Wait(0.25f);
        Xunit.Assert.False(child.Sees("BottomButton") && child.Read("BottomButton") == "提交");
    }

    internal static void Put(Child child, int line, bool isRight)
    {
        TrackRender track = SceneObject.FindComponent<MusicalNotationGameLayer>().getTrackRender(0);
        int next = track.measureRenderArr[line].beatOffsetLength - (isRight ? 0 : 1);
        // Shortly before the note, counted from the left end of the staff.
        float x = 150 + track.beatRenderArr[next].beatOffsetWidth - 8;
        float pixels = Platform.ScreenWidth / SceneObject.FindComponent<CSGames.DragBarLinePanel>().Rect.Size.x;
        child.Drag(child.Find($"Slot{line}/Line"), Child.PlaceOf(child.Find("OnStaff")) + new Vector2(x - 5, 0) * pixels);
        child.Wait(0.6f);
    }
}
