using StageEngine;
using Xunit;

namespace Games;

sealed class Gramophone : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(67, "listens to the record", child => Listen(child, false), "completed=0 getStar=3"),
        new(67, "drops the record first and pauses the music", child => Listen(child, true), "completed=0 getStar=3"),
        new(67, "puts on a record that has no music", PlayBrokenRecord, null, "坏唱片", Leaves: true),
    ];

    static void PlayBrokenRecord(Child child)
    {
        child.Drag("point/record", "gramophone/point");
        child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == CSGames.BadMaterial.Words), "word of the fault");
        Assert.False(Classroom.HasPosted("completed=0"));
    }

    static void Listen(Child child, bool errs)
    {
        AudioSource words = SceneObject.FindComponent<CSGames.GramophoneGameLayer>().Get<AudioSource>();
        Assert.True(words.IsPlaying && words.Clip.Name == "start");
        if (errs)
        {
            child.Drag("point/record", "ZAZE");
            child.Wait(0.7f);
        }
        child.Drag("point/record", "gramophone/point");
        child.Wait(3);
        Assert.InRange(child.Find("Progress").Get<Slider>().Value, 0.01f, 0.9f);
        child.Pose("playing");
        if (errs)
        {
            child.Tap("Canvas/PlayCtrl");
            child.Wait(1);
            child.Tap("Canvas/PlayCtrl");
        }
        child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2"), "end of the music", 60);
    }
}
