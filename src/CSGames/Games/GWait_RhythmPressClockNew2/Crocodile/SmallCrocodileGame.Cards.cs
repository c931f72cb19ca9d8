using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// What is special about its cards, and how an answer is judged.
public partial class SmallCrocodileGame
{
    /// <summary>Kinds of cards: those that leave with a cheer, and those that wait for ever after the first one.</summary>
    const int Cheering = 0, Patient = 2;
    const float Volume = 0.8f;
    /// <summary>The bells sound so much above what is written.</summary>
    const int BellOctaves = 2;
    /// <summary>Hertz by degree, from do to the high do.</summary>
    static readonly float[] melodica = [525, 593, 661, 715, 795, 879, 1000, 1061];

    /// <summary>Frequencies of <see cref="testChange"/> pass the filter as those of the microphone do.</summary>
    public bool bTestFilter;

    int[] degrees = [];
    /// <summary>The time ran out and the card stayed.</summary>
    protected bool isEndCountdown;

    protected override bool IsWaiting => isPlay && base.IsWaiting;
    protected override bool IsPatient => pictureType == Patient && !IsAtStart;
    protected virtual bool TellsMistakes => true;
    /// <summary>A tapped bell's own sound may ring out first.</summary>
    protected override float RecordDelay => clockRollCallMp3Url == "" ? 0 : 1;

    protected override int KeyOf(int pitch) => MiddleC + pitch % Octave;

    protected override void BringCard(Action arrived)
    {
        (degrees, isEndCountdown) = (GetNumbered(), false);
        ShowBellHints();
        (_ddSinglePictureNode.beatRender, _ddSinglePictureNode.keyData) = (curBeatRender, KeyData.Of(curPitchArr));
        (_ddSinglePictureNode.pictureType, _ddSinglePictureNode.curHandFlag) =
            (pictureType, curBeatRender.noteRenderArr[0].isGhost == 1 ? 0 : 1);
        _ddSinglePictureNode.initBeatNode(singlePictureBeatContentNode, arrived);
        NoteRender note = curBeatRender.noteRenderLinearArr[^1];
        _ddSinglePictureNode.drawBeatNode(isNew ? 0 : NameOf(note));
        if (HasKeys) _ddSinglePictureNode.ShowSign(NoteName.SignOf(NoteName.PitchOf(curBeatRender, note), NameOf(note)));
        if (isNew) _ddSinglePictureNode.LoadPicture(PictureOfCard());
        log("可以点击了");
    }

    protected override void SendCardAway(Action gone) => _ddSinglePictureNode.MoveOut(isNew ? 1 : GrowTime, gone);

    protected override void RemoveCard()
    {
        ForgetFirstBell();
        _ddSinglePictureNode.Remove();
    }

    /// <summary>The bell or the key of each note, from do to the high do.</summary>
    int[] GetNumbered() => Array.ConvertAll(curBeatRender.noteRenderArr, note => range.BellOf(NameOf(note), OctaveOf(curBeatRender, note)));

    /// <summary>Keys have their names in every key. The bells follow the song, so that it fits all eight.</summary>
    int NameOf(in NoteRender note) =>
        HasKeys ? NoteName.Of(curBeatRender, note, Signature, NameKind.Letter) : note.numbered1;

    /// <summary>0 from the middle do on.</summary>
    int OctaveOf(in BeatRender beat, in NoteRender note) =>
        HasKeys ? (NoteName.PitchOf(beat, note) - higher) / Octave - MiddleC / Octave : note.octave1;

    string PictureOfCard()
    {
        int degree = degrees[^1] == DeskBells.HighDo ? DeskBells.HighDo : NameOf(curBeatRender.noteRenderLinearArr[^1]);
        return noteImgArr.Items().LastOrDefault(image => image.Int("numbered") == degree)
            .Text(degrees.Length > 1 ? "note2_url" : "note_url");
    }

    protected override void OnLastCardGone()
    {
        log($"最低通过率：{passRate} 正确率：{Score * 100f / Math.Max(1, CardCount)}");
        Pipeline.stopTune();
    }

    // Answers

    protected override void PressKeys(int[] pitches)
    {
        if (!IsWaiting) log("不能点击");
        base.PressKeys(pitches);
    }

    /// <summary>A wrong key costs a star, but never ends the card.</summary>
    protected override void KeyDownCallBack(int[] pitches)
    {
        // One note of a chord stands for all.
        bool isRight = KeyTouches.Of(pitches, curPitchArr) != KeyTouch.Wrong;
        log(isRight ? "正确" : "错误");
        if (isRight)
        {
            EndCard();
            return;
        }
        selectTime++;
        AnswerWrong(counts: false);
    }

    protected override bool IsRightTone(float fre)
    {
        int[] pitches = HasKeys || Signature % 10 == 0 ? curPitchArr : Array.ConvertAll(curBeatRender.noteRenderArr, PitchOfDegree);
        if (pitches.Length > 1) return KeyData.IsAnyHeard(pitches, fre, correctPitchValue, KeyOf);
        bool IsNear(float written, float part = 1) => KeyData.IsHeard(pitches[0], written, fre, part * correctPitchValue);
        // A digit does not tell the octave, and the key that lights up may lie in another.
        if (!isNew && IsNear(AudioProcess.getFreNew(KeyOf(pitches[0])))) return true;
        if (IsNear(needFre)) return true;
        if (!isNew || voiceType != VoiceType.KouFengQin) return false;
        // The melodica's table is that of a sharp instrument; one that is in tune sounds an octave below the bells, or two octaves,
        // where notes lie closer together. In a tune that goes below middle c, what is written may lie deeper still.
        const float usual = 523;
        bool IsNearDeep(float written) => IsNear(written, MathF.Min(1, written / usual));
        float bell = DeskBells.FrequencyOf(degrees[0]);
        return IsNear(bell / 2) || IsNearDeep(bell / 4) || IsNearDeep(AudioProcess.getFreNew(pitches[0]));
    }

    /// <summary>In C. A song in another key is played as if in C, too, when its notes go by their place in the scale.</summary>
    static int PitchOfDegree(NoteRender note) => DeskBells.PitchOf(note.numbered1) + (note.octave1 - BellOctaves) * Octave;

    float needFre => isNew ? NormalFree(degrees[0]) : AudioProcess.getFreNew(curPitchArr[0]);

    /// <summary>Hertz of a bell, or of the melodica's key for it.</summary>
    float NormalFree(int degree) =>
        voiceType == VoiceType.KouFengQin ? melodica.ElementAtOrDefault(degree - 1) : DeskBells.FrequencyOf(degree);

    protected override void JudgeCurFre(float fre)
    {
        // What is heard of a chord need not be one of its notes.
        bool isRight = IsRightTone(fre);
        if (isRight || curPitchArr.Length == 1) UpdatePicture(isRight);
    }

    void UpdatePicture(bool isRight)
    {
        if (isRight) EndCard();
        else AnswerWrong();
    }

    /// <summary>Answers as if the instrument had been heard.</summary>
    public void testChange(float fre)
    {
        if (bTestFilter) Pipeline.dealWithFre(fre, 0);
        else if (IsWaiting && fre >= 0) JudgeCurFre(fre);
    }

    protected override void ShowMistake()
    {
        log("播放错误音频:" + uhOhAudioPath);
        // Two bells that say their own names are not talked over.
        bool isTalking = curPitchArr.Length > 1 && clockRollCallMp3Url != "";
        if (TellsMistakes && !isTalking) AudioManager.Instance.PlayMp3(uhOhAudioPath, volume: Volume);
        _ddSinglePictureNode.ShowWrong();
    }

    void ShowRight()
    {
        log("播放正确音频:" + ohYeahAudioPath);
        companion.Cheer();
        AudioManager.Instance.PlayMp3(ohYeahAudioPath, volume: Volume);
        _ddSinglePictureNode.ShowStar(scoreSpr);
    }

    /// <summary>
    /// Among digits, the first card after the start or a pause stays when its time is over, for one star. Cheering ones never do.
    /// </summary>
    protected override void TimeOut()
    {
        isEndCountdown = IsAtStart && !isNew && pictureType != Cheering;
        if (!isEndCountdown) base.TimeOut();
    }

    protected override void EndCard()
    {
        ForgetFirstBell();
        if (isEndCountdown) selectTime = MostMistakes;
        base.EndCard();
    }

    protected override GameResultInfo ResultOfCard(Action goOn)
    {
        GameResultInfo result = ResultOf(selectTime, goOn);
        (result.score, result.isCanNextQuestion) = (Score * PointsForRight, HasNextCard);
        integral = result.getStar;
        return result;
    }

    protected override void OnAnsweredCardLeaving()
    {
        if (pictureType == Cheering) ShowRight();
    }
}
