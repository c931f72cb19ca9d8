/*
 * Names the asset paths of the lane's templates and pairs them in Pooled with the keys under which
 * DrumGameObjectPool.Init loads them. The keys must match the strings that callers pass to
 * GetGameObject and StoreObj, such as "drumBeat".
 */
namespace CSNotation;

/// <summary>The templates of the drum lane.</summary>
public static class DrumGamePrefabsPathManager
{
    /// <summary>
    /// Each path below is built on this folder, so moving the templates together changes this
    /// constant alone.
    /// </summary>
    public const string Folder = "AIGame/Prefabs/";
    public const string choreGameObjPath = Folder + "ChorePic", fretOneGameObjPath = Folder + "FretOne",
        fretTwoGameObjPath = Folder + "FretTwo";
    public const string choreXOGameObjPath = Folder + "FretXO", fingerNumGameObjPath = Folder + "FretNumber";
    public const string DrumBeatGameObjPath = Folder + "DrumBeatItem", DrumNoteGameObjPath = Folder + "DrumNoteItem";
    public const string MoveBGGameObjPath = Folder + "MoveBGItem";

    /// <summary>By their keys in <see cref="DrumGameObjectPool"/>.</summary>
    public static readonly (string Key, string Path)[] Pooled =
    [
        ("chore", choreGameObjPath),
        ("fretOne", fretOneGameObjPath),
        ("fretTwo", fretTwoGameObjPath),
        ("choreXO", choreXOGameObjPath),
        ("fingerNum", fingerNumGameObjPath),
        ("drumBeat", DrumBeatGameObjPath),
        ("moveBG", MoveBGGameObjPath),
        ("drumNote", DrumNoteGameObjPath),
    ];
}
