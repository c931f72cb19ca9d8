using Anim2D;

namespace CrossTheRiver;

/// <summary>A crate that shows a rhythm and is as wide as that is long.</summary>
public sealed partial class CrossTheRiverRhythmBox : CrossTheRiverBox
{
    const string tag = "CrossTheRiverRhythmBox";
    /// <summary>World units a second.</summary>
    const float MoveSpeed = 5, FastestThrow = 5, HardestPush = 11;
    /// <summary>The slots of the column in the world, the lowest first.</summary>
    static Vector3[] boxInitPosArr;

    public RhythmData data;
    Vector3 initPosOffect;

    public static void ResetBox2(CrossTheRiverRhythmScene scene)
    {
        List<CrossTheRiverRhythmBox> order = [.. scene.rhythmDataArr.Select((_, i) => new CrossTheRiverRhythmBox().Init(scene, i))];
        ResetBoxOrderList(order);
        Vector3 foot = scene.m_boxCreatePos.Position, radius = Vector3.up * boxDefRadiusSize.y;
        boxInitPosArr = [.. order.Select((_, i) => foot + radius * (2 * i + 1))];
        for (int i = 0; i < order.Count; i++)
        {
            // Very wide boxes would wait beyond the edge of the screen.
            float beyond = boxDefLSize.x * order[i].data.boxLength / 2 - (scene.root.Size.x / 2 + scene.m_boxCreatePos.LocalPosition.x);
            order[i].initPosOffect = Vector3.right * MathF.Max(RandomSource.Range(-0.4f, 0.4f), beyond * CrossTheRiverData.rootUIScale);
            order[i].root.Position = foot + radius * (2.75f + 2.2f * i);
        }
        PackColumn();
    }

    CrossTheRiverRhythmBox Init(CrossTheRiverRhythmScene scene, int index)
    {
        _Init(CrossTheRiverAssetManage.m_boxPrefab.CopyUnder(scene.m_work), scene, index, 0);
        data = scene.rhythmDataArr[index];
        m_bg.Sprite = CrossTheRiverAssetManage.GetSprete(CrossTheRiverAssetManage._rhythmBoxImg);
        m_icon.Sprite = CrossTheRiverAssetManage.GetSprete($"rhythm_note_{data.rhythmKey}_png");
        m_icon.Object.Active = m_icon.Sprite != null;
        m_text.Value = data.rhythmKey;
        m_text.Color = Color.Parse("#33415C");
        m_text.Enabled = m_icon.Sprite == null;
        SetRootSizeDelta(boxDefLSize.x * data.boxLength, boxDefLSize.y, boxDefLSize.y);
        return this;
    }

    public static void PackColumn()
    {
        foreach ((int i, CrossTheRiverRhythmBox box) in Waiting<CrossTheRiverRhythmBox>().Index())
        {
            Vector3 slot = boxInitPosArr[i] + box.initPosOffect;
            if (Vector3.Distance(box.root.Position, slot) < InSlot) continue;
            box.cugui.isDisableEvent = true;
            box.MoveTo(slot, MoveSpeed, () => box.Rest(slot));
        }
    }

    protected override void _fingerDragliftEvent(Vector3 fingerPressPos, Vector3 currPos)
    {
        CrossTheRiverRhythmBox partner = isDragged ? SwapPartner() : null;
        isDragged = true;
        if (partner == null)
        {
            SetToTargetPosi(Capped(Anim2DUtils.GetTouchOffect(), FastestThrow), false, null);
            return;
        }
        Vector3 partnerPlace = partner.root.Position;
        partner.SwapTo(pressPos);
        SwapTo(partnerPlace);
    }

    CrossTheRiverRhythmBox SwapPartner()
    {
        return boxList.Cast<CrossTheRiverRhythmBox>()
            .Where(box => box != this && box.isDragged && DistanceTo(box) < 0.55f * boxDefLSize.y)
            .MinBy(DistanceTo);

        float DistanceTo(CrossTheRiverRhythmBox box) => Vector2.Distance(box.root.LocalPosition, root.LocalPosition);
    }

    /// <summary>At rest there, so that the two stay in their new order.</summary>
    void SwapTo(Vector3 place)
    {
        dragIsEnd = false;
        MoveTo(place, MoveSpeed, () => SetToTargetPosi(Vector3.zero, false, null));
    }

    static Vector2 Capped(Vector2 speed, float most) => speed.Length > most ? speed.Normalized * most : speed;

    /// <param name="targetPos">For a drifting box, the speed that it starts with.</param>
    public override void SetToTargetPosi(Vector3 targetPos, bool endIsPlayAudio, Action endEvrnt)
    {
        if (root == null) return;
        root.SetParent(_scene.m_work, true);
        Drift(targetPos, endIsPlayAudio, () =>
        {
            CrossTheRiverData.Trace(tag, $"Drift.....动力学移动..结束.......{root.Name}.....parent={root.Parent.Name}.....targetPosi={targetPos}");
            endEvrnt?.Invoke();
            dragIsEnd = true;
        });
    }

    public override void PosiShock(Vector3 force, bool endIsPlayAudio, Action endEvrnt) =>
        Drift(Capped(force, HardestPush), endIsPlayAudio, endEvrnt);

    public override void ClickEffect(bool isPlayAudio, UiRect effect, float duration)
    {
        if (root == null) return;
        CrossTheRiverAssetManage.ShowTouch(effect, root);
        if (isPlayAudio) MusicPool.PlayMusic(MusicPool.GetMusicKey(data.rhythmKey), data.beatRenderArr, 1, true, null);
    }
}
