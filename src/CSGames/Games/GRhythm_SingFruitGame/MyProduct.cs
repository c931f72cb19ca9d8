namespace CSGames;

/// <summary>The performances that the child has kept as works.</summary>
sealed class MyProduct(SceneObject view) : WorksList(view, "product/index");
