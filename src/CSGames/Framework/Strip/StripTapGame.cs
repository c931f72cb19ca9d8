using System.Globalization;
using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>
/// A round on the staff strip: each beat of a score is a picture that scrolls towards a mark, in step with the music. Whoever taps while
/// a picture is under the mark catches it.
/// </summary>
public abstract class StripTapGame : LittleGameBase, IPointerDown
{
    const int PointsForBeat = 10;
    const float StartDelay = 0.2f;

    [TemplateField] protected MusicalNotationGamePractice mnPractice;
    [TemplateField] protected MusicalNotationGameLayer mnLayer;
    [TemplateField] protected Text scoreText;
    [TemplateField] TouchEffect touchEffect;
    [TemplateField] AudioClip catchSound;

    /// <summary>What stands on the beats in view.</summary>
    protected readonly Dictionary<int, SceneObject> customObjDic = [];
    protected int allBeatCount, rightCount;
    protected bool isGaming, isGameEnd;
    BeatRender[] beats = [];
    /// <summary>Rests, and beats that were caught or missed.</summary>
    bool[] isDone = [];
    int firstOpen, lastMissed, hits;
    bool wantsToPlay, isOpening;

    /// <summary>Heard once, before the first start of a material.</summary>
    protected string opening = "";

    /// <summary>In percent, halves to the even neighbour.</summary>
    protected int correctRate => allBeatCount == 0 ? 0 : (int)MathF.Round(rightCount * 100f / allBeatCount);

    // What differs

    /// <summary>What stands on a beat; null leaves the note alone.</summary>
    protected virtual SceneObject MakeNode(in BeatRender beat) => null;
    /// <summary>For how many seconds a beat can be caught. Its sound lies in the middle: a child in time is as often early as late.</summary>
    protected abstract float WindowOf(in BeatRender beat);
    protected virtual void Catch(SceneObject node) { }
    protected virtual void Miss(SceneObject node) { }
    protected virtual void Caught(int beat) { if (customObjDic.GetValueOrDefault(beat) is { } node && node != null) Catch(node); }
    protected virtual void Missed(int beat) { if (customObjDic.GetValueOrDefault(beat) is { } node && node != null) Miss(node); }
    /// <summary>Notes that are tied to the one before share its fate. Elsewhere each has a picture of its own to be tapped.</summary>
    protected virtual bool JoinsTies => false;
    /// <summary>A tap with nothing under the mark.</summary>
    protected virtual void TapInVain() { }
    /// <summary>All that moves by itself, as long as the round runs.</summary>
    protected virtual void SetMoving(bool isMoving) { }
    protected abstract void EndRound();
    /// <summary>Lets the round begin soon, and takes that back.</summary>
    protected virtual void StartSoon() => CallLater(Begin, StartDelay);
    protected virtual void CancelStart() => CancelCalls(Begin);

    // A round

    protected override void OnCreated()
    {
        mnPractice.onGameOverEvent = _ => OnGameOver();
        // Backing tracks belong to the ear, though nobody listens here.
        if (AudioProcess.AudioPtr != 0) return;
        SharedEngine.Ear.Claim(this);
        AudioProcess.create(32000, APMode.APMode_Flow);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        SharedEngine.Ear.Release(this);
    }

    /// <param name="score">Local files.</param>
    protected void LayStrip(string score, string music, float noteWidth, float cursorOffset, bool showsWords, bool showsNotes, float lineSpace = 20)
    {
        CancelStart();
        SetIsHidePauseButton(false);
        (isGaming, isGameEnd, rightCount, hits, firstOpen, lastMissed) = (false, false, 0, 0, 0, -1);
        scoreText.Value = "0";

        mnPractice.initUI(noteWidth, lineSpace, 150, 0, false, cursorOffset, false, true, false);
        CustomNodeDelegate make = (track, beat) => customObjDic[beat] = MakeNode(mnLayer.GetBeatRender(track, beat));
        (mnLayer.OnCustomBeatNodeCreateEvent, mnLayer.OnCustomBeatNodeRemoveEvent) = (make, Forget);
        mnPractice.initData(score);
        mnPractice.EnableAudioProcess = mnPractice.EnableMidiPlay = false;
        mnLayer.changeTrack(0);
        mnPractice.Reset();
        mnPractice.ClearAudioTracks();
        mnPractice.AddAudioTrackPath(music, true);
        mnPractice.EnableBackAudioPlay = true;

        beats = mnLayer.getTrackRender(0).beatRenderArr;
        isDone = [.. beats.Select((beat, i) => beat.isEmpty == 1 || IsTied(i))];
        allBeatCount = beats.Count(beat => beat.isEmpty != 1);

        mnLayer.setEnableScroll(false);
        mnLayer.GetScrollViewNode().getChildByName("Scrollbar Horizontal").Active = false;
        mnLayer.hiddenStringNode(true);
        mnLayer.hiddenCursorNode(true);
        mnLayer.hiddenLyricsNode(!showsWords);
        mnLayer.hiddenBeatNode(!showsNotes);
        mnLayer.hiddenMeasureNode(!showsNotes);
    }

    SceneObject Forget(int track, int beat)
    {
        if (beat < 0) customObjDic.Clear();
        else customObjDic.Remove(beat);
        return null;
    }

    protected override void _BranchPlay()
    {
        wantsToPlay = true;
        if (opening == "")
        {
            StartSoon();
            return;
        }
        string sound = opening;
        opening = "";
        isOpening = true;
        AudioManager.Instance.PlayMp3(sound, null, Begin);
    }

    protected void Begin()
    {
        isOpening = false;
        if (this == null || !wantsToPlay || isGaming || isGameEnd) return;
        mnPractice.Play();
        isGaming = true;
        SetMoving(true);
    }

    protected override void _BranchPause()
    {
        wantsToPlay = isGaming = false;
        if (isOpening) AudioManager.Instance.StopMp3();
        CancelStart();
        mnPractice.Pause();
        mnLayer.setEnableScroll(false);
        SetMoving(false);
    }

    protected override void OnFrame()
    {
        if (!isGaming) return;
        for (float time = mnLayer.CurPlayTime; firstOpen < beats.Length
            && time > beats[firstOpen].beatOffsetTime + WindowOf(beats[firstOpen]) / 2; firstOpen++)
            Leave(firstOpen);
    }

    bool IsTied(int beat) => JoinsTies && beat > 0 && beat < beats.Length && UtilTools.isTieBeatRender(beats[beat], beats[beat - 1]);

    void Leave(int beat)
    {
        if (isDone[beat]) return;
        isDone[beat] = true;
        lastMissed = beat;
        do Missed(beat); while (IsTied(++beat));
    }

    // Taps

    public virtual void OnPointerDown(PointerEvent e)
    {
        if (!isGaming) return;
        touchEffect.Show(e);
        Tap();
    }

    protected void Tap()
    {
        int beat = UnderTheMark();
        if (beat < 0)
        {
            TapInVain();
            return;
        }
        isDone[beat] = true;
        scoreText.Value = (++hits * PointsForBeat).ToString(CultureInfo.InvariantCulture);
        Get<AudioSource>().PlayOnce(catchSound);
        do
        {
            rightCount++;
            Caught(beat);
        }
        while (IsTied(++beat));
    }

    /// <summary>A tap too early for the next beat loses it. One that still belongs to the beat just missed does nothing more.</summary>
    protected void LoseNext(float early, float late)
    {
        float time = mnLayer.CurPlayTime;
        int next = Array.IndexOf(isDone, false, firstOpen);
        if (next < 0 || beats[next].beatOffsetTime - time > early || lastMissed >= 0 && time - beats[lastMissed].beatOffsetTime < late) return;
        Leave(next);
        lastMissed = -1;
    }

    /// <summary>The beat that a tap means: of those in reach, the one whose sound is nearest. -1 without one.</summary>
    int UnderTheMark()
    {
        int best = -1;
        float nearest = float.MaxValue;
        for (int i = firstOpen; i < beats.Length; i++)
        {
            float distance = MathF.Abs(mnLayer.CurPlayTime - beats[i].beatOffsetTime);
            if (distance >= nearest) break;
            if (isDone[i] || distance > WindowOf(beats[i]) / 2) continue;
            (best, nearest) = (i, distance);
        }
        return best;
    }

    void OnGameOver()
    {
        (isGaming, isGameEnd) = (false, true);
        for (; firstOpen < beats.Length; firstOpen++) Leave(firstOpen);
        SetIsHidePauseButton(true);
        EndRound();
    }
}
