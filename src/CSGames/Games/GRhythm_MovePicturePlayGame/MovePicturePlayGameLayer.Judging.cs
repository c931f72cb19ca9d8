using System.Globalization;
using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSNotation;

namespace CSGames;

// Right or wrong: by the keys of the screen, by the ear's verdicts, and by the pitch that a waiting card hears.
public sealed partial class MovePicturePlayGameLayer
{
    const int PointsForRight = 10;
    const float Tolerance = 14, HintSoon = 0.1f, HintLater = 2;
    /// <summary>Layout units before its card at which a key was not meant for it.</summary>
    const float EarlyWay = 100;

    [TemplateField] Text scoreText, pianoLabel, addScoreText;
    [TemplateField] SceneObject keyboardMask;
    [TemplateField] PianoSwitch pianoToggle;
    [TemplateField] VoiceMeter microphone;

    readonly StripEar ear = new();
    readonly ToneWindow toneDataQueue = new(4);
    (float Hertz, double At) lastTone;
    (float Hertz, double At)? begunTone;
    /// <summary>By beat: above 0 when it was played right.</summary>
    readonly Dictionary<int, int> resultIndexDic = [];
    /// <summary>Beats that the ear has heard played right.</summary>
    readonly HashSet<int> heard = [];
    int[] curPitchArr = [];
    /// <summary>Of the card that waits, with the notes that are only held on.</summary>
    int[] Written => Beats[curBeatIndexArr[0]].pitchArr;
    Stroke[] strokes = [];
    /// <summary>What the keys of the screen mean while the strip moves.</summary>
    StrokeJudge touches;
    /// <summary>Beats that have reached the cursor in this run. A demonstration does not play the last of a piece.</summary>
    int endBeatIndex;
    float waitTime = 10;
    Action afterTip;
    /// <summary>The points of the last part that the child played to its end.</summary>
    int played;

    [NotCopied] public int score { get; private set; }
    /// <summary>The strip stands on a card and waits for it.</summary>
    [NotCopied] public bool isCollision { get; private set; }
    bool Follows => playMode == PlayMode.playFollow;
    bool isHavePiano => pianoToggle.Mode == PianoOrKey.isPiano;
    /// <summary>The child plays, or hears that it has just changed the piano.</summary>
    public bool CanChangePiano => !isPlayAudio && (isPlay || afterTip != null);

    void ForgetJudging()
    {
        ClearHighLight();
        ear.BeginRun();
        resultIndexDic.Clear();
        heard.Clear();
        (curPitchArr, score, endBeatIndex, isCollision) = ([], 0, 0, false);
        scoreText.Value = "0";
    }

    /// <summary>Opens the ear for the cards, where a real piano is to play them.</summary>
    public void startAudioProcess()
    {
        if (!isHavePiano || isPlayDemo) return;
        StripEar.Listen(audioCallBack);
        AudioProcess.setRecognizeType(0);
        // A tuner may have told it otherwise.
        StripSound.TellEar(sound.HasBacking, sound.HasBacking);
        microphone.Listen();
    }

    void Collision()
    {
        if (!isHavePiano && !isPlayDemo && !Follows) StepKeys();
        if (!IsDue(0)) return;
        BeatRender beat = NextBeat(0);
        PassBeat(0);
        bool isLast = ++endBeatIndex >= Beats.Length;
        if (!isPlayDemo && !Follows && isHavePiano) ClearHighLight();
        if (IsRest(beat) || Stroke.IsTied(Main, beat.beatRenderIndex) || isLast && isPlayDemo) return;
        if (isPlayDemo) ShowResult(beat.beatRenderIndex, BeatVerdict.OnTime);
        else if (Follows) StopOn(beat);
        else if (isHavePiano) _dispatchGameBeatRender(beat);
    }

    // The keys of the screen

    void StepKeys()
    {
        while (touches.TryMiss(curPlayTime, out int missed)) ShowResult(strokes[missed].Beat, 0);
        int next = touches.Meant(curPlayTime);
        if (next >= 0 && curPitchArr != strokes[next].Pitches) Expect(strokes[next].Pitches, HintSoon);
    }

    /// <summary>2 or 3 for keys that all lie in groups of so many black ones, else -1.</summary>
    public static int GetKeyType(int[] keyArr) => KeyData.Of(keyArr).keyGroupType;

    void OnKeyDownCallBack(int[] pitches)
    {
        if (isHavePiano || !isPlay || pitches is not { Length: > 0 }) return;
        if (isCollision) AnswerCard(pitches);
        else if (!Follows) AnswerInTime(stroke => KeyTouches.Of(pitches, strokes[stroke].Pitches) == KeyTouch.Right);
    }

    /// <summary>A right key that comes too early closes its card, or who strikes all keys all the time would win.</summary>
    void AnswerInTime(Func<int, bool> fits)
    {
        if (touches.TryStrike(curPlayTime, out int hit, out _, fits)) Take(strokes[hit].Beat);
        else if (touches.NextOpen is >= 0 and int next && fits(next) && !IsNearerToLast(next)
            && touches.TrySpoil(curPlayTime, Clock.SecondsFor(EarlyWay, curPlayTime), out int spoilt))
            ShowResult(strokes[spoilt].Beat, 0);
    }

    /// <summary>A key that was just played may ring twice.</summary>
    bool IsNearerToLast(int next) => next > 0 && curPlayTime - strokes[next - 1].Time < strokes[next].Time - curPlayTime;

    void AnswerCard(int[] pitches)
    {
        KeyTouch touch = KeyTouches.Of(pitches, curPitchArr, Written);
        if (touch == KeyTouch.Right)
        {
            Take(curBeatIndexArr[0]);
            GoOn();
        }
        // Before a chord is whole, only a key of another kind is wrong.
        else if (touch == KeyTouch.Wrong && (curPitchArr.Length == 1 || GetKeyType(pitches[..1]) != GetKeyType(curPitchArr))) Complain();
    }

    void Take(int beat)
    {
        ShowResult(beat, 1);
        ShowAddScoreEffect();
    }

    // A real piano in time

    void _dispatchGameBeatRender(in BeatRender beat)
    {
        Expect(beat.pitchArr, HintSoon);
        StripMoment moment = StripMoment.Of(beat);
        ear.Expect(moment, Main);
        ear.Event.sfft_enableDetectEndPoint = 1;
        string pitches = string.Join(',', beat.pitchArr), frequencies = string.Join(',', ear.Event.sfft_referFreArr);
        CLog.i(nameof(MovePicturePlayGameLayer), $"dispatch audioEvent index={beat.beatRenderIndex} pitch={pitches} fre={frequencies}");
        ear.Send();
        int[] lit = Array.ConvertAll(moment.Pitches, KeyOf);
        if (lit.SequenceEqual(moment.Pitches)) return;
        // Either way of playing a note beyond the keys of the screen is right, and each has an answer.
        ear.Event.sfft_referFreArr = AudioProcess.convertPitchArrToFreArr(lit);
        ear.Send();
    }

    void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        CLog.i(nameof(MovePicturePlayGameLayer), $"audioCallBack status:{status} ,reserve:{reserve}");
        if (this == null || heard.Contains(reserve)) return;
        if (status > 0)
        {
            heard.Add(reserve);
            // The other way of playing it may be the next card's key, and that may come early.
            AudioProcess.forget(reserve);
        }
        ShowResult(reserve, status);
    }

    /// <summary>Of a card, and of those that hold its note on.</summary>
    void ShowResult(int index, int status)
    {
        PictureCard.Mood mood = status > 0 ? PictureCard.Mood.Right : status == 0 ? PictureCard.Mood.Wrong : PictureCard.Mood.Waiting;
        for (int beat = index; beat <= Stroke.LastBeatOf(Main, index); beat++)
        {
            if (IsKept) resultIndexDic[beat] = status;
            if (CardOf(beat) is { } card) card.Show(mood);
        }
        if (status > 0) UpdateMovePicture(index, 0.3f);
    }

    // A card that waits

    void StopOn(in BeatRender beat)
    {
        (isRun, isCollision) = (0, true);
        sound.StopBacking();
        toneDataQueue.Clear();
        // In a quick song the key of the card before has only just begun.
        begunTone = null;
        // What is only held on need not be struck again.
        Expect(Stroke.StruckOf(beat, beat.pitchArr), HintLater);
        WaitTimeModeNote();
    }

    void WaitTimeModeNote()
    {
        DelWaitTime();
        if (waitTime > 0) After(waitTime, GoOn);
    }

    void DelWaitTime() => DropWaits(GoOn);

    void GoOn()
    {
        DelWaitTime();
        ClearHighLight();
        (isRun, isCollision) = (1, false);
        sound.PlayBacking();
    }

    void tuneCallBack(float hertz)
    {
        float fre = toneDataQueue.Add(new ToneData { fre = hertz }).fre;
        if (fre <= 0) return;
        bool isNew = PitchPipeline.IsNew(fre, ref lastTone, ref begunTone);
        if (!isCollision || !isPlay) return;
        if (KeyData.IsAnyHeard(curPitchArr, fre, Tolerance, KeyOf, Written))
        {
            UpdateMovePicture(curBeatIndexArr[0]);
            ShowAddScoreEffect();
            GoOn();
        }
        // What is heard of a chord need not be one of its notes, nor what rings on from the card before.
        else if (Written.Length == 1 && isNew && !microphone.HearsGame) Complain();
    }

    void Complain()
    {
        ShowHighLight(HintSoon);
        Say("crocodile_sad");
    }

    static void Say(string name, Action end = null) =>
        AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/Game/PictureGame/{name}.mp3", null, end);

    // What the child sees

    void Expect(int[] pitches, float hintAfter)
    {
        ClearHighLight();
        curPitchArr = pitches;
        ShowHighLight(hintAfter);
    }

    void ShowHighLight(float delay)
    {
        DropWaits(LightKeys);
        After(delay, LightKeys);
    }

    static int KeyOf(int pitch) => KeyTouches.Shown(pitch, LowestKey, HighestKey);

    void LightKeys() => Array.ForEach(curPitchArr, pitch => keyboard.OnLightKeyForPitch(KeyOf(pitch)));

    void ClearHighLight()
    {
        DropWaits(LightKeys);
        Array.ForEach(curPitchArr, pitch => keyboard.OnClearLightKey(KeyOf(pitch)));
    }

    /// <summary>The points of a card, which keeps its picture.</summary>
    void UpdateMovePicture(int index, float seconds = 0.2f)
    {
        score += PointsForRight;
        scoreText.Value = score.ToString(CultureInfo.InvariantCulture);
        if (CardOf(index) is { } card) card.Pulse(seconds);
    }

    void ShowAddScoreEffect()
    {
        const float Moment = 0.1f, Seconds = 2, Rise = 136;
        Text pop = Copy(addScoreText.Object, contentPanel.Transform).Get<Text>();
        pop.Object.Active = true;
        pop.Object.setPositionX(cursorOffsetWidth);
        Tween.Fade(pop, 0, Moment).From().OnEnd(() => Tween.Fade(pop, 0, Seconds));
        Tween.MoveAnchoredY(pop.Rect, pop.Rect.AnchoredPosition.y + Rise, Seconds).OnEnd(() => Destroy(pop.Object));
    }

    // Which piano

    public void ChooseKeys()
    {
        if (!isHavePiano || isPlayAudio) return;
        // Before the first card nothing has to begin anew, and a pause stays one.
        bool hasBegun = endBeatIndex > 0;
        if (CanChangePiano || hasBegun && IsCountingDown)
        {
            pianoToggle.Flip();
            return;
        }
        if (hasBegun) Rewind();
        pianoToggle.SetState(PianoOrKey.isKeyBorad);
    }

    /// <summary>Who has no piano taps the covered keys. In time with the music, or with points, a child only leans on them.</summary>
    public void TouchKeys()
    {
        if (score == 0 && Follows) ChooseKeys();
    }

    /// <summary>The run begins again on the other instrument, also when the child changes its mind before it does.</summary>
    public void SelectPianoCallBack()
    {
        Rewind();
        // A tip that is cut off tells its end too.
        AudioManager.Instance.StopMp3();
        afterTip = BranchPlay;
        Say(isHavePiano ? "pianoTip" : "keyboardTip", () =>
        {
            if (this != null && IsRunning) afterTip?.Invoke();
        });
    }

    void ShowPiano()
    {
        keyboardMask.Active = isHavePiano;
        pianoLabel.Value = isHavePiano ? "有钢琴" : "无钢琴";
    }
}
