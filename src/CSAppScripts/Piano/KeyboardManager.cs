using com.quorble.common;
using com.quorble.Midi;
using CSUtils;
using StageEngine;
using StgUtils;
using Listener = WaterfallFlow.EventTriggerListener;

namespace CSAppScripts;

/// <summary>
/// The piano on the screen: turns touches into pitches, sounds them and tells the game;
/// lights, colours and zooms its keys when the game asks.
/// What a key press means is up to the game.
/// </summary>
public sealed partial class KeyboardManager : Component
{
    public delegate void OnKeyDownToPitch(int[] pitchArr);

    const string tag = "KeyboardManager", FirstBlackKey = "02-A# -大字2组";
    const int Markers = 60, Loudest = 127, MiddleC = 23;
    /// <summary>Of the strip as it is drawn, for each white key.</summary>
    const float KeyStep = 40.5f;

    // Set by the template
    public UiRect contentRect;
    public SceneObject pianoComTrans;
    public Button addButton, subButton;
    public ScrollBar scrollbar;
    public ScrollView scrollRect;
    /// <summary>Shows that a key is pressed, is to be pressed, or can't be.</summary>
    public SceneObject keydownObj, keyTipsObj, keyMaskObj;
    public Sprite colourTipsSprite, whiteTipsSprite, blackTipsSprite, blackHighlightedSprite, whiteHighlightedSprite;

    /// <summary>A key was struck. Gets all keys that are down, that one first.</summary>
    public OnKeyDownToPitch onKeyDownToPitch;
    /// <summary>After a released key has fallen silent.</summary>
    public Action onKeyUpStopMidi;
    public bool isCanClickKey = true;
    /// <summary>Recorded mouth-organ notes where there are some.</summary>
    public bool isMouthOrganGame;
    public bool isShowSongName;
    /// <summary>White keys with a picture of their own.</summary>
    public readonly Dictionary<string, string> colourKeyDic = [];

    public static int[] blackKeyIndexArr => PianoKeys.Black;
    public static int[] whiteKeyIndexArr => PianoKeys.White;
    public string[] nameArr => PianoKeys.Names;

    /// <summary>The keys that are down, the one that was struck last first.</summary>
    readonly List<int> currPitchList = [];
    readonly Dictionary<int, string> mouthorganDic = [];
    readonly List<Button> keyList = [], blackKeyList = [], whiteKeyList = [];
    readonly SceneObject[] songNames = new SceneObject[52];
    /// <summary>The key whose recording was played last, as one sounds at a time.</summary>
    int blownPitch;
    /// <summary>Goes on for a moment after the key.</summary>
    Routine breath;
    int currShowNum = 15;
    float aspectRatio = 0.22488755f;
    /// <summary>A press enters its key first; both sound as one.</summary>
    (int Frame, int Pitch) justSounded;

    protected override void OnCreated()
    {
        isMouthOrganGame = keyMaskObj != null;
        MakePool("keydownTips", keydownObj);
        MakePool("keycorrectTips", keyTipsObj);
        MakePool("keyMask", keyMaskObj);
        CollectKeys();

        foreach (Button key in whiteKeyList)
        {
            Bind(key.Object);
            if (keydownObj != null && keyTipsObj != null) AddMarkers(key.Object);
            if (keyMaskObj != null) Mark(key.Object, "keyMask");
            key.Object.Tag = "white";
            if (whiteHighlightedSprite != null) ImageOf(key).Sprite = whiteHighlightedSprite;
        }
        foreach (Button key in blackKeyList)
        {
            Bind(key.Object);
            if (keydownObj == null) (ImageOf(key).Sprite, ImageOf(key).Color) = (null, Color.black);
            else if (blackHighlightedSprite != null) ImageOf(key).Sprite = blackHighlightedSprite;
        }
        for (int i = 0; i < songNames.Length && i < whiteKeyList.Count; i++) songNames[i] = whiteKeyList[i].Transform.Child(0).Object;
        // The keys from G3 to F5 have recordings.
        for (int i = 20; i < 34 && i < whiteKeyList.Count; i++)
        {
            int pitch = findIndexByName(whiteKeyList[i].Name) + PianoKeys.LowestPitch;
            mouthorganDic[pitch] = FormattableString.Invariant($"{Platform.PackagedFolder}/mp3/Mouthorgan/{pitch}.mp3");
        }
        if (addButton != null) addButton.Clicked.Add(ShowMoreKeys);
        if (subButton != null) subButton.Clicked.Add(ShowFewerKeys);
    }

    static void MakePool(string name, SceneObject template)
    {
        if (template != null) ObjectPool.getInstance().createPool(name, Markers, template);
    }

    void CollectKeys()
    {
        whiteKeyList.AddRange(pianoComTrans.getChildByName("whiteKeyGroup").GetAllInChildren<Button>(true));
        blackKeyList.AddRange(pianoComTrans.getChildByName("blackKeyGroup").GetAllInChildren<Button>(true));
        SceneObject first = pianoComTrans.getChildByName(FirstBlackKey);
        if (first != null) blackKeyList.Add(first.Get<Button>());
        keyList.AddRange(whiteKeyList);
        keyList.AddRange(blackKeyList);
        keyList.Sort((a, b) => findIndexByName(a.Name).CompareTo(findIndexByName(b.Name)));
    }

    void MakeSound()
    {
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, 0, 0);
        MidiToolbox.midiToolbox_setTrackVolume(0, Loudest);
    }

    void Bind(SceneObject key)
    {
        Listener listener = Listener.Get(key);
        (listener.onDown, listener.onUp, listener.onEnter, listener.onExit) = (KeyPressDown, KeyUp, KeyPressEnter, KeyPressExit);
    }

    /// <summary>First the press marker, then the tip: they are known by their places.</summary>
    static void AddMarkers(SceneObject key)
    {
        Mark(key, "keydownTips");
        Mark(key, "keycorrectTips");
    }

    static void Mark(SceneObject key, string pool)
    {
        SceneObject marker = key.clone<SceneObject>(false, pool);
        if (marker == null) return;
        marker.setVisible(false);
        key.addChild(marker);
    }

    protected override void OnEnabled()
    {
        isCanClickKey = true;
        // Another practice may have given the notes its own instrument since.
        MakeSound();
    }

    /// <summary>A finger never lets go of a key that is hidden under it.</summary>
    protected override void OnDisabled()
    {
        foreach (Button key in keyList)
        {
            SceneObject marker = key.Object.getChildByName("keydownTips");
            if (marker != null) marker.Active = false;
        }
        currPitchList.Clear();
    }

    protected override void OnFirstFrame()
    {
        if (!isShowSongName) EnableSongName(false);
        EnableScroll(false);
    }

    protected override void OnDestroyed() => SharedEngine.Notes.Release(this);

    // Finding keys

    public int findIndexByName(string name) => Array.IndexOf(PianoKeys.Names, name);
    public Button GetKeyForPitch(int pitch) => pitch < PianoKeys.LowestPitch ? null : keyList[pitch - PianoKeys.LowestPitch];
    public SceneObject GetWhiteGroup() => pianoComTrans.getChildByName("whiteKeyGroup");
    /// <summary>Place among the white keys.</summary>
    public int CalWhiteIndex(int pitch) => getPostionForWhiteKey(pitch - PianoKeys.LowestPitch);

    /// <summary>A black key has the place of the white one below it.</summary>
    public int getPostionForWhiteKey(int index)
    {
        if (index >= PianoKeys.Count) return -1;
        int at = Array.BinarySearch(PianoKeys.White, index);
        return at >= 0 ? at : ~at - 1;
    }

    // Touches

    public void KeyPressDown(SceneObject key)
    {
        if (!isCanClickKey || key.Transform.Find("keyMask") is { Object.ActiveInScene: true }) return;
        int index = findIndexByName(key.Name), pitch = index + PianoKeys.LowestPitch;
        if (index < 0) return;
        currPitchList.Remove(pitch);
        currPitchList.Insert(0, pitch);
        if (key.Transform.ChildCount > 1) key.Transform.Child(1).Object.Active = true;
        onKeyDownToPitch?.Invoke([.. currPitchList]);
        if (!isMouthOrganGame || !mouthorganDic.TryGetValue(pitch, out string recording))
        {
            Sound(pitch);
            return;
        }
        StopRoutine(breath);
        blownPitch = pitch;
        AudioManager.Instance.PlayMp3(recording);
    }

    void Sound(int pitch)
    {
        if (justSounded == (Time.Frame, pitch)) return;
        justSounded = (Time.Frame, pitch);
        MidiToolbox.midiToolbox_playNode([pitch], [Loudest], 0, 0);
    }

    public void KeyUp(SceneObject key)
    {
        SceneObject marker = key.getChildByName("keydownTips");
        if (marker != null) marker.Active = false;
        int index = findIndexByName(key.Name), pitch = index + PianoKeys.LowestPitch;
        currPitchList.Remove(pitch);
        if (!isCanClickKey || index < 0) return;

        MidiToolbox.midiToolbox_stopNode([pitch], [0], 0);
        onKeyUpStopMidi?.Invoke();
        // The recording of a key that was struck since has taken its place, and goes on.
        if (pitch != blownPitch) return;
        // The breath goes on for a moment, in case the next note follows.
        if (breath is { IsDone: false }) EndBreath();
        else breath = After(0.3f, EndBreath);
    }

    void EndBreath()
    {
        StopRoutine(breath);
        AudioManager.Instance.StopMp3();
    }

    /// <summary>A finger slides onto the key.</summary>
    public void KeyPressEnter(SceneObject key)
    {
        int pitch = findIndexByName(key.Name) + PianoKeys.LowestPitch;
        bool isMasked = key.Transform.Find("keyMask") is { Object.ActiveInScene: true };
        if (isCanClickKey && !isMasked && pitch >= PianoKeys.LowestPitch && !(isMouthOrganGame && mouthorganDic.ContainsKey(pitch)))
            Sound(pitch);
    }

    public void KeyPressExit(SceneObject key)
    {
        int pitch = findIndexByName(key.Name) + PianoKeys.LowestPitch;
        if (isCanClickKey && pitch >= PianoKeys.LowestPitch) MidiToolbox.midiToolbox_stopNode([pitch], [0], 0);
    }

    // Zoom and place

    /// <summary>Shows so many white keys from this one on, and again a frame later, when the layout of all around it stands.</summary>
    public void InitKeyboard(int startIndex, int showKeyCount)
    {
        Layout.RebuildNow(Rect);
        _InitKeyboard(startIndex, showKeyCount);
        CDelay.DelayFrame(1).onDelayCallback = _ =>
        {
            if (this != null) _InitKeyboard(startIndex, showKeyCount);
        };
    }

    public void _InitKeyboard(int startIndex, int showKeyCount)
    {
        Vector2 white = keyList[0].Rect.Size;
        foreach (Button key in blackKeyList)
        {
            float before = key.Rect.Size.y, height = white.y * 0.6122449f;
            key.Rect.SetSize(new Vector2(white.x * 0.6086956f, height));
            key.Object.setPositionY((before - height) * 0.5f);
        }
        currShowNum = showKeyCount;
        contentRect.AnchoredPosition = new Vector2(SetKeyNumber(showKeyCount) * -KeyStep * startIndex, contentRect.AnchoredPosition.y);
    }

    /// <summary>Zooms so that this many white keys fill the width; returns the horizontal scale.</summary>
    public float SetKeyNumber(int num)
    {
        if (contentRect == null)
        {
            CLog.E(tag, "contentRect is null");
            return 1;
        }
        float width = Rect.Size.x;
        Vector2 key = keyList[0].Rect.Size;
        float scaleX = width / num / (key.x - 1), scaleY = width * aspectRatio / key.y;
        contentRect.LocalScale = new Vector3(scaleX, scaleY, contentRect.LocalScale.z);
        if (scaleX <= 1) return scaleX;
        foreach (Button button in keyList)
        {
            SceneObject name = button.Object.getChildByName("SingName");
            if (name != null) name.Transform.LocalScale = name.Transform.LocalScale with { x = 1 / scaleX };
        }
        return scaleX;
    }

    void ShowMoreKeys()
    {
        if (currShowNum > 29) return;
        float at = scrollbar == null ? 0 : scrollbar.Value;
        SetKeyNumber(++currShowNum);
        if (at == 1) scrollbar.Value = 0.99f;
    }

    void ShowFewerKeys()
    {
        if (currShowNum >= 11) SetKeyNumber(--currShowNum);
    }

    /// <summary>While off, a finger that moves on a key does not let go of it.</summary>
    public void EnableScroll(bool enable)
    {
        if (scrollRect != null) scrollRect.Horizontal = scrollRect.Enabled = enable;
    }

    public void movetoCenter() => scrollbar.Value = 0.5f;
}
