using System.Globalization;
using System.Text.Json.Nodes;
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSGames;

/// <summary>Biscuits come along a belt, each with a note on it. The child plays the note, and the biscuit smiles.</summary>
public sealed class SinglePicturePlayGameLayer : PianoNoteGame
{
    /// <summary>Kinds of pictures: those of the material, and notes that smile from the start.</summary>
    const int PicturesByUrl = 1, SmilingNotes = 2;
    const int FirstWhiteKey = 16, WhiteKeys = 15, MostMistakes = 3, LeftHandClef = 2, TwoKeys = 2, ThreeKeys = 3, HighestPitch = 108;
    const float SlideTime = 1, Gone = 1000, HintTime = 3, HintAfterMistake = 0.1f, RewardTime = 1, errorRange = 14, UsualWait = 10;
    /// <summary>Between two black keys of a picture.</summary>
    const float KeyStep = 38;

    [TemplateField]
    sealed class NotePicture
    {
        public int duration;
        public Sprite laugh, cry;
    }

    [TemplateField] List<NotePicture> notes = [];
    [TemplateField] string[] names = [];
    [TemplateField] SceneObject card, twoKeys, threeKeys, marker;
    [TemplateField] Image picture, ownPicture, bgImg, clef;
    [TemplateField] Sprite treble, bass;
    [TemplateField] Text noteName, number, hand;

    BeatRender[] beats = [];
    JsonNode beatImageArr;
    NotePicture note;
    int curPictureBeatIndex, selectTime, pictureType;
    float waitTime;
    bool isPlay, isHere, isShowBeatNumber;

    /// <summary>The biscuit has come and waits for an answer.</summary>
    [NotCopied] public bool isKeyDown { get; private set; }
    [NotCopied] public int[] curPitchArr { get; private set; } = [];

    protected override bool HasBegun => isPlay;
    protected override bool IsWaiting => isPlay && isKeyDown;
    bool IsByUrl => pictureType == PicturesByUrl;
    bool IsGameOver => curPictureBeatIndex >= beats.Length || IsRest(beats[curPictureBeatIndex]);

    static bool IsRest(in BeatRender beat) => beat.isEmpty == 1 || beat.pitchArr is not { Length: > 0 };

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0), material = game.At("material_data").At(0);
        CancelCalls();
        ClearHighLight();
        (isPlay, isKeyDown, isHere) = (false, false, false);
        (pictureType, waitTime, isShowBeatNumber) = (material.Int("picture_type"), (float)material.Number("wait_time", UsualWait), material.Int("isShowNumber") == 0);
        beatImageArr = material.At("beatImageArr");
        if (game.Text("bgImg") != "") ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(game.Text("bgImg"), false), bgImg);
        BeginRound(FirstWhiteKey, WhiteKeys, PianoOrKey.isPiano);

        string score = LessonUtil.URLtoLessonPath(material.Text("bgt"), false);
        ReadScore(File.Exists(score) ? score : Platform.PackagedFolder + "/bgt/demo.bgt");
        curPictureBeatIndex = Math.Max(0, Array.FindIndex(beats, beat => !IsRest(beat)));
        NextCard();
    }

    void ReadScore(string path)
    {
        SharedEngine.Scores.Claim(this);
        BGTParse.parse(path, new BgtConfig(0));
        TrackRender track = BGTParse.render(new RenderInfor { baseNoteWidth = 60, spaceHeight = 60, viewWidth = 1334, viewHeight = 240, type = 1 }, [0]).trackRenderArr[0];
        beats = track.beatRenderArr;
        clef.Sprite = track.measureRenderArr[0].clef == LeftHandClef ? bass : treble;
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        isPlay = true;
        if (isKeyDown) Await();
    }

    protected override void _BranchPause()
    {
        isPlay = false;
        CancelCalls(WaitTimeModeNote);
        CancelCalls(ShowHighLight);
    }

    protected override void _BranchBack() { }

    // The biscuits

    void NextCard()
    {
        Tween.Kill(card.Transform);
        card.Active = !IsGameOver;
        if (IsGameOver) return;
        ref BeatRender beat = ref beats[curPictureBeatIndex++];
        (curPitchArr, selectTime, isHere) = (beat.pitchArr, 0, true);
        ForgetTone();
        Draw(beat);
        card.Rect.AnchoredPosition = card.Rect.AnchoredPosition with { x = Gone };
        Tween.MoveAnchoredX(card.Rect, 0, SlideTime).SetEase(Ease.OutQuad).OnEnd(() =>
        {
            isKeyDown = true;
            if (isPlay) Await();
        });
    }

    void Draw(in BeatRender beat)
    {
        int duration = beat.duration, group = ExperienceRhythmGameLayer.GetKeyType(curPitchArr);
        NoteRender first = beat.noteRenderLinearArr[0];
        hand.Value = first.isGhost == 1 ? "左手" : "右手";
        note = notes.Find(n => n.duration == duration) ?? notes[0];
        picture.Object.Active = !IsByUrl;
        ownPicture.Object.Active = IsByUrl;
        twoKeys.Active = !IsByUrl && group == TwoKeys;
        threeKeys.Active = !IsByUrl && group == ThreeKeys;
        noteName.Object.Active = !IsByUrl && group < 0;
        noteName.Value = first.numbered1 >= 1 && first.numbered1 <= names.Length ? names[first.numbered1 - 1] : "";
        marker.Active = !IsByUrl && group > 0;
        int place = group == TwoKeys ? (curPitchArr[0] % Octave - 1) / 2 : (curPitchArr[0] % Octave - 6) / 2;
        marker.Rect.AnchoredPosition = marker.Rect.AnchoredPosition with { x = KeyStep * (place - (group - 1) / 2f) };
        int finger = first.fingerArr is { Length: > 0 } fingers && fingers[0] > 0 ? fingers[0] : 0;
        number.Value = isShowBeatNumber && finger > 0 ? finger.ToString(CultureInfo.InvariantCulture) : "";
        Show(pictureType == SmilingNotes || IsByUrl);
    }

    void Show(bool isLaughing)
    {
        picture.Sprite = isLaughing ? note.laugh : note.cry;
        if (!IsByUrl) return;
        JsonNode own = beatImageArr.Items().FirstOrDefault(image => image.Int("pitch") == curPitchArr[0]);
        if (own == null) log("没有找到匹配的pitch");
        else MaterialPicture.Show(own.Text(isLaughing ? "imgUrl" : "wrongImg"), ownPicture);
    }

    /// <summary>Time for an answer begins anew.</summary>
    void Await()
    {
        CancelCalls(WaitTimeModeNote);
        if (waitTime > 0) CallLater(WaitTimeModeNote, waitTime);
        HintAfter(HintTime);
    }

    void HintAfter(float seconds)
    {
        CancelCalls(ShowHighLight);
        CallLater(ShowHighLight, seconds);
    }

    void ShowHighLight()
    {
        foreach (int pitch in curPitchArr) keyboard.OnLightKeyForPitch(pitch);
    }

    void ClearHighLight()
    {
        CancelCalls(ShowHighLight);
        foreach (int pitch in curPitchArr) keyboard.OnClearLightKey(pitch);
    }

    // Answers

    static bool IsSameKey(int a, int b) => (a - b) % Octave == 0;

    protected override void KeyDownCallBack(int[] pitches)
    {
        // Chords are judged when all their keys are down.
        if (curPitchArr.Length > 1 && pitches.Length != curPitchArr.Length) return;
        Await();
        if (curPitchArr.All(wanted => curPitchArr.Length == 1 ? IsSameKey(wanted, pitches[0]) : pitches.Any(pitch => IsSameKey(wanted, pitch)))) AnswerRight();
        else if (++selectTime >= MostMistakes) GiveUp();
        else AnswerWrong();
    }

    protected override void JudgeCurFre(float fre)
    {
        if (curPitchArr.Length > 1 || IsHeard(curPitchArr[0], fre)) AnswerRight();
        else AnswerWrong();
    }

    /// <summary>A black key in any octave, a white one in its own.</summary>
    static bool IsHeard(int pitch, float fre)
    {
        if (ExperienceRhythmGameLayer.GetKeyType([pitch]) < 0) return Near(pitch);
        for (int p = pitch % Octave + 2 * Octave; p <= HighestPitch; p += Octave) if (Near(p)) return true;
        return false;

        bool Near(int p) => MathF.Abs(AudioProcess.getFreNew(p) - fre) < errorRange;
    }

    void AnswerRight()
    {
        AddScore();
        companion.Cheer();
        Show(true);
        Pulse();
        Play("PianoGame/ohYeah");
        EndCard();
    }

    void AnswerWrong()
    {
        companion.Wonder();
        Play("PianoGame/uhOh");
        Show(false);
        Pulse().OnEnd(() => Show(pictureType == SmilingNotes || IsByUrl));
        HintAfter(HintAfterMistake);
    }

    void WaitTimeModeNote()
    {
        selectTime = MostMistakes;
        GiveUp();
    }

    void GiveUp()
    {
        companion.Wonder();
        Play("PianoGame/uhOh");
        Show(false);
        Pulse();
        EndCard();
    }

    Tween Pulse()
    {
        Tween.Kill(card.Transform);
        card.Transform.LocalScale = Vector3.one;
        return Tween.Scale(card.Transform, 1.1f, GrowTime).Loops(2, LoopKind.ThereAndBack);
    }

    void EndCard()
    {
        isKeyDown = false;
        CancelCalls(WaitTimeModeNote);
        ClearHighLight();
        CallLater(PostToServer, RewardTime);
    }

    void PostToServer()
    {
        GameResultInfo result = ResultOf(selectTime, IsGameOver ? null : GameOver);
        result.showIntegralTime = -1;
        GameEnd(result);
    }

    /// <summary>The biscuit rides away, and the next one comes.</summary>
    void GameOver()
    {
        if (!isHere) return;
        isHere = false;
        Tween.MoveAnchoredX(card.Rect, -Gone, SlideTime).OnEnd(NextCard);
    }
}
