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
    [TemplateField] Text timeText;
    [TemplateField] List<TClass> skeletonGraphicList = [];

    readonly List<MusicTypeData> musicTypeDataList = [];
    readonly Dictionary<string, MusicInstrumentData> instrumentsDic = [];
    readonly Dictionary<string, SceneObject> bgStyleDic = [];
    /// <summary>What moves with the music: the instrument on the stage and the scene behind it.</summary>
    readonly Dictionary<SceneObject, List<ClipPlayer>> playingAniDic = [];
    MusicInstrumentData defaultData;
    SceneObject currentMusicInstrmentObj, CurrenDragObj;
    /// <summary>Below 0 while none is chosen.</summary>
    int currentMusicTypeId = -1;
    bool isGameStart, isGuideSpeaking, isDrag;

    bool IsSounding => isGameStart && !IsPaused;
    bool HasOwnControls => littleGameMode == LittleGameMode.Homework;
    MusicTypeData CurrentStyle => musicTypeDataList.Find(type => type.id == currentMusicTypeId);

    static string NameOf(int id) => id.ToString(CultureInfo.InvariantCulture);

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = GameMaterial.EntryOf(node);
        DealAlreadySelectInstrument();
        audioManager.StopPlayingTrack();
        isGameStart = isGuideSpeaking = false;
        Mark(null);
        InitMusicData(material);
        string defaultMusicStyle = material.Text("defaultMusicStyle");
        currentMusicTypeId = (musicTypeDataList.Find(type => type.name == defaultMusicStyle) ?? musicTypeDataList[0]).id;
        ShowBackUI(HasOwnControls ? 1 : 0);
        ResetData();
        InitBgStyle(CurrentStyle.name);
        SetContentPanelState(false);
        styleList.Content.Object.setContentSizeY(Math.Max(styleList.Rect.LocalRect.height, musicTypeDataList.Count * StyleSpace));
        InitItemByListData(musicTypeDataList, styleList.Content, stylePrb, UpdateMusicItemData);
        InitAudio((float)material.Number("musicTotalTime", 60));
    }

    void InitMusicData(JsonNode material)
    {
        instrumentsDic.Clear();
        foreach (JsonNode item in material.At("musicInstruments").Items())
            instrumentsDic[NameOf(item.Int("id"))] = new(item.Int("id"), item.Text("imgUrl"), item.Text("name"), item.Text("audioPath"));
        defaultData = instrumentsDic.GetValueOrDefault(material.Text("defaultInstrumentId"));

        musicTypeDataList.Clear();
        foreach (JsonNode item in material.At("musicStyles").Items())
        {
            var type = new MusicTypeData(item.Int("id"), item.Text("imgUrl"), item.Text("name"),
                item.Text("audioPath"), item.Text("imgBgUrl"));
            foreach (string id in item.Text("instrment").Split(','))
                if (instrumentsDic.TryGetValue(id, out MusicInstrumentData instrument)) type.musicInstrumentList.Add(instrument);
                else logError($"乐器id={id}不包含在乐器列表中");
            musicTypeDataList.Add(type);
        }
        if (musicTypeDataList.Count == 0) throw new InvalidDataException("The music has no style to be heard in.");
    }

    void InitAudio(float seconds)
    {
        var tracks = new Dictionary<string, string>();
        foreach (MusicTypeData type in musicTypeDataList)
        {
            tracks.TryAdd(type.name, LessonUtil.SourceOf(type.audioPath));
            foreach (MusicInstrumentData instrument in type.musicInstrumentList)
                tracks.TryAdd(instrument.name, LessonUtil.SourceOf(instrument.audioPath));
        }
        if (defaultData != null) tracks.TryAdd(defaultData.name, LessonUtil.SourceOf(defaultData.audioPath));
        audioManager.AddListenerMusicPlayComplete(seconds, GameOver, null, timeText);
        audioManager.LoadMusic(tracks, MusicLoadComplete);
    }

    void ResetData()
    {
        SetIsHidePauseButton(HasOwnControls);
        ResetStartBtnState(false);
        playingAniDic.Clear();
        foreach (SceneObject card in instrumentList.Content.Object.getChildren()) card.Active = false;
        instrumentList.Object.Active = false;
    }

    /// <summary>Fills a list from its data. Cards that are there are used again.</summary>
    static void InitItemByListData<T>(IReadOnlyList<T> list, UiRect content, SceneObject template, Action<T, int, SceneObject> updateItem)
    {
        for (int i = 0; i < list.Count; i++)
            updateItem(list[i], i, i < content.ChildCount ? content.Child(i).Object : Copy(template, content));
        for (int i = list.Count; i < content.ChildCount; i++) content.Child(i).Object.Active = false;
    }

    protected override void _BranchPlay()
    {
        isGuideSpeaking = false;
        ResetStartBtnState(false);
        if (!isGameStart)
        {
            MusicLoadComplete();
            return;
        }
        SetCurrentAniState(true);
        audioManager.ResumePlayingTrack();
    }

    protected override void _BranchPause()
    {
        // The guide's end starts the music only if nobody else has paused it.
        isGuideSpeaking = false;
        ResetStartBtnState(true);
        SetCurrentAniState(false);
        audioManager.PausePlayingTrack(true);
    }

    protected override void _BranchBack()
    {
        bool wasGuideSpeaking = isGuideSpeaking;
        _BranchPause();
        if (wasGuideSpeaking) AudioManager.Instance.StopMp3();
        audioManager.StopPlayingTrack();
    }

    /// <summary>Begins once the host has asked for it and all tracks are there.</summary>
    void MusicLoadComplete()
    {
        if (isGameStart || IsPaused || !audioManager.isLoadMusicCompletet) return;
        isGameStart = true;
        SetContentPanelState(true);
        InitDefaultInstrument();
        InitDefaultMusityle();
        SetCurrentAniState(true);
    }

    void InitDefaultMusityle() => Open(CurrentStyle.name);

    /// <summary>In a pause the track waits with the others, but the time runs on.</summary>
    void Open(string track)
    {
        audioManager.OpenTrackByName(track, true);
        if (IsPaused) audioManager.StopTrackByName(track, false);
    }

    void GameOver()
    {
        DealAlreadySelectInstrument();
        audioManager.StopPlayingTrack();
        isGameStart = false;
        ResetStartBtnState(false);
        _onResultCallback(0, 0, 0, 0, 0, 0, "", "", -1, 0);
    }

    // The game's own buttons

    public void OnPause()
    {
        if (!isGameStart) return;
        BranchPause();
        onSetPlayingStatusCallback?.Invoke(false);
    }

    public void OnResume()
    {
        if (!isGameStart) return;
        BranchPlay();
        onSetPlayingStatusCallback?.Invoke(true);
    }

    public void OnVoice()
    {
        if (!IsSounding) return;
        BranchPause();
        isGuideSpeaking = true;
        ResetStartBtnState(true);
        AudioManager.Instance.PlayUrl(LessonUtil.SourceOf(GuideAudioPath), null, () =>
        {
            if (this != null && isGuideSpeaking) BranchPlay();
        });
    }

    void ResetStartBtnState(bool isPaused)
    {
        btn_Resume.Object.Active = HasOwnControls && isPaused && !isGuideSpeaking;
        btn_Pause.Object.Active = HasOwnControls && !btn_Resume.Object.Active;
        btn_Pause.Interactable = !isGuideSpeaking;
        btn_Voice.Object.Active = !string.IsNullOrEmpty(GuideAudioPath);
        if (isGuideSpeaking) btn_Voice.Get<PlayBtnVoice>().Play();
        else btn_Voice.Get<PlayBtnVoice>().Stop();
    }

    // Styles

    public void OnOpenStyles() => SetContentPanelState(true);
    public void OnCloseStyles() => SetContentPanelState(false);

    /// <summary>Slides the styles in or out. Their button rests until they have arrived.</summary>
    void SetContentPanelState(bool state)
    {
        float width = stylePanel.Rect.LocalRect.width;
        Tween.Kill(stylePanel.Rect);
        (btn_Open.Object.Active, btn_Close.Object.Active) = (state, !state);
        btn_Open.Interactable = btn_Close.Interactable = false;
        stylePanel.setPositionX(state ? -width : 0);
        Tween.MoveAnchoredX(stylePanel.Rect, state ? 0 : -width, contentMoveOutDuration).SetEase(Ease.OutBack).OnEnd(() =>
        {
            (btn_Open.Object.Active, btn_Close.Object.Active) = (!state, state);
            btn_Open.Interactable = isGameStart;
            btn_Close.Interactable = true;
        });
    }

    void UpdateMusicItemData(MusicTypeData type, int index, SceneObject card)
    {
        card.Name = NameOf(type.id);
        card.Active = true;
        card.getChildByName("Chosen").Active = type.id == currentMusicTypeId;
        MaterialPicture.Show(type.imageUrl, card.getChildByName("Picture").Get<Image>());
        ClickListener.Get(card).onClick = _ => OnStyleClick(type);
    }

    void OnStyleClick(MusicTypeData type)
    {
        if (!isGameStart) return;
        instrumentList.Object.Active = true;
        audioManager.StopTrackByName(CurrentStyle.name, true);
        currentMusicTypeId = type.id;
        foreach (SceneObject card in styleList.Content.Object.getChildren())
            card.getChildByName("Chosen").Active = card.Name == NameOf(type.id);
        Open(type.name);
        ChangeBgStyle(type.name);
        DealAlreadySelectInstrument();
        InitDefaultInstrument();
        float window = instrumentList.Rect.LocalRect.width, width = Math.Max(window, type.musicInstrumentList.Count * InstrumentSpace);
        instrumentList.Content.Object.setContentSizeX(width);
        instrumentList.Content.Object.setPositionX((width - window) / 2);
        InitItemByListData(type.musicInstrumentList, instrumentList.Content, instrumentPrb, UpdateMusicInstrument);
    }

    void InitBgStyle(string styleName)
    {
        bgStyleDic.Clear();
        foreach (SceneObject scene in scenes.getChildren())
        {
            bgStyleDic[scene.Name] = scene;
            SetBgState(scene.Name == styleName, scene, true);
        }
    }

    void ChangeBgStyle(string styleName)
    {
        foreach ((string name, SceneObject scene) in bgStyleDic) SetBgState(name == styleName, scene, !IsPaused);
    }

    void SetBgState(bool state, SceneObject bgObject, bool isAutoPlay)
    {
        bgObject.Active = state;
        if (!state) playingAniDic.Remove(bgObject);
        else AddPlayingAnimation(bgObject);
        if (state && isAutoPlay) Play(playingAniDic[bgObject], "idle");
    }

    // Instruments

    void UpdateMusicInstrument(MusicInstrumentData instrument, int index, SceneObject card)
    {
        card.GetOrAdd<MusicInstrument>().Fill(this, instrument);
        card.Name = NameOf(instrument.id);
        var picture = card.getChildByName("Body/Picture").Get<Image>();
        if (skeletonGraphicList.Find(figure => figure.key == instrument.name) is { } own) picture.Sprite = own.value;
        else MaterialPicture.Show(instrument.imageUrl, picture);
        SetObjAniState(false, card);
        SetDragObjLocalScale(true, card);
        AddInstrumentListener(card, true);
        // The one on the stage is not in the list too.
        card.Active = !stage.getChildren().Any(other => other.Name == card.Name);
    }

    /// <summary>The material's own instrument stands on the stage after the start and after each change of style.</summary>
    void InitDefaultInstrument()
    {
        if (defaultData == null) return;
        UiRect content = instrumentList.Content;
        SceneObject card = content.ChildCount > 0 ? content.Child(0).Object : Copy(instrumentPrb, content);
        UpdateMusicInstrument(defaultData, 0, card);
        SelectInstrumentOnStage(card);
        SetObjAniState(!IsPaused, card);
        AddPlayingAnimation(card);
    }

    /// <summary>In the list a card can be dragged or chosen; on the stage a tap sends it back.</summary>
    static void AddInstrumentListener(SceneObject card, bool state) => card.Get<MusicInstrument>().IsInList = state;

    public void OnBeginDrag(SceneObject card, PointerEvent e)
    {
        if (!IsSounding) return;
        Vector2 way = e.Position - e.PressPosition;
        isDrag = MathF.Abs(way.x) < MathF.Abs(way.y);
        CurrenDragObj = isDrag ? card : null;
        if (!isDrag)
        {
            instrumentList.OnBeginDrag(e);
            return;
        }
        card.Transform.SetParent(stage.Transform, true);
        SetDragObjLocalScale(false, card);
    }

    public void OnDrag(SceneObject card, PointerEvent e)
    {
        if (!IsSounding) return;
        if (isDrag) Carried.Follow(card.Rect, e);
        else instrumentList.OnDrag(e);
    }

    public void OnEndDrag(SceneObject card, PointerEvent e)
    {
        if (!isDrag) instrumentList.OnEndDrag(e);
        else if (IsSounding && UiSpace.ScreenToLocal(stage.Rect, e.Position, e.PressCamera, out Vector2 at)
            && stage.Rect.LocalRect.Contains(at))
            Tween.MoveLocal(card.Transform, pos.Transform.LocalPosition, MoveTime).OnEnd(() => Land(card));
        else
        {
            ResetOptionObj(card);
            CurrenDragObj = null;
        }
        isDrag = false;
    }

    void Land(SceneObject card)
    {
        if (!isGameStart || card.Transform.Parent != stage.Transform) return;
        DealAlreadySelectInstrument();
        SelectInstrumentOnStage(card);
        SetObjAniState(!IsPaused, card);
        AddPlayingAnimation(card);
        CurrenDragObj = null;
    }

    public void OnInstrumentClick(SceneObject card, bool isInList)
    {
        if (!IsSounding) return;
        if (isInList) Mark(card);
        else DealAlreadySelectInstrument();
    }

    void Mark(SceneObject card)
    {
        SceneObject earlier = currentMusicInstrmentObj;
        currentMusicInstrmentObj = card;
        foreach (SceneObject changed in (SceneObject[])[earlier, card]) if (changed != null) ShowMark(changed);
    }

    /// <summary>On the stage the chosen card needs no sign.</summary>
    void ShowMark(SceneObject card) =>
        card.getChildByName("Chosen").Active = card == currentMusicInstrmentObj && card.Transform.Parent != stage.Transform;

    /// <summary>Brings the chosen card. One that comes this way sounds without dancing.</summary>
    public void OnStageClick()
    {
        SceneObject card = currentMusicInstrmentObj;
        if (!IsSounding || card == null || card.Transform.Parent == stage.Transform) return;
        DealAlreadySelectInstrument();
        card.Transform.SetParent(stage.Transform, true);
        Tween.MoveLocal(card.Transform, Vector3.zero, MoveTime).OnEnd(() => { if (isGameStart) SelectInstrumentOnStage(card); });
    }

    void SelectInstrumentOnStage(SceneObject card)
    {
        Tween.Kill(card.Transform);
        card.Transform.SetParent(stage.Transform, false);
        card.Active = true;
        card.Transform.SetLast();
        card.Transform.LocalPosition = pos.Transform.LocalPosition;
        SetDragObjLocalScale(false, card);
        Open(card.Get<MusicInstrument>().name);
        AddInstrumentListener(card, false);
        ShowMark(card);
    }

    /// <summary>Sends every instrument on the stage back to the list and silences it.</summary>
    void DealAlreadySelectInstrument()
    {
        foreach (SceneObject card in stage.getChildren().FindAll(child => int.TryParse(child.Name, out _)))
        {
            bool isHidden = !isCurrentStyleContainInstrument(card) || isInstrumentContentContainInstrument(card) || card == CurrenDragObj;
            ResetOptionObj(card);
            card.Active = !isHidden;
            audioManager.StopTrackByName(card.Get<MusicInstrument>().name, true);
        }
    }

    bool isCurrentStyleContainInstrument(SceneObject card) =>
        CurrentStyle?.musicInstrumentList.Exists(instrument => NameOf(instrument.id) == card.Name) == true;

    bool isInstrumentContentContainInstrument(SceneObject card) =>
        instrumentList.Content.Object.getChildren().Any(other => other.Active && other.Name == card.Name);

    void ResetOptionObj(SceneObject card)
    {
        Tween.Kill(card.Transform);
        card.Transform.SetParent(instrumentList.Content, false);
        SetDragObjLocalScale(true, card);
        AddInstrumentListener(card, true);
        ShowMark(card);
        RemovePlayingAnimation(card);
        SetObjAniState(false, card);
    }

    static void SetDragObjLocalScale(bool normal, SceneObject card) => card.setScale(normal ? 1 : SizeOnStage);

    // Dancing

    static void SetObjAniState(bool state, SceneObject card) => card.Get<ClipPlayer>().Play(state ? "correct" : "idle");

    void AddPlayingAnimation(SceneObject card) => playingAniDic.TryAdd(card, card.GetAllInChildren<ClipPlayer>(true));

    void RemovePlayingAnimation(SceneObject card)
    {
        if (playingAniDic.Remove(card, out List<ClipPlayer> dancing)) Play(dancing, "idle");
    }

    static void Play(List<ClipPlayer> players, string clip)
    {
        foreach (ClipPlayer player in players) player.Play(clip);
    }

    /// <summary>In a pause an instrument waits and a scene stands still.</summary>
    void SetCurrentAniState(bool play)
    {
        foreach (ClipPlayer player in playingAniDic.Values.SelectMany(players => players))
            if (player.Has("correct")) player.Play(play ? "correct" : "idle");
            else if (play) player.Play("idle");
            else player.Rest();
    }
}
