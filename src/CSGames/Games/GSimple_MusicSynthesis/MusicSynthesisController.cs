using System.Globalization;

namespace CSGames;

/// <summary>
/// The child makes a piece of music by putting players on a stage. All loops run all the time, so every choice of players stays in time;
/// only those on the stage are heard. Nothing is judged.
/// </summary>
public class MusicSynthesisController : LittleGameBase
{
    const int NewLook = 2;
    const float StepTime = 0.1f, FlightTime = 0.5f, PlaceInList = 150, dragLocalScale = 0.8f;
    const string FirstEntry = "isFirstEnterMusicSynthesis";

    protected const string Prefabs = "GSimple_MusicSynthesis/Prefabs/";

    [TemplateField] SceneObject stageTran, stageTranNew, bgNewObj, hint;
    [TemplateField] protected SceneObject timeCountDownObj;
    [TemplateField] ScrollView scrollRect, scrollRectNew;
    [TemplateField] UiRect storagePosTran;
    [TemplateField] Text timeText;
    [TemplateField] Image progress, background;

    readonly Dictionary<string, AudioSource> _instrumentAdoSouDic = [];
    readonly Dictionary<string, AudioClip> audioClipCache = [];
    /// <summary>How often each player came on the stage, in the order of the material.</summary>
    readonly OrderedDictionary<string, int> dragCountDic = [];
    readonly List<SceneObject> slots = [];
    MusicSynthesisJsonData _classJsonData;
    float time, countdown, speed;
    /// <summary>By so much the list is wider than its template.</summary>
    float widening;
    int loading;
    bool isMedalGiven, isNew, isNewLook;
    string medalUrl;

    /// <summary>Also while the players' sounds are on their way.</summary>
    public bool _isPause => IsPaused || loading > 0;
    [NotCopied] public ScrollView List => isNewLook ? scrollRectNew : scrollRect;

    float SizeOnStage => isNewLook ? dragLocalScale : 1.2f;
    float SizeInList => isNewLook ? 0.3f : 1;
    /// <summary>Only the plain stage knows the new look and performers made of pictures.</summary>
    protected virtual bool HasLooks => true;
    protected virtual string Folder => Prefabs;
    protected virtual bool IsMiniGame => baseData.inMiniGame;
    protected virtual string gameId => baseData.game_id;

    public static MusicSynthesisController Create() => CreateHidden<MusicSynthesisController>(23);

    protected virtual MusicSynthesisAnimDrag AddDrag(SceneObject player) => player.Add<MusicSynthesisAnimDrag>();
    protected virtual MusicSynthesisStageBtn AddButton(SceneObject slot) => slot.Add<MusicSynthesisStageBtn>();
    protected virtual float CountdownOf(JsonNode material) => (float)material.Number("countDown", 60);

    protected override void OnFirstFrame()
    {
        if (HasLooks && !Preferences.Has(FirstEntry)) Preferences.Set(FirstEntry, 1);
    }

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;

    protected override void _InitData(JsonNode node) => SetData(node);

    public void SetData(JsonNode node)
    {
        InitCollection();
        GetJsonData(node);
        InitGame();
    }

    void GetJsonData(JsonNode node)
    {
        JsonNode group = (node is JsonArray ? node : node.At("game_data")).At(0), material = group.At("material_data").At(0);
        (medalUrl, isMedalGiven) = (group.Text("medal_url"), group.Flag("medal_stat"));
        isNewLook = HasLooks && material.Int("gameMode") == NewLook;
        isNew = HasLooks && !isNewLook && material.Flag("isNew");
        speed = (float)material.Number("speed");
        time = CountdownOf(material);
        _classJsonData = new MusicSynthesisJsonData(material);
    }

    void InitGame()
    {
        if (HasLooks) ShowLook();
        countdown = time;
        ShowTime(time);
        MaterialPicture.ShowOwnBackdrop(background);
        if (!isNewLook && _classJsonData.imageUrl != "") MaterialPicture.Fill(_classJsonData.imageUrl, background);

        foreach ((string type, string loop) in _classJsonData.musicTypeUrlDic) CreateBlowAnim(type, loop);
        UiRect content = List.Content;
        // Seven performers are seen at once; of the eighth a half tells that there are more.
        float hidden = content.ChildCount * PlaceInList - List.Viewport.LocalRect.width;
        Widen(Math.Clamp(hidden, 0, PlaceInList * 1.5f));
        float window = List.Viewport.LocalRect.width, width = Math.Max(window, content.ChildCount * PlaceInList);
        content.SetSize(new Vector2(width, content.LocalRect.height));
        // Seen from its beginning, where performers come home.
        content.Object.setPositionX((width - window) / 2);
        InitCreateStage();
        ShowHint();
    }

    void Widen(float by)
    {
        List.Rect.SizeDelta += new Vector2(by, 0);
        widening += by;
    }

    void ShowLook()
    {
        scrollRectNew.Object.Active = stageTranNew.Active = bgNewObj.Active = isNewLook;
        scrollRect.Object.Active = stageTran.Active = background.Enabled = !isNewLook;
        if (!isNewLook) return;
        scrollRectNew.Object.setPositionY(50);
        if (!PlatformUtil.isIpad()) stageTranNew.setPositionY(20);
        ShowBackUI(1);
    }

    void InitCollection()
    {
        PausePlayGame();
        Widen(-widening);
        foreach (AudioSource source in _instrumentAdoSouDic.Values) DestroyNow(source.Object);
        foreach (SceneObject slot in slots) Destroy(slot);
        _instrumentAdoSouDic.Clear();
        dragCountDic.Clear();
        slots.Clear();
    }

    void CreateBlowAnim(string type, string loop)
    {
        dragCountDic[type] = 0;
        var template = LittleGameAssetsTools.Load<SceneObject>(Folder + (isNewLook ? "AnimalAni/" + type : isNew ? "Default" : type));
        if (template == null)
        {
            logError($"There is no player '{type}'.");
            return;
        }
        SceneObject player = Copy(template, List.Content);
        player.Name = type;
        player.setScale(SizeInList);
        if (!isNewLook && HasLooks && _classJsonData.typeImgDic[type] is [string first, ..])
            ImageLoader.Instance.LoadImage(first, player.getChildByName("Body/Picture").Get<Image>());
        AddDrag(player).game = this;
        AudioSource source = player.Add<AudioSource>();
        source.Loop = true;
        source.Volume = 0;
        _instrumentAdoSouDic[type] = source;
        PlayLocalAudio(loop, source);
    }

    void PlayLocalAudio(string path, AudioSource source)
    {
        if (audioClipCache.TryGetValue(path, out AudioClip cached))
        {
            source.Clip = cached;
            return;
        }
        loading++;
        SoundClips.Load(path, (clip, error) =>
        {
            loading--;
            if (this == null) return;
            if (clip == null) logError("playLocalAudio________playLocalAudio failed" + error);
            else audioClipCache[path] = clip;
            if (source != null) source.Clip = clip;
            if (clip != null) log(source != null ? "playLocalAudio Play" : "AudioSource is null");
            if (loading == 0 && !IsPaused) StartPlayGame();
        });
    }

    void InitCreateStage()
    {
        var players = new Queue<string>(_classJsonData.defultInstrList);
        HashSet<string> taken = [.. _classJsonData.defultStagePosList];
        foreach (string key in _classJsonData.StagesPosList)
        {
            // A place that is refused still uses up its performer, who stays in the list.
            string type = taken.Remove(key) && players.TryDequeue(out string next) ? next : "";
            SceneObject slot = CreateStage(key);
            if (slot != null && _instrumentAdoSouDic.TryGetValue(type, out AudioSource player)) Enter(player.Object, slot);
        }
    }

    SceneObject CreateStage(string key)
    {
        if (key.Split('-') is not [string rowText, string columnText]
            || !int.TryParse(rowText, out int row) || !int.TryParse(columnText, out int column))
            return null;
        if (PlaceOf(row, column) is not { } place)
        {
            log(row == 2 ? "------超出舞台范围返回------" : "------i>3 || j>2){返回------");
            return null;
        }
        var template = LittleGameAssetsTools.Load<SceneObject>(Folder + (isNewLook ? "StageNew" : "Stage"));
        SceneObject slot = Copy(template, (isNewLook ? stageTranNew : stageTran).Transform);
        slot.Name = "Stage" + row.ToString(CultureInfo.InvariantCulture);
        slot.Transform.LocalPosition = place;
        AddButton(slot).game = this;
        slots.Add(slot);
        return slot;
    }

    /// <summary>Two in the back, three in the middle, two in front.</summary>
    Vector3? PlaceOf(int row, int column) => row switch
    {
        1 => column > 2 ? null : new Vector3(300 * column - 450, 150, 0),
        2 when column > 3 => null,
        2 when column == 2 => new Vector3(0, isNewLook ? -80 : 10, 0),
        2 => new Vector3(400 * column - 800, isNewLook ? 20 : 40, 0),
        3 when column > 2 => null,
        _ => new Vector3(400 * column - 600, -80, 0),
    };

    protected override void _BranchPlay()
    {
        if (loading == 0) StartPlayGame();
    }

    protected override void _BranchPause()
    {
        PausePlayGame();
    }

    void StartPlayGame()
    {
        foreach (AudioSource source in _instrumentAdoSouDic.Values)
        {
            if (source.Time > 0) source.Resume(); else source.Play();
            Dance(source.Object, IsOnStage(source.Object));
        }
    }

    void PausePlayGame()
    {
        StageTurnOnLight(false);
        foreach (AudioSource source in _instrumentAdoSouDic.Values)
        {
            source.Pause();
            Dance(source.Object, false);
            if (source.Transform.Parent == storagePosTran) AnimBackOriPos(source.Object);
        }
    }

    protected override void OnFrame()
    {
        if (_isPause) return;
        time -= Time.Delta;
        ShowTime((int)Math.Max(0, time));
        if (time < 0) ShowEndPanel();
    }

    void ShowTime(float seconds)
    {
        timeText.Value = seconds.ToString(CultureInfo.InvariantCulture) + "s";
        progress.FillAmount = countdown > 0 ? time / countdown : 0;
    }

    // Players

    void Dance(SceneObject player, bool isDancing)
    {
        if (!isNew) player.Get<ClipPlayer>().Play(isDancing ? "correct" : "idle");
        else if (isDancing) player.GetInChildren<AnimatorImage>(true).SetData(_classJsonData.typeImgDic[player.Name], speed);
        else player.GetInChildren<AnimatorImage>(true).Stop();
    }

    bool IsOnStage(SceneObject player) => slots.Contains(player.Transform.Parent.Object);

    /// <summary>Takes a player out of the music and into the child's hand.</summary>
    public void AniBeginDrag(SceneObject player)
    {
        Tween.Kill(player.Transform);
        _instrumentAdoSouDic[player.Name].Volume = 0;
        Dance(player, false);
        player.Transform.SetParent(storagePosTran, true);
        Tween.Scale(player.Transform, SizeOnStage, StepTime);
        StageTurnOnLight(true);
    }

    /// <summary>On the place under the finger, or home when there is none. Who stood there before goes home.</summary>
    public void AnimDragEnd(SceneObject player, PointerEvent e)
    {
        StageTurnOnLight(false);
        SceneObject slot = slots.Find(slot => UiSpace.ScreenToLocal(slot.Rect, e.Position, e.PressCamera, out Vector2 at)
            && slot.Rect.LocalRect.Contains(at));
        if (slot == null)
        {
            GoBackPos(player);
            return;
        }
        if (slot.GetInChildren<MusicSynthesisAnimDrag>() is { } earlier)
        {
            GoBackPos(earlier.Object);
            if (isNewLook) earlier.Get<ClipPlayer>().Play("correct", loop: false);
        }
        dragCountDic[player.Name]++;
        Enter(player, slot);
        ShowHint();
    }

    void Enter(SceneObject player, SceneObject slot)
    {
        Tween.Kill(player.Transform);
        player.Transform.SetParent(slot.Transform, true);
        Tween.Scale(player.Transform, SizeOnStage, StepTime);
        Tween.MoveLocal(player.Transform, slot.getChildByName("Feet").Transform.LocalPosition, StepTime);
        _instrumentAdoSouDic[player.Name].Volume = 1;
        // Animals dance before the music starts.
        Dance(player, isNewLook || !_isPause);
    }

    public void GoBackPos(SceneObject player)
    {
        if (player.Transform.Parent != storagePosTran) AniBeginDrag(player);
        StageTurnOnLight(false);
        Tween.Kill(player.Transform);
        Tween.Scale(player.Transform, SizeInList, StepTime);
        Tween.Move(player.Transform, List.Object.getChildByName("AniViewport/BackPosition").Transform.Position, FlightTime)
            .OnEnd(() => AnimBackOriPos(player));
    }

    void AnimBackOriPos(SceneObject player)
    {
        Tween.Kill(player.Transform);
        player.Transform.SetParent(List.Content, false);
        player.Transform.SetFirst();
        player.setScale(SizeInList);
    }

    public void StageTurnOnLight(bool isLight)
    {
        foreach (SceneObject slot in slots) slot.getChildByName("Light").Active = isLight;
    }

    void ShowHint() =>
        hint.Active = dragCountDic.Values.All(count => count == 0) && !_instrumentAdoSouDic.Values.Any(player => IsOnStage(player.Object));

    // End

    void ShowEndPanel()
    {
        BranchPause();
        Report(GetJson());
    }

    public string GetJson() => new JsonObject
    {
        ["total_time"] = 180,
        ["game_type"] = 23,
        ["game_id"] = IsMiniGame ? "" : gameId,
        ["mode"] = IsMiniGame ? 1 : 0,
        ["dragCountArr"] = new JsonArray([.. dragCountDic.Select(entry => new JsonObject
        {
            ["type"] = entry.Key,
            ["count"] = entry.Value,
        })]),
    }.ToJsonString();

    protected virtual void Report(string json)
    {
        bool hasMedal = isMedalGiven && medalUrl != "" && Scenes.Active.Name == "TestLibraryScene";
        if (ApplicationData.Instance.appType == Appersion.InstitutionEdition) OrgShowReslut(0, 0, 0, 0, json);
        else EndWithStars(3, json, hasMedal ? ResultMode.PostAndLeave : ResultMode.Usual);
    }

    protected void OrgShowReslut(int status, int score, int passCut, int allCut, string json) =>
        _onResultCallback(status, score, 0, passCut, allCut, 0, json, "", -1, 0);
}
