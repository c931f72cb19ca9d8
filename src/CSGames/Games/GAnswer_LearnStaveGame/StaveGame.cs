using System.Globalization;

namespace CSGames;

/// <summary>What the games about places on the staff share: ninety seconds, a guide video, and a second chance when the time is over.</summary>
public abstract class StaveGame : LittleGameBase
{
    protected const int limitTime = 90;
    const int AllStars = 3;

    [TemplateField] Text timeText;
    /// <summary>Shown when there is a guide video.</summary>
    [TemplateField] Button btn;

    protected bool isPause = true;
    /// <summary>Seconds used in this attempt.</summary>
    protected float timer;
    /// <summary>The time was over once; whoever tries again gets a star in any case.</summary>
    bool isSecond;

    /// <summary>In the details of the result.</summary>
    protected abstract int ReportedType { get; }
    /// <summary>Puts everything back to the beginning.</summary>
    protected abstract void Reset();

    protected override void OnCreated()
    {
        Platform.MultiTouch = false;
        btn.Clicked.Add(() => PlayGuideVideo(guide_video_url));
    }

    protected override void OnEnabled() => isSecond = false;

    protected override void OnDestroyed()
    {
        Platform.MultiTouch = true;
        base.OnDestroyed();
    }

    protected void BeginAttempt()
    {
        isPause = true;
        timer = 0;
        timeText.Value = TimeFormat(0);
        btn.Object.Active = guide_video_url != "";
        Reset();
    }

    protected override void _BranchPlay() => isPause = false;
    protected override void _BranchPause() => isPause = true;

    protected override void OnFrame()
    {
        if (isPause) return;
        timer += Time.Delta;
        timeText.Value = TimeFormat(Math.Min((int)timer, limitTime));
        if (timer >= limitTime) EndAttempt(false);
    }

    static string TimeFormat(int used)
    {
        int left = limitTime - used;
        return string.Create(CultureInfo.InvariantCulture, $"{left / 60:00}:{left % 60:00}");
    }

    protected void EndAttempt(bool isDone)
    {
        isPause = true;
        int stars = isDone ? AllStars : isSecond ? 1 : 0;
        isSecond = stars == 0;
        GameEnd(new GameResultInfo
        {
            status = isSecond ? 1 : 0,
            getStar = stars,
            integral = stars,
            nextQusetion = isSecond ? TryAgain : null,
            isPostToServer = true,
            isShowDefaultPanel = false,
            isCanNext = false,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
            showIntegralTime = showIntegralTime,
            mode = !isSecond && ApplicationData.Instance.isChallenge ? 10 : 0,
            jsonData = new JsonObject { ["total_time"] = timer, ["time_consumed"] = timer, ["game_type"] = ReportedType, ["game_id"] = "" }.ToJsonString(),
            resultCallType = ApplicationData.Instance.appType == Appersion.InstitutionEdition
                ? EGameResultCallType.onResultCallback
                : EGameResultCallType.onResultCallback_2021,
        });
    }

    void TryAgain()
    {
        BeginAttempt();
        BranchPlay();
    }
}
