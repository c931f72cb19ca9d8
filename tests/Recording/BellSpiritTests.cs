/*
 * Plays the bell game through its scene, once by tapping the bells on the screen and once with
 * made bell sounds at the microphone. A bell counts only while the game says that it can check, so
 * Ring and the microphone test wait for the turn first. Points are read from the screen, and both
 * tests end at the menu.
 */
using CSGames;
using Games;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Recording;

[Collection("stage")]
public sealed class BellSpiritTests(Classroom room) : RecordingRoom(room)
{
    static PlayBellSpirit Game => PlayBellSpirit.Instance;

    void OpenGame()
    {
        Enter();
        CSceneManager.Open("BellSpiritScene", []);
        Child.Find("Circle");
        Room.TakePicture("spirits count");
    }

    void WaitForTurn() => Child.WaitUntil(() => Game.IsCanCheck, "turn");

    /// <summary>
    /// Several bells are tapped one after the other within the same turn. The half second
    /// afterwards lets the game judge them before the next wait.
    /// </summary>
    void Ring(params int[] bells)
    {
        WaitForTurn();
        foreach (int bell in bells) Child.Tap("Grid/" + bell);
        Child.Wait(0.5f);
    }

    void EndAndLeave()
    {
        Child.Tap("Btn_back");
        Press("Btn_Confirm");
        Room.TakePicture("spirits result");
        Press("Btn_Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void The_scale_is_rung_up_to_the_high_do_and_no_beat_scores_twice()
    {
        OpenGame();
        // Neither the wrong bell nor the right one together with another earns a point.
        Ring(2);
        Ring(1, 3);
        Room.TakePicture("spirits turn");
        Assert.Equal("0", Child.Read("ScoreText"));
        // Eight bells at 10 points each make 80. The tap on Btn_Voice after each bell must not let
        // the same beat score again.
        for (int bell = 1; bell <= 8; bell++)
        {
            Ring(bell);
            Child.Tap("Btn_Voice");
        }
        Room.TakePicture("spirits star");
        Assert.Equal("80", Child.Read("ScoreText"));
        EndAndLeave();
    }

    [Fact]
    public void Under_a_host_a_real_bell_answers_and_a_film_is_shared()
    {
        OpenGame();
        Game.BranchPlay();
        var device = (ManualAudioDevice)AudioSystem.Device;
        foreach ((int pitch, string points) in ((int, string)[])[(91, "0"), (84, "10")])
        {
            WaitForTurn();
            // The remainder restarts the stroke every 0.7 s, so several are heard in 2.5 s. Pitch
            // 91 earns nothing, and 84 earns 10 points once, not once for each stroke.
            device.Microphone = time => (float)Bells.Stroke(Bells.HertzOf(pitch), time % 0.7);
            Child.Wait(2.5f);
            Child.Hush();
            Assert.Equal(points, Child.Read("ScoreText"));
        }

        Child.Tap("Btn_back");
        Press("Btn_Once");
        Child.Wait(2);
        Room.TakePicture("spirits filmed");
        Child.Tap("Btn_back");
        // The film has to be on disk before it can be shared, and writing it may take up to a
        // minute.
        Child.WaitUntil(() => Films.Any(film => film.EndsWith(".mp4")), "film", 60);
        Child.Wait(1);
        Press("Btn_Confirm");
        Press("Btn_Share");
        Press("ShareWXPanel/View/Right");
        Assert.EndsWith("#/piano_vebo_share", Platform.Clipboard);
        Press("Btn_Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
