/*
 * Moves the judge line and the green box over the page in time with the score, and starts and
 * stops the sound with them. Play sets isRun; from then on OnFrame advances the clock,
 * _moveAndCollision goes on to the next beat when the current one is over, and OnLateFrame places
 * both markers from the beat indices and the clock. The sound holds the same clock, whose time
 * setJudgeLineNode sets to the start of a chosen beat. LoadSound reads msRender, so the score must
 * be stored before it runs.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// The judge line's way over the page, and the sound that it follows.
public sealed partial class StaveVerticalLayer
{
    const float GlideSeconds = 0.3f, BoxWidth = 30, JudgeLineWidth = 4;

    public delegate void StaveEvent();

    /// <summary>The page that the ear's answers go to.</summary>
    public static StaveVerticalLayer staveLayer;

    /// <summary>
    /// Both are raised after isRun has gone to 0, so a listener finds the run already stopped.
    /// </summary>
    [NotCopied] public StaveEvent onStavePauseEvent, onStavePlayEndEvent;
    /// <summary>Beat and line under the judge line, and those of the green box.</summary>
    [NotCopied] public int isRun, curBeatIndex, curLineIndex, selectedBeatIndex, selectedLineIndex;
    /// <summary>
    /// Set when the last beat ends. Play then begins again at beat 0, unless a tap has cleared it
    /// and chosen a beat.
    /// </summary>
    [NotCopied] public bool isGameOver;
    [NotCopied] public float speedValue = 1;

    [NotCopied] readonly StripClock clock = new();
    [NotCopied] readonly StripEar ear = new();
    [NotCopied] readonly FretLights lights = new();
    [NotCopied] readonly StripSound sound;
    [NotCopied] readonly TabAudio audio;
    SceneObject selectedNode, judgeLineNode;

    public StaveVerticalLayer()
    {
        sound = new StripSound(clock);
        audio = new TabAudio(sound, ear);
    }

    public float curPlayTime => clock.Time;
    StripSound ISounding.Sound => sound;
    public bool isMetronomeOn => sound.IsMetronomeOn;
    public void addAudioTrackName(string audioPath, TrackAudioType trackAudioType) => audio.addAudioTrackName(audioPath, trackAudioType);
    public void clearAllTracks() => audio.clearAllTracks();
    public void _turnMetronomeOn(bool flag) => sound.TurnMetronome(flag);

    void LoadSound()
    {
        // The static audioCallBack reaches the page through this field, so the page loaded last
        // gets the answers.
        staveLayer = this;
        SharedEngine.Scores.Claim(this);
        sound.HeadTime = BGTParse.getHeadMeasureTime(msRender, 1);
        audio.Open(audioCallBack);
        sound.LoadMidi(BGTParse.currentMSRenderPtr(), msRender.trackNum);
    }

    protected override void OnDestroyed()
    {
        sound.Release();
        ear.Release();
        SharedEngine.Scores.Release(this);
    }

    public void startAudioProcess()
    {
        StripEar.Listen(audioCallBack);
        audio.resetAudioES();
        audio.reseuAudioTrackSlient(isListening: false);
    }

    /// <summary>
    /// Reads just status and reserve, which it takes as a beat index. _beatOfIndex gives null for
    /// an index outside the score or a line out of view, and that null is handed on.
    /// </summary>
    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (staveLayer != null) CCBeatNode.ShowStatus(staveLayer._beatOfIndex(reserve), status);
    }

    public void setBackAudioEnable(bool enable)
    {
        sound.EnableBacking(enable);
        ChooseWhatSounds();
    }

    /// <summary>
    /// The factor scales the clock in OnFrame as well as the MIDI player, so line and notes keep
    /// one pace. At 0.8 ChooseWhatSounds passes true to TurnAllTracks; at 1 with the backing on it
    /// passes false.
    /// </summary>
    public void SetSpeed(float speed)
    {
        speedValue = speed;
        MidiPlayer.setSpeed(speed);
        ChooseWhatSounds();
    }

    /// <summary>The recordings where they can be played, else the score itself.</summary>
    void ChooseWhatSounds() => sound.TurnAllTracks(speedValue != 1 || !sound.IsBackingOn);

    public void Play()
    {
        if (!IsLoaded) return;
        // Without a judge line no beat has been chosen yet. isRun is 0 here, as it is after the
        // end of a score, so Reset does not call back into Play.
        if (isGameOver || judgeLineNode == null) Reset();
        _moveLineToTop(curLineIndex);
        isRun = 1;
        sound.PlayMidi();
        MidiPlayer.setSpeed(speedValue);
        if (speedValue == 1) sound.PlayBacking();
    }

    public void Pause()
    {
        isRun = 0;
        sound.Stop();
    }

    /// <summary>A running score goes on from its start.</summary>
    public void Reset()
    {
        if (!IsLoaded) return;
        isGameOver = false;
        _moveLineToTop(0);
        GoTo(0);
        if (isRun == 0) return;
        // The sound is stopped and started again after GoTo has set the clock back, so that it
        // does not run on from the old place.
        Pause();
        Play();
    }

    void GoTo(int beat)
    {
        setSelectedBeat(beatOfLineIndexArr[beat], beat);
        setJudgeLineNode(beatOfLineIndexArr[beat], beat);
    }

    protected override void OnFrame()
    {
        if (isRun == 0) return;
        clock.Advance(Time.Delta * speedValue);
        _moveAndCollision();
        // The line above may have ended the score, so isRun is asked again before the sound goes
        // on.
        if (isRun == 1) sound.Step();
    }

    /// <summary>
    /// Goes on by one beat at most in a frame; after a long frame the next ones catch up. A beat
    /// that starts at 1.5 and lasts 0.5 is left once the clock reaches 2.0.
    /// </summary>
    void _moveAndCollision()
    {
        ref BeatRender beat = ref Track.beatRenderArr[curBeatIndex];
        if (clock.Time < beat.beatOffsetTime + beat.beatTime) return;
        int next = curBeatIndex + 1;
        if (next == Track.beatRenderLength)
        {
            CLog.i(tag, "game over");
            (isRun, isGameOver) = (0, true);
            onStavePlayEndEvent?.Invoke();
            return;
        }
        if (FretLights.CanShow(Track))
        {
            if (beat.isEmpty != 1) lights._turnOnBeatRenderLight(Track, next, false);
            lights._findAndTurnOnNextBeatToFlash(Track, next + 1);
        }
        // Compared before curLineIndex is overwritten below; the other way round the page would
        // not glide to the new line.
        if (beatOfLineIndexArr[next] != curLineIndex) _moveLineToTop(beatOfLineIndexArr[next]);
        (curLineIndex, curBeatIndex) = (beatOfLineIndexArr[next], next);
        setSelectedBeat(curLineIndex, next);
    }

    void _moveLineToTop(int line)
    {
        // Stops at the page's end: with 2000 of content in a view of 800, a line at 500 gives 501
        // and one at 1500 gives 1200. A page shorter than the view stays at 0.
        float y = MathF.Min(MathF.Max(0, staveContentHeight - scrollViewHeight), lineRenderArr[line].offsetY + 1);
        // A fling or an older glide still under way would pull against the new one.
        scrollViewObj.StopMovement();
        Tween.Kill(scrollContentObj.Rect);
        Tween.MoveAnchoredY(scrollContentObj.Rect, y, GlideSeconds);
    }

    // The box and the judge line

    /// <summary>A run goes on from there.</summary>
    public void setJudgeLineNode(int lineIndex, int beatIndex)
    {
        (curLineIndex, curBeatIndex) = (lineIndex, beatIndex);
        clock.Time = Track.beatRenderArr[beatIndex].beatOffsetTime;
        if (judgeLineNode == null) judgeLineNode = NewMarker(nameof(judgeLineNode), JudgeLineWidth, Color.black);
    }

    /// <summary>Puts the box on a beat, and pushes a wide line so that the beat is seen.</summary>
    public void setSelectedBeat(int lineIndex, int beatIndex)
    {
        (selectedLineIndex, selectedBeatIndex) = (lineIndex, beatIndex);
        if (selectedNode == null) selectedNode = NewMarker(nameof(selectedNode), BoxWidth, Color.green.WithAlpha(0.2f));

        CCStaveCell cell = cells[lineIndex];
        if (cell == null || !IsWide(cell.lineRender)) return;
        float x = Track.beatRenderArr[beatIndex].beatOffsetWidth + renderInfor.detMargin, step = 0.8f * renderInfor.viewWidth;
        float leftmost = maxCellOffset(cell.lineRender.lineWidth);
        // With a view of 1000, a margin of 15 and a line of 1500, a beat at x = 900 asks for -800
        // but gets the limit of -530. A beat hidden on the left is put two margins from the edge.
        if (x + cell.ScrollX > step) Tween.MoveAnchoredX(cell.scrollContent.Rect, MathF.Max(cell.ScrollX - step, leftmost), GlideSeconds);
        else if (x + cell.ScrollX <= 0) cell.scrollContent.setPositionX(2 * renderInfor.detMargin - x);
    }

    SceneObject NewMarker(string name, float width, Color color)
    {
        SceneObject marker = JudgedStrip.NewBox(width, stringContentHeight, color);
        marker.Name = name;
        marker.setAnchorsPoint(new Vector2(0, 1));
        scrollContentObj.addChild(marker);
        return marker;
    }

    protected override void OnLateFrame()
    {
        if (selectedNode != null) selectedNode.setPosition(PlaceOf(selectedLineIndex, selectedBeatIndex) + new Vector2(BoxWidth / 2, 0));
        if (judgeLineNode == null) return;
        ref BeatRender beat = ref Track.beatRenderArr[curBeatIndex];
        // Share of the beat that has passed: a beat from 2.0 lasting 0.5 gives 0.5 at 2.25. The
        // clamp keeps the line inside its beat when the clock has run past the end.
        float played = Math.Clamp((clock.Time - beat.beatOffsetTime) / beat.beatTime, 0, 1);
        judgeLineNode.setPosition(PlaceOf(curLineIndex, curBeatIndex) + new Vector2(played * beat.beatWidth, 0));
    }

    /// <summary>Where a beat begins on the page, in the middle of its line's strings.</summary>
    Vector2 PlaceOf(int lineIndex, int beatIndex)
    {
        ref LineRender line = ref lineRenderArr[lineIndex];
        float pushed = cells[lineIndex] == null ? 0 : cells[lineIndex].ScrollX;
        // The height is counted up from the line's lower edge: offset 100, height 200, bottom 20,
        // lyrics 30 and strings 132 give -300 + 50 + 66 = -184.
        return new Vector2(
            Track.beatRenderArr[beatIndex].beatOffsetWidth + renderInfor.detMargin + pushed,
            -line.offsetY - line.lineHeight + line.bottomHeight + line.lyricsHeight + stringContentHeight / 2);
    }
}
