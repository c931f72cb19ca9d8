using com.quorble.Tuner;
using CSAppScripts;
using Games;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using Tests.Music;
using Xunit;

namespace Tests.Tuners;

/// <summary>Tuning by ear: made sounds of strings go into the microphone, and the screen tells what to do.</summary>
[Collection("stage")]
public sealed partial class TunerTests(Classroom room) : IClassFixture<Classroom>
{
    Child child;

    void Open(string scene, string instrument)
    {
        room.Enter();
        child = room.Child;
        CSceneManager.Open(scene, new Dictionary<string, object> { ["instrument_type"] = instrument, ["alone"] = "1" });
        child.WaitUntil(() => CSceneManager.GetCurrentScene().Name == scene, scene);
        child.Find("cursor");
    }

    void Leave()
    {
        Microphone.Microphone = null;
        child.Tap("Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    static ManualAudioDevice Microphone => (ManualAudioDevice)AudioSystem.Device;

    /// <summary>A finger stops the string before, then the next one rings.</summary>
    void Pluck(Instrument instrument, double hertz, double seconds = 2)
    {
        Microphone.Microphone = null;
        child.Wait(0.3f);
        float[] sound = MadeSounds.Note(instrument, hertz, seconds).Samples;
        double start = Microphone.Seconds;
        Microphone.Microphone = now =>
            (int)Math.Round((now - start) * MadeSounds.Rate) is >= 0 and var at && at < sound.Length ? sound[at] : 0;
    }

    string Words => child.Read("Bubble/Text");

    [Theory]
    [InlineData("调吉他", Instrument.Guitar, new[] { 1, 4, 6 }, new[] { 329.63, 146.83, 82.41 })]
    [InlineData("调尤克里里", Instrument.Ukulele, new[] { 3, 4 }, new[] { 261.63, 392 })]
    public void A_string_is_found_by_its_sound_and_told_which_way_to_turn(string card,
        Instrument instrument, int[] numbers, double[] strings)
    {
        room.Enter();
        child = room.Child;
        room.TapTool(card);
        child.Tap("ToggleSwitch");
        for (int i = 0; i < strings.Length; i++)
            foreach (double part in new[] { 0.965, 1.035, 1 })
            {
                Pluck(instrument, strings[i] * part);
                string peg = $"StringName{numbers[i]}";
                if (part == 1)
                {
                    child.WaitUntil(() => child.Sees(peg + "/bgImg/SelectedFlagImg"), "tuned " + peg, 1);
                    room.TakePicture($"{instrument} {i} right");
                    Microphone.Microphone = null;
                    child.WaitUntil(() => !child.Sees("match_flag"), "end of the sign");
                    continue;
                }
                child.Wait(1.2f);
                room.TakePicture($"{instrument} {i} {part}");
                Assert.True(child.Find(peg).Get<StringButton>().isCheck, $"{peg} at {part}");
                Assert.Equal(part < 1 ? '-' : '+', child.Read("cursor/offsetObj")[0]);
                Assert.Contains($"第 {numbers[i]} 弦{(part < 1 ? "太低" : "太高")}", Words);
                Assert.Same(ResourceManager.getSprite("Organization/Tool/Tuner/" + (part < 1 ? "low" : "height")),
                    child.Find("cursor").Get<Image>().Sprite);
                Assert.Equal(part > 1, child.Find("cursor").Rect.AnchoredPosition.y > child.Find("cursor_bg").Rect.AnchoredPosition.y);
            }
        Leave();
    }

    [Fact]
    public void A_child_is_led_from_string_to_string_in_a_few_seconds_each()
    {
        Open("TunerScene", "guitar");
        double[] strings = [329.63, 246.94, 196, 146.83, 110, 82.41];
        for (int i = 5; i >= 0; i--)
        {
            child.WaitUntil(() => Words.Contains($"第 {i + 1} 弦"), $"word about string {i + 1}", 6);
            // The string before rings on.
            child.Wait(2.6f);
            Assert.DoesNotContain("太", Words);
            if (i == 5)
            {
                Pluck(Instrument.Guitar, 78);
                child.WaitUntil(() => Words.Contains("拧紧"), "hint to tighten", 1);
            }
            Pluck(Instrument.Guitar, strings[i]);
            child.WaitUntil(() => Words.Contains("再弹一次"), "praise", 2);
            child.WaitUntil(() => !child.Sees("match_flag"), "end of the sign");
            Pluck(Instrument.Guitar, strings[i], 6);
        }
        child.WaitUntil(() => Words.Contains("全部调好啦"), "end", 4);
        room.TakePicture("guitar done");

        child.Find("Dropdown").Get<Dropdown>().Value = 1;
        child.Wait(0.1f);
        room.TakePicture("guitar half a step lower");
        Assert.Equal(
            ["eb", "bb", "gb", "db", "ab", "eb"],
            Enumerable.Range(1, 6).Select(n => child.Find("StringName" + n).Get<StringButton>().getStringName()));
        Leave();
    }

    [Fact]
    public void Without_a_microphone_it_says_so_until_something_is_heard()
    {
        Open("TunerScene", "ukulele");
        child.Find("Bubble/Missing");
        room.TakePicture("ukulele silence");
        Assert.False(child.Sees("cursor/Image"));
        child.Cover(SceneObject.FindComponent<TunerScreen>(), "KalimbaTunerScene");
        child.Find("Bubble/Missing");
        Pluck(Instrument.Ukulele, 400);
        child.WaitUntil(() => !child.Sees("Bubble/Missing"), "end of the complaint", 1);
        child.WaitUntil(() => child.Sees("cursor/Image"), "a reading", 2);
        Leave();
    }

    [Fact]
    public void A_tine_of_a_kalimba_is_found_and_told_which_way_to_move()
    {
        Open("KalimbaTunerScene", "");
        foreach (int tine in new[] { 1, 9, 16 })
            foreach (double part in new[] { 0.985, 1.015, 1 })
            {
                Pluck(Instrument.Ukulele, Kalimba.defaultRule[tine].fre * part);
                string key = $"StringName{tine + 1}";
                if (part == 1)
                {
                    child.WaitUntil(() => child.Sees(key + "/SelectedFlagImg"), "tuned " + key, 1);
                    Microphone.Microphone = null;
                    child.WaitUntil(() => !child.Sees("match_flag"), "end of the sign");
                    continue;
                }
                child.Wait(0.5f);
                room.TakePicture($"kalimba {tine} {part}");
                Assert.True(child.Find(key).Get<KeyButton>().isCheck, $"{key} at {part}");
                Assert.Contains(part < 1 ? "太低" : "太高", child.Read("Words/Text"));
                Assert.Equal(part > 1, child.Find("cursor").Rect.AnchoredPosition.x > child.Find("cursor_bg").Rect.AnchoredPosition.x);
                Assert.True(child.Find("cursor").Get<CanvasGroup>().Alpha > 0.5f);
            }

        child.Find("Dropdown").Get<Dropdown>().Value = 1;
        Assert.Equal(
            ["D5", "B4", "G4", "E4", "C4", "D4", "F4", "A4", "C5", "E5"],
            child.Find("instrumentModel/Head").GetAllInChildren<KeyButton>().Select(k => k.getStringName()));
        child.Wait(0.1f);
        room.TakePicture("kalimba small");

        string opened = "";
        Platform.AddressOpener = address => opened = address;
        child.Tap("AskArea");
        Assert.Contains("instrument_type=kalimba", opened);
        Leave();
    }

    [Theory]
    [InlineData("Standard(E A D G B E)", 196, 2)]
    [InlineData("Open D5(D A D D A D)", 146.83, 2)]
    [InlineData("Nashville(E A D G B E)", 392, 2)]
    [InlineData("Nashville(E A D G B E)", 340, 0)]
    [InlineData("C Tuning(G C E A)", 392, 3)]
    [InlineData("C Tuning(G C E A)", 296, 1)]
    public void A_frequency_finds_its_string_in_every_tuning(string tuning, float hertz, int expected)
    {
        TunerInfo info = TunerScene.getSpecialTunerInfo(TunerScene.DefaultGuitarTunerJson)
            .Concat(TunerScene.getSpecialTunerInfo(TunerScene.DefaultUkuleleTunerJson))
            .First(t => t.name == tuning);
        Assert.Equal(expected, PitchUtil.FindString(PitchUtil.initSpecialTuner(info, 20), hertz));
    }
}
