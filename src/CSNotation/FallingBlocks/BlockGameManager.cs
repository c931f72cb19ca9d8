using com.quorble.BGT;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using StageEngine;
using Listener = WaterfallFlow.EventTriggerListener;

namespace CSNotation;

/// <summary>
/// Stands on the scroll view of a <see cref="BlockStream"/>'s keyboard: sounds the keys, judges their timing against the notes that
/// the stream announces, and hands the screen's commands on to it.
/// </summary>
public abstract partial class BlockGameManager<T> : WaterfallFlow.Singleton<T>, IBeginDrag, IEndDrag where T : BlockGameManager<T>
{
    const float BaseNoteWidth = 40, SecondsAfterDrag = 2;

    /// <summary>Set by the template.</summary>
    public BlockStream _waterfallFlowMoved;

    /// <summary>The keyboard is to follow the notes.</summary>
    bool isMove = true;
    /// <summary>A press enters its key first; both sound as one.</summary>
    (int Frame, int Pitch) justSounded;
    readonly List<SceneObject> touchedKeys = [];

    BlockStream Stream => _waterfallFlowMoved;

    protected override void OnCreated()
    {
        foreach (Button key in Object.GetAllInChildren<Button>(true))
        {
            Listener listener = Listener.Get(key.Object);
            (listener.onDown, listener.onUp, listener.onEnter, listener.onExit) = (KeyPressDown, KeyUp, KeyPressEnter, KeyPressExit);
        }
    }

    // Another practice may have given the notes its own instrument since.
    protected override void OnEnabled()
    {
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, 0, 0);
    }

    // A finger never leaves a key that is hidden under it.
    protected override void OnDisabled()
    {
        foreach (SceneObject key in touchedKeys)
            if (key != null) BlockPiano.ShowTouched(key, false);
        touchedKeys.Clear();
    }

    protected override void OnDestroyed() => SharedEngine.Notes.Release(this);

    // The stream

    public void createGame(string bgtPath, string musicPath)
    {
        Stream.initData(bgtPath, musicPath, BaseNoteWidth);
        Stream.onCollisionCallback = onCollisionCallback;
    }

    public void StartGame()
    {
        keyEventList.Clear();
        Stream.startGame();
    }

    public void ReStartGame()
    {
        keyEventList.Clear();
        Stream.restartGame();
    }

    /// <summary>Notes that wait for a key, or for its release, count neither way.</summary>
    public void DropWaitingNotes() => keyEventList.Clear();

    public void PauseGame(bool state)
    {
        if (state) Stream.pauseGame();
        else Stream.resumeGame();
    }

    public void StopGame() => Stream.stopGame();
    public void SwitchHand(int handMode) => Stream.switchHand(handMode);
    public void UpdataContentScale() => Stream.updataContentScale();
    public void ResetBlockScale(float KeyScale) => Stream.resetBlockScale(KeyScale);
    public void EnableMoveAnim(bool enbale) => Stream.isShowMoveAnimtion = isMove = enbale;
    public void SetMoveAnimTimeSpace(int value) => Stream.animTimeSpace = value;
    public void SetGameOverCallback(Action<GameScore> onGameOver) => Stream.onGameOver = onGameOver;
    public int GetHandMode() => Stream.handMode;
    public int CalKeyNum() => Stream.calShowMaxKeyNumber();
    public int KeysOfWidestChord => Stream.KeysOfWidestChord;
    public float GetTotalTime() => Stream.getTotalTime();
    public void Test() => Stream.test();

    public void switchRecognizeMode(int mode)
    {
        // What waits now would be missed long after its block has gone.
        if (mode != Stream.recognizeMode) keyEventList.Clear();
        Stream.recognizeMode = mode;
    }

    // Keys

    /// <summary>Below the lowest pitch for a button that is no key.</summary>
    int PitchOf(SceneObject key) => Stream.Piano.FindPitchByKey(key) + PianoKeys.LowestPitch;

    void Sound(int pitch)
    {
        if (pitch < PianoKeys.LowestPitch || justSounded == (Time.Frame, pitch)) return;
        justSounded = (Time.Frame, pitch);
        MidiToolbox.midiToolbox_playNode([pitch], [127], 0, 0);
    }

    public void KeyPressDown(SceneObject key)
    {
        Stream.Piano.keyPressCallBack?.Invoke(key);
        int pitch = PitchOf(key);
        if (pitch < PianoKeys.LowestPitch) return;
        Touch(key);
        Sound(pitch);
        JudgePress(pitch);
    }

    public void KeyUp(SceneObject key)
    {
        Stream.Piano.KeyUpCallBack?.Invoke(key);
        int pitch = PitchOf(key);
        if (pitch < PianoKeys.LowestPitch) return;
        Release(key);
        MidiToolbox.midiToolbox_stopNode([pitch], [0], 0);
        JudgeRelease(pitch);
    }

    void Touch(SceneObject key)
    {
        if (touchedKeys.Contains(key)) return;
        BlockPiano.ShowTouched(key, true);
        touchedKeys.Add(key);
    }

    void Release(SceneObject key)
    {
        if (touchedKeys.Remove(key)) BlockPiano.ShowTouched(key, false);
    }

    /// <summary>
    /// A finger slides onto the key, which sounds and is not judged. While the keys move it holds the one that it has struck.
    /// </summary>
    public void KeyPressEnter(SceneObject key)
    {
        if (Stream.IsMovingKeys) return;
        Touch(key);
        Stream.Piano.keyPressCallBack?.Invoke(key);
        Sound(PitchOf(key));
    }

    public void KeyPressExit(SceneObject key)
    {
        if (Stream.IsMovingKeys) return;
        Release(key);
        Stream.Piano.KeyUpCallBack?.Invoke(key);
        MidiToolbox.midiToolbox_stopNode([PitchOf(key)], [0], 0);
    }

    // Dragging the keyboard

    public void OnBeginDrag(PointerEvent e)
    {
        if (!isMove) return;
        Tween.Kill(this);
        Stream.pauseMoveAnim();
        Stream.isPlayMoveAnim = false;
    }

    public void OnEndDrag(PointerEvent e) => Tween.Delay(SecondsAfterDrag, recoverAnim, this);

    void recoverAnim() => Stream.isPlayMoveAnim = true;
}
