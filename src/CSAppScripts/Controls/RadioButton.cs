/*
 * Shows a choice by its icon and the colour of its label, and can be locked with or without a
 * change of icon. StateButton runs init on the first frame to apply the fields, and flips the
 * choice on each click.
 */
using StageEngine;

namespace CSAppScripts;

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

    public void setText(string str)
    {
        // Without a label, textStr stays unchanged too.
        if (text == null) return;
        textStr = str ?? "";
        text.Value = textStr;
    }

    /// <summary>
    /// Writes the same button flag as setDisable, so the later call wins.
    /// </summary>
    public void setEditable(bool enable)
    {
        SetInteractable(enable);
        editable = enable;
    }
}
