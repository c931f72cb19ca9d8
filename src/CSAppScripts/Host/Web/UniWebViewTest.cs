using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>Holds the one web view that all panels share.</summary>
public static class UniWebViewTest
{
    const string tag = "UniWebViewTest";
    public const string m_fileName = "UniWebTestHtml.html";

    public static UniWebView m_webView;

    /// <summary>The view moves into this rectangle and reports to this handler from now on.</summary>
    public static UniWebView Init(UiRect rect, Action<UniWebView, UniWebViewMessage> onMessage)
    {
        if (m_webView == null)
        {
            m_webView = new SceneObject(nameof(UniWebView)).Add<UniWebView>();
            EngineObject.KeepAcrossScenes(m_webView.Object);
            m_webView.AddUrlScheme("baiduboxapp");
            m_webView.OnPageErrorReceived = (view, code, text) => CLog.E(tag, $"{code} {text} {view.Url}");
        }
        if (m_webView.ReferenceRect != rect) m_webView.ReferenceRect = rect;
        m_webView.OnMessageReceived = onMessage;
        return m_webView;
    }

    /// <summary>A page of the web, or the packaged one when there is no address. False for any other address.</summary>
    public static bool Open(string url)
    {
        if (string.IsNullOrEmpty(url))
        {
            url = new Uri(Path.GetFullPath(Platform.PackagedFolder + "/" + m_fileName)).AbsoluteUri;
            CLog.E(tag, "___使用本地Html：  " + url);
        }
        else if (!Uri.TryCreate(url, UriKind.Absolute, out Uri uri) || uri.Scheme is not ("http" or "https"))
        {
            CLog.E(tag, "This is no web page: " + url);
            return false;
        }
        m_webView.Load(url);
        m_webView.Show();
        return true;
    }

    public static void Close()
    {
        if (m_webView != null) m_webView.Hide();
    }

    public static void UpdateFrame()
    {
        if (m_webView != null) m_webView.UpdateFrame();
    }

    public static void SetScaleMult(float x_mult, float y_mult)
    {
        if (m_webView != null) m_webView.FrameScale = new Vector2(x_mult, y_mult);
    }
}
