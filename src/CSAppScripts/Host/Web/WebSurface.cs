using StageEngine;

namespace CSAppScripts;

/// <summary>
/// Shows the picture of a web page. A tap is a click on it, a drag or the wheel scrolls it, and after a tap it has the keyboard.
/// </summary>
sealed class WebSurface : Component, IPointerDown, IPointerClick, IDrag, IWheel
{
    RawImage image;
    KeyTaker keyboard;
    bool wasDragged;

    /// <summary>In the page's own pixels.</summary>
    public Vector2 PageSize { get; set; }

    public static WebSurface Fill(UiRect parent)
    {
        SceneObject node = new("Page", typeof(UiRect)) { Active = false, Layer = parent.Object.Layer };
        node.setParent(parent.Object);
        ScriptApi.Nodes.stretch(node);
        node.Transform.LocalScale = Vector3.one;
        WebSurface surface = node.Add<WebSurface>();
        surface.image = node.Add<RawImage>();
        surface.keyboard = node.Add<KeyTaker>();
        surface.keyboard.Typed = text => HostDevices.Browser?.Type(text);
        surface.keyboard.Pressed = key => { if (NameOnPage(key) is { } name) HostDevices.Browser?.Press(name); };
        surface.Show(null);
        return surface;
    }

    /// <summary>Null for keys that type something, which comes as text.</summary>
    static string NameOnPage(string key) => key switch
    {
        "Return" or "Keypad Enter" => "Enter",
        "Left" or "Right" or "Up" or "Down" => "Arrow" + key,
        "Backspace" or "Delete" or "Tab" or "Home" or "End" => key,
        _ => null
    };

    /// <summary>Without a picture, what the panel shows while it waits shines through.</summary>
    public void Show(Texture picture)
    {
        if (image.Texture != null) Destroy(image.Texture);
        image.Texture = picture;
        image.Color = picture == null ? Color.clear : Color.white;
    }

    protected override void OnDisabled() => Show(null);

    /// <summary>A page does not play on behind a screen that is gone.</summary>
    protected override void OnDestroyed() => HostDevices.Browser?.Leave();

    Vector2 OnPage(Vector2 screen, PointerEvent e)
    {
        UiSpace.ScreenToLocal(Rect, screen, e.PressCamera, out Vector2 local);
        Rect area = Rect.LocalRect;
        return new((local.x - area.x) / area.width * PageSize.x, (1 - (local.y - area.y) / area.height) * PageSize.y);
    }

    public void OnPointerDown(PointerEvent e) => wasDragged = false;

    public void OnPointerClick(PointerEvent e)
    {
        Vector2 point = OnPage(e.Position, e);
        if (wasDragged) return;
        HostDevices.Browser?.Click(point.x, point.y);
        keyboard.Take(e.Position);
    }

    public void OnDrag(PointerEvent e)
    {
        wasDragged = true;
        Vector2 start = OnPage(e.PressPosition, e);
        HostDevices.Browser?.Scroll(start.x, start.y, OnPage(e.Position - e.Delta, e).y - OnPage(e.Position, e).y);
    }

    public void OnWheel(PointerEvent e) => OnDrag(e);
}
