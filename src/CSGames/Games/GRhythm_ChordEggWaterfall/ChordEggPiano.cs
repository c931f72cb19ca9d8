/*
 * Builds a keyboard from two template keys, sounds what is pressed and tells the game about it.
 * Init must come first, as it fills the table of keys by pitch; Open then fits the keyboard to the
 * screen and claims the sound, which Close gives back. Every press, by pointer or through
 * PressKey, ends in PianoClick, which calls the game's PianoCheck; for a caught chord the game
 * comes back through Complete.
 */
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>Two octaves of keys across the whole screen.</summary>
public sealed class ChordEggPiano
{
    /// <summary>
    /// Both ends are included: 14 white and 10 black keys make the 24 pitches from 48 to 71.
    /// </summary>
    public const int Lowest = 48, Highest = 71;
    const int WhiteKeys = 14, Gap = 3, Loud = 127;
    static readonly Color coloPress = new(0.7f, 0.7f, 0.7f, 1);

    /// <summary>A key answers a click, and a finger that slides onto it.</summary>
    public sealed class PianoKeyInfo : Component, IPointerEnter, IPointerDown, IPointerClick
    {
        [NotCopied] public Action<PianoKeyInfo> onEnter;
        /// <summary>
        /// Counted in frames; -1 lies before any frame, so a first press is never taken for a
        /// repeat.
        /// </summary>
        public int pitch, lastPressTime = -1;
        int touched;

        public void OnPointerDown(PointerEvent e) => touched = Time.Frame;

        /// <summary>A finger has played the key when it came down; a mouse came onto it before.</summary>
        public void OnPointerClick(PointerEvent e)
        {
            // A finger that enters and comes down in frame 10 has 10 in both fields, and the click
            // adds nothing. A mouse that entered in frame 5 and was pressed in frame 10 plays
            // here, as 5 < 10.
            if (lastPressTime < touched) onEnter(this);
        }

        public void OnPointerEnter(PointerEvent e)
        {
            onEnter(this);
            Flash(coloPress, 0.2f);
        }

        public void Flash(Color color, float seconds)
        {
            Object.setColor(color);
            // Drops the earlier return to white, which would otherwise cut this flash short.
            DropWaits();
            After(seconds, () => Object.setColor(Color.white));
        }
    }

    readonly Dictionary<int, PianoKeyInfo> pianoDic = [];
    GRhythm_ChordEggWaterfall game;
    UiRect root;
    float width;

    public void Init(SceneObject keyboard, GRhythm_ChordEggWaterfall owner)
    {
        (game, root) = (owner, keyboard.Rect);
        SceneObject pianoWhiteKey = keyboard.getChildByName("whiteKey"), pianoBlackKey = keyboard.getChildByName("blackKey");
        float step = pianoWhiteKey.Rect.SizeDelta.x + Gap;
        width = WhiteKeys * step;
        // The pitch rises with every key made, white or black: do takes 48 and its black key 49,
        // while mi at 52 has none, so fa gets 53.
        int pitch = Lowest;
        for (int i = 0; i < WhiteKeys; i++)
        {
            string name = BgtExtend.StepName(i + 1);
            Vector2 place = pianoWhiteKey.Rect.AnchoredPosition + new Vector2(i * step, 0);
            SceneObject white = AddKey(pianoWhiteKey, $"whiteKey_{pitch}_{name}", pitch++, place);
            // White keys go to the front of the child order and are drawn first, so the black ones
            // lie over them.
            white.Transform.SetFirst();
            white.getChildByName("name").setText(name);
            white.getChildByName("type").setText(i == 7 ? "c4" : "");
            if (name is not ("mi" or "ti")) AddKey(pianoBlackKey, "blackKey_" + pitch, pitch++, place);
        }
        pianoWhiteKey.Active = pianoBlackKey.Active = false;
    }

    SceneObject AddKey(SceneObject template, string name, int pitch, Vector2 place)
    {
        SceneObject copy = EngineObject.Copy(template, root);
        (copy.Name, copy.Rect.AnchoredPosition) = (name, place);
        PianoKeyInfo key = pianoDic[pitch] = copy.Add<PianoKeyInfo>();
        (key.pitch, key.onEnter) = (pitch, PianoClick);
        return copy;
    }

    /// <summary>Spans the screen and can be heard.</summary>
    public void Open(float screenWidth)
    {
        // width is measured unscaled: 14 keys with a step of 100 make 1400, and a screen of 2100
        // gives a scale of 1.5.
        root.Object.setScale1(screenWidth / width);
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, 0, 0);
    }

    public void Close() => SharedEngine.Notes.Release(this);

    /// <summary>The middle of a key, in the world.</summary>
    public Vector3 PlaceOf(int pitch) => pianoDic[pitch].Transform.ToWorldPoint(pianoDic[pitch].Object.Rect.LocalRect.Center);

    public void PianoClick(PianoKeyInfo key)
    {
        if (key.lastPressTime == Time.Frame) return;
        // Stamped before PianoCheck, because a caught chord returns here through Complete and
        // PressKey within the same frame; a key already played is then passed over.
        key.lastPressTime = Time.Frame;
        game.PianoCheck(key.pitch);
        if (MidiToolbox.isCreated) MidiToolbox.midiToolbox_playNode([key.pitch], [Loud], 0, 1.5f);
    }

    /// <summary>The rest of a chord plays itself.</summary>
    public void Complete(int[] pitches)
    {
        MidiToolbox.midiToolbox_playNode(pitches, [.. pitches.Select(_ => Loud)], 0, 0);
        PressKey(pitches);
        // Comes after PressKey, and its longer flash is the one that stays.
        SetShowKey(pitches, coloPress);
    }

    public void SetShowKey(int[] pitches, Color color)
    {
        foreach (PianoKeyInfo key in KeysOf(pitches)) key.Flash(color, 0.5f);
    }

    public void PressKey(int[] pitches)
    {
        foreach (PianoKeyInfo key in KeysOf(pitches)) key.onEnter(key);
    }

    IEnumerable<PianoKeyInfo> KeysOf(int[] pitches)
    {
        // A pitch without a key is logged and skipped, so the rest of the chord still sounds.
        foreach (int pitch in pitches)
        {
            if (pianoDic.TryGetValue(pitch, out PianoKeyInfo key)) yield return key;
            else game.logError($"48-71___这个钢琴键不存在.........pitch={pitch}");
        }
    }
}
