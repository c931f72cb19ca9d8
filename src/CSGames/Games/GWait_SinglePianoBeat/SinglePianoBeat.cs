using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>Notes ride along five ropes over a canyon, one at a time, and wait in the middle until the child has played them.</summary>
public partial class SinglePianoBeat : PianoNoteGame
{
    const float NoteWidth = 42, LineSpace = 55, TrackSpace = 180, CursorOffset = 1000;
    /// <summary>A note comes from the right edge of the screen, and leaves so far beyond the left one.</summary>
    const float Beyond = 100;
    /// <summary>Seconds: until the key lights up, until the note rides on by itself.</summary>
    const float WaitTime = 3, ShortestWait = 5, UsualWait = 15;
    const float SlideTime = 0.5f, RewardTime = 1, Grown = 1.2f;
    /// <summary>Hertz.</summary>
    const float errorRange = 10;
    const int FirstWhiteKey = 16, WhiteKeys = 14, MistakesOfTimeOut = 2;

    [TemplateField] protected MusicalNotationGameLayer musicDrawLine;
    [TemplateField] SceneObject Image_Bigo, Image_Effect;
    /// <summary>With the key. Null where no staff is seen.</summary>
    [TemplateField] BirdStaff clef;

    static readonly Color rope = Color.Parse("#7A4630");

    readonly record struct BeatInfo(int Beat, int[] Pitches);

    readonly Queue<BeatInfo> beatInfoList = [];
    CountIn countIn;
    SceneObject CurrentBeat;
    float Timer, GoNextTime;
    int level;
    bool IsGameStart, isCountDownEnd;
    /// <summary>Played or timed out; the host has not asked for the next one yet.</summary>
    bool isDone;
    /// <summary>After a right answer, or a countdown that still rings, the next note takes none until it stands still.</summary>
    bool IsPutDownRight;

    /// <summary>The note stands in the middle and waits for an answer.</summary>
    [NotCopied] public bool IsBeatCanCheck { get; private set; }
    /// <summary>Of the present note, -1 for none; of a chord the first.</summary>
    [NotCopied] public int C_Pitch { get; private set; } = -1;

    protected override bool HasBegun => isCountDownEnd;
    protected override bool IsWaiting => IsBeatCanCheck || IsGameStart && C_Pitch >= 0 && !isDone && !IsPutDownRight;

    /// <summary>Of the notes' way, above the lowest line.</summary>
    protected virtual float Height => 0;
    Vector3 Middle => new(musicDrawLine.Rect.Size.x / 2 - LineSpace / 2, Height);
    /// <summary>From the middle of the strip, which may be drawn smaller, to an edge of the screen.</summary>
    float HalfScreen => Rect.Size.x / 2 / musicDrawLine.Transform.Parent.LocalScale.x;
    Vector3 Head => HeadOf(CurrentBeat).LocalPosition;
    protected virtual (int Lowest, int Highest) ShownKeys => (48, 71);
    /// <summary>The key of the present note that can be seen; each octave is right.</summary>
    int ShownKey => C_Pitch >= ShownKeys.Lowest && C_Pitch <= ShownKeys.Highest ? C_Pitch : MiddleC + C_Pitch % Octave;

    protected override void OnCreated()
    {
        base.OnCreated();
        countIn = new CountIn(this, () =>
        {
            isCountDownEnd = true;
            StartGame();
        });
    }

    protected override void OnLeft()
    {
        IsGameStart = IsBeatCanCheck = false;
        if (beatInfoList.Count > 0) keyboard.ResetKeyboeardStatus();
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        if (node == null) return;
        JsonNode material = GameMaterial.EntryOf(node);
        GoNextTime = (float)material.Number("wait_time");
        if (GoNextTime < ShortestWait) GoNextTime = UsualWait;

        DropWaits();
        countIn.Stop();
        RemoveNote();
        (level, TotalUseTime) = (0, 0);
        IsGameStart = isCountDownEnd = isDone = false;

        string score = LessonUtil.URLtoLessonPath(material.Text("bgt"), false);
        DrawScore(string.IsNullOrEmpty(score) ? Platform.PackagedFolder + "/bgt/SingleBeat.bgt" : score);
        InitBoard(material);
        BeginRound(PianoOrKey.isKeyBorad);
    }

    protected virtual void InitBoard(JsonNode material) => keyboard.InitKeyboard(FirstWhiteKey, WhiteKeys);

    void DrawScore(string path)
    {
        musicDrawLine.initUI(NoteWidth, LineSpace, TrackSpace, 0, false, CursorOffset, true, true, false);
        musicDrawLine.hiddenMeasureEffect(true);
        musicDrawLine.initData(path);
        musicDrawLine.changeTrack(0);
        musicDrawLine.setEnableScroll(false);
        musicDrawLine.hiddenLyricsNode(true);
        musicDrawLine.hiddenCursorNode(true);
        musicDrawLine.hiddenMeasureNode(true);
        musicDrawLine.hiddenBeatNode(true);
        musicDrawLine.GetScrollViewNode().getChildByName("Scrollbar Horizontal").Active = false;
        foreach (Image line in musicDrawLine.GetstringContentNode1().GetAllInChildren<Image>()) line.Color = rope;
        if (clef != null) clef.Show(musicDrawLine.GetMeasureRender(0, 0));

        beatInfoList.Clear();
        TrackRender track = musicDrawLine.getTrackRender(0);
        foreach (Stroke stroke in Stroke.Of(track)) beatInfoList.Enqueue(new(stroke.Beat, stroke.Pitches));
        AllCount = beatInfoList.Count;
        logError($"{track.beatRenderLength}*************beatLength{track.beatRenderLength}");
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        Pipeline.startTune();
        if (IsGameStart) return;
        if (isCountDownEnd) StartGame();
        else StartCountDown();
    }

    protected override void _BranchPause()
    {
        countIn.Stop();
        PauseGame();
    }

    void PauseGame()
    {
        IsGameStart = IsBeatCanCheck = false;
        DropWaits(TimeAdd);
        AudioManager.Instance.StopMp3();
        log("游戏暂停");
    }

    protected override void _BranchBack()
    {
        isCountDownEnd = false;
        countIn.Stop();
    }

    void StartGame()
    {
        IsGameStart = IsPutDownRight = true;
        Every(1, TimeAdd);
        log("游戏开始");
        if (!isDone) ChangeNextBeat();
    }

    // A note comes and goes

    void ChangeNextBeat()
    {
        isDone = false;
        RemoveNote();
        if (!beatInfoList.TryPeek(out BeatInfo next)) return;
        CurrentBeat = MakeNote(musicDrawLine.getTrackRender(0).beatRenderArr[next.Beat], next.Beat);
        (C_Pitch, Timer, level) = (next.Pitches[0], 0, 0);
        Pipeline.Clear();
        CurrentBeat.Transform.LocalPosition = new Vector3(musicDrawLine.Rect.Size.x / 2 + HalfScreen, Height);
        MoveIn(CurrentBeat);
    }

    void MoveIn(SceneObject beat) =>
        Tween.MoveLocal(beat.Transform, Middle, SlideTime).OnEnd(() => (IsBeatCanCheck, IsPutDownRight) = (IsGameStart, false));

    protected virtual SceneObject MakeNote(in BeatRender beat, int index)
    {
        SceneObject note = musicDrawLine.createBeatNode(index, 0);
        musicDrawLine.GetPart1ContentNode.addChild(note);
        return note;
    }

    protected virtual Transform HeadOf(SceneObject note) => note.getChildByName(SpritePen.Head).Transform;

    void RemoveNote()
    {
        IsBeatCanCheck = false;
        Image_Bigo.Active = Image_Effect.Active = false;
        if (C_Pitch >= 0) keyboard.OnClearLightKey(ShownKey);
        C_Pitch = -1;
        if (CurrentBeat == null) return;
        Tween.Kill(CurrentBeat.Transform);
        CurrentBeat.Transform.LocalScale = Vector3.one;
        CurrentBeat.removeFromParent();
        CurrentBeat = null;
    }

    protected override void OnFrame()
    {
        if (IsBeatCanCheck) CheckBeat();
    }

    void CheckBeat()
    {
        bool wasLit = Timer >= WaitTime;
        Timer += Time.Delta;
        if (!wasLit && Timer >= WaitTime)
        {
            log("提示按键");
            keyboard.OnLightKeyForPitch(ShownKey);
        }
        if (Timer < GoNextTime) return;
        log("进行下一个音符");
        level = MistakesOfTimeOut;
        EndNote();
        MoveOut();
    }

    void EndNote()
    {
        IsBeatCanCheck = false;
        isDone = true;
        keyboard.OnClearLightKey(ShownKey);
    }

    void MoveOut()
    {
        Image_Bigo.Active = Image_Effect.Active = false;
        Tween.Kill(CurrentBeat.Transform);
        float gone = musicDrawLine.Rect.Size.x / 2 - HalfScreen - Beyond;
        Tween.MoveLocal(CurrentBeat.Transform, CurrentBeat.Transform.LocalPosition with { x = gone }, SlideTime).OnEnd(NextBeat);
    }

    void NextBeat()
    {
        RemoveNote();
        beatInfoList.Dequeue();
        bool isLast = beatInfoList.Count == 0;
        PostGameResultToServer(isLast, isLast ? null : ChangeNextBeat);
    }

    // Answers

    /// <summary>One note of a chord stands for all.</summary>
    int[] Asked => beatInfoList.Peek().Pitches;

    protected override void KeyDownCallBack(int[] pitches) => Effect(KeyTouches.Of(pitches, Asked) != KeyTouch.Wrong);
    protected override bool IsRightTone(float fre) => Asked.Length > 1 ? KeyData.IsAnyHeard(Asked, fre, errorRange) : Deal(C_Pitch, fre);

    protected override void JudgeCurFre(float fre)
    {
        bool isRight = IsRightTone(fre);
        logError($"得到的声音数据fre：{fre} 正确的声音数据Curfre：{AudioProcess.getFreNew(C_Pitch)}");
        logError("检测：" + isRight);
        log(isRight ? "检测正确" : "检测错误");
        // What is heard of a chord need not be one of its notes.
        if (isRight || Asked.Length == 1) Effect(isRight);
    }

    /// <summary>The note in any octave of a piano's middle.</summary>
    public static bool Deal(int pitch, float fre)
    {
        const int lowest = 36, highest = 96;
        int first = pitch - Math.Max(0, (pitch - lowest) / Octave) * Octave;
        for (int p = first; p <= Math.Max(pitch, highest); p += Octave)
            if (MathF.Abs(AudioProcess.getFreNew(p) - fre) <= errorRange) return true;
        return false;
    }

    void Effect(bool isRight)
    {
        // An answer may come while the note is still on its way.
        if (!IsBeatCanCheck) Tween.Complete(CurrentBeat.Transform);
        if (!isRight)
        {
            level++;
            companion.Wonder();
            Grow(Grown).OnEnd(() =>
            {
                (CurrentBeat.Transform.LocalPosition, CurrentBeat.Transform.LocalScale) = (Middle, Vector3.one);
                Play("PianoGame/uhOh");
            });
            return;
        }
        IsPutDownRight = true;
        EndNote();
        AddScore();
        companion.Cheer();
        Grow(Grown);
        Image_Effect.Transform.Position = HeadOf(CurrentBeat).Position with { z = Image_Effect.Transform.Position.z };
        Pop(Image_Effect, 0, 1);
        Pop(Image_Bigo, 1, 1.3f).Loops(2, LoopKind.ThereAndBack);
        Play("PianoGame/ohYeah", CilckDownRight);
    }

    void CilckDownRight()
    {
        if (this != null && isDone && CurrentBeat != null) After(RewardTime, MoveOut);
    }

    /// <summary>Around its head, which stays on its line.</summary>
    Tween Grow(float size)
    {
        Transform note = CurrentBeat.Transform;
        Tween.Kill(note);
        Tween.MoveLocal(note, Middle - Head * (size - 1), GrowTime);
        return Tween.Scale(note, size, GrowTime);
    }

    static Tween Pop(SceneObject picture, float from, float to)
    {
        Tween.Kill(picture.Transform);
        picture.Active = true;
        picture.Transform.LocalScale = new Vector3(from, from, 1);
        return Tween.Scale(picture.Transform, to, GrowTime);
    }
}
