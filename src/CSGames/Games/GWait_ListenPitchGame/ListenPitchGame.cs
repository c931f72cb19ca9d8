using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// A row of flowers sings, one note each, and the child hangs a name on every pot. When all have one, the flowers tell in turn whether it
/// is theirs. Some hide behind a pinwheel until the first mistake.
/// </summary>
public sealed partial class ListenPitchGame : LittleGameBase
{
    const float SlideTime = 1, SlideWay = 2000, CoverTime = 0.3f, CoverTurn = 5, ShakeTime = 0.3f;
    /// <summary>Seconds of a name on its way to a pot.</summary>
    const float WayTime = 0.7f;
    /// <summary>The symbol whose picture covers a note.</summary>
    const int Cover = 9;
    const int Loud = 127;

    enum NodeState { Error = 3, Right = 4, NoTarge = 5 }

    public sealed record MusicSymbolDate(string imgBeatUrl, string imgButtonUrl, string beatMp3Url, string bottomMp3Url, int pitch);
    public sealed record ItemDataInfo(int pitch, int numbered, MusicSymbolDate musicSymbolDate);

    sealed class Node
    {
        public ItemDataInfo Item;
        public SceneObject Object;
        /// <summary>The number of the name on it, 0 for none.</summary>
        public int Placed;
        public SceneObject Flower => Object.Transform.Child(0).Object;
        public SceneObject Mask => Object.getChildByName("Flower/Mask");
        public Text Name => Object.getChildByName("Pot/Tag/text_Content").Get<Text>();
        public SceneObject Tick => Object.getChildByName("Pot/toggle_State");
    }

    // Set by the template
    [TemplateField] SceneObject pitchList, bottom, nodePrefab, buttonPrefab, btn_Voice;
    [TemplateField] Text text_Progress, prompt;
    [TemplateField] Companion companion;
    [TemplateField] AudioClip errorSound;
    [TemplateField] AudioSource source;

    readonly Dictionary<int, MusicSymbolDate> symbols = [];
    readonly List<ItemDataInfo[]> groups = [];
    readonly List<int[]> covered = [];
    readonly List<Node> nodes = [];
    /// <summary>The names below, by their numbers.</summary>
    int[] cards = [];
    float perBeatNodeWaitTime, perBeatNodePlayTime, perCheckShowTime;
    bool beatsAreRecorded, buttonsAreRecorded, isMeasureError, isGameStart, isGroupSelectAllright;
    int currentMeasureIndex, level, index;
    NoteTrack noteTrack;
    PerformanceRecorder recorder;
    SceneObject dragged;
    /// <summary>The finger that carries it; others may try meanwhile.</summary>
    int carrier;

    // What runs at a fixed pace: the notes of a playback, or the judgement of one flower after the other.
    Action step;
    float timer, pace;

    /// <summary>Names may be hung up.</summary>
    bool IsOpen
    {
        get;
        set => field = btn_Voice.Get<Button>().Interactable = value;
    }

    protected override void OnCreated() => recorder = PerformanceRecorder.On(this, new RecordingOptions(StartPlayGame)
    {
        Asking = new() { InShow = false, StartsAtOnce = true },
        Filming = new() { Looks = 80, FailureToast = message => "录屏失败," + message },
        Ending = new() { TellsDuration = false, FileMissing = EndWithoutFilm, Unsent = UnsentTake.Goes },
    });

    void EndWithoutFilm()
    {
        log($"预览文件没有，无法执行上传视频，提交成绩就得了，{StarsAfter(level)} 颗星");
        recorder.Deliver();
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode settings = GameMaterial.EntryOf(node);
        perBeatNodeWaitTime = MathF.Max(1, (float)settings.Number("perBeatNodeWaitTime"));
        perCheckShowTime = MathF.Max(1, (float)settings.Number("perCheckShowTime"));
        perBeatNodePlayTime = (float)settings.Number("perBeatNodePlayTime");
        if (perBeatNodePlayTime <= 0) perBeatNodePlayTime = 1;
        (beatsAreRecorded, buttonsAreRecorded) = (settings.Int("beatVoiceMode") != 0, settings.Int("bottomVoiceMode") != 0);

        symbols.Clear();
        foreach (JsonNode symbol in settings.At("musicBeatSymbol").Items())
            symbols[symbol.Int("numbered")] = new(
                symbol.Text("imgBeatUrl"),
                symbol.Text("imgButtonUrl"),
                symbol.Text("beatMp3Url"),
                symbol.Text("bottomMp3Url"),
                symbol.Int("pitch"));
        covered.Clear();
        covered.AddRange(settings.At("perMeasuerSpecialIndex").Items().Select(group => group.Items().Select(i => i.AsInt()).ToArray()));
        cards = [.. settings.At("bottomButton").Items().Select(number => number.AsInt())];
        ReadGroups(settings.Text("bgt"), [.. settings.At("perMeasureCount").Items().Select(count => count.AsInt())]);
        // Without the name of a flower its row could never be finished.
        IEnumerable<ItemDataInfo> nameless = groups.SelectMany(group => group).Where(item => !cards.Any(card => IsNameOf(item, card)));
        cards = [.. cards, .. nameless.Select(item => item.numbered).Distinct().Order()];
        InidMidi(settings.Int("gameInstrumentType"));

        bottom.removeAllChildren();
        foreach (int card in cards) AddButton(card);
        ResetData();
        recorder.Reset(settings.Flag("is_have_record"), () => PostGameResultToServer(null));
        SetIsHidePauseButton(isHomeWork || recorder.IsResultOpen);
        ShowBackUI(isHomeWork ? 1 : 0);
    }

    void ReadGroups(string url, int[] counts)
    {
        string path = url == "" ? Platform.PackagedFolder + "/bgt/piano.bgt" : LessonUtil.URLtoLessonPath(url, false);
        SharedEngine.Scores.Claim(this);
        ItemDataInfo[] notes = [];
        if (!File.Exists(path)) logError("bgt文件不存在 " + path);
        else notes = ReadNotes(ScoreLayout.Make(path, 0, 60.090088f, 30, 1334, 750, 0, null).trackRenderArr[0], counts.Sum());
        log("List_BeatRender的个数：" + notes.Length);
        groups.Clear();
        int from = 0;
        for (int group = 0; group < counts.Length; from += counts[group++])
        {
            for (int missing = Math.Max(from, notes.Length); missing < from + counts[group]; missing++)
                logError($"后端传递的 每组音符数和bgt对应不上，第{group}组数据，bgt 音符数是{notes.Length}个");
            ItemDataInfo[] items = [.. notes.Skip(from).Take(counts[group])];
            // An empty group could never be finished.
            if (items.Length > 0) groups.Add(items);
            else if (groups.Count < covered.Count) covered.RemoveAt(groups.Count);
        }
        if (groups.Count == 0) throw new InvalidDataException("No group has a note.");
    }

    /// <summary>
    /// A flower has the name of the card that sounds like it, or that of its letter when there is none, as for most black keys. Recorded
    /// ones are named by the degrees of their key; so are all where that fits the sounds as well, or leaves fewer cards missing.
    /// </summary>
    /// <param name="asked">So many notes become flowers; the rest of the song has no say.</param>
    ItemDataInfo[] ReadNotes(TrackRender track, int asked)
    {
        BeatRender[] beats = [.. track.beatRenderArr.Where(beat => beat.isEmpty == 0)];
        int[] degrees = [.. beats.Select(beat => beat.noteRenderArr[0].numbered)];
        int[] sounds = [.. beats.Zip(degrees, (beat, degree) =>
            cards.OrderByDescending(card => card == degree).FirstOrDefault(card => SoundsLike(card, beat.pitchArr[0])))];
        int[] names = [.. beats.Zip(sounds, (beat, card) => card > 0 ? card
            : NoteName.Of(beat, beat.noteRenderArr[0], track.measureRenderArr[beat.measureRenderIndex].key, NameKind.Letter))];
        bool haveDegrees = beatsAreRecorded || sounds.Zip(degrees).Take(asked).All(note => note.First == 0 || note.First == note.Second);
        if (haveDegrees || names.Take(asked).Count(cards.Contains) < degrees.Take(asked).Count(cards.Contains)) names = degrees;
        return [.. beats.Zip(names, (beat, name) => new ItemDataInfo(beat.pitchArr[0], name, GetMusicSymbolDataByNumbered(name)))];
    }

    bool SoundsLike(int card, int pitch) => GetMusicSymbolDataByNumbered(card) is { pitch: > 0 } symbol && (symbol.pitch - pitch) % 12 == 0;

    /// <summary>Null when the material has no such symbol.</summary>
    public MusicSymbolDate GetMusicSymbolDataByNumbered(int numbered) => symbols.GetValueOrDefault(numbered);

    /// <summary>Whether the note hides until the first mistake.</summary>
    public bool isBeatSpecialByNumbered(int groupIndex, int index) => covered.ElementAtOrDefault(groupIndex)?.Contains(index) == true;

    /// <summary>The material's instrument counts only where the game makes the synthesiser.</summary>
    void InidMidi(int gameInstrumentType)
    {
        int preset = MidiToolbox.isCreated ? 0 : gameInstrumentType;
        noteTrack.Open(this, preset == 1 ? 1 : 0, preset);
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        SharedEngine.Notes.Release(this);
        base.OnDestroyed();
    }

    void ResetData()
    {
        (currentMeasureIndex, level, isMeasureError, isGameStart, IsOpen, step) = (0, 0, false, false, false, null);
        PutBack();
        Tween.Kill(pitchList.Transform);
        pitchList.Rect.AnchoredPosition = new Vector2(SlideWay, pitchList.Rect.AnchoredPosition.y);
        text_Progress.Value = "0/" + groups.Count.ToString(CultureInfo.InvariantCulture);
        prompt.Value = "听一听，花儿唱什么？";
    }

    // The host

    protected override void _BranchPlay()
    {
        log(isGameStart ? "游戏恢复" : "游戏首次运行");
        if (isGameStart)
        {
            if (recorder.IsFilming) log("录屏正在录制。。。");
            return;
        }
        log(recorder.isHaveRecord ? "第一次进行打开录屏权限窗口---1-请求权限" : "第一次进行 不需要录制视频");
        recorder.RequestPlay();
    }

    void StartPlayGame()
    {
        if (isGameStart) return;
        isGameStart = true;
        UpdateMeasureData(true);
    }

    protected override void _BranchPause() => PauseGame();
    public void ResumGame() => IsPaused = false;

    public void PauseGame()
    {
        log("游戏暂停");
        IsPaused = true;
        btn_Voice.Get<PlayBtnVoice>().Stop();
        PutBack();
    }

    protected override void _BranchBack()
    {
        log("你到底还走不走了");
        BackGame();
    }

    protected override void OnLeft() => BackGame();

    public void BackGame()
    {
        log("返回了，这个时候如果录屏的就关掉了");
        btn_Voice.Get<PlayBtnVoice>().Stop();
        step = null;
    }

    protected override void OnFrame()
    {
        if (IsPaused || step == null) return;
        timer += Time.Delta;
        if (timer <= pace) return;
        timer = 0;
        step();
    }

    /// <summary>The first step comes at once, or as soon as the child goes on.</summary>
    void Run(Action next, float seconds) => (step, pace, timer, index) = (next, seconds, seconds, 0);

    // A group

    /// <param name="isAni">The row slides in first; else the same group is played again.</param>
    public void UpdateMeasureData(bool isAni)
    {
        if (currentMeasureIndex >= groups.Count) return;
        log("开始当前小节");
        IsOpen = false;
        nodes.Clear();
        pitchList.removeAllChildren();
        foreach (ItemDataInfo item in groups[currentMeasureIndex]) nodes.Add(AddNode(item, nodes.Count));
        text_Progress.Value = string.Create(CultureInfo.InvariantCulture, $"{currentMeasureIndex + 1}/{groups.Count}");
        if (isAni) level = 0;
        if (isAni) Slide(SlideWay, 0, StartMeasureNodeNew);
        else StartMeasureNodeNew();
    }

    void Slide(float from, float to, Action then)
    {
        pitchList.Rect.AnchoredPosition = new Vector2(from, pitchList.Rect.AnchoredPosition.y);
        Tween.MoveAnchoredX(pitchList.Rect, to, SlideTime).SetEase(Ease.InOutQuad).OnEnd(then);
    }

    Node AddNode(ItemDataInfo item, int at)
    {
        var node = new Node { Item = item, Object = Copy(nodePrefab, pitchList.Transform) };
        node.Object.Name = "Pitch_" + at.ToString(CultureInfo.InvariantCulture);
        if (item.musicSymbolDate != null)
            MaterialPicture.Show(item.musicSymbolDate.imgBeatUrl, node.Object.getChildByName("Flower/bg").Get<Image>());
        node.Mask.Active = false;
        SetMeasureNodeState(node, NodeState.NoTarge);
        if (!isMeasureError && isBeatSpecialByNumbered(currentMeasureIndex, at) && GetMusicSymbolDataByNumbered(Cover) is { } cover)
        {
            node.Mask.Active = true;
            Tween.Fade(node.Mask.Get<Image>(), 0, CoverTime).From();
            MaterialPicture.Fill(cover.imgBeatUrl, node.Mask.Get<Image>());
            Tween.Rotate(node.Mask.Transform, new Vector3(0, 0, -360), CoverTurn).By().SetEase(Ease.Linear).Loops(-1);
        }
        node.Flower.Get<Button>().Clicked.Add(() => { if (step == null && !IsPaused) Sing(node); });
        node.Object.getChildByName("Pot").Get<Button>().Clicked.Add(() => TakeName(node));
        return node;
    }

    static void Uncover(Node node)
    {
        if (node.Mask.Active) Tween.Fade(node.Mask.Get<Image>(), 0, CoverTime).OnEnd(() => node.Mask.Active = false);
    }

    void Sing(Node node)
    {
        Shake(node, 20);
        PlayGameVoice(node.Item, true);
    }

    static void Shake(Node node, float strength)
    {
        Tween.Complete(node.Flower.Transform);
        Tween.ShakePosition(node.Flower.Transform, ShakeTime, new Vector3(strength, strength));
    }

    /// <param name="isBeatOrBottom">A note of the group, not a name of the bar.</param>
    public void PlayGameVoice(ItemDataInfo data, bool isBeatOrBottom)
    {
        bool isRecorded = isBeatOrBottom ? beatsAreRecorded : buttonsAreRecorded;
        string url = isBeatOrBottom ? data.musicSymbolDate?.beatMp3Url : data.musicSymbolDate?.bottomMp3Url;
        if (!isRecorded) MidiToolbox.midiToolbox_playNode([data.pitch], [Loud], noteTrack.Index, perBeatNodePlayTime);
        else if (string.IsNullOrEmpty(url)) log("mp3Url空啦！看看去！");
        else StgComm.AudioManager.Instance.PlayMp3(LessonUtil.SourceOf(url));
    }

    public void StartMeasureNodeNew()
    {
        PutBack();
        IsOpen = false;
        prompt.Value = "听一听，花儿唱什么？";
        btn_Voice.Get<PlayBtnVoice>().Play();
        Run(PlayNext, perBeatNodeWaitTime);
    }

    void PlayNext()
    {
        if (index < nodes.Count)
        {
            Sing(nodes[index++]);
            return;
        }
        step = null;
        log("可以开始拖动了");
        IsOpen = true;
        btn_Voice.Get<PlayBtnVoice>().Stop();
        prompt.Value = "把名字挂到花盆上！";
    }

    public void Again()
    {
        if (!IsOpen || IsPaused) return;
        log("小喇叭按钮的点击事件");
        StartMeasureNodeNew();
    }
}
