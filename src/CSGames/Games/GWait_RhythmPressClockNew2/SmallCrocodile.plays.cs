/*
 * Scripts a simulated child through whole rounds of the crocodile game, each entry pairing a game
 * number and a script with the result text it should lead to. Most scripts end in Play, which
 * answers five cards through AnswerNotes, compares the stars of each and then reads the score.
 * What differs is the way of answering: struck pitches, sung tones, tapped bells or on-screen
 * keys. Some scripts first load a changed material with SetData and BranchPlay, in that order,
 * before they answer.
 */
using System.Text.RegularExpressions;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Games;

sealed class SmallCrocodile : IGamePlays
{
    const string BellCard = "小鳄鱼的钟", Melodica = "小鳄鱼吹琴", Best = "completed=0 getStar=3";
    const int Piano = 0, Guitar = 24;
    /// <summary>
    /// The first tune is answered in game 86, the second in game 133 and on the melodica card. Both
    /// have one pitch per card.
    /// </summary>
    static readonly int[] river = [60, 64, 67, 69, 67], reeds = [60, 64, 65, 67, 72];
    /// <summary>
    /// What real hand bells sound for each card. The last card is a chord, so two pitches are
    /// struck for it.
    /// </summary>
    static readonly int[][] ripples = [[84], [91], [95], [96], [84, 88]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(86, "plays a real piano that rings on", child => Play(child, card => child.Strike(river[card], 0.5), 3, 3, 3, 3, 3), Best),
        new(86, "errs more with each fish", Err, Best),
        new(86, "holds a wrong tone", HoldWrongTones, "getStar=2"),
        new(86, "lets every fish go", LetAllGo, "getStar=1"),
        new(102, "rings real bells", child => Play(child, card => Ring(child, card), 3, 3, 3, 3, 3), Best, BellCard),
        new(102, "taps wrong bells too", TapBells, Best, BellCard),
        new(102, "blows the melodica", child => Play(child, card => Blow(child, card), 3, 3, 3, 3, 3), Best, Melodica),
        new(133, "blows every note", child => Play(child, card => Blow(child, card), 3, 3, 3, 3, 3), Best),
        new(133, "blows a melodica that is a little flat", child => Play(child, card => Blow(child, card, 0.985), 3, 3, 3, 3, 3), Best),
        new(133, "blows a tune around middle c as it is written", child => BlowOther(child, Piano, "c e g, f, c", 60, 64, 55, 53, 60), Best),
        new(133, "blows a guitar's tune as the fish name it", child => BlowOther(child, Guitar, "c e g f c", 60, 64, 67, 65, 60), Best),
        new(133, "changes to the keys and errs once", ChangeToKeys, Best),
        new(133, "plays the keys that the material before had barred", FreeKeys, Best),
    ];

    static CSGames.SmallCrocodileGame Game => SceneObject.FindComponent<CSGames.SmallCrocodileGame>();

    static void Play(Child child, Action<int> answer, params int[] stars)
    {
        child.AnswerNotes(() => Game.IsCardWaiting, answer, stars);
        // The score is expected to be 40 whatever the stars, even for scripts that earn ones and
        // twos.
        Assert.Equal("40", child.Read("Score/Value"));
    }

    static void LetAllGo(Child child)
    {
        // Longer than the 15 seconds the game falls back to when a material names no time. Each
        // card then gives one star and no points.
        child.AnswerNotes(() => Game.IsCardWaiting, _ => child.Wait(18), 1, 1, 1, 1, 1);
        Assert.Equal("0", child.Read("Score/Value"));
    }

    /// <summary>As written, or an octave higher.</summary>
    static void Blow(Child child, int card, double tuning = 1)
    {
        child.Wait(0.3f);
        // Cards 1 and 3 sound an octave up: 64 becomes 76 and 67 becomes 79. A tuning of 0.985
        // lowers each tone by about a quarter of a semitone.
        child.Sing(tuning * Bells.HertzOf(reeds[card] + card % 2 * 12));
    }

    /// <param name="program">Of the instrument that the tune is written for.</param>
    static void BlowOther(Child child, int program, string notes, params int[] tune)
    {
        // Five quarter notes fill the single 5/4 bar, one card each. A comma after a letter lowers
        // it by an octave, so "g," is answered with 55 and not 67.
        string score = OtherScore.Fetched($@"@Stave{{\program {program}}} @M{{\time 5/4 \tempo 96 \key C}}, `4 4 4 4 4 `,{notes};");
        // Swaps the whole quoted path that ends in reeds.bgt for the new score, and leaves the
        // rest of the material as it was.
        string material = Regex.Replace(Game.jsonDataStr, @"[^""]*reeds\.bgt", score);
        CSGames.LittleGameBase.SetData(133, material, Game.Transform.Parent.Object, Game.littleGameMode);
        CSGames.LittleGameBase.BranchPlay(133);
        Play(child, card =>
        {
            // Two tones without a breath between them can sound like a third.
            child.Hush();
            child.Wait(0.3f);
            // The card may have stopped waiting during the rest above, and a tone sung then would
            // not be taken as its answer.
            child.WaitUntil(() => Game.IsCardWaiting, "end of the count after a pause");
            child.Sing(Bells.HertzOf(tune[card]));
        }, 3, 3, 3, 3, 3);
    }

    static void Ring(Child child, int card)
    {
        child.Wait(0.2f);
        foreach (int pitch in ripples[card]) child.Strike(pitch, fading: 2);
    }

    /// <summary>Wrong keys never end a card, and bring its hint at once.</summary>
    static void Err(Child child)
    {
        child.Tap("Bar/Keys");
        Play(child, card =>
        {
            // Makes 0, 1, 2, 3 and 0 mistakes on the five cards, which gives 3, 2, 1, 1 and 3
            // stars. Key 62 is right for none of them, in any octave.
            for (int mistake = 0; mistake < card % 4; mistake++) Press(child, 62);
            child.Wait(0.2f);
            // The right key must be lit after a mistake, and must stay dark on a card without one.
            Assert.Equal(card % 4 > 0, child.IsLit(river[card]));
            Press(child, river[card]);
        }, 3, 2, 1, 1, 3);
    }

    static void Press(Child child, int key)
    {
        // A wrong key can keep the card from taking answers for a while, so each press waits until
        // it does again.
        child.WaitUntil(() => Game.IsCardWaiting, "card that still waits");
        child.PressKey(key);
    }

    /// <summary>
    /// Neither 71 nor 62 belongs to the tune. Two stars on each card mean that the short tone and
    /// the long one together cost a single mistake, so a held tone is not counted again and again.
    /// </summary>
    static void HoldWrongTones(Child child) => Play(child, card =>
    {
        child.Wait(1);
        child.Sing(Bells.HertzOf(71));
        child.Wait(0.2f);
        child.Hush();
        child.Wait(0.5f);
        child.Sing(Bells.HertzOf(62));
        child.Wait(2);
        child.Sing(Bells.HertzOf(river[card]));
    }, 2, 2, 2, 2, 2);

    /// <summary>Half a chord is wrong, and costs no star.</summary>
    static void TapBells(Child child)
    {
        // One entry per card, with the bells in the order they are tapped.
        string[] taps = ["re do", "sol", "la la la", "do hdo", "do"];
        Play(child, card =>
        {
            foreach (string bell in taps[card].Split(' ')) child.Tap("Bells/" + bell);
            if (card < 4) return;
            // Longer than the 0.3 seconds in which a chord's second bell has to follow, so the
            // lone "do" has been judged by now and the card must still be open.
            child.Wait(0.5f);
            Assert.True(Game.IsCardWaiting);
            // The two bells of the chord may come in either order.
            child.Tap("Bells/mi");
            child.Tap("Bells/do");
        }, 2, 3, 1, 2, 3);
    }

    static void ChangeToKeys(Child child)
    {
        child.WaitUntil(() => Game.IsCardWaiting, "fish");
        // This mistake stays with the card, which comes in once more.
        child.Sing(Bells.HertzOf(74));
        child.Wait(0.5f);
        child.Tap("PianoToggle");
        // Switching to the keys must take the card out of its waiting state; otherwise the tone
        // below would count as a second mistake.
        Assert.False(Game.IsCardWaiting);
        // Neither the microphone nor a barred key counts now.
        child.Sing(Bells.HertzOf(74));
        // The first card has two stars because of the tone sung before the switch, the second
        // because of key 62. Key 57 is pressed on each card and costs nothing.
        Play(child, card =>
        {
            child.PressKey(57);
            if (card == 1) child.PressKey(62);
            child.PressKey(reeds[card]);
        }, 2, 2, 3, 3, 3);
    }

    static void FreeKeys(Child child)
    {
        CSGames.SmallCrocodileGame game = Game;
        string material = game.jsonDataStr, barred = Regex.Replace(material, @"(isshowmask\W+)false", "$1true");
        Image key = SceneObject.FindComponent<KeyboardManager>().GetKeyForPitch(62).Get<Image>();
        // The order matters: the barred material goes first, so that the second one has to take
        // the mask and the key's own picture away again.
        foreach (string next in (string[])[barred, material.Replace("whitekeyImgArr", "none")])
        {
            CSGames.LittleGameBase.SetData(133, next, game.Transform.Parent.Object, game.littleGameMode);
            child.Wait(0.5f);
            Assert.Equal(next == barred, key.Object.getChildByName("keyMask").Active);
        }
        // The last material names no key pictures, so the plain sprite must be back.
        Assert.Equal("key-white", key.Sprite.Name);
        CSGames.LittleGameBase.BranchPlay(133);
        child.WaitUntil(() => Game.IsCardWaiting, "fish");
        child.Wait(0.5f);
        child.Tap("PianoToggle");
        Play(child, card =>
        {
            child.Wait(0.1f);
            child.PressKey(reeds[card]);
        }, 3, 3, 3, 3, 3);
    }
}
