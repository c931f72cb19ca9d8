/*
 * Supplies sizes, a colour, a font and two sprites for widgets made in code. The sprite properties
 * load the template through Cconst_mmm when they find no picture, and otherwise return what it
 * holds. Both classes hook FrameLoop.Beginning in a static constructor: there the sizes return to
 * their defaults and the sprites are dropped, to be loaded again on demand.
 */
using StageEngine;

namespace StgUtils;

/// <summary>The look of panels that are built in code.</summary>
public static class UICconst
{
    const int LineHeight = 45, TextSize = 20;

    static UICconst() => FrameLoop.Beginning += () => (cLineHgit, cTextSize) = (LineHeight, TextSize);

    /// <summary>The height of buttons and rows.</summary>
    public static int cLineHgit { get; set; } = LineHeight;
    public static int cTextSize { get; set; } = TextSize;
    public static Color color_view { get; } = Color.Parse("ccdddd");
    public static Font BuildInFont => Font.Get("Arial.ttf");

    public static Sprite ui_Knob
    {
        get
        {
            if (Cconst_mmm._Knob == null) Cconst_mmm.S_LoadUIPrefab();
            return Cconst_mmm._Knob;
        }
    }

    public static Sprite ui_UISprite
    {
        get
        {
            if (Cconst_mmm._UISprite == null) Cconst_mmm.S_LoadUIPrefab();
            return Cconst_mmm._UISprite;
        }
    }

    public static float GetDefStringLength(int fontSize, FontStyle fontStyle, string message) =>
        CText.GetTextStringLength(BuildInFont, fontSize, fontStyle, message);
}

/// <summary>The two pictures that code-made widgets are drawn with.</summary>
public static class Cconst_mmm
{
    public static Sprite _Knob, _UISprite;

    static Cconst_mmm() => FrameLoop.Beginning += () => _Knob = _UISprite = null;

    /// <summary>
    /// One load fills both sprites. Without the template they stay null and the next read tries
    /// again; a template must have both children, each with an Image.
    /// </summary>
    public static void S_LoadUIPrefab()
    {
        SceneObject template = BuiltIn.Load<SceneObject>("UICompTools/ui_prefab");
        if (template == null) return;
        _Knob = template.Transform.Find("Knob").Get<Image>().Sprite;
        _UISprite = template.Transform.Find("UISprite").Get<Image>().Sprite;
    }
}
