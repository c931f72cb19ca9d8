/*
 * Builds the keyboard from three markers and two template sprites, and keeps the measurements that
 * the keys and hands share. Init reads the markers, then Init_GenPiano works out direction and
 * sizes before AddKey copies a template for each key, since a key's SetPos reads those values
 * back. White keys come first because black ones are placed from them. InitSound then opens the
 * MIDI player, which midiToolbox_free releases.
 */
using com.quorble.Midi;

namespace CSGames;

/// <summary>Lays 88 keys between three markers: the ends of the back line, and a point on the front edge.</summary>
public sealed class PianoMono : Component
{
    /// <summary>
    /// Applies to both the length and the width of a black key.
    /// </summary>
    const float BlackShare = 0.6f;

    [NotCopied] public Vector3 LPos, RPos, tip;
    [NotCopied] public SpriteRenderer whiteKeys, blackKeys;
    [NotCopied] public Transform pianoParent;
    /// <summary>
    /// key_objDic holds all the keys; the other two hold the same objects split by colour.
    /// </summary>
    public readonly Dictionary<int, PianoKey> key_objDic = [], key_blackKeysDic = [], key_whiteKeysDic = [];

    public Transform root => Transform;
    /// <summary>From the front edge towards the back.</summary>
    public Vector3 pianoVDirection { get; set; } = Vector3.forward;
    public float pianoWidth { get; set; }
    /// <summary>V is a key's length, H its width.</summary>
    public float whiteKeyV { get; set; }
    public float whiteKeyH { get; set; }
    public float blackKeyV { get; set; }
    /// <summary>From the front edge to where a finger presses.</summary>
    public Vector3 whitePressPos_PianoStartOffect { get; set; }
    public Vector3 blackPressPos_PianoStartOffect { get; set; }
    /// <summary>
    /// From the white press point to the black one: 0.45 less 0.15 of a white key's length.
    /// </summary>
    public Vector3 whiteToBlackV { get; set; }

    public static void midiToolbox_free() => MidiToolbox.midiToolbox_free();

    public void Init()
    {
        LPos = root.Find("LPos").Position;
        RPos = root.Find("LPos/RPos").Position;
        tip = root.Find("LPos/tip").Position;
        whiteKeys = UITools.GetControl<SpriteRenderer>(root, "whiteKeys");
        blackKeys = UITools.GetControl<SpriteRenderer>(root, "blackKeys");
        Init_GenPiano();
        InitSound();
    }

    public void InitSound() => MidiToolbox.create(SoundFonts.Default, 0, 0);

    public void Init_GenPiano()
    {
        pianoParent = new SceneObject("pianoParent").Transform;
        pianoParent.SetParent(root, false);
        pianoWidth = Vector3.Distance(LPos, RPos);
        pianoVDirection = (LPos - tip).Normalized;
        // The tip marker sets the key length as well as the direction, so moving it resizes the
        // keys.
        whiteKeyV = Vector3.Distance(LPos, tip);
        whiteKeyH = pianoWidth / PianoUtil.whiteKeyArr.Length;
        blackKeyV = whiteKeyV * BlackShare;
        whiteToBlackV = pianoVDirection * (whiteKeyV * 0.3f);
        whitePressPos_PianoStartOffect = pianoVDirection * (whiteKeyV * 0.15f);
        // Black keys cover the back 0.6 of the length, so they begin 0.4 from the front edge, and
        // 0.45 lies just inside them.
        blackPressPos_PianoStartOffect = pianoVDirection * (whiteKeyV * 0.45f);

        // The templates show only while they are copied, then are hidden so they do not appear
        // among the keys.
        whiteKeys.Object.Active = blackKeys.Object.Active = true;
        foreach ((int place, int key) in PianoUtil.whiteKeyArr.Index()) key_whiteKeysDic[key] = AddKey(key, true, place);
        // The key one semitone below a black key is white and already added. From a white key at
        // place 5, the black one gets 5.5 and its centre falls on the line between places 5 and 6.
        foreach (int key in PianoUtil.blackKeyArr)
            key_blackKeysDic[key] = AddKey(key, false, key_objDic[key - 1].startKeyToCurrKeyOffectUnitLen + 0.5f);
        whiteKeys.Object.Active = blackKeys.Object.Active = false;
    }

    PianoKey AddKey(int number, bool isWhite, float place)
    {
        var key = new PianoKey { startKeyToCurrKeyOffectUnitLen = place };
        key.Init(Copy((isWhite ? whiteKeys : blackKeys).Object, pianoParent).Get<SpriteRenderer>(), number, isWhite, this);
        // The half moves from a key's edge to its centre, so place 0 sits half a white key in from
        // LPos.
        Vector3 at = Vector3.Lerp(LPos, RPos, (place + 0.5f) / PianoUtil.whiteKeyArr.Length);
        key.SetPos(at, isWhite ? whiteKeyH : whiteKeyH * BlackShare, isWhite ? whiteKeyV : blackKeyV);
        return key_objDic[number] = key;
    }
}
