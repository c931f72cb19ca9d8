using StageEngine;

namespace StgUtils;

// As a component it tries its functions on two fields and writes the results to the log: --scene CUnCode.
public sealed partial class CUnCode : Component
{
    public Button btn1, btn2;
    public InputField iField1, iField2;

    protected override void OnFirstFrame()
    {
        (iField1.Value, iField2.Value) = ("你说lo55_.,结婚", "的付费婚");
        btn1.Clicked.Add(() => Try(nameof(UnicodeToString), UnicodeToString, Try(nameof(StringToUnicode), StringToUnicode, iField1.Value)));
        btn2.Clicked.Add(() =>
        {
            Try(nameof(UTF8ToGB2312), UTF8ToGB2312, Try(nameof(GB2312ToUTF8), GB2312ToUTF8, iField1.Value));
            Try(nameof(GetMD532), GetMD532, iField2.Value);
        });
    }

    static string Try(string name, Func<string, string> function, string text)
    {
        string result = function(text);
        Platform.Log(LogKind.Log, $"{name} = {result}");
        return result;
    }
}
