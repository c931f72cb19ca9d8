using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// Notes fall in lanes, each towards its pad, and are caught while they touch it. Three games are played this way; they differ in what a
/// lane means, in how a pad is played, and in what they report.
/// </summary>
public abstract class CatchGame : TimedGame
{
    const float EffectTime = 0.5f;
    /// <summary>Seconds before and after its time at which a note touches its pad: longer where it falls slowly.</summary>
    protected float TouchTime => MathF.Max(0.2f, SecondsFor(75));

    protected readonly record struct FallingNote(float Time, int Lane, VandrelNoteData Note);

    [TemplateField] protected SceneObject noteContent, effectParent;
    [TemplateField] SceneObject poolPrefab, _blowEffectPrb;
    /// <summary>One for each lane.</summary>
    [TemplateField] protected StrokePad[] pads = [];

    protected CatchZone[] zones = [];
    NoteStream stream;
    FallingNote[] notes = [];
    StrokeJudge judge;
    int entering;
    protected int _correctNote, _wrongNote, _tipsAmount, _retryAmount;

    protected int NoteCount => notes.Length;

    // What differs

    protected abstract string NoteName { get; }
    /// <summary>In the order of their times.</summary>
    protected abstract IEnumerable<FallingNote> ReadNotes();
    protected virtual void Dress(SceneObject note, FallingNote data) { }
    /// <summary>Seconds after its time at which a note leaves its pad.</summary>
    protected virtual float LeavingTime(FallingNote note) => TouchTime;
    protected virtual bool CanCatch(FallingNote note) => true;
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
        // What falls in one lane at one time is one note.
        notes = [.. ReadNotes().OrderBy(note => note.Time).DistinctBy(note => (MathF.Round(note.Time, 3), note.Lane))];
        float[] times = [.. notes.Select(note => note.Time)];
        judge = new(times, [.. notes.Select(note => new StrokeWindow(TouchTime, LeavingTime(note)))]);
        entering = _correctNote = _wrongNote = 0;
        stream.Begin(times, moveSpeed, DrawnTime);
    }

    /// <summary>All notes of a track that are struck, those of a chord one by one.</summary>
    protected IEnumerable<FallingNote> TrackNotes(int track, Func<VandrelNoteData, int> laneOf)
    {
        if (track >= scoreData.trackRenderArr.Length) return [];
        BeatRender[] beats = scoreData.trackRenderArr[track].beatRenderArr;
        return
        [
            .. Stroke.Of(scoreData.trackRenderArr[track])
                .SelectMany(stroke => scoreData.GetNoteDataList([beats[stroke.Beat]], true)
                    .Where(note => stroke.Pitches.Contains(note.pitch)))
                .Select(note => new FallingNote(note.offsetTime, laneOf(note), note)),
        ];
    }

    void Place(int index, SceneObject note)
    {
        note.Rect.AnchoredPosition = new Vector2(pads[notes[index].Lane].Rect.AnchoredPosition.x, note.Rect.AnchoredPosition.y);
        Dress(note, notes[index]);
    }

    protected override void PlayFrame()
    {
        stream.Move(DrawnTime);
        for (; entering < notes.Length && timer >= notes[entering].Time - TouchTime; entering++)
            if (stream[entering] is SceneObject coming) zones[notes[entering].Lane].Enter(coming);
        while (judge.TryMiss(timer, out int missed))
            if (stream[missed] is SceneObject gone) zones[notes[missed].Lane].Leave(gone);
    }

    /// <summary>What waits to be played next, for those who play by the clock.</summary>
    public (float Time, int Lane)? Pending
    {
        get
        {
            int next = isGameEnd
                ? -1
                : Enumerable.Range(0, notes.Length).FirstOrDefault(i => judge.IsOpen(i) && notes[i].Time > timer - 0.2f, -1);
            return next < 0 ? null : (notes[next].Time, notes[next].Lane);
        }
    }

    // Catching

    protected void Catch(int lane)
    {
        if (!isGameing) return;
        int caught = Strike(lane);
        if (caught >= 0)
        {
            TakeAway(caught);
            return;
        }
        _wrongNote++;
        Missed(lane);
    }

    /// <summary>The note that a pad was struck for; -1 when there is none.</summary>
    protected int Strike(int lane) =>
        judge.TryStrike(timer, out int struck, out _, note => Fits(note, lane)) ? struck : -1;

    bool Fits(int note, int lane) => notes[note].Lane == lane && CanCatch(notes[note]);

    protected SceneObject PictureOf(int note) => stream[note];

    protected void TakeAway(int note)
    {
        _correctNote++;
        // One that was held for long has left the screen.
        if (stream[note] != null)
        {
            SceneObject effect = _blowEffectPrb.Spawn(effectParent.Transform);
            effect.Transform.Position = stream[note].Transform.Position;
            Tween.Delay(EffectTime, effect.Recycle, effect);
            Burst(stream.Take(note), effectParent.Transform);
        }
        ClickRight(notes[note].Lane);
    }

    // Buttons of the template

    public void OnVoiceTipsClick()
    {
        if (!isGameing) return;
        Object.GetInChildren<PlayBtnVoice>().Say(StageEngine.Platform.PackagedFolder + "/Audio/ExternGame/BodyTip.mp3");
        log("播放提示音");
        _tipsAmount++;
        ShowHint();
    }

    /// <summary>From the beginning, counting in only where a note comes at once.</summary>
    public void OnRestartClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Close);
        _retryAmount++;
        ResetRound();
        Begin(BeginsWithNote);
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
