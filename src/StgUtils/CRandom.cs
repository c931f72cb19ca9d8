using StageEngine;

namespace StgUtils;

/// <summary>One range of a <see cref="CRandom"/>, from the end of the one before.</summary>
public struct CRandomData(float rangeEndPos, float currRangeRadio)
{
    public float rangeEndPos = rangeEndPos;
    public float currRangeRadio = currRangeRadio;
    public float _sumRadio;
}

/// <summary>Random numbers from ranges that lie end to end, each with a weight: "10=1", "20=3".</summary>
public sealed class CRandom
{
    CRandomData[] arr;

    public CRandom(params string[] arr) =>
        Init([.. arr.Select(text => text.Split('=')).Select(parts => new CRandomData(float.Parse(parts[0]), float.Parse(parts[1])))]);

    public void Init(CRandomData[] arr)
    {
        this.arr = arr;
        float sum = 0;
        for (int i = 0; i < arr.Length; i++) arr[i]._sumRadio = sum += arr[i].currRangeRadio;
    }

    public float Value()
    {
        float drawn = RandomSource.Range(0, arr[^1]._sumRadio);
        int range = Math.Max(Array.FindIndex(arr, data => data._sumRadio > drawn), 0);
        return RandomSource.Range(range == 0 ? 0 : arr[range - 1].rangeEndPos, arr[range].rangeEndPos);
    }
}
