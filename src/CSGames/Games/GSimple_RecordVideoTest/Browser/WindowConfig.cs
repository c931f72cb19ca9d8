namespace GamesTools;

/// <summary>Where a window stands, from the upper left corner of what it opens in.</summary>
public readonly record struct WindowConfig(float m_XMin, float m_YMin, float m_Width, float m_Height)
{
    const int TitleBar = 50;

    public static implicit operator Rect(WindowConfig place) => new(place.m_XMin, place.m_YMin, place.m_Width, place.m_Height);

    /// <summary>The area below the title bar, within the window.</summary>
    public static Rect GetViewInsideRect(Rect rect) => new(0, -TitleBar, rect.width, rect.height - TitleBar);
}
