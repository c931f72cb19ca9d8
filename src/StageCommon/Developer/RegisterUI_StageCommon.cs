using UI00;

namespace StgComm;

/// <summary>This library's screens, under their full and their short names.</summary>
public static class RegisterUI_StageCommon
{
    public static void RegisterUIType()
    {
        Register<TextEditorView>();
        Register<UI_DeveloperPanel>();
    }

    static void Register<T>() where T : UIBase, new() =>
        UIManage.RegisterUI(new UIRegisterData(typeof(T).FullName, [typeof(T).FullName, typeof(T).Name], () => new T()));
}
