namespace CSGames;

public enum PianoOrKey { isPiano = 0, isKeyBorad = 1 }

/// <summary>The child chooses: a real piano that the microphone hears, or the keys on the screen.</summary>
public abstract class PianoSwitch : Component
{
    public delegate void ChangeListener();

    static readonly Color chosen = Color.white, other = Color.Parse("#8FA0B8");

    [TemplateField] Image pianoBg, keyBoardBg;
    /// <summary>A switch has one of them: a mark that slides between its halves, or a plate that drops in with the choice on it.</summary>
    [TemplateField] SceneObject selectBg, bgBtnObj;
    float bgstartX;

    /// <summary>Both belong to the class: all switches of a kind share them.</summary>
    public abstract PianoOrKey Mode { get; protected set; }
    public abstract event ChangeListener Changed;
    protected abstract void Notify();

    protected virtual bool TakesTaps => GWait_PianoGameSnowMonster.timeScale != 0;

    protected override void OnCreated()
    {
        if (bgBtnObj != null) bgstartX = bgBtnObj.Rect.AnchoredPosition.y;
        // Between games only the control itself turns, so the choice does not follow it.
        Get<Toggle>().Changed.Add(_ =>
        {
            if (TakesTaps) Flip();
        });
    }

    protected override void OnEnabled() => GWait_PianoGameSnowMonster.timeScale = 1;

    /// <summary>The child takes the other way to play.</summary>
    public virtual void Flip()
    {
        SetState(Mode == PianoOrKey.isPiano ? PianoOrKey.isKeyBorad : PianoOrKey.isPiano);
        if (bgBtnObj == null) return;
        UiRect plate = bgBtnObj.Rect;
        Tween.Kill(plate);
        plate.AnchoredPosition = plate.AnchoredPosition with { y = bgstartX + plate.Size.y };
        Tween.MoveAnchoredY(plate, bgstartX, 0.5f);
    }

    /// <summary>The listeners hear of it, also when nothing changes.</summary>
    public void SetState(PianoOrKey key)
    {
        Show(key);
        Notify();
    }

    protected void Show(PianoOrKey key)
    {
        Mode = key;
        bool isPiano = key == PianoOrKey.isPiano;
        Get<Toggle>().SetSilently(isPiano);
        if (selectBg == null)
        {
            keyBoardBg.Object.Active = !isPiano;
            return;
        }
        (pianoBg.Color, keyBoardBg.Color) = isPiano ? (chosen, other) : (other, chosen);
        Tween.Kill(selectBg.Transform);
        Tween.MoveAnchoredX(selectBg.Rect, (isPiano ? pianoBg : keyBoardBg).Object.Rect.AnchoredPosition.x, 0.2f);
    }
}

/// <summary>Gives each kind of switch a choice and listeners of its own.</summary>
public abstract class PianoSwitch<TKind> : PianoSwitch where TKind : PianoSwitch<TKind>
{
    public static event ChangeListener addListener;
    public static PianoOrKey PianoOrKey { get; private set; }
    static PianoSwitch() => FrameLoop.Beginning += () => (addListener, PianoOrKey) = (null, PianoOrKey.isPiano);

    [NotCopied] public override PianoOrKey Mode { get => PianoOrKey; protected set => PianoOrKey = value; }

    public override event ChangeListener Changed
    {
        add => addListener += value;
        remove => addListener -= value;
    }

    protected override void Notify() => addListener?.Invoke();
}
