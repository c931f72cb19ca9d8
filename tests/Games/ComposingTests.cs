using com.quorble.Midi;
using CSAppScripts;
using CSGames;
using CSUtils;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class ComposingTests(Classroom room) : IClassFixture<Classroom>
{
    const string Rest = "`1 `,o;", A = "`2 2 `,c eb;", B = "`1 `,b;", Score = "H " + Rest + A + Rest + Rest + B, Words = " @L \"p q  r\"";

    Child Child => room.Child;
    static string Tune => string.Join(' ', MsText.Items(SceneObject.FindComponent<CreativeMSPanel>().creativeMSString));

    [Fact]
    public void Each_measure_with_notes_is_repeated() =>
        Assert.Equal("H " + Rest + A + A + Rest + Rest + B + B + " @L \"p qp qrr\"", MsText.RepeatMeasures(Score + Words));

    [Theory]
    [InlineData(true, 0, A + Rest + B, "- - - p q r ")]
    [InlineData(false, 1, Rest + A + Rest + Rest + B, "p qrp q r ")]
    [InlineData(true, 2, A + Rest + B, "Do Mi Ti p q r ")]
    public void The_whole_score_is_repeated(bool skipsEmpty, int lyricMode, string again, string words) =>
        Assert.Equal($"{Score} {again} @L \"{words}\"", MsText.RepeatAll(Score + Words, skipsEmpty, lyricMode));

    [Fact]
    public void A_tune_and_its_soundtrack_are_found_and_heard_again_after_a_restart()
    {
        // The third measure follows the first, Ti is locked, and the last beat may not be Fa.
        const string Composed = "e g a a d c o e g a d e";
        room.Enter();
        room.Journal.Clear();
        Open();
        room.TakePictures(new GamePlay(123, "composes", null, null));
        Pull(0, 3);
        Assert.Equal("2/11", Child.Read("progress/Text"));
        Assert.False(Child.Sees("topDone"));
        foreach ((int beat, int rows) in new[] { (1, 5), (2, 7), (3, 6), (4, 2), (5, 1), (10, 2), (11, 4) }) Pull(beat, rows);
        Assert.Equal(Composed, Tune);

        Child.Tap("topDone");
        Child.Tap("melodyStep");
        CreativeMS.DropMelody(Child);
        Child.Tap("stepBase");
        Child.Tap("effectStep");
        CreativeMS.DropEffect(Child, 3);
        Child.Tap("03➜styleCell(Clone)/Toggle");
        Child.Tap("doneBtn");
        Child.WaitUntil(() => room.Journal.For("product/save").Count() == 2, "both halves at the service");
        Assert.Equal(["1", "2"], room.Journal.For("product/save").Select(post => post["type"]).Order());
        Child.Wait(0.5f);

        room.Restart(() => { });
        Open();
        room.TakePictures(new GamePlay(123, "comes back", null, null));
        Assert.Equal(Composed, Tune);
        Child.Tap("playBtn");
        Child.WaitUntil(() => !Child.Sees("BEAT_ICON-1/zhuzi/apple"), "second note");
        Child.Tap("topDone");
        Child.WaitUntil(() => Child.Read("progress/Text") == "2/5" && MidiPlayer.isPlaying, "saved soundtrack");
        Child.Pose("playing");
        Assert.True(Child.Sees("03➜stageItem(Clone)/natualImage/aniPanel") && Child.Sees("village"));
        Leave();
        ChangeWhileTheServiceFails();
        Assert.Empty(room.Faults);
    }

    /// <summary>The service's older copy must not replace a tune that it failed to take.</summary>
    void ChangeWhileTheServiceFails()
    {
        room.Service.Faults.Next("product/get", SampleService.Fault.Status(500));
        Open();
        Assert.StartsWith("e g a", Tune);
        Pull(0, 2);
        room.Service.Faults.Next("product/save", SampleService.Fault.Body("""{"error":1}"""));
        Child.Tap("topDone");
        Child.Wait(2);
        Leave();
        room.Journal.Clear();
        Open();
        Child.WaitUntil(() => room.Journal.For("product/save").Any(), "the tune sent again");
        Assert.StartsWith("g g a", Tune);
        Leave();
    }

    void Leave()
    {
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    void Open()
    {
        Assert.True(GameCatalog.Open(123, "小小作曲家"));
        Child.Find("BEAT_ICON-0");
        Child.Wait(1);
    }

    void Pull(int beat, int rows)
    {
        SceneObject strip = Child.Find("stripContent");
        while (Child.Look($"BEAT_ICON-{beat}") is not { } icon || Child.PlaceOf(icon).x > 1100)
        {
            strip.setPositionX(strip.getPosition().x - 200);
            Child.Wait(0.1f);
        }
        SceneObject apple = Child.Find($"BEAT_ICON-{beat}/zhuzi/apple");
        Child.Drag(apple, Child.PlaceOf(apple) + new Vector2(0, rows * 60));
    }
}
