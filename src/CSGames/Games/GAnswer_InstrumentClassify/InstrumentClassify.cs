namespace CSGames;

/// <summary>Some of the instruments belong together. The child puts them on the train; when all of a group are aboard, the next ones come.</summary>
public sealed class InstrumentClassify : LittleGameBase
{
    /// <summary>Between two cards.</summary>
    const float _groupOffset = 100;
    const float FadeTime = 0.5f;

    sealed record Group(string Prompt, AIGameInstrumentData[] Instruments);

    [TemplateField] AIGameCompartment _trainCompartment;
    [TemplateField] SceneObject AIGameInstrumentPre, GroupStatus;
    /// <summary>How it looks, by the material's version.</summary>
    [TemplateField] Sprite[] backgrounds = [], trains = [], cards = [];
    [TemplateField] float[] cardSizes = [];

    readonly List<Group> groups = [];
    SceneObject row, lights, levelGroups;
    PlayBtnVoice voiceTips;
    Text title;
    int _groupIndex, version, mistakes, clickNum, dragNum, wrongNum;
    float _totalTime;
    bool isGaming, isPromptHeard;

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

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = (baseData.inMiniGame ? node : node.At("game_data")).At(0).At("material_data").At(0);
        groups.Clear();
        foreach (JsonNode group in material.At("groupArr").Items())
        {
            AIGameInstrumentData[] instruments = [.. group.At("instrumentList").Items().Select(AIGameInstrumentData.Read)];
            // Nobody could finish a group without an instrument that belongs to it.
            if (instruments.Any(i => i.isCorrect)) groups.Add(new(PathOf(group.Text("pageAudio")), instruments));
        }
        title.Value = material.Text("name");
        version = Math.Clamp(material.Int("version"), 0, cards.Length - 1);
        Dress(PathOf(material.Text("bg")));

        _totalTime = _groupIndex = mistakes = clickNum = dragNum = wrongNum = 0;
        isPromptHeard = false;
        foreach (SceneObject old in levelGroups.GetChilds()) DestroyNow(old);
        for (int i = 0; i < groups.Count; i++)
        {
            SceneObject status = Copy(GroupStatus, levelGroups.Transform);
            status.Name = "status" + i;
            status.Active = true;
        }
        _trainCompartment.Empty();
        ClearRow();
        if (groups.Count > 0) CreateInstrumentInGroup();
        SetGaming(false);
    }

    static string PathOf(string url) => url == "" ? "" : LessonUtil.URLtoLessonPath(url, false);

    void Dress(string picture)
    {
        Image background = Object.getChildByName("Background").Get<Image>();
        background.Sprite = backgrounds[version];
        if (picture != "") ImageLoader.Instance.LoadImage(picture, background);
        _trainCompartment.Dress(trains[version]);
        voiceTips.Object.Active = groups.Any(group => group.Prompt != "");
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        SetGaming(true);
        if (!isPromptHeard) PlayPrompt();
    }

    protected override void _BranchPause() => SetGaming(false);
    protected override void _BranchBack() => SetGaming(false);

    protected override void OnFrame()
    {
        if (isGaming) _totalTime += Time.Delta;
    }

    void SetGaming(bool isOn)
    {
        isGaming = isOn;
        row.GetOrAdd<CanvasGroup>().BlocksHits = isOn;
        lights.Active = false;
    }

    void OnVoiceTipClick() => PlayPrompt();

    void PlayPrompt()
    {
        isPromptHeard = true;
        if (_groupIndex >= groups.Count || groups[_groupIndex].Prompt == "") return;
        voiceTips.Play();
        AudioManager.Instance.PlayUrl(groups[_groupIndex].Prompt, null, () => { if (voiceTips != null) voiceTips.Stop(); });
    }

    // A group

    void ClearRow()
    {
        foreach (SceneObject card in row.GetChilds()) DestroyNow(card);
    }

    void CreateInstrumentInGroup()
    {
        AIGameInstrumentData[] shuffled = [.. groups[_groupIndex].Instruments];
        for (int i = shuffled.Length - 1; i > 0; i--)
        {
            int other = RandomSource.Range(0, i + 1);
            (shuffled[i], shuffled[other]) = (shuffled[other], shuffled[i]);
        }
        float size = cardSizes[version], step = size + _groupOffset;
        for (int i = 0; i < shuffled.Length; i++)
        {
            SceneObject card = Copy(AIGameInstrumentPre, row.Transform);
            card.Name = "Instrument" + i;
            card.Active = true;
            card.Get<Image>().Sprite = cards[version];
            card.Rect.SetSize(new Vector2(size, size));
            card.Rect.AnchoredPosition = new Vector2(step * (i - (shuffled.Length - 1) / 2f), 0);
            CanvasGroup look = card.GetOrAdd<CanvasGroup>();
            look.Alpha = 0;
            Tween.Fade(look, 1, FadeTime);
            card.GetInChildren<AIGameInstrument>().SetInstrument(this, shuffled[i]);
        }
    }

    public void Pressed()
    {
        clickNum++;
        SetTriggerStatus(true);
    }

    /// <summary>Shows where the train can be loaded.</summary>
    public void SetTriggerStatus(bool isOn) => lights.Active = isOn;

    /// <summary>An instrument was let go. False when it has to go back.</summary>
    public bool Take(AIGameInstrument instrument)
    {
        dragNum++;
        if (!isGaming || !_trainCompartment.IsReachedBy(instrument.Rect)) return false;
        if (!instrument.isCorrect)
        {
            wrongNum++;
            mistakes++;
            AudioManager.Instance.PlayOneShot(Platform.PackagedFolder + "/mp3/Game/Classify/Wrong.mp3");
            return false;
        }
        AudioManager.Instance.PlayOneShot(Platform.PackagedFolder + "/mp3/Game/Classify/Right.mp3");
        _trainCompartment.PutTrainCompartment(instrument.Get<Image>().Sprite);
        instrument.Object.Active = false;
        CheckAllowNextGroup();
        return true;
    }

    void CheckAllowNextGroup()
    {
        bool isComplete = !row.GetAllInChildren<AIGameInstrument>().Exists(i => i.isCorrect);
        if (isComplete)
        {
            levelGroups.Transform.Child(_groupIndex).Child(0).Object.Active = true;
            SetGaming(false);
            if (++_groupIndex == groups.Count)
            {
                AudioManager.Instance.StopMp3();
                _trainCompartment.Leave(() => EndQuestion(mistakes, null, 0, Details()));
                return;
            }
            EndQuestion(mistakes, NextQusetion, 0, Details());
        }
        if (_trainCompartment.IsCompartmentFull) _trainCompartment.ComeEmpty();
    }

    void NextQusetion()
    {
        mistakes = 0;
        ClearRow();
        CreateInstrumentInGroup();
        SetGaming(true);
        PlayPrompt();
    }

    string Details() => new JsonObject
    {
        ["total_time"] = (int)MathF.Round(_totalTime),
        ["game_type"] = 25,
        ["game_id"] = "",
        ["mode"] = baseData.inMiniGame ? 1 : 0,
        ["clickNum"] = clickNum,
        ["dragNum"] = dragNum,
        ["wrongNum"] = wrongNum,
        ["percentage"] = (int)Math.Round((1 - wrongNum / (double)Math.Max(dragNum, 1)) * 100),
        ["time_consumed"] = _totalTime,
    }.ToJsonString();
}
