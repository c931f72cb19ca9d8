/*
 * Builds and drives one card of a UICompSelectBox. The box calls GetNewObj, sets emploer and calls
 * Init once, then binds the card to one node after another through SetDataRefreshPos as rows are
 * reused. A click goes back to the box's Choose, which answers through SetSelect, so the box and
 * not the card decides what is selected.
 */
using StageEngine;
using StgUtils;
using static StgUtils.StgUI_NewUtils;

namespace UI00;

public partial class UICompSelectBox
{
    /// <summary>A picture over a name. Screens derive their own cards from it.</summary>
    public class CCard
    {
        /// <summary>
        /// Starts over whenever FrameLoop.Beginning fires, so a nameId is unique only between two
        /// such events.
        /// </summary>
        static int nameIdIndex;

        static CCard() => FrameLoop.Beginning += () => nameIdIndex = 0;

        public UiRect m_root, parent;
        public Image m_rootImg, m_iconImg;
        public RawImage m_rawImage;
        public Text m_name;
        public Button m_button;
        public UINodeData o_data;
        public UICompSelectBox emploer;
        /// <summary>The column, and the row.</summary>
        public int o_xRow, o_yCol;
        public int nameId;

        public virtual CCard GetNewObj() => new();

        public virtual CCard Init(UiRect parent)
        {
            this.parent = parent;
            nameId = ++nameIdIndex;
            // The picture is a square that leaves 3 on either side of the shorter edge: a card of
            // 39 by 45 gets 33.
            int width = CParameter.e_cardWidth, height = CParameter.e_cardHeight, side = Math.Min(width, height) - 6;
            m_root = GetNewUI<Image, Button>(parent, $"card{nameId}__").Rect.SetRect(EAnchorType.e01_左上, width, height);
            var picture = new Rect(3, -3, side, side);
            m_iconImg = GetNewUI<Image>(m_root, "m_iconImg").SetRect(EAnchorType.e01_左上, picture);
            m_rawImage = GetNewUI<RawImage>(m_root, "m_rawImage").SetRect(EAnchorType.e01_左上, picture);
            m_name = UIComponentEx.NewLabel(m_root, "m_name", TextAlign.LowerCenter).SetRectParentFull(width - 3, height - 3);
            Init2();
            return this;
        }

        /// <summary>Makes the root a card that can be chosen, whoever has built it.</summary>
        public virtual void Init2()
        {
            // A subclass that builds its own root needs an Image and a Button on it. Call this
            // once per root, since each call adds another click handler.
            m_rootImg = m_root.Get<Image>();
            m_rootImg.Color = CParameter.e_defEdgeColor;
            m_button = m_root.Get<Button>();
            m_button.Clicked.Add(() => emploer.Choose(this));
        }

        public virtual void SetSelect(bool isSelect)
        {
            m_rootImg.Color = isSelect ? CParameter.e_selectEdgeColor : CParameter.e_defEdgeColor;
            if (!isSelect) return;
            float seconds = emploer.parameter.animtionTime;
            // A running animation is stopped and the scale reset, so that a quick second choice
            // does not start from a half-shrunk card. With 0.3 seconds the card shrinks for 0.15
            // and grows back for 0.3.
            Tween.Kill(m_root);
            m_root.LocalScale = Vector3.one;
            Tween.Scale(m_root, 0.5f, seconds * 0.5f).OnEnd(() => Tween.Scale(m_root, 1, seconds).SetEase(Ease.InOutBack));
        }

        /// <summary>Without a node the card is hidden.</summary>
        public virtual void SetDataRefreshPos(UINodeData data, int xRow, int yCol)
        {
            o_data = data;
            m_root.Object.Active = data != null;
            m_root.Name = data == null ? $"card{nameId}__" : $"card{nameId}__{yCol}_{xRow}";
            if (data == null) return;

            (o_xRow, o_yCol) = (xRow, yCol);
            m_name.Value = data.o_name;
            if (m_rawImage != null) ShowPicture(data.o_icom, data.o_tex);
            // Rows go downwards, hence the minus: with cards of 39 by 45, column 2 of row 3 stands
            // at (78, -135).
            m_root.LocalPosition = new Vector3(xRow * CParameter.e_cardWidth, -yCol * CParameter.e_cardHeight);
        }

        void ShowPicture(Sprite sprite, Texture texture)
        {
            if (sprite != null && texture != null) return;
            m_rawImage.Object.Active = texture != null;
            m_rawImage.Texture = texture;
            // A node with neither sprite nor texture shows ui_UISprite, as m_rawImage is then
            // switched off.
            m_iconImg.Sprite = sprite != null ? sprite : UICconst.ui_UISprite;
            (texture != null ? m_iconImg.Transform : m_rawImage.Transform).SetFirst();
        }
    }
}
