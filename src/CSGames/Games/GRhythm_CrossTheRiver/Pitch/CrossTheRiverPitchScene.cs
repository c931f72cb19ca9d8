using com.quorble.BGT.structs;
using static CrossTheRiver.CrossTheRiverBoxBg;

namespace CrossTheRiver;

/// <summary>The river is a short score; each of its notes wants a box of the same name from the tray.</summary>
public sealed class CrossTheRiverPitchScene(GRhythm_CrossTheRiver employer, JsonNode jsonNode, int sceneIndex)
    : CrossTheRiverScene(employer, jsonNode, sceneIndex)
{
    public UiRect m_clef;
    /// <summary>The score up to the beat that holds the last note with a box, rests included.</summary>
    public BeatRender[] usedBeats;

    /// <summary>The notes that get a box and a place.</summary>
    public IEnumerable<(int index, int index2, BeatRender beat)> Notes => usedBeats
        .SelectMany((beat, index) => Enumerable.Range(0, NoteCount(beat)).Select(index2 => (index, index2, beat)))
        .Take(CrossTheRiverData.boxMaxNumber);

    /// <summary>1 for do up to 7 for ti, as the staff has it.</summary>
    public int NameOf(BeatRender beat, int index2) =>
        NoteName.Of(beat, beat.noteRenderArr[index2], data.measureRenderArr[beat.measureRenderIndex].key, NameKind.Letter);

    public static int NoteCount(BeatRender beat) => beat.isEmpty == 1 ? 0 : beat.pitchArr?.Length ?? 0;

    public override void Init()
    {
        base.Init();
        m_clef = root.Part("m_clef");
        m_clef.Object.Active = false;
    }

    /// <summary>A note that is held on is one note, as long as all its beats.</summary>
    static BeatRender[] WithoutTies(BeatRender[] beats)
    {
        List<BeatRender> struck = [];
        for (int i = 0; i < beats.Length; i++)
        {
            if (i == 0 || !UtilTools.isTieBeatRender(beats[i], beats[i - 1])) struck.Add(beats[i]);
            else struck[^1] = struck[^1] with { beatTime = struck[^1].beatTime + beats[i].beatTime };
        }
        return [.. struck];
    }

    public override int GetBoxNumber()
    {
        data.beatRenderArr = WithoutTies(data.beatRenderArr);
        int count = 0, used = 0;
        while (used < data.beatRenderArr.Length && count < CrossTheRiverData.boxMaxNumber) count += NoteCount(data.beatRenderArr[used++]);
        usedBeats = data.beatRenderArr[..used];
        // The teacher does not wait for the rests behind the last note.
        int lastNote = Array.FindLastIndex(usedBeats, beat => NoteCount(beat) > 0);
        data.useBgtTime = usedBeats[..(lastNote + 1)].Sum(beat => beat.beatTime);
        SetBoxDefLHigh(Vector2.one * (RiverWidth / count), 1);
        return count;
    }

    /// <summary>The longer side is kept to what the tray can hold.</summary>
    /// <param name="ratio">Width to height.</param>
    public void SetBoxDefLHigh(Vector2 size, float ratio)
    {
        float tray = employer.m_selectBottom.Size.x;
        float side = Math.Clamp(ratio > 1 ? size.x : size.y, 0.35f * tray, 0.9f * tray);
        SetBoxSize(ratio > 1 ? new(side, side / ratio) : new(side * ratio, side));
    }

    protected override void ResetBoxBg() => CrossTheRiverPitchBoxBg.ResetBoxBg(this);
    public override void RefreshAllBoxPos() => CrossTheRiverPitchBox.PackTray();

    protected override void ResetBoxes(Action done) => employer.SelectBoxIsOpen(true, true, WhileCurrent(() =>
    {
        CrossTheRiverPitchBox.ResetBox(this);
        done();
    }));

    public override void GamePlay()
    {
        base.GamePlay();
        if (o_gameState == EGameState.e06_roleJump) CrossTheRiverPitchBoxBg.HideAllBoxBg();
    }

    public override bool CheckBoxIsDragEnd(bool isHasTipsEffect)
    {
        if (boxBgList.Count == 0) return false;
        // A box that is still on its way asks again when it has arrived.
        if (!AreAllBoxesOut || !CrossTheRiverBox.boxList.All(box => box.dragIsEnd)) return false;
        bool isRight = boxBgList.All(place => place.HasRightBox);
        if (isHasTipsEffect) SuccessOrFailTips(isRight, employer.role.root.Position, this);
        return isRight && Solve();
    }

    /// <summary>A score of rests alone has nothing to solve; the figure waits until the child has read that.</summary>
    public void CrossWithoutBoxes()
    {
        if (AreAllBoxesOut) Solve();
    }

    public override bool GetRoleJumpBoxData(ref CrossTheRiverRole.JumpBoxData jump)
    {
        jump.boxTotal = boxBgListDic.Keys.Append(0).Max() + 1;
        if (IsPastLastBox(jump)) return true;
        while (!boxBgListDic.ContainsKey(jump._jumpIndex)) jump._jumpIndex++;
        (jump.isFollowBoxShock, jump.nextJumpDuration) = (false, 0);
        jump.jumpMaxLHigh = CrossTheRiverBox.boxDefLSize.x * 1.7f;
        jump.boxPosiShock = new(0, -18);
        jump.boxBg = boxBgListDic[jump._jumpIndex].MaxBy(place => place.root.Position.y);
        jump._box = jump.boxBg.o_box;
        jump.nextJumpTime = usedBeats[jump._jumpIndex].beatTime;
        jump.targetLPos = jump._box.root.LocalPosition + Vector3.up * (jump._box.root.Size.y / 2);
        return false;
    }
}
