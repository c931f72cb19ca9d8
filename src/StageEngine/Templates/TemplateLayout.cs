/*
 * Places a node from the attributes of its element. Plain transforms take a position, turn and
 * scale; a UiRect also gets anchors, pivot, size and margins. The steps for a UiRect run from
 * general to specific: anchors and defaults first, then the short words, and the raw anchor and
 * offset words last, so that these have the final say. The overload is picked by the static type,
 * so a UiRect held as a Transform would get the plain treatment.
 */
namespace StageEngine;

/// <summary>Turns the short words for a node's place into anchors, offsets and sizes.</summary>
static class TemplateLayout
{
    public static void Apply(Transform transform, TemplateElement element)
    {
        if (element["at"] is { } at) transform.LocalPosition = Point(at);
        ApplyTurnAndScale(transform, element);
    }

    public static void Apply(UiRect rect, TemplateElement element)
    {
        ApplyTurnAndScale(rect, element);
        bool placed = element["at"] != null || element["size"] != null || element["anchor"] != null;
        // A bare "node" fills its parent, but giving it a position, size or anchor turns that off.
        // Other tags stretch only when told to.
        string stretch = element["stretch"] ?? (element.Tag == "node" && !placed && !HasRawAnchors(element) ? "all" : null);
        // With raw anchors the short anchor words are skipped, and the pivot that SetAnchors would
        // set is left alone too.
        if (!HasRawAnchors(element)) SetAnchors(rect, element, stretch);

        // Has to follow SetAnchors, which sets the pivot to the anchor point.
        if (element["pivot"] is { } pivot) rect.Pivot = Pair(pivot);
        if (element["size"] is { } size) rect.SizeDelta = SizeOf(Pair(size), stretch);
        else if (element["sizeDelta"] == null && element["offsetMin"] == null) rect.SizeDelta = SizeOf(DefaultSize(rect, element), stretch);
        if (element["at"] is { } at) rect.AnchoredPosition3D = Point(at);
        if (element["margin"] is { } margin) SetMargin(rect, TemplateBuilder.ReadFloats(margin), stretch);
        ApplyRaw(rect, element);
    }

    static bool HasRawAnchors(TemplateElement element) => element["anchorMin"] != null || element["anchorMax"] != null;

    static void SetAnchors(UiRect rect, TemplateElement element, string stretch)
    {
        // Starts in the centre, and each word moves one axis: "top left" gives (0, 1), "top" alone
        // (0.5, 1).
        var point = new Vector2(0.5f, 0.5f);
        foreach (string word in (element["anchor"] ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries))
            switch (word)
            {
                case "left": point.x = 0; break;
                case "right": point.x = 1; break;
                case "bottom": point.y = 0; break;
                case "top": point.y = 1; break;
                case "center": break;
                default: throw element.Error($"'{element.Name}': anchor takes top, bottom, left, right and center, not '{word}'");
            }
        rect.Pivot = point;
        bool width = stretch is "all" or "width", height = stretch is "all" or "height";
        if (stretch != null && !width && !height)
            throw element.Error($"'{element.Name}': stretch takes all, width or height, not '{stretch}'");
        // A stretched axis spans 0 to 1 and the other stays at the anchor point: "width" with
        // anchor "top" gives (0, 1) to (1, 1).
        rect.AnchorMin = new(width ? 0 : point.x, height ? 0 : point.y);
        rect.AnchorMax = new(width ? 1 : point.x, height ? 1 : point.y);
    }

    /// <summary>Stretched sides keep their distance to the parent: nothing unless a margin says so.</summary>
    static Vector2 SizeOf(Vector2 size, string stretch) =>
        new(stretch is "all" or "width" ? 0 : size.x, stretch is "all" or "height" ? 0 : size.y);

    static Vector2 DefaultSize(UiRect rect, TemplateElement element)
    {
        // Height follows the font size, so the text must be filled in first: size 32 gives 400 by
        // 48.
        if (element.Tag == "text" && rect.Object.Get<Text>() is { } text) return new(400, MathF.Ceiling(text.Size * 1.5f));
        if (rect.Object.Get<Image>() is { Sprite: { } sprite }) return new(sprite.Pixels.width, sprite.Pixels.height);
        return new(100, 100);
    }

    static void SetMargin(UiRect rect, float[] m, string stretch)
    {
        // Four numbers run left, bottom, right, top. Two are horizontal, then vertical: "10 20"
        // leaves 10 at the left and right, 20 at the bottom and top.
        var (left, bottom, right, top) = m.Length switch
        {
            1 => (m[0], m[0], m[0], m[0]),
            2 => (m[0], m[1], m[0], m[1]),
            _ => (m[0], m[1], m[2], m[3]),
        };
        // The upper offsets are negated so that a positive margin moves inwards. An axis that is
        // not stretched ignores its margin.
        if (stretch is "all" or "width") { rect.OffsetMin = new(left, rect.OffsetMin.y); rect.OffsetMax = new(-right, rect.OffsetMax.y); }
        if (stretch is "all" or "height") { rect.OffsetMin = new(rect.OffsetMin.x, bottom); rect.OffsetMax = new(rect.OffsetMax.x, -top); }
    }

    static void ApplyRaw(UiRect rect, TemplateElement element)
    {
        if (element["anchorMin"] is { } min) rect.AnchorMin = Pair(min);
        if (element["anchorMax"] is { } max) rect.AnchorMax = Pair(max);
        if (element["sizeDelta"] is { } size) rect.SizeDelta = Pair(size);
        if (element["offsetMin"] is { } low) rect.OffsetMin = Pair(low);
        if (element["offsetMax"] is { } high) rect.OffsetMax = Pair(high);
        if (element["anchoredPosition"] is { } at) rect.AnchoredPosition = Pair(at);
    }

    static void ApplyTurnAndScale(Transform transform, TemplateElement element)
    {
        if (element["scale"] is { } scale)
        {
            float[] s = TemplateBuilder.ReadFloats(scale);
            // One number scales the three axes alike; two leave z at 1.
            transform.LocalScale = s.Length == 1 ? new(s[0], s[0], s[0]) : new(s[0], s[1], s.Length > 2 ? s[2] : 1);
        }
        if (element["angle"] is { } angle) transform.LocalEulerAngles = new(0, 0, TemplateBuilder.ReadFloat(angle));
    }

    /// <summary>
    /// A single number serves for both axes here, so "5" gives (5, 5), whereas Point reads it as
    /// (5, 0, 0).
    /// </summary>
    static Vector2 Pair(string text) => TemplateBuilder.ReadFloats(text) is var n && n.Length == 1 ? new(n[0], n[0]) : new(n[0], n[1]);
    static Vector3 Point(string text) =>
        TemplateBuilder.ReadFloats(text) is var n && n.Length > 2 ? new(n[0], n[1], n[2]) : new(n[0], n.Length > 1 ? n[1] : 0, 0);
}
