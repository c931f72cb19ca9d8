/*
 * Runs a note box from the tray to the staff. ResetBox builds the boxes and the world positions of
 * the tray slots, which PackTray later uses to close gaps, so it has to run first. When the finger
 * lifts, ChoosePlace picks a place and the box shakes into it, swapping with a box that is already
 * there, or it returns to the tray. Landing on a place and being trodden on share one coroutine,
 * which a newer move of the same box cancels through the move id.
 */
using System.Collections;
using com.quorble.BGT.structs;
using CSGames;
using static CrossTheRiver.CrossTheRiverData;

namespace CrossTheRiver;

/// <summary>One note, which waits in the tray and shakes into its place on the staff.</summary>
public sealed class CrossTheRiverPitchBox : CrossTheRiverBox
{
    const string tag = "CrossTheRiverPitchBox";
    /// <summary>World units a second.</summary>
    const float TraySpeed = 10, ShakeSpeed = 8;
    /// <summary>Of a box's width, so that three letters fit on it.</summary>
    const float LetterPart = 0.46f;
    /// <summary>The slots of the tray in the world, the lowest first.</summary>
    static Vector3[] boxInitPosArr;

    public int[] pitchArr, dynamicArr;
    public int numbered;

    public static void ResetBox(CrossTheRiverPitchScene scene)
    {
        GRhythm_CrossTheRiver game = scene.employer;
        UiRect tray = game.m_selectBottom;
        List<CrossTheRiverPitchBox> order = [.. scene.Notes.Select(note => GetNewObj(scene, note.index, note.index2, note.beat))];
        // The tray is sized and moved back before the slots are worked out, because they are
        // measured from its position.
        tray.SizeDelta = tray.SizeDelta with { y = boxDefLSize.x * 1.2f * order.Count + game.m_selectBottomDefSize.y };
        tray.AnchoredPosition = Vector2.zero;
        ResetBoxOrderList(order);
        // Slots lie 1.2, 3.6, 6 and so on box radii above the tray's position.
        boxInitPosArr = [.. order.Select((_, i) => tray.Position + Vector3.up * (boxDefRadiusSize.y * (1.2f + 2.4f * i)))];
        foreach ((int i, CrossTheRiverPitchBox box) in order.Index())
        {
            Vector3 slot = box.root.Position = boxInitPosArr[i];
            Report($"设置box位置........i1={i}.......index={box.index}.......index2={box.index2}.........pos={slot}.......{box.root.LocalPosition}");
        }
        // Without boxes there is nothing to drag, so closing the alert is what lets the scene go
        // on.
        if (order.Count == 0) NativeBridgeHelper.ShowAlert("游戏提示", "这个游戏数据全是休止符,没有音高数据", "确定", "", _ => scene.CrossWithoutBoxes());
        PackTray();
    }

    static CrossTheRiverPitchBox GetNewObj(CrossTheRiverPitchScene scene, int index, int index2, BeatRender beat)
    {
        // The name also decides the octave below: pitch 60 as do (1) gives 66 / 12 - 5 = 0, but as
        // ti (7), a b sharp, 54 / 12 - 5 = -1.
        int name = scene.NameOf(beat, index2);
        // As it is written: b sharp sounds in the next octave, and c flat in the one before.
        int octave = (beat.pitchArr[index2] + 8 - 2 * name) / 12 - 5;
        var box = new CrossTheRiverPitchBox
        {
            isAddRigidbody2D = false,
            numbered = name,
            pitchArr = [beat.pitchArr[index2]],
            dynamicArr = [beat.dynamicArr[index2]],
        };
        box._Init(CrossTheRiverAssetManage.m_boxPrefab.CopyUnder(scene.employer.m_selectBottom), scene, index, index2);
        Sprite picture = CrossTheRiverAssetManage.GetSprete($"pitch_octave_{octave}_{name}_png");
        // Without a picture for this octave and name, the box keeps its background and shows the
        // name as text instead.
        if (picture != null) box.m_bg.Sprite = picture;
        box.m_icon.Object.Active = false;
        box.m_text.Object.Active = picture == null;
        box.m_text.Value = BgtExtend.pitchNameArr[name];
        box.m_text.Size = Math.Min(box.m_text.Size, (int)(boxDefLSize.x * LetterPart));
        return box;
    }

    /// <summary>
    /// Gives the i-th waiting box the i-th slot, so the rest move down when one has left. A box
    /// that is already near its slot is put there at once.
    /// </summary>
    public static void PackTray()
    {
        foreach ((int i, CrossTheRiverPitchBox box) in Waiting<CrossTheRiverPitchBox>().Index())
        {
            Vector3 slot = boxInitPosArr[i];
            if (Vector3.Distance(box.root.Position, slot) < InSlot) box.EndMove(slot);
            else box.MoveTo(slot, TraySpeed, () => box.EndMove(slot));
        }
    }

    /// <summary>
    /// Finishes a move to the tray, and puts the box back under it, since a shake moves boxes under
    /// m_work.
    /// </summary>
    void EndMove(Vector3 slot)
    {
        Rest(slot);
        m_baffle.Object.Active = true;
        root.SetParent(_scene.employer.m_selectBottom, true);
    }

    public override void ReturnStartPosi()
    {
        cugui.isDisableEvent = true;
        base.ReturnStartPosi();
    }

    /// <summary>
    /// Drops the box where the finger lifts. A box without a place in reach goes back to the tray
    /// with an error sound.
    /// </summary>
    protected override void _fingerDragliftEvent(Vector3 fingerPressPos, Vector3 currPos)
    {
        root.Position = currPos;
        CrossTheRiverBoxBg choice = ChoosePlace(currPos), previous = o_boxBg;
        if (choice == null)
        {
            ReturnStartPosi();
            MusicPool.PlayMusic("effect_errorTips", 1, 0, false, null);
            return;
        }
        isDragged = true;
        // Freed before the occupant is looked up, so a box dropped on its own place finds it empty
        // and does not swap with itself.
        if (previous != null) previous.o_box = null;
        if (choice.o_box is CrossTheRiverPitchBox occupant)
        {
            // A swap. previous is not null here, because ChoosePlace offers a box from the tray
            // free places only.
            occupant.Occupy(previous);
            // The scene's check waits until dragIsEnd is true for all boxes, so it cannot judge
            // while the occupant is still moving.
            occupant.dragIsEnd = false;
            occupant.SetToTargetPosi(previous.root.Position, false, null);
        }
        Occupy(choice);
        SetToTargetPosi(choice.root.Position, true, null);
    }

    /// <summary>From the tray a box goes only onto a free place of its name; from a place onto any other.</summary>
    CrossTheRiverBoxBg ChoosePlace(Vector2 at)
    {
        CrossTheRiverBoxBg choice = null;
        // The reach: a place must be nearer than two box radii. On a tie the first one found
        // stays.
        float best = 2 * boxDefRadiusSize.x;
        foreach (CrossTheRiverPitchBoxBg place in CrossTheRiverBoxBg.boxBgList.Cast<CrossTheRiverPitchBoxBg>())
        {
            if (o_boxBg == null && (place.o_box != null || place.numbered != numbered)) continue;
            Vector3 there = place.root.Position;
            float distance = Vector2.Distance(at, there);
            Platform.Log(LogKind.Log,
                $"位置检查..............{this}={at}......{place}={there}...distance={distance}..{best}...........{numbered}....{place.numbered}");
            if (distance < best) (choice, best) = (place, distance);
        }
        return choice;
    }

    /// <summary>
    /// Shakes the box into a place. If another move takes over, neither endEvrnt nor dragIsEnd =
    /// true is reached here.
    /// </summary>
    public override void SetToTargetPosi(Vector3 targetPos, bool endIsPlayAudio, Action endEvrnt)
    {
        if (root == null) return;
        root.SetParent(_scene.m_work, true);
        Trace(tag, $"IUpdateToTargetPosi.....动力学移动.. 开始.........{root.Name}.....parent={root.Parent.Name}......targetPosi={targetPos}");
        // The way still to go is the force, so a box from further off swings wider and more often.
        Shake(targetPos, targetPos - root.Position, () =>
        {
            ClickEffect(endIsPlayAudio, null, 1.5f);
            endEvrnt?.Invoke();
            dragIsEnd = true;
        });
    }

    /// <summary>
    /// Shakes the box about the spot where it stands, so it ends where it began.
    /// </summary>
    public override void PosiShock(Vector3 force, bool endIsPlayAudio, Action endEvrnt)
    {
        if (root == null) return;
        Trace(tag, $"PosiShock.....角色踩踏方块.........{root.Name}.........parent={root.Parent.Name}.....force={force}.");
        m_effect.Active = true;
        Shake(root.Position, force, endEvrnt);
    }

    /// <summary>
    /// The new move id makes a shake that is still running on this box stop at its next check.
    /// </summary>
    void Shake(Vector2 target, Vector2 force, Action end) =>
        root.StartRoutine(IUpdateToTargetPosi(CTransform.ResetMoveId(root), target, SetMoveData(force), end));

    /// <summary>The turning points of a shake, seen from where it ends: beyond and before in turn, ever nearer.</summary>
    static Vector2[] SetMoveData(Vector2 force)
    {
        (int count, float reach) = force.Length switch { > 5 => (8, 0.5f), > 2 => (6, 0.35f), _ => (4, 0.2f) };
        // A force of length 1 gives 4 points at 0.2, -0.16, 0.133 and -0.114 along its direction.
        return [.. Enumerable.Range(0, count).Select(i => force.Normalized * (reach * count / (count + i) * (i % 2 == 0 ? 1 : -1)))];
    }

    /// <summary>
    /// Moves in a straight line from one turning point to the next, then lands exactly on the
    /// target and calls end.
    /// </summary>
    IEnumerator IUpdateToTargetPosi(int id, Vector2 target, Vector2[] offsets, Action end)
    {
        for (int next = 0; ;)
        {
            Vector2 left = target + offsets[next] - (Vector2)root.Position;
            if (left.Length < 0.005f) break;
            // The box travels along the offset, so what is left points the same way until the
            // turning point is passed, and then the opposite way.
            bool hasPassed = Vector3.Angle(left, offsets[next]) > 5;
            // Snapping to the point keeps a long frame from carrying the box off its line.
            if (hasPassed) root.Position = target + offsets[next++];
            if (next == offsets.Length) break;
            root.Position += (Vector3)(offsets[next].Normalized * (ShakeSpeed * Time.Delta));
            yield return null;
            // A newer move owns the box now, so this one leaves without touching its position or
            // calling end.
            if (!IsStillMoving(id, "id不相等...........", isAlwaysTold: true)) yield break;
        }
        root.Position = target;
        // The box takes events again only while the user may drag.
        cugui.isDisableEvent = _scene.o_gameState != EGameState.e05_userDragBox;
        end?.Invoke();
    }

    public override void ClickEffect(bool isPlayAudio, UiRect effect, float duration)
    {
        if (root == null) return;
        CrossTheRiverAssetManage.ShowTouch(effect, root);
        if (isPlayAudio) midiToolbox_playNode(pitchArr, dynamicArr, 0, duration);
    }
}
