using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>Shows pictures in turn on its image, from addresses or from sprites. A duration of 0 keeps the one before.</summary>
public sealed class AnimatorImage : Component
{
    enum Source { None, Urls, Json, Icons }

    /// <summary>Seconds from picture to picture.</summary>
    public float duration = 0.1f;
    Source source;
    List<string> urls = [];
    List<Sprite> icons = [];
    int curIndex;
    /// <summary>It begins when it is shown.</summary>
    bool isDue;

    int Count => urls.Count + icons.Count;

    public void SetData(List<string> urls, float duration) => Take(Source.Urls, [.. urls], [], duration);
    public void SetData(JsonArray urls, float duration) => Take(Source.Json, [.. urls.Select(url => url.AsText())], [], duration);
    public void SetData(List<Sprite> icon, float duration) => Take(Source.Icons, [], [.. icon], duration);

    void Take(Source kind, List<string> addresses, List<Sprite> sprites, float seconds)
    {
        (source, urls, icons) = (kind, addresses, sprites);
        if (seconds != 0) duration = seconds;
        Restart();
    }

    /// <summary>From the first picture; a JSON array is only started by handing it over.</summary>
    public void Play()
    {
        if (source != Source.Json) Restart();
    }

    public void Stop() => DropWaits();

    void Restart()
    {
        Stop();
        curIndex = 0;
        if (Count == 0) return;
        ShowNext();
        isDue = Every(duration, ShowNext) == null;
    }

    void ShowNext()
    {
        Image image = Get<Image>();
        if (source == Source.Icons) image.Sprite = icons[curIndex];
        else ImageLoader.Instance.LoadImage(urls[curIndex], image);
        curIndex = (curIndex + 1) % Count;
    }

    protected override void OnEnabled()
    {
        if (isDue) Restart();
    }

    protected override void OnLeft() => isDue = source == Source.Urls;
}
