using System.Collections;
using CSimpleJSON;

namespace CSGames;

/// <summary>
/// Some of the instruments belong together. The child puts them on the train; when all of a group are aboard, the next ones come.
/// </summary>
public sealed partial class InstrumentClassify : LittleGameBase
{
    /// <summary>Between two cards.</summary>
    const float _groupOffset = 100;
    const float FadeTime = 0.5f;

    sealed record Group(string Prompt, AIGameInstrumentData[] Instruments);

    public AIGameCompartment _trainCompartment;
    [TemplateField] SceneObject AIGameInstrumentPre, GroupStatus;
    /// <summary>How it looks, by the material's version.</summary>
    [TemplateField] Sprite[] backgrounds = [], trains = [], cards = [];
    [TemplateField] float[] cardSizes = [];
    [TemplateField] Color[] tipColours = [];

    readonly List<Group> groups = [];
    SceneObject row, lights, levelGroups;
    PlayBtnVoice voiceTips;
    Text title;
    JsonNode curData;
    int _groupIndex, currentCorrectCount;
    float _totalTime;
    /// <summary>The host has started the game and not paused it.</summary>
    bool isStarted;
    /// <summary>The cards of the current group lie there and wait.</summary>
    bool isGroupOpen;
    bool isPlayMp3, isPromptCut;
    /// <summary>Asks the next group's question.</summary>
    Routine asking;

    static ClassifyGameManager Shared => ClassifyGameManager.Instance;
    /// <summary>Without a host that films, a show is played like any other round.</summary>
    bool IsStageShow => baseData.isEnterStageShow && startCaptureCallBack != null;

    public static InstrumentClassify Create() => CreateHidden<InstrumentClassify>(20);

    protected override void OnCreated()
    {
        row = Object.getChildByName("InstrumentGroups");
        lights = Object.getChildByName("Train/LightGroups");
        levelGroups = Object.getChildByName("Top/LevelGroupsPar/Groups/LevelGroups");
        title = Object.getChildByName("Top/LevelGroupsPar/TitleBg/Title").Get<Text>();
        voiceTips = Object.getChildByName("Top/VoiceTips").Get<PlayBtnVoice>();
        voiceTips.Get<Button>().Clicked.Add(OnVoiceTipClick);
        Object.getChildByName("Top/LevelGroupsPar").Active = !ApplicationData.Instance.isChallenge;
    }

    // The material

    protected override void _InitData(JsonNode node) => SetData(node);

    public void SetData(JsonNode node)
    {
        curData = node;
        DropWaits();
        StopRoutine(asking);
        playGameCallBack = PlayGame;
        JsonNode material = (node is JsonArray ? node : node.At("game_data")).At(0).At("material_data").At(0);
        groups.Clear();
        foreach (JsonNode group in material.At("groupArr").Items())
        {
            AIGameInstrumentData[] instruments = [.. group.At("instrumentList").Items().Select(AIGameInstrumentData.Read)];
            // Nobody could finish a group without an instrument that belongs to it.
            if (instruments.Any(i => i.isCorrect)) groups.Add(new(PromptOf(group.Text("pageAudio")), instruments));
        }
        if (groups.Count == 0) throw new InvalidDataException("No instrument belongs on the train.");
        title.Value = material.Text("name");
        Shared.version = Math.Clamp(material.Int("version"), 0, backgrounds.Length - 1);
        Shared.isChangeGameMode = JSON.HasKay(material, "bg") && JSON.HasKay(material.At("groupArr").At(0), "pageAudio");
        SetUIVersion(Shared.version);
        voiceTips.Object.Active = Shared.isChangeGameMode;
        ImageLoader.Instance.LoadImage(Shared.isChangeGameMode ? PathOf(material.Text("bg")) : "", Background);
        InitGameData();
    }

    void InitGameData()
    {
        _totalTime = _groupIndex = Shared.clickNum = Shared.dragNum = Shared.wrongNum = 0;
        Shared.choiceQusetionCount = 1;
        isStarted = isPlayMp3 = false;
        foreach (SceneObject old in levelGroups.GetChilds()) DestroyNow(old);
        for (int i = 0; i < groups.Count; i++)
        {
            SceneObject status = Copy(GroupStatus, levelGroups.Transform);
            status.Name = "status" + i;
            status.Active = true;
        }
        FitTitleBar();
        AddAnotherTrainComeIn();
        OpenGroup(false);
        ClearRow();
        CreateInstrumentItem();
    }

    /// <summary>An empty train stands at the platform.</summary>
    public void AddAnotherTrainComeIn() => _trainCompartment.Empty();

    /// <summary>The bar is drawn for six marks; its right edge stays where it is.</summary>
    void FitTitleBar()
    {
        float spare = Math.Max(0, 6 - groups.Count) * 41.666668f;
        var marks = (UiRect)levelGroups.Transform.Parent;
        Fit((UiRect)marks.Parent, 383, -191.5f);
        Fit(marks, 320, -190);

        void Fit(UiRect rect, float width, float x)
        {
            rect.SizeDelta = new Vector2(width - spare, rect.SizeDelta.y);
            rect.AnchoredPosition = new Vector2(x + spare / 2, rect.AnchoredPosition.y);
        }
    }

    string PromptOf(string url)
    {
        string path = PathOf(url);
        if (path == "" || File.Exists(path)) return path;
        log("InstrumentClassify -文件不存在：" + path);
        return "";
    }

    static string PathOf(string url) => url == "" ? "" : LessonUtil.URLtoLessonPath(url, false);

    Image Background => Object.getChildByName("Background").Get<Image>();

    void SetUIVersion(int version)
    {
        Background.Sprite = backgrounds[version];
        voiceTips.Object.getChildByName("Text").Get<Text>().Color = tipColours[version];
        _trainCompartment.Dress(trains[version]);
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        if (startCaptureCallBack != null)
        {
            FitRow();
            startCaptureCallBack();
            setGameStatusCallBack?.Invoke(true);
        }
        // Only the start of a screen recording is announced, and only once.
        if (!IsStageShow || baseData.isNeedAloneVideo || _totalTime > 0) StartGame();
    }

    /// <summary>A show begins when its host has begun to film.</summary>
    public void PlayGame()
    {
        if (IsStageShow) StartGame();
    }

    void StartGame()
    {
        (isStarted, Shared.isGaming) = (true, isGroupOpen);
        // The first question, once no guide speaks any more.
        if (_totalTime == 0 || isPromptCut) PlayPrompt();
        isPromptCut = false;
    }

    protected override void _BranchPause()
    {
        if (IsStageShow) setGameStatusCallBack?.Invoke(false);
        isPromptCut |= isPlayMp3;
        isStarted = Shared.isGaming = false;
    }

    protected override void _BranchBack()
    {
        isStarted = Shared.isGaming = false;
        for (int i = 0; i < groups.Count; i++) groups[i] = groups[i] with { Prompt = "" };
    }

    protected override void OnLeft() => (isPlayMp3, Shared.choiceQusetionCount) = (false, 1);

    protected override void OnDestroyed()
    {
        if (ReferenceEquals(playGameCallBack?.Target, this)) playGameCallBack = null;
        base.OnDestroyed();
    }

    protected override void OnFrame()
    {
        if (Shared.isGaming) _totalTime += Time.Delta;
    }

    void OpenGroup(bool isOpen) => (isGroupOpen, Shared.isGaming) = (isOpen, isOpen && isStarted);

    // Prompts

    public void OnVoiceTipClick() => PlayPrompt();

    void PlayPrompt()
    {
        if (isPlayMp3 || _groupIndex >= groups.Count || groups[_groupIndex].Prompt == "") return;
        AudioManager.Instance.PlayUrl(groups[_groupIndex].Prompt, null, () => { if (this != null) ShowSpeaking(false); });
        ShowSpeaking(true);
    }

    void ShowSpeaking(bool isSpeaking)
    {
        isPlayMp3 = isSpeaking;
        if (isSpeaking && voiceTips.Object.ActiveInScene) voiceTips.Play();
        else voiceTips.Stop();
    }

    void Hush()
    {
        AudioManager.Instance.StopMp3();
        ShowSpeaking(false);
    }

    // A group

    void ClearRow()
    {
        foreach (SceneObject card in row.GetChilds()) DestroyNow(card);
    }

    void CreateInstrumentInGroup()
    {
        OpenGroup(false);
        foreach (SceneObject card in row.GetChilds()) Tween.Fade(card.Get<CanvasGroup>(), 0, FadeTime).SetEase(Ease.Linear);
        After(FadeTime + 0.1f, CreateInstrumentItem);
        Hush();
        StopRoutine(asking);
        asking = StartRoutine(AskSoon());
    }

    IEnumerator AskSoon()
    {
        yield return Unpaused(FadeTime);
        PlayPrompt();
    }

    static AIGameInstrumentData[] RandomSortInstrumentList(AIGameInstrumentData[] instruments)
    {
        AIGameInstrumentData[] shuffled = [.. instruments];
        for (int i = shuffled.Length - 1; i > 0; i--)
        {
            int other = RandomSource.Range(0, i + 1);
            (shuffled[i], shuffled[other]) = (shuffled[other], shuffled[i]);
        }
        return shuffled;
    }

    void CreateInstrumentItem()
    {
        ClearRow();
        currentCorrectCount = 0;
        AIGameInstrumentData[] shuffled = RandomSortInstrumentList(groups[_groupIndex].Instruments);
        float size = cardSizes[Shared.version], step = size + _groupOffset;
        for (int i = 0; i < shuffled.Length; i++)
        {
            SceneObject card = Copy(AIGameInstrumentPre, row.Transform);
            card.Name = "Instrument" + i;
            card.Active = true;
            card.Get<Image>().Sprite = cards[Shared.version];
            card.Rect.SetSize(new Vector2(size, size));
            card.Rect.AnchoredPosition = new Vector2(step * (i - (shuffled.Length - 1) / 2f), 0);
            CanvasGroup look = card.GetOrAdd<CanvasGroup>();
            look.Alpha = 0;
            Tween.Fade(look, 1, FadeTime);
            AIGameInstrument instrument = card.GetInChildren<AIGameInstrument>();
            (instrument.gameDown, instrument.gamePassData) = (onPointDown, SubmitData);
            instrument.SetInstrument(shuffled[i]);
        }
        FitRow();
        OpenGroup(true);
    }

    /// <summary>On a stage the picture of the child stands at its left, or beside the way back.</summary>
    void FitRow()
    {
        Layout.Shrink(row.Transform, (cardSizes[Shared.version] + _groupOffset) * row.Transform.ChildCount, Rect.Size.x);
        if (startCaptureCallBack == null) return;
        row.Transform.LocalScale *= 0.78f;
        row.Rect.AnchoredPosition = new Vector2(140, row.Rect.AnchoredPosition.y);
        voiceTips.Object.Rect.AnchoredPosition = new Vector2(80, -172);
    }

    /// <summary>Shows where the train can be loaded.</summary>
    public void SetTriggerStatus(bool isOn) => lights.Active = isOn;

    /// <summary>The instrument's own sound takes the prompt's place.</summary>
    void onPointDown(SceneObject item) => ShowSpeaking(false);

    /// <summary>An instrument that belongs to the group takes its seat.</summary>
    public void Board(SceneObject item)
    {
        _trainCompartment.PutTrainCompartment(item);
        currentCorrectCount++;
        if (CheckAllowNextGroup() && _trainCompartment.IsCompartmentFull) _trainCompartment.TrainCompartmentFull();
    }

    /// <summary>False when the last group is aboard.</summary>
    bool CheckAllowNextGroup()
    {
        if (currentCorrectCount < groups[_groupIndex].Instruments.Count(i => i.isCorrect)) return true;
        levelGroups.Transform.Child(_groupIndex).Object.getChildByName("Done").Active = true;
        OpenGroup(false);
        if (++_groupIndex == groups.Count)
        {
            PlayTrainLeaveAni();
            return false;
        }
        if (IsInstitution) CreateInstrumentInGroup();
        else OnGameEnd(false);
        return true;
    }

    void PlayTrainLeaveAni()
    {
        Hush();
        _trainCompartment.Leave(() => OnGameEnd(true));
    }

    public void NextQusetion()
    {
        Shared.choiceQusetionCount = 1;
        CreateInstrumentInGroup();
    }
}
