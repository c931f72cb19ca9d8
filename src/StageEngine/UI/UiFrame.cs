namespace StageEngine;

/// <summary>Hangs the UI into the frame: fingers and keys first, tweens, then scroll views and layouts after all callbacks.</summary>
internal static class UiFrame
{
    /// <summary>Meshes built since the start; moving things must not raise it.</summary>
    internal static int MeshRebuilds;

    // Nothing else is sure to run before the first frame.
#pragma warning disable CA2255
    [System.Runtime.CompilerServices.ModuleInitializer]
    internal static void Hang()
    {
        FrameLoop.Beginning += Reset;
        FrameLoop.Pointer += BeforeCallbacks;
        FrameLoop.Tweens += Tween.StepAll;
        FrameLoop.LateUi += AfterCallbacks;
    }
#pragma warning restore CA2255

    static void Reset()
    {
        Canvas.Reset();
        ScrollView.Reset();
        PointerDispatcher.Reset();
        Layout.Reset();
        Touches.Reset();
        Keys.Reset();
        Tween.Reset();
        Platform.ScreenChanged += Canvas.FitAll;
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
    }
}
