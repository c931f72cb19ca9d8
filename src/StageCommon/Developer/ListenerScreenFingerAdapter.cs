/*
 * Ties a pattern of touched screen corners to the commands that start and stop the web server.
 * After a start it waits briefly, then shows either the address, with a choice to open it or stop
 * the server, or a failure.
 */
using CSUtils;
using CSWeb;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>With "isDebug", a finger going down, up and down the left edge opens the sandbox to a browser.</summary>
public static class ListenerScreenFingerAdapter
{
    static readonly int[] webServerPath = [4, 1, 4, 1];

    public static void __OpenCWebServer() => ListenerScreenFingerPos.AddEvent("打开 CWebServer", (corners, _) =>
    {
        // Only the beginning is compared: 4, 1, 4, 1, 2 still matches, while 4, 1, 4 doesn't yet.
        if (!AppConfig.isDebug || !corners.AsSpan().StartsWith(webServerPath)) return;

        Command.Cmd("启动web服务", "port=9000", "webRootDir=" + Platform.DataFolder,
            "webSrcDir=" + StgUpdateTools.GetZipPath("webSrc"), "isTest=1");
        // ShowAddress reads isListener, so the server gets half a second to start listening.
        CDelay.Delay(0.5f).onDelayCallback = _ => ShowAddress();
    });

    static void ShowAddress()
    {
        if (!CWebServer.isListener)
        {
            SystemTipsUI.TipsView("系统提示", "Web服务器 启动失败");
            return;
        }
        string reach = new Uri(CWebServer.urlRoot).IsLoopback ? "本机浏览器可访问" : "局域网浏览器可访问";
        SystemTipsUI.TipsView2("系统提示", $"Web服务器 已启动\n{CWebServer.urlRoot}\n{reach}", "打开浏览", "关闭Web服务器", isOpen =>
        {
            if (isOpen) CommParameter.onOpenURL?.Invoke(CWebServer.urlRoot, 0);
            else Command.Cmd("关闭web服务");
        });
    }
}
