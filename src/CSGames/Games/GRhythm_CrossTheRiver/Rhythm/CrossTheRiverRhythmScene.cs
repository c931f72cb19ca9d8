using static CrossTheRiver.CrossTheRiverBox;
using static CrossTheRiver.CrossTheRiverData;

namespace CrossTheRiver;

/// <summary>Boxes of rhythms are thrown into the water, and must float in the order of the score.</summary>
public sealed class CrossTheRiverRhythmScene(GRhythm_CrossTheRiver employer, JsonNode jsonNode, int sceneIndex)
    : CrossTheRiverScene(employer, jsonNode, sceneIndex)
{
    /// <summary>Between these heights of the world a box floats.</summary>
    public static float crossTheRiver_boxHighMin, crossTheRiver_boxHighMax;

    public RhythmData[] rhythmDataArr;
    /// <summary>The same wrong order is not answered twice.</summary>
    string lastBoxOrder;

    static CrossTheRiverRhythmBox[] FromLeftToRight => [.. boxList.Cast<CrossTheRiverRhythmBox>().OrderBy(box => box.root.Position.x)];

    public override int GetBoxNumber()
    {
        rhythmDataArr = RhythmUtils.GetRhythmGroup(data.beatRenderArr, boxMaxNumber, out data.useBgtTime, out int units);
        float size = Math.Clamp(RiverWidth / (units * 1.3f), 30, screenWidth / 1334 * 120);
        // Many boxes of the least height would not fit between the banks.
        SetBoxSize(new(MathF.Min(size, RiverWidth / (units * 1.15f)), size));
        return units;
    }

    protected override void ResetBoxBg() => CrossTheRiverRhythmBoxBg.ResetBoxBg(this);
    public override void RefreshAllBoxPos() => CrossTheRiverRhythmBox.PackColumn();

    protected override void ResetBoxes(Action done)
    {
        CrossTheRiverRhythmBox.ResetBox2(this);
        done();
    }

    public override void GamePlay()
    {
        base.GamePlay();
        if (o_gameState != EGameState.e05_userDragBox) return;
        crossTheRiver_boxHighMin = o_boxBgStartPos.y - boxDefRadiusSize.y;
        crossTheRiver_boxHighMax = o_boxBgStartPos.y + boxDefRadiusSize.y;
    }

    public override bool CheckBoxIsDragEnd(bool isHasTipsEffect)
    {
        if (!AreAllBoxesOut) return false;
        CrossTheRiverRhythmBox[] boxes = FromLeftToRight;
        string order = "";
        bool isRight = true;
        for (int k = 0; k < boxes.Length && isRight; k++)
        {
            order += "__" + boxes[k].index;
            if (!HasSettled(boxes[k])) return false;
            isRight = boxes[k].data == rhythmDataArr[k];
            if (!isRight) Report($"CheckBoxIsDragEnd.........rhythmKey !=.  {rhythmDataArr[k]} != {boxes[k].data}");
        }
        if (isHasTipsEffect && order != lastBoxOrder)
        {
            lastBoxOrder = order;
            SuccessOrFailTips(isRight, employer.role.root.Position, this);
        }
        return isRight && Solve();
    }

    static bool HasSettled(CrossTheRiverBox box)
    {
        (float y, float low, float high) = (box.root.Position.y, crossTheRiver_boxHighMin, crossTheRiver_boxHighMax);
        bool isLevel = y >= low && y <= high;
        if (!isLevel) Report($"CheckBoxIsDragEnd..盒子高度必须与水面齐平...........{box.root.Name}...{y}......highMin={low}.....highMax={high}");
        else if (!box.dragIsEnd) Report($"CheckBoxIsDragEnd..必须拖动完成...........{box.root.Name}...dragIsEnd=false");
        return isLevel && box.dragIsEnd;
    }

    public override bool GetRoleJumpBoxData(ref CrossTheRiverRole.JumpBoxData jump)
    {
        jump.boxTotal = boxList.Count;
        if (IsPastLastBox(jump)) return true;
        (jump.isFollowBoxShock, jump.nextJumpDuration) = (false, 0);
        jump.jumpMaxLHigh = boxDefLSize.y * 1.7f;
        jump.boxPosiShock = new(0, -8);
        jump._box = FromLeftToRight[jump._jumpIndex];
        jump.targetLPos = jump._box.root.LocalPosition + Vector3.up * (boxDefLSize.y / 2);
        jump.boxBg = CrossTheRiverBoxBg.boxBgListDic[jump._jumpIndex][0];
        jump.nextJumpTime = rhythmDataArr[jump._jumpIndex].beatRenderArr.Sum(beat => beat.beatTime);
        return false;
    }
}
