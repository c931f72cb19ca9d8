namespace CrossTheRiver;

/// <summary>A place on the river where a box belongs, and the list of all of them from left to right.</summary>
public abstract class CrossTheRiverBoxBg
{
    public static readonly List<CrossTheRiverBoxBg> boxBgList = [];
    public static readonly Dictionary<int, List<CrossTheRiverBoxBg>> boxBgListDic = [];
    public static readonly Dictionary<int, UiRect> pitchLineDic = [];

    public UiRect root;
    public int index, index2;
    public CrossTheRiverBox o_box;
    protected UiRect m_stave;
    protected Text m_tips;
    protected Image m_bg;

    static CrossTheRiverBoxBg() => FrameLoop.Beginning += Forget;

    /// <summary>The box that is linked to it is one that belongs here.</summary>
    public abstract bool HasRightBox { get; }

    public override string ToString() => root.Name;

    /// <summary>The figure lands here.</summary>
    public abstract void ClickEffect(UiRect effect, float duration);

    protected void _Init(Vector3 localPosition, CrossTheRiverScene scene, int index, int index2)
    {
        (this.index, this.index2) = (index, index2);
        root = CrossTheRiverAssetManage.m_boxBgPrefab.CopyUnder(scene.m_work);
        root.Name = $"boxBg_{index}_{index2}";
        root.LocalPosition = localPosition;
        root.SizeDelta = CrossTheRiverBox.boxDefLSize;
        (m_stave, m_bg, m_tips) = (root.Part("m_stave"), root.Find("m_bg").Get<Image>(), root.Find("m_tips").Get<Text>());
        m_tips.Object.Active = m_stave.Object.Active = false;
        boxBgList.Add(this);
        boxBgListDic.TryAdd(index, []);
        boxBgListDic[index].Add(this);
    }

    public void SetBgSizeDelta() => m_stave.SizeDelta = new(m_bg.Rect.Size.x + 40, 6);

    /// <summary>Called once a second, it makes the hints of unsolved places blink.</summary>
    public static void Tips(bool isShow)
    {
        if (!CrossTheRiverData.gameIsOpenTips) return;
        foreach (CrossTheRiverBoxBg place in boxBgList)
            place.m_tips.Object.Active = isShow && !place.HasRightBox && !place.m_tips.Object.Active;
    }

    public static void BoxBgClear()
    {
        foreach (UiRect drawn in boxBgList.Select(place => place.root).Concat(pitchLineDic.Values))
            if (drawn != null) EngineObject.Destroy(drawn.Object);
        Forget();
    }

    static void Forget()
    {
        boxBgList.Clear();
        boxBgListDic.Clear();
        pitchLineDic.Clear();
    }
}
