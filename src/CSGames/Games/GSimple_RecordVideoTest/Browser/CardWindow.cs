using UI00;

namespace GamesTools;

/// <summary>A window with a grid of cards, built when it first opens and anew once its scene has gone.</summary>
public abstract class CardWindow
{
    public UICompWindow m_window = new();
    public UICompSelectBox m_selectBox = new();
    Vector2Int cardSize;

    /// <summary>A window that stands already keeps the cards it was built with.</summary>
    protected void Show(UiRect parent, string title, WindowConfig place, Vector2Int cardSize,
        UICompSelectBox.CCard card, UINodeData[] nodes)
    {
        UICconst.cLineHgit = 30;
        this.cardSize = cardSize;
        UseCardSize();
        if (m_window.m_rootRt == null)
        {
            (m_window, m_selectBox) = (new(), new());
            m_window.Init(parent, title, place);
            m_selectBox.parameter.m_cardObj = card;
            m_selectBox.Init(m_window.m_rootRt, "", WindowConfig.GetViewInsideRect(place), nodes);
        }
        m_window.Open();
    }

    /// <summary>All boxes share one size; another window may have set its own since.</summary>
    void UseCardSize() => (UICompSelectBox.CParameter.e_cardWidth, UICompSelectBox.CParameter.e_cardHeight) = (cardSize.x, cardSize.y);

    protected void Recycle()
    {
        if (m_window.m_rootRt == null) return;
        UseCardSize();
        m_selectBox.UpdateCrad();
    }
}
