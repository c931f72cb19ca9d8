using StageEngine;

namespace StgUtils;

public static class StgTools
{
    /// <summary>Materials need no repair here.</summary>
    public static void FixShader(SceneObject go) { }

    /// <summary>
    /// Collects what the renderers of one kind are drawn with: those of an object and below it, or all in the open scenes.
    /// </summary>
    public static void FindAddMat<T>(SceneObject go, List<Material> matList) where T : class, IHasMaterials
    {
        List<T> renderers = go != null ? go.GetAllInChildren<T>() : SceneObject.FindComponents<T>();
        matList.AddRange(renderers.SelectMany(renderer => renderer.Materials));
    }
}
