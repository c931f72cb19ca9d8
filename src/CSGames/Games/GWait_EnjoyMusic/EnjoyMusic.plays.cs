/*
 * Plays the music game as a child would and checks through the track manager which tracks are
 * switched in. Listen waits for the opening lullaby, changes styles and instruments, and then
 * speeds up time to reach the end. With errs set it first goes through Interrupt, with pauses, the
 * guide and a track from the web, and then drops an instrument in a place that does not take it.
 */
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class EnjoyMusic : IGamePlays
{
    public string PauseButtons => "btn_Pause btn_Resume";

    public IEnumerable<GamePlay> Plays =>
    [
        new(125, "hears the tune as a march with a trumpet", child => Listen(child, false), "completed=0"),
        new(125, "lets an instrument fall beside the stage", child => Listen(child, true), "completed=0"),
    ];

    static void Interrupt(Child child, EnjoyGameAudioManager tracks)
    {
        PauseAndGoOn(child, tracks);
        child.Tap("btn_Voice");
        child.Wait(0.5f);
        // GetTrackTime gives 0 for a track that is switched in but not sounding, which is how the
        // silence is seen.
        Assert.Equal(0, tracks.GetTrackTime("摇篮曲"));
        child.WaitUntil(() => tracks.GetTrackTime("摇篮曲") > 1, "music after the guide");
        PauseAndGoOn(child, tracks);
        child.Tap("btn_Voice");
        LittleGameBase game = LittleGameBase.GetCurrGame(125);
        game.BranchPause();
        StgComm.AudioManager.Instance.StopMp3();
        Assert.Equal(0, tracks.GetTrackTime("摇篮曲"));
        game.BranchPlay();

        // What the lesson has not brought along comes from the web.
        string address = CSAdapter.CommParameterAdapter.LocalService + "/samples/GSimple_FindDifference/star-end.mp3";
        tracks.LoadMusic([new("网上", address)], () => tracks.OpenTrackByName("网上", true));
        child.WaitUntil(() => tracks.IsPlaying("网上"), "track from the web");
        // The track joins at the shared clock, which is already past its start, so its time is
        // above 0 from the outset.
        Assert.True(tracks.GetTrackTime("网上") > 0);
        tracks.StopTrackByName("网上", true);
    }

    static void PauseAndGoOn(Child child, EnjoyGameAudioManager tracks)
    {
        child.Tap("btn_Pause");
        Assert.Equal(0, tracks.GetTrackTime("摇篮曲"));
        child.Wait(0.3f);
        child.Tap("btn_Resume");
        Assert.True(tracks.GetTrackTime("摇篮曲") > 1);
    }

    static void Listen(Child child, bool errs)
    {
        var tracks = child.Find("AudioManager").Get<EnjoyGameAudioManager>();
        child.WaitUntil(() => tracks.IsPlaying("摇篮曲") && tracks.IsPlaying("小提琴"), "lullaby with the violin");
        // The later checks ask for a track time above 1, so the clock must have passed one second
        // by then.
        child.Wait(1.2f);
        Assert.False(child.Sees("Instruments"));
        if (errs)
        {
            Interrupt(child, tracks);
            child.Tap("MusicType/1");
            child.Carry("MusicInstrumentNew/3", "MusicType/1");
            child.Wait(0.5f);
            Assert.False(tracks.IsPlaying("小号"));
            // It can still be put there and taken off again.
            child.Tap("MusicInstrumentNew/3");
            child.Tap("Stage", 0.05f, 0.5f);
            child.Wait(0.3f);
            Assert.True(tracks.IsPlaying("小号"));
            child.Tap("Stage/3");
            child.Wait(0.3f);
            Assert.True(child.Sees("MusicInstrumentNew/3"));
        }
        child.Tap("MusicType/2");
        child.Wait(0.5f);
        child.Carry("MusicInstrumentNew/3", "Stage");
        child.Wait(0.5f);
        Assert.True(tracks.IsPlaying("进行曲") && tracks.IsPlaying("小号"));
        Assert.False(tracks.IsPlaying("摇篮曲") || tracks.IsPlaying("小提琴"));
        child.Pose("march");
        child.Tap("MusicType/3");
        // The change of style takes the trumpet away and brings the violin in its place.
        Assert.True(tracks.IsPlaying("小提琴") && !tracks.IsPlaying("小号"));
        child.Tap("MusicInstrumentNew/2");
        child.Tap("Stage", 0.05f, 0.5f);
        child.Wait(0.3f);
        Assert.True(tracks.IsPlaying("长笛"));
        Time.Scale = 30;
        child.WaitUntil(() => child.Read("text_Progress") == "00:00", "end of the time", 200);
        // Time.Scale is static, so it is set back before the play goes on.
        Time.Scale = 1;
        child.Wait(0.5f);
    }
}
