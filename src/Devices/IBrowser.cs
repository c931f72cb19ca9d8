namespace Devices;

/// <summary>Draws one web page at a time into pictures. No call waits or throws; events come on any thread.</summary>
public interface IBrowser : IDisposable
{
    /// <summary>The page looks like this now: a JPEG or PNG file.</summary>
    event Action<byte[]> Painted;

    /// <summary>The page wants to go to this address, whatever its scheme.</summary>
    event Action<string> Navigating;

    /// <summary>A page could not be loaded: code and reason.</summary>
    event Action<int, string> Failed;

    /// <summary>The browser itself did not start or has ended; the next page tries anew.</summary>
    event Action<string> Broken;

    void Load(string url);

    /// <summary>Drops the page, and with it its sound.</summary>
    void Leave();

    void Resize(int width, int height);

    /// <summary>Pixels from the page's upper left corner.</summary>
    void Click(float x, float y);

    /// <summary>What lies under the point moves up by so many pixels.</summary>
    void Scroll(float x, float y, float distance);

    /// <summary>Into the field that the last click chose.</summary>
    void Type(string text);

    /// <summary>A key by the name that pages know it by, such as "Enter" and "ArrowLeft".</summary>
    void Press(string key);
}
