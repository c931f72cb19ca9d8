namespace CSUtils;

/// <summary>A text map with two text arrays beside it.</summary>
public class ArrayDic
{
    public Dictionary<string, string> dic = [];
    public string[] originArr;
    public string[] arr;
}
