/*
 * Moves and judges the note at the head of beatInfoList, frame by frame. OnFrame hands over to
 * MoveBeat, which brings the bubble, drifts the note, rows the monster and then either burns the
 * note or judges it. Key and bell input waits in curKeyDownPitch until JudgeKey reads it, while a
 * real piano is read from the Detector in JudgeTone and reports wrong tones through OnAudioTune.
 * Eat and Burn both end in Remove, which takes the note off the list and clears the state for the
 * next one. ResetTravel must run before a song starts, once pending waits are stopped.
 */
using System.Collections;
using System.Globalization;
using com.quorble.Audio;

namespace CSGames;

// The way of one note: a bubble fetches it, it drifts, and it is eaten or burns.
public sealed partial class GRhythm_StudyPitchGame
{
    const int PointsForNote = 10, LowestKey = 21, MovedWindow = 14;
    /// <summary>Canvas units a second.</summary>
    const float DriftSpeed = 120, RushSpeed = 800, monsterSpeed = 120;
    /// <summary>Strides a second.</summary>
    const float moveToMonsterSpeed = 15, qiPaoSpeed = 6, ScoreSpeed = 6;
    /// <summary>Hertz: right within, wrong beyond, and never wrong below.</summary>
    const float InTune = 10, OutOfTune = 35, Rumble = 100;
    const float WayEnd = 200, FlareTime = 0.3f, BurnTime = 0.5f, ScoreTime = 1.5f, ErrorRest = 0.8f;

    /// <summary>
    /// ShowFlare shows either frie or fire. The place of frie also marks where a note burns, so it
    /// matters while frie is hidden.
    /// </summary>
    [TemplateField] SceneObject monster, chuan, jiang, qipao, scoreImage, firePitch, frie, fire;
    [TemplateField] Text score;
    [TemplateField] AudioSource audioSource;
    [TemplateField] AudioClip rightClip, wrongClip, burnClip;
    [TemplateField] Vector2 monsterStartPosition, qiPaoPoint;

    /// <summary>
    /// curKeyDownPitch is 0 when no key waits to be judged.
    /// </summary>
    int scoreNum, curKeyDownPitch;
    float moveSpeed, scoreTimer;
    /// <summary>
    /// isCreateQipao stays true from the bubble's start until the next bubble may come.
    /// beatStartMove is true only while the head note is on its way, so code that checks it may
    /// read Note.
    /// </summary>
    bool beatStartMove, isCreateQipao, isRight, isPitchError, iskeyLight, isMonsterMove, isBeatDestory;

    /// <summary>A tenth of the screen's height, in the world.</summary>
    float Stride => 75 * Transform.WorldScale.x;
    /// <summary>
    /// Fails on an empty list; OnFrame checks the count before MoveBeat.
    /// </summary>
    BeatInfo Note => beatInfoList[0];
    /// <summary>
    /// First can't fail here, because CreatBeatNode leaves out strokes that have no answer.
    /// </summary>
    int Expected => Asked.First();
    /// <summary>One note of a chord stands for all.</summary>
    IEnumerable<int> Asked => AnswersTo(Note.pitches);

    /// <summary>The pitches of the keys or the bells that play a stroke; none for one that no bell has.</summary>
    IEnumerable<int> AnswersTo(int[] pitches) =>
        HasKeys ? pitches : pitches.Select(pitch => DeskBells.BellOf(pitch)).Where(bell => bell > 0).Select(DeskBells.PitchOf);

    IEnumerator Rest(float seconds) => Unpaused(seconds);
    float Apart(SceneObject one, SceneObject other) => MathF.Abs(one.Transform.Position.x - other.Transform.Position.x) / Stride;

    void Approach(SceneObject mover, SceneObject goal, float speed) =>
        mover.Transform.Position = Vector3.MoveTowards(mover.Transform.Position, goal.Transform.Position, speed * Stride * Time.Delta);

    /// <summary>After so many seconds of play; a pause does not count.</summary>
    public void WaitTimerAndCallBack(float seconds, Action then) => StartRoutine(waitTime(seconds, then));

    public IEnumerator waitTime(float seconds, Action then)
    {
        yield return Rest(seconds);
        then?.Invoke();
    }

    /// <summary>
    /// ResetGame stops the routines before this, so callbacks still waiting to end an error, a
    /// flare or the burn mark never come. Their flags and images have to be put back here.
    /// </summary>
    void ResetTravel()
    {
        qipao.Active = scoreImage.Active = firePitch.Active = false;
        monster.Rect.AnchoredPosition = monsterStartPosition;
        (scoreNum, score.Value) = (0, "0");
        isCreateQipao = isPitchError = isMonsterMove = isBeatDestory = false;
        ShowFlare(false);
        ForgetNote();
    }

    void ForgetNote()
    {
        (curKeyDownPitch, Detector.currentFre, moveSpeed) = (0, 0, DriftSpeed);
        beatStartMove = isRight = iskeyLight = false;
        SetEating(false);
        PutLightOut();
        // Brings back the song's own range of keys, which LightAnswer may have moved.
        if (HasKeys) keyboardManager.InitKeyboard(keyboardStartIndex, keyboardShowCount);
    }

    void SetEating(bool eats) => monster.getChildByName("Body/Mouth").Active = eats;

    protected override void OnFrame()
    {
        microphone.ShowLevel();
        if (IsPaused) return;
        // Stands before the gameStart check so that the last score finishes its flight after the
        // song has ended.
        if (scoreImage.Active) MoveScore();
        if (!gameStart) return;
        // 6 * 120 makes 720 degrees, or two turns, a second.
        jiang.setRotation(jiang.Transform.LocalEulerAngles.z + 6 * monsterSpeed * Time.Delta);
        if (beatInfoList.Count > 0) MoveBeat();
        else StartRoutine(GameOver());
    }

    void MoveBeat()
    {
        SceneObject note = Note.beatNode;
        CreatQiPao(note);
        if (beatStartMove)
        {
            Vector3 place = note.Transform.LocalPosition;
            note.Transform.LocalPosition = place with { x = MathF.Max(WayEnd, place.x - moveSpeed * Time.Delta) };
            MoveMonster(note);
        }
        // Burning is tested before judging, so a note that has reached the fire is lost even if it
        // was already found.
        if (note.Transform.Position.x <= frie.Transform.Position.x) Burn(note);
        else GetPitchToFre(note);
    }

    void CreatQiPao(SceneObject note)
    {
        if (!isCreateQipao)
        {
            (isCreateQipao, qipao.Active, qipao.Rect.AnchoredPosition) = (true, true, qiPaoPoint);
            qipao.Transform.LocalScale = Vector3.one * 0.5f;
            qipao.setColor(new Color(RandomSource.Range(0f, 1f), RandomSource.Range(0f, 1f), RandomSource.Range(0f, 1f)));
        }
        if (!qipao.Active) return;
        Approach(qipao, note, qiPaoSpeed);
        // Covers a share of what is left: with a frame of 0.05 s a tenth, so 0.5 grows to 0.55.
        // The Min keeps a long frame from overshooting full size.
        qipao.Transform.LocalScale += (Vector3.one - qipao.Transform.LocalScale) * MathF.Min(1, 2 * Time.Delta);
        // Until the bubble is this close the note stays hidden and still, and no answer can count.
        if (Vector3.Distance(qipao.Transform.Position, note.Transform.Position) >= 0.2f * Stride) return;
        (qipao.Active, note.Active, beatStartMove, Detector.isStartTune) = (false, true, true, true);
    }

    /// <summary>It follows the note as far as the fire, and hurries back to meet the next.</summary>
    void MoveMonster(SceneObject note)
    {
        void Row(float speed) => monster.setPositionX(monster.getPosition().x + speed * Time.Delta);

        // Rows to the left only; isMonsterMove holds it back near the fire and on the way back.
        if (Apart(note, monster) > 0.2f && !isMonsterMove) Row(-monsterSpeed);
        if (isBeatDestory)
        {
            // The hurry lasts while the next note is at least 0.1 stride to the right. It begins
            // only when that note's bubble has landed, since MoveBeat calls this no sooner.
            isMonsterMove = isBeatDestory = note.Transform.Position.x - monster.Transform.Position.x >= 0.1f * Stride;
            Row(2.5f * monsterSpeed);
        }
        if (Apart(monster, frie) < 1.2f) isMonsterMove = true;
        if (Apart(monster, chuan) < 1) isMonsterMove = isBeatDestory = false;
    }

    // Judging

    void GetPitchToFre(SceneObject note)
    {
        if (IsRealPiano) JudgeTone();
        else JudgeKey();
        if (!isRight)
        {
            if (Apart(note, frie) < 3) LightAnswer();
            return;
        }
        PutLightOut();
        SetEating(true);
        Approach(note, monster, moveToMonsterSpeed);
        // Only the height is compared, as the monster rows below the staff.
        if (MathF.Abs(note.Transform.Position.y - monster.Transform.Position.y) < 0.3f * Stride) Eat(note);
    }

    /// <summary>None for what can come from the whole chord.</summary>
    float HertzOff(float heard) => Note.pitches.Length > 1 && KeyData.IsAnyHeard(Note.pitches, heard, InTune)
        ? 0
        : Asked.Min(pitch => MathF.Abs(AudioProcess.getFreNew(pitch) - heard));

    void JudgeTone()
    {
        if (!beatStartMove || Detector.currentFre <= 0 || HertzOff(Detector.currentFre) >= InTune) return;
        (isRight, Detector.isStartTune) = (true, false);
    }

    void JudgeKey()
    {
        // The second touch of a double tap comes when the next note is not there yet.
        if (!beatStartMove && !Asked.Contains(curKeyDownPitch)) curKeyDownPitch = 0;
        // A right key pressed before the bubble lands is kept, not dropped, and counts as soon as
        // the note moves.
        if (Asked.Contains(curKeyDownPitch)) isRight |= beatStartMove;
        else if (curKeyDownPitch >= LowestKey && !isRight && !isPitchError) Miss();
        // Or it would count against the next note when the rest is over.
        else if (isPitchError) curKeyDownPitch = 0;
    }

    /// <summary>
    /// If the asked tone lies at 440 Hz, 445 is right, 460 is neither right nor wrong, and 480 is a
    /// miss.
    /// </summary>
    void OnAudioTune(float fre)
    {
        if (IsPaused || isPitchError || !beatStartMove) return;
        if (fre <= Rumble || HertzOff(fre) <= OutOfTune) return;
        Detector.isStartTune = false;
        Miss();
    }

    /// <summary>
    /// The note rushes on until ForgetNote restores its speed, but a right key can still save it
    /// before the fire. Until the wait ends, further wrong keys are dropped.
    /// </summary>
    void Miss()
    {
        (isPitchError, curKeyDownPitch, moveSpeed) = (true, 0, RushSpeed);
        audioSource.PlayOnce(wrongClip);
        WaitTimerAndCallBack(wrongClip.Length + ErrorRest, () => (isPitchError, Detector.isStartTune) = (false, true));
    }

    // The hint

    void LightAnswer()
    {
        // Lights once per note, though the call comes every frame near the fire.
        if (iskeyLight) return;
        iskeyLight = true;
        if (!HasKeys)
        {
            SetClockEffectStateByPitch(Expected);
            return;
        }
        int white = keyboardManager.CalWhiteIndex(Expected), maxKey = keyboardStartIndex + keyboardShowCount - 1;
        if (white < 1) return;
        keyboardManager.OnLightKeyForPitch(Expected);
        if (white >= keyboardStartIndex && white <= maxKey) return;
        // With keys 16 to 29 shown, white key 32 gives 32 - 14 + 1 = 19, so the answer becomes the
        // last key of 19 to 32. White key 12 becomes the first key instead.
        int minKey = white < keyboardStartIndex ? white : white - Math.Min(keyboardShowCount, MovedWindow) + 1;
        log(PracticeResults.Text(minKey));
        keyboardManager.InitKeyboard(minKey, MovedWindow);
    }

    void PutLightOut()
    {
        if (HasKeys) keyboardManager.ResetKeyboeardStatus();
        else SetClockEffectStateByPitch(0);
    }

    // The end of a note

    void Eat(SceneObject note)
    {
        // GameOver divides by the same PointsForNote: 7 notes eaten of 10 give 70 percent and
        // three stars.
        scoreNum += PointsForNote;
        score.Value = scoreNum.ToString(CultureInfo.InvariantCulture);
        (scoreImage.Active, scoreImage.Transform.Position, scoreTimer) = (true, monster.Transform.Position, 0);
        // Sets the small, faint start at once; otherwise the image would appear as its last flight
        // left it.
        MoveScore();
        monster.Get<ClipPlayer>().Play("eat");
        audioSource.PlayOnce(rightClip);
        Remove(note);
    }

    void Burn(SceneObject note)
    {
        ShowFlare(true);
        WaitTimerAndCallBack(FlareTime, () => ShowFlare(false));
        (firePitch.Active, firePitch.Transform.Position) = (true, note.Transform.Position);
        WaitTimerAndCallBack(BurnTime, () => firePitch.Active = false);
        audioSource.PlayOnce(burnClip);
        Remove(note);
    }

    void ShowFlare(bool flares) => (frie.Active, fire.Active) = (flares, !flares);

    void Remove(SceneObject note)
    {
        Destroy(note);
        beatInfoList.RemoveAt(0);
        ForgetNote();
        // Has to follow ForgetNote and sends the monster back to the right.
        isMonsterMove = isBeatDestory = true;
        // A real piano still rings, and for longer where the key is held.
        Detector.TakeTone();
        // Clearing isCreateQipao lets the next bubble out. Until then the next note is already the
        // head of the list, but hidden and not judged.
        if (IsRealPiano) WaitTimerAndCallBack(1, () => isCreateQipao = false);
        else isCreateQipao = false;
    }

    void MoveScore()
    {
        scoreTimer += Time.Delta;
        // Reaches 1 after two thirds of a second, with full alpha and a scale of 1.3; the image
        // then stays until ScoreTime.
        float grown = MathF.Min(1, 1.5f * scoreTimer);
        Approach(scoreImage, score.Object, ScoreSpeed);
        scoreImage.Get<CanvasGroup>().Alpha = 0.2f + 0.8f * grown;
        scoreImage.Transform.LocalScale = Vector3.one * (0.2f + 1.1f * grown);
        scoreImage.Active = scoreTimer < ScoreTime;
    }
}
