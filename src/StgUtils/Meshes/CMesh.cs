/*
 * Finds bounding boxes around solids or ground points, and puts the rendered objects below a root
 * on one layer. The CalcBounds overloads differ in how they gather solids and then share Around,
 * while CalcSceneBounds flattens its points to the ground first. RenderersIn also picks out what
 * the region merge registers.
 */
using StageEngine;

namespace StgUtils;

public static class CMesh
{
    /// <summary>The box around the solids among them; without any, an empty one at the first.</summary>
    public static Bounds CalcBounds(params Component[] renders) => Around(renders.OfType<Solid>(), renders.FirstOrDefault());

    public static Bounds CalcBounds(Transform[] parentArr) =>
        Around(parentArr.SelectMany(parent => parent.Object.GetAllInChildren<Solid>()), parentArr.FirstOrDefault());

    public static Bounds CalcBounds(Transform parent, bool isCheckAllSubRenderer) =>
        Around(isCheckAllSubRenderer ? parent.Object.GetAllInChildren<Solid>() : [parent.Get<Solid>()], parent);

    static Bounds Around(IEnumerable<Solid> solids, Component otherwise)
    {
        // Nulls drop out here, so the overloads pass on what they gather unchecked. When no corner
        // is left, the box has zero size and sits at the other component, or at zero if that is
        // null too.
        Vector3[] corners = [.. solids.Where(solid => solid != null).SelectMany(solid => solid.Bounds.Corners())];
        return corners.Length > 0
            ? Bounds.Around(corners)
            : new(otherwise == null ? Vector3.zero : otherwise.Transform.Position, Vector3.zero);
    }

    /// <summary>The ground that the points and the origin cover, 20 high.</summary>
    public static Bounds CalcSceneBounds(Vector3[] posArr) =>
        Bounds.Around([new(0, -10, 0), new(0, 10, 0), .. posArr.Select(pos => pos with { y = 0 })]);

    public static void SetLayer_allChild(SceneObject root, int layer)
    {
        foreach (Component renderer in RenderersIn(root)) renderer.Object.Layer = layer;
    }

    internal static List<Component> RenderersIn(SceneObject root) =>
        root.GetAllInChildren<Component>().FindAll(each => each is Solid or WorldRenderer);
}
