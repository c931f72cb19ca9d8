using UI00;

namespace AutoCodeUI;

/// <summary>Lets the code-made panels be opened by their full or their short name.</summary>
public static class RegisterUI_StgUtils
{
    public static void RegisterUIType()
    {
        Register<UICompDirTree>();
        Register<UICompList>();
        Register<UICompSelectBox>();
        Register<UICompSelectBoxBase>();
        Register<UICompWindow>();
    }

    static void Register<T>() where T : UIBase, new() =>
        UIManage.RegisterUI(new UIRegisterData(typeof(T).FullName, [typeof(T).FullName, typeof(T).Name], () => new T()));
}
