using CSUtils;

namespace CSAppScripts;

/// <summary>What the result panels of the score practices show; filled before one opens.</summary>
public sealed class ResultData : Singleton<ResultData>
{
    public delegate void ButtonCallback();

    public int resultTypeInt, inLiveMode, scoreInt, rankInt = 134468, leve = 7;
    public string levelStr = "A", tipstr = "通关条件需3次达到A级，已完成2/3次";
    /// <summary>What the child can do when nothing was heard at all; else null.</summary>
    public string microphoneTip;
    public bool passed = true;
    /// <summary>The lesson goes on only after a pass, which is still to come.</summary>
    public bool isHeld;
    public string scoreId, staveName = "", singer, thumb;
    public bool hasRecordVideo;
    public float earlyRateFloat = 1, perfectRateFloat = 1, laterRateFloat, errorRateFloat;
    public string qiniuKey = "", qiniuToken = "", videoPath = "", resultBtnCopy = "";
    public int my_rank;
    public float pitchRightPercent, rhythmRightPercent, totalScore;
    public int getStar = -1, integral;
    public Action nextQusetion;
    public bool isCanNextQuestion;
    public ButtonCallback onClosePanelCallback, playAgainButtonCallback, playNextButtonCallback,
        getHelpButtonCallback, sendTeacherButtonCallback,
        playSaveButtonCallBack, playBackMusicButtonCallBack, shareButtonCallBack;

    /// <summary>Forgets the figures of the last run.</summary>
    public void Clear()
    {
        (nextQusetion, getStar, integral, scoreInt) = (null, -1, 0, 0);
        rhythmRightPercent = pitchRightPercent = totalScore = laterRateFloat = errorRateFloat = 0;
        earlyRateFloat = perfectRateFloat = 1;
    }

    /// <summary>A button of the host's panel, by its number.</summary>
    public static void OnResultButton(int button)
    {
        ButtonCallback action = button switch
        {
            0 => Instance.shareButtonCallBack,
            1 => Instance.playBackMusicButtonCallBack,
            2 => Instance.playAgainButtonCallback,
            _ => Instance.playNextButtonCallback,
        };
        action?.Invoke();
    }
}
