namespace CSGames;

/// <summary>
/// Notes fall in lanes, each towards its pad, and are caught while they touch it. Three games are played this way; they differ in what a
/// lane means, in how a pad is played, and in what they report.
/// </summary>
public abstract class CatchGame : TimedGame
{
    /// <summary>
    /// Half the height of the zone of a pad, in layout units. The newest note in it is caught, so the next eighth, 110 units behind, must
    /// come in clearly later than this one is played.
    /// </summary>
    const float Reach = 35;
    /// <summary>How far the middle of that zone lies above the place where a note is on its beat: children are rather late than early.</summary>
    const float ZoneAt = -25;

    protected readonly record struct FallingNote(float Time, int Lane, VandrelNoteData Note);

    [TemplateField] protected SceneObject noteContent, effectParent;
    [TemplateField] SceneObject poolPrefab, _blowEffectPrb;
    /// <summary>One for each lane.</summary>
    [TemplateField] protected StrokePad[] pads = [];

    protected CatchZone[] zones = [];
    NoteStream stream;
    FallingNote[] notes = [];
    bool[] isInside = [];
    int first;
    protected int _correctNote, _wrongNote, _tipsAmount, _retryAmount;

    protected int NoteCount => notes.Length;

    // What differs

    protected abstract string NoteName { get; }
    /// <summary>In the order of their times.</summary>
    protected abstract IEnumerable<FallingNote> ReadNotes();
    protected virtual void Dress(SceneObject note, FallingNote data) { }
    /// <summary>The ends of what touches a zone, in layout units upwards from a note's place.</summary>
    protected virtual (float Low, float High) ExtentOf(FallingNote note) => (-50, 50);
    /// <summary>The moment of the score that stands at the container's place.</summary>
    protected virtual float DrawnTime => timer;
    protected abstract void ClickRight(int lane);
    protected abstract void Missed(int lane);

    // A round

    protected override void OnCreated()
    {
        stream = new NoteStream(noteContent, poolPrefab, NoteName, Vector2.up) { Placed = Place, Ahead = 900, Behind = 1100 };
        zones = [.. pads.Select(pad => pad.Get<CatchZone>())];
        for (int i = 0; i < pads.Length; i++) Bind(pads[i], i);
    }

    protected virtual void Bind(StrokePad pad, int lane) => pad.Down = _ => Catch(lane);

    protected override void _InitData(JsonNode node) => SetData(node);

    public virtual void SetData(JsonNode node)
    {
        LoadRound(new GameMaterial(node).Entry);
        log("总音符数" + NoteCount);
        BranchPause();
    }

    protected override void ResetRound()
    {
        base.ResetRound();
        notes = [.. ReadNotes().OrderBy(note => note.Time)];
        foreach (CatchZone zone in zones) zone.Clear();
        isInside = new bool[notes.Length];
        first = _correctNote = _wrongNote = 0;
        stream.Begin([.. notes.Select(note => note.Time)], moveSpeed, DrawnTime);
    }

    protected IEnumerable<FallingNote> TrackNotes(int track, Func<VandrelNoteData, int> laneOf) =>
        track >= scoreData.trackRenderArr.Length
            ? []
            :
            [
                .. scoreData.GetNoteDataList(scoreData.trackRenderArr[track].beatRenderArr, true)
                    .Select(note => new FallingNote(note.offsetTime, laneOf(note), note))
            ];

    void Place(int index, SceneObject note)
    {
        note.Rect.AnchoredPosition = new Vector2(pads[notes[index].Lane].Rect.AnchoredPosition.x, note.Rect.AnchoredPosition.y);
        Dress(note, notes[index]);
    }

    protected override void PlayFrame()
    {
        stream.Move(DrawnTime);
        for (int i = first; i < notes.Length && HasArrived(i); i++)
        {
            bool isIn = !HasPassed(i);
            if (isIn == isInside[i]) continue;
            isInside[i] = isIn;
            if (stream[i] is not SceneObject note) continue;
            if (isIn) zones[notes[i].Lane].Enter(note);
            else zones[notes[i].Lane].Leave(note);
        }
        while (first < notes.Length && HasPassed(first)) first++;
    }

    float AboveZone(int note) => (notes[note].Time - timer) * moveSpeed - ZoneAt;
    bool HasArrived(int note) => AboveZone(note) + ExtentOf(notes[note]).Low <= Reach;
    bool HasPassed(int note) => AboveZone(note) + ExtentOf(notes[note]).High <= -Reach;

    /// <summary>What waits to be played next, for those who play by the clock.</summary>
    public (float Time, int Lane)? Pending
    {
        get
        {
            for (int i = first; i < notes.Length; i++)
                if (notes[i].Time > timer - 0.2f && (!HasArrived(i) || stream[i] != null)) return (notes[i].Time, notes[i].Lane);
            return null;
        }
    }

    // Catching

    protected void Catch(int lane)
    {
        if (!isGameing) return;
        CatchZone zone = zones[lane];
        if (!zone.isInArea)
        {
            _wrongNote++;
            Missed(lane);
            return;
        }
        _correctNote++;
        int index = first;
        while (stream[index] != zone._curNote) index++;
        zone.SetBeatPrbObjPosition(_blowEffectPrb.Spawn(effectParent.Transform));
        Burst(stream.Take(index), effectParent.Transform);
        ClickRight(lane);
    }

    // Buttons of the template

    public void OnVoiceTipsClick()
    {
        if (!isGameing) return;
        AudioManager.Instance.PlayMp3(StageEngine.Platform.PackagedFolder + "/Audio/ExternGame/BodyTip.mp3");
        log("播放提示音");
        _tipsAmount++;
        ShowHint();
    }

    /// <summary>From the beginning, without counting in.</summary>
    public void OnRestartClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Close);
        _retryAmount++;
        ResetRound();
        StartPlayGame();
    }

    public void OnContinueClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Close);
        log("结束游戏，继续下面的课程");
    }

    /// <summary>The restart button answers only while the round runs: a paused game is the host's to start.</summary>
    public void OnRestartButton()
    {
        if (isGameing) OnRestartClick();
    }

    /// <summary>Leaving is up to the host.</summary>
    public void OnBackHomeClick() => log("返回主界面");

    public void GetNoteInfo(string name) => log(name);

    /// <summary>After a moment, in which it can still be seen.</summary>
    public void PoolRecycleGameobject(SceneObject done) => Tween.Delay(0.1f, done.Recycle, done);

    public void PlayDrumAccompantMusic() => PlayBGMusic();
    public void PauseDrumAccompantmusic() => PauseBGMusic();

    /// <summary>What the games with a voice tip begin their result with.</summary>
    protected JsonObject GameOverData<T>() where T : CatchGameOverData, new() => (JsonObject)JsonNode.Parse(BirdRecords.ToJson(new T
    {
        total_time = totalTime,
        isFullComplete = NoteCount > 0,
        correctNoteNum = _correctNote,
        wrongNoteNum = _wrongNote,
        missNote = NoteCount - _correctNote,
        tipsAmount = _tipsAmount,
        retryAmount = _retryAmount,
    }));
}

public abstract class CatchGameOverData
{
    /// <summary>Always 0: nobody counts the players.</summary>
    public int playerAmount;
    public float total_time;
    public bool isFullComplete;
    public int correctNoteNum, wrongNoteNum, missNote, tipsAmount, retryAmount;
}
