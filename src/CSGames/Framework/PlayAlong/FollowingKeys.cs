namespace CSGames;

/// <summary>The keyboard under a staff: it moves along so that the note to play is in view, and lights its key for a moment.</summary>
public sealed class FollowingKeys : Component
{
    const int Span = 14, FirstMinKey = 16, MiddleC = 60;
    const float LitSeconds = 0.35f, LabelAfter = 0.6f, KeyStep = 40.5f;

    [TemplateField] public KeyboardManager keyboardManager;
    /// <summary>The white keys that a part begins with; 0 is the piano's lowest.</summary>
    [TemplateField] public int startKeyIndex = FirstMinKey, keyCount = Span;
    /// <summary>The white keys in view once the keyboard has moved.</summary>
    [TemplateField] int showKeyCount = Span;
    [TemplateField] Vector2 whiteKeySize = new(41.5f, 131);

    readonly List<(int Pitch, float Until)> lit = [];
    /// <summary>The white keys in view now.</summary>
    int minKey, shownCount;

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
    void Show(int first, int count)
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
    }

    public void Follow(int pitch)
    {
        if (!IsOnPiano(pitch)) return;
        int key = keyboardManager.CalWhiteIndex(pitch);
        if (key >= minKey && key < minKey + shownCount) return;
        Show(key < minKey ? key : key - showKeyCount + 1, showKeyCount);
        CLog.i(nameof(FollowingKeys), PracticeResults.Text(minKey));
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
        while (lit.Count > 0 && lit[0].Until <= Time.Now)
        {
            keyboardManager.OnClearLightKey(lit[0].Pitch);
            lit.RemoveAt(0);
        }
    }
}
