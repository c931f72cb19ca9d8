/*
 * Builds UI objects in two steps: GetNewUI makes an object with a UiRect under a parent, and AddUI
 * puts further components on it. The overloads with several type arguments are chains of these
 * two; among the GetNewUI ones the first type is what comes back. The scroll bar, slider and input
 * field makers compose such objects, place them through SetRect and then hand the finished parts
 * to the control's own references. No state is kept here, and default sprites, font and text size
 * come from UICconst.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Makes UI objects in code, on the UI layer, with the components asked for.</summary>
public static class StgUI_NewUtils
{
    public const int UiLayer = 5;

    /// <summary>
    /// An Image gets the sliced default sprite here, so a caller that wants another one must set it
    /// after this call, as the slider does for its knob.
    /// </summary>
    public static T AddUI<T>(this Transform root) where T : Component
    {
        T component = root.Object.Add<T>();
        if (component is Image image)
        {
            image.Sprite = UICconst.ui_UISprite;
            image.Type = ImageType.Sliced;
        }
        return component;
    }

    /// <summary>
    /// Returns the Transform and not a component, so that calls can be chained; the longer forms
    /// add their types in the order written.
    /// </summary>
    public static Transform AddUI<T1, T2>(this Transform root) where T1 : Component where T2 : Component
    {
        Transform first = root.AddUI<T1>().Transform;
        first.AddUI<T2>();
        return first;
    }

    public static Transform AddUI<T1, T2, T3>(this Transform root) where T1 : Component where T2 : Component where T3 : Component =>
        root.AddUI<T1>().Transform.AddUI<T2, T3>();

    public static Transform AddUI<T1, T2, T3, T4>(this Transform root)
        where T1 : Component where T2 : Component where T3 : Component where T4 : Component =>
        root.AddUI<T1, T2>().AddUI<T3, T4>();

    public static UiRect GetNewUI(Transform parent, string name)
    {
        var made = new SceneObject(name, typeof(UiRect)) { Layer = UiLayer };
        // The parent comes first, because position and scale below are relative to it.
        made.Transform.SetParent(parent, false);
        made.Transform.LocalPosition = Vector3.zero;
        made.Transform.LocalScale = Vector3.one;
        return made.Rect;
    }

    public static T GetNewUI<T>(Transform parent, string name) where T : Component
    {
        UiRect rect = GetNewUI(parent, name);
        // The object was made with a UiRect already, so a request for that type returns the
        // existing one and adds nothing.
        return typeof(T) == typeof(UiRect) ? rect as T : rect.AddUI<T>();
    }

    public static T1 GetNewUI<T1, T2>(Transform parent, string name) where T1 : Component where T2 : Component
    {
        T1 first = GetNewUI<T1>(parent, name);
        first.Transform.AddUI<T2>();
        return first;
    }

    public static T1 GetNewUI<T1, T2, T3>(Transform parent, string name) where T1 : Component where T2 : Component where T3 : Component
    {
        T1 first = GetNewUI<T1>(parent, name);
        first.Transform.AddUI<T2, T3>();
        return first;
    }

    public static T1 GetNewUI<T1, T2, T3, T4>(Transform parent, string name)
        where T1 : Component where T2 : Component where T3 : Component where T4 : Component
    {
        T1 first = GetNewUI<T1>(parent, name);
        first.Transform.AddUI<T2, T3, T4>();
        return first;
    }

    public static T2 GetNewUIEnd<T1, T2>(Transform parent, string name)
        where T1 : Component
        where T2 : Component => GetNewUI<T1, T2>(parent, name).Get<T2>();

    /// <summary>
    /// Replaces the child that Find returns for this name, or just makes one when there is none.
    /// The old object is destroyed before the new one is made, so the two never stand under root
    /// together, and references to the old one must not be used afterwards.
    /// </summary>
    public static UiRect ReNewRect(UiRect root, string name)
    {
        Transform old = root.Find(name);
        if (old != null) EngineObject.DestroyNow(old.Object);
        return GetNewUI(root, name);
    }

    public static Text initText(Transform transform) => initText(transform.Get<Text>(), TextAlign.MiddleLeft);

    public static Text initText(Text text, TextAlign alignment)
    {
        text.Font = UICconst.BuildInFont;
        text.Size = UICconst.cTextSize;
        text.Color = Color.black;
        text.BestFit = true;
        // The limit equals the normal size, so best fit has no room to grow above it.
        text.MaxSize = UICconst.cTextSize;
        text.Align = alignment;
        return text;
    }

    /// <summary>
    /// True for the presets that stretch across the width. Corners, the centre and the full stretch
    /// count as upright, so a scroll bar made with one of those runs from bottom to top.
    /// </summary>
    static bool IsHorizontal(EAnchorType preset) => preset is EAnchorType.e08_横向 or EAnchorType.e09_横向上 or EAnchorType.e10_横向下;

    static readonly Color HandleColor = new(0.95f, 0.86f, 0.95f);

    public static ScrollBar GetNewScrollbar(Transform parent, EAnchorType preset, Rect rect)
    {
        bool flat = IsHorizontal(preset);
        ScrollBar bar = GetNewUI<ScrollBar, Image>(parent, "Scrollbar");
        bar.Get<Image>().Color = new Color(0.5f, 0.5f, 0.5f);
        bar.Direction = flat ? BarDirection.LeftToRight : BarDirection.BottomToTop;
        bar.SetRect(preset, rect);

        UiRect area = GetNewUI(bar.Transform, "Sliding Area").SetRectParentFull();
        Image handle = GetNewUI<Image>(area, "Handle");
        // A stretching preset drops the size along its stretched axis. The one value that is not
        // zero falls away here in both cases, so the handle ends with a size delta of zero.
        handle.SetRect(flat ? EAnchorType.e11_竖向 : EAnchorType.e08_横向,
            flat ? new Rect(0, 0, 0, rect.height) : new Rect(0, 0, rect.height, 0));
        handle.Color = HandleColor;
        bar.HandleRect = handle.Rect;
        bar.TargetGraphic = handle;
        return bar;
    }

    public static Slider GetNewSlider(Transform parent, EAnchorType preset, Rect rect)
    {
        bool flat = IsHorizontal(preset);
        // The track gets half the thickness of the slider: a flat one of 200 by 20 has an inner
        // size of 200 by 10.
        Rect inner = flat ? new Rect(0, 0, rect.width, rect.height / 2) : new Rect(0, 0, rect.width / 2, rect.height);
        Slider slider = GetNewUI<Slider>(parent, "Slider");
        slider.Direction = preset == EAnchorType.e08_横向 ? BarDirection.LeftToRight : BarDirection.BottomToTop;
        // The slider itself hangs at the upper left at its full size, while the preset shapes only
        // the background and the fill area. This must come before the handle area, whose size is
        // worked out from the slider's Size.
        slider.SetRect(EAnchorType.e01_左上, rect);

        Image background = GetNewUI<Image>(slider.Transform, "Background").SetRect(preset, inner);
        background.Color = new Color(0.75f, 0.76f, 0.93f);

        UiRect fillArea = GetNewUI(slider.Transform, "Fill Area").SetRect(preset, inner);
        Image fill = GetNewUI<Image>(fillArea, "Fill").SetRect(flat ? EAnchorType.e12_竖向左 : EAnchorType.e09_横向上, Rect.zero);
        fill.Color = HandleColor;

        // The full stretch turns the inner size into a difference from the parent: 200 by 10 in a
        // slider of 200 by 20 gives a size delta of 0, -10.
        UiRect handleArea = GetNewUI(slider.Transform, "Handle Slide Area").SetRect(EAnchorType.e15_全部拉满, inner);
        Image handle = GetNewUI<Image>(handleArea, "Handle");
        handle.SetRect(flat ? EAnchorType.e11_竖向 : EAnchorType.e08_横向,
            flat ? new Rect(0, 0, rect.height, 0) : new Rect(0, 0, 0, rect.height));
        handle.Sprite = UICconst.ui_Knob;

        slider.FillRect = fill.Rect;
        slider.HandleRect = handle.Rect;
        slider.TargetGraphic = handle;
        return slider;
    }

    public static InputField GetNewInputField(Transform parent, EAnchorType preset, Rect rect)
    {
        // The field is placed before its texts are made, because their size delta is taken from
        // the field's Size at that moment.
        InputField field = GetNewUI<InputField, Image>(parent, "inputField").SetRect(preset, rect);
        field.TargetGraphic = field.Get<Image>();
        field.Placeholder = InnerText("Placeholder", TextAlign.MiddleCenter);
        field.TextPart = InnerText("Text", TextAlign.UpperLeft);
        return field;

        Text InnerText(string name, TextAlign align)
        {
            Text text = initText(GetNewUI<Text>(field.Transform, name), align);
            // Leaves a margin of 5 on each side when the field has the size of rect: for 160 by 30
            // the text asks for 150 by 20, a size delta of -10, -10.
            text.SetRect(EAnchorType.e15_全部拉满, new Rect(0, 0, rect.width - 10, rect.height - 10));
            // With the upper left preset the field's origin is that corner, while the text has its
            // pivot in its middle, so it moves in by half the size: 80, -15 for a field of 160 by
            // 30. SetRect has put the text at offset zero before, so this has to follow it.
            text.Transform.LocalPosition = preset == EAnchorType.e01_左上 ? new Vector3(rect.width / 2, -rect.height / 2) : Vector3.zero;
            return text;
        }
    }
}
