using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace com.quorble.MusicalNotation;

/// <summary>The workbench of the staff strip: pieces to look at and to hear, a pulse to tap to, a piano and the ear to be judged by.</summary>
public sealed class MusicalNotationGameScene : Component
{
    static readonly string[] Songs = ["minuet", "sunshine", "test74", "piano"];
    static readonly float[] Speeds = [1, 0.75f, 0.5f, 1.25f];
    static readonly Color On = Color.Parse("#FF9F43"), Off = Color.Parse("#33415C");
    /// <summary>Seconds by which a key may be early or late.</summary>
    const float Tolerance = 0.25f;

    public MusicalNotationGamePractice mnGamePractice;
    public MusicalNotationGameLayer mnGameLayer;
    public KeyboardManager piano;
    public Text songName, speedText;
    public Button tapButton;
    public Sprite playSprite, pauseSprite;
    public Image playIcon, metronomeIcon, earIcon;

    int song, speed;
    bool hearsMetronome = true, listens, wasPortrait;
    readonly Dictionary<(int Track, int Beat), HashSet<int>> struck = [];

    protected override void OnCreated()
    {
        wasPortrait = StgUtils.ScreenResolution.isPortrait;
        StgUtils.ScreenResolution.setOrientation(false);
        mnGamePractice.EnableAudioProcess = false;
        MusicalNotationGamePractice.needAudioCallBack = false;
        piano.onKeyDownToPitch = OnKeys;
        mnGameLayer.onTempoTapCallback = ShowTap;
        // A tap counts when the finger comes down, not when it leaves.
        CSAppScripts.EventTriggerListener.Get(tapButton.Object).onPointerDown = (_, _) => mnGameLayer.onTempoTap();
        mnGamePractice.onGameOverEvent = _ => ShowState();
    }

    protected override void OnFirstFrame()
    {
        mnGameLayer.RightBeatColor = Color.Parse("#3DC98A");
        mnGameLayer.WrongBeatColor = Color.Parse("#FF6B6B");
        piano.InitKeyboard(16, 15);
        Load();
    }

    protected override void OnDestroyed()
    {
        MusicalNotationGamePractice.needAudioCallBack = true;
        StgUtils.ScreenResolution.setOrientation(wasPortrait);
    }

    void Load()
    {
        mnGamePractice.Pause();
        mnGamePractice.initUI(48, 17, 200, 0, false, 330, false, true, false);
        mnGamePractice.initData($"{Platform.PackagedFolder}/bgt/{Songs[song]}.bgt");
        mnGamePractice.Reset();
        mnGamePractice.initMIDIPlayer(hearsMetronome, true);
        songName.Value = mnGameLayer.MusicScoreRender.title;
        struck.Clear();
        ShowState();
    }

    void ShowState()
    {
        playIcon.Sprite = mnGameLayer.IsRun == 1 ? pauseSprite : playSprite;
        metronomeIcon.Color = hearsMetronome ? On : Off;
        earIcon.Color = listens ? On : Off;
        speedText.Value = FormattableString.Invariant($"{Speeds[speed]}×");
    }

    public void OnPlay()
    {
        mnGamePractice.PlayOrPause();
        ShowState();
    }

    public void OnMetronome()
    {
        mnGamePractice.TurnMidiMetronomeOn(hearsMetronome = !hearsMetronome);
        ShowState();
    }

    /// <summary>The ear judges in place of the keys.</summary>
    public void OnEar()
    {
        mnGamePractice.EnableAudioProcess = MusicalNotationGamePractice.needAudioCallBack = listens = !listens;
        ShowState();
    }

    public void OnSpeed()
    {
        speed = (speed + 1) % Speeds.Length;
        mnGamePractice.SetSpeed(Speeds[speed]);
        ShowState();
    }

    public void OnNextSong()
    {
        song = (song + 1) % Songs.Length;
        Load();
    }

    public void OnBack() => CSceneManager.BackScene();

    // ---- judging ----

    /// <summary>A tap colours the beat on the pulse that it was judged by.</summary>
    void ShowTap(int result, int pulse)
    {
        int track = mnGameLayer.CurTrackIndex;
        TrackRender render = mnGameLayer.getTrackRender(track);
        float at = render.tempoWidthOffsetArr[pulse];
        int beat = Array.FindLastIndex(render.beatWidthOffsetArr, offset => offset <= at + 0.01f);
        if (beat >= 0) mnGameLayer.changeBeatNodeColor(result, beat, track, false);
    }

    /// <summary>A key that is written about now colours its beat, at once when all its notes are struck.</summary>
    void OnKeys(int[] pitches)
    {
        if (mnGameLayer.IsRun != 1) return;
        foreach (int pitch in pitches)
            if (!Strike(mnGameLayer.CurTrackIndex, pitch) && mnGameLayer.CombineFlag) Strike(mnGameLayer.CombineTrackIndex, pitch);
    }

    bool Strike(int track, int pitch)
    {
        float now = mnGameLayer.CurPlayTime;
        int current = mnGameLayer.GetCurBeatIndex(track);
        for (int i = Math.Max(0, current - 1); i <= mnGameLayer.GetNextBeatIndex(track); i++)
        {
            BeatRender beat = mnGameLayer.GetBeatRender(track, i);
            if (MathF.Abs(beat.beatOffsetTime - now) > Tolerance || beat.pitchArr == null || Array.IndexOf(beat.pitchArr, pitch) < 0) continue;
            if (!struck.TryGetValue((track, i), out HashSet<int> keys)) struck[(track, i)] = keys = [];
            keys.Add(pitch);
            if (keys.Count == beat.pitchArr.Length) mnGameLayer.changeBeatNodeColor(5, i, track, false);
            return true;
        }
        return false;
    }
}
