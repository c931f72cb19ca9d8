/*
 * Draws a text as a QR code into a texture, shows it on an image and passes it as a file to the
 * phone's album or to sharing. The calls share one static texture, so the order is SetTexture,
 * Draw, then saving or sharing. Both ways out use HandOver, which writes the file and calls the
 * host after a delay; the file is deleted once the host has answered.
 */
using CSUtils;
using QRCoder;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Draws a QR code, and saves or shares it.</summary>
public sealed class QRCodeMgr : StgSingleton<QRCodeMgr>
{
    const string tag = "QRCodeMgr";
    const float HandOverDelay = 0.2f;

    static Texture encoded;

    /// <summary>
    /// Only the reference goes: an image that was drawn keeps its texture, but the next Draw needs
    /// a new SetTexture.
    /// </summary>
    static QRCodeMgr() => FrameLoop.Beginning += () => encoded = null;

    public static QRCodeMgr instance => Instance;
    public static QRCodeMgr Get() => Instance;

    public static QRCodeMgr SetTexture(int width, int height)
    {
        encoded = new Texture(width, height) { PointFilter = true };
        return Instance;
    }

    /// <summary>Black on white, from the lower left, with its quiet zone. Modules have whole pixels where there is room.</summary>
    public static Color32[] Encode(string text, int width, int height)
    {
        using QRCodeData code = QRCodeGenerator.GenerateQrCode(text, QRCodeGenerator.ECCLevel.L);
        // With 29 modules in 256 by 256 pixels, each module gets 8 pixels, side is 232 and the
        // margins are 12. With less room than modules, side is the room itself and some modules
        // are skipped.
        int modules = code.ModuleMatrix.Count, room = Math.Min(width, height), side = room < modules ? room : room / modules * modules;
        int left = (width - side) / 2, bottom = (height - side) / 2;
        var pixels = new Color32[width * height];
        Array.Fill(pixels, new Color32(255, 255, 255));
        // Matrix rows run from the top and pixel rows from the bottom, hence the flip: y 0 to 7
        // reads row 28, y 231 row 0. Multiplying before dividing keeps the integer division from
        // giving 0.
        for (int y = 0; y < side; y++)
            for (int x = 0; x < side; x++)
                if (code.ModuleMatrix[modules - 1 - y * modules / side][x * modules / side])
                    pixels[(bottom + y) * width + left + x] = new Color32(0, 0, 0);
        return pixels;
    }

    public void Draw(RawImage image, string text)
    {
        if (image == null || string.IsNullOrEmpty(text)) CLog.E(tag, "RawImage为空或者二维码信息为空");
        else if (encoded == null) CLog.E(tag, "先SetTexture之后再进行绘制");
        else
        {
            encoded.SetPixels(Encode(text, encoded.Width, encoded.Height));
            image.Texture = encoded;
        }
    }

    /// <summary>False when nothing was drawn yet.</summary>
    public bool SaveToLocal(string path)
    {
        if (encoded == null) CLog.E(tag, "encoded为null无法保存二维码");
        else CTexture2D.SaveTexture(encoded, path);
        // Tells only whether there was a texture, not how the writing went.
        return encoded != null;
    }

    /// <param name="saved">Runs when the picture is in the album.</param>
    public void SaveToPhoneAlbum(Action saved = null)
    {
        CLog.i(tag, "开始。。。保存二维码至手机 ING");
        string name = $"{TimeUtil.TimeUtil.getTimeStamp()}.png";
        // Without a texture neither the toast nor saved comes. The file must outlive the call, so
        // it is deleted in the answer.
        HandOver(".......保存二维码至手机 ING..........", path => NativeBridgeHelper.SavePNGToPhotoAlbum(path, name, answer =>
        {
            CLog.i(tag, ".......保存二维码至手机 ING.......保存.." + path);
            if (answer == "1") saved?.Invoke();
            UploadChain.Toast(answer == "1" ? UploadChain.Saved : UploadChain.SaveFailed);
            CFile.DeleteFile(path, null);
        }));
    }

    public void ShareToWx()
    {
        CLog.i(tag, "分享二维码至微信 ING");
        HandOver(".......分享二维码至微信 ING...开始分享.......", path =>
        {
            CEventManager.Instance.Register("onShared", this, OnShared);
            NativeBridgeHelper.share(path, null, null);
        });
    }

    /// <summary>Until now the host may still read the file.</summary>
    void OnShared(object[] _)
    {
        // Each share registers anew, so the handler takes itself off. SharePath must still give
        // the path that HandOver wrote.
        CEventManager.Instance.UnRegister("onShared", OnShared);
        CFile.DeleteFile(CTexture2D.SharePath, null);
    }

    void HandOver(string note, Action<string> toHost)
    {
        string path = CTexture2D.SharePath;
        if (!SaveToLocal(path)) return;
        CDelay.Wait(HandOverDelay).onDelayCallback = _ =>
        {
            CLog.i(tag, note + path);
            toHost(path);
        };
    }
}
