using UI00;

namespace GamesTools;

/// <summary>A window with a grid of cards, built when it first opens and anew once its scene has gone.</summary>
public abstract class CardWindow
{
    const int TitleBar = 50;

    public UICompWindow m_window = new();
    public UICompSelectBox m_selectBox = new();

    public static Rect GetViewInsideRect(Rect rect) => new(0, -TitleBar, rect.width, rect.height - TitleBar);

    protected void Show(UiRect parent, string title, Rect place, Vector2Int cardSize, UICompSelectBox.CCard card, UINodeData[] nodes)
    {
        UICconst.cLineHgit = 30;
        (UICompSelectBox.CParameter.e_cardWidth, UICompSelectBox.CParameter.e_cardHeight) = (cardSize.x, cardSize.y);
        if (m_window.m_rootRt == null)
        {
            (m_window, m_selectBox) = (new(), new());
            m_window.Init(parent, title, place);
            m_selectBox.parameter.m_cardObj = card;
            m_selectBox.Init(m_window.m_rootRt, "", GetViewInsideRect(place), []);
        }
        m_window.Open();
        if (!ReferenceEquals(m_selectBox.dataArr, nodes)) m_selectBox.ReSetData(nodes);
    }

    protected void Recycle()
    {
        if (m_window.m_rootRt != null) m_selectBox.UpdateCrad();
    }
}
