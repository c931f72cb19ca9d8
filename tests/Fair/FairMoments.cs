using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using Games;
using StageEngine;
using Xunit;

namespace Fair;

/// <summary>What single games make of a few notes that a whole song hardly has: chords, accompaniments, notes that an instrument lacks.</summary>
[Collection("stage")]
public sealed class FairMoments(Classroom room) : IClassFixture<Classroom>
{
    const string Time = @"@M{\time 4/4 \tempo 90 \key C}, ", Melody = "`1 `,o; `4 4 2 `,c e g; `4 4 2 `,f d c;";
    const string Lower = "`1 `,o; `4 4 2 `,g, a, e,; `4 4 2 `,a, b, e,;";

    static readonly FairGame[] games =
    [
        Sung("the melody of an accompanied song", Melody, @"@Stave{\program 0} `1 `,o; `2 2 `,c+e+g c+e+g; `2 2 `,f+a c+e;"),
        Sung("the upper of two staves", Melody, @"@Stave{\program 0 \clef 2} " + Lower),
        Sung("the lower of two staves", Lower, @"@Stave{\program 0 \clef 2} " + Lower),
        Of(83, "another chord than that on the card", "`1 `,c+e;", PlayOtherChord) with { Card = "音符饼干", Best = "getStar=1" },
        Of(83, "a note beyond the keys in view", "`1 `,d'';", PlayLitKey) with { Card = "音符饼干" },
        Of(114, "one bell of each chord", "`4 4 2 `,c+g c+e c;", round => Ring(round, [5], [3], [1])) with { Card = "听音敲按钟" },
        Of(114, "all bells of each chord", "`4 4 2 `,c+g c+e c;", round => Ring(round, [1, 5], [3, 1], [1])) with { Card = "听音敲按钟" },
        Of(114, "the bells of a chord one after another", "`4 4 2 `,c+g g e;", round => Ring(round, [1], [5], [5], [3])) with { Card = "听音敲按钟" },
        Of(70, "real bells for a song from the high c up", "`1 `,o; `4 4 2 `,c' d' c'';", round => RingOld(round, 1, 2, 8)),
        Of(70, "real bells for a song that goes beyond the high c", "`1 `,o; `4 4 2 `,g d' e';", round => RingOld(round, 5, 2, 3)),
        Of(102, "a black note and a chord of another key", "", BlowForFish) with
        {
            Card = "小鳄鱼吹琴",
            Write = _ => new("in G", @"@M{\time 4/4 \tempo 90 \key G}, `4 4 2 `,g f# g+b;"),
        },
        Of(109, "a note twice on a piano that rings on", "`1 `,o; `4 4 4 4 `,c c g g;", PlayAtStops) with { Card = "双手弹小星星", Change = Wait },
        Of(138, "a black key as the highest", "`1 `,o; `4 4 2 `,f bb a; `4 4 2 `,g bb f;", FairKeys.Press) with
        {
            Card = "双手陪练",
            Change = FairKeys.Parts(4),
        },
        new(48, FairStrings.AnswerCrabs, Card: "保卫家园", Write: _ => new("", @"@Stave{\program 24 \capo 2 \tune 69,64,60,67} " + Time + "`4 4 2 `,3:0 1:3 2:1;"))
        {
            On = "the frets of a score with a capo",
        },
        Of(120, "pieces that look alike", "`4. 8 4 4 `,g a b g;", WriteDown) with { Best = "completed=0" },
        Of(120, "a piece that looks alike put wrongly twice", "`4. 8 4 4 `,g a b g;", BeShownTheAnswer) with { Best = "completed=0" },
        Of(124, "two flowers called do", "`4 4 2 `,c d c';", round => Games.ListenPitchGame.Name(round.Child, [1, 2, 8])) with
        {
            Card = "花儿认音高",
            Change = entry => (entry["perMeasureCount"], entry["bottomButton"]) = (new JsonArray(3), new JsonArray(1, 2, 3, 8)),
        },
        Of(124, "a black note among white ones", "", round => Games.ListenPitchGame.Name(round.Child, [2, 3, 4])) with
        {
            Card = "花儿认音高",
            Change = entry => entry["perMeasureCount"] = new JsonArray(3),
            Write = _ => new("in D", @"@M{\time 4/4 \tempo 90 \key D}, `4 4 2 `,d e f#;"),
        },
        Of(116, "a song that leaves the eight keys in view", "`1 `,o; `4 4 2 `,f c' d'; `4 4 2 `,g' c a,;", round =>
            FairKeys.PressBlocks(round, SceneObject.FindComponent<GRhythm_PianoWaterfallFlowGameScript>())) with
        {
            Best = "completed=0",
            Change = entry => (entry["keyboardStartIndex"], entry["keyboardShowCount"]) = (23, 8),
        },
        Of(124, "the first measure of a longer song", "", round => Games.ListenPitchGame.Name(round.Child, [2, 4, 2])) with
        {
            Card = "花儿认音高",
            Change = entry => (entry["perMeasureCount"], entry["bottomButton"]) = (new JsonArray(3), new JsonArray(2, 4)),
            Write = _ => new("in D", @"@M{\time 4/4 \tempo 90 \key D}, `4 4 2 `,d f# d; `4 4 2 `,e c# d;"),
        },
        Of(124, "a flower whose name is not among the cards", "", round => Games.ListenPitchGame.Name(round.Child, [2, 6, 4])) with
        {
            Card = "花儿认音高",
            Change = entry => (entry["perMeasureCount"], entry["bottomButton"]) = (new JsonArray(3), new JsonArray(2, 4)),
            Write = _ => new("in D", @"@M{\time 4/4 \tempo 90 \key D}, `4 4 2 `,d a f#;"),
        },
        Of(112, "notes and a chord beyond the keys", "", round => ChordEggWaterfall.Catch(round.Child, 4,
            ("Ⅲ", "64_mi"), ("Ⅰ", "60_do"), ("Ⅱ", "62_re"), ("F", "53_fa"))) with
        {
            Best = "completed=0 score=40",
            Write = _ => new("high and low", Time + "`4 4 4 4 `,e'' c' d+d' f,,+a,,+c,; @C \"- - - F\""),
        },
        Of(89, "notes of other octaves on eight bells, and a black one", "`4 4 4 4 `,g, d' f# g;", FeedMonster) with
        {
            Card = "钢琴认音高",
            Change = entry => entry["gameType"] = 1,
        },
        .. FairSession.All.Where(game => game.Name is "14 看谱唱歌" or "83 音符饼干 a piano" or "84 a piano" or "134 跟着谱子弹 a piano" or "staff"
            or "piano").Select(ReadGuitarTune),
        LeapEarly(FairSession.All.First(game => game.Name == "134 跟着谱子弹 a piano")),
        OnOrgan(FairSession.All.First(game => game.Name == "staff")),
        // do re do do do do
        ForGuitar(FairSession.All.First(game => game.Name == "91 小钟叮当 the desk"), "`1 `,o; `4 4 2 `,3:3 3:5 3:3; `4 4 2 `,3:3 3:3 3:3;", _ => 0),
    ];

    public static TheoryData<string> Names => [.. games.Select(game => game.Name)];

    [Theory, MemberData(nameof(Names))]
    public void It_is_judged_as_a_musician_would(string name)
    {
        using FairSession session = new(room);
        Assert.Null(session.Judge(games.First(game => game.Name == name), "", Manner.Exact));
    }

    static FairGame Of(int type, string what, string notes, Action<FairRound> play) =>
        new(type, play, Write: _ => new(what, Time + notes)) { On = what };

    static FairGame Sung(string what, string part, string other) => new(14, round =>
        MadeSound.Voice.Follow(round with { Notes = new FairScore(what, Time + part).Notes },
            () => MNModeSingLayer.mnLayer is { IsRun: 1 } staff ? staff.curPlayTime : null, note => note.Pitches),
        Card: "看谱唱歌", Write: _ => new(what, @"@Stave{\program 0} " + Time + Melody + " " + other))
    { On = what };

    /// <summary>Every second note is an octave higher and comes early, which is not the one before on a recorder.</summary>
    static FairGame LeapEarly(FairGame game) => game with
    {
        On = "early leaps",
        Write = _ => new("", Time + "`4 4 4 4 `,c c' d d'; `4 4 4 4 `,e e' c c';"),
        Play = round => game.Play(round with { Notes = [.. round.Notes.Select((note, i) => note with { At = note.At - i % 2 * 0.2f })] }),
    };

    /// <summary>Most organ sounds lie an octave below the key.</summary>
    static FairGame OnOrgan(FairGame game) => game with
    {
        On = "an organ",
        Write = _ => new("", Time + Melody),
        Play = round => game.Play(round with { Notes = [.. round.Notes.Select(note => note with { Pitches = [note.Pitches[0] - 12] })] }),
    };

    /// <summary>
    /// The staff shows a guitar's notes an octave above their sound, and a capo's as they sound. In a practice every second note is played on
    /// such a guitar.
    /// </summary>
    static FairGame ReadGuitarTune(FairGame game) => ForGuitar(game, "`4 4 2 `,4:0 4:2 3:0; `4 4 2 `,3:2 3:0 4:0;",
        note => game.Screen != null && note % 2 == 1 ? 0 : 12);

    /// <param name="higher">By which a note is played above its sound on the guitar.</param>
    static FairGame ForGuitar(FairGame game, string tune, Func<int, int> higher)
    {
        const int Capo = 2;
        return game with
        {
            On = $"{game.On} a tune written for a guitar".Trim(),
            Write = _ => new("", $@"@Stave{{\program 25 \tune 64,59,55,50,45,40 \capo {Capo}}} " + Time + tune),
            Play = round => game.Play(round with
            {
                Notes = [.. round.Notes.Select((note, i) => note with { Pitches = [note.Pitches[0] + Capo + higher(i)] })],
            }),
        };
    }

    static void TakeKeys(FairRound round)
    {
        FairKeys.Answer(round with { Notes = [] }, "Bar/Keys", null);
        round.Child.WaitUntil(() => SceneObject.FindComponent<NoteCardGame>().IsCardWaiting, "card");
    }

    static void PlayOtherChord(FairRound round)
    {
        TakeKeys(round);
        SceneObject KeyOf(int pitch) => SceneObject.FindComponent<KeyboardManager>().GetKeyForPitch(pitch).Object;
        for (int mistake = 0; mistake < 3; mistake++)
        {
            FairKeys.Hold(round.Child, [Child.PlaceOf(KeyOf(62)), Child.PlaceOf(KeyOf(65))]);
            round.Child.Wait(1);
        }
    }

    static void PlayLitKey(FairRound round)
    {
        TakeKeys(round);
        round.Child.WaitUntil(() => round.Child.IsLit(62), "key that lights up", 5);
        round.Child.PressKey(62);
    }

    static void Ring(FairRound round, params int[][] strokes)
    {
        round.Child.WaitUntil(() => PlayBellSpiritZAZE.Instance.IsCanCheck, "turn", 30);
        round.Child.Wait(0.8f);
        foreach (int[] bells in strokes)
        {
            FairKeys.Hold(round.Child, [.. bells.Select(bell => Child.PlaceOf(round.Child.Find("Item_Clocks/" + bell)))]);
            round.Child.Wait(0.3f);
        }
    }

    /// <summary>One bell for each quarter after the first measure.</summary>
    static void RingOld(FairRound round, params int[] bells)
    {
        // The medal of the first time would lie over the result.
        Preferences.Set("isFirstEnterRhythmPressClock", 0);
        round.Child.RingBells(notes: [.. bells.Select((bell, i) => (4 + i, bell))], quarter: 60 / 90.0);
    }

    /// <summary>The fish show the high do, ti, and do with mi.</summary>
    static void BlowForFish(FairRound round)
    {
        Queue<int[]> keys = new([[84], [83], [84, 76]]);
        FairKeys.Answer(round, null, _ =>
        {
            foreach (int pitch in keys.Dequeue()) round.Child.Strike(pitch, fading: 2);
        });
    }

    static void Wait(JsonNode entry)
    {
        entry["parts"] = JsonNode.Parse("""[{"index":0,"mode":3,"data":{"temp":0,"part_index":-1},"next":[{"index":-1,"precent":0}]}]""");
        (entry["wait_time"], entry["pianoOrKey"]) = (0, 0);
    }

    /// <summary>The staff stands at each note until it is struck, however long the one before sounds.</summary>
    static void PlayAtStops(FairRound round)
    {
        Child child = round.Child;
        child.WaitUntil(() => LittleStar.Staff != null && !child.Sees("MaskPanel"), "start", 40);
        foreach (FairNote note in round.Notes)
        {
            child.WaitUntil(() => LittleStar.Staff is { IsRun: 0 } staff && staff.CurPlayTime > note.At - 0.05f, "stop", 40);
            child.Wait(0.3f);
            Assert.Equal(0, LittleStar.Staff.IsRun);
            child.Strike(note.Pitches[0], fading: 3);
            child.WaitUntil(() => LittleStar.Staff.IsRun == 1, "going on", 1);
        }
    }

    /// <summary>Each of the two melodies. The second piece is taken first.</summary>
    static void WriteDown(FairRound round)
    {
        for (int melody = 1; melody <= 2; melody++)
        {
            Place(round, melody, first: 6);
            DictationPitch.AwaitWords(round.Child, "全对了，真棒！");
            Assert.Equal(1, DictationPitch.Game.resultJudgmentNum);
        }
    }

    static void BeShownTheAnswer(FairRound round)
    {
        for (int melody = 1; melody <= 2; melody++)
        {
            Place(round, melody, first: 1);
            DictationPitch.AwaitWords(round.Child, "再试一次吧");
            DictationPitch.AwaitTurn(round.Child);
            DictationPitch.Put(round.Child, 0, 2);
            DictationPitch.AwaitWords(round.Child, "一起来看正确答案");
            DictationPitch.AwaitWords(round.Child, "正确答案是这样的");
        }
    }

    static void Place(FairRound round, int melody, int first)
    {
        round.Child.WaitUntil(() => DictationPitch.Game.currentStemCount == melody, "melody");
        DictationPitch.AwaitTurn(round.Child);
        foreach ((int piece, int step) in ((int, int)[])[(1, 5), (0, first), (2, 7), (3, 5)]) DictationPitch.Put(round.Child, piece, step);
    }

    static void FeedMonster(FairRound round)
    {
        foreach (int bell in (int[])[5, 2, 5])
        {
            SceneObject note = null;
            round.Child.WaitUntil(() => (note = round.Child.Look("beatContentNode/note")) != null, "note", 30);
            SceneObject.FindComponent<GRhythm_StudyPitchGame>().PlayMidiToolBoxNode(bell);
            round.Child.WaitUntil(() => note == null, "end of the note", 20);
        }
    }
}
