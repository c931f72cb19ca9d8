using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>A round that lasts as long as its score: notes come in step with the music, and the child answers in time.</summary>
public abstract class TimedGame : LittleGameBase
{
    const float HintTime = 12;

    /// <summary>Sounds the strokes over the music.</summary>
    [TemplateField] protected AudioSource strokeSource;
    /// <summary>They move with the beat. Their pivots lie at their feet.</summary>
    [TemplateField] SceneObject[] dancers = [];
    /// <summary>Says what to do while the first notes are on their way.</summary>
    [TemplateField] SceneObject hint;

    protected VandrelScoreData scoreData = new();
    /// <summary>In seconds, and in layout units a second.</summary>
    protected float totalTime, moveSpeed;
    protected bool isGameing, isGameEnd;
    MusicClock clock;
    string musicPath;
    bool isLoadMp3Over, isMusicWaiting;
    float hintUntil;
    CountIn countIn;
    /// <summary>In a live class the teacher goes on, not the child.</summary>
    protected int inLiveMode;

    /// <summary>Seconds from the end of the music to the result.</summary>
    protected virtual float EndDelay => 0.5f;
    /// <summary>3, 2, 1 before the start.</summary>
    protected virtual bool CountsIn => BeginsWithNote;
    /// <summary>A note that comes at once would be over before the child has seen the game.</summary>
    protected bool BeginsWithNote => Strokes is [{ Time: < 1 } first, ..] && timer <= first.Time;
    /// <summary>Seconds by which the music begins later than the score.</summary>
    protected virtual float MusicLag => 0;
    protected virtual string ScoreInPlaceOfMissing => null;
    /// <summary>What the log says of music that can't be read, before the reason.</summary>
    protected virtual string MusicFailure => "playLocalAudio________playLocalAudio failed";

    public void setInLiveMode(int mode) => inLiveMode = mode;

    /// <summary>Seconds since the round began, as the child hears them.</summary>
    public float timer => clock?.Seconds ?? 0;
    /// <summary>Seconds on both sides of a note in which a stroke is good.</summary>
    protected float GoodTime => SecondsFor(80);
    /// <summary>Counted from the first note of the score.</summary>
    protected float Beat => timer * scoreData.tempo / 60;
    protected AudioSource music => Get<AudioSource>();
    protected BeatRender[] Beats => scoreData.trackRenderArr.Length > 0 ? scoreData.trackRenderArr[0].beatRenderArr : [];
    /// <summary>What the first track asks for: without rests, and tied notes joined.</summary>
    protected Stroke[] Strokes => scoreData.trackRenderArr.Length > 0 ? Stroke.Of(scoreData.trackRenderArr[0]) : [];

    public static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);

    /// <summary>Where the lesson keeps a file; nowhere for an empty address.</summary>
    public static string ConvertLessionUrl(string url) => string.IsNullOrEmpty(url) ? "" : URLtoLessonPath(url, false);

    // A round

    /// <summary>Lays out the score and fetches the music; <see cref="ResetRound"/> comes last.</summary>
    protected void LoadRound(JsonNode settings, float noteWidth = 110) =>
        LoadRound(ConvertLessionUrl(settings.Text("bgt")), ConvertLessionUrl(settings.Text("bgMusic")), noteWidth);

    /// <param name="path">Local files.</param>
    protected void LoadRound(string path, string backing, float noteWidth)
    {
        if (!File.Exists(path)) path = ScoreInPlaceOfMissing ?? throw new InvalidDataException("bgt文件解析有误");
        SharedEngine.Scores.Claim(this);
        scoreData = VDMiDiManager.Instance.GetMusicScoreRenderData(path, 0, noteWidth, 30, 1334, 750, 0);
        totalTime = scoreData.totalTime;
        moveSpeed = totalTime > 0 ? scoreData.GetTrackRenderWidth(0) / totalTime : 0;
        LoadBackingTrack(backing);
        ResetRound();
    }

    void LoadBackingTrack(string path)
    {
        if (path == musicPath && music.Clip != null) return;
        (musicPath, isLoadMp3Over) = (path, !File.Exists(path));
        // A song without music isn't played to that of the last one.
        music.Clip = null;
        if (isLoadMp3Over) logError(MusicFailure + path);
        else SoundClips.Load(path, (clip, error) =>
        {
            // Asked for twice, the same music would stop the round that plays to it.
            if (this == null || path != musicPath || isLoadMp3Over) return;
            if (clip == null) logError(MusicFailure + error);
            else log("playLocalAudio Play");
            music.Clip = clip;
            isLoadMp3Over = true;
            BeginIfReady();
        });
    }

    /// <summary>Whatever a round changes is set anew.</summary>
    protected virtual void ResetRound()
    {
        clock ??= new MusicClock(music, MusicLag);
        clock.Reset();
        ShowHint();
        (isGameing, isGameEnd) = (false, false);
        music.Stop();
        countIn?.Stop();
        DropWaits(ShowEndView);
        SetIsHidePauseButton(false);
    }

    /// <summary>In which the notes move so many layout units.</summary>
    protected float SecondsFor(float way) => moveSpeed > 0 ? way / moveSpeed : 0;

    protected void ShowHint() => hintUntil = timer + HintTime;

    protected override void _BranchPlay() => BeginIfReady();

    /// <summary>A game that has something to show first begins later.</summary>
    protected virtual bool IsReady => true;

    protected void BeginIfReady()
    {
        if (IsPaused || !isLoadMp3Over || !IsReady || isGameEnd || isGameing) return;
        Begin(CountsIn);
    }

    protected void Begin(bool countsIn)
    {
        if (countsIn) (countIn ??= new CountIn(this, StartPlayGame)).Start();
        else StartPlayGame();
    }

    protected override void _BranchPause()
    {
        countIn?.Stop();
        PausePlayGame();
    }

    public virtual void StartPlayGame()
    {
        if (isGameEnd || isGameing) return;
        log("----Start---");
        isGameing = true;
        PlayBGMusic();
    }

    /// <summary>From where the round stands.</summary>
    public void PlayBGMusic()
    {
        music.Stop();
        float position = timer - MusicLag;
        isMusicWaiting = MusicLag > 0 && position < 0;
        if (isMusicWaiting || music.Clip == null || position >= music.Clip.Length) return;
        music.Time = MathF.Max(0, position);
        music.Play();
        log("----_audioSource.Play();--");
    }

    public void PauseBGMusic() => music.Pause();

    public virtual void PausePlayGame()
    {
        log("----Pause---");
        isGameing = false;
        music.Pause();
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    protected override void OnFrame()
    {
        if (!isGameing || isGameEnd) return;
        StepClock();
        if (isMusicWaiting) PlayBGMusic();
        Dance();
        if (hint != null) hint.Active = timer < hintUntil;
        PlayFrame();
        if (timer < totalTime) return;
        (isGameing, isGameEnd) = (false, true);
        SetIsHidePauseButton(true);
        ShowGameEnd();
    }

    protected void StepClock() => clock.Step();

    /// <summary>The clock has run out.</summary>
    protected virtual void ShowGameEnd() => After(EndDelay, ShowEndView);

    /// <summary>Every frame while the round runs.</summary>
    protected abstract void PlayFrame();
    /// <summary>The music is over.</summary>
    protected abstract void ShowEndView();

    /// <summary>Down on the beat, up between, and from side to side.</summary>
    void Dance()
    {
        float beat = MathF.Max(0, Beat), down = MathF.Pow(1 - beat % 1, 2);
        for (int i = 0; i < dancers.Length; i++)
        {
            Transform dancer = dancers[i].Transform;
            dancer.LocalScale = new Vector3(1 + 0.05f * down, 1 - 0.09f * down, 1);
            dancer.LocalEulerAngles = new Vector3(0, 0, (i % 2 == 0 ? 5 : -5) * MathF.Sin(MathF.PI * beat));
        }
    }

    // What games show and report

    /// <summary>Minutes and seconds without leading zeros: 65.9 gives "1:5".</summary>
    protected static string Clock(float seconds) => string.Create(CultureInfo.InvariantCulture, $"{(int)seconds / 60}:{(int)seconds % 60}");

    protected static string Times(int count) => count > 0 ? "x" + count.ToString(CultureInfo.InvariantCulture) : "";

    protected static int Percent(int part, int all) => all == 0 ? 0 : part * 100 / all;

    /// <summary>Grows out of its place and is gone: the answer to a hit.</summary>
    protected static void Burst(SceneObject note, Transform parent = null)
    {
        if (parent != null) note.Transform.SetParent(parent, true);
        Tween.Scale(note.Transform, 1.7f, 0.22f).SetEase(Ease.OutQuad);
        Tween.Fade(note.GetOrAdd<CanvasGroup>(), 0, 0.22f).OnEnd(note.Recycle);
    }

    /// <summary>Shows something for a moment.</summary>
    protected static void Flash(SceneObject light, float seconds = 0.3f)
    {
        Tween.Kill(light);
        light.Active = true;
        Tween.Delay(seconds, () => light.Active = false, light);
    }
}
