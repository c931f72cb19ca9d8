namespace CSGames;

/// <summary>
/// Notes fall in lanes, each towards its pad, and are caught while they touch it. Three games are played this way; they differ in what a
/// lane means, in how a pad is played, and in what they report.
/// </summary>
public abstract class CatchGame : TimedGame
{
    const float Growth = 1.2f;

    protected readonly record struct FallingNote(float Time, int Lane, VandrelNoteData Note);

    [TemplateField] protected SceneObject noteContent, effectParent;
    [TemplateField] SceneObject poolPrefab, _blowEffectPrb;
    /// <summary>One for each lane.</summary>
    [TemplateField] protected StrokePad[] pads = [];
    /// <summary>Half the height of a pad and of a note: so far from its time a note can be caught, in layout units.</summary>
    [TemplateField] float reach = 90;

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
    /// <summary>Layout units from a note's start to its end.</summary>
    protected virtual float LengthOf(FallingNote note) => 0;
    protected virtual void ShowMissed(SceneObject note) { }
    protected abstract void Caught(int lane);
    protected abstract void Missed(int lane);

    // A round

    protected override void OnCreated()
    {
        stream = new NoteStream(noteContent, poolPrefab, NoteName, Vector2.up) { Placed = Place, Ahead = 900, Behind = 1100 };
        for (int i = 0; i < pads.Length; i++) Bind(pads[i], i);
    }

    protected virtual void Bind(StrokePad pad, int lane) => pad.Down = _ => Catch(lane);

    protected override void _InitData(JsonNode node) => LoadRound(SettingsOf(node));

    protected override void ResetRound()
    {
        base.ResetRound();
        notes = [.. ReadNotes().OrderBy(note => note.Time)];
        isInside = new bool[notes.Length];
        first = _correctNote = _wrongNote = 0;
        stream.Begin([.. notes.Select(note => note.Time)], moveSpeed);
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
        stream.Move(timer);
        for (int i = first; i < notes.Length && HasArrived(i); i++)
        {
            bool isIn = !HasPassed(i);
            if (isIn == isInside[i]) continue;
            isInside[i] = isIn;
            if (stream[i] is not SceneObject note) continue;
            Tween.Scale(note.Transform, isIn ? Growth : 1, 0.1f).SetEase(Ease.Linear);
            if (!isIn) ShowMissed(note);
        }
        while (first < notes.Length && HasPassed(first)) first++;
    }

    bool HasArrived(int note) => (notes[note].Time - timer) * moveSpeed <= reach;
    bool HasPassed(int note) => (notes[note].Time - timer) * moveSpeed + LengthOf(notes[note]) <= -reach;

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

    /// <summary>The note that has touched the pad for longest; -1 without one.</summary>
    protected int Touching(int lane)
    {
        for (int i = first; i < notes.Length && HasArrived(i); i++)
            if (isInside[i] && notes[i].Lane == lane && stream[i] != null) return i;
        return -1;
    }

    protected SceneObject NoteAt(int index) => stream[index];

    protected void Catch(int lane)
    {
        if (!isGameing) return;
        int index = Touching(lane);
        if (index < 0)
        {
            _wrongNote++;
            Missed(lane);
            return;
        }
        _correctNote++;
        Burst(stream.Take(index), effectParent.Transform);
        SceneObject effect = _blowEffectPrb.Spawn(effectParent.Transform);
        effect.Transform.Position = pads[lane].Transform.Position;
        Tween.Delay(0.9f, effect.Recycle, effect);
        Caught(lane);
    }

    // Buttons of the template

    public void OnVoiceTipsClick()
    {
        if (!isGameing) return;
        AudioManager.Instance.PlayMp3(StageEngine.Platform.PackagedFolder + "/Audio/ExternGame/BodyTip.mp3");
        _tipsAmount++;
        ShowHint();
    }
}
