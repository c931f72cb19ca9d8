/*
 * Pairs an Image with an optional Button and keeps the shown picture in step with isSelected.
 * OnCreated shows the default picture and wires the click, and OnFirstFrame then applies the two
 * public flags, so values set before that frame take effect. Later changes should go through
 * setSelected and setDisable, because writing the fields alone changes nothing on screen.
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
        // The toggle is wired only if selectedSprite is present now; one assigned later does not
        // make clicks toggle.
        if (selectedSprite != null && _button != null) _button.Clicked.Add(() => setSelected(!isSelected));
    }

    protected override void OnFirstFrame()
    {
        setSelected(isSelected);
        setDisable(isDisable);
    }

    /// <summary>
    /// Called by both setters as well, so they work even before OnCreated has run.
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
