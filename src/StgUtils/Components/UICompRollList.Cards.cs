using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

public sealed partial class UICompRollList
{
    public class CParamer
    {
        /// <summary>The content that moves, and the viewport.</summary>
        public UiRect m_bottom, m_optionBox;
        public bool isHorizontal;
        internal Vector2 _bottomBoxDefSize;

        internal bool Check()
        {
            const string tag = "UICompRollList.CParamer";
            if (m_bottom == null) CLog.Ex(tag, "参数不全.......m_bottom == null");
            if (m_optionBox == null) CLog.Ex(tag, "参数不全.......m_optionBox == null");
            if (m_bottom == null || m_optionBox == null) return false;
            _bottomBoxDefSize = m_optionBox.Size;
            m_bottom.SetAnchor(EAnchorType.e01_左上);
            return true;
        }
    }

    /// <summary>An item, which knows its size and how to make a view of its kind.</summary>
    public abstract class CardData(UICompRollList list, string prefabName, Rect cardRect)
    {
        public readonly UICompRollList _uiCompRoll = list;
        /// <summary>Items of the same name share their views.</summary>
        public readonly string prefabName = prefabName;
        /// <summary>Free for the subclass.</summary>
        public readonly Dictionary<string, object> kdy_extendDataDic = [];
        /// <summary>The size; x or y shifts the view along the list.</summary>
        public Rect cardRect = cardRect;
        /// <summary>Added to the view's place in a vertical list.</summary>
        public Vector3 m_startLPosOffect;
        public Vector3 m_startLPos;
        public float startPos, endPos;
        public int __index;
        public Card _cardObj;

        protected CardData(UICompRollList list, string prefabName, float wide, float high)
            : this(list, prefabName, new Rect(0, 0, wide, high)) { }

        public float wide => cardRect.width;
        public float high => cardRect.height;

        public void SetCardSize(float wide, float high) => cardRect = cardRect with { width = wide, height = high };
        public override string ToString() => GetType().FullName + GetHashCode();
        public abstract Card OnCreateCard(string prefabName);

        internal bool Touches(float start, float end) => endPos >= start && startPos <= end;
    }

    public abstract class Card
    {
        public UiRect m_rootRt;
        public CardData _cardData;
        /// <summary>Cleared at every binding, and free for the subclass.</summary>
        public bool __isInitData;
        internal int __lastUpdateFrame;

        public void InitBase(UiRect root) => m_rootRt = root;
        public abstract void _ResetInitData(CardData cardData);
        /// <summary>Once a frame while it is in the window.</summary>
        public virtual void _IUpdate() { }
        public abstract void _Discard();
    }
}
