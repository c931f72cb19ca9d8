using StageEngine;

namespace CSAppScripts;

/// <summary>Pictures that the host draws and the app shows, by the ids that the host gives them.</summary>
public static class ExternalTexture
{
    static readonly Dictionary<nint, Texture> byId = [];

    static ExternalTexture() => FrameLoop.Beginning += byId.Clear;

    public static Texture Of(nint id) => byId.GetValueOrDefault(id);
    public static void Register(nint id, Texture texture) => byId[id] = texture;
    public static void Forget(nint id) => byId.Remove(id);
}
