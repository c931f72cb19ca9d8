using StageEngine;

namespace CSAppScripts.ScriptApi;

public static class QRCodes
{
    public static void SetTexture(int width, int height) => QRCodeMgr.SetTexture(width, height);
    public static SceneObject Get() => QRCodeMgr.Get().Object;
    public static void Draw(RawImage image, string text) => QRCodeMgr.Get().Draw(image, text);
    public static bool SaveToLocal(string path) => QRCodeMgr.Get().SaveToLocal(Textures.Own(path));
    public static void SaveToPhoneAlbum(LuaFunction saved) => QRCodeMgr.Get().SaveToPhoneAlbum(() => saved?.Run());
    public static void ShareToWx() => QRCodeMgr.Get().ShareToWx();
}
