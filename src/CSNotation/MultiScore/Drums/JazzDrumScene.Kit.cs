using com.quorble.Audio;
using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using StageEngine;
using CSAdapter;
using StgUtils;

namespace MultiScore;

// The kit: whether it is there, what is played on it, and the click to play to.
public sealed partial class JazzDrumScene
{
    const string HelpPage = "/Pelloran/h5/index.html#/drumConnectExamples";
    static readonly Color Downbeat = Color.Parse("FF0707"), OtherBeat = Color.Parse("46D723");

    [TemplateField] MidiUsbControl usbControl;
    [TemplateField] Image circleEffectImage;

    readonly DrumHits hits = new();
    /// <summary>Names of what is plugged in; nobody can tell a kit from a keyboard.</summary>
    readonly HashSet<string> kits = [];

    static long Now => (long)(Time.Now * 1000);

    protected override void OnEnabled()
    {
        (usbControl.midiOutputDeviceAttached, usbControl.midiOutputDeviceDetached) = (MidiOutputDeviceAttached, MidiOutputDeviceDetached);
        usbControl.onMidiNoteOn += OnUsbControlMidiNoteOn;
        usbControl.onMidiNoteOff += OnUsbControlMidiNoteOff;
    }

    protected override void OnDisabled()
    {
        usbControl.midiOutputDeviceAttached = usbControl.midiOutputDeviceDetached = null;
        usbControl.onMidiNoteOn -= OnUsbControlMidiNoteOn;
        usbControl.onMidiNoteOff -= OnUsbControlMidiNoteOff;
    }

    // Plugging in

    static bool IsNetworkPort(string name) => name.Contains("网络", StringComparison.Ordinal);

    void MidiOutputDeviceAttached(string name)
    {
        if (IsNetworkPort(name) || !kits.Add(name)) return;
        tipPanel.Active = false;
        TellOfKit(name, "已插入");
    }

    void MidiOutputDeviceDetached(string name)
    {
        if (IsNetworkPort(name) || !kits.Remove(name)) return;
        TellOfKit(name, "已断开连接");
        // It may be the one that is played.
        if (_isPlaying && !IsListenMode) Pause();
    }

    void TellOfKit(string name, string news) =>
        PanelManager.ShowToast(1, PlatformUtil.isAndroid() ? "OTG设备" + news : $"OTG设备[{name}]{news}", Object);

    /// <summary>True when there is none, and the learner has been told so.</summary>
    bool AskForKit() => tipPanel.Active = kits.Count == 0;

    public void onTipCloseClick() => tipPanel.Active = false;
    public void onTipDetailClick() => NativeBridgeHelper.OpenURL(CommParameterAdapter.WebHost.TrimEnd('/') + HelpPage);

    // Playing

    void OnBeatCollisionCallback(AudioEvent due, int[] pitchArr)
    {
        int[] drums = [.. pitchArr.Where(JazzDrumKeyMap.IsInKit)];
        if (drums.Length > 0 && hits.Expect(Now, due.beatIndex, drums)) ShowHit(due.beatIndex);
    }

    void OnUsbControlMidiNoteOn(MidiUsbControl.MidiNoteMessage message)
    {
        CLog.i(tag, "note on " + message);
        // A section may begin with a stroke, which can come before the count-in is over.
        if (!_isPlaying) return;
        int completed = hits.Hit(Now, JazzDrumKeyMap.Instance.getPitchMap(message.note));
        if (completed >= 0) ShowHit(completed);
    }

    void OnUsbControlMidiNoteOff(MidiUsbControl.MidiNoteMessage message) => CLog.i(tag, "note off " + message);

    void ShowHit(int microBeat)
    {
        int count = Layer.getBeatIndexWithMicroBeatIndex(microBeat, out int[] tracks, out int[] voices, out int[] beats);
        for (int i = 0; i < count; i++)
            Layer.changeBeatNodeColor(1, tracks[i], voices[i], beats[i], microBeat, false, Layer.LineOf(microBeat), false);
    }

    /// <summary>A line that comes back into view shows what was hit in it.</summary>
    void ShowHitAgain(int track, int beat, SceneObject node)
    {
        float time = Layer.getBeatRender(track, beat).beatOffsetTime;
        int microBeat = RowSearch.NearestTo(Layer.getTrackRender(track).microBeatTimeOffsetArr, time);
        if (hits.playStatusDict.GetValueOrDefault(microBeat, DrumHits.NotHit) != DrumHits.NotHit)
            Layer.changeBeatNodeObjColor(node, 1, false);
    }

    void OnTempoCollisionCallback(int index, int[] datas)
    {
        bool isDownbeat = index % FirstMeasure.numerator == 0;
        if (_tempoFlag) MidiToolbox.midiToolbox_playNode([isDownbeat ? 76 : 71], [127], ClickTrack, -1);
        Tween.Kill(circleEffectImage);
        Tween.Kill(circleEffectImage.Transform);
        (circleEffectImage.Color, circleEffectImage.Transform.LocalScale) = (isDownbeat ? Downbeat : OtherBeat, Vector3.one);
        Tween.Scale(circleEffectImage.Transform, 2.5f, 0.3f);
        Tween.Color(circleEffectImage, Color.white.WithAlpha(0), 0.3f);
    }
}
