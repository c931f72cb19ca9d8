using StageEngine;

namespace CSAppScripts;

/// <summary>Plays a GIF file from the moment when its object is made.</summary>
public sealed class PlayGif : Component
{
    public string gifPath = "";
    /// <summary>Used when the object has no raw image of its own.</summary>
    public RawImage rawImage;
    /// <summary>Frames a second.</summary>
    public float playSpeed = 10;

    protected override void OnCreated()
    {
        if (Get<RawImage>() is { } own) rawImage = own;
        GifPlayback.PlayGif(gifPath, rawImage, playSpeed, repeats: true, debugLog: true);
    }
}
