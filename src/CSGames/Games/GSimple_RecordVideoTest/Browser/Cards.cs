/*
 * Draws the cards of the two browser windows. The type card adds a number label to the base card
 * and fills it from the materials filed under its type; the game card differs from the base in its
 * root colour. GetNewObj hands out a fresh card of the same class as the one it is called on.
 */
using UI00;

namespace GamesTools;

public sealed class UIGameTypeCard : UICompSelectBox.CCard
{
    public Text m_number;

    public override string ToString() => "游戏类型列表";
    public override UICompSelectBox.CCard GetNewObj() => new UIGameTypeCard();

    public override UICompSelectBox.CCard Init(UiRect parent)
    {
        base.Init(parent);
        m_number = StgUI_NewUtils.GetNewUI<Text>(m_root, "m_number").SetRectParentFull();
        (m_number.Align, m_number.Color, m_number.Size) = (TextAlign.UpperLeft, Color.blue, 20);
        return this;
    }

    public override void SetDataRefreshPos(UINodeData data, int xRow, int yCol)
    {
        base.SetDataRefreshPos(data, xRow, yCol);
        // Data of another kind leaves the number as it stood.
        if (data is GameTypeData type) m_number.Value = "数量:" + type.jsonDataList.Count;
        m_name.MaxSize = 20;
    }
}

public sealed class UIGameCard : UICompSelectBox.CCard
{
    public override string ToString() => "单个游戏列表";
    public override UICompSelectBox.CCard GetNewObj() => new UIGameCard();

    public override UICompSelectBox.CCard Init(UiRect parent)
    {
        base.Init(parent);
        m_rootImg.Color = CColor.SetColor(Color.green, "ff5588");
        return this;
    }
}
