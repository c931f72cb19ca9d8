/*
 * Finds the icon, label and button at creation, lets the subclass draw its first state through
 * init, and then turns clicks into setSelected and a callback. Each of the three widgets may be
 * missing; Show and SetInteractable then do nothing.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>What a check button and a radio button share: an icon "Image", a label "Text", a state that each click flips.</summary>
public abstract class StateButton : Component
{
    public delegate void onValueChanged(bool isSelected);

    public bool isSelected;
    public Sprite defaultSprite, selectedSprite, disableSprite;
    protected Image image;
    protected Text text;
    protected Button button;
    onValueChanged valueChangedCallback;

    public void setValueChangedCallback(onValueChanged callback) => valueChangedCallback = callback;

    protected override void OnCreated()
    {
        Transform icon = Transform.Find("Image"), label = Transform.Find("Text");
        image = icon == null ? null : icon.Get<Image>();
        text = label == null ? null : label.Get<Text>();
        button = Get<Button>();
        if (button != null) button.Clicked.Add(Flip);
    }

    /// <summary>
    /// By now OnCreated has found the widgets, and fields set since creation are taken in.
    /// </summary>
    protected override void OnFirstFrame() => init();
    public abstract void init();
    public abstract void setSelected(bool selected);

    void Flip()
    {
        setSelected(!isSelected);
        // Runs after setSelected has stored the new state. A setSelected from code tells nobody.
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
