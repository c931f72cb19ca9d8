/*
 * Holds the pieces and places of an instrument, with the dragging, snapping and sounding they
 * share. GetInstance picks the instrument; then InitTransMusicalOperation empties the places,
 * InitTransMusicalPieces drops the pieces and BundleMusicalPiecesEvent makes them draggable.
 * OnDown, OnDrag and OnEndDrag share curKey and targetKey, the held piece and its place, and a
 * drop near enough goes to RightKeyHandle. The last piece calls Complete and then raises
 * onPuzzleMusicalComplete. Objects are matched by name, which is the pitch as a number, and Free
 * must run before the same scene objects serve another round.
 */
using System.Globalization;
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
    /// <summary>
    /// One id for the pulsing outline, so that OnEndDrag and Free can stop it without holding the
    /// tween.
    /// </summary>
    const string HintTween = "WAIT_KEY_TWEEN_ID";
    const float Width = 1334, OutlineWidth = 2;

    /// <summary>
    /// Indexed by pitch minus 60, so 60 is "1", 61 is "#1" and 73 is "#i". GetMusicalSymbol lets
    /// only 60 to 73 through.
    /// </summary>
    static readonly string[] guitarSymbols = ["1", "#1", "2", "#2", "3", "4", "#4", "5", "#5", "6", "#6", "7", "i", "#i"];

    protected readonly SceneObject instrument;
    /// <summary>
    /// Not readonly, because the guitar swaps in its strings when it is whole and its parts again
    /// when it is freed.
    /// </summary>
    protected List<SceneObject> listTransMusicalPieces, listTransMusicalOperation;
    /// <summary>The pieces that are in their places.</summary>
    readonly List<SceneObject> bufferRightKey = [];
    SceneObject curKey, targetKey;

    public event Action<SceneObject> onDown, onDrag, onEndDrag, onExit;
    public event Action onPuzzleMusicalComplete;
    public string curMusicalName => instrument.Name;

    protected PuzzleMusicalBaseClass(SceneObject instrument, string group)
    {
        // Must be set first, since curMusicalName reads it for the two lookups below. A piano has
        // its pieces under "PianoPieces" and its places under "PianoOperation".
        this.instrument = instrument;
        listTransMusicalPieces = instrument.getChildByName(curMusicalName + "Pieces" + group).GetChilds();
        listTransMusicalOperation = instrument.getChildByName(curMusicalName + "Operation" + group).GetChilds();
    }

    public static PuzzleMusicalBaseClass GetInstance(InstrumentPresentID id, SceneObject gameArea)
    {
        string name = id.ToString().Replace("_ID", "");
        // All instruments lie in the same area, so showing one hides the others.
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

    public static string GetMusicalSymbol(InstrumentPresentID instrument, int pitch)
    {
        static string Digit(int number) => number.ToString(CultureInfo.InvariantCulture);
        // The xylophone needs two formulas because 76 and 77 are neighbours while the other bars
        // lie two apart: 72, 74, 76 give 1, 2, 3, and 77, 79, 81, 83 give 4, 5, 6, 7. From 84 on
        // it is "i", below 72 "0".
        return (instrument, pitch) switch
        {
            (InstrumentPresentID.Piano_ID, _) => Digit(pitch),
            (InstrumentPresentID.Xylophone_ID, < 72) => "0",
            (InstrumentPresentID.Xylophone_ID, <= 76) => Digit(1 + (pitch - 72) / 2),
            (InstrumentPresentID.Xylophone_ID, <= 83) => Digit(1 + (pitch - 71) / 2),
            (InstrumentPresentID.Xylophone_ID, _) => "i",
            (InstrumentPresentID.Guitar_ID, >= 60 and <= 73) => guitarSymbols[pitch - 60],
            _ => "",
        };
    }

    public static Color GetMusicalPitchItemColor(InstrumentPresentID instrument, string colour)
    {
        if (instrument is not (InstrumentPresentID.Piano_ID or InstrumentPresentID.Xylophone_ID)) return new Color(0, 1, 1);
        // Checked before parsing, so a picture whose name does not begin with "#" and six hex
        // digits gives a white chip.
        bool isColour = colour.Length == 7 && colour[0] == '#' && colour[1..].All(char.IsAsciiHexDigit);
        return isColour ? Color.Parse(colour) : Color.white;
    }

    /// <summary>The picture of a piece begins with its colour.</summary>
    public string ColourOf(int pitch)
    {
        // A pitch of the tune that the instrument lacks is logged and gives an empty text, which
        // GetMusicalPitchItemColor turns into white.
        SceneObject piece = Named(listTransMusicalPieces, pitch);
        if (piece == null) CLog.E(nameof(PuzzleMusical), "请检查曲谱是否有误");
        string picture = piece == null ? "" : piece.Get<Image>().Sprite.Name;
        return picture.Length < 7 ? "" : picture[..7];
    }

    protected static SceneObject Named(List<SceneObject> objects, int pitch) =>
        objects.Find(o => o.Name == pitch.ToString(CultureInfo.InvariantCulture));

    public static void Sound(SceneObject named) =>
        MidiToolbox.midiToolbox_playNode([int.Parse(named.Name, CultureInfo.InvariantCulture)], [127], 0, 1);

    /// <summary>The instrument answers a note of the tune.</summary>
    public virtual void React(int pitch)
    {
        // A pitch without a place is passed over in silence.
        Transform place = Named(listTransMusicalOperation, pitch)?.Transform;
        if (place != null) Tween.Scale(place, 1.2f, 0.2f).Loops(2, LoopKind.ThereAndBack).OnEnd(() => place.LocalScale = Vector3.one);
    }

    // The pieces

    public void InitTransMusicalOperation()
    {
        // Runs after Free has taken the pieces home, so what is destroyed here is not a piece of
        // this instrument.
        bufferRightKey.Clear();
        foreach (SceneObject place in listTransMusicalOperation)
            if (place.Transform.ChildCount > 0) EngineObject.DestroyNow(place.Transform.Child(0).Object);
    }

    /// <summary>Lets the pieces fall to the ground.</summary>
    public void InitTransMusicalPieces()
    {
        // The pieces land between 133.4 and 1200.6 across, a tenth of the width away from either
        // side.
        foreach (SceneObject piece in listTransMusicalPieces)
            Fall(piece, RandomSource.Range(Width * 0.1f, Width * 0.9f), RandomSource.Range(80f, 180f), RandomSource.Range(80f, 100f));
    }

    public void BundleMusicalPiecesEvent()
    {
        foreach (SceneObject piece in listTransMusicalPieces)
        {
            UIEventListener listener = UIEventListener.Get(piece);
            (listener.onDown, listener.onExit, listener.onDrag, listener.onUp) = (OnDown, OnExit, OnDrag, OnEndDrag);
            piece.Active = true;
        }
    }

    public void UnBundleMusicalPiecesEvent()
    {
        foreach (SceneObject piece in listTransMusicalPieces)
            if (piece != null) Forget(piece);
    }

    static void Fall(SceneObject piece, float x, float y, float tilt)
    {
        // Long ones lie a little higher, so that nothing disappears below.
        float radians = tilt * MathF.PI / 180;
        // Half the height of the tilted rectangle plus 10 is the least y. A piece of 300 by 60
        // tilted by 90 degrees needs 300 / 2 + 10 = 160, so a drawn y of 80 is raised to 160.
        y = MathF.Max(y, (MathF.Abs(piece.Rect.Size.x * MathF.Sin(radians)) + MathF.Abs(piece.Rect.Size.y * MathF.Cos(radians))) / 2 + 10);
        Tween.MoveLocal(piece.Transform, new(x, y, 0), FallTime).SetEase(Ease.OutCubic);
        Tween.Rotate(piece.Transform, new(0, 0, RandomSource.Range(0, 2) == 0 ? tilt : -tilt), FallTime);
    }

    void OnDown(SceneObject piece)
    {
        // Only one piece can be held. With a second finger on another piece, the first is dropped
        // as if it had been let go, before curKey and targetKey change.
        if (curKey != null && curKey != piece) OnEndDrag(curKey);
        curKey = piece;
        // Stops a fall that is still going on, which would pull the piece from the finger.
        Tween.Kill(piece.Transform);
        piece.Transform.SetLast();
        Tween.Rotate(piece.Transform, Vector3.zero, TurnTime);
        // Each piece needs a place with exactly its own name, as the result is used at once for
        // the outline.
        targetKey = listTransMusicalOperation.Find(place => place.Name == piece.Name);
        Sound(piece);
        var outline = targetKey.Get<Outline>();
        outline.Enabled = true;
        // Swings between the present width and OutlineWidth without end, until OnEndDrag or Free
        // kills it by its id.
        Tween.Value(() => outline.Distance.x, v => outline.Distance = new Vector2(v, v), OutlineWidth, 0.5f, outline)
            .Loops(-1, LoopKind.ThereAndBack)
            .SetId(HintTween);
        onDown?.Invoke(piece);
    }

    void OnExit(SceneObject piece) => onExit?.Invoke(piece);

    void OnDrag(SceneObject piece)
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

    void OnEndDrag(SceneObject piece)
    {
        // A piece already dropped because another was picked up still gets its own release later,
        // which must not count again.
        if (piece != curKey) return;
        curKey = null;
        // The pulse ends before the outline is reset, or its next step would widen it again.
        Tween.Kill(HintTween);
        var outline = targetKey.Get<Outline>();
        (outline.Distance, outline.Enabled) = (Vector2.zero, false);
        if (Vector3.Distance(targetKey.Transform.Position, piece.Transform.Position) <= SnapDistance) RightKeyHandle(piece);
        else
        {
            // A missed piece drops almost straight down from where it was let go, but is kept
            // within the same borders as at the start.
            float x = piece.Transform.LocalPosition.x;
            Fall(piece, Math.Clamp(RandomSource.Range(x - 1, x + 1), Width * 0.1f, Width * 0.9f),
                RandomSource.Range(80f, 200f), RandomSource.Range(50f, 180f));
        }
        onEndDrag?.Invoke(piece);
    }

    void RightKeyHandle(SceneObject piece)
    {
        // First all handlers go, so a placed piece can no longer be dragged; then onEnter alone is
        // set, so it sounds when the finger passes over it.
        Forget(piece);
        Tween.Kill(piece.Transform);
        piece.Transform.SetParent(targetKey.Transform, false);
        piece.Transform.LocalPosition = Vector3.zero;
        piece.Transform.LocalEulerAngles = Vector3.zero;
        Liveliness.Hop(piece.Transform);
        UIEventListener.Get(piece).onEnter = Sound;
        bufferRightKey.Add(piece);
        // Compared before Complete, since the guitar puts its strings into this list there.
        // Complete in turn runs before the event, whose listener already asks for the strings.
        if (bufferRightKey.Count < listTransMusicalPieces.Count) return;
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
        UnBundleMusicalPiecesEvent();
        // Looked up without the group given to the constructor; HomeOf adds the guitar's "Other".
        Transform home = instrument.getChildByName(curMusicalName + "Pieces").Transform;
        foreach (SceneObject piece in bufferRightKey)
            if (piece != null) piece.Transform.SetParent(HomeOf(home), true);
        bufferRightKey.Clear();
    }

    protected virtual Transform HomeOf(Transform group) => group;
}

public sealed class PuzzleMusicalPiano(SceneObject instrument) : PuzzleMusicalBaseClass(instrument, "");

public sealed class PuzzleMusicalXylophone(SceneObject instrument) : PuzzleMusicalBaseClass(instrument, "");

/// <summary>When it is whole, its strings come close and can be played.</summary>
public sealed class PuzzleMusicalGuitar : PuzzleMusicalBaseClass
{
    readonly SceneObject strings;
    readonly List<SceneObject> parts, partPlaces;

    /// <summary>
    /// Passes "/Other" on, so that the base class finds the guitar's parts beside the strings in
    /// the same group. Both lists are kept because Complete replaces them.
    /// </summary>
    public PuzzleMusicalGuitar(SceneObject instrument) : base(instrument, "/Other")
    {
        (parts, partPlaces) = (listTransMusicalPieces, listTransMusicalOperation);
        strings = instrument.getChildByName("GuitarPieces/Strings");
        strings.Transform.LocalPosition = new(0, Platform.ScreenHeight * 0.25f, 0);
        Show(false);
    }

    void Show(bool isWhole)
    {
        strings.Active = isWhole;
        instrument.getChildByName("GuitarOperation").Active = instrument.getChildByName("GuitarPieces/Other").Active = !isWhole;
    }

    protected override void Complete()
    {
        Show(true);
        // Strings are both the pieces and the places from now on, so Named finds a string by its
        // pitch for ColourOf and React.
        listTransMusicalPieces = listTransMusicalOperation = strings.GetChilds();
        CLog.i(nameof(PuzzleMusical), "吉他完成" + listTransMusicalPieces.Count);
        foreach (SceneObject wire in listTransMusicalPieces)
        {
            // The first child of a string is its wave, hidden by a scale of zero until Vibrate
            // shows it.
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
        if (Named(listTransMusicalOperation, pitch) is SceneObject wire) Vibrate(wire);
    }

    static void Vibrate(SceneObject wire)
    {
        Transform wave = wire.GetChilds()[0].Transform;
        // A string struck again while it still swings starts over; without this the old tween
        // would go on and hide the new wave at its end.
        Tween.Kill(wave);
        wave.LocalScale = new(0.5f, 0.5f, 1);
        Tween.Scale(wave, 1, 0.3f).Loops(2, LoopKind.ThereAndBack).OnEnd(() => wave.LocalScale = Vector3.zero);
    }

    public override void Free()
    {
        // The strings lose their handlers while the lists still hold them. Then the parts come
        // back into the lists, because the base class frees whatever the lists hold.
        UnBundleMusicalPiecesEvent();
        (listTransMusicalPieces, listTransMusicalOperation) = (parts, partPlaces);
        base.Free();
        Show(false);
    }

    /// <summary>
    /// Parts go back into "Other", where the constructor looks for them in the next round.
    /// </summary>
    protected override Transform HomeOf(Transform group) => group.Find("Other");
}
