using CSUtils;
using StageEngine;

namespace CSAppScripts;

public delegate void OnAnswerOverDel(string answerJson);
public delegate void QuizDataCallBack(string qid, int[] aswArr, int status);

/// <summary>The questions of a quiz, which the scripts draw and judge.</summary>
public sealed class AnswerModule : Singleton<AnswerModule>
{
    const string tag = "AnswerModule";

    /// <summary>The quiz was closed without a result.</summary>
    public Action onEndCallback;
    public Action<GameResultInfo> onResultCallBack;
    public OnAnswerOverDel onAnswerOverCall;
    public QuizDataCallBack quizDataCallBack;

    /// <summary>The script gets the same ones each time.</summary>
    readonly HostFunction answerOver, closed, chosen, ended;

    public AnswerModule()
    {
        answerOver = HostFunction.Of((Action<string>)OnAnswerOver);
        closed = HostFunction.Of((Action)OnASClose);
        chosen = HostFunction.Of((Action<string, LuaTable, int>)((question, answers, status) =>
            onChoiceData(question, Numbers(answers), status)));
        ended = HostFunction.Of((Action<LuaTable>)(result => onResultCallBack?.Invoke(Read(result))));
    }

    static AnswerModule() => FrameLoop.Beginning += () => Instance.Forget();

    void Forget() => (onEndCallback, onResultCallBack, onAnswerOverCall, quizDataCallBack) = (null, null, null, null);

    static LuaTable Script => LuaManager.Instance.GetLuaEnv()?["AnswerModule"] as LuaTable;

    public void Init(SceneObject parent, string json)
    {
        if (Script?.Function("Init") is not { } init)
        {
            CLog.Ex(tag, "There is no script that draws quizzes.");
            return;
        }
        init.Run(parent, json, answerOver, closed, chosen, ended);
    }

    public void OnAnswerOver(string answerJson) => onAnswerOverCall?.Invoke(answerJson);
    public void OnASClose() => onEndCallback?.Invoke();
    public void onChoiceData(string qid, int[] aswArr, int status) => quizDataCallBack?.Invoke(qid, aswArr, status);

    public void Close() => Script?.Function("Close")?.Run();

    static int[] Numbers(LuaTable table) => table == null ? [] : [.. table.Pairs().Select(pair => Int(pair.Value))];
    static int Int(object value) => value is long or double ? Convert.ToInt32(value, System.Globalization.CultureInfo.InvariantCulture) : 0;

    /// <summary>A script knows results as tables with the same names.</summary>
    static GameResultInfo Read(LuaTable result) => new()
    {
        status = Int(result["status"]),
        score = Int(result["score"]),
        getStar = Int(result["getStar"]),
        level = Int(result["level"]),
        passCut = Int(result["passCut"]),
        allCut = Int(result["allCut"]),
        jsonData = result["jsonData"] as string ?? "",
        integral = Int(result["integral"]),
        showIntegralTime = result["showIntegralTime"] is { } time ? Int(time) : -1,
        isCanNextQuestion = result["isCanNextQuestion"] is true,
        nextQusetion = result.Function("nextQusetion") is { } next ? () => next.Run() : null,
    };
}
