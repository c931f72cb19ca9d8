using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using Games;
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Fair;

/// <summary>Games that are played on the keys of the screen, or on a real piano that the microphone hears.</summary>
sealed class FairKeys : IFairGames
{
    const string Keys = "keys", Piano = "a piano";
    /// <summary>Semitones between a right key and a wrong one.</summary>
    const int Beside = 1;

    public IEnumerable<FairGame> Games =>
    [
        InTime(134, "跟着谱子弹", Keys, round => SwitchThen(round, Press)),
        InTime(134, "跟着谱子弹", Piano, Sound),
        InTime(109, "双手弹小星星", Keys, Press),
        InTime(88, "钢琴大谱表", Piano, Sound),
        new(84, round => Cards(round, "PianoSelectButton", Press)) { On = Keys, Change = Parts(6) },
        new(84, round => Cards(round, null, Sound)) { On = Piano, Change = Parts(6) },
        new(82, round => Cards(round, "PianoSelectButton", PressEach), Card: "看示范弹卡片") { On = Keys, Change = Unfilmed },
        new(82, round => Cards(round, null, SoundEach), Card: "看示范弹卡片") { On = Piano, Change = Unfilmed },
    ];

    static FairGame InTime(int type, string card, string instrument, Action<FairRound> play) =>
        new(type, play, Card: card) { On = instrument, Change = Parts(4) };

    static Action<JsonNode> Parts(int mode) =>
        entry => entry["parts"] = JsonNode.Parse($$"""[{"index":0,"mode":{{mode}},"data":{"temp":0,"part_index":-1},"next":[{"index":-1,"precent":0}]}]""");

    static void Unfilmed(JsonNode entry) => (entry["video"], entry["wait_time"]) = ("", 1);

    static KeyboardManager Board => SceneObject.FindComponent<KeyboardManager>();
    static MovePicturePlayGameLayer Strip => SceneObject.FindComponent<MovePicturePlayGameLayer>();
    static double? Time => FairTaps.StaffTime ?? (Strip is { } strip && strip.GetRunStatus() ? strip.curPlayTime : null);

    static int[] PitchesOf(FairRound round, FairNote note) =>
        round.Manner == Manner.Wrong ? [.. note.Pitches.Select(pitch => pitch + Beside)] : note.Pitches;

    /// <summary>A child can only press what it sees.</summary>
    static Vector2 PlaceOf(int pitch)
    {
        Vector2 place = Child.PlaceOf(Board.GetKeyForPitch(pitch).Object);
        Assert.True(place.x > 0 && place.x < Platform.ScreenWidth, $"The key {pitch} is due and lies at {place.x}.");
        return place;
    }

    static void Press(FairRound round) => round.Strike(() => Time, note => PitchesOf(round, note).Select(PlaceOf));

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
            piano.Strike(PitchesOf(round, note), 0.4);
            round.Child.WaitUntil(() => !Strip.isCollision, "next card", 12);
        }
    }

    static void Sound(FairRound round)
    {
        round.Child.WaitUntil(() => Time != null, "music", 40);
        if (round.Manner == Manner.Silent) return;
        MadePiano piano = new();
        foreach (FairNote note in round.Notes)
        {
            round.Child.WaitUntil(() => Time is not { } now || now >= note.At - 0.5 / 60, "note");
            piano.Strike(PitchesOf(round, note), note.Length);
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
            Vector2[] places = [.. PitchesOf(round, note).Select(PlaceOf)];
            for (int i = 0; i < places.Length; i++) Touches.Feed(i, places[i], TouchPhase.Began);
            round.Child.Wait(0.1f);
            for (int i = 0; i < places.Length; i++) Touches.Feed(i, places[i], TouchPhase.Ended);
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
            return loud * (Math.Sin(turn) + 0.4 * Math.Sin(2 * turn));
        }
    }
}
