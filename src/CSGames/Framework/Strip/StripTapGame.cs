using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// A round on the staff strip: each beat of a score is a picture that scrolls towards a mark, in step with the music. Whoever taps while
/// a picture is under the mark catches it.
/// </summary>
public abstract class StripTapGame : StripGame, IPointerDown
{
    const int PointsForBeat = 10;

    [TemplateField] TouchEffect touchEffect;
    [TemplateField] AudioClip catchSound;

    protected int allBeatCount, rightCount;
    protected bool isGaming, isGameEnd;
    /// <summary>Rests, and beats that were caught or missed.</summary>
    bool[] isDone = [];
    int firstOpen;
    bool wantsToPlay, isOpening;

    /// <summary>Heard once, before the first start of a material.</summary>
    protected string opening = "";

    /// <summary>In percent, halves to the even neighbour.</summary>
    protected int correctRate => allBeatCount == 0 ? 0 : (int)MathF.Round(rightCount * 100f / allBeatCount);

    // What differs

    /// <summary>For how many seconds a beat can be caught. Its sound lies in the middle: a child in time is as often early as late.</summary>
    protected abstract float WindowOf(in BeatRender beat);
    protected abstract void SetPoolObjPosition(SceneObject node);
    protected abstract void Miss(SceneObject node);
    /// <summary>A tap with nothing under the mark.</summary>
    protected virtual void TapInVain() { }
    /// <summary>All that moves by itself, as long as the round runs.</summary>
    protected virtual void SetMoving(bool isMoving) { }
    protected abstract void EndRound();
    /// <summary>Seconds from the host's word to the first movement.</summary>
    protected virtual float StartDelay => 0;

    // A round

    protected override void OnCreated()
    {
        base.OnCreated();
        NeedBacking();
    }

    protected void LayStrip(string score, string music, StripLayout layout)
    {
        OnDrawStaveUI(score, music, layout);
        ResetRound();
    }

    /// <summary>The score that is laid goes back to its start.</summary>
    protected void Rewind()
    {
        PausePlayGame();
        mnPractice.Reset();
        ResetRound();
    }

    void ResetRound()
    {
        DropWaits();
        SetIsHidePauseButton(false);
        (isGaming, isGameEnd, rightCount, firstOpen) = (false, false, 0, 0);
        scoreText.Value = "0";
        isDone = [.. beats.Select(beat => beat.isEmpty == 1)];
        allBeatCount = NoteCount;
    }

    protected override void _BranchPlay() => StartPlayGame();

    public virtual void StartPlayGame()
    {
        log("开始游戏");
        if (isOpening) return;
        wantsToPlay = true;
        if (opening == "")
        {
            StartSoon();
            return;
        }
        string sound = opening;
        opening = "";
        isOpening = true;
        AudioManager.Instance.PlayMp3(sound, null, StartSoon);
    }

    void StartSoon()
    {
        isOpening = false;
        if (this == null) return;
        if (StartDelay > 0) After(StartDelay, GameCountDown);
        else GameCountDown();
    }

    protected virtual void GameCountDown()
    {
        if (!wantsToPlay || isGaming || isGameEnd) return;
        mnPractice.Play();
        isGaming = true;
        SetMoving(true);
    }

    protected override void _BranchPause() => PausePlayGame();

    public void PausePlayGame()
    {
        wantsToPlay = isGaming = false;
        if (isOpening) AudioManager.Instance.StopMp3();
        isOpening = false;
        DropWaits(GameCountDown);
        PauseStrip();
        SetMoving(false);
    }

    protected override void OnFrame()
    {
        if (!isGaming) return;
        for (float time = mnLayer.CurPlayTime; firstOpen < beats.Length
            && time > beats[firstOpen].beatOffsetTime + WindowOf(beats[firstOpen]) / 2; firstOpen++)
            Leave(firstOpen);
    }

    SceneObject NodeOf(int beat) => customObjDic.GetValueOrDefault(beat);

    void Leave(int beat)
    {
        if (isDone[beat]) return;
        isDone[beat] = true;
        if (NodeOf(beat) != null) Miss(NodeOf(beat));
    }

    /// <summary>The beat that is sounding and could still be caught is lost.</summary>
    protected void DropOpenBeat()
    {
        int beat = UnderTheMark();
        if (beat >= 0 && beats[beat].beatOffsetTime < mnLayer.CurPlayTime) Leave(beat);
    }

    // Taps

    public void OnPointerDown(PointerEvent e)
    {
        if (!isGaming) return;
        touchEffect.Show(e);
        OnClick();
    }

    void OnClick()
    {
        int beat = UnderTheMark();
        if (beat < 0)
        {
            TapInVain();
            return;
        }
        isDone[beat] = true;
        scoreText.Value = (++rightCount * PointsForBeat).ToString(CultureInfo.InvariantCulture);
        Get<AudioSource>().PlayOnce(catchSound);
        if (NodeOf(beat) != null) SetPoolObjPosition(NodeOf(beat));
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

    protected override void OnGameOver()
    {
        (isGaming, isGameEnd) = (false, true);
        for (; firstOpen < beats.Length; firstOpen++) Leave(firstOpen);
        SetIsHidePauseButton(true);
        EndRound();
    }
}
