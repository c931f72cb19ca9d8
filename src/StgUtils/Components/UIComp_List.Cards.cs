/*
 * Holds the settings of the card list, the registered card sizes and the base class of the cards.
 * The owner fills in the content, viewport and card factory and registers the card types; the
 * list's Init then checks and measures them. One size record per type is shared by the items and
 * cards that use it. RefreshCardData derives the centring margins from the sizes and has to run
 * again after a size changes.
 */
using CSUtils;
using StageEngine;

namespace UI00;

public sealed partial class UIComp_List
{
    public sealed class CParamer
    {
        const string tag = "UIComp_List.CParamer";

        /// <summary>The content that moves, and the viewport.</summary>
        public UiRect m_bottom, m_optionBox;
        public bool isHorizontal;
        /// <summary>Makes a card of a type, under the content.</summary>
        public Func<string, Card> onNewCardEvent;
        /// <summary>
        /// The space before the first card and the gap between neighbours, both along the scroll
        /// direction.
        /// </summary>
        public float startOffect = 20, cardInterval = 10;
        public float scrollRectShowLength;
        /// <summary>
        /// The content's size as measured at Init. The list later stretches only the scrolling
        /// side, so the other side stays valid for centring.
        /// </summary>
        internal Vector2 _bottomBoxDefSize;
        readonly Dictionary<string, _CardTypeInfo> cardType_cardTypeInfoDic = [];

        static void Log(string text) => Platform.Log(LogKind.Log, $"{tag} {text}");

        public void SetCardTypeInfo(string cardType, float wide, float high)
        {
            Log($"添加Card类型........{cardType}.....{wide}....{high}");
            // A type registered again keeps its record and only gets new sizes, so items already
            // holding the record see them too.
            cardType_cardTypeInfoDic.TryAdd(cardType, new _CardTypeInfo { cardType = cardType });
            _CardTypeInfo info = cardType_cardTypeInfoDic[cardType];
            (info.wide, info.high) = (wide, high);
        }

        public void ClearCardType() => cardType_cardTypeInfoDic.Clear();

        public void RefreshCardData()
        {
            foreach (_CardTypeInfo info in cardType_cardTypeInfoDic.Values)
            {
                // Half of what the card leaves free across the list: content 300 wide and a card
                // 200 wide give a margin of 50.
                info._bothSides = (isHorizontal ? _bottomBoxDefSize.y - info.high : _bottomBoxDefSize.x - info.wide) * 0.5f;
                Log($"刷新CardInfo..{info._bothSides}/{_bottomBoxDefSize}......{info.cardType}.....{info.wide}....{info.high}");
            }
        }

        internal void Init_CheckDataIsError()
        {
            if (m_bottom == null) CLog.Ex(tag, "参数不全.......m_bottom == null");
            else _bottomBoxDefSize = m_bottom.Size;
            if (m_optionBox == null) CLog.Ex(tag, "参数不全.......m_optionBox == null");
            else scrollRectShowLength = (isHorizontal ? m_optionBox.Size.x : m_optionBox.Size.y) + 40;
            if (onNewCardEvent == null) CLog.Ex(tag, "参数不全.......onNewCardEvent == null");
            Log($"刷新CardInfo......{_bottomBoxDefSize}...");
            RefreshCardData();
        }

        /// <summary>
        /// Throws for an unknown type instead of returning null, which lets SetCurrDataArr fail
        /// before it has changed its items.
        /// </summary>
        internal _CardTypeInfo InfoOf(string type)
        {
            if (cardType_cardTypeInfoDic.TryGetValue(type, out _CardTypeInfo info)) return info;
            string text = "UI组件列表...卡类型未注册......" + type;
            CLog.Ex("UIComp_List", text);
            throw new KeyNotFoundException(text);
        }
    }

    public sealed class _CardTypeInfo
    {
        public string cardType;
        public float wide, high;
        /// <summary>The margin that centres the card across the list.</summary>
        public float _bothSides;
    }

    public abstract class Card
    {
        public string cardType;
        public UiRect m_root;
        public int dataIndex;
        public float startPos;
        public _CardTypeInfo _cardTypeInfo;
        /// <summary>Clearing it has the card filled again at the next update.</summary>
        public bool isInitData;

        public void InitBase(UiRect root, string cardType) => (m_root, this.cardType) = (root, cardType);
        /// <summary>Fills the card from the item <see cref="dataIndex"/>.</summary>
        public abstract void _ResetInitData();
        public abstract void _Discard();
    }
}
