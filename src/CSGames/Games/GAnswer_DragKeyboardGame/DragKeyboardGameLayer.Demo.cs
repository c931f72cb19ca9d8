using System.Collections;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Midi;

namespace CSGames;

// What the layer offers besides its questions: a run of lights over a whole keyboard, and a score with its metronome.
public sealed partial class DragKeyboardGameLayer
{
    const int MiddleC = 60, LastLitKey = 83, LitKeys = 24, FirstWhiteKey = 23, WhiteKeys = 14;

    public int startKeyIndex = MiddleC;
    /// <summary>Seconds for the whole run of lights.</summary>
    public float voiceTime = 6;
    public float spaceHeight = 60, curPlayTime;
    public bool enableMIDIPlay;
    [NotCopied] public bool isMetronomeOn { get; private set; }

    IntPtr musicScoreRenderPtr;
    int trackNum;

    public IEnumerator ShowHighLight()
    {
        keyboardObj.Active = true;
        KeyboardManager keyboard = keyboardObj.Get<KeyboardManager>();
        keyboard.InitKeyboard(FirstWhiteKey, WhiteKeys);
        for (int pitch = startKeyIndex; pitch <= LastLitKey; pitch++)
        {
            if (pitch > MiddleC) keyboard.OnClearLightKey(pitch - 1);
            keyboard.OnLightKeyForPitch(pitch);
            yield return Wait.Seconds(voiceTime / LitKeys);
        }
        successObj.Active = true;
        yield return Wait.Seconds(5);
        _onResultCallback(0, 0, 0, 0, 0, ResultMode.PostAndLeave, "", "", -1, 0);
    }

    public void initData(string bgtPath)
    {
        if (!File.Exists(bgtPath)) bgtPath = Platform.PackagedFolder + "/bgt/demo.bgt";
        RenderInfor layout = new()
        {
            baseNoteWidth = 100,
            type = 1,
            spaceHeight = spaceHeight,
            viewWidth = Rect.Size.x,
            viewHeight = Rect.Size.y,
        };
        BGTParse.newBgtRender();
        BGTParse.parse(bgtPath, null);
        trackNum = BGTParse.render(layout, null, null, -1, 1).trackNum;
        musicScoreRenderPtr = BGTParse.currentMSRenderPtr();
    }

    /// <summary>At first only the metronome sounds; its track follows the score's own.</summary>
    public void initMIDIPlayer()
    {
        MidiPlayer.createWithMSRender(musicScoreRenderPtr, SoundFonts.Default);
        _turnOffAllTrack();
        turnOnMetronome();
    }

    public void _playMIDI()
    {
        if (enableMIDIPlay) MidiPlayer.startAtTime(curPlayTime);
    }

    public void _stopMIDI() => MidiPlayer.stop();
    public void _setMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);
    public void _turnOnTrack(int track) => MidiPlayer.turnOnTrack(track);
    public void _turnOffTrack(int track) => MidiPlayer.turnOffTrack(track);
    public void turnOnMetronome() => _turnMetronomeOn(true);
    public void turnOffMetronome() => _turnMetronomeOn(false);

    public void _turnOnAllTrack()
    {
        for (int track = 0; track < trackNum; track++) _turnOnTrack(track);
    }

    public void _turnOffAllTrack()
    {
        for (int track = 0; track < trackNum; track++) _turnOffTrack(track);
    }

    public void _turnMetronomeOn(bool isOn)
    {
        isMetronomeOn = isOn;
        if (isOn) _turnOnTrack(trackNum);
        else _turnOffTrack(trackNum);
    }
}
