using System.Globalization;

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
    Stroke[] strokes = [];
    StrokeJudge judge;
    bool isOpening;

    /// <summary>Heard once, before the first start of a material.</summary>
    protected string opening = "";

    /// <summary>In percent, halves to the even neighbour.</summary>
    protected int correctRate => allBeatCount == 0 ? 0 : (int)MathF.Round(rightCount * 100f / allBeatCount);

    // What differs

    /// <summary>Seconds in which the picture of a stroke passes the mark.</summary>
    protected abstract float PassingTime(Stroke stroke);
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
        (isGaming, isGameEnd, rightCount) = (false, false, 0);
        scoreText.Value = "0";
        strokes = Stroke.Of(mnLayer.getTrackRender(0));
        judge = new([.. strokes.Select(stroke => stroke.Time)], [.. strokes.Select(WindowOf)]);
        allBeatCount = strokes.Length;
    }

    protected override void _BranchPlay() => StartPlayGame();

    public virtual void StartPlayGame()
    {
        log("开始游戏");
        if (isOpening) return;
        IsPaused = false;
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
        if (IsPaused || isGaming || isGameEnd) return;
        mnPractice.Play();
        isGaming = true;
        SetMoving(true);
    }

    protected override void _BranchPause() => PausePlayGame();

    public void PausePlayGame()
    {
        (IsPaused, isGaming) = (true, false);
        if (isOpening) AudioManager.Instance.StopMp3();
        isOpening = false;
        DropWaits(GameCountDown);
        PauseStrip();
        SetMoving(false);
    }

    protected override void OnFrame()
    {
        if (isGaming) PassMissed(mnLayer.CurPlayTime);
    }

    void PassMissed(float time)
    {
        while (judge.TryMiss(time, out int missed)) Leave(missed);
    }

    /// <summary>A picture can be caught until it has passed. A child in time may be early, too.</summary>
    StrokeWindow WindowOf(Stroke stroke) => new(PassingTime(stroke) / 2, PassingTime(stroke));

    SceneObject NodeOf(int stroke) => customObjDic.GetValueOrDefault(strokes[stroke].Beat);

    void Leave(int stroke)
    {
        if (NodeOf(stroke) != null) Miss(NodeOf(stroke));
    }

    /// <summary>The beat that is sounding and could still be caught is lost.</summary>
    protected void DropOpenBeat()
    {
        float now = mnLayer.CurPlayTime;
        if (judge.TryStrike(now, out int sounding, out _, stroke => strokes[stroke].Time < now)) Leave(sounding);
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
        if (!judge.TryStrike(mnLayer.CurPlayTime, out int caught, out _))
        {
            TapInVain();
            return;
        }
        scoreText.Value = (++rightCount * PointsForBeat).ToString(CultureInfo.InvariantCulture);
        Get<AudioSource>().PlayOnce(catchSound);
        if (NodeOf(caught) != null) SetPoolObjPosition(NodeOf(caught));
    }

    protected override void OnGameOver()
    {
        (isGaming, isGameEnd) = (false, true);
        PassMissed(float.MaxValue);
        SetIsHidePauseButton(true);
        EndRound();
    }
}
