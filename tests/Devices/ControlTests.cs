/*
 * Drives the native bridge against a classroom: volume reports, memory figures, brightness and the
 * Bluetooth state. Its one test runs as a fixed sequence and does not undo the dimming before it
 * opens the two panels, so the final tap is made on the dimmed screen.
 */
using com.quorble.Audio;
using CSAppScripts;
using Games;
using StageEngine;
using Xunit;

namespace Tests.Devices;

[Collection("stage")]
public class ControlTests(Classroom room) : IClassFixture<Classroom>
{
    [Fact]
    public void Volume_is_reported_to_who_asked_and_a_dimmed_screen_still_takes_taps()
    {
        room.Enter();
        List<int> heard = [];
        AndroidCallbackHelper.instance.onVolumeChange = heard.Add;
        NativeBridgeHelper.updateVolume(-1);
        NativeBridgeHelper.registerVolumeChangeReceiver();
        // The same call stands before and after the registration, yet a single 80 may be heard.
        NativeBridgeHelper.updateVolume(-1);
        room.Child.Wait(0.1f);
        Assert.Equal([80], heard);
        Assert.InRange(NativeBridgeHelper.getAvailableRAM(true), 1, NativeBridgeHelper.getTotalRAM(true));

        static int Light() => Drawing.TakePicture().GetPixels()[0].g;
        int full = Light();
        Assert.Equal(50, NativeBridgeHelper.updateBrightness(-0.5f));
        room.Child.Wait(0.1f);
        // Half the earlier light, give or take 8: a full 200 allows 92 to 108.
        Assert.InRange(Light(), full / 2 - 8, full / 2 + 8);

        // This machine has no radio.
        Assert.False(NativeBridgeHelper.isBluetoothEnable());
        PanelManager.ShowPanel("PracticeMenuPanel");
        room.Child.Wait(0.5f);
        room.TakePicture("practice-menu");
        PanelManager.ShowPanel("BluePanel");
        room.Child.Wait(0.5f);
        room.TakePicture("no-radio");
        room.Child.Tap("BluePanel/View/Close");
        room.Child.Wait(0.1f);
        Assert.False(room.Child.Sees("BluePanel"));
    }
}
