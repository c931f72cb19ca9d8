using com.quorble.common;

namespace CSGames;

/// <summary>
/// A woodpecker pecks a short rhythm and the child taps it back on the tree. The first tap begins the child's own count; each further one
/// belongs to the next note that is still open. After every rhythm both climb to the next branch.
/// </summary>
public sealed partial class PeckerGameMain : LittleGameBase
{
    const float StartTime = 1.5f, AnswerTime = 1, ResultTime = 0.5f, Patience = 6, ReminderTime = 5, ClimbTime = 0.3f, CloudDrop = 50;
    /// <summary>Half of the window around a note, in beats.</summary>
    const float Window = 0.15f;
    const int BarkHeight = 750;
    static readonly float[] cloudTimes = [40, 30, 20];
    static readonly Color heard = new(0.72f, 0.47f, 0.25f), right = new(0.24f, 0.79f, 0.54f), wrong = new(1, 0.42f, 0.42f);

    // Set by the template
    [TemplateField] SceneObject cloudGO, peckerClickObj, tipArrow, peckerGO, branchGO, treeRootGO;
    [TemplateField] SceneObject treeTrunkGO, roundsGO, tipReplayBtnGO, groupStatusPre, beats, beatPre;
    [TemplateField] ClipPlayer peckerAnim;
    [TemplateField] AudioClip woodAudioClip, clickTip, resultClip;
    [TemplateField] Text prompt;
    [TemplateField] Companion companion;

    /// <summary>What is pecked in a round. Seconds, from the first note on.</summary>
    sealed record Rhythm(float[] Times, float Length, float BeatTime);

    readonly PeckerGameJsonData peckerGameJsonData = new();
    /// <summary>Of each round.</summary>
    readonly List<Rhythm> rhythms = [];
    float[] noteTimesList = [];
    bool[] isHit = [];
    float timer, oldTime, intervalTime;
    int playRoundCount, noteIndex, noteClickIndex, noteClickRightCount, clickTimes, clickPeckerCount, clickTipBtnCount, inLiveMode;
    bool isGameEnd, isPassRound, isPlayBGT, isClickBtn, isTipPlaying;

    AudioSource audioSource => Get<AudioSource>();
    bool IsOnTheRight => playRoundCount % 2 == 1;
    SceneObject Branch(bool ofRight) => branchGO.Transform.Child(ofRight ? 1 : 0).Object;

    protected override void OnCreated()
    {
        peckerAnim.Object.GetOrAdd<PeckerGameAnimEvent>().ShowVoiceDel += SetVoiceImage;
        peckerClickObj.Get<StrokePad>().Down = _ => OnButtonClick(peckerClickObj);
        peckerGO.Get<Button>().Clicked.Add(TipReplay);
    }

    /// <summary>For a caller that hosts the game itself. It comes hidden.</summary>
    public static PeckerGameMain Create() => CreateHidden<PeckerGameMain>("GWait_PeckerGame/Prefabs/PeckerGame/PeckerGame");

    /// <summary>A material as text, with or without its "game_group" around it.</summary>
    public void setData(string material) => _InitData(GameMaterial.Read(material).Content);

    public void setInLiveMode(int mode) => inLiveMode = mode;

    protected override void _InitData(JsonNode node)
    {
        List<string> bgtList = peckerGameJsonData.bgtList;
        bgtList.Clear();
        bgtList.AddRange(GameMaterial.EntryOf(node).At("bgtList").Items().Select(url => url.AsText()));
        rhythms.Clear();
        // Nobody could end a round without notes.
        rhythms.AddRange(bgtList.Select(ReadRhythm).Where(rhythm => rhythm.Times.Length > 0));
        if (rhythms.Count == 0) throw new InvalidDataException("There is no rhythm to tap back.");
        (playRoundCount, isGameEnd, isTipPlaying) = (0, false, false);
        ForgetAttempts();
        foreach (Transform part in Moving) Tween.Kill(part);
        DropWaits();
        CreateTopGroups(rhythms.Count);
        treeRootGO.Active = true;
        treeRootGO.Transform.LocalPosition =
            treeTrunkGO.Transform.LocalPosition = branchGO.Transform.LocalPosition = cloudGO.Transform.LocalPosition = Vector3.zero;
        DriftClouds();
        SetPeckerPos();
        SetIsHidePauseButton(false);
        InitRoundData();
        PausePlayGame();
    }

    // Pausing

    IEnumerable<Transform> Moving
    {
        get
        {
            for (int i = 0; i < cloudGO.Transform.ChildCount; i++) yield return cloudGO.Transform.Child(i);
            foreach (SceneObject part in new[] { cloudGO, treeTrunkGO, treeRootGO, branchGO, resultGO }) yield return part.Transform;
        }
    }

    protected override void _BranchPlay() => StartPlayGame();
    protected override void _BranchPause() => PausePlayGame();

    public void StartPlayGame()
    {
        IsPaused = false;
        foreach (Transform part in Moving) Tween.Resume(part);
        if (isTipPlaying) audioSource.Resume();
    }

    public void PausePlayGame()
    {
        IsPaused = true;
        foreach (Transform part in Moving) Tween.Pause(part);
        isTipPlaying = audioSource.IsPlaying;
        audioSource.Pause();
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    // A round

    void InitRoundData()
    {
        timer = oldTime = 0;
        noteIndex = noteClickIndex = noteClickRightCount = clickTimes = clickPeckerCount = clickTipBtnCount = 0;
        (isPassRound, isPlayBGT, isClickBtn) = (true, true, false);
        Rhythm rhythm = rhythms[playRoundCount];
        (noteTimesList, intervalTime, isHit) = (rhythm.Times, rhythm.BeatTime * Window, new bool[rhythm.Times.Length]);
        ShowBeats(rhythm.Length);
        ShowReplay(false);
        peckerClickObj.Active = false;
        prompt.Value = "听一听，啄木鸟敲了什么？";
        After(StartTime, BeginRound);
    }

    void BeginRound() => isPassRound = false;

    /// <summary>Empty for a score that is missing or has no notes.</summary>
    Rhythm ReadRhythm(string url)
    {
        string path = LessonUtil.URLtoLessonPath(url, false);
        SharedEngine.Scores.Claim(this);
        VandrelScoreData score = File.Exists(path) ? VDMiDiManager.Instance.GetMusicScoreRenderData(path, 0, 110, 30, 1334, 750, 0) : new();
        Stroke[] strokes = score.trackRenderArr.Length > 0 ? Stroke.Of(score.trackRenderArr[0]) : [];
        if (strokes.Length == 0)
        {
            logError("没有节奏 " + path);
            return new([], 0, 0);
        }
        // The child's first tap is the first note, whatever rests stand before it.
        float first = strokes[0].Time;
        return new([.. strokes.Select(stroke => stroke.Time - first)], score.totalTime - first, 60f / score.tempo);
    }

    /// <summary>An acorn for each note, as far apart as the notes are.</summary>
    void ShowBeats(float length)
    {
        for (int i = beats.Transform.ChildCount - 1; i >= 0; i--) beats.Transform.Child(i).Object.Recycle();
        float width = beats.Rect.Size.x;
        foreach (float time in noteTimesList)
        {
            SceneObject beat = beatPre.Spawn(beats.Transform);
            beat.Rect.AnchoredPosition = new Vector2(width * time / length, 0);
            beat.Active = false;
        }
    }

    void Mark(int note, Color color)
    {
        SceneObject beat = beats.Transform.Child(note).Object;
        beat.Active = true;
        beat.Get<Image>().Color = color;
        Tween.Complete(beat.Transform);
        if (color == wrong) Liveliness.Shake(beat.Transform);
        else Tween.Scale(beat.Transform, 1.5f, 0.2f).From().SetEase(Ease.OutBack);
    }

    protected override void OnFrame()
    {
        if (IsPaused || isGameEnd || isPassRound) return;
        timer += Time.Delta;
        if (isPlayBGT) PlayPattern();
        else if (isClickBtn) CloseWindows();
        else if (timer > oldTime + clickTip.Length + ReminderTime) PlayTip();
    }

    void PlayPattern()
    {
        if (noteIndex >= noteTimesList.Length || timer < noteTimesList[noteIndex]) return;
        Mark(noteIndex++, heard);
        PlayWoodPeckerVoice();
        if (noteIndex < noteTimesList.Length) return;
        isPlayBGT = false;
        oldTime = timer;
        After(AnswerTime, ShowTipReplayBtn);
    }

    void CloseWindows()
    {
        if (clickTimes < noteTimesList.Length && timer >= noteTimesList[clickTimes] + intervalTime)
        {
            if (!isHit[clickTimes]) Mark(clickTimes, wrong);
            clickTimes++;
            noteClickIndex = Math.Max(noteClickIndex, clickTimes);
        }
        float patience = clickPeckerCount < noteTimesList.Length ? Patience : 0;
        if (timer > noteTimesList[^1] + intervalTime + patience) EndRound();
    }

    // Listening again

    void ShowTipReplayBtn()
    {
        if (isPlayBGT || isClickBtn || isPassRound) return;
        ShowReplay(true);
        peckerClickObj.Active = tipArrow.Active = true;
        prompt.Value = "轮到你啦，照样敲一敲树洞！";
        Transform arrow = tipArrow.Transform;
        Tween.Kill(arrow);
        arrow.LocalPosition = new Vector3(0, 115);
        Tween.MoveLocal(arrow, new Vector3(0, 135), 0.8f).Loops(3).OnEnd(() => tipArrow.Active = false);
    }

    void ShowReplay(bool isShown)
    {
        tipReplayBtnGO.Active = isShown;
        peckerGO.Get<Button>().Interactable = isShown;
        if (!isShown) tipArrow.Active = false;
    }

    public void TipReplay()
    {
        if (isPlayBGT || IsPaused || isClickBtn || isPassRound) return;
        ShowReplay(false);
        peckerClickObj.Active = false;
        (timer, noteIndex, isPlayBGT) = (0, 0, true);
        clickTipBtnCount++;
        prompt.Value = "再听一听！";
        for (int i = 0; i < noteTimesList.Length; i++) beats.Transform.Child(i).Object.Active = false;
    }

    void PlayTip()
    {
        oldTime = timer;
        audioSource.Clip = clickTip;
        audioSource.Play();
        if (!peckerClickObj.Active) return;
        Tween.Complete(peckerClickObj.Transform);
        Tween.Scale(peckerClickObj.Transform, 1.1f, 0.2f).SetEase(Ease.InOutSine).Loops(4, LoopKind.ThereAndBack);
    }

    // Tapping

    public void OnButtonClick(SceneObject touched)
    {
        int count = noteTimesList.Length;
        if (isPlayBGT || IsPaused || isGameEnd || isPassRound || count == 0 || noteClickIndex >= count && clickPeckerCount >= count)
            return;
        if (!isClickBtn)
        {
            (timer, clickTimes, isClickBtn) = (0, 0, true);
            ShowReplay(false);
        }
        clickPeckerCount++;
        int note = Math.Min(noteClickIndex, count - 1);
        // A tap that is nearer to the note before leaves the next one to its own.
        bool isForBefore = note > 0 && timer < noteTimesList[note] - intervalTime
            && timer - noteTimesList[note - 1] < noteTimesList[note] - timer;
        if (!isForBefore && noteClickIndex <= count - 2) noteClickIndex++;
        DOClick(note, isForBefore);
    }

    void DOClick(int note, bool isForBefore)
    {
        bool isRight = MathF.Abs(timer - noteTimesList[note]) <= intervalTime;
        if (!isHit[note] && !isForBefore) Mark(note, isRight ? right : wrong);
        isHit[note] |= isRight;
        // Further taps may fall on the last note, and each counts.
        if (isRight) noteClickRightCount++;
        PlayWoodPeckerVoice();
        if (clickPeckerCount >= noteTimesList.Length && note == noteTimesList.Length - 1 && !isForBefore) EndRound();
    }

    void EndRound()
    {
        // The last tap may come before the last windows have closed.
        for (; clickTimes < noteTimesList.Length; clickTimes++)
            if (!isHit[clickTimes]) Mark(clickTimes, wrong);
        (isPlayBGT, isClickBtn, isPassRound) = (true, false, true);
        After(ResultTime, ShowResult);
    }

    // The woodpecker

    /// <summary>One peck, with its sound.</summary>
    public void PlayWoodPeckerVoice()
    {
        peckerAnim.Play("pecker_play");
        audioSource.PlayOnce(woodAudioClip);
    }

    public void SetVoiceImage(bool isShown) => Branch(IsOnTheRight).Transform.Child(0).Child(0).Object.Active = isShown;

    /// <summary>It sits on the lower branch, left and right in turn, and looks at the tree.</summary>
    void SetPeckerPos()
    {
        foreach (bool side in new[] { false, true })
        {
            Transform branch = Branch(side).Transform;
            branch.LocalPosition = branch.LocalPosition with { y = side == IsOnTheRight ? 0 : 248 };
            branch.Child(0).Child(0).Object.Active = false;
        }
        peckerAnim.Object.Active = true;
        Transform pecker = peckerGO.Transform;
        pecker.SetParent(Branch(IsOnTheRight).Transform.Child(0), false);
        pecker.LocalPosition = Vector3.zero;
        pecker.LocalScale = new Vector3(IsOnTheRight ? -1 : 1, 1, 1);
    }

    // Between rounds

    void CreateTopGroups(int count)
    {
        for (int i = roundsGO.Transform.ChildCount - 1; i >= 0; i--) roundsGO.Transform.Child(i).Object.Recycle();
        for (int i = 0; i < count; i++)
        {
            SceneObject marker = groupStatusPre.Spawn(roundsGO.Transform);
            marker.Name = "status" + i;
            marker.Transform.Child(0).Object.Active = false;
        }
    }

    void ChangeGroupImgStatus(int index)
    {
        if (index >= roundsGO.Transform.ChildCount) return;
        SceneObject tick = roundsGO.Transform.Child(index).Child(0).Object;
        tick.Active = true;
        Tween.Scale(tick.Transform, 0.2f, 0.3f).From().SetEase(Ease.OutBack);
    }

    void DriftClouds()
    {
        for (int i = 0; i < cloudGO.Transform.ChildCount; i++)
        {
            Transform cloud = cloudGO.Transform.Child(i);
            Tween.Kill(cloud);
            cloud.LocalPosition = cloud.LocalPosition with { x = -1000 };
            Tween.MoveLocal(cloud, cloud.LocalPosition with { x = 1000 }, cloudTimes[i % cloudTimes.Length]).Loops(-1).SetEase(Ease.Linear);
        }
    }

    /// <summary>The tree runs down past the screen until the next branch is there.</summary>
    void NextRounds()
    {
        Transform clouds = cloudGO.Transform;
        peckerClickObj.Active = false;
        if (playRoundCount == 0)
        {
            TreeBackToStart();
            return;
        }
        prompt.Value = "往上爬！";
        Tween.MoveLocal(clouds, clouds.LocalPosition with { y = clouds.LocalPosition.y - CloudDrop }, 1);
        if (playRoundCount > 1)
        {
            ScrollBranches();
            return;
        }
        Sink(treeRootGO, Rect.Size.y).OnEnd(() => treeRootGO.Active = false);
        Sink(treeTrunkGO, BarkHeight);
        Sink(branchGO, Rect.Size.y).OnEnd(ScrollBranches);
    }

    /// <summary>Down past the branches to the foot of the tree. A single round is there already.</summary>
    void TreeBackToStart()
    {
        if (rhythms.Count == 1)
        {
            BeginAttempt();
            return;
        }
        Transform clouds = cloudGO.Transform, root = treeRootGO.Transform, branches = branchGO.Transform;
        Vector3 above = new(0, Rect.Size.y), below = -above;
        prompt.Value = "从头再来！";
        Tween.MoveLocal(clouds, clouds.LocalPosition with { y = 0 }, 1);
        Rise(treeTrunkGO.Transform, new Vector3(0, -BarkHeight), Vector3.zero).Loops(4).OnEnd(() =>
        {
            treeRootGO.Active = true;
            Rise(root, below, Vector3.zero);
        });
        Rise(branches, branches.LocalPosition, above).OnEnd(() =>
        {
            peckerAnim.Object.Active = false;
            Rise(branches, below, above).Loops(3).OnEnd(() =>
            {
                SetPeckerPos();
                Rise(branches, below, Vector3.zero);
                BeginAttempt();
            });
        });
    }

    void BeginAttempt()
    {
        CreateTopGroups(rhythms.Count);
        InitRoundData();
    }

    static Tween Rise(Transform part, Vector3 from, Vector3 to)
    {
        Tween.Kill(part);
        part.LocalPosition = from;
        return Tween.MoveLocal(part, to, ClimbTime).SetEase(Ease.Linear);
    }

    static Tween Sink(SceneObject part, float depth) =>
        Tween.MoveLocal(part.Transform, new Vector3(0, -depth), ClimbTime).SetEase(Ease.Linear);

    /// <summary>A pair of empty branches passes; the woodpecker sits on the one after it.</summary>
    void ScrollBranches()
    {
        var above = new Vector3(0, Rect.Size.y);
        peckerAnim.Object.Active = false;
        Tween.Kill(treeTrunkGO.Transform);
        treeTrunkGO.Transform.LocalPosition = Vector3.zero;
        Sink(treeTrunkGO, BarkHeight).Loops(2).OnEnd(() => treeTrunkGO.Transform.LocalPosition = Vector3.zero);
        Sink(branchGO, above.y).OnEnd(() =>
        {
            branchGO.Transform.LocalPosition = above;
            Sink(branchGO, above.y).OnEnd(() =>
            {
                branchGO.Transform.LocalPosition = above;
                SetPeckerPos();
                Tween.MoveLocal(branchGO.Transform, Vector3.zero, ClimbTime / 2).OnEnd(InitRoundData);
            });
        });
    }
}
