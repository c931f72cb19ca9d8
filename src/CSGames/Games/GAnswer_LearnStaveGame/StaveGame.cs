using System.Globalization;

namespace CSGames;

/// <summary>
/// What the games about places on the staff share: ninety seconds, a guide video, and a second chance when the time is over.
/// </summary>
public abstract class StaveGame : LittleGameBase
{
    protected const int limitTime = 90;
    const int AllStars = 3;

    [TemplateField] Text timeText;
    /// <summary>Shown when there is a guide video.</summary>
    [TemplateField] Button btn;

    /// <summary>Seconds used in this attempt.</summary>
    protected float timer;
    /// <summary>The time was over once; whoever tries again gets a star in any case.</summary>
    protected bool isSecond;

    /// <summary>Puts all figures and lamps back.</summary>
    protected abstract void PutBack();
    /// <summary>The time is over, or all is in its place.</summary>
    protected abstract void EndAttempt(bool isDone);

    protected abstract string ShownTime { get; }
    /// <summary>Nothing is left to do; the clock can't run out any more.</summary>
    protected virtual bool IsComplete => false;
    protected static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    protected override void OnCreated() => btn.Clicked.Add(VideoRePlay);

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;
    protected override void OnLeft() => isSecond = false;

    public void VideoRePlay() => PlayGuideVideo(guide_video_url, playsOn: true);

    /// <summary>Everything is at its beginning, and the clock stands.</summary>
    public void Reset()
    {
        IsPaused = true;
        timer = 0;
        timeText.Value = ShownTime;
        btn.Object.Active = guide_video_url != "";
        PutBack();
    }

    public void RePlay() => IsPaused = false;
    public void Pause() => IsPaused = true;

    protected override void OnFrame()
    {
        if (IsPaused) return;
        timer = Math.Min(timer + Time.Delta, limitTime);
        timeText.Value = ShownTime;
        if (timer < limitTime || IsComplete) return;
        Pause();
        EndAttempt(false);
    }

    /// <summary>Minutes and seconds.</summary>
    public virtual string TimeFormat(int seconds) => ClockText.Of(seconds);
    public string LeadingZero(float value) => (value < 10 ? "0" : "") + value.ToString(CultureInfo.InvariantCulture);

    public static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);

    protected int StarsOf(bool isDone) => isDone ? AllStars : isSecond ? 1 : 0;

    protected static string Details(int gameType, float seconds) =>
        new JsonObject { ["total_time"] = seconds, ["time_consumed"] = seconds, ["game_type"] = gameType, ["game_id"] = "" }.ToJsonString();
}
