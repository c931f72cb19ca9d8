using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// A row of flowers sings, one note each, and the child hangs a name on every pot. When all have one, the flowers tell in turn whether it
/// is theirs. Some hide behind a pinwheel until the first mistake.
/// </summary>
public sealed class ListenPitchGame : LittleGameBase
{
    const float SlideTime = 1, SlideWay = 2000, CoverTime = 0.3f, CoverTurn = 5, ShakeTime = 0.3f;
    /// <summary>The symbol whose picture covers a note.</summary>
    const int Cover = 9;
    const int Loud = 127;
    static readonly string[] names = ["", "do", "re", "mi", "fa", "sol", "la", "ti", "do", ""];

    sealed record MusicSymbolDate(string imgBeatUrl, string imgButtonUrl, string beatMp3Url, string bottomMp3Url, int pitch);
    sealed record ItemDataInfo(int pitch, int numbered, MusicSymbolDate musicSymbolDate);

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
    float perBeatNodeWaitTime, perBeatNodePlayTime, perCheckShowTime;
    bool beatsAreRecorded, buttonsAreRecorded, isMeasureError, isGameStart, isGamePause = true, isGroupSelectAllright;
    int currentMeasureIndex, level, index, midiTrack;
    SceneObject dragged;

    // What runs at a fixed pace: the notes of a playback, or the judgement of one flower after the other.
    Action step;
    float timer, pace;

    /// <summary>Names may be hung up.</summary>
    public bool IsOpen { get; private set; }

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode settings = node.At("game_data").At(0).At("material_data").At(0);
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
        ReadGroups(settings.Text("bgt"), [.. settings.At("perMeasureCount").Items().Select(count => count.AsInt())]);
        TuneInstrument(settings.Int("gameInstrumentType"));

        bottom.removeAllChildren();
        foreach (JsonNode number in settings.At("bottomButton").Items()) AddButton(number.AsInt());
        Reset();
    }

    void ReadGroups(string url, int[] counts)
    {
        string path = url == "" ? Platform.PackagedFolder + "/bgt/piano.bgt" : LessonUtil.URLtoLessonPath(url, false);
        SharedEngine.Scores.Claim(this);
        BeatRender[] beats =
        [
            .. ScoreLayout.Make(
                path, 0, 60.090088f, 30, 1334, 750, 0, null).trackRenderArr[0].beatRenderArr.Where(beat => beat.isEmpty == 0)
        ];
        groups.Clear();
        int from = 0;
        foreach (int count in counts)
        {
            if (from + count > beats.Length) logError($"后端传递的 每组音符数和bgt对应不上，第{groups.Count}组数据，bgt 音符数是{beats.Length}个");
            groups.Add([
                .. beats.Skip(from)
                    .Take(count)
                    .Select(beat => new ItemDataInfo(
                        beat.pitchArr[0],
                        beat.noteRenderArr[0].numbered,
                        symbols.GetValueOrDefault(beat.noteRenderArr[0].numbered)))
            ]);
            from += count;
        }
    }

    void TuneInstrument(int preset)
    {
        SharedEngine.Notes.Claim(this);
        if (MidiToolbox.isCreated) return;
        MidiToolbox.create(SoundFonts.Default, preset == 1 ? 1 : 0, preset);
        midiTrack = 0;
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        SharedEngine.Notes.Release(this);
        base.OnDestroyed();
    }

    void Reset()
    {
        (currentMeasureIndex, level, isMeasureError, isGameStart, IsOpen, step) = (0, 0, false, false, false, null);
        PutBack();
        Tween.Kill(pitchList.Transform);
        pitchList.Rect.AnchoredPosition = new Vector2(SlideWay, pitchList.Rect.AnchoredPosition.y);
        text_Progress.Value = "0/" + groups.Count.ToString(CultureInfo.InvariantCulture);
        btn_Voice.Active = false;
        prompt.Value = "听一听，花儿唱什么？";
    }

    // The host

    protected override void _BranchPlay()
    {
        isGamePause = false;
        if (isGameStart) return;
        isGameStart = true;
        UpdateMeasureData(true);
    }

    protected override void _BranchPause()
    {
        isGamePause = true;
        PutBack();
    }

    protected override void _BranchBack() => step = null;

    protected override void OnFrame()
    {
        if (isGamePause || step == null) return;
        timer += Time.Delta;
        if (timer <= pace) return;
        timer = 0;
        step();
    }

    /// <summary>The first step comes at once, or as soon as the child goes on.</summary>
    void Run(Action next, float seconds) => (step, pace, timer, index) = (next, seconds, seconds, 0);

    // A group

    void UpdateMeasureData(bool isAni)
    {
        if (currentMeasureIndex >= groups.Count) return;
        IsOpen = btn_Voice.Active = false;
        nodes.Clear();
        pitchList.removeAllChildren();
        foreach (ItemDataInfo item in groups[currentMeasureIndex]) nodes.Add(AddNode(item, nodes.Count));
        text_Progress.Value = string.Create(CultureInfo.InvariantCulture, $"{currentMeasureIndex + 1}/{groups.Count}");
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
        if (item.musicSymbolDate != null) MaterialPicture.Show(item.musicSymbolDate.imgBeatUrl, node.Object.getChildByName("Flower/bg").Get<Image>());
        node.Name.Value = "";
        node.Tick.Active = node.Mask.Active = false;
        if (!isMeasureError
            && currentMeasureIndex < covered.Count
            && covered[currentMeasureIndex].Contains(at)
            && symbols.TryGetValue(Cover, out MusicSymbolDate cover))
        {
            node.Mask.Active = true;
            MaterialPicture.Show(cover.imgBeatUrl, node.Mask.Get<Image>());
            Tween.Rotate(node.Mask.Transform, new Vector3(0, 0, -360), CoverTurn).By().SetEase(Ease.Linear).Loops(-1);
        }
        node.Flower.Get<Button>().Clicked.Add(() => { if (step == null && !isGamePause) Sing(node); });
        node.Object.getChildByName("Pot").Get<Button>().Clicked.Add(() => TakeName(node));
        return node;
    }

    static void Uncover(Node node)
    {
        if (node.Mask.Active) Tween.Fade(node.Mask.Get<Image>(), 0, CoverTime).OnEnd(() => node.Mask.Active = false);
    }

    void Sing(Node node)
    {
        Shake(node, 14);
        Sound(beatsAreRecorded, node.Item.musicSymbolDate?.beatMp3Url, node.Item.pitch);
    }

    static void Shake(Node node, float strength)
    {
        Tween.Complete(node.Flower.Transform);
        Tween.ShakePosition(node.Flower.Transform, ShakeTime, new Vector3(strength, strength));
    }

    void Sound(bool isRecorded, string url, int pitch)
    {
        if (!isRecorded) MidiToolbox.midiToolbox_playNode([pitch], [Loud], midiTrack, perBeatNodePlayTime);
        else if (string.IsNullOrEmpty(url)) log("mp3Url空啦！看看去！");
        else StgComm.AudioManager.Instance.PlayMp3(MaterialPicture.FileOf(url));
    }

    public void StartMeasureNodeNew()
    {
        PutBack();
        IsOpen = btn_Voice.Active = false;
        prompt.Value = "听一听，花儿唱什么？";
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
        IsOpen = btn_Voice.Active = true;
        prompt.Value = "把名字挂到花盆上！";
    }

    public void Again() { if (IsOpen && !isGamePause) StartMeasureNodeNew(); }

    // Names

    void AddButton(int numbered)
    {
        SceneObject button = Copy(buttonPrefab, bottom.Transform);
        button.Name = numbered.ToString(CultureInfo.InvariantCulture);
        MusicSymbolDate symbol = symbols.GetValueOrDefault(numbered);
        Dress(button, numbered);
        EventTriggerListener finger = EventTriggerListener.Get(button);
        finger.onClick = (_, _) =>
        {
            if (isGameStart && step == null && !isGamePause && symbol != null)
                Sound(buttonsAreRecorded, symbol.bottomMp3Url, symbol.pitch);
        };
        finger.onBeginDrag = (_, e) => BeginDrag(numbered, e);
        finger.onDrag = (_, e) => { if (dragged != null) Carried.Follow(dragged.Rect, e); };
        finger.onEndDrag = (_, e) => EndDrag(numbered, e);
    }

    void Dress(SceneObject button, int numbered)
    {
        button.getChildByName("image_Bg/Text").Get<Text>().Value = GetMusicSymbolTextByNumbered(numbered);
        if (symbols.TryGetValue(numbered, out MusicSymbolDate symbol))
            MaterialPicture.Show(symbol.imgButtonUrl, button.getChildByName("image_Bg/Picture").Get<Image>());
    }

    public static string GetMusicSymbolTextByNumbered(int numbered) => numbered > 0 && numbered < names.Length ? names[numbered] : "";

    void BeginDrag(int numbered, PointerEvent e)
    {
        if (!IsOpen || isGamePause || dragged != null) return;
        dragged = Copy(buttonPrefab, Transform);
        Dress(dragged, numbered);
        dragged.GetOrAdd<CanvasGroup>().BlocksHits = false;
        dragged.Transform.LocalScale = new Vector3(1.1f, 1.1f, 1);
        Carried.Follow(dragged.Rect, e);
    }

    void EndDrag(int numbered, PointerEvent e)
    {
        if (dragged == null) return;
        PutBack();
        if (!IsOpen || isGamePause || nodes.Find(node => IsOver(node.Object.Rect, e)) is not Node target) return;
        target.Placed = numbered;
        target.Name.Value = GetMusicSymbolTextByNumbered(numbered);
        Tween.Complete(target.Name.Transform);
        Tween.Scale(target.Name.Transform, 0.4f, 0.25f).From().SetEase(Ease.OutBack);
        if (nodes.TrueForAll(node => node.Placed > 0)) Judge();
    }

    static bool IsOver(UiRect rect, PointerEvent e)
    {
        if (!UiSpace.ScreenToLocal(rect, e.Position, e.PressCamera, out Vector2 place)) return false;
        Rect box = rect.LocalRect;
        return place.x >= box.x && place.y >= box.y && place.x <= box.x + box.width && place.y <= box.y + box.height;
    }

    void PutBack()
    {
        if (dragged != null) Destroy(dragged);
        dragged = null;
    }

    void TakeName(Node node)
    {
        if (!IsOpen || isGamePause) return;
        node.Placed = 0;
        node.Name.Value = "";
    }

    // Judging

    void Judge()
    {
        IsOpen = btn_Voice.Active = false;
        isGroupSelectAllright = true;
        prompt.Value = "对不对呢？";
        Run(JudgeNext, perCheckShowTime);
    }

    void JudgeNext()
    {
        if (index == nodes.Count)
        {
            step = null;
            EndGroup();
            return;
        }
        Node node = nodes[index++];
        Uncover(node);
        if (node.Placed == node.Item.numbered)
        {
            node.Tick.Active = true;
            Tween.Scale(node.Tick.Transform, 0.2f, 0.3f).From().SetEase(Ease.OutBack);
            Sing(node);
            return;
        }
        isGroupSelectAllright = false;
        node.Placed = 0;
        node.Name.Value = "";
        Shake(node, 26);
        source.PlayOnce(errorSound);
    }

    void EndGroup()
    {
        if (!isGroupSelectAllright)
        {
            isMeasureError = true;
            level++;
            companion.Wonder();
            UpdateMeasureData(false);
            return;
        }
        companion.Cheer();
        int mistakes = level;
        (isMeasureError, level) = (false, 0);
        currentMeasureIndex++;
        EndQuestion(mistakes, currentMeasureIndex < groups.Count ? () => Slide(0, -SlideWay, () => UpdateMeasureData(true)) : null);
    }

    /// <summary>The names that are wanted, for those who know the song.</summary>
    public int[] Answers => [.. nodes.Select(node => node.Item.numbered)];
}
