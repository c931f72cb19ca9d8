using System.Collections;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Turns the screen on request and tells its listeners which side holds, together with the notch.</summary>
public sealed class DeviceScreenUtils : StgSingleton<DeviceScreenUtils>
{
    public readonly record struct ScreenChangeData(int screenOrientation, bool isLiuHaiDevice, float liuHaiWidth, float SafeBottomHeight);

    const string tag = "手机刘海适配组件";
    const int Portrait = 1, LandscapeLeft = 3, LandscapeRight = 4, AutoRotation = 5;

    public bool isHaveLiuHai;
    /// <summary>In pixels.</summary>
    public float liuHaiWidth, SafeBottomHeight;
    Routine checkCoroutine;
    bool isNeedChange;

    event Action<ScreenChangeData> changeEvent;

    protected override void OnCreated() => CheckSafeArea();

    public void CheckSafeArea()
    {
        Rect safe = Platform.SafeArea;
        int width = Platform.ScreenWidth, height = Platform.ScreenHeight;
        isHaveLiuHai = safe.x > 0;
        if (isHaveLiuHai) (liuHaiWidth, SafeBottomHeight) = (safe.x, safe.y);
        CLog.i(tag, $"InitNotch {safe} {width}x{height} notch {(width - safe.width) / 2}x{(height - safe.height) / 2}", false);
        CLog.E(tag, $"isHaveLiuHai={isHaveLiuHai} liuHaiWidth={liuHaiWidth} SafeBottomHeight={SafeBottomHeight}");
    }

    /// <summary>All listeners hear the present side at the end of this frame.</summary>
    public void AddListener(Action<ScreenChangeData> changeEvent)
    {
        this.changeEvent += changeEvent;
        StartRoutine(ReportSoon());
    }

    public void RemoveListener(Action<ScreenChangeData> changeEvent) => this.changeEvent -= changeEvent;

    /// <summary>1 upright, 3 or 4 lying on that side, 5 lying on whichever side the device is turned to.</summary>
    public void SetScreenOrientation(int state)
    {
        if (state == AutoRotation)
        {
            (Platform.AutoRotatesToLandscape, Platform.AutoRotatesToPortrait) = (true, false);
            Platform.Orientation = AutoRotation;
            isNeedChange = true;
            StartCheckCoroutine();
        }
        else if (state is Portrait or LandscapeLeft or LandscapeRight)
        {
            StopCheckCoroutine();
            Platform.Orientation = state;
            Report();
        }
    }

    public void StartCheckCoroutine()
    {
        StopCheckCoroutine();
        checkCoroutine = StartRoutine(Watch());
    }

    public void StopCheckCoroutine()
    {
        if (checkCoroutine != null) StopRoutine(checkCoroutine);
        checkCoroutine = null;
    }

    IEnumerator ReportSoon()
    {
        yield return Wait.EndOfFrame;
        Report();
    }

    IEnumerator Watch()
    {
        yield return Wait.EndOfFrame;
        // The screen follows within one frame, so a turn may show only as another side than the last.
        for (int lastSide = Platform.Orientation; ; lastSide = Platform.Orientation)
        {
            bool hasSettled = Platform.Orientation is LandscapeLeft or LandscapeRight && Platform.Orientation == Platform.DeviceOrientation;
            if (hasSettled && isNeedChange) Report();
            isNeedChange = !hasSettled;
            yield return Wait.Seconds(0.1f);
            isNeedChange |= Platform.Orientation != lastSide;
        }
    }

    void Report()
    {
        try { changeEvent?.Invoke(new ScreenChangeData(Platform.Orientation, isHaveLiuHai, liuHaiWidth, SafeBottomHeight)); }
        catch (Exception e) { CLog.Ex(tag, "UI适配异常", e); }
    }
}
