using System.Collections;
using System.Globalization;
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.common;

namespace CSGames;

/// <summary>
/// A line sweeps over a melody and sounds it; then the notes fall off the staff and the child puts them back.
/// After two wrong placements the answer is shown. Each step of the flow begins when a spoken tip or a sweep has ended.
/// </summary>
public sealed partial class GRhythm_DictationPitch : LittleGameBase
{
    const int countdonwTime = 3;

    // Set by the template
    public SceneObject countdownContentNode;
    public Text countdownTextNode;
    public Image countdownProgress;
    public ClipPlayer[] roles = [];

    /// <summary>Placements of this question that have been handed in: 0, 1 or 2.</summary>
    [NotCopied] public int resultJudgmentNum { get; private set; }
    [NotCopied] public int correctBeatNum { get; set; }
    /// <summary>Nothing may be dragged.</summary>
    [NotCopied] public bool isPause { get; private set; } = true;
    [NotCopied] public bool isDragComplete { get; private set; }
    /// <summary>The question, from 1.</summary>
    [NotCopied] public int currentStemCount { get; private set; } = 1;
    /// <summary>The line is sweeping over the notes.</summary>
    [NotCopied] public bool isPlayDemonstration { get; private set; }
    bool isPlaying, isPlayEnd;
    float demonstrationTime;
    /// <summary>The step that follows after so many seconds. A pause keeps it, and its wait begins anew.</summary>
    (float Seconds, Action Step) next;

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;

    /// <summary>A lesson that comes back to this game may bring other melodies.</summary>
    protected override void OnLeft()
    {
        PauseGame();
        next = default;
        (isPlaying, isPlayEnd, isDragComplete, isPlayingMusic, currentTipsIndex) = (false, false, false, false, Tip.None);
        (demonstrationTime, rhythmLine.AnchoredPosition) = (0, rhythmLinePos);
        HideRoles();
    }

    protected override void OnCreated()
    {
        InitObject();
        CreatNoteLine();
        ShowBackUI(0);
    }

    protected override void OnDestroyed()
    {
        ObjectPool.getInstance().clearPool(QuarterPool);
        ObjectPool.getInstance().clearPool(HalfPool);
        BGTParse.bgt_free();
        AudioProcess.clearAllTracks();
        base.OnDestroyed();
    }

    // The host

    protected override void _InitData(JsonNode node)
    {
        if (!isPlaying) GetGameData(node.At("game_data"));
    }

    protected override void _BranchPlay() => ContinueGame();
    protected override void _BranchPause() => PauseGame();
    protected override void _BranchBack() => AudioProcess.clearAllTracks();

    void ContinueGame()
    {
        if (!isPlaying) StartGame();
        else if (isPlayEnd) RestartGame();
        else if (next.Step != null) GoOnAfter(next.Seconds, next.Step);
        else if (isSweepUnfinished) isPlayDemonstration = true;
        else if (isPlayingMusic) PlayTipsMusic(currentTipsIndex);
        else if (isDragComplete) StartCountDown();
        else StartGame();
    }

    void PauseGame()
    {
        // The end of a drag is not seen during a pause.
        foreach (DictationNoteItem piece in pieces) piece.Release();
        StopAllRoutines();
        countdownContentNode.Active = false;
        isPause = true;
        isPlayDemonstration = isPlayMusic = false;
        backMusic.Pause();
        tipsMusic.Pause();
        PauseMp3();
        StopVoice();
    }

    void GoOnAfter(float seconds, Action step)
    {
        next = (seconds, step);
        DropWaits(TakeStep);
        After(seconds, TakeStep);
    }

    void TakeStep()
    {
        Action step = next.Step;
        next = default;
        step();
    }

    // A question

    void StartGame()
    {
        isPlaying = true;
        if (currentTipsIndex == Tip.None)
        {
            PlayTipsMusic(Tip.Listen);
            return;
        }
        isPause = false;
        caption.Value = PlacingWords;
        PlayBackground();
    }

    void RestartGame()
    {
        bool isFromStart = isPlayEnd;
        if (isFromStart)
        {
            currentStemCount = 1;
            HideRoles();
        }
        (isPlayEnd, isPause) = (false, true);
        SetStemData();
        if (isFromStart) PlayTipsMusic(Tip.Listen);
        else StartSweep();
    }

    protected override void OnFrame()
    {
        if (isPlayDemonstration) Sweep();
        CountTip();
        RepeatVoice();
    }

    bool isSweepUnfinished => demonstrationTime > 0;

    void StartSweep()
    {
        caption.Value = !isDragComplete ? WordsOf(Tip.Listen) : currentTipsIndex == Tip.Answer ? WordsOf(Tip.Answer) : "听听放得对不对";
        isPlayDemonstration = true;
        demonstrationTime = float.Epsilon;
    }

    void Sweep()
    {
        float before = rhythmLinePos.x + demonstrationTime * moveSpeed;
        demonstrationTime += Time.Delta;
        float x = rhythmLinePos.x + demonstrationTime * moveSpeed;
        rhythmLine.AnchoredPosition = new(x, rhythmLinePos.y);
        foreach (DictationNoteItem piece in pieces)
        {
            float edge = piece.Rect.AnchoredPosition.x;
            if (edge > before && edge <= x) piece.OnSwept();
        }
        if (x < limitPosX) return;
        rhythmLine.AnchoredPosition = rhythmLinePos;
        (isPlayDemonstration, demonstrationTime) = (false, 0);
        GoOnAfter(0.5f, isDragComplete ? JudgePlaceResult : AllNoteDrop);
        StopVoice();
    }

    /// <summary>All that is not yet right falls off the staff.</summary>
    void AllNoteDrop()
    {
        (currentPlaceIndex, isDragComplete) = (0, false);
        foreach (DictationNoteItem piece in pieces.Where(piece => !piece._isDragCorrect))
        {
            if (piece.isPlace) beatPosDataList[piece.placeIndex].isDragUp = false;
            piece.BeatDrop(resultJudgmentNum, piece.correctPos);
        }
        MakeTroubleRole();
        if (!isPlayingOnce)
        {
            AudioProcess.silentTrack(0);
            StartMelody();
        }
        PlayTipsMusic(Tip.Drop);
    }

    void MakeTroubleRole()
    {
        foreach (ClipPlayer role in roles)
        {
            role.Object.Active = true;
            PlayAnimation(role, "idle", false, false);
        }
    }

    /// <summary>They come with the falling notes.</summary>
    void HideRoles()
    {
        foreach (ClipPlayer role in roles) role.Object.Active = false;
    }

    void StartJudging()
    {
        resultJudgmentNum++;
        foreach (DictationNoteItem piece in pieces) piece.PlayBeatAnim(DictationNoteItem.Still);
        StartCountDown();
    }

    void StartCountDown()
    {
        backMusic.Pause();
        StopAllRoutines();
        PauseMp3();
        StartRoutine(ShowCountDown());
    }

    IEnumerator ShowCountDown()
    {
        isPause = true;
        countdownContentNode.Active = true;
        for (float left = countdonwTime; left > 0; left -= Time.Delta)
        {
            int second = (int)MathF.Ceiling(left);
            countdownTextNode.Value = second.ToString(CultureInfo.InvariantCulture);
            countdownProgress.FillAmount = left - (second - 1);
            yield return null;
        }
        countdownContentNode.Active = false;
        correctBeatNum = 0;
        StartSweep();
    }

    void JudgePlaceResult()
    {
        bool isRight = correctBeatNum == pieces.Count;
        PlayTipsMusic(!isRight ? Tip.Wrong : currentTipsIndex == Tip.Answer ? Tip.Shown : Tip.Correct);
        if (!isRight) return;
        foreach (DictationNoteItem piece in pieces) piece.PlayBeatAnim(DictationNoteItem.Correct, true);
    }

    /// <summary>Shows the answer.</summary>
    void AdjustmentCorrectPos()
    {
        // Pieces that may stay in their slots come first, or another would be sent there too.
        static bool LooksLike(DictationNoteItem piece, BeatPosData slot) => IsHalf(slot.beatDuartionNum) == IsHalf(piece.durationNum);
        bool Fits(DictationNoteItem piece) => LooksLike(piece, beatPosDataList[piece.placeIndex]);
        foreach (DictationNoteItem piece in pieces.Where(piece => !piece._isDragCorrect).OrderByDescending(Fits).ToArray())
        {
            int place = Fits(piece)
                ? piece.placeIndex
                : beatPosDataList.FindIndex(slot => !slot.isCorrect && LooksLike(piece, slot));
            beatPosDataList[place].isCorrect = true;
            piece.ShowAnswer(place, beatPosDataList[place]);
        }
        GoOnAfter(1, StartCountDown);
    }

    void OnGameover()
    {
        isDragComplete = false;
        if (currentStemCount < beatDataList.Count)
        {
            currentStemCount++;
            RestartGame();
            return;
        }
        isPause = isPlayEnd = true;
        backMusic.Stop();
        SubmitResult();
    }

    void SubmitResult() => GameEnd(new GameResultInfo
    {
        status = 0,
        isCanNext = false,
        isPostToServer = true,
        isShowDefaultPanel = false,
        showIntegralTime = showIntegralTime,
        integral = integral,
        postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
        resultCallType = EGameResultCallType.onResultCallback_2021,
    });

    /// <param name="recovers">After a second the figure stands still again.</param>
    public static void PlayAnimation(ClipPlayer animation, string name, bool loops, bool recovers)
    {
        animation.Play(name, loops);
        animation.DropWaits(animation.Rest);
        if (recovers) animation.After(1, animation.Rest);
    }
}
