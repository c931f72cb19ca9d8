using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;
using static CSNotation.ScorePracticeData.ChordGameType;

namespace CSNotation;

/// <summary>
/// The chords of a level in a row. It steps on whenever one was heard, or moves to the beat and has each judged at its line.
/// </summary>
public sealed class ChordScrollViewMgr : Component
{
    const int Cells = 6, BeatsPerChord = 4;
    const float SlideTime = 0.5f;
    /// <summary>Seconds before and after the line in which a chord is judged.</summary>
    const float WindowOpens = 0.0256f, WindowCloses = 1.024f;

    [TemplateField] ScorePracticeHandCtr hand;
    [TemplateField] UiRect contentTrans, lineContentTrans, anchorTrans;
    [TemplateField] SceneObject line;
    [TemplateField] ScrollView scrollRect;

    /// <summary>A chord's cell is the one at its index modulo their number.</summary>
    readonly (ChordNode Node, int Index)[] cells = new (ChordNode, int)[Cells];
    readonly HashSet<int> realBeatDic = [];
    ChordData[] chords = [];
    float currentTime, leftMargin, scaleItem = 1.5f;
    bool beginMove, isCanMove;
    ChordNode checkItem;

    /// <summary>The chord that is asked for, or comes next.</summary>
    public int currentCheckIndex { get; private set; }
    /// <summary>A stepping row waits for its chord.</summary>
    public bool isCheckIng { get; private set; }
    /// <summary>On a moving row: 1 while the chord comes up to the line, 2 just after, 0 when none is near.</summary>
    public int auCheckStatus { get; private set; }

    static ScorePracticeData Data => ScorePracticeData.Instance;
    static float Speed => Data.itemWigth * Data.tapo / (60f * BeatsPerChord);
    float Offset => -contentTrans.AnchoredPosition.x;

    public string NameOf(int index) => chords[index].chordName;

    public void SetScaleItem(float factor)
    {
        scaleItem = factor;
        foreach ((ChordNode node, _) in cells)
            if (node != null) node.chordGameObj.Rect.LocalScale = Vector3.one * factor;
    }

    public void Init(Dictionary<int, ChordData> beatDic)
    {
        Tween.Kill(contentTrans);
        foreach ((ChordNode node, _) in cells) node?.chordGameObj.destroy();
        Array.Clear(cells);
        realBeatDic.Clear();
        (currentCheckIndex, currentTime, beginMove, isCheckIng, isCanMove) = (0, 0, false, false, Data.isAutoMove == 1);
        CheckOver();
        PracticeGamePanel.instance.setRecgnize(false);
        contentTrans.Object.setPositionX(0);
        chords = [.. beatDic?.Values.AsEnumerable() ?? []];
        if (chords.Length == 0)
        {
            CLog.E(nameof(ChordScrollViewMgr), "has no cordinfo!!!!!!!");
            return;
        }
        Data.totalChord = chords.Length;
        leftMargin = Data.leftPadding + (Data.isAutoMove == 1 ? anchorTrans.AnchoredPosition.x : 0);
        contentTrans.Object.setContentSizeX(leftMargin + chords.Length * Data.itemWigth + Data.rightPadding);
        if (Data.isCanDrag == 1) BeginDrag();
        else StopDrag();
        line.Active = Data.hasRhythmLine == 1;
        lineContentTrans.Object.FillWith(Cells * 2, (tick, i) =>
        {
            tick.setPositionX(i * Data.itemWigth / 2f);
            tick.setContentSizeY(i % 2 == 0 ? 30 : 15);
        });
        Pose(0);
        if (Data.currentGameType is SimpleTests or TimeTrial) ScrollToIndex(0);
    }

    protected override void OnFrame()
    {
        if (beginMove) AutoScrollContent();
        int first = Math.Max(0, (int)((Offset - leftMargin) / Data.itemWigth));
        for (int i = first; i < Math.Min(chords.Length, first + Cells - 1); i++) GetChordNodeByIndex(i);
        // The first tick belongs to the first chord; later ones come round again.
        float firstTick = leftMargin - Offset;
        lineContentTrans.Object.setPositionX(firstTick > 0 ? firstTick : firstTick % Data.itemWigth - Data.itemWigth);
    }

    public ChordNode GetChordNodeByIndex(int index)
    {
        ref (ChordNode Node, int Index) cell = ref cells[index % Cells];
        if (cell.Node != null && cell.Index == index) return cell.Node;
        ChordInfor chord = InforOf(index);
        if (cell.Node == null) cell.Node = ChordNode.Make(contentTrans, chord.fretArr.Length == 6 ? 0 : 1, chord);
        else cell.Node.updateChordUI(chord);
        cell.Index = index;
        cell.Node.clearStatus(1);
        cell.Node.setWrong(0);
        cell.Node.setHighLight(false);
        if (Data.isOnlyName == 1) cell.Node.showChordMode(ChordNode.ChordMode.OnlyName);
        UiRect place = cell.Node.chordGameObj.Rect;
        (place.AnchorMin, place.AnchorMax, place.Pivot) = (new Vector2(0, 0.5f), new Vector2(0, 0.5f), new Vector2(0.5f, 0.5f));
        (place.AnchoredPosition, place.LocalScale) = (new Vector2(leftMargin + index * Data.itemWigth, 0), Vector3.one * scaleItem);
        return cell.Node;
    }

    ChordInfor InforOf(int index) =>
        new() { name = chords[index].chordName, fretArr = chords[index].freArr, fingerArr = chords[index].fingerArr };

    void Pose(int index)
    {
        if (index < chords.Length) hand.SetFinger(InforOf(index));
    }

    /// <summary>Lets a finger push the row, which springs back over its ends.</summary>
    public void BeginDrag() => (scrollRect.Horizontal, scrollRect.Movement) = (true, ScrollMovement.Elastic);
    public void StopDrag() => (scrollRect.Horizontal, scrollRect.Movement) = (false, ScrollMovement.Unrestricted);

    // Stepping

    /// <summary>After the last chord a round is complete.</summary>
    public void Advance()
    {
        GetChordNodeByIndex(currentCheckIndex).setHighLight(false);
        isCheckIng = false;
        currentCheckIndex = (currentCheckIndex + 1) % chords.Length;
        if (currentCheckIndex == 0) Data.currentTimes++;
        Pose(currentCheckIndex);
        ScrollToIndex(currentCheckIndex);
    }

    void ScrollToIndex(int index) => Tween.MoveAnchoredX(contentTrans, -index * Data.itemWigth, SlideTime).Snap().OnEnd(() =>
    {
        if (index == 0)
            foreach ((ChordNode played, _) in cells) played?.clearStatus(1);
        ChordNode node = GetChordNodeByIndex(index);
        node.setHighLight(true);
        isCheckIng = true;
        PracticeGamePanel.instance.setChordFret(node.Frets);
        PracticeGamePanel.instance.setRecgnize(true);
    });

    public void Stop()
    {
        Tween.Kill(contentTrans);
        beginMove = isCheckIng = false;
    }

    // Moving

    public void StartScrollView() => beginMove = Data.isAutoMove == 1;

    /// <summary>The end of the row does not end the level until <see cref="RePause"/>.</summary>
    public void Pause() => isCanMove = false;
    public void RePause() => isCanMove = true;

    /// <summary>A chord that is still at the line is asked for anew.</summary>
    public void CheckOver() => (checkItem, auCheckStatus) = (null, 0);

    /// <summary>False for a chord that has counted already.</summary>
    public bool MarkRecognised(int index) => realBeatDic.Add(index);

    void AutoScrollContent()
    {
        contentTrans.Object.setPositionX(-Speed * currentTime);
        if (currentCheckIndex < chords.Length) CheckItem();
        currentTime += Time.Delta;
        if (!isCanMove || Offset < contentTrans.Size.x - Rect.Size.x) return;
        Data.percent = realBeatDic.Count / (float)chords.Length;
        PracticeGamePanel.instance.EndLevel(realBeatDic.Count * 100 >= PracticeGamePanel.Goal.precision * chords.Length);
        ScrollToBegin();
        Rect.AnchoredPosition = new Vector2(0, -100);
    }

    void ScrollToBegin()
    {
        (currentTime, isCanMove) = (0, false);
        contentTrans.Object.setPositionX(0);
    }

    void CheckItem()
    {
        float late = currentTime - (Data.leftPadding + currentCheckIndex * Data.itemWigth) / Speed;
        if (late < -WindowOpens) return;
        ChordNode node = GetChordNodeByIndex(currentCheckIndex);
        if (late <= WindowCloses)
        {
            CheckItem(node, late < 0 ? 1 : 2);
            return;
        }
        CheckOver();
        if (!realBeatDic.Contains(currentCheckIndex)) node.setWrong(-1);
        currentCheckIndex++;
    }

    void CheckItem(ChordNode item, int status)
    {
        if (item != checkItem)
        {
            Pose(currentCheckIndex + 1);
            PracticeGamePanel.instance.SendBeatEvent(item, currentCheckIndex, 1);
        }
        (checkItem, auCheckStatus) = (item, status);
    }
}
