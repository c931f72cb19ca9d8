using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class PianoKeyGameTests(Classroom room) : IClassFixture<Classroom>
{
    [Theory]
    [InlineData(1334, 750, 2500, 255)]
    [InlineData(1600, 750, 2500, 295.432)]
    [InlineData(1024, 768, 2500, 208.5)]
    [InlineData(1334, 1050, 2500, 211.25)]
    [InlineData(1600, 1200, 2500, 217)]
    [InlineData(2200, 1100, 2500, 245.8)]
    [InlineData(2200, 1100, 2000, 255)]
    [InlineData(1334, 1400, 2000, 200)]
    public void The_keys_are_fitted_to_the_screen_and_stay_playable(float width, float height, float widest, float expected) =>
        Assert.Equal(expected, PictureKeyboard.Fitted(255, new Vector2(width, height), 0.152f, widest), 0.01f);

    [Theory]
    [InlineData(83), InlineData(86), InlineData(87), InlineData(133)]
    public void Without_a_microphone_the_keys_of_the_screen_come_first(int type)
    {
        room.Enter();
        RealPiano.Device.HasMicrophone = false;
        try
        {
            GameCatalog.Open(type);
            room.Child.Find("Keyboard");
            room.Child.Wait(1);
            Assert.False(room.Child.Sees("Cover"));
        }
        finally { RealPiano.Device.HasMicrophone = true; }
        room.Child.Tap("Canvas/Back");
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void Staff_lines_lie_around_the_middle_and_a_second_drawing_adds_its_own()
    {
        room.Enter();
        MusicDrawLine staff = new SceneObject("Staff", typeof(UiRect)).Add<MusicDrawLine>();
        IEnumerable<float> Heights() => staff.GetMusicLine().Select(line => line.Rect.AnchoredPosition.y);
        staff.DrawMuiscLine(5, 10, Color.black, 2);
        Assert.Equal([20, 10, 0, -10, -20], Heights());
        staff.DrawMuiscLine(4, 10, Color.black, 2);
        staff.DrawMuiscLine(-1, 10, Color.black, 2);
        Assert.Equal([15, 5, -5, -15], Heights());
        Assert.Equal(9, staff.Transform.ChildCount);
        EngineObject.Destroy(staff.Object);
    }
}
