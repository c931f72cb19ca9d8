using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Turns the screen for the question bank and opens the script's panel, which does the rest.</summary>
public sealed class QuestionBankScene : Component
{
    const string Timer = "QuestionBankScene";
    const int MostTicks = 3;
    const float SecondsToTurn = 0.5f;

    // Shared with the loading screen and the scripts
    public static int QuestionType, mockType, questionBankId, exam_type, exam_end_time;
    public static string mock_id, questionString = "";

    static QuestionBankScene() => FrameLoop.Beginning += () =>
    {
        QuestionType = mockType = questionBankId = exam_type = exam_end_time = 0;
        (mock_id, questionString) = (null, "");
    };

    public float standard_width = 1334, standard_height = 750;
    [NotCopied] public CanvasScaling canvasScalerTemp;
    [NotCopied] public Vector2 realScaleResolution;

    protected override void OnFirstFrame()
    {
        FitCanvas();
        int ticks = 0;
        Routine turning = null;
        turning = Every(0.4f, () =>
        {
            if (++ticks < MostTicks && !ScreenResolution.CheckOrientation()) return;
            StopRoutine(turning);
            PanelManager.ShowPanel("QuestionBankNewPanel", Transform);
        });
    }

    /// <summary>A tablet stays as it is held. Any other device is turned upright, which takes it a moment.</summary>
    void FitCanvas()
    {
        if (PlatformUtil._isIpad)
        {
            MatchWidth(standard_width, standard_height);
            return;
        }
        ScreenResolution.setOrientation(true);
        CLog.E(Timer, "setOrientation设置后屏幕：" + Platform.Orientation);
        After(SecondsToTurn, FitTurnedCanvas);
    }

    void FitTurnedCanvas()
    {
        ScreenResolution.SetRealAppropriateResolution();
        CLog.E(Timer, "SetRealAppropriateResolution设置后：" + Platform.Orientation);
        if (!ScreenResolution.isPortrait) MatchWidth(1920, 1080);
    }

    void MatchWidth(float width, float height)
    {
        CanvasScaling scaler = Object.GetInParents<CanvasScaling>();
        (scaler.ReferenceSize, scaler.Mode, scaler.Match) = (new Vector2(width, height), ScaleMode.Match, 0);
    }

    /// <summary>Fits the standard size into the screen: by its width on a narrower one, else by its height.</summary>
    public void Adaptive()
    {
        float shape = (float)ScreenResolution.originalWidth / ScreenResolution.originalHeight;
        bool isNarrow = shape < standard_width / standard_height;
        canvasScalerTemp = SceneObject.FindComponent<CanvasScaling>();
        canvasScalerTemp.Match = isNarrow ? 0 : 1;
        realScaleResolution = isNarrow ? new(standard_width, standard_width / shape) : new(shape * standard_height, standard_height);
    }

    protected override void OnDestroyed()
    {
        GC.Collect();
        ScreenResolution.SetRealAppropriateResolution();
        CDelay.Delay(SecondsToTurn).onDelayCallback = _ => ScreenResolution.SetRealAppropriateResolution();
    }
}
