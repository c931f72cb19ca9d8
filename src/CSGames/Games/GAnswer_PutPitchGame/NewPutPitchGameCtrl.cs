using System.Collections;

namespace CSGames;

/// <summary>The later version: three of five pillars are enough to go on, and a challenge ends at the first mistake.</summary>
public sealed class NewPutPitchGameCtrl : PutPitchGame
{
    const string Folder = "GAnswer_PutPitchGame/";

    /// <summary>There is no host: it plays two questions of its own.</summary>
    public bool isAlone;
    public bool isEnterStageShow = true;

    int curIntegral, curShowIntegralTime;
    LibraDate libraDate;
    readonly List<AudioClip> targeLoadClips = [];
    /// <summary>The note that is being downloaded.</summary>
    int Tempi;
    /// <summary>Some courses have their own wording of the prompts.</summary>
    string promptEnding = "";

    public static NewPutPitchGameCtrl Instance { get; private set; }
    public static bool isSingleScene => Instance == null || Instance.isAlone;

    protected override float PassRate => 0.6f;
    protected override int FirstSlotOfTwo => 0;
    protected override bool EndsAtFirstMistake => LoadNextGameData.isChallenge;

    public static NewPutPitchGameCtrl Create()
    {
        var game = CreateHidden<NewPutPitchGameCtrl>(Folder + "Prefabs/GAnswer_NewPutPitchGame");
        game.isAlone = false;
        return game;
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Instance = this;
    }

    protected override void OnFirstFrame()
    {
        if (isAlone) setMiniGameData(OwnMaterial(), 1);
    }

    protected override AudioClip PackagedNote(string url) =>
        isAlone ? LittleGameAssetsTools.Load<AudioClip>(Folder + "Media/Audios/alone/" + Path.GetFileNameWithoutExtension(url)) : null;

    static string OwnMaterial()
    {
        string folder = CSAdapter.CommParameterAdapter.LocalService + "/cover/";
        string[] files = ["bomb.mp3", "Lose.mp3", "Perfect.mp3", "Fat343.mp3"];
        JsonNode Question(int count) => new JsonObject
        {
            ["material_data"] = new JsonArray([.. files[..count].Select(file => new JsonObject { ["data"] = folder + file })]),
        };
        return new JsonObject { ["game_data"] = new JsonArray(Question(3), Question(4)) }.ToJsonString();
    }

    // The material

    /// <summary>Whatever the host is, the child has three attempts.</summary>
    protected override void _InitData(JsonNode node) => initData(Material.Settings);

    public void setData(string text, int label)
    {
        log("测试测试------------_>>" + text);
        initData(JsonReading.Parse(text));
    }

    public void initData(JsonNode material)
    {
        score.Transform.Parent.Object.Active = !EndsAtFirstMistake;
        LoadMessage(material, 0);
        ResetGameData(material);
    }

    void ResetGameData(JsonNode material) => promptEnding = material.Text("zudidu_course_type").Trim() is "" or "0" ? "" : "2";

    public void setMiniGameData(string text, int label) => LoadMiniData(JsonReading.Parse(text), label);

    protected override string GuideVideoOf(JsonNode material) => material.Text("guide_video");

    protected override GameDate DateOf(JsonNode question) => new NewGameDate(question.At("material_data"));

    /// <summary>Plays the first question of an answer of the service, whose notes are not on the device yet.</summary>
    public void LoadDate(CallBackArgs answer)
    {
        StopAllRoutines();
        libraDate = LibraDate.Read(answer);
        Agains(0);
        FetchNextNote();
    }

    /// <summary>Takes back the score and what was downloaded; the question stays as it is.</summary>
    public void Agains(int _)
    {
        ShowScore(0);
        targeLoadClips.Clear();
        Tempi = 0;
    }

    public void SendData(string url, bool isPost, string json)
    {
        if (!isPost) StartRoutine(GetAuiod(url));
    }

    public IEnumerator GetAuiod(string url)
    {
        string file = AudioFiles.CachePath(url, WebStore.FileNameOf(url)), error = "";
        bool hasEnded = WebStore.Has(url, file);
        if (!hasEnded) WebStore.Fetch(url, file, (_, reason) => (hasEnded, error) = (true, reason));
        yield return Wait.Until(() => hasEnded);
        if (error != "")
        {
            logError(error);
            yield break;
        }
        hasEnded = false;
        SoundClips.Load(file, (clip, _) =>
        {
            if (clip != null) targeLoadClips.Add(clip);
            hasEnded = true;
        });
        yield return Wait.Until(() => hasEnded);
        Tempi++;
        FetchNextNote();
    }

    void FetchNextNote()
    {
        if (libraDate?.data.FirstOrDefault()?.material_data.ElementAtOrDefault(Tempi) is { } note) SendData(note.data, false, "");
        else if (targeLoadClips.Count >= FewestNotes) StartGame([.. targeLoadClips.Take(MostNotes)]);
        else StartGame([.. Enumerable.Repeat(LittleGameAssetsTools.Load<AudioClip>(Folder + "Media/Audios/errorAudipClip/Lose"), 3)]);
    }

    protected override void TellAttemptsLeft(int left)
    {
        string prompt = left == 2 ? "Audios/twochance" : "Audios/onechance";
        Get<AudioSource>().PlayOnce(MainAssetsManager.Load<AudioClip>(prompt + promptEnding));
    }

    // Results

    /// <summary>For the record that an institution gets.</summary>
    public void SetField(int integral, int showIntegralTime) => (curIntegral, curShowIntegralTime) = (integral, showIntegralTime);

    public void ShowMedalResultPanel(string medalUrl, Action onBackCall) =>
        ResultPanel.ShowMedal(medalUrl, onBackCall, Transform);

    bool CaptureVideo()
    {
        if (!isEnterStageShow || captureVideoCallBack == null) return false;
        captureVideoCallBack();
        return true;
    }

    protected override void PostGameResultToServer(Action next, int score, int passCut, int allCut, string json)
    {
        if (InTestLibrary && CaptureVideo()) return;
        GameResultInfo result = ResultOf(level, next);
        (result.score, result.passCut, result.allCut, result.jsonData) = (score, passCut, allCut, json);
        if (!InTestLibrary && LoadNextGameData.isChallenge) result.mode = ResultMode.ChallengeGoesOn;
        GameEnd(result);
    }

    protected override void postGameResult(int status, int passed, string json)
    {
        log($"status={status}...score={AllScore}...level=0...passCut={passed}...allCut={Customs}...jsonData={json}...mode=0.");
        if (InTestLibrary)
        {
            if (!CaptureVideo()) _onResultCallback(status, AllScore, 0, passed, Customs, 0, json, "", -1, 0);
            return;
        }
        GameEnd(new GameResultInfo
        {
            status = status,
            jsonData = json,
            endAct = () => CaptureVideo(),
            showIntegralTime = curShowIntegralTime,
            integral = curIntegral,
            isShowDefaultPanel = true,
            isCanNext = LoadNextGameData.isChallenge,
            resultCallType = EGameResultCallType.onResultCallback_new,
        });
    }
}
