using com.quorble.Midi;

namespace DravikMusical;

/// <summary>The part is null when a finger is lifted over none.</summary>
public delegate void TouchFingerEvent(Transform part, TouchFinger finger);
public delegate void TouchFingerGesture(Transform[] parts, TouchFinger[] fingers);

/// <summary>A 3D instrument: it tells which of its parts the fingers touch, and outlines those that the child should try.</summary>
/// <param name="loudTrack">The score's track that is set to volume 100, if any.</param>
public abstract class Musical(EMusicalType kind, int bank, int preset, int? loudTrack = 0) : AbMusical
{
    protected const float Reach = 100;
    protected static readonly Color Yellow = new(1, 0.92f, 0.016f);

    [NotCopied] public Camera curCamera;
    public int layerMask = 1 << 3;
    public List<Transform> Keys = [];
    public TranslateClamp clampInfo;
    /// <summary>Outlined until the first touch.</summary>
    public Transform highLightArea;

    public event TouchFingerEvent OnStageFingerDown, OnStageFingetTap, OnStageFingerUp;
    public event TouchFingerGesture OnStageFingerDrag;

    TouchInput input;
    /// <summary>The synthesiser's track with this instrument's sound: 1, unless others stand on the stage too.</summary>
    int ownTrack;
    /// <summary>The file of its tune.</summary>
    protected string Score { get; private set; }

    // What an instrument writes

    /// <summary>Each time it is shown, once its sound is set up.</summary>
    protected virtual void StartUp() { }
    /// <summary>It has spun in and stands still.</summary>
    public virtual void OnArrived() { }
    protected virtual void Press(Transform part, TouchFinger finger) { }
    protected abstract void Lift(Transform part, TouchFinger finger);
    protected virtual void Drag(Transform[] parts, TouchFinger[] fingers) { }

    // Life

    protected override void OnEnabled()
    {
        VirtualMusical stage = VirtualMusical.Instance;
        input = stage.m_touchInput;
        input.FingerDown += OnFingerDown;
        input.FingerUp += OnFingerUp;
        input.FingerTap += OnFingerTap;
        input.Gesture += OnGesture;
        curCamera = stage.curCamera;
        SetHightLighting(highLightArea, true, Yellow);
        foreach (Transform key in Keys) SetHightLighting(key, true, Yellow);

        Score = stage.GetBGTPath(VirtualMusical.dictMusicalTypeBGTFileName.GetValueOrDefault(kind));
        InitMIDIData(Score, stage.soundPath, 0, 0, 0);
        AddTrackByMIDIToolBox(new() { [bank] = preset });
        ownTrack = MidiToolbox.midiToolbox_getTrackCount() - 1;
        if (loudTrack is int track) SetTrackVolume(track, 100);
        OnStageFingerDown += Press;
        OnStageFingerUp += Lift;
        OnStageFingerDrag += Drag;
        StartUp();
    }

    protected override void OnDisabled()
    {
        input.FingerDown -= OnFingerDown;
        input.FingerUp -= OnFingerUp;
        input.FingerTap -= OnFingerTap;
        input.Gesture -= OnGesture;
        OnStageFingerDown -= Press;
        OnStageFingerUp -= Lift;
        OnStageFingerDrag -= Drag;
        DropWaits();
        FreeMIDI();
        ClearHighlight();
    }

    // Touches

    public override void OnFingerDown(TouchFinger finger)
    {
        if (!IsOnPart(finger, out Transform part)) return;
        finger.HasPressed = true;
        if (input.Fingers.Exists(first => finger.IsSecondFingertipOf(first) && IsOnPart(first, out Transform same) && same == part))
        {
            // It rests there like the first.
            finger.Touch(part);
            return;
        }
        OnStageFingerDown?.Invoke(part, finger);
        SetHightLighting(highLightArea, false);
    }

    public override void OnFingerUp(TouchFinger finger) =>
        OnStageFingerUp?.Invoke(IsOnPart(finger, out Transform part) ? part : null, finger);

    public override void OnFingerTap(TouchFinger finger)
    {
        if (IsOnPart(finger, out Transform part)) OnStageFingetTap?.Invoke(part, finger);
    }

    public override void OnGesture(List<TouchFinger> fingers)
    {
        List<Transform> parts = [];
        foreach (TouchFinger finger in fingers)
        {
            finger.Touch(IsOnPart(finger, out Transform part) ? part : null);
            if (finger.Part != null && !parts.Contains(part)) parts.Add(part);
        }
        OnStageFingerDrag?.Invoke([.. parts], [.. fingers]);
    }

    bool IsOnPart(TouchFinger finger, out Transform part)
    {
        part = RayOf(finger).Cast(out RayHit hit, Reach, layerMask) ? hit.Transform : null;
        return part != null && part.IsChildOf(Transform);
    }

    protected List<TouchFinger> HoldingFingers =>
        input.Fingers.FindAll(static finger => finger is { HasPressed: true, IsUp: false });

    protected Ray RayOf(TouchFinger finger) => curCamera.RayThrough(finger.ScreenPosition);

    // Notes

    /// <summary>For 0 seconds means until they are stopped.</summary>
    protected void Sound(int[] pitches, float seconds = 0) => PlayNodeByMidiToolbox(pitches, FullStrength(pitches), ownTrack, seconds);
    protected void Silence(int[] pitches) => StopNodeByMidiToolbox(pitches, FullStrength(pitches), ownTrack);

    static int[] FullStrength(int[] pitches) => Array.ConvertAll(pitches, _ => 127);

    // Outlines

    /// <summary>All outlines share one colour, the last one given. A time above 0 switches this one off again.</summary>
    public void SetHightLighting(Transform part, bool isOn, Color? color = null, float time = 0)
    {
        if (part == null || !isOn && part.Get<SolidOutline>() == null) return;
        part.Object.GetOrAdd<SolidOutline>().Enabled = isOn;
        if (!isOn) return;
        curCamera.OutlineColor = color ?? Color.clear;
        if (time > 0) After(time, () => SetHightLighting(part, false));
    }

    public void ClearHighlight()
    {
        if (highLightArea == null) return;
        foreach (SolidOutline outline in Object.GetAllInChildren<SolidOutline>(true)) outline.Enabled = false;
    }
}
