/*
 * Exercises the ukulele link and the MIDI control with made devices in place of hardware. Each
 * test makes its device after the stage, and steps the stage where events have to arrive. What the
 * handlers heard is gathered in one list, so the order of events is checked along with their
 * content.
 */
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Tests.Devices;

[Collection("stage")]
public sealed class InstrumentTests : IDisposable
{
    readonly StageFixture stage = new();

    static BLEHelper Ble => BLEHelper.instance;

    public void Dispose() => stage.Dispose();

    [Fact]
    public void The_ukulele_is_found_once_heard_and_lost()
    {
        MadeUkulele ukulele = new();
        List<BLEDevice> found = [];
        List<string> heard = [];
        Ble.onDeviceDiscoved += found.Add;
        Ble.onDeviceConnected += _ => heard.Add("connected");
        Ble.onDeviceConnectFailed += () => heard.Add("lost");
        Ble.onDevicePlayButtonPressed += () => heard.Add("play");
        Ble.onBatteryLevelUpdate += level => heard.Add($"battery {level}");
        Ble.onGetDeviceMessage += heard.Add;
        Ble.StartScan();
        stage.Step();
        // The radio reports three sightings: a stranger with the name in lower case, and the
        // ukulele twice. Only one may be told.
        Ble.ConnectToDevice(Assert.Single(found));
        stage.Step();
        Assert.Equal([0xAA, 0xCC], Assert.Single(ukulele.Frames));

        ukulele.Say(0xAA, 0xBB, 0x50);
        ukulele.Say(0xAA, 0x70, 0);
        ukulele.PressPlay();
        stage.Step();
        // The end of the old link is not the failure of the new one.
        Ble.ConnectToDevice(found[0]);
        stage.Step();
        Ble.RandomCosplaMode(true);
        ukulele.DisconnectAll();
        stage.Run(0.2f);
        // 0xAABB50 carries the battery level, 0x50 being 80. The three bytes AA 70 00 are no
        // button press; the two bytes AA 70 are.
        Assert.Equal(["connected", "battery 80", "0xAABB50", "0xAA7000", "play", "0xAA70", "connected", "lost"], heard);
        Assert.False(Ble.isConnected || Ble.isRandomCosplaMode);

        ukulele.Frames.Clear();
        Ble.TurnOnAllLight();
        Assert.Empty(ukulele.Frames);
    }

    [Fact]
    public void Lights_show_positions_chords_and_loudness()
    {
        MadeUkulele ukulele = MadeUkulele.Connected(stage);
        Ble.TurnOnLight(4, [1, 1, 1, 1, 4, 36, 4, 37, 2, 0, 3], true, false);
        // Light n is (fret - 1) * 4 + string - 1, so 4-36 is light 143: the top bit of the last
        // byte, 0x80. The repeated 1-1, the frets 37 and 0 and the unpaired 3 leave no trace.
        Assert.Equal("AA5601" + new string('0', 32) + "80", Convert.ToHexString(ukulele.Frames[^1]));
        Ble.TurnOnLight(4, [2, 0], false, true);
        Assert.Equal(36, ukulele.Lit.Split(' ').Count(light => light.StartsWith("2-")));
        Ble.TurnOnLight(4, [0, 0, -1, 3], false, 2);
        Ble.TurnOnLight(6, [1, 1], false, false);
        // The list gives one fret per string and 2 is added: 0, 0 and 3 become 2, 2 and 5, while
        // -1 leaves string 3 dark. The call with 6 changes nothing.
        Assert.Equal("1-2 2-2 4-5", ukulele.Lit);
        Ble.SendCaombination("1-3,-,2-5");
        Assert.Throws<FormatException>(() => Ble.SendCaombination("1-x"));
        // A dash counts as 0, 0, and the text that failed leaves the earlier list in place.
        Assert.Equal([1, 3, 0, 0, 2, 5], Ble.GetCurrentTurnOnLight());

        ukulele.Frames.Clear();
        Ble.doLedBlink(-41);
        Ble.doLedBlink(-41);
        Assert.Single(ukulele.Frames);
        Ble.doLedBlink(-38);
        Assert.Equal("1-11 1-12 1-13 1-14 1-15 1-16 1-17 1-18", ukulele.Lit);
        Ble.doLedBlink(-35);
        Assert.StartsWith("1-1 2-1 1-2 1-3 2-3 1-4 2-4", ukulele.Lit);
    }

    [Fact]
    public void Notes_arrive_in_the_next_frame_also_after_plugging_in_again()
    {
        MadeMidi drum = new();
        var control = new SceneObject("drum").Add<MidiUsbControl>();
        List<string> heard = [];
        control.onMidiNoteOn += m => heard.Add($"on {m.channel} {m.note} {m.velocity}");
        control.onMidiNoteOff += m => heard.Add($"off {m.note}");
        control.midiOutputDeviceDetached = _ => heard.Add("gone");
        stage.Step();
        // Cut in two, a clock byte inside, the status not repeated, then messages that are no notes.
        drum.Say(0x99, 0x26);
        // 0x99 0x26 0x64 is channel 9, note 38, velocity 100. The next 0x26 0x00 reuses that
        // status, and velocity 0 means off. After 0xF7 no status holds, so 3 and 4 are dropped.
        drum.Say(0xF8, 0x64, 0x26, 0x00, 0xC0, 5, 0xF0, 1, 2, 0xF7, 3, 4, 0x80, 60, 64);
        stage.Step();
        Assert.Equal(["on 9 38 100", "off 38", "off 60"], heard);

        heard.Clear();
        drum.IsPlugged = false;
        stage.Run(1.1f);
        control.BrightLight(0, true, false);
        drum.IsPlugged = true;
        stage.Run(1.1f);
        drum.Press(40);
        control.BrightLight(39, false, true);
        control.Mute(true, 3);
        control.SendMidiOn([60, 64], 100);
        stage.Steps(3);
        Assert.Equal(["gone", "on 0 40 100"], heard);
        Assert.Equal(["F04D4C4C453C11F7", "B30700", "903C64", "904064"], drum.Sent);
    }
}
