using System.Collections;
using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>
/// The notes of a song come a few at a time: the child hears them and sings them back,
/// an octave higher or lower if that suits the voice.
/// </summary>
public abstract class SingGame : LittleGameBase
{
    protected enum ExampleMode { none, piano, rollcall }
    /// <param name="step">What it is called, from 1 for do to 7 for ti; a black key has the name of a white one beside it.</param>
    /// <param name="degree">Its place in the scale of the song, 0 between two places.</param>
    /// <param name="position">As it is written, in half spaces above the lowest line of the song's first clef.</param>
    protected sealed record Tone(int pitch, int step, int degree, int position);

    const float ExampleTime = 2, BeforeGroup = 0.5f;
    /// <summary>Seconds. A sound that another one replaces never reports its end.</summary>
    const float LongestWords = 6;
    const int FiguresInStore = 40;
    /// <summary>The examples by pitch, played and sung.</summary>
    const int LowestExample = 36, HighestExample = 84, Octave = 12;
    static readonly int[] steps = [0, 0, 1, 1, 2, 3, 3, 4, 4, 5, 5, 6], names = [1, 1, 2, 2, 3, 4, 4, 5, 5, 6, 7, 7];

    // Set by the template
    [TemplateField] protected VoiceMeter ear;
    [TemplateField] protected Text prompt;
    [TemplateField] protected Companion companion;
    /// <summary>Where the notes stand, and what one looks like.</summary>
    [TemplateField] protected SceneObject stage, notePrefab;
    /// <summary>By the note's name.</summary>
    [TemplateField] protected Color[] colors = [];

    protected Tone[] notes = [];
    protected MeasureRender firstMeasure;
    protected readonly List<SceneObject> figures = [];
    /// <summary>The group's first note, and the one to sing.</summary>
    protected int first, current, currentShowBeatCount;
    protected ExampleMode exampleMode;
    protected bool isTwoPass, isDoTunering, isBegun;
    /// <summary>A new tone counts at once; one that goes on must be steady.</summary>
    readonly ToneWindow heard = new(2) { Enough = 1 };
    Routine turn;
    string materialText;

    protected int GroupEnd => Math.Min(first + currentShowBeatCount, notes.Length);
    protected bool IsLastPass => !isTwoPass || exampleMode == ExampleMode.rollcall;
    protected SceneObject Figure => figures[current - first];

    /// <summary>In hertz, while the game waits for a voice.</summary>
    public float? Wanted => isDoTunering && !IsPaused && current < GroupEnd ? AudioProcess.getFreNew(notes[current].pitch) : null;

    // What differs

    protected abstract string ListenText { get; }
    /// <summary>Seconds from one note's coming in to the next.</summary>
    protected abstract float EntryGap { get; }
    /// <summary>False holds the examples back.</summary>
    protected virtual bool IsIntroduced => true;
    /// <summary>A note comes in and stands in its place.</summary>
    protected abstract void Place(SceneObject figure, Tone note, int at, int count);
    protected abstract void ShowExample(SceneObject figure);
    /// <summary>Between the examples and the child's turn.</summary>
    protected virtual IEnumerator Invite() => Enumerable.Empty<object>().GetEnumerator();
    protected abstract void Listen();
    protected abstract void Sung(float fre);
    /// <summary>A sample without a steady pitch.</summary>
    protected virtual void Unsung() { }

    // The material

    protected override void OnCreated()
    {
        ear.SampleHeard = (fre, _) => dealWithFre(fre);
        ObjectPool.getInstance().createPool(notePrefab.Name, FiguresInStore, notePrefab);
    }

    /// <summary>The microphone's level shows before the game begins.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        ear.Listen();
    }

    protected JsonNode ReadSong(JsonNode node)
    {
        JsonNode settings = GameMaterial.EntryOf(node);
        currentShowBeatCount = Math.Max(1, settings.Int("current_show_beat_count"));
        isTwoPass = settings.Int("play_example_audio_times") == 2;
        bool startsAnew = isTwoPass && materialText == jsonDataStr;
        materialText = jsonDataStr;
        exampleMode = settings.Int("play_audio_type") == 1 && !startsAnew ? ExampleMode.rollcall : ExampleMode.piano;
        LoadSong(LessonUtil.URLtoLessonPath(settings.Text("bgt"), false));
        if (notes.Length == 0) throw new InvalidDataException("The song has no note.");
        return settings;
    }

    protected void LoadSong(string path)
    {
        SharedEngine.Scores.Claim(this);
        notes = [];
        if (File.Exists(path))
        {
            TrackRender track = ScoreLayout.Make(path, 0, 120, 72, 1334, 750, 0, null).trackRenderArr[0];
            firstMeasure = track.measureRenderArr[0];
            notes = [.. Stroke.Of(track).Select(stroke => ToneOf(track, stroke))];
        }
        else logError("bgt path error " + path);
        StopAllRoutines();
        DropWaits();
        RemoveBeat();
        (first, current, isDoTunering, isBegun) = (0, 0, false, false);
        SetIsHidePauseButton(false);
    }

    Tone ToneOf(TrackRender track, Stroke stroke)
    {
        int pitch = stroke.Pitches[0];
        BeatRender beat = track.beatRenderArr[stroke.Beat];
        NoteRender note = beat.noteRenderArr[Array.IndexOf(beat.pitchArr, pitch)];
        MeasureRender measure = track.measureRenderArr[beat.measureRenderIndex];
        int degree = NoteName.Of(beat, note, measure.key, NameKind.Degree);
        int position = note.positionIndex + BirdNotation.LowestLine(measure.clef) - BirdNotation.LowestLine(firstMeasure.clef);
        return new(pitch, names[pitch % Octave], degree, position);
    }

    void RemoveBeat()
    {
        foreach (SceneObject figure in figures)
        {
            Tween.Kill(figure.Transform);
            figure.GetInChildren<Button>(true).Clicked.RemoveAll();
            figure.Transform.SetParent(ObjectPool.getInstance().getPoolRootObject().Transform, false);
            ObjectPool.getInstance()[notePrefab.Name] = figure;
        }
        figures.Clear();
    }

    SceneObject TakeFigure()
    {
        var figure = (SceneObject)ObjectPool.getInstance()[notePrefab.Name];
        figure.Transform.SetParent(stage.Transform, false);
        figure.Transform.LocalScale = Vector3.one;
        return figure;
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    /// <summary>Steps of the staff above middle C.</summary>
    protected static int Step(int pitch) => pitch / 12 * 7 + steps[pitch % 12] - 35;
    protected Color ColorOf(Tone note) => colors[Math.Clamp(note.step - 1, 0, colors.Length - 1)];

    // The host

    protected override void _BranchPlay()
    {
        ear.Listen();
        if (isBegun || notes.Length == 0) return;
        isBegun = true;
        Proceed(CreateBeat());
    }

    protected override void _BranchPause()
    {
        ear.Stop();
        AudioManager.Instance.StopMp3();
    }

    protected override void _BranchBack() => AudioManager.Instance.StopMp3();

    // A group

    protected IEnumerator Rest(float seconds) => Unpaused(seconds);

    /// <summary>A wait that a pause cuts short: what follows comes as soon as the child goes on.</summary>
    IEnumerator Gap(float seconds)
    {
        for (double until = Time.Now + seconds; !IsPaused && Time.Now < until;) yield return null;
        while (IsPaused) yield return null;
    }

    /// <summary>Takes the place of whatever the group was showing or playing.</summary>
    protected void Proceed(IEnumerator steps)
    {
        if (turn != null) StopRoutine(turn);
        turn = StartRoutine(steps);
    }

    protected static string PathOf(string sound) => $"{Platform.PackagedFolder}/mp3/listenSing/{sound}.mp3";
    protected static void Play(string sound, Action end = null) => AudioManager.Instance.PlayMp3(PathOf(sound), null, end);

    /// <summary>For routines: ends with the sound, or after the pause that cut it short.</summary>
    protected IEnumerator Say(string words, string sound)
    {
        bool isSaid = false;
        prompt.Value = words;
        Play(sound, () => isSaid = true);
        for (double until = Time.Now + LongestWords; !isSaid && !IsPaused && Time.Now < until;) yield return null;
        while (IsPaused) yield return null;
    }

    protected IEnumerator CreateBeat()
    {
        (isDoTunering, current) = (false, first);
        RemoveBeat();
        prompt.Value = ListenText;
        yield return Rest(BeforeGroup);
        for (int i = first; i < GroupEnd; i++)
        {
            SceneObject figure = TakeFigure();
            figures.Add(figure);
            Tone note = notes[i];
            Place(figure, note, i - first, GroupEnd - first);
            figure.GetInChildren<Button>().Clicked.Add(() => { if (Wanted != null) OnClickCall(figure, note); });
            yield return Gap(EntryGap);
        }
        while (!IsIntroduced) yield return null;
        yield return PlayRollCallMusic(first, GroupEnd);
    }

    protected virtual void OnClickCall(SceneObject figure, Tone note)
    {
        ShowExample(figure);
        PlayNote(note);
    }

    protected IEnumerator PlayRollCallMusic(int from, int to)
    {
        isDoTunering = false;
        prompt.Value = ListenText;
        for (int i = from; i < to; i++)
        {
            ShowExample(figures[i - first]);
            PlayNote(notes[i]);
            yield return Gap(ExampleTime);
        }
        yield return Invite();
        isDoTunering = true;
        Listen();
    }

    void PlayNote(Tone note) => AudioManager.Instance.PlayMp3(ExampleOf(note));

    protected virtual string ExampleOf(Tone note)
    {
        int pitch = note.pitch;
        while (pitch < LowestExample) pitch += Octave;
        while (pitch > HighestExample) pitch -= Octave;
        return $"{Platform.PackagedFolder}/mp3/{(exampleMode == ExampleMode.piano ? "PainoSound" : "Voice")}/voice{pitch}.mp3";
    }

    /// <summary>The next group, or this one again with the other example. False after the last.</summary>
    protected bool MoveBeatContent()
    {
        bool isLast = IsLastPass && GroupEnd == notes.Length;
        if (isLast) return false;
        if (IsLastPass) first = GroupEnd;
        if (isTwoPass) exampleMode = exampleMode == ExampleMode.piano ? ExampleMode.rollcall : ExampleMode.piano;
        Proceed(CreateBeat());
        return true;
    }

    // The voice

    protected void dealWithFre(float fre)
    {
        float steady = heard.Add(new ToneData { fre = fre }).fre;
        if (IsPaused || !isDoTunering || ear.HearsGame) return;
        if (steady > 0) Sung(steady);
        else Unsung();
    }

    protected bool IsRight(float fre, float tolerance)
    {
        int pitch = notes[current].pitch;
        return new[] { pitch, pitch + 12, pitch - 12 }.Any(p => MathF.Abs(fre - AudioProcess.getFreNew(p)) < tolerance);
    }

    protected override void OnFrame()
    {
        if (ear.Pitch == 0) heard.Add(default);
        ear.ShowLevel();
    }
}
