/*
 * Steps through the materials of a challenge and hands them to the MusicChallengeScene on the same
 * object. OnFirstFrame reads the list and registers LoadNextGame as the scene's OnStartNext; then
 * Begin starts the run, for a level exam after a tip panel. LoadGame fills the properties of the
 * current game and passes them to SetData, and LoadNextGame moves the index on until Total is
 * reached. Both stop when the host is gone or inactive.
 */
namespace CSGames;

/// <summary>Loads the games of a challenge into its host, one after the other.</summary>
public sealed class LoadNextGameData : Component
{
    const string tag = "LoadNextGameData";

    public static bool isChallenge { get => ApplicationData.Instance.isChallenge; set => ApplicationData.Instance.isChallenge = value; }
    public static LoadNextGameData Instance { get; private set; }
    /// <summary>When set, it runs in place of the first game.</summary>
    public static Action onInitEvent;

    /// <summary>
    /// Statics outlive a scene, so both are cleared at FrameLoop.Beginning; otherwise an old
    /// instance or start action would carry over.
    /// </summary>
    static LoadNextGameData() => FrameLoop.Beginning += () => (Instance, onInitEvent) = (null, null);

    MusicChallengeScene musicChallengeScene;
    List<JsonNode> jsonDataList = [];

    /// <summary>
    /// Counts from 0, while the text on screen counts from 1.
    /// </summary>
    public int currPlayGameIndex { get; set; }
    public string gameTotal { get; set; }
    public string jsonData { get; set; }
    public string game_dataStr { get; set; }
    public string lesson_id { get; set; }
    public string material_id { get; set; }
    public string game_type { get; set; }

    /// <summary>Never more than there are materials.</summary>
    int Total => int.TryParse(gameTotal, out int total) && total > 0 ? Math.Min(total, jsonDataList.Count) : jsonDataList.Count;

    protected override void OnFirstFrame()
    {
        (Instance, musicChallengeScene) = (this, Get<MusicChallengeScene>());
        (gameTotal, jsonData) = (CSceneManager.GetStrParams("allCount"), CSceneManager.GetStrParams("jsonData"));
        JsonNode challenge = JsonReading.Parse(jsonData);
        if (challenge == null) CLog.E(tag, "数据异常");
        // Filled before Begin, because Total and LoadGame both read it.
        jsonDataList = [.. challenge.At("data").At("materials").Items()];
        musicChallengeScene.OnStartNext = LoadNextGame;
        if (CSceneManager.GetStrParams("isLevelExam") != "1") Begin();
        else PanelManager.ShowPanel("LevelExaminationTipPanel", null, new Dictionary<object, object> { ["endAct"] = (Action)Begin });
    }

    void Begin()
    {
        if (onInitEvent != null) onInitEvent();
        else LoadGame(currPlayGameIndex, null);
    }

    bool HasHost()
    {
        if (this != null && musicChallengeScene != null && musicChallengeScene.Object.ActiveInScene) return true;
        CLog.E(tag, "大挑战 上传数据回调  游戏已经删除....无法继续执行");
        return false;
    }

    /// <param name="callback">Takes over once: with true in place of the next game, with false in place of leaving.</param>
    public void LoadGame(int index, Action<bool> callback)
    {
        if (!HasHost()) return;
        // An index outside the list gives null here, so it is reported and the current game's
        // properties stay unchanged.
        if (jsonDataList.ElementAtOrDefault(index) is not { } material)
        {
            BadMaterial.Tell(Object, $"The challenge has no material {index}.");
            return;
        }
        (currPlayGameIndex, musicChallengeScene.onAnalyCallback) = (index, callback);
        // Index 0 of 5 games reads 1/5.
        musicChallengeScene.gameIdText.Value = $"{index + 1}/{Total}";
        (game_dataStr, lesson_id) = (material.AsText(), material.Text("lesson_id", CSceneManager.GetStrParams("lessonId")));
        (material_id, game_type) = (material.Text("id"), material.Text("game_type"));
        musicChallengeScene.SetData(game_dataStr, lesson_id, material_id, game_type);
    }

    /// <summary>False when the run is over.</summary>
    public bool LoadNextGame()
    {
        if (!HasHost()) return false;
        // A callback given to LoadGame may take over here. The index then stays where it is, and
        // true says that the run goes on.
        if (musicChallengeScene.HandOver(true)) return true;
        // With a Total of 3, index 1 becomes 2 and the last game loads; the next call makes it 3
        // and ends the run.
        if (++currPlayGameIndex < Total)
        {
            LoadGame(currPlayGameIndex, null);
            return true;
        }
        CLog.E(tag, "大挑战....游戏结束");
        return false;
    }
}
