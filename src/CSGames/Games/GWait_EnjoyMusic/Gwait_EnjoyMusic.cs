using System.Globalization;

namespace CSGames;

/// <summary>One tune in several styles, with the instrument that the child puts on the stage. Nothing is judged.</summary>
public sealed class Gwait_EnjoyMusic : LittleGameBase
{
    const float StyleSpace = 146, InstrumentSpace = 170, MoveTime = 0.1f, SizeOnStage = 0.7f / 0.3f, contentMoveOutDuration = 1;

    public record MusicBaseData(int id, string imageUrl, string name, string audioPath, string imgBgUrl);

    public sealed record MusicTypeData(int id, string imageUrl, string name, string audioPath, string imgBgUrl)
        : MusicBaseData(id, imageUrl, name, audioPath, imgBgUrl)
    {
        public readonly List<MusicInstrumentData> musicInstrumentList = [];
    }

    public sealed record MusicInstrumentData(int id, string imageUrl, string name, string audioPath);

    /// <summary>The figure of an instrument, by its name.</summary>
    [TemplateField]
    public sealed class TClass
    {
        public string key;
        public Sprite value;
    }

    [TemplateField] EnjoyGameAudioManager audioManager;
    [TemplateField] SceneObject stylePrb, instrumentPrb, stage, pos, stylePanel, scenes;
    [TemplateField] ScrollView styleList, instrumentList;
    [TemplateField] Button btn_Pause, btn_Resume, btn_Voice, btn_Open, btn_Close;
    [TemplateField] Image background;
    [TemplateField] Text timeText;
    [TemplateField] List<TClass> skeletonGraphicList = [];

    readonly List<MusicTypeData> musicTypeDataList = [];
    MusicTypeData style;
    MusicInstrumentData defaultData;
    MusicInstrument onStage, tapped;
    bool isGameStart, isCanStart, isGamePause, isGuideSpeaking;
    /// <summary>An instrument that came by a tap on the stage sounds without dancing.</summary>
    bool isPlacedByTap;

    public ScrollView List => instrumentList;

    bool IsSounding => isGameStart && !isGamePause;
    bool HasOwnControls => littleGameMode == LittleGameMode.Homework;

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = node.At("game_data").At(0).At("material_data").At(0);
        audioManager.StopPlayingTrack();
        (isGameStart, isCanStart, isGamePause, style) = (false, false, false, null);
        InitMusicData(material);
        ShowBackUI(HasOwnControls ? 1 : 0);
        SetIsHidePauseButton(HasOwnControls);
        ShowControls();
        ShowStyles();
        SetContentPanelState(false, 0);
        Choose(musicTypeDataList.Find(type => type.name == material.Text("defaultMusicStyle")) ?? musicTypeDataList[0]);
        instrumentList.Object.Active = pos.Active = false;
        InitAudio((float)material.Number("musicTotalTime", 60));
    }

    void InitMusicData(JsonNode material)
    {
        var instrumentsDic = new Dictionary<string, MusicInstrumentData>();
        foreach (JsonNode item in material.At("musicInstruments").Items())
            instrumentsDic[item.Text("id")] = new(item.Int("id"), item.Text("imgUrl"), item.Text("name"), item.Text("audioPath"));
        defaultData = instrumentsDic.GetValueOrDefault(material.Text("defaultInstrumentId"));

        musicTypeDataList.Clear();
        foreach (JsonNode item in material.At("musicStyles").Items())
        {
            var type = new MusicTypeData(item.Int("id"), item.Text("imgUrl"), item.Text("name"), item.Text("audioPath"), item.Text("imgBgUrl"));
            foreach (string id in item.Text("instrment").Split(','))
                if (instrumentsDic.TryGetValue(id, out MusicInstrumentData instrument)) type.musicInstrumentList.Add(instrument);
                else logError($"乐器id={id}不包含在乐器列表中");
            musicTypeDataList.Add(type);
        }
        if (musicTypeDataList.Count == 0) throw new InvalidDataException("The music has no style to be heard in.");
    }

    void InitAudio(float seconds)
    {
        static string Nearest(string address) => LessonUtil.URLtoLessonPath(address, false) is { } file && File.Exists(file) ? file : address;

        var tracks = new Dictionary<string, string>();
        foreach (MusicTypeData type in musicTypeDataList)
        {
            tracks.TryAdd(type.name, Nearest(type.audioPath));
            foreach (MusicInstrumentData instrument in type.musicInstrumentList) tracks.TryAdd(instrument.name, Nearest(instrument.audioPath));
        }
        if (defaultData != null) tracks.TryAdd(defaultData.name, Nearest(defaultData.audioPath));
        audioManager.AddListenerMusicPlayComplete(seconds, GameOver, null, timeText);
        audioManager.LoadMusic(tracks, Begin);
    }

    protected override void _BranchPlay()
    {
        (isCanStart, isGamePause, isGuideSpeaking) = (true, false, false);
        if (isGameStart) audioManager.ResumePlayingTrack();
        else Begin();
        ShowControls();
    }

    protected override void _BranchPause()
    {
        (isCanStart, isGamePause) = (false, true);
        audioManager.PausePlayingTrack(true);
        ShowControls();
    }

    protected override void _BranchBack()
    {
        if (isGuideSpeaking) AudioManager.Instance.StopMp3();
        isGuideSpeaking = false;
        _BranchPause();
        audioManager.StopPlayingTrack();
    }

    void Begin()
    {
        if (isGameStart || !isCanStart || !audioManager.isLoadMusicCompletet) return;
        isGameStart = pos.Active = true;
        SetContentPanelState(true, contentMoveOutDuration);
        Open(style.name);
        if (onStage != null) Open(onStage.data.name);
        ShowControls();
    }

    /// <summary>In a pause the track waits with the others, but the time runs on.</summary>
    void Open(string track)
    {
        if (!isGameStart) return;
        audioManager.OpenTrackByName(track, true);
        if (isGamePause) audioManager.StopTrackByName(track, false);
    }

    void GameOver()
    {
        DealAlreadySelectInstrument();
        audioManager.StopPlayingTrack();
        isGameStart = false;
        ShowControls();
        _onResultCallback(0, 0, 0, 0, 0, 0, "", "", -1, 0);
    }

    // The game's own buttons

    public void OnPause()
    {
        if (isGameStart) BranchPause();
    }

    public void OnResume()
    {
        if (isGameStart) BranchPlay();
    }

    public void OnVoice()
    {
        if (!IsSounding) return;
        isGuideSpeaking = true;
        BranchPause();
        AudioManager.Instance.PlayUrl(GuideAudioPath, null, () =>
        {
            if (this != null && isGuideSpeaking) BranchPlay();
        });
    }

    void ShowControls()
    {
        btn_Resume.Object.Active = HasOwnControls && isGamePause && !isGuideSpeaking;
        btn_Pause.Object.Active = HasOwnControls && !btn_Resume.Object.Active;
        btn_Pause.Interactable = !isGuideSpeaking;
        btn_Voice.Object.Active = !string.IsNullOrEmpty(GuideAudioPath);
        if (isGuideSpeaking) btn_Voice.Get<PlayBtnVoice>().Play();
        else btn_Voice.Get<PlayBtnVoice>().Stop();
        Dance();
    }

    // Styles

    public void OnOpenStyles() => SetContentPanelState(true, contentMoveOutDuration);
    public void OnCloseStyles() => SetContentPanelState(false, contentMoveOutDuration);

    void SetContentPanelState(bool isOpen, float seconds)
    {
        Tween.Kill(stylePanel.Rect);
        btn_Open.Object.Active = btn_Close.Object.Active = false;
        Tween.MoveAnchoredX(stylePanel.Rect, isOpen ? 0 : -stylePanel.Rect.LocalRect.width, seconds).SetEase(Ease.OutBack).OnEnd(() =>
        {
            (btn_Close.Object.Active, btn_Open.Object.Active) = (isOpen, !isOpen);
            btn_Open.Interactable = isGameStart;
        });
    }

    static void Empty(UiRect node)
    {
        while (node.ChildCount > 0) DestroyNow(node.Child(0).Object);
    }

    void ShowStyles()
    {
        Empty(styleList.Content);
        styleList.Content.Object.setContentSizeY(Math.Max(styleList.Rect.LocalRect.height, musicTypeDataList.Count * StyleSpace));
        foreach (MusicTypeData type in musicTypeDataList)
        {
            SceneObject card = Copy(stylePrb, styleList.Content);
            card.Name = type.id.ToString(CultureInfo.InvariantCulture);
            MaterialPicture.Show(type.imageUrl, card.getChildByName("Picture").Get<Image>());
            card.Get<Button>().Clicked.Add(() => OnStyleClick(type));
            card.Active = true;
        }
    }

    void OnStyleClick(MusicTypeData type)
    {
        if (!isGameStart) return;
        instrumentList.Object.Active = true;
        Choose(type);
    }

    void Choose(MusicTypeData type)
    {
        if (style != null) audioManager.StopTrackByName(style.name, true);
        DealAlreadySelectInstrument();
        (style, tapped) = (type, null);
        Open(type.name);
        ChangeBgStyle();
        foreach (SceneObject card in styleList.Content.Object.getChildren()) card.getChildByName("Chosen").Active = card.Name == type.id.ToString(CultureInfo.InvariantCulture);

        Empty(instrumentList.Content);
        Empty(pos.Rect);
        instrumentList.Content.Object.setContentSizeX(Math.Max(instrumentList.Rect.LocalRect.width, type.musicInstrumentList.Count * InstrumentSpace));
        List<MusicInstrument> cards = [.. type.musicInstrumentList.Select(AddCard)];
        if (defaultData != null) SelectInstrumentOnStage(cards.Find(card => card.data == defaultData) is { } listed ? listed : AddCard(defaultData));
    }

    /// <summary>A style for which no scene was drawn shows the material's picture.</summary>
    void ChangeBgStyle()
    {
        foreach (SceneObject scene in scenes.getChildren()) scene.Active = scene.Name == style.name;
        if (style.imgBgUrl != "") MaterialPicture.Show(style.imgBgUrl, background);
        Dance();
    }

    // Instruments

    MusicInstrument AddCard(MusicInstrumentData data)
    {
        MusicInstrument card = Copy(instrumentPrb, instrumentList.Content).Get<MusicInstrument>();
        (card.game, card.data, card.Object.Name, card.Object.Active) = (this, data, data.id.ToString(CultureInfo.InvariantCulture), true);
        var picture = card.Object.getChildByName("Body/Picture").Get<Image>();
        if (skeletonGraphicList.Find(figure => figure.key == data.name) is { } own) picture.Sprite = own.value;
        else MaterialPicture.Show(data.imageUrl, picture);
        return card;
    }

    public bool Lift(MusicInstrument card)
    {
        if (!IsSounding || card == onStage) return false;
        card.Transform.SetParent(pos.Transform, true);
        Tween.Scale(card.Transform, SizeOnStage, MoveTime);
        return true;
    }

    public void Drop(MusicInstrument card, PointerEvent e)
    {
        bool isOverStage = UiSpace.ScreenToLocal(stage.Rect, e.Position, e.PressCamera, out Vector2 at) && stage.Rect.LocalRect.Contains(at);
        if (isOverStage && IsSounding) SelectInstrumentOnStage(card);
        else ResetOptionObj(card);
    }

    /// <summary>One in the list is chosen for a tap on the stage; the one on the stage goes back.</summary>
    public void Tap(MusicInstrument card)
    {
        if (!IsSounding) return;
        if (card == onStage) DealAlreadySelectInstrument();
        else Mark(card);
    }

    void Mark(MusicInstrument card)
    {
        if (tapped != null) tapped.Object.getChildByName("Chosen").Active = false;
        tapped = card;
        if (tapped != null) tapped.Object.getChildByName("Chosen").Active = true;
    }

    public void OnStageClick()
    {
        if (IsSounding && tapped != null) SelectInstrumentOnStage(tapped, byTap: true);
    }

    void SelectInstrumentOnStage(MusicInstrument card, bool byTap = false)
    {
        DealAlreadySelectInstrument();
        Mark(null);
        (onStage, isPlacedByTap) = (card, byTap);
        card.Transform.SetParent(pos.Transform, true);
        Tween.MoveLocal(card.Transform, Vector3.zero, MoveTime);
        Tween.Scale(card.Transform, SizeOnStage, MoveTime);
        Open(card.data.name);
        Dance();
    }

    void DealAlreadySelectInstrument()
    {
        if (onStage == null) return;
        audioManager.StopTrackByName(onStage.data.name, true);
        ResetOptionObj(onStage);
        onStage = null;
    }

    void ResetOptionObj(MusicInstrument card)
    {
        Tween.Kill(card.Transform);
        card.Transform.SetParent(instrumentList.Content, false);
        card.Transform.LocalScale = Vector3.one;
        card.Get<ClipPlayer>().Play("idle");
        card.Object.Active = style != null && style.musicInstrumentList.Contains(card.data);
    }

    void Dance()
    {
        if (onStage != null) onStage.Get<ClipPlayer>().Play(IsSounding && !isPlacedByTap ? "correct" : "idle");
        foreach (ClipPlayer scene in scenes.GetAllInChildren<ClipPlayer>(true)) scene.Speed = IsSounding ? 1 : 0;
    }
}
