/*
 * Plays six questions twice, once without errors and once with a wrong answer before each right
 * one. Play walks through answers and, at certain questions, calls helpers that check sounds,
 * faces, pause and film. Their waits keep the child in step with the game, and each relies on the
 * question that is open when it is called.
 */
using StageEngine;
using StgUtils;
using Xunit;

namespace Games;

sealed class ListeningReduction : IGamePlays
{
    static readonly bool[] answers = [true, false, true, false, true, false];

    static readonly (int, string)[] afterMistake = [(1, "xiaozhi miaomiao_unhappy"),
        (2, "xiaozhi_unhappy miaomiao_unhappy"), (3, "xiaozhi miaomiao")];

    public IEnumerable<GamePlay> Plays =>
    [
        new(121, "hears what is written wrong", child => Play(child, errs: false), "completed=0 getStar=3"),
        new(121, "believes the wrong child", child => Play(child, errs: true), "completed=0 getStar=2"),
    ];

    static void Play(Child child, bool errs)
    {
        var game = child.Find("Stembg").GetInParents<CSGames.GAnswe_ListeningReductionGame>();
        for (int i = 0; i < answers.Length; i++)
        {
            if (i > 0) child.GoOn();
            if (!errs && i == 0) HearIntroduction(child, game);
            if (!errs && i == 5) WatchFilm(child);
            // Without errs this is answers[i], with it the opposite: at i = 0 the tap goes to
            // CorrectBtn or to ErrorBtn, and the erring child taps CorrectBtn afterwards.
            Choose(!errs ^ !answers[i]);
            if (errs && i == 0) ShowFaces(child, game);
            if (errs && i == 1) HearAgain(child, game);
            if (errs) Choose(answers[i]);
            if (!errs && i == 0) Pause(child);
            child.Wait(1);
            child.Pose($"solved {i}");
        }

        void Choose(bool right)
        {
            child.WaitUntil(() => game.IsOpen, "question");
            child.Wait(0.5f);
            child.Tap(right ? "CorrectBtn" : "ErrorBtn");
            child.Wait(0.8f);
        }
    }

    static void HearIntroduction(Child child, Component game)
    {
        AudioSource voice = game.Get<AudioSource>(), stem = child.Find("Stembg").Get<AudioSource>();
        child.WaitUntil(() => voice.IsPlaying, "introduction");
        child.WaitUntil(() => stem.IsPlaying, "stem");
        // The voice may overlap the stem only in its last 0.2 s: in a clip of 5 s, 4.9 s passes
        // and 4.5 s fails.
        Assert.False(voice.IsPlaying && voice.Time < voice.Clip.Length - 0.2f);
    }

    /// <summary>No answer is taken before the rhythm is over.</summary>
    static void HearAgain(Child child, CSGames.GAnswe_ListeningReductionGame game)
    {
        child.WaitUntil(() => game.IsOpen, "question");
        child.Tap("SmallHorn");
        // This is the right answer at i = 1, where answers[1] is false, so the stem must still
        // sound afterwards to show that the tap was not taken.
        child.Tap("ErrorBtn");
        child.Wait(0.8f);
        Assert.True(child.Find("Stembg").Get<AudioSource>().IsPlaying);
    }

    static void ShowFaces(Child child, CSGames.GAnswe_ListeningReductionGame game)
    {
        foreach ((int status, string faces) in afterMistake)
        {
            game.ResultFeedback(status);
            Assert.Equal(faces, $"{child.Find("Boy").Get<Image>().Sprite.Name} {child.Find("Girl").Get<Image>().Sprite.Name}");
        }
    }

    static void Pause(Child child)
    {
        child.Tap("Canvas/PlayCtrl");
        child.Wait(8);
        // The result of the first answer has to wait as long as the pause lasts, even 8 s.
        Assert.False(Classroom.HasPosted("getStar=3"));
        child.Tap("Canvas/PlayCtrl");
    }

    static void WatchFilm(Child child)
    {
        VideoPlayer film = child.Find("AnswerPoint/Video").Get<VideoPlayer>();
        child.WaitUntil(() => film.Time > 2, "film");
        child.Pose("film");
        // A time below 1 after one above 2 means that the film has started anew.
        child.WaitUntil(() => film.IsPlaying && film.Time < 1, "second showing");
    }
}
