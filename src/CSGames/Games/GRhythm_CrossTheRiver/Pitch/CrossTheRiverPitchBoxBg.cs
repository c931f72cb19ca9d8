/*
 * Lays out the places on the staff that the pitch boxes are dragged to. ResetBoxBg measures the
 * score with GetDataRange, chooses a box size that fits both the height and the river, and creates
 * a place per note, with time giving x and the staff step giving y. It then moves the hints of
 * chords apart and, if the scene shows a staff, draws its lines to the same scale. The scene later
 * asks HasRightBox whether the names match.
 */
using com.quorble.BGT.structs;
using CSGames;
using static CrossTheRiver.CrossTheRiverData;

namespace CrossTheRiver;

/// <summary>The place of one note: along the river by its time, above it by its step on the staff.</summary>
public sealed class CrossTheRiverPitchBoxBg : CrossTheRiverBoxBg
{
    const string tag = "CrossTheRiverPitchBoxBg";
    /// <summary>
    /// Staff steps count from 0 on the bottom line to 8 on the top line. LeastSteps keeps boxes
    /// from growing huge when the notes span few steps.
    /// </summary>
    const int LeastSteps = 12, TopLine = 8;
    const float TipsRoom = 46;
    /// <summary>Above the highest note: its hint, and the count of scenes.</summary>
    const float TopRoom = 140;

    public int[] pitchArr, dynamicArr;
    /// <summary>The name that it asks for, 1 for do up to 7 for ti.</summary>
    public int numbered;

    /// <summary>
    /// Compares names only, so a box of the same name from another octave is right too.
    /// </summary>
    public override bool HasRightBox => o_box is CrossTheRiverPitchBox box && box.numbered == numbered;

    public static void ResetBoxBg(CrossTheRiverPitchScene scene)
    {
        BoxBgClear();
        // Checked after the old places are cleared and before GetDataRange, whose Min, Max and
        // Last would throw without notes.
        if (!scene.Notes.Any()) return;
        GetDataRange(scene, out int lineMin, out int lineMax, out float totalLen, out int subdiNumer);
        Vector3 start = scene.o_boxBgStartLPos;
        Sprite picture = CrossTheRiverAssetManage.GetSprete(CrossTheRiverAssetManage._pitchBoxBg);
        float ratio = picture.Pixels.width / picture.Pixels.height;
        float room = screenHeight / 2 - start.y;
        // A box is two steps high. With 480 of room and notes on steps 0 to 8, the smaller of 480
        // / 12 = 40 and 340 / 9 = 37.8 counts, so it is 75.6 high.
        float heightByStaff = 2 * MathF.Min(room / LeastSteps, (room - TopRoom) / (lineMax - lineMin + 1));
        float widthByTime = (scene.o_boxBgEndLPos.x - start.x) / totalLen / subdiNumer;
        float width = MathF.Min(ratio * heightByStaff, widthByTime);
        // The scene clamps this to what the tray can hold, so the spacing below is taken from
        // boxDefLSize and not from width.
        scene.SetBoxDefLHigh(new(width, width / ratio), ratio);

        float step = CrossTheRiverBox.boxDefLSize.y / 2, quarter = CrossTheRiverBox.boxDefLSize.x * subdiNumer;
        Report($"五线谱位置..........stavePacing={2 * step}.........posDefWide={quarter}");
        foreach ((int index, int index2, BeatRender beat) in scene.Notes)
        {
            // Rests take no room.
            float time = scene.usedBeats.Take(index).Where(before => CrossTheRiverPitchScene.NoteCount(before) > 0).Sum(LengthOf);
            // Even steps are lines and odd ones are spaces.
            int line = beat.noteRenderArr[index2].positionIndex;
            var place = new CrossTheRiverPitchBoxBg();
            // The half centres a place in its quarter: after two quarters it stands at 2.5 quarter
            // widths. The lowest note lies at the start height.
            place._Init(start + new Vector3(quarter * (time + 0.5f), step * (line - lineMin)), scene, index, index2);
            place.Init(beat, scene.NameOf(beat, index2), picture);
            // Below the staff, a note on an even step such as -2 has a ledger line through it.
            place.m_stave.Object.Active = scene.isShowStave && line < 0 && line % 2 == 0;
        }
        foreach (List<CrossTheRiverBoxBg> places in boxBgListDic.Values) SpreadTips(places);
        Report($"当前盒子数量....boxBgList.Count.....=={boxBgList.Count}");
        if (scene.isShowStave) DrawStave(scene, lineMin, step);
    }

    /// <summary>In a chord the lowest hint hangs below and those between lie on their places: above them is another note's place.</summary>
    static void SpreadTips(List<CrossTheRiverBoxBg> places)
    {
        CrossTheRiverPitchBoxBg[] chord = [.. places.Cast<CrossTheRiverPitchBoxBg>().OrderBy(place => place.root.LocalPosition.y)];
        // Stops before the highest note, whose hint stays where it was. A single note is therefore
        // left alone.
        for (int i = 0; i < chord.Length - 1; i++)
        {
            UiRect tips = chord[i].m_tips.Rect;
            float edge = i == 0 ? 0 : 0.5f;
            tips.AnchorMin = tips.AnchorMax = tips.Pivot = new(0.5f, edge);
            tips.AnchoredPosition = new(0, i == 0 ? -TipsRoom : 0);
        }
    }

    /// <summary>
    /// Takes the note value without its dots: a dotted quarter counts as 1, in the total as well as
    /// in the positions.
    /// </summary>
    static float LengthOf(BeatRender beat) => RhythmUtils.GetLength(beat.duration);

    static void GetDataRange(CrossTheRiverPitchScene scene, out int lineMin, out int lineMax, out float totalLen, out int subdiNumer)
    {
        BeatRender[] beats = scene.usedBeats;
        NoteRender[] notes = [.. beats.Where(beat => CrossTheRiverPitchScene.NoteCount(beat) > 0).SelectMany(beat => beat.noteRenderArr)];
        (lineMin, lineMax) = (notes.Min(note => note.positionIndex), notes.Max(note => note.positionIndex));
        totalLen = beats.Sum(LengthOf);
        // Box widths to a quarter, by the shortest beat: 1 for quarters, 2 for eighths, 3 for
        // sixteenths.
        subdiNumer = Math.Max(1, beats.Max(beat => RhythmUtils.GetIndex(beat.duration)) - 1);
        int[] pitches = [.. scene.Notes.Select(note => note.beat.pitchArr[note.index2])];
        int number = scene.Notes.Last().index;
        Platform.Log(LogKind.Log, $"GetDataRange...计算boxBg数据........{lineMin}__{lineMax}__number={number}............音高..{pitches.Min()}__{pitches.Max()}");
    }

    /// <summary>The five lines, and the ledger lines down to the lowest note.</summary>
    static void DrawStave(CrossTheRiverPitchScene scene, int lineMin, float stavePacing)
    {
        // The start height belongs to lineMin, so with a lowest step of -2 the bottom line lies
        // two steps above it. stavePacing is one step, half the gap between two lines.
        float bottomLine = scene.o_boxBgStartLPos.y - lineMin * stavePacing;
        UiRect clef = scene.m_clef;
        clef.Object.Active = true;
        clef.SetParent(scene.m_work, false);
        clef.SetFirst();
        clef.LocalPosition = new(clef.LocalPosition.x, bottomLine);
        clef.LocalScale = Vector3.one * (stavePacing * 10 / 219);
        clef.Get<BirdStaff>().Show(scene.data.measureRenderArr[0]);
        // Even steps only. A lowest step of -3 adds the line at -2, and a lowest step above 0
        // still gives the full five lines.
        for (int key = TopLine; key >= Math.Min(lineMin, 0); key -= 2)
        {
            UiRect template = key >= 0 ? CrossTheRiverAssetManage.m_pitchLinePrefab : CrossTheRiverAssetManage.m_pitchLine2Prefab;
            UiRect line = pitchLineDic[key] = template.CopyUnder(scene.m_work);
            line.Name = "pitchLine_" + key;
            line.SetFirst();
            line.LocalPosition = new(0, bottomLine + key * stavePacing);
        }
    }

    void Init(BeatRender beat, int name, Sprite picture)
    {
        (pitchArr, dynamicArr, numbered) = ([beat.pitchArr[index2]], [beat.dynamicArr[index2]], name);
        m_bg.Sprite = picture;
        m_tips.Value = BgtExtend.pitchNameArr[numbered];
        SetBgSizeDelta();
        Vector3 place = root.Position;
        Report(FormattableString.Invariant(
            $"BoxBg  Init........{root.Name}......numbered={numbered}..{m_tips.Value}...({place.x:F4}, {place.y:F4}, {place.z:F4})."));
    }

    /// <summary>
    /// Hides the backgrounds only; the places stay in the list, because the jumping figure still
    /// looks up its boxes through them.
    /// </summary>
    public static void HideAllBoxBg()
    {
        foreach (CrossTheRiverPitchBoxBg place in boxBgList.Cast<CrossTheRiverPitchBoxBg>()) place.m_bg.Object.Active = false;
    }

    public override void ClickEffect(UiRect effect, float duration)
    {
        if (root == null)
        {
            CLog.E(tag, "开始弹弹............ClickEffect.....boxbg...root==null");
            return;
        }
        CrossTheRiverAssetManage.ShowTouch(effect, root);
        midiToolbox_playNode(pitchArr, dynamicArr, 0, duration);
    }
}
