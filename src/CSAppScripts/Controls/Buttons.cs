/*
 * Holds the app's two-state controls, which keep their state in a public field and swap a sprite
 * to show it. UIButton and ToggleSwitch stand alone, while RadioButton and CheckBox inherit the
 * lookup of their parts and the click handling from StateButton. The fields are meant to be filled
 * before the first frame, when UIButton and the StateButton classes apply them. After that the
 * setters must be used, because writing a field changes no picture.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>A button with a default and a selected picture; a click changes between them.</summary>
public sealed class UIButton : Component
{
    public bool isSelected, isDisable;
    public Sprite defaultSprite, selectedSprite;
    Image _image;
    Button _button;

    protected override void OnCreated()
    {
        Find();
        _image.Sprite = defaultSprite;
        // Without a selected picture no handler is added, and a click leaves the state as it is.
        if (selectedSprite != null && _button != null) _button.Clicked.Add(() => setSelected(!isSelected));
    }

    protected override void OnFirstFrame()
    {
        setSelected(isSelected);
        setDisable(isDisable);
    }

    /// <summary>
    /// The setters call this too, so they work even before OnCreated has run; parts already found
    /// are not looked up again.
    /// </summary>
    void Find()
    {
        if (_image == null) _image = Get<Image>();
        if (_button == null) _button = Get<Button>();
    }

    public void setSelected(bool selected)
    {
        Find();
        _image.Sprite = selected ? selectedSprite : defaultSprite;
        isSelected = selected;
    }

    public void setDisable(bool disable)
    {
        Find();
        if (_button != null) _button.Interactable = !disable;
        isDisable = disable;
    }
}

/// <summary>What a check button and a radio button share: an icon "Image", a label "Text", a state that each click flips.</summary>
public abstract class StateButton : Component
{
    public bool isSelected;
    public Sprite defaultSprite, selectedSprite, disableSprite;
    protected Image image;
    protected Text text;
    protected Button button;
    Action<bool> valueChangedCallback;

    /// <summary>
    /// Holds one callback; a new one replaces the last, and null removes it.
    /// </summary>
    public void setValueChangedCallback(Action<bool> callback) => valueChangedCallback = callback;

    /// <summary>
    /// Icon, label and button may each be missing. The field then stays null, and the code that
    /// uses it checks for that.
    /// </summary>
    protected override void OnCreated()
    {
        Transform icon = Transform.Find("Image"), label = Transform.Find("Text");
        image = icon == null ? null : icon.Get<Image>();
        text = label == null ? null : label.Get<Text>();
        button = Get<Button>();
        if (button != null) button.Clicked.Add(Flip);
    }

    protected override void OnFirstFrame() => init();
    public abstract void init();
    public abstract void setSelected(bool selected);

    /// <summary>
    /// The state changes first, so the callback gets the new value. setSelected itself does not
    /// call back, so an owner can reset its other radio buttons from the callback without starting
    /// a loop.
    /// </summary>
    void Flip()
    {
        setSelected(!isSelected);
        valueChangedCallback?.Invoke(isSelected);
    }

    protected void Show(Sprite sprite)
    {
        if (image != null) image.Sprite = sprite;
    }

    protected void SetInteractable(bool on)
    {
        if (button != null) button.Interactable = on;
    }
}

/// <summary>Several of them are kept to one choice by their owner.</summary>
public sealed class RadioButton : StateButton
{
    public bool isDisable;
    public bool editable = true;
    public Color highLightColor = new Color32(132, 144, 250);
    public Color deflautColor = Color.white;
    public string textStr;

    public override void init()
    {
        setDisable(isDisable);
        setSelected(isSelected);
        if (!string.IsNullOrEmpty(textStr)) setText(textStr);
    }

    public void setDisable(bool disable)
    {
        Show(disable ? disableSprite : defaultSprite);
        SetInteractable(!disable);
        isDisable = disable;
    }

    public override void setSelected(bool selected)
    {
        Show(selected ? selectedSprite : defaultSprite);
        if (text != null) text.Color = selected ? highLightColor : deflautColor;
        isSelected = selected;
    }

    /// <summary>
    /// Without a label the call is ignored and textStr keeps its value. A null string becomes an
    /// empty one.
    /// </summary>
    public void setText(string str)
    {
        if (text == null) return;
        textStr = str ?? "";
        text.Value = textStr;
    }

    /// <summary>
    /// Uses the same Interactable as setDisable, so the later call wins. It leaves the icon alone.
    /// </summary>
    public void setEditable(bool enable)
    {
        SetInteractable(enable);
        editable = enable;
    }
}

/// <summary>
/// A StateButton whose label can change with its state. Unlike the disabling of a RadioButton,
/// setEnable does not touch the icon.
/// </summary>
public sealed class CheckBox : StateButton
{
    public bool isEnable = true;
    public string defaultStr, selectedStr, disableStr;

    public override void init()
    {
        setEnable(isEnable);
        setSelected(isSelected);
    }

    public void setEnable(bool enable)
    {
        SetInteractable(enable);
        isEnable = enable;
    }

    public override void setSelected(bool selected)
    {
        Show(selected ? selectedSprite : defaultSprite);
        // The label changes only if both strings are given; otherwise it keeps the text it has.
        if (text != null && !string.IsNullOrEmpty(defaultStr) && !string.IsNullOrEmpty(selectedStr)) text.Value = selected ? selectedStr : defaultStr;
        isSelected = selected;
    }
}

/// <summary>An on/off switch whose background changes its picture.</summary>
public sealed class ToggleSwitch : Component
{
    public Sprite turnOnSprite, turnOffSprite;
    public bool isTrunOn = true;
    SceneObject backgroudObj;
    Action<bool> switchCallback, clickSwitchBack;

    protected override void OnCreated()
    {
        backgroudObj = Object.getChildByName("background");
        // Both callbacks run after the flip and get the new state, switchCallback first.
        EventTriggerListener.Get(Object).onClick = (_, _) =>
        {
            setTurnOn(!isTrunOn);
            switchCallback?.Invoke(isTrunOn);
            clickSwitchBack?.Invoke(isTrunOn);
        };
    }

    /// <summary>
    /// Replaces both callbacks, so leaving out switchBack removes the one set before.
    /// </summary>
    public void setCallBack(Action<bool> callback, Action<bool> switchBack = null)
    {
        switchCallback = callback;
        clickSwitchBack = switchBack;
    }

    public bool isToggleOn() => isTrunOn;

    /// <summary>
    /// Changes state and picture without calling back, so code can set the switch without being
    /// taken for a user.
    /// </summary>
    public void setTurnOn(bool bTurnOn)
    {
        isTrunOn = bTurnOn;
        if (backgroudObj != null) backgroudObj.setSprite(isTrunOn ? turnOnSprite : turnOffSprite);
    }
}
