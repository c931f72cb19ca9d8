namespace Anim2D;

public static class Anim2DUtils
{
    public static Camera mainCamera;

    /// <summary>Twice what the first finger moved in the last frame.</summary>
    public static Vector3 GetTouchOffect() => Touches.Count == 0 ? Vector2.zero : Touches.At(0).Delta * 2;

    public static List<T> RandomSortList<T>(List<T> list)
    {
        List<T> mixed = [];
        foreach (T element in list) mixed.Insert(RandomSource.Range(0, mixed.Count + 1), element);
        return mixed;
    }
}
