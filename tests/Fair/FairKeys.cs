using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using CSNotation;
using Games;
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Fair;

/// <summary>Games that are played on the keys of the screen, or on a real piano that the microphone hears.</summary>
sealed class FairKeys : IFairGames
{
    const string Keys = "keys", Piano = "a piano", MouthOrgan = "a mouth organ";
    /// <summary>Semitones between a right key and a wrong one. A wrong tone must not ring on into a note for which it is right.</summary>
    const int Beside = 2, WrongTone = 6;
    /// <summary>The right note is a part of one that lies so much deeper.</summary>
    const int TwelfthDown = -19;
    /// <summary>A mouth organ sounds so much above what is written.</summary>
    const int OctaveUp = 12;

    public IEnumerable<FairGame> Games =>
    [
        InTime(134, "跟着谱子弹", Keys, round => SwitchThen(round, Press)),
        InTime(134, "跟着谱子弹", Piano, Sound),
        InTime(109, "双手弹小星星", Keys, Press) with { IsLong = true, IsForTwoHands = true },
        InTime(88, "钢琴大谱表", Piano, Sound) with { Lowest = "getStar=2", IsLong = true, IsForTwoHands = true },
        new(84, round => Cards(round, "PianoToggle", Press)) { On = Keys, Change = Parts(6) },
        new(84, round => Cards(round, null, Sound)) { On = Piano, Change = Parts(6), IsLong = true },
        new(82, round => Cards(round, "PianoToggle", PressEach), Card: "看示范弹卡片") { On = Keys, Change = Unfilmed, Waits = true },
        new(82, round => Cards(round, null, SoundEach), Card: "看示范弹卡片") { On = Piano, Change = Unfilmed, Waits = true, IsLong = true },
        InTime(132, "双手口风琴", Keys, Press) with { IsLong = true, IsForTwoHands = true },
        InTime(132, "双手口风琴", MouthOrgan, Blow) with { Change = Blown, IsLong = true, IsForTwoHands = true },
        InTime(138, "双手陪练", Keys, Press) with { IsLong = true, IsForTwoHands = true },
        Awaited(109, "双手弹小星星", Keys),
        Awaited(109, "双手弹小星星", Piano),
        Awaited(132, "双手口风琴", Keys),
        Awaited(132, "双手口风琴", MouthOrgan),
        new(116, round => PressBlocks(round, SceneObject.FindComponent<GRhythm_PianoWaterfallFlowGameScript>()),
            "completed=0", "completed=1") { IsLong = true, IsForTwoHands = true },
        new(89, NameNotes, Card: "钢琴认音高", Write: FairScore.Rhythm) { Waits = true, IsLong = true },
        Asking(83, Keys, "Bar/Keys", "音符饼干"),
        Asking(83, Piano, null, "音符饼干"),
        Asking(86, Keys, "Bar/Keys"),
        Asking(86, Piano, null),
        Asking(110, Keys, null),
        Asking(110, Piano, "PianoToggle"),
        Asking(133, Keys, "PianoToggle"),
        Asking(135, Piano, "PianoToggle"),
    ];

    static FairGame InTime(int type, string card, string instrument, Action<FairRound> play) =>
        new(type, play, Card: card) { On = instrument, Change = Parts(4) };

    /// <summary>The staff stands at each note until it is played.</summary>
    static FairGame Awaited(int type, string card, string instrument) => new(type, round => PlayAtStops(round, instrument), Card: card)
    {
        On = $"{instrument} that the staff awaits",
        Waits = true,
        IsLong = true,
        IsForTwoHands = true,
        Change = entry =>
        {
            Parts(3)(entry);
            (entry["wait_time"], entry["pianoOrKey"]) = (1, instrument == Keys ? 1 : 0);
        },
    };

    /// <summary>A stop passes because it is played, not because its second is over.</summary>
    static void PlayAtStops(FairRound round, string instrument)
    {
        if (round.Manner == Manner.Silent) return;
        Action<FairNote> strike = StrikerOf(round, instrument, TwelfthDown);
        round.Child.WaitUntil(() => LittleStar.Staff != null && !round.Child.Sees("MaskPanel"), "start", 40);
        foreach (FairNote note in round.Notes)
        {
            round.Child.WaitUntil(() => LittleStar.Staff is { IsRun: 0 } staff && staff.CurPlayTime > note.At - 0.05f, "stop", 40);
            strike(note);
            round.Child.WaitUntil(() => LittleStar.Staff.IsRun == 1, "going on", round.Manner == Manner.Wrong ? 2 : 0.8f);
        }
    }

    /// <summary>Note by note, each with stars of its own.</summary>
    /// <param name="change">The switch to this instrument.</param>
    static FairGame Asking(int type, string instrument, string change, string card = null) =>
        new(type, round => Answer(round, change, StrikerOf(round, instrument)),
            Card: card)
        { On = instrument, Waits = true, IsLong = true };

    /// <param name="alone">From the right tone of a real instrument to a wrong one, where one note is struck alone.</param>
    static Action<FairNote> StrikerOf(FairRound round, string instrument, int alone = WrongTone)
    {
        MadePiano piano = new();
        return note =>
        {
            if (instrument == Keys) Hold(round.Child, PlacesOf(round, note));
            else
            {
                int[] tones = TonesOf(round, note, note.Pitches.Length == 1 ? alone : WrongTone);
                piano.Strike([.. tones.Select(pitch => pitch + (instrument == MouthOrgan ? OctaveUp : 0))], 0.4);
            }
        };
    }

    static bool IsAsking => SceneObject.FindComponent<LittleGameBase>() switch
    {
        NoteCardGame cards => cards.IsCardWaiting,
        CSGames.SinglePianoBeat notes => notes.IsBeatCanCheck,
        _ => false,
    };

    /// <param name="change">The switch to the instrument; null when it is there from the start.</param>
    internal static void Answer(FairRound round, string change, Action<FairNote> strike)
    {
        Child child = round.Child;
        List<int> stars = [];
        SceneObject.FindComponent<LittleGameBase>().onResultCallback_2021 += result => stars.Add(result.getStar);
        if (change != null)
        {
            child.WaitUntil(() => IsAsking, "first note");
            child.Wait(0.5f);
            child.Tap(change);
        }
        for (int note = 0; note < round.Notes.Count; note++)
        {
            child.WaitUntil(() => IsAsking, "note");
            child.Wait(0.1f);
            for (int tries = 0; tries < 3 && round.Manner != Manner.Silent && stars.Count == note; tries++)
            {
                strike(round.Notes[note]);
                child.Wait(1);
            }
            child.WaitUntil(() => stars.Count > note, $"stars of note {note}", 20);
            if (note < round.Notes.Count - 1) child.GoOn();
        }
        int wanted = round.Manner is Manner.Wrong or Manner.Silent ? 1 : 3;
        Assert.All(stars, earned => Assert.Equal(wanted, earned));
    }

    /// <summary>One note after the other travels past.</summary>
    static void NameNotes(FairRound round)
    {
        Child child = round.Child;
        foreach (FairNote note in round.Notes)
        {
            SceneObject shown = null;
            child.WaitUntil(() => (shown = child.Look("beatContentNode/note")) != null, "note", 30);
            child.Wait(1);
            if (round.Manner != Manner.Silent) Hold(child, PlacesOf(round, note));
            child.WaitUntil(() => shown == null, "end of the note", 20);
        }
    }

    internal static void PressBlocks(FairRound round, BlockStream stream)
    {
        Vector2 PlaceFor(int pitch)
        {
            Vector2 place = Child.PlaceOf(stream.Piano.KeyOf(pitch));
            // A white key lies free below the black ones.
            if (!PianoKeys.HasBlack([pitch])) place.y = 20;
            Assert.True(IsSeen(place), $"The key {pitch} is due and lies at {place.x}.");
            return place;
        }
        // Before the first block a measure counts in.
        round.Strike(() => stream.isRun ? stream.curPlayTime - round.Score.CountIn : null, note => TonesOf(round, note, Beside)
            .Select(PlaceFor));
    }

    internal static void Hold(Child child, Vector2[] places)
    {
        for (int i = 0; i < places.Length; i++) Touches.Feed(i, places[i], TouchPhase.Began);
        child.Wait(0.1f);
        for (int i = 0; i < places.Length; i++) Touches.Feed(i, places[i], TouchPhase.Ended);
    }

    internal static Action<JsonNode> Parts(int mode) =>
        entry => entry["parts"] = JsonNode.Parse($$"""[{"index":0,"mode":{{mode}},"data":{"temp":0,"part_index":-1},"next":[{"index":-1,"precent":0}]}]""");

    static void Blown(JsonNode entry)
    {
        Parts(4)(entry);
        entry["pianoOrKey"] = 0;
    }

    internal static void Unfilmed(JsonNode entry) => (entry["video"], entry["wait_time"]) = ("", 1);

    static KeyboardManager Board => SceneObject.FindComponent<KeyboardManager>();
    static MovePicturePlayGameLayer Strip => SceneObject.FindComponent<MovePicturePlayGameLayer>();
    static double? Time => FairTaps.StaffTime ?? (Strip is { } strip && strip.GetRunStatus() ? strip.curPlayTime : null);

    static int[] TonesOf(FairRound round, FairNote note, int aside = WrongTone) =>
        round.Manner == Manner.Wrong ? [.. note.Pitches.Select(pitch => pitch + aside)] : note.Pitches;

    /// <summary>A child can only press what it sees.</summary>
    static Vector2 PlaceOf(int pitch)
    {
        Vector2 place = Child.PlaceOf(Board.GetKeyForPitch(pitch).Object);
        Assert.True(IsSeen(place), $"The key {pitch} is due and lies at {place.x}.");
        return place;
    }

    static bool IsSeen(Vector2 place) => place.x > 0 && place.x < Platform.ScreenWidth;

    /// <summary>Above the right key, or below it where the keys in view end.</summary>
    static Vector2 PlaceBeside(int pitch)
    {
        Vector2 above = Child.PlaceOf(Board.GetKeyForPitch(pitch + Beside).Object);
        return IsSeen(above) ? above : PlaceOf(pitch - Beside);
    }

    static Vector2[] PlacesOf(FairRound round, FairNote note) =>
        [.. note.Pitches.Select(pitch => round.Manner == Manner.Wrong ? PlaceBeside(pitch) : PlaceOf(pitch))];

    internal static void Press(FairRound round) => round.Strike(() => Time, note => PlacesOf(round, note));

    static void Blow(FairRound round) =>
        MadeSound.Voice.Follow(round, () => Time, note => TonesOf(round, note).Select(pitch => pitch + OctaveUp));

    static void SwitchThen(FairRound round, Action<FairRound> play)
    {
        round.Child.AwaitStart();
        round.Child.Tap("SwitchType/bg");
        round.Child.AwaitStart();
        play(round);
    }

    static void SoundEach(FairRound round)
    {
        if (round.Manner == Manner.Silent) return;
        MadePiano piano = new();
        foreach (FairNote note in round.Notes)
        {
            round.Child.WaitUntil(() => Strip.isCollision, "waiting card");
            piano.Strike(TonesOf(round, note), 0.4);
            round.Child.WaitUntil(() => !Strip.isCollision, "next card", 12);
        }
    }

    static void Sound(FairRound round) => Sound(round, () => Time);

    internal static void Sound(FairRound round, Func<double?> clock)
    {
        round.Child.WaitUntil(() => clock() != null, "music", 40);
        if (round.Manner == Manner.Silent) return;
        MadePiano piano = new();
        foreach (FairNote note in round.Notes)
        {
            round.Child.WaitUntil(() => clock() is not { } now || now >= note.At - 0.5 / 60, "note");
            piano.Strike(TonesOf(round, note), note.Length);
        }
    }

    static void Cards(FairRound round, string change, Action<FairRound> play)
    {
        if (change != null)
        {
            round.Child.WaitUntil(() => Time != null, "music", 40);
            round.Child.Tap(change);
            round.Child.WaitUntil(() => Time == null, "change");
        }
        play(round);
    }

    /// <summary>The score waits for each.</summary>
    static void PressEach(FairRound round)
    {
        if (round.Manner == Manner.Silent) return;
        foreach (FairNote note in round.Notes)
        {
            round.Child.WaitUntil(() => Strip.isCollision, "waiting card");
            Hold(round.Child, PlacesOf(round, note));
            round.Child.WaitUntil(() => !Strip.isCollision, "next card", 12);
        }
    }

    /// <summary>Its tones die away by themselves, and soon when the key comes up.</summary>
    sealed class MadePiano
    {
        const double Fading = 1.5, Damping = 30;

        static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;
        readonly List<(double Start, double End, double Hertz)> tones = [];

        public void Strike(int[] pitches, double length)
        {
            double now = Device.Seconds;
            tones.RemoveAll(tone => tone.End + 0.3 < now);
            tones.AddRange(pitches.Select(pitch => (now, now + length, 440 * Math.Pow(2, (pitch - 69) / 12.0))));
            (double Start, double End, double Hertz)[] heard = [.. tones];
            Device.Microphone = time => (float)heard.Sum(tone => SoundOf(tone, time));
        }

        static double SoundOf((double Start, double End, double Hertz) tone, double time)
        {
            double since = time - tone.Start, turn = 2 * Math.PI * tone.Hertz * since;
            if (since < 0) return 0;
            double loud = 0.2 * Math.Exp(-Fading * since - Damping * Math.Max(0, time - tone.End));
            return loud * (Math.Sin(turn) + 0.4 * Math.Sin(2 * turn) + 0.3 * Math.Sin(3 * turn));
        }
    }
}
