using com.quorble.Midi;

namespace CSGames;

/// <summary>The numbers are the instruments' General MIDI sounds.</summary>
public enum InstrumentPresentID { Piano_ID = 2, Xylophone_ID = 13, Guitar_ID = 25 }

/// <summary>
/// An instrument in pieces. Each piece is named after its pitch and sounds when it is picked up; near its place it snaps in.
/// </summary>
public abstract class PuzzleMusicalBaseClass
{
    /// <summary>World units between a piece and its place.</summary>
    const float SnapDistance = 1;
    const float FallTime = 1, TurnTime = 0.3f;
    const string HintTween = "WAIT_KEY_TWEEN_ID";
    protected static readonly Color pale = Color.white.WithAlpha(0.26f), bright = Color.white.WithAlpha(0.75f);

    protected readonly SceneObject instrument;
    protected List<SceneObject> pieces, places;
    readonly List<SceneObject> loose = [];
    SceneObject curKey, targetKey;

    public event Action<SceneObject> onDown, onDrag, onEndDrag, onExit;
    public event Action onPuzzleMusicalComplete;
    public string curMusicalName => instrument.Name;

    protected PuzzleMusicalBaseClass(SceneObject instrument, string group)
    {
        this.instrument = instrument;
        pieces = instrument.getChildByName(curMusicalName + "Pieces" + group).GetChilds();
        places = instrument.getChildByName(curMusicalName + "Operation" + group).GetChilds();
    }

    public static PuzzleMusicalBaseClass GetInstance(InstrumentPresentID id, SceneObject gameArea)
    {
        string name = id.ToString().Replace("_ID", "");
        foreach (SceneObject o in gameArea.GetChilds()) o.Active = o.Name == name;
        SceneObject instrument = gameArea.getChildByName(name);
        return id switch
        {
            InstrumentPresentID.Piano_ID => new PuzzleMusicalPiano(instrument),
            InstrumentPresentID.Xylophone_ID => new PuzzleMusicalXylophone(instrument),
            _ => new PuzzleMusicalGuitar(instrument),
        };
    }

    // What the notes of the tune look like

    public abstract string GetMusicalSymbol(int pitch);
    public virtual Color GetMusicalPitchItemColor(string colour) =>
        colour.Length == 7 && colour[0] == '#' && colour[1..].All(char.IsAsciiHexDigit) ? Color.Parse(colour) : Color.white;
    public virtual bool ShowsNotes => true;

    /// <summary>The picture of a piece begins with its colour.</summary>
    public Color ColorOf(int pitch)
    {
        SceneObject piece = Named(pieces, pitch);
        if (piece == null) CLog.E(nameof(PuzzleMusical), "请检查曲谱是否有误");
        string picture = piece == null ? "" : piece.Get<Image>().Sprite.Name;
        return GetMusicalPitchItemColor(picture.Length < 7 ? "" : picture[..7]);
    }

    protected static SceneObject Named(List<SceneObject> objects, int pitch) =>
        objects.Find(o => o.Name == pitch.ToString(System.Globalization.CultureInfo.InvariantCulture));

    public static void Sound(SceneObject named) =>
        MidiToolbox.midiToolbox_playNode([int.Parse(named.Name, System.Globalization.CultureInfo.InvariantCulture)], [127], 0, 1);

    /// <summary>The instrument answers a note of the tune.</summary>
    public virtual void React(int pitch)
    {
        Transform place = Named(places, pitch)?.Transform;
        if (place != null) Tween.Scale(place, 1.2f, 0.2f).Loops(2, LoopKind.ThereAndBack).OnEnd(() => place.LocalScale = Vector3.one);
    }

    // The pieces

    /// <summary>Lets the pieces fall to the ground, each into a part of its own.</summary>
    public void Scatter()
    {
        loose.AddRange(pieces);
        int[] parts = [.. Enumerable.Range(0, pieces.Count)];
        for (int i = parts.Length - 1; i > 0; i--)
        {
            int other = RandomSource.Range(0, i + 1);
            (parts[i], parts[other]) = (parts[other], parts[i]);
        }
        float wide = 1334 * 0.8f / pieces.Count;
        for (int i = 0; i < pieces.Count; i++)
        {
            SceneObject piece = pieces[i];
            float left = 1334 * 0.1f + parts[i] * wide;
            Fall(piece, RandomSource.Range(left, left + wide), RandomSource.Range(80f, 180f), RandomSource.Range(80f, 100f));
            UIEventListener listener = UIEventListener.Get(piece);
            listener.onDown = Press;
            listener.onDrag = Carry;
            listener.onUp = Release;
            listener.onExit = left => onExit?.Invoke(left);
        }
    }

    static void Fall(SceneObject piece, float x, float y, float tilt)
    {
        // Long ones lie a little higher, so that nothing disappears below.
        float radians = tilt * MathF.PI / 180;
        y = MathF.Max(y, (MathF.Abs(piece.Rect.Size.x * MathF.Sin(radians)) + MathF.Abs(piece.Rect.Size.y * MathF.Cos(radians))) / 2 + 10);
        Tween.MoveLocal(piece.Transform, new(x, y, 0), FallTime).SetEase(Ease.OutCubic);
        Tween.Rotate(piece.Transform, new(0, 0, RandomSource.Range(0, 2) == 0 ? tilt : -tilt), FallTime);
    }

    void Press(SceneObject piece)
    {
        if (curKey != null) Release(curKey);
        curKey = piece;
        Tween.Kill(piece.Transform);
        piece.Transform.SetLast();
        Tween.Rotate(piece.Transform, Vector3.zero, TurnTime);
        targetKey = places.Find(place => place.Name == piece.Name);
        Sound(piece);
        targetKey.Get<Image>().Color = pale;
        Tween.Color(targetKey.Get<Image>(), bright, 0.5f).Loops(-1, LoopKind.ThereAndBack).SetId(HintTween);
        onDown?.Invoke(piece);
    }

    void Carry(SceneObject piece)
    {
        if (piece != curKey) return;
        Canvas canvas = piece.GetInParents<Canvas>();
        if (UiSpace.ScreenToWorld(
            (UiRect)piece.Transform.Parent,
            Touches.PointerPosition,
            canvas == null ? null : ((ISorted)canvas).OnlyCamera,
            out Vector3 finger))
            piece.Transform.Position = finger;
        onDrag?.Invoke(piece);
    }

    void Release(SceneObject piece)
    {
        if (piece != curKey) return;
        curKey = null;
        Tween.Kill(HintTween);
        targetKey.Get<Image>().Color = pale;
        if (Vector3.Distance(targetKey.Transform.Position, piece.Transform.Position) <= SnapDistance) Place(piece);
        else
        {
            float x = piece.Transform.LocalPosition.x;
            Fall(piece, Math.Clamp(RandomSource.Range(x - 1, x + 1), 133.4f, 1200.6f), RandomSource.Range(80f, 200f), RandomSource.Range(50f, 180f));
        }
        onEndDrag?.Invoke(piece);
    }

    void Place(SceneObject piece)
    {
        Forget(piece);
        Tween.Kill(piece.Transform);
        piece.Transform.SetParent(targetKey.Transform, false);
        piece.Transform.LocalPosition = Vector3.zero;
        piece.Transform.LocalEulerAngles = Vector3.zero;
        Tween.PunchScale(piece.Transform, new Vector3(0.1f, 0.1f, 0), 0.3f, 4);
        UIEventListener.Get(piece).onEnter = Sound;
        loose.Remove(piece);
        if (loose.Count > 0) return;
        Complete();
        onPuzzleMusicalComplete?.Invoke();
    }

    protected virtual void Complete() { }

    static void Forget(SceneObject piece)
    {
        UIEventListener listener = UIEventListener.Get(piece);
        listener.onDown = listener.onDrag = listener.onUp = listener.onEnter = listener.onExit = null;
    }

    /// <summary>Takes the instrument apart again.</summary>
    public virtual void Free()
    {
        Tween.Kill(HintTween);
        curKey = null;
        loose.Clear();
        Transform home = instrument.getChildByName(curMusicalName + "Pieces").Transform;
        foreach (SceneObject piece in pieces)
        {
            if (piece == null) continue;
            Forget(piece);
            if (piece.Transform.Parent != null && places.Contains(piece.Transform.Parent.Object)) piece.Transform.SetParent(HomeOf(home), true);
        }
    }

    protected virtual Transform HomeOf(Transform group) => group;
}

public sealed class PuzzleMusicalPiano(SceneObject instrument) : PuzzleMusicalBaseClass(instrument, "")
{
    public override string GetMusicalSymbol(int pitch) => pitch.ToString(System.Globalization.CultureInfo.InvariantCulture);
}

public sealed class PuzzleMusicalXylophone(SceneObject instrument) : PuzzleMusicalBaseClass(instrument, "")
{
    public override string GetMusicalSymbol(int pitch) => pitch switch
    {
        < 72 => "0",
        <= 76 => (1 + (pitch - 72) / 2).ToString(System.Globalization.CultureInfo.InvariantCulture),
        <= 83 => (1 + (pitch - 71) / 2).ToString(System.Globalization.CultureInfo.InvariantCulture),
        _ => "i",
    };
}

/// <summary>When it is whole, its strings come close and can be played.</summary>
public sealed class PuzzleMusicalGuitar : PuzzleMusicalBaseClass
{
    static readonly string[] symbols = ["1", "#1", "2", "#2", "3", "4", "#4", "5", "#5", "6", "#6", "7", "i", "#i"];

    readonly SceneObject strings;
    readonly List<SceneObject> parts, partPlaces;

    public PuzzleMusicalGuitar(SceneObject instrument) : base(instrument, "/Other")
    {
        (parts, partPlaces) = (pieces, places);
        strings = instrument.getChildByName("GuitarPieces/Strings");
        strings.Transform.LocalPosition = new(0, Platform.ScreenHeight * 0.25f, 0);
        Show(false);
    }

    void Show(bool isWhole)
    {
        strings.Active = isWhole;
        instrument.getChildByName("GuitarOperation").Active = instrument.getChildByName("GuitarPieces/Other").Active = !isWhole;
    }

    public override string GetMusicalSymbol(int pitch) => pitch is >= 60 and <= 73 ? symbols[pitch - 60] : "";
    public override Color GetMusicalPitchItemColor(string colour) => new(0, 1, 1);
    public override bool ShowsNotes => false;

    protected override void Complete()
    {
        Show(true);
        pieces = places = strings.GetChilds();
        CLog.i(nameof(PuzzleMusical), "吉他完成" + pieces.Count);
        foreach (SceneObject wire in pieces)
        {
            wire.GetChilds()[0].Transform.LocalScale = Vector3.zero;
            UIEventListener.Get(wire).onEnter = o =>
            {
                Sound(o);
                Vibrate(o);
            };
        }
    }

    public override void React(int pitch)
    {
        if (Named(places, pitch) is SceneObject wire) Vibrate(wire);
    }

    static void Vibrate(SceneObject wire)
    {
        Transform wave = wire.GetChilds()[0].Transform;
        Tween.Kill(wave);
        wave.LocalScale = new(0.5f, 0.5f, 1);
        Tween.Scale(wave, 1, 0.3f).Loops(2, LoopKind.ThereAndBack).OnEnd(() => wave.LocalScale = Vector3.zero);
    }

    public override void Free()
    {
        (pieces, places) = (parts, partPlaces);
        base.Free();
        Show(false);
    }

    protected override Transform HomeOf(Transform group) => group.Find("Other");
}
