/*
 * Lets a child hear a tune in one of several styles, each with its own track, scene and row of
 * instruments. _InitData reads the material, fills the lists and starts loading the tracks. The
 * music begins in MusicLoadComplete, which both the loader and _BranchPlay call, and which acts
 * only once both sides are ready. After that OnStyleClick swaps track, scene and instruments,
 * while the pause buttons and the spoken guide work through the pause and play handlers. The
 * methods share isGameStart, currentMusicTypeId and playingAniDic, which have to agree with what
 * is heard and shown.
 */
using System.Globalization;

namespace CSGames;

/// <summary>One tune in several styles, with the instrument that the child puts on the stage. Nothing is judged.</summary>
public sealed partial class Gwait_EnjoyMusic : LittleGameBase
{
    /// <summary>
    /// The two spaces are the list length per card: five styles need 5 * 146 = 730 units of height,
    /// four instruments 4 * 170 = 680 of width.
    /// </summary>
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
    /// <summary>
    /// Keyed by the id as text, because the material names a style's instruments in a text such as
    /// "3,5".
    /// </summary>
    readonly Dictionary<string, MusicInstrumentData> instrumentsDic = [];
    /// <summary>
    /// Keyed by the scene object's name, which has to equal the name of the style it belongs to.
    /// </summary>
    readonly Dictionary<string, SceneObject> bgStyleDic = [];
    /// <summary>What moves with the music: the instrument on the stage and the scene behind it.</summary>
    readonly Dictionary<SceneObject, List<ClipPlayer>> playingAniDic = [];
    MusicInstrumentData defaultData;
    SceneObject currentMusicInstrmentObj, CurrenDragObj;
    /// <summary>Below 0 while none is chosen.</summary>
    int currentMusicTypeId = -1;
    bool isGameStart, isGuideSpeaking, isDrag;
    /// <summary>Of both buttons: each stands where the other was.</summary>
    ClickGuard pauseClicks;

    bool IsSounding => isGameStart && !IsPaused;
    bool HasOwnControls => littleGameMode == LittleGameMode.Homework;
    /// <summary>
    /// Searched anew at each use, so it follows currentMusicTypeId at once. It is null when no id
    /// matches; _InitData prevents that by taking the id from the list itself.
    /// </summary>
    MusicTypeData CurrentStyle => musicTypeDataList.Find(type => type.id == currentMusicTypeId);

    /// <summary>
    /// The invariant culture keeps the text equal to the ids in the material and to the card names,
    /// whatever the device's language.
    /// </summary>
    static string NameOf(int id) => id.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// The setting belongs to the whole platform, not to this game, so OnDisabled has to switch it
    /// back on.
    /// </summary>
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
        // An unknown default style falls back to the first one. The index is valid because
        // InitMusicData throws on an empty list.
        currentMusicTypeId = (musicTypeDataList.Find(type => type.name == defaultMusicStyle) ?? musicTypeDataList[0]).id;
        ShowBackUI(HasOwnControls ? 1 : 0);
        // Has to come before InitBgStyle, since it clears playingAniDic, where InitBgStyle enters
        // the visible scene.
        ResetData();
        InitBgStyle(CurrentStyle.name);
        SetContentPanelState(false);
        styleList.Content.Object.setContentSizeY(Math.Max(styleList.Rect.LocalRect.height, musicTypeDataList.Count * StyleSpace));
        InitItemByListData(musicTypeDataList, styleList.Content, stylePrb, UpdateMusicItemData);
        // Comes last, because the end of loading may start the game, which needs the lists, the
        // style and the scene prepared above.
        InitAudio((float)material.Number("musicTotalTime", 60));
    }

    void InitMusicData(JsonNode material)
    {
        instrumentsDic.Clear();
        foreach (JsonNode item in material.At("musicInstruments").Items())
            instrumentsDic[NameOf(item.Int("id"))] = new(item.Int("id"), item.Text("imgUrl"), item.Text("name"), item.Text("audioPath"));
        // Null when the material names no listed instrument, so users of defaultData have to
        // check.
        defaultData = instrumentsDic.GetValueOrDefault(material.Text("defaultInstrumentId"));

        musicTypeDataList.Clear();
        foreach (JsonNode item in material.At("musicStyles").Items())
        {
            var type = new MusicTypeData(item.Int("id"), item.Text("imgUrl"), item.Text("name"),
                item.Text("audioPath"), item.Text("imgBgUrl"));
            // The ids are not trimmed. With instruments 1 and 2 known, "1,2,9" adds the first two
            // and logs 9; the style stays usable with what was found.
            foreach (string id in item.Text("instrment").Split(','))
                if (instrumentsDic.TryGetValue(id, out MusicInstrumentData instrument)) type.musicInstrumentList.Add(instrument);
                else logError($"乐器id={id}不包含在乐器列表中");
            musicTypeDataList.Add(type);
        }
        if (musicTypeDataList.Count == 0) throw new InvalidDataException("The music has no style to be heard in.");
    }

    /// <summary>
    /// Collects the tracks by name, so an instrument shared by several styles is loaded once.
    /// TryAdd keeps the first path for a name, hence styles and instruments need names that differ
    /// from one another.
    /// </summary>
    void InitAudio(float seconds)
    {
        var tracks = new Dictionary<string, string>();
        foreach (MusicTypeData type in musicTypeDataList)
        {
            tracks.TryAdd(type.name, LessonUtil.SourceOf(type.audioPath));
            foreach (MusicInstrumentData instrument in type.musicInstrumentList)
                tracks.TryAdd(instrument.name, LessonUtil.SourceOf(instrument.audioPath));
        }
        // The default instrument may belong to none of the styles, in which case the loop above
        // has not met it.
        if (defaultData != null) tracks.TryAdd(defaultData.name, LessonUtil.SourceOf(defaultData.audioPath));
        audioManager.AddListenerMusicPlayComplete(seconds, GameOver, null, timeText);
        audioManager.LoadMusic(tracks, MusicLoadComplete);
    }

    void ResetData()
    {
        SetIsHidePauseButton(HasOwnControls);
        ResetStartBtnState(false);
        playingAniDic.Clear();
        // The cards are hidden rather than destroyed, because InitItemByListData fills them again
        // for the next style.
        foreach (SceneObject card in instrumentList.Content.Object.getChildren()) card.Active = false;
        instrumentList.Object.Active = false;
    }

    /// <summary>Fills a list from its data. Cards that are there are used again.</summary>
    static void InitItemByListData<T>(IReadOnlyList<T> list, UiRect content, SceneObject template, Action<T, int, SceneObject> updateItem)
    {
        // With three cards present and five entries, three cards are refilled and two copied from
        // the template. A refilled card may be hidden, so updateItem has to switch it on.
        for (int i = 0; i < list.Count; i++)
            updateItem(list[i], i, i < content.ChildCount ? content.Child(i).Object : Copy(template, content));
        // Hides what a longer list left behind: two entries on five cards switch off cards 2 to 4.
        for (int i = list.Count; i < content.ChildCount; i++) content.Child(i).Object.Active = false;
    }

    protected override void _BranchPlay()
    {
        isGuideSpeaking = false;
        ResetStartBtnState(false);
        // Before the start there is nothing to resume. If the tracks are still loading,
        // MusicLoadComplete returns without effect and the loader calls it again later.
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
        // Remembered first, because _BranchPause clears the flag and the guide's voice would then
        // go on unnoticed.
        bool wasGuideSpeaking = isGuideSpeaking;
        _BranchPause();
        if (wasGuideSpeaking) AudioManager.Instance.StopMp3();
        audioManager.StopPlayingTrack();
    }

    /// <summary>Begins once the host has asked for it and all tracks are there.</summary>
    void MusicLoadComplete()
    {
        // Of the two callers the later one gets through: play pressed during loading waits for the
        // tracks, and tracks that arrive in a pause wait for play. The first condition keeps a
        // further call from starting the music twice.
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
        // With this cleared, the next _BranchPlay takes the starting path again instead of
        // resuming stopped tracks.
        isGameStart = false;
        ResetStartBtnState(false);
        _onResultCallback(0, 0, 0, 0, 0, 0, "", "", -1, 0);
    }

    // The game's own buttons

    public void OnPause()
    {
        // Asked before anything else, so that a double click on one button does not also press the
        // other, which appears in the same place.
        if (pauseClicks.IsSecondClick()) return;
        if (!isGameStart) return;
        Choose(false);
        BranchPause();
    }

    public void OnResume()
    {
        if (pauseClicks.IsSecondClick()) return;
        if (!isGameStart) return;
        Choose(true);
        BranchPlay();
    }

    public void OnVoice()
    {
        if (!IsSounding) return;
        BranchPause();
        // Set only after the pause, whose handler clears the flag. Any later pause or play clears
        // it again, and the callback below then leaves the music alone.
        isGuideSpeaking = true;
        ResetStartBtnState(true);
        AudioManager.Instance.PlayUrl(LessonUtil.SourceOf(GuideAudioPath), null, () =>
        {
            if (this != null && isGuideSpeaking) BranchPlay();
        });
    }

    void ResetStartBtnState(bool isPaused)
    {
        // At most one of the two buttons shows. While the guide speaks, that is the pause button,
        // though the game is paused, and it cannot be pressed. Outside homework neither shows.
        btn_Resume.Object.Active = HasOwnControls && isPaused && !isGuideSpeaking;
        // Reads the state that the line above has just set, so the two lines cannot change places.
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
        // Ends a slide that is still running, so that two slides do not pull at the same panel.
        Tween.Kill(stylePanel.Rect);
        (btn_Open.Object.Active, btn_Close.Object.Active) = (state, !state);
        btn_Open.Interactable = btn_Close.Interactable = false;
        // The slide starts at the opposite end wherever the panel stands. With a width of 300,
        // opening runs from -300 to 0 and closing from 0 to -300.
        stylePanel.setPositionX(state ? -width : 0);
        Tween.MoveAnchoredX(stylePanel.Rect, state ? 0 : -width, contentMoveOutDuration).SetEase(Ease.OutBack).OnEnd(() =>
        {
            (btn_Open.Object.Active, btn_Close.Object.Active) = (!state, state);
            // Read when the slide ends, not when it begins. After _InitData the styles therefore
            // stay shut until MusicLoadComplete opens them.
            btn_Open.Interactable = isGameStart;
            btn_Close.Interactable = true;
        });
    }

    void UpdateMusicItemData(MusicTypeData type, int index, SceneObject card)
    {
        // OnStyleClick finds the chosen card by this name.
        card.Name = NameOf(type.id);
        card.Active = true;
        card.getChildByName("Chosen").Active = type.id == currentMusicTypeId;
        MaterialPicture.Show(type.imageUrl, card.getChildByName("Picture").Get<Image>());
        // Assigned rather than added, so a refilled card answers for its new style only.
        ClickListener.Get(card).onClick = _ => OnStyleClick(type);
    }

    void OnStyleClick(MusicTypeData type)
    {
        if (!isGameStart) return;
        instrumentList.Object.Active = true;
        // Has to run before the id changes, because CurrentStyle would otherwise already be the
        // new style and the old track would play on.
        audioManager.StopTrackByName(CurrentStyle.name, true);
        currentMusicTypeId = type.id;
        foreach (SceneObject card in styleList.Content.Object.getChildren())
            card.getChildByName("Chosen").Active = card.Name == NameOf(type.id);
        Open(type.name);
        ChangeBgStyle(type.name);
        DealAlreadySelectInstrument();
        InitDefaultInstrument();
        // The content is at least as wide as the window. Six instruments take 1020 units; in a
        // window of 800 the content moves by (1020 - 800) / 2 = 110, half its overhang, while a
        // row that fits stays at 0.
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
        // In a pause the scene changes but does not start to move.
        foreach ((string name, SceneObject scene) in bgStyleDic) SetBgState(name == styleName, scene, !IsPaused);
    }

    void SetBgState(bool state, SceneObject bgObject, bool isAutoPlay)
    {
        bgObject.Active = state;
        // A hidden scene must leave the dictionary, which holds just what moves with the music.
        if (!state) playingAniDic.Remove(bgObject);
        else AddPlayingAnimation(bgObject);
        // The indexer throws on a missing key, so this relies on AddPlayingAnimation having
        // entered the scene.
        if (state && isAutoPlay) Play(playingAniDic[bgObject], "idle");
    }
}
