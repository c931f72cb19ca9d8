using System.Globalization;

namespace CSGames;

/// <summary>
/// The child makes a piece of music by putting players on a stage. All loops run all the time, so every choice of players stays in time;
/// only those on the stage are heard. Nothing is judged.
/// </summary>
public class MusicSynthesisController : LittleGameBase
{
    const int NewLook = 2;
    const float StepTime = 0.1f, FlightTime = 0.5f, SizeOnStage = 1.2f, PlaceInList = 150;

    protected const string Prefabs = "GSimple_MusicSynthesis/Prefabs/";

    [TemplateField] SceneObject stageTran, stagePrb, hint;
    [TemplateField] protected SceneObject timeCountDownObj;
    [TemplateField] ScrollView scrollRect;
    [TemplateField] UiRect storagePosTran;
    [TemplateField] Text timeText;
    [TemplateField] Image progress, background;

    readonly Dictionary<string, AudioSource> _instrumentAdoSouDic = [];
    readonly Dictionary<string, AudioClip> audioClipCache = [];
    /// <summary>How often each player came on the stage, in the order of the material.</summary>
    readonly OrderedDictionary<string, int> dragCountDic = [];
    readonly List<SceneObject> slots = [];
    float time, countdown;
    int loading;
    bool _isPlay, isMedalGiven;
    string medalUrl;

    [NotCopied] public bool _isPause { get; private set; } = true;
    [NotCopied] public ScrollView List => scrollRect;

    protected virtual float CountdownOf(JsonNode material) => (float)material.Number("countDown", 60);
    protected virtual string TemplateOf(string type, bool isNewLook) => Prefabs + (isNewLook ? "AnimalAni/" : "") + type;

    protected override void _InitData(JsonNode node)
    {
        Clear();
        JsonNode group = (baseData.inMiniGame && node is JsonArray ? node : node.At("game_data")).At(0), material = group.At("material_data").At(0);
        (medalUrl, isMedalGiven) = (group.Text("medal_url"), group.Flag("medal_stat"));
        if (material.Text("bg") != "") MaterialPicture.Show(material.Text("bg"), background);

        foreach (JsonNode entry in material.At("musicArr").Items()) AddPlayer(entry.At("music"), material.Int("gameMode") == NewLook);
        UiRect content = scrollRect.Content;
        content.SetSize(new Vector2(Math.Max(scrollRect.Rect.LocalRect.width, content.ChildCount * PlaceInList), content.LocalRect.height));
        BuildStage(material);

        countdown = time = CountdownOf(material);
        ShowTime();
        ShowHint();
    }

    void Clear()
    {
        PausePlayGame();
        _isPlay = false;
        foreach (AudioSource source in _instrumentAdoSouDic.Values) DestroyNow(source.Object);
        foreach (SceneObject slot in slots) Destroy(slot);
        _instrumentAdoSouDic.Clear();
        dragCountDic.Clear();
        slots.Clear();
    }

    static string TitleToUpper(string text) => text == "" ? "" : char.ToUpperInvariant(text[0]) + text[1..];

    void AddPlayer(JsonNode music, bool isNewLook)
    {
        string type = TitleToUpper(music.Text("type"));
        if (type == "" || !dragCountDic.TryAdd(type, 0)) return;
        var template = LittleGameAssetsTools.Load<SceneObject>(TemplateOf(type, isNewLook));
        if (template == null)
        {
            logError($"There is no player '{type}'.");
            return;
        }
        SceneObject player = Copy(template, scrollRect.Content);
        player.Name = type;
        player.Add<MusicSynthesisAnimDrag>().game = this;
        AudioSource source = player.Add<AudioSource>();
        source.Loop = true;
        source.Volume = 0;
        _instrumentAdoSouDic[type] = source;
        LoadLoop(LessonUtil.URLtoLessonPath(music.Text("url"), false), source);
    }

    void LoadLoop(string path, AudioSource source)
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
            if (loading == 0 && _isPlay) StartPlayGame();
        });
    }

    void BuildStage(JsonNode material)
    {
        var players = new Queue<string>(material.At("defaultInstrucments").Items().Select(type => TitleToUpper(type.AsText())));
        HashSet<string> taken = [.. material.At("defaultPosition").Items().Select(key => key.AsText())];
        foreach (string key in material.At("position").Items().Select(key => key.AsText()))
        {
            string[] parts = key.Split('-');
            if (parts.Length != 2 || !int.TryParse(parts[0], out int row) || !int.TryParse(parts[1], out int column) || PlaceOf(row, column) is not { } place)
            {
                log("------超出舞台范围返回------" + key);
                continue;
            }
            SceneObject slot = Copy(stagePrb, stageTran.Transform);
            slot.Name = "Stage" + row.ToString(CultureInfo.InvariantCulture);
            slot.Transform.LocalPosition = place;
            slot.Active = true;
            slots.Add(slot);
            if (taken.Contains(key)
                && players.TryDequeue(out string type)
                && _instrumentAdoSouDic.TryGetValue(type, out AudioSource player))
                Enter(player.Object, slot);
        }
    }

    /// <summary>Two in the back, three in the middle, two in front.</summary>
    static Vector3? PlaceOf(int row, int column) => row switch
    {
        1 => column > 2 ? null : new Vector3(300 * column - 450, 150, 0),
        2 => column > 3 ? null : new Vector3(400 * column - 800, column == 2 ? 10 : 40, 0),
        3 when column > 2 => null,
        _ => new Vector3(400 * column - 600, -80, 0),
    };

    protected override void _BranchPlay()
    {
        _isPlay = true;
        if (loading == 0) StartPlayGame();
    }

    protected override void _BranchPause()
    {
        _isPlay = false;
        PausePlayGame();
    }

    protected override void _BranchBack() => _BranchPause();

    void StartPlayGame()
    {
        _isPause = false;
        foreach (AudioSource source in _instrumentAdoSouDic.Values)
        {
            if (source.Time > 0) source.Resume(); else source.Play();
            Dance(source.Object, IsOnStage(source.Object));
        }
    }

    void PausePlayGame()
    {
        _isPause = true;
        ShowPlaces(false);
        foreach (AudioSource source in _instrumentAdoSouDic.Values)
        {
            source.Pause();
            Dance(source.Object, false);
            if (source.Transform.Parent == storagePosTran) BackToList(source.Object);
        }
    }

    protected override void OnFrame()
    {
        if (_isPause) return;
        time -= Time.Delta;
        ShowTime();
        if (time < 0) ShowEndPanel();
    }

    void ShowTime()
    {
        timeText.Value = Math.Max(0, (int)time).ToString(CultureInfo.InvariantCulture) + "s";
        progress.FillAmount = countdown > 0 ? time / countdown : 0;
    }

    // Players

    static void Dance(SceneObject player, bool isDancing) => player.Get<ClipPlayer>().Play(isDancing ? "correct" : "idle");

    bool IsOnStage(SceneObject player) => slots.Contains(player.Transform.Parent.Object);

    /// <summary>Takes a player out of the music and into the child's hand.</summary>
    public void Lift(SceneObject player)
    {
        Tween.Kill(player.Transform);
        _instrumentAdoSouDic[player.Name].Volume = 0;
        Dance(player, false);
        player.Transform.SetParent(storagePosTran, true);
        Tween.Scale(player.Transform, SizeOnStage, StepTime);
        ShowPlaces(true);
    }

    /// <summary>On the place under the finger, or home when there is none. Who stood there before goes home.</summary>
    public void Drop(SceneObject player, PointerEvent e)
    {
        ShowPlaces(false);
        SceneObject slot = slots.Find(slot => UiSpace.ScreenToLocal(slot.Rect, e.Position, e.PressCamera, out Vector2 at) && slot.Rect.LocalRect.Contains(at));
        if (slot == null)
        {
            GoHome(player);
            return;
        }
        if (slot.GetInChildren<MusicSynthesisAnimDrag>() is { } earlier) GoHome(earlier.Object);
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
        Dance(player, !_isPause);
    }

    public void GoHome(SceneObject player)
    {
        if (player.Transform.Parent != storagePosTran) Lift(player);
        ShowPlaces(false);
        Tween.Kill(player.Transform);
        Tween.Scale(player.Transform, 1, StepTime);
        Tween.Move(player.Transform, scrollRect.Content.Position, FlightTime).OnEnd(() => BackToList(player));
    }

    void BackToList(SceneObject player)
    {
        Tween.Kill(player.Transform);
        player.Transform.SetParent(scrollRect.Content, false);
        player.Transform.SetFirst();
        player.Transform.LocalScale = Vector3.one;
    }

    void ShowPlaces(bool isLight) { foreach (SceneObject slot in slots) slot.getChildByName("Light").Active = isLight; }
    void ShowHint() => hint.Active = dragCountDic.Values.All(count => count == 0);

    // End

    void ShowEndPanel()
    {
        _BranchPause();
        var counts = new JsonArray([.. dragCountDic.Select(entry => new JsonObject { ["type"] = entry.Key, ["count"] = entry.Value })]);
        Report(new JsonObject
        {
            ["total_time"] = 180,
            ["game_type"] = 23,
            ["game_id"] = baseData.inMiniGame ? "" : baseData.game_id,
            ["mode"] = baseData.inMiniGame ? 1 : 0,
            ["dragCountArr"] = counts,
        }.ToJsonString());
    }

    protected virtual void Report(string json)
    {
        bool hasMedal = isMedalGiven && medalUrl != "" && Scenes.Active.Name == "TestLibraryScene";
        if (ApplicationData.Instance.appType == Appersion.InstitutionEdition) _onResultCallback(0, 0, 0, 0, 0, 0, json, "", -1, 0);
        else EndWithStars(3, json, hasMedal ? 6 : 0);
    }
}
