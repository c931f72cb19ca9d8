using StageEngine;

namespace CSAppScripts;

/// <summary>A QR code in a texture of its own.</summary>
public static class QrcodeUtil
{
    public static Color32[] GeneQrcode(string str, int width, int height) => QRCodeMgr.Encode(str, width, height);

    public static Texture ShowQrCode(string str, int width, int height)
    {
        var texture = new Texture(width, height) { PointFilter = true };
        texture.SetPixels(GeneQrcode(str, width, height));
        return texture;
    }
}
