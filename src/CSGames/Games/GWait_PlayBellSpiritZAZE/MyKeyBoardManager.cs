using com.quorble.Midi;

namespace CSGames;

/// <summary>A small keyboard from a do upwards, made of a white and a black key of its template.</summary>
public sealed class MyKeyBoardManager : Component
{
    const float Gap = 3, KeySeconds = 1.5f;
    const int FittingKeys = 8;
    static readonly Color labelColor = Color.Parse("#464646");

    sealed class PianoKeyInfo(SceneObject root, int pitch)
    {
        public readonly SceneObject root = root;
        public readonly int pitch = pitch;
        public int lastPressTime = -1;
    }

    [TemplateField] UiRect whiteKey, blackKey;

    readonly Dictionary<int, PianoKeyInfo> pianoDic = [];
    /// <summary>White ones, then black ones.</summary>
    readonly Queue<SceneObject>[] Dic_UnusedKey = [[], []];
    readonly List<PianoKeyInfo> List_Highlight = [];
    Action<int> OnPianoKeyClick;
    int TrackIndex;

    /// <param name="keyCount">White keys; more than eight are made narrower.</param>
    public void Init(int pitch, int keyCount)
    {
        Transform.LocalScale = Vector3.one;
        RecycleKey();
        if (!MidiToolbox.isCreated)
        {
            MidiToolbox.create(SoundFonts.Default, 0, 0);
            TrackIndex = 0;
        }
        Vector2 size = whiteKey.Size;
        float width = (size.x + Gap) * keyCount + Gap, firstX = -Gap - width / 2 + size.x / 2;
        for (int i = 0; i < keyCount; i++)
        {
            var place = new Vector3(firstX + i * (size.x + Gap), size.y, 0);
            string name = BgtExtend.StepName(i + 1);
            SceneObject white = AddKey(whiteKey, $"whiteKey_{pitch}_{name}", pitch++, place);
            white.Transform.SetFirst();
            Text label = white.getChildByName("name").Get<Text>();
            (label.Value, label.Color) = (name, i == 0 ? Color.red : labelColor);
            white.getChildByName("type").Get<Text>().Value = i == 0 ? "c4" : "";
            if (name is not ("mi" or "ti")) AddKey(blackKey, $"blackKey_{pitch}", pitch++, place).Transform.SetLast();
        }
        SceneObject row = whiteKey.Parent.Object;
        row.setContentSizeX(width);
        row.Transform.LocalScale = new Vector3(MathF.Min(1, (float)FittingKeys / keyCount), 1, 1);
        whiteKey.Object.Active = blackKey.Object.Active = false;
    }

    void RecycleKey()
    {
        foreach (PianoKeyInfo key in pianoDic.Values)
        {
            key.root.Active = false;
            Dic_UnusedKey[key.root.Name.StartsWith("white", StringComparison.Ordinal) ? 0 : 1].Enqueue(key.root);
        }
        pianoDic.Clear();
        List_Highlight.Clear();
    }

    /// <param name="type">0 for a white key, 1 for a black one.</param>
    SceneObject GetKeyByList(int type, Transform parent) =>
        Dic_UnusedKey[type].TryDequeue(out SceneObject key) ? key : CreatKey(type, parent);

    SceneObject CreatKey(int type, Transform parent) => Copy((type == 0 ? whiteKey : blackKey).Object, parent);

    SceneObject AddKey(UiRect template, string name, int pitch, Vector3 place)
    {
        SceneObject root = GetKeyByList(template == whiteKey ? 0 : 1, template.Parent);
        (root.Name, root.Active, root.Transform.LocalPosition) = (name, true, place);
        PianoKeyInfo key = pianoDic[pitch] = new(root, pitch);
        Paint(key, Color.white);
        Listen(key, true);
        return root;
    }

    public int AddMidiTrack()
    {
        TrackIndex = MidiToolbox.trackCount;
        MidiToolbox.addTrack(0, 0);
        return TrackIndex;
    }

    public void SetMidiToolBoxTrack(int track) => TrackIndex = track;

    void PianoClick(PianoKeyInfo key)
    {
        if (key.lastPressTime == Time.Frame) return;
        key.lastPressTime = Time.Frame;
        MidiToolbox.midiToolbox_playNode([key.pitch], [127], TrackIndex, KeySeconds);
        OnPianoKeyClick?.Invoke(key.pitch);
    }

    // Colours

    static void Paint(PianoKeyInfo key, Color color) => key.root.Get<Image>().Color = color;
    IEnumerable<PianoKeyInfo> KeysOf(int[] pitches) => pitches.Where(pianoDic.ContainsKey).Select(pitch => pianoDic[pitch]);

    public void SetKeyColor(int[] pitches, Color color)
    {
        foreach (PianoKeyInfo key in KeysOf(pitches))
        {
            Paint(key, color);
            List_Highlight.Add(key);
        }
    }

    /// <summary>The keys named turn white.</summary>
    public void SetKeyColorByOther(int[] pitches, Color color)
    {
        foreach (PianoKeyInfo key in pianoDic.Values) Paint(key, pitches.Contains(key.pitch) ? Color.white : color);
    }

    public void SetKeyColorByOther(Color color) => SetKeyColorByOther([], color);

    public void HideHighlight()
    {
        foreach (PianoKeyInfo key in List_Highlight) Paint(key, Color.white);
        List_Highlight.Clear();
    }

    // Taps. All keys have the same listener.

    void Listen(PianoKeyInfo key, bool isOn) => ClickListener.Get(key.root).onClick = isOn ? _ => PianoClick(key) : null;

    public void AddkeyOnClickListener(int[] pitches, Action<int> action)
    {
        OnPianoKeyClick = action;
        foreach (PianoKeyInfo key in KeysOf(pitches)) Listen(key, true);
    }

    public void AddkeyOnClickListener(Action<int> action) => AddkeyOnClickListener([.. pianoDic.Keys], action);

    public void RemoveOnClickListener(int[] pitches)
    {
        foreach (PianoKeyInfo key in KeysOf(pitches)) Listen(key, false);
    }

    public void RemoveOnClickListenerByOther(int[] pitches) => RemoveOnClickListener([.. pianoDic.Keys.Except(pitches)]);
}
