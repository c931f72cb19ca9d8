using com.quorble.Audio;
using com.quorble.Midi;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class CreativeMS : IGamePlays
{
    const string Dressing = "给曲子配乐";

    public IEnumerable<GamePlay> Plays =>
    [
        new(123, "gives a tune a violin and a bird", Dress, "completed=0 getStar=3", Name: Dressing),
        new(123, "sends the violin home and leaves", ChangeMind, null, Leaves: true, Name: Dressing),
        new(123, "only composes", Compose, "completed=0 getStar=3", Name: "两个音"),
    ];

    internal static void Compose(Child child)
    {
        foreach (int beat in new[] { 1, 2 })
        {
            SceneObject apple = child.Find($"BEAT_ICON-{beat}/zhuzi/apple");
            child.Drag(apple, Child.PlaceOf(apple) + new Vector2(0, 300));
            Assert.Equal("Re", child.Read($"BEAT_ICON-{beat}/zhuzi/Text"));
        }
        child.Tap("topDone");
    }

    /// <summary>The first performer of the list comes onto the melody's stage.</summary>
    public static void DropMelody(Child child) => child.Drag("optionsContent/00➜optionCell(Clone)/0", "part");

    public static void DropEffect(Child child, int measure) =>
        child.Drag("optionsContent/00➜optionCell(Clone)/0", $"0{measure}➜stageItem(Clone)/natualImage");

    static void Dress(Child child)
    {
        Assert.False(child.Sees("doneBtn"));
        DropMelody(child);
        Assert.Equal("1/5", child.Read("progress/Text"));
        child.WaitUntil(() => MidiPlayer.isPlaying, "melody");
        child.Tap("doneBtn");
        DropEffect(child, 2);
        Assert.Equal("2/5", child.Read("progress/Text"));
        Assert.Equal(1, AudioProcess.AudioTrackCount);
        child.Wait(1);
        child.Tap("doneBtn");
        child.Wait(1);
        child.Pose("board");
        child.WaitUntil(() => MidiPlayer.isPlaying, "showing");
        child.Wait(3);
        child.Pose("showing");
        child.WaitUntil(() => !SceneObject.FindComponent<SoundtrackPanel>().isShowResult, "end of the showing");
    }

    static void ChangeMind(Child child)
    {
        DropMelody(child);
        child.Drag("part/aniPanel", "OptionsScrollPanel");
        Assert.Equal("0/5", child.Read("progress/Text"));
        Assert.False(child.Sees("doneBtn") || child.Sees("part/aniPanel") || MidiPlayer.isPlaying);
        child.Tap("Canvas/Back");
    }
}
