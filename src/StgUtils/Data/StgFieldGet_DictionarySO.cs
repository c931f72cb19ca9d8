using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Scene objects out of parameter maps; the value may be the object or any of its components.</summary>
public static class StgFieldGet_DictionarySO
{
    public static Transform GetTransform(
        Dictionary<string, object> paraDic, string key,
        Transform defValue = null) => FieldGet_DictionarySO.GetObj(paraDic, key) switch
        {
            Component component when component != null => component.Transform,
            SceneObject o when o != null => o.Transform,
            _ => defValue,
        };

    public static UiRect GetRectTransform(Dictionary<string, object> paraDic, string key, UiRect defValue = null) =>
        GetTransform(paraDic, key) is { } transform ? transform as UiRect : defValue;
}
