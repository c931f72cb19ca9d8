namespace CSGames;

public enum PianoOrKey { isPiano = 0, isKeyBorad = 1 }

/// <summary>The child chooses: a real piano that the microphone hears, or the keys on the screen. The choice holds for all games with this switch.</summary>
public sealed class PianoToggleNew : Component
{
    public delegate void ChangeListener();

    static readonly Color chosen = Color.white, other = Color.Parse("#8FA0B8");

    public static event ChangeListener addListener;
    public static PianoOrKey PianoOrKey { get; private set; }
    static PianoToggleNew() => FrameLoop.Beginning += () => (addListener, PianoOrKey) = (null, PianoOrKey.isPiano);

    [TemplateField] Image pianoBg, keyBoardBg;
    [TemplateField] SceneObject selectBg;
    Toggle pianoToggle;

    protected override void OnCreated()
    {
        pianoToggle = Get<Toggle>();
        pianoToggle.Changed.Add(isOn => SetState(isOn ? PianoOrKey.isPiano : PianoOrKey.isKeyBorad));
    }

    public void SetState(PianoOrKey key)
    {
        PianoOrKey = key;
        bool isPiano = key == PianoOrKey.isPiano;
        pianoToggle.SetSilently(isPiano);
        (pianoBg.Color, keyBoardBg.Color) = isPiano ? (chosen, other) : (other, chosen);
        Tween.Kill(selectBg.Transform);
        Tween.MoveAnchoredX(selectBg.Rect, (isPiano ? pianoBg : keyBoardBg).Object.Rect.AnchoredPosition.x, 0.2f);
        addListener?.Invoke();
    }
}
