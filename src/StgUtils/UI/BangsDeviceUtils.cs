/*
 * Watches the inset at the left of the safe area and tells registered UI objects its width. Init
 * adds a repeating check of the orientation, AddListener asks for a first notice to the new
 * listener alone, and SetScreenOrientation tells all of them at once. Each of these ends in Send,
 * which refreshes the shared data first and calls listeners only while the inset is above zero.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Tells UI objects how wide a cut-out at the side of the screen is.</summary>
public sealed class BangsDeviceUtils : Singleton<BangsDeviceUtils>
{
    const string tag = "手机刘海适配组件";

    public readonly record struct BangsData(int screenOrientation, bool isLiuHaiDevice, float liuHaiWidth, float liuHaiWidthPixel)
    {
        public override string ToString() => $"刘海信息...当前的设备屏幕朝向={screenOrientation}....是不是刘海屏设备={isLiuHaiDevice}.....刘海宽度={liuHaiWidth}";
    }

    sealed record RegisterUI(SceneObject go, string callLog, Action<BangsData> onChangeEvent);

    public bool isHaveLiuHai;
    public float liuHaiWidthPixel;
    public BangsData data;
    int lastOrientation;
    Dictionary<SceneObject, RegisterUI> go_dataDic = [];

    public void Init()
    {
        CLog.i(tag, $"{Platform.SafeArea}...{Platform.ScreenWidth}x{Platform.ScreenHeight}", false);
        CMonoMonitor.UpdateEventAdd(tag, 0.1f, "IUpdate", () =>
        {
            // Send stores the orientation it was given, so one turn of the screen is sent once and
            // not at each check.
            if (Platform.Orientation != lastOrientation) Send(Platform.Orientation, null);
        });
    }

    public void AddListener(SceneObject callGo, string callLog, Action<BangsData> onChangeEvent)
    {
        if (callGo == null || onChangeEvent == null)
        {
            CLog.Ee(tag, $"注册刘海适配失败......{callLog}...callGo={callGo}...onChangeEvent={onChangeEvent}");
            return;
        }
        var registered = new RegisterUI(callGo, callLog, onChangeEvent);
        // Keyed by the object: registering the same one again replaces its earlier callback.
        go_dataDic[callGo] = registered;
        CDelay.Delay(0.1f).onDelayCallback = _ => Send(ScreenResolution.currOrientation, registered);
    }

    public void RemoveListener(SceneObject callGo)
    {
        if (callGo is not null) go_dataDic.Remove(callGo);
    }

    public void SetScreenOrientation(int orientation) => Send(orientation, null);

    void Tell(RegisterUI listener)
    {
        CLog.i(tag, $"sub.刘海状态发送....{listener.callLog}....safeArea={Platform.SafeArea}.....{data}", false);
        if (listener.go != null) listener.onChangeEvent(data);
    }

    void Send(int orientation, RegisterUI only)
    {
        float x = Platform.SafeArea.x;
        isHaveLiuHai = x > 0;
        // Only a positive inset is stored, so without one the data carry the last known width
        // beside a false flag.
        if (isHaveLiuHai) liuHaiWidthPixel = x;
        lastOrientation = orientation;
        // An inset of 90 pixels on a device 2400 wide with a design 1920 wide gives 90 * 0.8 = 72
        // UI units.
        data = new BangsData(orientation, isHaveLiuHai, liuHaiWidthPixel * CCanvas.uiScreenRatio0.x, liuHaiWidthPixel);
        CLog.i(tag, $"刘海状态发送..safeArea={Platform.SafeArea}.....{data}", false);
        if (!isHaveLiuHai) return;

        try
        {
            // Walks over a copy, because a callback may add or remove listeners while the round is
            // running.
            if (only != null) Tell(only);
            else foreach (RegisterUI one in go_dataDic.Values.ToArray())
                Tell(one);
        }
        catch (Exception e)
        {
            CLog.Ex(tag, "UI适配异常", e);
        }
        if (only == null) go_dataDic = go_dataDic.Where(pair => pair.Key != null).ToDictionary();
    }
}
