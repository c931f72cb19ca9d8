/*
 * Draws a caption from a TipsTextData. Show runs the base view, then hands the data to showView if
 * the resource carries that type; otherwise colours, place and text are not rewritten here.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>A caption: its size, place and colours come with the lesson.</summary>
public sealed class TipsText : ResourceView
{
    public SceneObject textObj, imgObj;
    public Image img;
    public Text text;
    public TipsTextData tipsTextData;

    protected override ResourceType BarKind => ResourceType.ResourceType_TipsText;

    public static TipsText Create() => Make<TipsText>("Prefabs/Event/TipsText");

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        base.Show(parent, bitResource, mode);
        if (bitResource?.data is TipsTextData data) showView(data);
    }

    public void showView(TipsTextData data)
    {
        tipsTextData = data;
        text.Color = UtilTools.hexToColor(data.tips_color);
        img.Color = UtilTools.hexToColor(data.tips_bg_color);
        Object.setPosition(UtilTools.convertAbsPos(new Vector2(data.tips_posx, data.tips_posy)));
        Object.setContentSize(data.tips_width, data.tips_hight);
        // Null becomes an empty text, so a caption used again does not keep the words of the data
        // before.
        textObj.setText(data.tips_text ?? "");
        text.Size = data.tips_size;
    }
}
