/*
 * Creates a named scene object with a coloured box at each given point, so that computed points
 * can be seen in the scene.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Marks points with boxes, for debugging.</summary>
public static class CVector3_Test
{
    public static void S_ModelArray(Color color, Vector3[] ponitArray) => S_ModelArray(color, "dddd", ponitArray);

    public static void S_ModelArray(Color color, string name, Vector3[] ponitArray)
    {
        foreach (var (index, point) in ponitArray.Index()) Mark($"{name}_{index}", point, new(0.5f, 2, 0.6f)).Color = color;
    }

    /// <summary>
    /// Returns the box and not its object, so callers can go on to set its colour or picture and
    /// reach its transform.
    /// </summary>
    public static BoxShape Mark(string name, Vector3 place, Vector3 scale)
    {
        var marker = new SceneObject(name);
        (marker.Transform.Position, marker.Transform.LocalScale) = (place, scale);
        return marker.Add<BoxShape>();
    }
}
