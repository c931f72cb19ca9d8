/*
 * Clones scene object trees in two passes. Build walks a source tree, makes a bare counterpart for
 * each object and component, and notes it in the twin field of the source; FillIn then copies the
 * member values. Since all twins are set by then, a reference to any part of the tree can be led
 * to its counterpart, even to one built later. Both static lists are shared, so a call notes their
 * counts at its start, works only on the stretch beyond them and cuts that off at the end.
 */
namespace StageEngine;

/// <summary>Deep copies of object trees.</summary>
static class Copying
{
    static readonly List<EngineObject> originals = [];
    static readonly List<Component> components = [];

    public static EngineObject Copy(SceneObject source, EngineObject wanted, Transform parent, bool keepWorld)
    {
        int firstOriginal = originals.Count, firstComponent = components.Count;
        SceneObject copy = Build(source);
        // Read before FillIn, which sets the twins back to null. The wanted object is the source
        // itself or one of its components.
        EngineObject answer = wanted.twin;
        FillIn(firstOriginal, firstComponent);
        copy.Name = source.Name + "(Clone)";

        if (parent == null) copy.Transform.Attach(null, SceneState.ForNewRoots);
        else copy.Transform.Attach(parent, null);
        if (keepWorld) copy.Transform.StandLike(source.Transform.Position, source.Transform.Rotation, source.Transform.WorldScale);
        copy.Refresh();
        return answer;
    }

    /// <summary>Several roots that may refer to each other. They keep their names, and are at home nowhere yet.</summary>
    public static SceneObject[] CopyTogether(IReadOnlyList<SceneObject> sources)
    {
        int firstOriginal = originals.Count, firstComponent = components.Count;
        SceneObject[] copies = [.. sources.Select(Build)];
        FillIn(firstOriginal, firstComponent);
        return copies;
    }

    /// <summary>
    /// Relies on the transform being the first component: it is paired with the one the new object
    /// already has, and the loop starts at 1.
    /// </summary>
    static SceneObject Build(SceneObject source)
    {
        ReadOnlySpan<Component> parts = source.Components;
        SceneObject copy = SceneObject.NewBare(source.Name, parts[0].type, parts.Length);
        copy.Tag = source.Tag;
        copy.Layer = source.Layer;
        copy.SetActiveFlag(source.Active);
        Pair(source, copy);
        Pair(parts[0], copy.Transform);
        for (int i = 1; i < parts.Length; i++)
        {
            Component part = parts[i].type.Make();
            copy.Put(part);
            Pair(parts[i], part);
            components.Add(parts[i]);
        }
        Transform from = source.Transform;
        copy.Transform.TakePlaceFrom(from);
        int count = from.ChildCount;
        copy.Transform.Reserve(count);
        for (int i = 0; i < count; i++)
            if (!from.Child(i).Object.dying) Build(from.Child(i).Object).Transform.Attach(copy.Transform, null);
        return copy;
    }

    static void Pair(EngineObject source, EngineObject copy)
    {
        source.twin = copy;
        originals.Add(source);
    }

    /// <summary>
    /// A component that throws is logged and the others still get their values, so the clean-up
    /// below is reached.
    /// </summary>
    static void FillIn(int firstOriginal, int firstComponent)
    {
        for (int i = firstComponent; i < components.Count; i++)
        {
            Component from = components[i], to = (Component)from.twin;
            try
            {
                from.type.CopyMembers(from, to);
                to.Enabled = from.Enabled;
                to.TakeOver(from);
            }
            catch (Exception e)
            {
                Platform.Log(LogKind.Exception,
                    $"{from.GetType().Name} on '{from.Name}' was not copied in full: {e.GetType().Name}: {e.Message}", e);
            }
        }
        components.RemoveRange(firstComponent, components.Count - firstComponent);
        // A twin left behind would make a later copy point into this one.
        for (int i = firstOriginal; i < originals.Count; i++) originals[i].twin = null;
        originals.RemoveRange(firstOriginal, originals.Count - firstOriginal);
    }
}
