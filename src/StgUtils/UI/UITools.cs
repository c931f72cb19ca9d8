using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>A wrapper around a piece of UI, bound to its root.</summary>
public interface IUI { void Init(UiRect root); }

public static class UITools
{
    const string tag = "UITools";

    /// <summary>The component on the child at the path; path and component are made when asked for.</summary>
    public static T GetControl<T>(Component component, string pathName = "", bool isCheckAdd = false) where T : Component
    {
        if (component == null)
        {
            CLog.E(tag, "调用代码错误.........tt==null");
            return null;
        }
        Transform target = string.IsNullOrEmpty(pathName) ? component.Transform : component.Transform.Find(pathName);
        if (target == null && !isCheckAdd)
        {
            CLog.E(tag, $"获取UI组件错误____组件==null___{pathName}____{typeof(T).Name}");
            return null;
        }
        if (target == null) target = MakePath(component.Transform, pathName);
        T found = target.Object.Get<T>();
        return found == null && isCheckAdd ? target.Object.Add<T>() : found;
    }

    public static T GetControl<T>(SceneObject go, string pathName = "", bool isCheckAdd = false) where T : Component
    {
        if (go != null) return GetControl<T>(go.Transform, pathName, isCheckAdd);
        CLog.E(tag, "调用代码错误.........go==null");
        return null;
    }

    public static T GetWrapper<T>(Component component, string name) where T : class, IUI, new()
    {
        if (component == null) return null;
        var wrapper = new T();
        wrapper.Init(GetControl<UiRect>(component, name));
        return wrapper;
    }

    static Transform MakePath(Transform from, string path)
    {
        foreach (string part in path.Split('/'))
        {
            Transform next = from.Find(part);
            from = next != null ? next : StgUI_NewUtils.GetNewUI(from, part);
        }
        return from;
    }

    static readonly List<PointerHit> hits = [];

    public static bool IsClickUI(params int[] layers)
    {
        if (layers.Length == 0) layers = [StgUI_NewUtils.UiLayer];
        return IsClickUIObj(hit => layers.Contains(hit.Layer));
    }

    public static bool IsClickUIObj(Predicate<SceneObject> predicate)
    {
        if (predicate == null || PointerDispatcher.Current == null) return false;
        hits.Clear();
        PointerDispatcher.Current.CastAll(CCanvas.mousePosition, hits);
        return hits.Exists(hit => predicate(hit.Object));
    }
}

/// <summary>A button with its picture and label.</summary>
public sealed class CButton : IUI
{
    public Button m_btn;
    public UiRect rootRt;
    public Image m_btnImg;
    public Text m_text;
    public Action onClickEvent;

    public static CButton GetObj(Component component)
    {
        if (component == null) return null;
        var button = new CButton();
        button.Init(component.Rect);
        return button;
    }

    public void Init(UiRect root)
    {
        rootRt = root;
        Transform label = root.Find("Text");
        if (label == null && root.ChildCount > 0) label = root.Child(0);
        Init(root.Get<Button>(), label == null ? null : label.Get<Text>());
    }

    public void Init(Button button, Text label)
    {
        m_btn = button;
        m_text = label;
        m_btnImg = button.Get<Image>();
        rootRt = m_btnImg.Rect;
        button.Clicked.Add(() => onClickEvent?.Invoke());
    }

    public void SetActive(bool isShow) => rootRt.Object.Active = isShow;
}

/// <summary>Grey and gleaming pictures.</summary>
public static class CUITools
{
    static Material _grayMat, _logoLight;

    public static Material grayMat => _grayMat == null ? _grayMat = new Material("Custom/GrayShader") : _grayMat;
    public static Material logoLight => _logoLight == null ? _logoLight = MakeLogoLight() : _logoLight;

    static Material MakeLogoLight()
    {
        var light = new Material("Custom/logo闪光");
        light.Set("Flash Angle", 70);
        light.Set("Flash Width", 0.14f);
        light.Set("Loop Time", 0.4f);
        light.Set("Time Interval", 1);
        return light;
    }

    public static void S_SetUIGray(Transform root, bool isGray, bool isChild = false)
    {
        S_SetUIGray(root.Get<Image>(), isGray);
        for (int i = 0; isChild && i < root.ChildCount; i++) S_SetUIGray(root.Child(i), isGray, true);
    }

    public static void S_SetUIGray(Image image, bool isGray)
    {
        if (image != null) image.Material = isGray ? grayMat : null;
    }

    public static void S_SetUiLogoLight(UiRect root, bool isLogoLight) => S_SetUiLogoLight(root.Get<Image>(), isLogoLight);

    public static void S_SetUiLogoLight(Image image, bool isLogoLight)
    {
        if (image != null) image.Material = isLogoLight ? logoLight : null;
    }
}
