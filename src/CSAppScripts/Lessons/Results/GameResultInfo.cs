using StageEngine;

namespace CSAppScripts;

/// <summary>Which callback of the host receives a game's result.</summary>
public enum EGameResultCallType
{
    /// <summary>The usual form, which every host takes.</summary>
    onResultCallback_2021 = 1,
    /// <summary>An older form, which question banks and filmed homework don't take.</summary>
    onResultCallback_new = 2,
    /// <summary>Homework and lessons post it in a way of their own; all others take it as the usual form.</summary>
    onResultCallbackNormal = 3,
    /// <summary>The oldest form: ten values in place of the record.</summary>
    onResultCallback = 4,
}

public delegate void MusicalBasisGameResultCallback(
    int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
    int showIntegralTime, int integral);

/// <summary>How a game ended: the game fills in what it knows, the framework adds the ids, the host posts it and shows a panel.</summary>
public sealed class GameResultInfo
{
    public GameResultInfo()
    {
        bool isChallenge = ApplicationData.Instance.isChallenge;
        isCanNext = isChallenge;
        isShowDefaultPanel = !isChallenge;
        isDoReMi = isChallenge;
    }

    public int gameType = -1;
    public int lessonId;
    /// <summary>The material's id.</summary>
    public string score_id;
    /// <summary>0 is success.</summary>
    public int status;
    public int score;
    /// <summary>-1: none given.</summary>
    public int getStar = -1;
    public int level, passCut, allCut;
    /// <summary>See <see cref="ResultMode"/>.</summary>
    public int mode;
    /// <summary>The game's own result.</summary>
    public string jsonData = "", liveResultData = "";
    public int showIntegralTime = -1, integral;
    /// <summary>The material that the result is posted for, when it isn't the host's.</summary>
    public string postToServerId;
    public object otherParame;
    public Action endAct, nextQusetion;
    /// <summary><see cref="nextQusetion"/> leads to the same question once more.</summary>
    public bool isSecondTry;
    /// <summary>Nothing follows <see cref="nextQusetion"/>, so the way on is that of the host.</summary>
    public bool isLastQuestion;
    public bool isCanNextQuestion, isPostToServer = true, isShowDefaultPanel, isCanNext;
    public bool? isDoReMi;
    /// <summary>This time nothing but the microphone has judged, and silence has a star, too.</summary>
    public bool isOnlyHeard;
    /// <summary>Set to 1 by whoever runs <see cref="endAct"/>, which runs once.</summary>
    public byte endAct_callCount;
    public SceneObject currentGameObject;
    public EGameResultCallType resultCallType = EGameResultCallType.onResultCallback_2021;

    // The result panel

    public int ResulType;
    /// <summary>The panel leaves room for the game's own review of the notes, and its buttons belong to the game.</summary>
    public bool IsPlayedScore => ResulType == 1;
    public bool isCanShowResultPanel = true, isShowShare, isShowPlayBgMusic;
    public SceneObject resultPanelParent;
    public Action<int> BtnOnClickCallBack;
    public float pitchRightPercent, rhythmRightPercent;
    public Action OnShowResultComplete;
    public int isShowButton;
    public Action shareBtnCallBack;
    public Action<SceneObject> panelShowAction, replayAction, shareBtnAction;
    public string recordAudioUrl = "";
    public float[] resultDataArr;
    public string nextBtnContentStr;
    public SceneObject musicLayerObj;

    /// <summary>Off for the word that only lets the host go on.</summary>
    public bool IsToSend => isPostToServer && mode != ResultMode.Leave;

    public NextStep Next => isSecondTry ? NextStep.SecondTry : isCanNextQuestion && !isLastQuestion ? NextStep.Question : NextStep.None;

    /// <summary>From the ten values of the oldest callback.</summary>
    public static GameResultInfo CreateDefault(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int showIntegralTime, int integral) => new()
        {
            status = status,
            score = score,
            level = level,
            passCut = passCut,
            allCut = allCut,
            mode = mode,
            jsonData = jsonData,
            liveResultData = liveResultData,
            showIntegralTime = showIntegralTime,
            integral = integral,
        };

    public void RunEndAct()
    {
        if (endAct == null || endAct_callCount != 0) return;
        endAct_callCount = 1;
        endAct();
    }
}
