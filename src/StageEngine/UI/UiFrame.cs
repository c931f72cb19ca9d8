namespace StageEngine;

/// <summary>Hangs the UI into the frame: fingers and keys first, tweens, then scroll views and layouts after all callbacks.</summary>
internal static class UiFrame
{
    internal static void Attach(FrameLoop loop)
    {
        Canvas.Reset();
        ScrollView.Reset();
        PointerDispatcher.Reset();
        Layout.Reset();
        Touches.Reset();
        Keys.Reset();
        Tween.Reset();
        DevGui.Reset();
        Platform.ScreenChanged += Canvas.FitAll;
        loop.Pointer += BeforeCallbacks;
        loop.Tweens += Tween.StepAll;
        loop.LateUi += AfterCallbacks;
    }

    static void BeforeCallbacks()
    {
        Canvas.FitAll();
        Touches.BeginFrame();
        Keys.BeginFrame();
        if (PointerDispatcher.Current is { } dispatcher) dispatcher.Step();
    }

    static void AfterCallbacks()
    {
        Canvas.FitAll();
        ScrollView.StepAll();
        Layout.RebuildQueued();
        DevGui.RunPass();
    }
}
