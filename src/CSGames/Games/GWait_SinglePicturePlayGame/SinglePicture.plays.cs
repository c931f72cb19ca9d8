/*
 * Takes the belt of biscuits through right answers, wrong ones and none at all. Play does the
 * answering: it waits until a card can be answered, sings or taps the note, waits for the stars of
 * that card and goes on to the next. PlayPictures only waits for the card's own picture before it
 * hands over to Play, while LetPass touches no key and counts result panels instead.
 */
using com.quorble.Audio;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Games;

sealed class SinglePicture : IGamePlays
{
    static readonly int[] white = [60, 62, 64, 67, 60], black = [61, 63, 66, 68, 70];

    public IEnumerable<GamePlay> Plays =>
    [
        new(83, "plays every biscuit", child => Play(child, white, 0), "completed=0 getStar=3", "音符饼干"),
        new(83, "plays the notes that have a picture of the material", PlayPictures, "completed=0 getStar=3", "图片饼干"),
        new(83, "lets every biscuit pass", LetPass, "completed=0 getStar=1", "图片饼干"),
        new(83, "errs, and uses a real piano first", child => Play(child, white, 1, isPiano: true), "completed=0 getStar=2", "音符饼干"),
        new(115, "finds the black keys below their cover", child => Play(child, black, 0), "completed=0 getStar=3"),
        new(115, "errs three times", child => Play(child, black, 3), "completed=0 getStar=1"),
    ];

    static void PlayPictures(Child child)
    {
        Image picture = child.Find("Card/Own").Get<Image>();
        child.WaitUntil(() => picture.Enabled && picture.Sprite != null, "picture");
        Play(child, [60, 64, 60], 0);
    }

    static void LetPass(Child child)
    {
        bool HasResult() => child.Look("LessonCompleteNewPanel2") != null;
        for (int card = 0; card < 3; card++)
        {
            if (card > 0) child.GoOn();
            // The panel of the card before must be gone first, or the wait for this card's result
            // would end at once on the old one.
            child.WaitUntil(() => !HasResult(), "biscuit");
            // One second in which the last one leaves, and its own 15, in which it also comes.
            child.WaitUntil(HasResult, "end of its time", 16.2f);
        }
        Assert.Equal("0", child.Read("Score/Value"));
    }

    /// <summary>
    /// A card answered by keys brings 3 stars less one for each mistake, but at least 1: one
    /// mistake gives 2, three give 1. After three the right key is not tapped, as the card is
    /// expected to end without it.
    /// </summary>
    static void Play(Child child, int[] notes, int mistakes, bool isPiano = false)
    {
        KeyboardManager piano = child.Find("Keyboard").Get<KeyboardManager>();
        CSGames.SinglePicturePlayGameLayer game = piano.Object.GetInParents<CSGames.SinglePicturePlayGameLayer>();
        List<int> stars = [];
        // Listening starts before the first card is answered, so that the index of a result is
        // that of its card.
        game.onResultCallback_2021 += result => stars.Add(result.getStar);
        for (int card = 0; card < notes.Length; card++)
        {
            child.WaitUntil(() => game.IsCardWaiting, "biscuit");
            // Arrays compare by reference, so this holds for the field itself and not for the list
            // that PlayPictures makes.
            if (notes == white && card == 0) Assert.Equal("1", child.Read("Card/Number"));
            bool isHeard = isPiano && card == 0;
            if (isHeard) child.Sing(AudioProcess.getFreNew(notes[card]));
            else
            {
                if (child.Sees("Cover")) child.Tap(notes == black ? "Cover" : "Bar/Keys");
                // Two semitones higher is a different key from the one asked for.
                for (int i = 0; i < mistakes; i++) child.Tap(piano.GetKeyForPitch(notes[card] + 2).Object);
                if (mistakes < 3) child.Tap(piano.GetKeyForPitch(notes[card]).Object);
            }
            child.Pose("answered");
            // Far sooner than the card would give up by itself.
            child.WaitUntil(() => stars.Count > card, "stars of the card", 3);
            child.Hush();
            Assert.Equal(isHeard ? 3 : Math.Max(1, 3 - mistakes), stars[card]);
            if (card < notes.Length - 1) child.GoOn();
        }
        // Five notes come to 40 by keys alone, and to 50 when the first one is sung.
        Assert.Equal($"{10 * (notes.Length - (isPiano ? 0 : 1))}", child.Read("Score/Value"));
    }
}
