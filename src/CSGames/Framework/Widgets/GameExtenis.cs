namespace CSGames;

public static class GameExtenis
{
    /// <summary>A direct child of that name or path, else the first one found deeper.</summary>
    public static SceneObject FindGameObjectBySon(this SceneObject parent, string childName)
    {
        if (parent.Transform.Find(childName) is Transform direct) return direct.Object;
        foreach (SceneObject child in parent.getChildren())
            if (child.FindGameObjectBySon(childName) is SceneObject found) return found;
        return null;
    }

    public static T FindGameObjectComponentBySon<T>(this SceneObject parent, string childName) where T : class =>
        parent.FindGameObjectBySon(childName)?.Get<T>();
}
