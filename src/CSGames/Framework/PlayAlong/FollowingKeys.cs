using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>The keyboard under a staff: it moves along so that the note to play is in view, and lights its key for a moment.</summary>
public sealed class FollowingKeys : Component
{
    const int Span = 14, FirstMinKey = 16, MiddleC = 60, MostKeys = 35;
    const float LitSeconds = 0.35f, LabelAfter = 0.6f, KeyStep = 40.5f;
    /// <summary>Seconds for which the keys of a note stay in view, if the next ones can wait so long.</summary>
    const float Stay = 0.25f;

    [TemplateField] public KeyboardManager keyboardManager;
    /// <summary>The white keys that a part begins with; 0 is the piano's lowest.</summary>
    [TemplateField] public int startKeyIndex = FirstMinKey, keyCount = Span;
    /// <summary>The white keys in view once the keyboard has moved.</summary>
    [TemplateField] int showKeyCount = Span;
    [TemplateField] Vector2 whiteKeySize = new(41.5f, 131);

    readonly List<(int Pitch, double Until)> lit = [];
    /// <summary>The white keys in view now.</summary>
    int minKey, shownCount;
    MusicalNotationGameLayer staff;
    /// <summary>The white keys of what is to be played, and until when they must stay in view.</summary>
    (float Until, int Low, int High)[] coming = [];
    bool hasBlackKeys = true;

    /// <summary>At the start of a part.</summary>
    public void InitkeyBorad()
    {
        keyboardManager.SetWhitekeySize(whiteKeySize.x, whiteKeySize.y);
        keyboardManager.SetBlackkeySize(28, 76);
        keyboardManager.contentRect.Object.setContentSizeY(whiteKeySize.y);
        Show(startKeyIndex, keyCount);
        DropWaits(KeyName);
        After(LabelAfter, KeyName);
    }

    void KeyName()
    {
        LabelOf(MiddleC).Active = true;
        keyboardManager.ShowCentralC();
    }

    SceneObject LabelOf(int pitch) => keyboardManager.GetKeyForPitch(pitch).Transform.Child(0).Object;
    static IEnumerable<int> WhitePitches => PianoKeys.White.Select(index => index + PianoKeys.LowestPitch);

    /// <param name="nameOf">By pitch; letters without it.</param>
    public void ShowNames(bool isShown, Func<int, string> nameOf = null)
    {
        keyboardManager.SetSongNameShowHide(isShown);
        foreach (int pitch in WhitePitches)
        {
            SceneObject text = LabelOf(pitch).Transform.Child(0).Object;
            text.setText(nameOf?.Invoke(pitch) ?? "C D EF G A B"[pitch % 12].ToString());
            text.Active = isShown;
        }
    }

    /// <summary>The keys fill the board whatever its shape, and their labels keep their shape.</summary>
    public void Show(int first, int count)
    {
        (minKey, shownCount) = (first, count);
        keyboardManager._InitKeyboard(first, count);
        UiRect content = keyboardManager.contentRect;
        Vector2 board = keyboardManager.Rect.Size;
        Vector3 scale = content.LocalScale = new Vector3(board.x / count / KeyStep, board.y / whiteKeySize.y, 1);
        content.Object.setPositionX(-first * KeyStep * scale.x);
        foreach (SceneObject label in WhitePitches.Select(LabelOf))
        {
            label.Transform.LocalScale = new Vector3(1.6f / scale.x, 1.6f / scale.y, 1);
            label.setPositionY(0);
        }
        ShowBlackKeys(hasBlackKeys);
    }

    /// <summary>All of them but the one that the left edge would cut in half; or none.</summary>
    public void ShowBlackKeys(bool isShown)
    {
        hasBlackKeys = isShown;
        foreach (int pitch in PianoKeys.Black.Select(index => index + PianoKeys.LowestPitch))
            keyboardManager.GetKeyForPitch(pitch).Object.Active = hasBlackKeys && keyboardManager.CalWhiteIndex(pitch) != minKey - 1;
    }

    /// <summary>From now on the keys of what comes next are in view before it is due.</summary>
    /// <param name="tracks">Of the hands that play.</param>
    public void Lead(MusicalNotationGameLayer staff, IEnumerable<int> tracks)
    {
        this.staff = staff;
        Stroke[] strokes = [.. Stroke.Of(staff.MusicScoreRender.trackRenderArr, [.. tracks])
            .Where(stroke => stroke.Pitches.Any(IsOnPiano))];
        coming = new (float, int, int)[strokes.Length];
        for (int i = 0; i < strokes.Length; i++)
        {
            IEnumerable<int> keys = strokes[i].Pitches.Where(IsOnPiano).SelectMany(WhiteKeysOf);
            float time = strokes[i].Time, next = i + 1 < strokes.Length ? strokes[i + 1].Time : float.MaxValue;
            coming[i] = (MathF.Min(time + Stay, (time + next) / 2), keys.Min(), keys.Max());
        }
    }

    /// <summary>A black key lies half over each of the two beside it.</summary>
    IEnumerable<int> WhiteKeysOf(int pitch)
    {
        int key = keyboardManager.CalWhiteIndex(pitch);
        return PianoKeys.HasBlack([pitch]) ? [key, key + 1] : [key];
    }

    void LookAhead()
    {
        int first = Array.FindIndex(coming, stroke => stroke.Until >= staff.CurPlayTime);
        if (first < 0) return;
        int count = Math.Clamp(coming[first].High - coming[first].Low + 1, showKeyCount, MostKeys);
        (int low, int high) = RangeOf(first, first + 1, count);
        if (low >= minKey && high < minKey + shownCount) return;

        // As many as there is room for, so that the keys move seldom.
        (low, high) = RangeOf(first, coming.Length - 1, count);
        int lowest = Math.Max(0, high - count + 1), place = Math.Clamp(minKey, lowest, Math.Max(low, lowest));
        if ((place, count) != (minKey, shownCount)) Show(place, count);
    }

    /// <summary>The white keys of a note and of those after it that so many keys have room for.</summary>
    (int Low, int High) RangeOf(int first, int last, int count)
    {
        (_, int low, int high) = coming[first];
        for (int i = first + 1; i <= last && i < coming.Length; i++)
        {
            (int lower, int higher) = (Math.Min(low, coming[i].Low), Math.Max(high, coming[i].High));
            if (higher - lower >= count) break;
            (low, high) = (lower, higher);
        }
        return (low, high);
    }

    static bool IsOnPiano(int pitch) => pitch >= PianoKeys.LowestPitch && pitch < PianoKeys.LowestPitch + PianoKeys.Count;

    public void Light(int pitch)
    {
        if (!IsOnPiano(pitch)) return;
        keyboardManager.OnLightKeyForPitch(pitch);
        lit.RemoveAll(key => key.Pitch == pitch);
        lit.Add((pitch, Time.Now + LitSeconds));
    }

    protected override void OnFrame()
    {
        if (staff != null) LookAhead();
        while (lit.Count > 0 && lit[0].Until <= Time.Now)
        {
            keyboardManager.OnClearLightKey(lit[0].Pitch);
            lit.RemoveAt(0);
        }
    }
}
