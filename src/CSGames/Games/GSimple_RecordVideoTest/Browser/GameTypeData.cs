/*
 * Files materials under their game types for the browser windows. CheckAdd is the way in: it looks
 * the type up in LittleGameTypeList, makes its entry at the first material and appends to it. The
 * dictionary and gameNumber are static, so both views read the same tally until
 * FrameLoop.Beginning clears them. GameData then stands for one filed material.
 */
using CSGames;
using UI00;

namespace GamesTools;

/// <summary>A game type and the materials filed under it. What was filed stays, and filing it again counts it again.</summary>
public sealed class GameTypeData(LGameInfo info) : UINodeData
{
    public static readonly OrderedDictionary<int, GameTypeData> gameType_gameDataDic = [];
    public static int gameNumber;

    public readonly int gameType = info.gameType;
    public readonly LGameInfo gameInfo = info;
    public readonly List<JsonNode> jsonDataList = [];

    static GameTypeData() => FrameLoop.Beginning += () =>
    {
        gameType_gameDataDic.Clear();
        gameNumber = 0;
    };

    public override int o_id => gameType;
    public override string o_name { get => gameInfo.gameName; set { } }

    public static void CheckAdd(UiRect parent, int gameType, JsonNode jsonData)
    {
        // An unknown type returns before anything is counted, so gameNumber stays equal to the sum
        // of the list lengths.
        if (!LittleGameTypeList.gameType_gameInfoDic.TryGetValue(gameType, out LGameInfo row))
        {
            DevLog.LogError($"A material has the unknown game type {gameType} and is left out.");
            return;
        }
        if (!gameType_gameDataDic.TryGetValue(gameType, out GameTypeData type))
            gameType_gameDataDic[gameType] = type = new GameTypeData(row);
        // The type may be older than the scene.
        type.onClickEvent = _ => SingleGameListView.ShowView(parent, type);
        type.jsonDataList.Add(jsonData);
        gameNumber++;
    }
}

/// <summary>One material of a type.</summary>
public sealed class GameData(int index, GameTypeData typeData) : UINodeData
{
    public readonly int index = index;
    public readonly GameTypeData typeData = typeData;
    /// <summary>
    /// Read once at construction, so index must lie within the list by then.
    /// </summary>
    public readonly JsonNode jsonData = typeData.jsonDataList[index];

    public override int o_id => index;
    public override string o_name { get => index.ToString(); set { } }
}
