/*
 * Shows the text a resource points to in a scrolling prefab. Show lets the base view run, then
 * writes the result of UrlOf into the label found at creation; without a label, reads give an
 * empty string and writes do nothing.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>A longer text that scrolls.</summary>
public sealed class ScrollText : ResourceView
{
    Text contentText;

    public static ScrollText Create() => Make<ScrollText>("Prefabs/Event/ScrollText");

    protected override void OnCreated() => contentText = Transform.Find("ScrollWithMask/contentText")?.Get<Text>();

    public string text { get => getText(); set => setText(value); }
    public string getText() => contentText == null ? "" : contentText.Value;
    public void setText(string textStr) { if (contentText != null) contentText.Value = textStr ?? ""; }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        base.Show(parent, bitResource, mode);
        setText(UrlOf(bitResource));
    }
}
