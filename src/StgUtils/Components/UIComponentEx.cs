/*
 * Builds buttons, labels, input fields and scroll views in code and returns them wired together.
 * The text widgets go through NewLabel, which sets alignment and font size in one place.
 * SetNewScrollRect extends the vertical view made by NewScrollColumn with a horizontal bar.
 * Rectangles count from the parent's upper left corner with y growing upwards, so a lower place
 * has a smaller y.
 */
using StageEngine;
using StgUtils;
using static StgUtils.StgUI_NewUtils;

namespace UI00;

/// <summary>Ready-made widgets, each placed from its parent's upper left corner.</summary>
public static class UIComponentEx
{
    /// <summary>The share of a titled widget's width that its title takes.</summary>
    internal const float TitleShare = 0.3f;

    public static CButton GetNewBtn(Transform parent, string textStr, Rect rect, int fontSize = -1)
    {
        Button button = GetNewUIEnd<Image, Button>(parent, "button_" + textStr).SetRect(EAnchorType.e01_左上, rect);
        // The label fills the button and so follows its size when the button is resized later.
        Text label = NewLabel(button.Transform, "Text", TextAlign.MiddleCenter, fontSize).SetRectParentFull();
        label.Value = textStr;
        var made = new CButton();
        made.Init(button, label);
        return made;
    }

    public static Text GetNewText(Transform parent, string name, Rect rect, int fontSize = -1)
    {
        Text text = NewLabel(parent, "Text-" + name, TextAlign.MiddleCenter, fontSize).SetRect(EAnchorType.e01_左上, rect);
        text.Value = name;
        return text;
    }

    internal static Text NewLabel(Transform parent, string name, TextAlign align, int fontSize = -1)
    {
        Text text = initText(GetNewUI<Text>(parent, name), align);
        text.Value = "";
        // Zero or a negative size keeps what initText has set. MaxSize is set too, so that both
        // limits agree with the wanted size.
        if (fontSize > 0) text.Size = text.MaxSize = fontSize;
        return text;
    }

    public static UIInputField SetNew_InputField(Transform parent, string name, Rect rect, bool isAddTitle = true, int fontSize = -1)
    {
        float titleWidth = isAddTitle ? TitleShare * rect.width : 0;
        // The title's share is cut off at the left, and 3 is left free above and below. A
        // rectangle 200 by 40 with a title gives a field 140 by 34 that starts 60 further right.
        var place = new Rect(rect.x + titleWidth, rect.y - 3, rect.width - titleWidth, rect.height - 6);
        UIInputField field = GetNewUIEnd<Image, UIInputField>(parent, "InputField_" + name).SetRect(EAnchorType.e01_左上, place);
        field.TargetGraphic = field.Get<Image>();
        field.m_rectTransform = field.Rect;
        // The name doubles as the hint that stands in the field while it is empty.
        field.Placeholder = Inner("Placeholder", name);
        field.TextPart = Inner("Text", "");
        // A child of the field, so it moves and hides with it. Its x is negative to reach back
        // into the part cut off: for a title width of 60 it starts at -57 and is 54 wide, leaving
        // 3 free on both sides.
        if (isAddTitle) field.m_title = GetNewText(field.Transform, name, new Rect(3 - titleWidth, 0, titleWidth - 6, place.height));
        return field;

        Text Inner(string child, string value)
        {
            Text text = NewLabel(field.Transform, child, TextAlign.MiddleCenter, fontSize);
            text.SetRectParentFull(place.width - 6, place.height - 6);
            // Typed tags are shown as plain characters instead of being taken as formatting.
            text.RichText = false;
            text.Value = value;
            return text;
        }
    }

    /// <summary>A scroll view with a bar along the bottom and one along the right.</summary>
    public static UIScrollRect SetNewScrollRect(Transform parent, string name, Rect rect)
    {
        // The content starts 30 higher than the window, so there is something to scroll from the
        // beginning.
        UIScrollRect made = NewScrollColumn(parent, "ScrollRect._." + name, rect, rect.height + 30);
        var barSize = new Rect(0, 0, rect.width, UICconst.cLineHgit);
        made.m_horizontalScrollbar = GetNewScrollbar(made.m_root, EAnchorType.e10_横向下, barSize);
        // The horizontal bar was added later; this puts the vertical one above it in the corner
        // where they meet.
        made.m_verticalScrollbar.Transform.SetLast();
        made.m_scrollRect.HorizontalBar = made.m_horizontalScrollbar;
        made.m_scrollRect.Horizontal = true;
        return made;
    }

    /// <summary>A masked window over a content that scrolls up and down, with a bar at the right.</summary>
    internal static UIScrollRect NewScrollColumn(Transform parent, string objectName, Rect rect, float contentHeight)
    {
        Image window = GetNewUI<Image, RectMask>(parent, objectName).SetRect(EAnchorType.e01_左上, rect);
        UiRect content = GetNewUI(window.Transform, "m_bottom").SetRect(EAnchorType.e01_左上, rect.width, contentHeight);
        ScrollBar bar = GetNewScrollbar(window.Transform, EAnchorType.e13_竖向右, new Rect(0, 0, UICconst.cLineHgit, rect.height));
        // The view sits on the masked window itself, so content that moves past the window's edge
        // is cut off.
        ScrollView view = window.Object.Add<ScrollView>();
        view.Horizontal = false;
        view.Content = content;
        view.VerticalBar = bar;
        return new UIScrollRect
        {
            m_root = window.Rect,
            m_rootImage = window,
            m_scrollRect = view,
            m_bottom = content,
            m_bottomImage = content.Get<Image>(),
            m_verticalScrollbar = bar,
            o_bottomDefHight = (int)contentHeight,
        };
    }
}
