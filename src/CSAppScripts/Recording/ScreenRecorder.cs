using CSUtils;
using MusicEngine.Recording;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

public enum ScreenRecordingState { Started = 0, Stopped = 1, Failed = 2, Available = 3 }

/// <summary>Films the window with its sound and the microphone, one recording at a time. States are told in a later frame.</summary>
public static class ScreenRecorder
{
    /// <summary>By which scripts and hot-fix modules hear what <see cref="TellDecision"/> tells.</summary>
    public const string PermissionEvent = "onRecordScreenPermissionCallback";

    const int UsualRate = 25;
    static readonly (int Width, int Height) usualSize = (1280, 720);

    static WindowFilm running;
    /// <summary>The recording whose states are still wanted.</summary>
    static object current;
    /// <summary>What the host in front does when it is known whether its round is filmed.</summary>
    static Action waiting;

    static ScreenRecorder() => FrameLoop.Beginning += () =>
    {
        if (running != null) running.Abandon();
        (running, current, waiting, StateChanged) = (null, null, null, null);
        (IsInitialised, State, PreviewPath, Rate) = (false, null, "", UsualRate);
    };

    public static event Action<ScreenRecordingState, string> StateChanged;

    /// <summary>Pictures a second.</summary>
    public static int Rate { get; set; } = UsualRate;
    public static bool IsInitialised { get; private set; }
    public static bool IsRecording => running != null;
    /// <summary>Null before the first recording.</summary>
    public static ScreenRecordingState? State { get; private set; }
    /// <summary>Where the running recording will lie; "" without one.</summary>
    public static string ComingPath => IsRecording ? running.Path : "";
    /// <summary>The last finished film, or "".</summary>
    public static string PreviewPath { get; private set; } = "";
    public static bool IsPreviewAvailable => File.Exists(PreviewPath);

    // Whether a round is filmed is known only after a question to the child. A host that was in the background meanwhile begins it then.

    /// <summary>Runs once, at the next <see cref="TellDecision"/>. Whoever waited before does no more.</summary>
    public static void WaitForDecision(Action goOn) => waiting = goOn;

    public static void StopWaiting() => waiting = null;

    /// <summary>It is known whether the round is filmed. False when nobody has waited for that, and the game begins by itself.</summary>
    public static bool TellDecision()
    {
        Action goOn = waiting;
        waiting = null;
        bool isHeard = CEventManager.Instance.hasRegister(PermissionEvent);
        goOn?.Invoke();
        if (isHeard) CEventManager.Instance.Send(PermissionEvent);
        return goOn != null || isHeard;
    }

    /// <summary>Null when recording is possible here, else what is missing.</summary>
    public static string Initialise()
    {
        IsInitialised = true;
        return Ffmpeg.IsInstalled ? null : FilmWriter.ProgramIsMissing;
    }

    /// <param name="goesOnBehind">Also while another window is in front. Otherwise the film rests then, as what it shows does.</param>
    public static void StartRecording(bool withMicrophone = true, bool goesOnBehind = false)
    {
        if (IsRecording) return;
        (current, PreviewPath) = (new object(), "");
        string path = Take.NewPath();
        (int width, int height) = Size;
        if (FilmWriter.Begin(path, width, height, Rate, withMicrophone, out string refusal) is not { } film)
        {
            Tell(ScreenRecordingState.Failed, refusal);
            return;
        }
        running = WindowFilm.Begin(film, new ScreenReader(width, height), path, goesOnBehind, StopRecording);
        Tell(ScreenRecordingState.Started);
    }

    /// <summary>As the user has set it, turned like the device and with even sides.</summary>
    static (int, int) Size
    {
        get
        {
            (int a, int b) = NativeBridgeHelper.recordingScreenSize is ( >= 16, >= 16) ? NativeBridgeHelper.recordingScreenSize : usualSize;
            (int longer, int shorter) = (Math.Max(a, b) & ~1, Math.Min(a, b) & ~1);
            return Platform.ScreenWidth >= Platform.ScreenHeight ? (longer, shorter) : (shorter, longer);
        }
    }

    /// <summary>For a while in which another screen is in front.</summary>
    public static void Pause()
    {
        if (IsRecording) running.Pause();
    }

    public static void Resume()
    {
        if (IsRecording) running.Resume();
    }

    /// <summary>"Stopped" follows, then "Available" or "Failed".</summary>
    public static void StopRecording()
    {
        if (!IsRecording) return;
        (WindowFilm ended, object recording) = (running, current);
        running = null;
        Tell(ScreenRecordingState.Stopped);
        ended.Finish(error =>
        {
            if (recording != current) return;
            if (error != null) Tell(ScreenRecordingState.Failed, error);
            else
            {
                PreviewPath = ended.Path;
                Tell(ScreenRecordingState.Available);
            }
        });
    }

    /// <summary>Drops a running recording. A stopped one is only forgotten: its file belongs to whoever took the path.</summary>
    public static void Discard()
    {
        if (IsRecording) running.Abandon();
        (running, current, PreviewPath, State) = (null, null, "", null);
    }

    static void Tell(ScreenRecordingState state, string message = "")
    {
        State = state;
        object recording = current;
        FrameLoop.Post(() =>
        {
            if (recording == current) StateChanged?.Invoke(state, message);
        });
    }
}
