namespace CSAppScripts;

/// <summary>What switches and lesson views report.</summary>
public static class DelegateModel
{
    public delegate void BoolCallback(bool isOn);
    public delegate void StringCallback(string text);
}
