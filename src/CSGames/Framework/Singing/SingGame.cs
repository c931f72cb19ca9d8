using System.Collections;
using com.quorble.Audio;
using com.quorble.common;

namespace CSGames;

/// <summary>The notes of a song come a few at a time: the child hears them and sings them back, an octave higher or lower if that suits the voice.</summary>
public abstract class SingGame : LittleGameBase
{
    protected enum ExampleMode { none, piano, rollcall }
    protected sealed record Tone(int pitch, int numbered);

    const float ExampleTime = 2, BeforeGroup = 0.5f;
    /// <summary>Hertz: what counts as a voice at all, and how far apart two readings of a steady one lie.</summary>
    const float Lowest = 27, Highest = 2000, Steady = 2;
    static readonly int[] steps = [0, 0, 1, 1, 2, 3, 3, 4, 4, 5, 5, 6];

    // Set by the template
    [TemplateField] protected VoiceMeter ear;
    [TemplateField] protected Text prompt;
    [TemplateField] protected Companion companion;
    /// <summary>Where the notes stand, and what one looks like.</summary>
    [TemplateField] protected SceneObject stage, notePrefab;
    /// <summary>By the note's place in the scale.</summary>
    [TemplateField] protected Color[] colors = [];

    protected Tone[] notes = [];
    protected readonly List<SceneObject> figures = [];
    /// <summary>The group's first note, and the one to sing.</summary>
    protected int first, current, currentShowBeatCount;
    protected ExampleMode exampleMode;
    protected bool isTwoPass, isPause = true, isDoTunering, isBegun;
    float before;

    protected int GroupEnd => Math.Min(first + currentShowBeatCount, notes.Length);
    protected bool IsLastPass => !isTwoPass || exampleMode == ExampleMode.rollcall;
    protected SceneObject Figure => figures[current - first];

    /// <summary>In hertz, while the game waits for a voice.</summary>
    public float? Wanted => isDoTunering && !isPause && current < GroupEnd ? AudioProcess.getFreNew(notes[current].pitch) : null;

    // What differs

    protected abstract string ListenText { get; }
    /// <summary>A note comes in and stands in its place.</summary>
    protected abstract void Place(SceneObject figure, Tone note, int at, int count);
    protected abstract void ShowExample(SceneObject figure);
    protected abstract void Listen();
    /// <param name="isHeld">The same pitch was heard twice in a row.</param>
    protected abstract void Sung(float fre, bool isHeld);

    // The material

    protected override void OnCreated() => ear.PitchHeard = Hear;

    protected JsonNode ReadSong(JsonNode node)
    {
        JsonNode settings = node.At("game_data").At(0).At("material_data").At(0);
        currentShowBeatCount = Math.Max(1, settings.Int("current_show_beat_count"));
        isTwoPass = settings.Int("play_example_audio_times") == 2;
        exampleMode = settings.Int("play_audio_type") == 1 && !isTwoPass ? ExampleMode.rollcall : ExampleMode.piano;
        SharedEngine.Scores.Claim(this);
        string path = LessonUtil.URLtoLessonPath(settings.Text("bgt"), false);
        notes = [];
        if (File.Exists(path))
            notes =
            [
                .. ScoreLayout.Make(
                    path, 0, 120, 72, 1334, 750, 0, null).trackRenderArr[0].beatRenderArr.Where(beat => beat.isEmpty != 1)
                    .Select(beat => new Tone(beat.pitchArr[0], beat.noteRenderArr[0].numbered))
            ];
        else logError("bgt path error " + path);
        StopAllRoutines();
        CancelCalls();
        Clear();
        (first, current, isDoTunering, isBegun, isPause) = (0, 0, false, false, true);
        SetIsHidePauseButton(false);
        return settings;
    }

    void Clear()
    {
        foreach (SceneObject figure in figures) Destroy(figure);
        figures.Clear();
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    /// <summary>Steps of the staff above middle C.</summary>
    protected static int Step(int pitch) => pitch / 12 * 7 + steps[pitch % 12] - 35;
    protected Color ColorOf(Tone note) => colors[Math.Clamp(note.numbered - 1, 0, colors.Length - 1)];

    // The host

    protected override void _BranchPlay()
    {
        ear.Listen();
        isPause = false;
        if (isBegun || notes.Length == 0) return;
        isBegun = true;
        StartRoutine(ShowGroup());
    }

    protected override void _BranchPause()
    {
        isPause = true;
        ear.Stop();
        AudioManager.Instance.StopMp3();
    }

    protected override void _BranchBack() => AudioManager.Instance.StopMp3();

    // A group

    protected IEnumerator Rest(float seconds) => Unpaused(seconds, () => isPause);

    protected static void Play(string sound) => AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/listenSing/{sound}.mp3");

    protected void Say(string words, string sound)
    {
        prompt.Value = words;
        Play(sound);
    }

    protected IEnumerator ShowGroup()
    {
        (isDoTunering, current) = (false, first);
        Clear();
        prompt.Value = ListenText;
        yield return Rest(BeforeGroup);
        for (int i = first; i < GroupEnd; i++)
        {
            SceneObject figure = Copy(notePrefab, stage.Transform);
            figures.Add(figure);
            Tone note = notes[i];
            Place(figure, note, i - first, GroupEnd - first);
            figure.GetInChildren<Button>().Clicked.Add(() =>
            {
                if (Wanted == null) return;
                ShowExample(figure);
                PlayNote(note);
            });
            yield return Rest(BeforeGroup);
        }
        yield return Rest(1);
        yield return PlayExamples(first, GroupEnd);
    }

    protected IEnumerator PlayExamples(int from, int to)
    {
        isDoTunering = false;
        prompt.Value = ListenText;
        for (int i = from; i < to; i++)
        {
            ShowExample(figures[i - first]);
            PlayNote(notes[i]);
            yield return Rest(ExampleTime);
        }
        isDoTunering = true;
        Listen();
    }

    protected void PlayNote(Tone note) =>
        Play(exampleMode == ExampleMode.piano ? "piano_do/piano_" + note.numbered : "rollcall_do/rollcall_" + note.numbered);

    /// <summary>The next group, or this one again with the other example. False after the last.</summary>
    protected bool GoToNextGroup()
    {
        bool isLast = IsLastPass && GroupEnd == notes.Length;
        if (isLast) return false;
        if (IsLastPass) first = GroupEnd;
        if (isTwoPass) exampleMode = exampleMode == ExampleMode.piano ? ExampleMode.rollcall : ExampleMode.piano;
        StartRoutine(ShowGroup());
        return true;
    }

    // The voice

    static bool IsVoice(float fre) => fre is > Lowest and <= Highest;

    void Hear(float fre)
    {
        float last = before;
        before = fre;
        if (isPause || !isDoTunering || ear.HearsGame || !IsVoice(fre)) return;
        if (!IsVoice(last)) Sung(fre, false);
        else if (MathF.Abs(fre - last) < Steady) Sung((fre + last) / 2, true);
    }

    protected bool IsRight(float fre, float tolerance)
    {
        int pitch = notes[current].pitch;
        return new[] { pitch, pitch + 12, pitch - 12 }.Any(p => MathF.Abs(fre - AudioProcess.getFreNew(p)) < tolerance);
    }

    protected override void OnFrame()
    {
        if (ear.Pitch == 0) before = 0;
        ear.Object.getChildByName("Image").Get<Image>().FillAmount = Math.Clamp(1 - (-90 - ear.Level) / 50, 0, 1);
    }
}
