using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>What the child does with the birds of a score.</summary>
public abstract class BirdTask : Component
{
    [TemplateField] protected BirdStaff staff;

    protected BirdGame game { get; private set; }
    /// <summary>Of this score.</summary>
    protected JsonNode material { get; private set; }
    protected TrackRender curTrackRender { get; private set; }
    /// <summary>The notes without the rests.</summary>
    protected BeatRender[] birds { get; private set; } = [];
    [NotCopied] public bool isPlaying { get; private set; }

    /// <summary>What there is to answer, what was answered right, and the points for it.</summary>
    [NotCopied] public int allBeatNum { get; protected set; }
    [NotCopied] public int correctNum { get; protected set; }
    [NotCopied] public int score { get; protected set; }

    /// <summary>The time for the record.</summary>
    public virtual bool IsClockRunning => isPlaying;
    /// <summary>The time that is shown and limited.</summary>
    public virtual bool IsGameTimeRunning => IsClockRunning;
    public float Rate => allBeatNum == 0 ? 0 : (float)correctNum / allBeatNum;

    public void Begin(BirdGame owner, JsonNode stage, TrackRender track, BeatRender[] notes)
    {
        (game, material, curTrackRender, birds) = (owner, stage, track, notes);
        (allBeatNum, correctNum, score) = (notes.Length, 0, 0);
        Reset();
    }

    /// <summary>Sets the stage up from its start.</summary>
    protected abstract void Reset();
    public virtual void Play() => isPlaying = true;
    public virtual void Pause() => isPlaying = false;

    protected MeasureRender MeasureOf(in BeatRender beat) => curTrackRender.measureRenderArr[beat.measureRenderIndex];

    /// <summary>As the heads of the notes and the keys have it.</summary>
    protected int NameOf(in BeatRender bird) => NoteName.Of(bird, bird.noteRenderArr[0], MeasureOf(bird).key, NameKind.Letter);

    protected static void PlayFile(string url, Action end = null) =>
        AudioManager.Instance.PlayMp3(LessonUtil.URLtoLessonPath(url, false), null, end);
}
