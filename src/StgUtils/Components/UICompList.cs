using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A scrolling stack of pooled cards, all of the template card's class.</summary>
public class UICompList : UICompBase
{
    public readonly CObjectPool<int, UICompListCard> m_pool = new();
    public UIScrollRect m_ScrollRect;
    public UICompListCard template;
    public float cardHeight;

    /// <summary>In the order in which they were taken.</summary>
    public IReadOnlyList<UICompListCard> CardsInUse => m_pool.o_poolDic.GetValueOrDefault(0)?.useList ?? [];

    protected override void _Open(Dictionary<string, object> paraDic) { }

    public override void Init(UiRect parent, string name, Rect rect) => Init(parent, name, rect, new SelectCard(), UICconst.cLineHgit);

    public void Init(UiRect parent, string name, Rect rect, UICompListCard template, float cardHeight)
    {
        Remember(parent, name, rect);
        (this.template, this.cardHeight) = (template, cardHeight);
        m_ScrollRect = UIComponentEx.SetNewScrollRect(parent, name, rect);
        m_ScrollRect.m_scrollRect.Horizontal = false;
        // It would lie over the last card and move nothing.
        m_ScrollRect.m_horizontalScrollbar.Object.Active = false;
        m_rootRt = m_ScrollRect.m_root;
        m_pool.o_poolDic.Clear();
        m_pool.onObjCreateEvent = _ => NewCard();
        CardPool.ParkAndDestroy(m_pool, card => card.m_root, _ => "死亡");
    }

    UICompListCard NewCard()
    {
        UICompListCard card = template.GetNewObj();
        card.Init(this, m_rect.width - UICconst.cLineHgit, cardHeight);
        card.m_root.Object.Active = false;
        return card;
    }

    /// <summary>The card comes hidden.</summary>
    public UICompListCard GetCard() => m_pool.GetObj(0, 1);

    public override void RefreshWinSize(Rect rect)
    {
        m_ScrollRect.m_root.SetRect(EAnchorType.e01_左上, rect);
        float x = 0, y = 0;
        for (int i = 0; i < CardsInUse.Count; i++)
        {
            CLog.i("UIComp_List", $"刷新布局.....0...{i}", false);
            CardsInUse[i].RefreshRect(ref x, ref y);
        }
    }
}

public class UICompListCard
{
    public UICompList o_parent;
    public UiRect m_root;

    /// <summary>Each kind of card makes another of its own class.</summary>
    public virtual UICompListCard GetNewObj() => null;

    public virtual void Init(UICompList parent, float width, float height)
    {
        o_parent = parent;
        m_root = StgUI_NewUtils.GetNewUI(parent.m_ScrollRect.m_bottom, "ListCard").SetRect(EAnchorType.e01_左上, width, height);
    }

    /// <summary>Stands at the place and moves it on for the next card.</summary>
    public virtual void RefreshRect(ref float x, ref float y)
    {
        m_root.SetRect(EAnchorType.e01_左上, m_root.Size.x, m_root.Size.y, new Vector2(x, y));
        y -= m_root.Size.y;
    }
}
