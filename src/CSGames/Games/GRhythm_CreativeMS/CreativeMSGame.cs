namespace CSGames;

/// <summary>
/// The child gives pitches to a rhythm and then a soundtrack to the tune. The work is kept on the device and at the service.
/// Mode 0 does both, mode 1 only composes, the modes above dress a tune that exists.
/// </summary>
public sealed class CreativeMSGame : LittleGameBase
{
    public const string Images = "GRhythm_CreativeMS/Images/";

    [TemplateField] CreativeMSPanel _creativeMSPanel;
    [TemplateField] SoundtrackPanel _soundtrackPanel;
    [TemplateField] TopController _topController;

    CreativeMSPlayer _creativeMSPlayer;
    string curJsonData, creation_id;
    int gameMode;
    /// <summary>Hidden since it last began: the other practices of a lesson use the same synthesiser and tracks.</summary>
    bool isSoundLost;
    Action greeting;

    string WorkKey => KeyOf("CreativeMS-");
    /// <summary>Set while the service has not confirmed the local copy.</summary>
    string UnsentKey => KeyOf("CreativeMSUnsent-");
    /// <summary>The soundtrack that the service has not confirmed.</summary>
    string UnsentSoundtrackKey => KeyOf("CreativeMSSoundtrack-");

    /// <summary>
    /// For this user: two children of one family open the same game. What an earlier version has left is for the first who does.
    /// </summary>
    string KeyOf(string name)
    {
        string old = name + creation_id, key = $"{old}-{UserHelper.Instance.UID}";
        if (!Preferences.Has(old)) return key;
        Preferences.Set(key, Preferences.GetText(old));
        Preferences.Delete(old);
        return key;
    }

    protected override void OnCreated() => log("CreativeMSGame Awake");

    protected override void OnFirstFrame()
    {
        log("CreativeMSGame Start");
        _topController.Object.getChildByName("backBtn").Active = false;
        ShowBackUI(1);
        SetIsHidePauseButton(true);
    }

    protected override void _InitData(JsonNode node)
    {
        SetIsHidePauseButton(true);
        JsonNode material = GameMaterial.EntryOf(node);
        gameMode = ModeOf(material);
        creation_id = gameMode > 1 ? material.Text("creation_id") : baseData.game_id;
        string json = node.ToJsonString();
        if (json == curJsonData)
        {
            Again(material);
            return;
        }
        TakeMaterial(material);
        curJsonData = json;
        getServerData();
    }

    /// <summary>Where the material has nobody to perform the tune, that is done when it is composed.</summary>
    public static int ModeOf(JsonNode material)
    {
        bool hasPerformers = material.At("selectOptions").Items().Any(style => style.Items().Any());
        return material.Int("mode") == 0 && !hasPerformers ? 1 : material.Int("mode");
    }

    void TakeMaterial(JsonNode material)
    {
        TakeSound(material);
        // First, since coming back from the soundtrack opens buttons that a new tune does not have yet.
        if (gameMode <= 1 && !_creativeMSPanel.Object.Active) _topController.showCreativePanel();
        _topController.SetDoneBtnStatus(false);
        _creativeMSPanel.initData(material);
        _soundtrackPanel.setGameMode(gameMode);
        _soundtrackPanel.setJSONData(material);
        if (gameMode <= 1) return;
        _creativeMSPanel.init();
        // The child's own tune is here before the service answers.
        _topController.showSoundTrackPanel(_creativeMSPanel.creativeMSString);
    }

    void TakeSound(JsonNode material)
    {
        _creativeMSPlayer?.Free();
        _creativeMSPlayer = new CreativeMSPlayer();
        _creativeMSPlayer.initAudioProcess();
        _creativeMSPlayer.Init(material.Text("midi_soundfile"), material.At("midi_preset"));
        _creativeMSPanel.setCreativeMSPlayer(_creativeMSPlayer);
        _soundtrackPanel.setCreativeMSPlayer(_creativeMSPlayer);
        isSoundLost = false;
    }

    void Again(JsonNode material)
    {
        if (isSoundLost)
        {
            TakeSound(material);
            _creativeMSPanel.AddBackground();
            if (gameMode > 1) _soundtrackPanel.setMsString(_soundtrackPanel.msString);
        }
        if (gameMode == 1) return;
        _soundtrackPanel.ResetSoundTrack();
        if (gameMode > 1) return;
        _topController.showCreativePanel();
        _creativeMSPanel.Reset();
    }

    protected override void OnLeft()
    {
        isSoundLost = true;
        _creativeMSPanel.KeepUnfinished();
    }

    /// <summary>What is said when the material comes waits for the end of the host's guide.</summary>
    public void Greet(Action say)
    {
        if (IsPaused) greeting = say;
        else say();
    }

    // The child starts and stops the music, not the host.
    protected override void _BranchPlay()
    {
        log("BranchPlay");
        Action say = greeting;
        greeting = null;
        say?.Invoke();
    }

    protected override void _BranchPause() => log("BranchPause");
    protected override void _BranchBack() => log("BranchBack");

    public void getServerData()
    {
        string asked = curJsonData;
        // The line may still be down.
        if (JsonReading.Parse(Preferences.GetText(UnsentSoundtrackKey)) is JsonObject kept) _soundtrackPanel.setSaveData(kept);
        Post("product/get", new() { ["creation_id"] = creation_id, ["type"] = "2" }, reply =>
        {
            if (this == null || asked != curJsonData) return;
            if (reply != null) TakeWork(reply.At("data"));
            // A child whose work is kept here misses nothing.
            else if (IsRunning && !Preferences.Has(WorkKey) && !Preferences.Has(UnsentSoundtrackKey))
                PanelManager.ShowToast(1, APIRequest.TryLater);
        });
    }

    /// <param name="work">None where the service knows of no work yet.</param>
    void TakeWork(JsonNode work)
    {
        JsonNode creation = work.At("creation_data");
        if (Preferences.Has(UnsentKey))
        {
            postCreationDataToServer(getCreativeData(""));
        }
        else if (!_creativeMSPanel.IsEdited && MsText.Items(creation.Text("ms")).Count > 0)
        {
            saveCreativeData(creation.ToJsonString());
            if (_creativeMSPanel.Object.Active) _creativeMSPanel.setNewData(creation);
            if (_soundtrackPanel.Object.Active && gameMode > 1) _soundtrackPanel.setMsString(creation.Text("ms"));
        }
        if (Preferences.GetText(UnsentSoundtrackKey) is { Length: > 0 } unsent) postSoundTrackDataToServer(unsent);
        else if (!_soundtrackPanel.IsEdited && work.At("soundtrack_data") is JsonObject { Count: > 0 } soundtrack)
            _soundtrackPanel.setSaveData(soundtrack);
    }

    public string getCreativeData(string fallback) => Preferences.GetText(WorkKey, fallback);

    public void saveCreativeData(string json)
    {
        Preferences.Set(WorkKey, json);
        Preferences.Save();
    }

    public void postCreationDataToServer(string json)
    {
        Preferences.Set(UnsentKey, 1);
        Send("1", "creation_data", json, UnsentKey, WorkKey);
    }

    public void postSoundTrackDataToServer(string json)
    {
        Preferences.Set(UnsentSoundtrackKey, json);
        Send("2", "soundtrack_data", json, UnsentSoundtrackKey, UnsentSoundtrackKey);
    }

    /// <summary>The last call that saves each half of a work.</summary>
    static readonly Dictionary<string, APIRequest> saving = [];

    static CreativeMSGame() => FrameLoop.Beginning += saving.Clear;

    /// <summary>It counts as unsent until the service has what is kept here.</summary>
    void Send(string type, string field, string json, string unsentKey, string keptKey)
    {
        Preferences.Save();
        // Its late repeats would take the place of what is saved now.
        saving.GetValueOrDefault(unsentKey)?.Cancel();
        // Kept here, it is sent another time.
        Dictionary<string, string> fields = new() { ["creation_id"] = creation_id, ["type"] = type, [field] = json };
        saving[unsentKey] = Post("product/save", fields, reply =>
        {
            if (reply == null || Preferences.GetText(keptKey) != json) return;
            Preferences.Delete(unsentKey);
            Preferences.Save();
        });
    }

    /// <param name="answered">Gets null when the service could not be reached, or refuses.</param>
    static APIRequest Post(string call, Dictionary<string, string> fields, Action<JsonNode> answered) =>
        APIRequest.Create().Quiet().Send(EHttpMethod.Post, call, fields, (_, isSuccess, text) =>
        {
            CLog.i(nameof(CreativeMSGame), call + " " + text);
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            answered(APIRequest.IsAgreed(answer) ? answer : null);
        });

    public void ShowResult(string score) => GameEnd(new GameResultInfo
    {
        status = 0,
        jsonData = new JsonObject { ["ms"] = score }.ToJsonString(),
        getStar = 3,
        integral = 3,
        resultCallType = EGameResultCallType.onResultCallback_2021,
    });

    /// <summary>A work that is only saved. Where nothing follows, the child leaves when it likes.</summary>
    public void EndSaved(string score)
    {
        if (isResultAwaited) ShowResult(score);
    }

    public void exitGame()
    {
        if (isHomeWork) CSceneManager.BackScene();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        log("CreativeMSGame OnDestroy");
        _creativeMSPlayer?.Free();
        _creativeMSPlayer = null;
    }
}
