/*
 * Plays the score of the current scene and keeps the teacher's figure and effects in step with it.
 * A pitch scene runs the MIDI player beside a timer for its end; a rhythm scene runs a coroutine
 * that strikes beat after beat. Init binds the objects, Reset must then hand over a scene, and
 * after that BgtPlay and BgtStop alternate, guarded by isPlaying. The caller's callback travels
 * with the routine in playing, so a stop by tap or by Hush ends the score without calling it. Rest
 * and GoOn halt and resume the MIDI player while isPlaying stays true.
 */
using System.Collections;
using com.quorble.BGT.structs;

namespace CrossTheRiver;

/// <summary>The teacher, who plays the scene's score; after the first time a tap starts and stops it.</summary>
public sealed class CrossTheRiverNpc
{
    const string tag = "CrossTheRiverNpc";

    public UiRect root;
    public bool isPlaying, isCanStop;
    /// <summary>Seconds played until the last stop.</summary>
    public float bgtCurrTime;
    UiRect effect_bg, effect_stars;
    CrossTheRiverScene _scene;
    Figure anim;
    /// <summary>The score, to its end.</summary>
    Routine playing;
    /// <summary>
    /// Two different clocks: bgtStartTime is compared with Time.RealNow, lastPressTime with
    /// Time.Now.
    /// </summary>
    double bgtStartTime, lastPressTime;

    public void Init(UiRect root)
    {
        this.root = root;
        (effect_bg, effect_stars) = (root.Part("role/effect_bg"), root.Part("effect_stars"));
        anim = root.Object.GetInChildren<Figure>(true);
        root.Object.Active = true;
        effect_bg.Object.Active = false;
        root.Get<Button>().Clicked.Add(OnTap);
    }

    public void Reset(CrossTheRiverScene _scene)
    {
        // Must come before _scene is replaced, because BgtStop reads the old scene's gameType to
        // decide whether the MIDI player has to be stopped.
        Hush();
        this._scene = _scene;
        root.SetParent(_scene.root, false);
        bgtCurrTime = 0;
    }

    /// <summary>Stops whatever is being played, and tells nobody.</summary>
    public void Hush()
    {
        if (isPlaying && root != null) BgtStop(null);
    }

    /// <summary>Its end is awaited; whoever left the game awaits it no more.</summary>
    bool IsInTune => playing is { IsDone: false } && _scene.gameType == EGameType.e01_pitch;

    /// <summary>Under another screen the tune waits, as its end does.</summary>
    public void Rest()
    {
        if (!IsInTune) return;
        bgtCurrTime = (float)(Time.RealNow - bgtStartTime);
        CrossTheRiverData.MidiPlayer_stop();
    }

    public void GoOn()
    {
        if (!IsInTune) return;
        // Moves the start forward by the length of the pause: halted after 4 seconds and resumed
        // at clock 100, the start becomes 96, so the next stop again measures played time.
        bgtStartTime = Time.RealNow - bgtCurrTime;
        CrossTheRiverData.MidiPlayer_startAtTime(bgtCurrTime);
    }

    void OnTap()
    {
        // A tap dropped here leaves lastPressTime alone, but one refused by the state test below
        // still opens a new window of 0.2 seconds.
        if (Time.Now - lastPressTime < 0.2f) return;
        lastPressTime = Time.Now;
        if (!isCanStop || _scene.o_gameState is EGameState.e06_roleJump or EGameState.e07_gameEnd) return;
        if (isPlaying) BgtStop(null); else BgtPlay(true, null);
    }

    public void BgtPlay(bool isCanStop, Action callback)
    {
        // A second start is refused, and its callback is not kept.
        if (isPlaying)
        {
            CLog.E(tag, "MidiPlayer_startAtTime....正在播放bgt.....");
            return;
        }
        if (CrossTheRiverData.isShowLog) CLog.i(tag, $"播放.bgt.开始.............{isCanStop}");
        (this.isCanStop, bgtCurrTime, bgtStartTime, isPlaying) = (isCanStop, 0, Time.RealNow, true);
        effect_bg.Object.Active = true;
        effect_stars.Object.Active = false;
        anim.SetAnimation("correct", true);
        if (_scene.gameType == EGameType.e02_rhythm)
        {
            playing = root.StartRoutine(IPlayBgtDuration(callback));
            return;
        }
        CrossTheRiverData.MidiPlayer_startAtTime(bgtCurrTime);
        playing = root.After(_scene.data.useBgtTime - bgtCurrTime, () => BgtStop(callback));
    }

    IEnumerator IPlayBgtDuration(Action callback)
    {
        foreach (BeatRender beat in _scene.data.beatRenderArr)
        {
            MusicPool.PlayMusic(MusicPool.GetMusicKey(beat.duration), 1, beat.beatTime, false, null);
            // Waiting out the beat's own beatTime makes the whole run as long as the sum of the
            // beats; no MIDI player is involved.
            yield return Wait.Seconds(beat.beatTime);
        }
        BgtStop(callback);
    }

    public void BgtStop(Action callback)
    {
        if (!isPlaying || root == null)
        {
            CLog.E(tag, "没有播放.......");
            return;
        }
        if (CrossTheRiverData.isShowLog) CLog.i(tag, $"播放.bgt..停止............{isCanStop}");
        // Without this, the timer of a score stopped by a tap would later cut off the next one and
        // run the old callback.
        root.StopRoutine(playing);
        if (_scene.gameType == EGameType.e01_pitch) CrossTheRiverData.MidiPlayer_stop();
        (isPlaying, isCanStop, bgtCurrTime) = (false, true, (float)(Time.RealNow - bgtStartTime));
        effect_bg.Object.Active = false;
        CrossTheRiverAssetManage.PlayEffect(effect_stars, effect_bg.Position, 1);
        effect_stars.SetParent(root, true);
        anim.SetAnimation("idle", true);
        // Comes last, so that a callback which starts the score again finds isPlaying already
        // false.
        callback?.Invoke();
    }
}
