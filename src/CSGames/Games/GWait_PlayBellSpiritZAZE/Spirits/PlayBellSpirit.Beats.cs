/*
 * Takes the child through the score beat by beat. ClockBeatStart clears the stage, shows the
 * spirits and plays the beat; ShowClockEffect then gives the child the turn by setting IsCanCheck.
 * Taps gathered for a moment and the verdict of the ear meet in ShowClockState, where a right
 * answer starts Reward and a wrong one leaves the beat open. Reward ends by calling ClockBeatStart
 * again, and the StopSteps in there moves CurrentRenderIndex on. IsCanCheck and isRewarding are
 * shared by all these steps and keep a beat from scoring twice.
 */
using System.Collections;
using System.Globalization;
using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// One beat: the spirits sing, the child answers, a star follows.
public sealed partial class PlayBellSpirit
{
    const float CheckClockClickTime = 0.4f, SendAudioCheckCallBackInterval = 0.5f, JumpHeight = 100;

    /// <summary>Taps that come together as one answer.</summary>
    readonly List<int> List_ClockClick = [];
    /// <summary>
    /// Spirits of the present beat, kept so that the jump and the shake find them again;
    /// HideSpirits empties it.
    /// </summary>
    readonly List<SceneObject> lastBeatIamge = [];
    readonly StripEar ear = new();
    int CurrentRenderIndex, CorrectCount;
    /// <summary>When the first of these taps came, -1 without any.</summary>
    double StartClickTime = -1;
    float LeftCheckClockClickTime, SendAudioCheckCallBackTimer;
    /// <summary>The ear is asked for the beat too.</summary>
    bool IsCanSendAudioCallBack;
    /// <summary>The beat has scored, and the next one has yet to come.</summary>
    bool isRewarding;

    /// <summary>Taps are judged.</summary>
    public bool IsCanCheck { get; private set; }

    /// <summary>
    /// Throws once CurrentRenderIndex is past the last beat, so ClockBeatStart checks the index
    /// before anything reads this.
    /// </summary>
    NoteRender[] Notes => List_BeatRender[CurrentRenderIndex].noteRenderArr;
    /// <summary>
    /// One bell number for each note, repeats included, since IsCorrectOrWrong counts them.
    /// </summary>
    int[] Answer => Array.ConvertAll(Notes, note => range.BellOf(note.numbered, note.octave));

    /// <summary>The first child of each place that belongs to a note of the beat.</summary>
    IEnumerable<SceneObject> ForNotes(SceneObject row) => Notes
        .Select(note => range.BellOf(note.numbered1, note.octave) - 1)
        .Where(place => place >= 0 && place < row.Transform.ChildCount)
        .Select(place => row.Transform.Child(place).Child(0).Object);

    void StopSteps()
    {
        StopAllRoutines();
        DropWaits();
        AuidoClipPlayer.DropWaits();
        ForgetTaps();
        // The only step to the next beat. After a right answer on beat 2 the index becomes 3 here,
        // even if the reward was interrupted; without a right answer the same beat is played
        // again.
        if (isRewarding) CurrentRenderIndex++;
        (isRewarding, IsCanCheck, star.Active) = (false, false, false);
    }

    public void OnVoiceClick()
    {
        // During a reward a replay would cut the star short and jump to the next beat, because
        // StopSteps moves on.
        if (!IsPause && !isRewarding) ClockBeatStart();
    }

    public void ClockBeatStart()
    {
        StopSteps();
        countDownImage.Transform.Parent.Object.Active = false;
        // Checked after StopSteps, which may just have moved past the last beat.
        if (CurrentRenderIndex >= List_BeatRender.Length)
        {
            logError("游戏结束");
            return;
        }
        // Has to come before the list is filled, because it empties it.
        HideSpirits();
        lastBeatIamge.AddRange(ForNotes(melody));
        JumpSpirits();
        // The child's turn comes a second after the last sound. Until then IsCanCheck is false and
        // taps are ignored.
        AuidoClipPlayer.PlayClipByArr(Answer, () => After(1, ShowClockEffect));
    }

    void HideSpirits()
    {
        lastBeatIamge.Clear();
        foreach (SceneObject place in melody.getChildren().Concat(bells.getChildren())) place.Transform.Child(0).Object.Active = false;
    }

    void JumpSpirits()
    {
        foreach (SceneObject spirit in lastBeatIamge)
        {
            Tween.Complete(spirit.Transform);
            spirit.Active = true;
            // The height is added to where the spirit stands, so a jump must begin at rest; one
            // begun 60 up would aim at 160.
            Tween.MoveAnchoredY(spirit.Rect, spirit.Rect.AnchoredPosition.y + JumpHeight, 0.4f).Loops(2, LoopKind.ThereAndBack);
        }
    }

    void ShowClockEffect() => AuidoClipPlayer.PlayClipByIndex(AuidoClipPlayer.YouTurnMp3, () =>
    {
        foreach (SceneObject effect in ForNotes(bells)) effect.Active = true;
        // Set only after the spoken prompt has ended, so taps during it neither ring nor count.
        IsCanCheck = true;
    });

    // Taps

    public void OnClockClick(SceneObject bell)
    {
        if (IsPause || !IsCanCheck || !int.TryParse(bell.Name, CultureInfo.InvariantCulture, out int number)) return;
        DeskBells.Ring(number);
        CheckClockClick(number);
    }

    void CheckClockClick(int number)
    {
        logError("StartClickTime" + StartClickTime.ToString("0.###", CultureInfo.InvariantCulture));
        // The first tap opens the window and books the verdict for 0.4 seconds later, so the bells
        // of a chord need not be struck at the same instant.
        if (StartClickTime < 0)
        {
            (StartClickTime, LeftCheckClockClickTime) = (Time.Now, CheckClockClickTime);
            After(CheckClockClickTime, ClearClockClickData);
        }
        LeftCheckClockClickTime -= (float)(Time.Now - StartClickTime);
        if (LeftCheckClockClickTime > 0) List_ClockClick.Add(number);
    }

    void ClearClockClickData()
    {
        // The ear may have been quicker.
        if (IsCanCheck) CheckClockCorrect(List_ClockClick);
        // Done even when nothing was judged, so that the next tap opens a new window.
        ForgetTaps();
    }

    void ForgetTaps()
    {
        StartClickTime = -1;
        List_ClockClick.Clear();
    }

    void CheckClockCorrect(List<int> taps) => ShowClockState(IsCorrectOrWrong(taps, Answer));

    /// <summary>The same things as often, in any order.</summary>
    public static bool IsCorrectOrWrong<T>(IReadOnlyList<T> selected, IReadOnlyList<T> answer)
    {
        // A copy, because Remove takes out one match for each tap. Taps 3, 1 match the answer 1,
        // 3; taps 1, 1 fail against 1, as the second finds nothing to remove; tap 1 alone fails
        // against 1, 3, as 3 is left over. Null or no taps are wrong.
        List<T> open = [.. answer];
        return selected is { Count: > 0 } && selected.All(open.Remove) && open.Count == 0;
    }

    void ShowClockState(bool isRight)
    {
        AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/Game/PianoGame/" + (isRight ? "ohYeah.mp3" : "uhOh.mp3"));
        if (isRight)
        {
            (IsCanCheck, isRewarding) = (false, true);
            StartRoutine(Reward());
            return;
        }
        // IsCanCheck stays true, so the child may try the same beat again.
        foreach (SceneObject spirit in lastBeatIamge) Liveliness.Shake(spirit.Transform);
    }

    IEnumerator Reward()
    {
        // Ten points for each beat answered right: the third shows 30.
        scoreText.Value = (++CorrectCount * 10).ToString(CultureInfo.InvariantCulture);
        Tween.Scale(scoreText.Transform, 1.4f, 0.3f).Loops(2, LoopKind.ThereAndBack);
        (star.Active, star.Transform.LocalScale) = (true, Vector3.zero);
        JumpSpirits();
        Tween.Scale(star.Transform, 1, 0.3f);
        // 0.3 seconds for the star to grow and 1.5 to be looked at.
        yield return Wait.Seconds(0.3f + 1.5f);
        star.Active = false;
        HideSpirits();
        // isRewarding stays true through this last second, so that StopSteps knows the beat is
        // done.
        After(1, ClockBeatStart);
    }

    // Real bells

    public void StartAudioTune()
    {
        ear.Open(APMode.APMode_Flow, audioEventCallBack);
        AudioProcess.setPlayType(1);
        AudioProcess.setRecognizeType(0);
        AudioProcess.enableCal(true);
    }

    public static void EndAudioTune()
    {
        AudioProcess.enableTuneCal(false);
        AudioProcess.enableRecordVolumeCal(false);
    }

    protected override void OnFrame()
    {
        // Stands before the checks, so the length of a recording keeps counting through a pause.
        if (IsRecording) videoDuration += Time.Delta;
        if (IsPause || !IsCanSendAudioCallBack || !IsCanCheck) return;
        SendAudioCheckCallBackTimer += Time.Delta;
        if (SendAudioCheckCallBackTimer < SendAudioCheckCallBackInterval) return;
        SendAudioCheckCallBackTimer = 0;
        // Tells the ear again every half second which beat and notes to listen for, as long as
        // answers are judged.
        DeskBells.Expect(List_BeatRender[CurrentRenderIndex], range.NormalFree(Notes));
    }

    public static void audioEventCallBack(int status, int beatIndex, int isExistEndPoint,
        int offsetTime, int packageLength, int collisionIndex)
    {
        if (Instance == null || !Instance.IsCanCheck) return;
        Instance.logError("status：" + status);
        // The ear can only confirm. Other verdicts are passed over without a shake, so wrong
        // answers come from taps alone.
        if (status <= 0) return;
        // The call comes from the audio engine, so an exception is logged here and does not travel
        // back into it.
        try { Instance.ShowClockState(true); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }
}
