using CSAppScripts;
using CSUtils;
using StageEngine;
using Tests.App;
using Xunit;

namespace Tests.Devices;

[Collection("stage")]
public class BluePanelTests
{
    [Fact]
    public void A_ukulele_is_listed_connected_lost_and_connected_again()
    {
        using AppRun app = new();
        app.ToMenu().Tap("先玩一玩");
        MadeUkulele ukulele = new() { IsOn = false };
        int announced = 0;
        CEventManager.Instance.Register("ConnectSucceed", _ => announced++);
        PanelManager.ShowPanel("BluePanel");
        app.WaitFor("蓝牙没有打开");
        ukulele.SwitchOn();
        app.Tap("打开蓝牙");
        app.WaitFor("Quorble-Ukulele");
        // The panel that goes leaves the search of the one that takes its place alone.
        PanelManager.ShowPanel("BluePanel");
        app.Frames(3);
        Assert.True(ukulele.IsLookedFor);
        Assert.NotNull(SceneObject.FindComponent<BlueGuitarItem>().stateImage.Sprite);
        app.Tap("Quorble-Ukulele");
        ukulele.Say(0xAA, 0xBB, 80);
        app.WaitFor("电量 80");
        Assert.Contains(ukulele.Frames, frame => frame is [0xAA, 0xCC]);

        ukulele.DisconnectAll();
        app.WaitFor("没有连上");
        Assert.True(ukulele.IsLookedFor);
        app.Tap("Quorble-Ukulele");
        app.WaitFor("连好啦");
        // Opened anew it shows the link that stands, and the panel before no longer listens.
        PanelManager.ShowPanel("BluePanel");
        app.Frames(2);
        ukulele.Say(0xAA, 0xBB, 70);
        app.WaitFor("电量 70");
        Assert.NotNull(SceneObject.Find("succeed"));
        Assert.Equal(2, announced);
        app.Tap("断开连接");
        Assert.False(BLEHelper.instance.isConnected);

        // In a game nobody else would say it.
        PanelManager.ClosePanel("BluePanel");
        app.Frames(10);
        BLEHelper.instance.ConnectToDevice(new() { Name = BLEHelper.DiscoverDeviceName, Address = MadeUkulele.Address });
        app.Frames(2);
        ukulele.DisconnectAll();
        app.WaitFor("尤克里里断开了");
    }
}
