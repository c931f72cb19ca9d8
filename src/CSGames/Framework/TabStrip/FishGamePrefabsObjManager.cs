/*
 * Builds asset paths from two shared prefixes: Template and Picture load by short name, while
 * CursorFishGameObjectPool maps its kinds to the path constants.
 */
namespace CSGames;

/// <summary>Where the templates and pictures of the tab strip lie.</summary>
public static class FishGamePrefabsObjManager
{
    const string Folder = "GRhythm_CursorFishGame/", Templates = Folder + "Prefabs/Prefabs/";

    public const string choreGameObjPath = Templates + "FIshChorePic";
    public const string fretOneGameObjPath = Templates + "FIshFretOne", fretTwoGameObjPath = Templates + "FIshFretTwo";
    public const string choreXOGameObjPath = Templates + "FIshFretXO", fingerNumGameObjPath = Templates + "FIshFretNumber";
    public const string measureItemGameobjPath = Templates + "MeasureItem";

    public static SceneObject Template(string name) => LittleGameAssetsTools.Load<SceneObject>(Templates + name);
    /// <summary>
    /// The name follows "Sprites/", so "Sprites/selected" is loaded from
    /// "GRhythm_CursorFishGame/Sprites/Sprites/selected".
    /// </summary>
    public static Sprite Picture(string name) => LittleGameAssetsTools.Load<Sprite>(Folder + "Sprites/" + name);
}
