/*
 * Ranks the filed game types by use, logs them together with the types that were not used, and
 * keeps the ranking for a window. Init only stores the result; Open shows it, and shows a tip
 * instead while Init has not run. The one instance is dropped at FrameLoop.Beginning.
 */
using CSGames;

namespace GamesTools;

/// <summary>The game types, the most used first.</summary>
public sealed class GameTypeView : CardWindow
{
    static GameTypeView instance;

    public UiRect parent;
    public GameTypeData[] gameNodeArr;

    static GameTypeView() => FrameLoop.Beginning += () => instance = null;

    public static GameTypeView GetInstance() => instance ??= new();
    public static void S_Open() => GetInstance().Open();
    public static void Update() => GetInstance().Recycle();

    public static void Init(UiRect parent)
    {
        DevLog.LogError($"游戏数量.........{GameTypeData.gameNumber}");
        // The array is a snapshot: a type first filed later is missing until Init runs again,
        // while the counts within the entries go on growing.
        GameTypeData[] types = [.. GameTypeData.gameType_gameDataDic.Values.OrderByDescending(type => type.jsonDataList.Count)];
        foreach (GameTypeData type in types)
            DevLog.LogError($"游戏类型={type.gameType}___________________{type.o_name}"
                + $"___________________使用次数={type.jsonDataList.Count}___________________目录={type.gameInfo.gameDirName}");
        foreach (LGameInfo row in LittleGameTypeList.gameInfoList.Except(types.Select(type => type.gameInfo)))
            CLog.Ee("", $"未使用的游戏__________________游戏类型={row.gameType}______________________{row.gameName}_____________________目录={row.gameDirName}");
        (GetInstance().parent, instance.gameNodeArr) = (parent, types);
    }

    /// <summary>
    /// A window that stands keeps its cards, so a later Init does not change what Open shows there.
    /// </summary>
    public void Open()
    {
        if (parent == null || gameNodeArr == null) SystemTipsUI.TipsView("错误", "小游戏时间未初始化完成", "请稍等");
        else Show(parent, "游戏类型列表", new WindowConfig(20, -20, 800, 500), new Vector2Int(170, 100), new UIGameTypeCard(), gameNodeArr);
    }
}
