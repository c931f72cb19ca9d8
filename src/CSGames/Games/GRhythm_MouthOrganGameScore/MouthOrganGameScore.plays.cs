/*
 * Plays the mouth organ game with a scripted child and checks what comes of it. Each entry of
 * Plays hands LittleStar.Posting a script and the result text that belongs to it, such as three
 * stars for right playing and one for wrong. The scripts press keys or sound pitches when InTime
 * calls them, and two of them also check the points on the screen.
 */
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Games;

sealed class MouthOrganGameScore : IGamePlays
{
    static readonly (float, int)[] answers = [(8, 64), (9, 65), (10, 67), (16, 67), (17, 65), (18, 64)];

    public string PauseButtons => "PauseButton";

    public IEnumerable<GamePlay> Plays =>
    [
        LittleStar.Posting(132, "goes from the film through all five parts", PlayAllParts, "getStar=3 score=335", "口风琴"),
        LittleStar.Posting(132, "plays the right hand on the wrong keys", PlayWrong, "getStar=1", "双手口风琴"),
        LittleStar.Posting(132, "answers the teacher on a real mouth organ", Answer, "getStar=3", "你吹我也吹"),
    ];

    static void PlayAllParts(Child child)
    {
        child.Find("VideoPanel/Display");
        child.Wait(1);
        child.Pose("film");
        child.WaitUntil(() => child.Sees("VideoMask/Display") && child.Points() == "50", "demonstration", 30);
        child.Pose("demonstration");
        child.NoteByNote(child.Press);
        child.InTime(child.Press);
    }

    static void PlayWrong(Child child)
    {
        child.AwaitStart();
        child.Tap("RightHand");
        // The pitch asked for is ignored and 71 pressed instead, which is wrong only while the
        // right hand's notes contain no 71.
        child.InTime(_ => child.Press(71));
        Assert.Equal("0", child.Points());
    }

    /// <summary>The teacher, whom the microphone hears too, earns the child nothing.</summary>
    static void Answer(Child child)
    {
        var device = (ManualAudioDevice)AudioSystem.Device;
        (device.HearsItself, device.EchoDelay) = (true, 0.03);
        float loudest = 0;
        int higher = 0;
        child.InTime(pitch =>
        {
            // As written, or an octave higher.
            child.Sound(pitch + higher);
            // Switches between 0 and 12, so the answers 64, 65, 67 are sounded as 64, 77, 67.
            higher = 12 - higher;
            loudest = MathF.Max(loudest, child.Find("Listening/Meter/Image").Get<Image>().FillAmount);
        }, answers);
        Assert.True(loudest > 0.5f);
        child.Wait(0.5f);
        Assert.Equal("60", child.Points());
    }
}
