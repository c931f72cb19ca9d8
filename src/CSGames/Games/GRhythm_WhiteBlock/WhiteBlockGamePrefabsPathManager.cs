/*
 * Builds the asset paths from which WhiteBlockGameObjectPool loads its templates for rows, tiles,
 * cells and the moving background when it is created.
 */
namespace CSGames;

/// <summary>The templates of the board.</summary>
public static class WhiteBlockGamePrefabsPathManager
{
    const string Folder = "GRhythm_WhiteBlock/Prefabs/Prefabs/";
    public const string WhiteBlockBeatGameObjPath = Folder + "WhiteBlockBeatItem",
        WhiteBlockNoteGameObjPath = Folder + "WhiteBlockNoteItem";
    public const string CheckNoteGameObjPath = Folder + "CheckNoteItem", MoveBGGameObjPath = "AIGame/Prefabs/MoveBGItem";
}
