using StageEngine;

namespace StgUtils;

public static class StgTools
{
    /// <summary>Materials need no repair here.</summary>
    public static void FixShader(SceneObject go) { }

    /// <summary>Collects the materials of an object and what is below it, or of everything in the open scenes.</summary>
    public static void FindAddMat<T>(SceneObject go, List<Material> matList) where T : WorldRenderer
    {
        List<T> renderers = go != null ? go.GetAllInChildren<T>() : SceneObject.FindComponents<T>();
        matList.AddRange(renderers.Select(renderer => renderer.Material));
    }
}
