/*
 * Switches a button's selected state and reports it through onSelectEvent. A tap or S_Select()
 * first asks the filters; then a lone toggle flips, while a grouped one hands over to
 * CToggleGroup.Select, which switches the current toggle off and this one on. S_Select(bool) sets
 * the state directly, past filters and group.
 */
using CSUtils;
using StageEngine;

namespace UI00;

/// <summary>A button that stays selected, alone or as one of a group.</summary>
public sealed class CToggle : Button
{
    public Image selectImage;
    public bool isSelected;
    public int o_id;
    /// <summary>False refuses a tap.</summary>
    public Predicate<CToggle> d_ClickFilerEvent;
    Predicate<CToggle> d_GroupClickFilerEvent;
    Action<CToggle> d_GroupSelectEvent;
    bool isInit;

    public event Action<CToggle> onSelectEvent;

    protected override void OnCreated()
    {
        // A toggle that already went through S_Init, as S_AddToggle does it, keeps its id instead
        // of falling back to 0.
        if (!isInit) S_Init(0);
    }

    public void S_Init(int toggleId)
    {
        o_id = toggleId;
        // This precedes isInit, so the first call only adjusts the image; a repeated S_Init also
        // raises onSelectEvent.
        S_Select0();
        isInit = true;
    }

    public override void OnPointerClick(PointerEvent e) => S_Select();

    /// <summary>As a tap does it: filters may refuse, and a group decides.</summary>
    public void S_Select()
    {
        if (d_GroupClickFilerEvent?.Invoke(this) == false || d_ClickFilerEvent?.Invoke(this) == false) return;
        if (d_GroupSelectEvent != null) d_GroupSelectEvent(this);
        else S_Select(!isSelected);
    }

    public void S_Select(bool isSelected)
    {
        this.isSelected = isSelected;
        S_Select0();
    }

    void S_Select0()
    {
        if (selectImage != null) selectImage.Object.Active = isSelected;
        if (isInit) onSelectEvent?.Invoke(this);
    }

    /// <summary>At most one of its toggles is selected.</summary>
    public sealed class CToggleGroup
    {
        readonly List<CToggle> toggleList = [];
        readonly Dictionary<int, CToggle> toggleDic = [];

        public CToggle currentToggle { get; private set; }
        public int Count => toggleList.Count;
        /// <summary>
        /// The index is 0 for the first toggle and also when there is no current one; test
        /// currentToggle to tell them apart.
        /// </summary>
        public int currentToggleIndex => currentToggle == null ? 0 : toggleList.IndexOf(currentToggle);

        public void S_AddToggle(CToggle toggle, int id)
        {
            toggle.d_GroupSelectEvent = Select;
            toggle.S_Init(id);
            toggleList.Add(toggle);
            toggleDic[id] = toggle;
        }

        public void S_RemoveToggle(CToggle toggle)
        {
            if (!toggleList.Remove(toggle)) return;
            toggleDic.Remove(toggle.o_id);
            toggle.d_GroupSelectEvent = null;
            toggle.d_GroupClickFilerEvent = null;
            if (currentToggle == toggle) currentToggle = null;
        }

        void Select(CToggle toggle)
        {
            // Selecting the current toggle again leaves it on, yet raises onSelectEvent once more.
            if (currentToggle != toggle) S_CloseCurrentSelect();
            currentToggle = toggle;
            toggle.S_Select(true);
        }

        public void S_SelectToggle(int id)
        {
            if (toggleDic.TryGetValue(id, out CToggle toggle)) toggle.S_Select();
            else CLog.E("CToggle", "错误___toggleId不存在");
        }

        public void S_RightMove() => Move(1);
        public void S_LeftMove() => Move(-1);

        void Move(int step)
        {
            // Adding Count wraps the left end: of 3 toggles, index 0 and step -1 give (0 - 1 + 3)
            // % 3 = 2. The move goes by id through S_Select(), so filters can refuse it.
            if (currentToggle != null) S_SelectToggle(toggleList[(currentToggleIndex + step + Count) % Count].o_id);
        }

        /// <summary>The toggle is switched off and stays the current one.</summary>
        public void S_CloseCurrentSelect()
        {
            if (currentToggle != null) currentToggle.S_Select(false);
        }

        public void S_IsCanPepeatClick(bool isCanRepeat)
        {
            // The filter reads currentToggle at each tap. It reaches only toggles already in the
            // group; later ones start without it.
            foreach (CToggle toggle in toggleList) toggle.d_GroupClickFilerEvent = isCanRepeat ? null : tapped => tapped != currentToggle;
        }
    }
}
