using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts.ScriptApi;

/// <summary>The only files that a script reaches here are pictures in the app's folder.</summary>
public static class Textures
{
    static readonly string[] endings = [".png", ".jpg", ".jpeg"];

    /// <param name="path">Full, or from the app's folder.</param>
    internal static string Own(string path)
    {
        string full = Path.Combine(Platform.DataFolder, path ?? "");
        bool isOurs = SafePath.IsInside(Platform.DataFolder, full) && endings.Contains(Path.GetExtension(full).ToLowerInvariant());
        return isOurs ? full : throw new ScriptException($"'{path}' is no picture in the app's folder.");
    }

    public static Texture CaptureCamera(Camera camera, int width, int height, bool isSaveLocal) => CTexture2D.CaptureCamera(camera, width, height, isSaveLocal);
    public static Texture RectScreenshot(float x, float y, float width, float height) => CTexture2D.RectScreenshot(new Rect(x, y, width, height));

    public static void CaptureScreen(SceneObject node, string savePath, LuaFunction done) =>
        CTexture2D.CaptureScreen(node.Rect, string.IsNullOrEmpty(savePath) ? "" : Own(savePath), (path, picture) => done?.Run(path, picture));

    public static void SaveTexture(Texture texture, string path) => CTexture2D.SaveTexture(texture, Own(path));
    public static Texture GetTexture2D(byte[] bytes, int width, int height) => CTexture2D.GetTexture2D(bytes, width, height);
    public static Texture LoadTexture2DWWW(string path) => CTexture2D.LoadTexture2DWWW(WebCall.IsWebAddress(path) ? path : Own(CString.SetWWWPath(path)));
    public static void LoadTex2D(SceneObject owner, string path, LuaFunction done) => CTexture2D.LoadTex2D(owner.Transform, Own(path), got => done?.Run(got));

    public static Texture Tex2DSplit(Texture texture, int x, int y, int width, int height) => CTexture2D.Tex2DSplit(texture, x, y, width, height);
    public static Texture SizeSmall(Texture texture, int width, int height) => CTexture2D.SizeSmall(texture, new Vector2Int(width, height));
    public static Texture GetTexture(RenderTarget target) => CTexture2D.GetTexture(target);
    public static Texture CopyTexture(Texture texture) => CTexture2D.CopyTexture(texture);
    public static Sprite Texture2DToSprite(Texture texture) => CTexture2D.Texture2DToSprite(texture);
    public static Texture SpriteToTexture2D(Sprite sprite) => CTexture2D.SpriteToTexture2D(sprite);
    public static EngineObject SetGrey(EngineObject picture) => picture is Sprite sprite ? CTexture2D.SetGrey(sprite) : CTexture2D.SetGrey((Texture)picture);
    public static Color ChangeColor(float ff) => CTexture2D.ChangeColor(ff);

    /// <summary>Colours that a script only hands on; as a table each one would be copied.</summary>
    public sealed record ColorArray(Color[][] Columns);

    public static ColorArray Tex2DSplit22(Texture texture, int x, int y, int width, int height) => new(CTexture2D.Tex2DSplit22(texture, x, y, width, height));
    public static ColorArray SizeBig(ColorArray colors, int width, int height) => new(CTexture2D.SizeBig(colors.Columns, width, height));
    public static ColorArray Arr_模糊(ColorArray colors) => new(CTexture2D.Arr_模糊(colors.Columns));
    public static Texture Arr_ToTex(ColorArray colors) => CTexture2D.Arr_ToTex(colors.Columns);
}
