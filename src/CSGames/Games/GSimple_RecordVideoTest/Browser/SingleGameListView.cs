/*
 * Shows the materials of the game type whose card was clicked. ShowView wraps each filed material
 * with its index, and ShowUI puts them into the one window that all types share.
 */
namespace GamesTools;

/// <summary>The materials of one game type.</summary>
public sealed class SingleGameListView : CardWindow
{
    static SingleGameListView instance;

    static SingleGameListView() => FrameLoop.Beginning += () => instance = null;

    public static SingleGameListView GetInstance() => instance ??= new();
    public static void Update() => GetInstance().Recycle();

    public static void ShowView(UiRect parent, GameTypeData typeData)
    {
        DevLog.LogError($"游戏数量.........{GameTypeData.gameNumber}");
        GetInstance().ShowUI(parent, [.. typeData.jsonDataList.Select((_, index) => new GameData(index, typeData))], typeData);
    }

    public void ShowUI(UiRect parent, GameData[] arr, GameTypeData typeData)
    {
        // Opens with no cards, since a standing window would keep its first ones; ReSetData below
        // brings in those of the current type.
        Show(parent, "单个游戏列表", new WindowConfig(20, -20, 900, 600), new Vector2Int(270, 80), new UIGameCard(), []);
        m_selectBox.m_rootImg.Color = CColor.SetColor(Color.green, "ffaa88");
        m_window.m_title.Value = typeData.o_name + "_游戏列表";
        m_selectBox.ReSetData(arr);
    }
}
