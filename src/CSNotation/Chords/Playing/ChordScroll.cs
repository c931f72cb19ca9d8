/*
 * Shows a lesson's chords in a row that can be dragged, and marks on the selected one what the ear
 * hears. Show builds the row and tunes the ear. Taps and selection events then go through
 * setCurrentIndex, which lights the cell, tells the index callback and gives the chord's frets to
 * the ear; verdicts come back to setChordStatus, which reports and draws them. Recordings take
 * another path: PlaybackData and Move set marks and scroll position straight from the recorded
 * events. These paths share currentChordIndex.
 */
using System.Collections;
using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>The chords of a lesson beside its film. The one that is selected shows how it is being played.</summary>
public sealed class ChordScroll : ResourceView, IBITResourceChordObject, IChordStrip
{
    const int left = 8, DefaultRecognizeMode = 2;
    const float ScrollWLimit = 561, chordPadding = 20, GlideStep = 0.01f;

    /// <summary>The one that was started last.</summary>
    public static ChordScroll instance { get; private set; }

    [TemplateField] SceneObject viewObj, ContentObj, coverObj;
    [TemplateField] Image background;
    [TemplateField] ScrollView scrollRect;

    ChordEar ear;
    ScrollReplay replay;
    int recongnizeMode = DefaultRecognizeMode;
    onChordDataCallBack chordDataCallback;
    onSetIndexCallBack setIndexCallback;
    onScrollCallBack scrollCallback;
    onRecognizeClickCallback recognizeClickCallback;

    [NotCopied] public ChordRow Row { get; private set; }
    /// <summary>-1 while none is selected.</summary>
    public int currentChordIndex { get; private set; } = -1;

    protected override ResourceType BarKind => ResourceType.ResourceType_Chord;
    /// <summary>How far the content can move.</summary>
    float Overhang => Row.Content.Size.x - Rect.Size.x;

    public static ChordScroll Create() => Make<ChordScroll>("Prefabs/Chords/ChordScroll");

    protected override void OnCreated()
    {
        Row = new ChordRow(ContentObj);
        ear = new ChordEar(setChordStatus);
        replay = new ScrollReplay(part => Row.Offset = part * Overhang);
        scrollRect.Changed.Add(at => scrollCallback?.Invoke(this, at.x, at.y));
        ClickListener.Get(viewObj).onClickCarryEventData = onScrollClick;
        showBackgroud(false);
    }

    protected override void OnFirstFrame() => instance = this;
    protected override void OnFrame() => replay.Step();
    protected override void OnDestroyed() => ear.Close();

    public void showBackgroud(bool isShown) => background.Enabled = isShown;

    // Coming and going

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        bool isSame = _curBITResource?.id == bitResource.id;
        base.Show(parent, bitResource, mode);
        DropWaits();
        if (isSame)
        {
            // The cells stay and lose their highlight and marks at once; resetIndex follows 0.2
            // seconds later and also tells the index callback. A selection before then cancels it
            // through DropWaits.
            clearHighLight();
            Row.clearFlag();
            After(0.2f, resetIndex);
        }
        else
        {
            Row.clearChord();
            currentChordIndex = -1;
            if (bitResource.data is ChordGroupData group)
            {
                ear.Tune(group);
                addChords(group.type, group.chordInforArr);
            }
        }
        if (coverObj != null) coverObj.Active = mode == BITShowMode.BITShowMode_Master;
        // In any other mode the ear stays as it was. Of these three, a branch alone listens.
        if (mode is BITShowMode.BITShowMode_Branch or BITShowMode.BITShowMode_Master or BITShowMode.BITShowMode_Record)
            setRecognizeEnable(mode == BITShowMode.BITShowMode_Branch);
    }

    void addChords(int type, ChordInfor[] chords)
    {
        if (chords is not { Length: > 0 }) return;
        Row.Build(type, chords, node =>
        {
            node.setStatusShowMode(1);
            ClickListener.Get(node.chordGameObj).onClick = onItemClick;
        });
        autoLayout();
        setChordFre();
    }

    void autoLayout()
    {
        int vertical = (int)((Rect.Size.y - Row[0].chordGameObj.Rect.Size.y) / 2);
        Row.setLayout(left, left, vertical, vertical, chordPadding);
        // Comes after setLayout, since OffsetOf uses the spacing set there. Three chords need 3 *
        // 184 + 2 * 8 = 568, so the strip stops at 561 and its content can be moved by 7; two need
        // 384 and fit.
        float needed = Row.OffsetOf(Row.chordCount) + 2 * left;
        Object.setContentSizeX(MathF.Min(needed, ScrollWLimit));
        ContentObj.setContentSizeX(needed);
    }

    public override void Hidden()
    {
        // Reset even when the strip is already hidden; the rest is for a visible one.
        recongnizeMode = DefaultRecognizeMode;
        if (!Object.Active) return;
        BLEHelper.instance.TurnOffAllLight();
        base.Hidden();
        setRecognizeEnable(false);
    }

    public void registerChordDataCallback(onChordDataCallBack callback) => chordDataCallback = callback;
    public void registerSetIndexCallback(onSetIndexCallBack callback) => setIndexCallback = callback;
    public void registerScrollCallback(onScrollCallBack callback) => scrollCallback = callback;

    public override void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    {
        base.registerOpreateCallback(oprateObj, itemOperate, callback, callback1);
        if (itemOperate != null) ClickListener.Get(itemOperate.recognizeObj).onClick = onRecognizeClick;
        recognizeClickCallback = callback1;
    }

    public void onRecognizeClick(SceneObject button)
    {
        // The tip does not end the click: the callback is told either way.
        if (currentChordIndex < 0) Tipsmanager.ShowTips(TipType.TipType_none, Object, "未选中一个和弦");
        recognizeClickCallback?.Invoke(this, ResourceType.ResourceType_Chord, recongnizeMode);
    }

    // Selecting

    public void onItemClick(SceneObject cell)
    {
        // The index is read from the cell's name, which ChordRow.Build sets: "Chord3" is cell 3.
        // Naming the cells differently there would break the taps here.
        if (int.TryParse(cell.Name.AsSpan("Chord".Length), out int index) && Row[index] != null) setCurrentIndex(index, -1);
    }

    /// <summary>A tap above or below a cell means that cell.</summary>
    public void onScrollClick(SceneObject view, PointerEvent tap)
    {
        if (!UiSpace.ScreenToLocal(Row.Content, tap.Position, tap.PressCamera, out Vector2 at)) return;
        // A cell and its gap take 184. A tap at x 200 gives (200 - 8) / 184, so cell 1, 8 from its
        // left edge. At 180 it gives cell 0, but 172 from the edge and so beyond the cell's 164:
        // the tap fell in the gap and selects nothing.
        int index = (int)MathF.Floor((at.x - left) / Row.OffsetOf(1));
        if (Row[index] != null && at.x - left - Row.OffsetOf(index) <= ChordRow.chordW) setCurrentIndex(index, -1);
    }

    // What lies over the strip hands its drags on.
    public void onbeginDrag(PointerEvent drag) => scrollRect.OnBeginDrag(drag);
    public void OnDrag0(PointerEvent drag) => scrollRect.OnDrag(drag);
    public void onEndDrag(PointerEvent drag) => scrollRect.OnEndDrag(drag);

    /// <summary>The selected chord once more selects none.</summary>
    /// <param name="status">Only one below 0 selects.</param>
    public void setCurrentIndex(int index, int status)
    {
        if (status >= 0) return;
        // Show's delayed reset would otherwise undo this selection.
        DropWaits(resetIndex);
        if (index == currentChordIndex || index < 0)
        {
            // This sets currentChordIndex to -1, so the callback below reports -1 for a
            // deselection.
            clearHighLight();
            Row.clearAlpha();
            Row.clearStatusFlag();
            BLEHelper.instance.TurnOffAllLight();
        }
        else
        {
            currentChordIndex = index;
            Row.HighlightOnly(index);
            Row.DimAllBut(index);
        }
        setIndexCallback?.Invoke(this, currentChordIndex, -1);
        setChordFre();
    }

    public void resetIndex() => setCurrentIndex(-1, -1);

    public void clearHighLight()
    {
        currentChordIndex = -1;
        Row.HighlightOnly(-1);
    }

    public void resetUI()
    {
        Row.clearFlag();
        resetIndex();
    }

    // Listening

    void setChordFre()
    {
        // With none selected the ear is given the first chord, though setChordStatus then drops
        // the verdicts. An empty row changes nothing.
        if (Row[Math.Max(0, currentChordIndex)] is { } node) ear.Expect(node.Frets);
    }

    public void setRecognizeEnable(bool enable)
    {
        ear.Switch(enable);
        // A practice in between has left the ear with its own chord.
        if (enable) setChordFre();
    }

    /// <summary>These two switch the analysis alone; whether its verdicts are taken stays as it is.</summary>
    public void startRecognize() => AudioProcess.enableChordCal(true);
    public void stopRecognize() => AudioProcess.enableChordCal(false);

    public void setRecognizeMode(int mode)
    {
        recongnizeMode = mode;
        Row.clearFlag();
    }

    /// <summary>Judges what another ear has heard.</summary>
    public static void audioCallBackWithValidLocal(int[] statusArr, float[] freArr, int status, int count, int validStatus)
    {
        if (instance != null) instance.ear.Take(statusArr, freArr, status, count, validStatus);
    }

    public void setChordStatus(ChordVerdict verdict)
    {
        if (Row[currentChordIndex] is not { } node || verdict.StatusArr == null || !Object.Active) return;
        // Status 0 is drawn but not reported. The two -1 take the places where ChordPractice
        // passes its counts of run-throughs.
        if (verdict.Status != 0)
            chordDataCallback?.Invoke(this, verdict.Status, verdict.StatusArr, verdict.FreArr,
                verdict.ValidStatus, currentChordIndex, "", -1, -1, 0, null);
        ear.ShowOn(node, verdict with { ValidStatus = 0 }, true);
    }

    /// <summary>What a pupil elsewhere has played.</summary>
    public void setChordData(PracticeChordData data, int mode)
    {
        // Set even if nothing is drawn, so that a later updateChordStatus meets the same cell; Row
        // ignores an index it has no cell for.
        currentChordIndex = data.index;
        if (data.statusArr != null && Object.Active) Row[data.index]?.setChordStatus(data.status, mode);
    }

    public void clearChordData(int index) => Row[index]?.clearChordStatus();
    public void updateChordStatus(int status) => Row[currentChordIndex]?.updateChordStatus(status);

    // The lesson's events

    public override void DoEvent(BITEvent bitEvent, int curTime)
    {
        // beatIndex goes in as the status, so an event with 0 or more selects nothing.
        if (bitEvent.obj is BITEvent_SetIndex selection && Object.Active) setCurrentIndex(selection.index, selection.beatIndex);
        if (bitEvent.obj is not BITEvent_SetRecognize recognition) return;
        setRecognizeEnable(recognition.isTurn == 1);
        Row.clearFlag();
    }

    public override void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay)
    {
        if (!Object.Active || isPlay || bitEvent.obj is not BITEvent_ChordData recorded) return;
        // Each entry's time counts from the one before. From 1000, entries of 200 and 300 fall at
        // 1200 and 1500; at curTime 1300 the first alone is set. A negative curTime sets them all.
        int time = bitEvent.absoluteTime;
        foreach (BITEventData_ChordData entry in recorded.children ?? [])
        {
            time += entry.time;
            if (curTime >= 0 && time > curTime) break;
            currentChordIndex = entry.index;
            Row[entry.index]?.setChordStatus(entry.status1, 1);
        }
    }

    public override void Move(BITEvent bitEvent, int curTime, bool isPlay)
    {
        if (!Object.Active || bitEvent.obj is not BITEvent_Scroll scroll) return;
        // Standing still, the row jumps to where the recorded scroll had got by curTime, and a
        // negative time means its end. Playing, replay.Step carries it on from curTime, or a
        // routine plays it if the time is negative.
        if (!isPlay)
            Row.Offset = Overhang * ScrollReplay.ProgressAt(scroll.children, bitEvent.absoluteTime, curTime < 0 ? int.MaxValue : curTime);
        else if (curTime >= 0) replay.Start(scroll.children, bitEvent.absoluteTime, curTime);
        else
        {
            StopAllRoutines();
            StartRoutine(replay.doScrollMove(scroll.children));
        }
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused) => replay.Stop();

    public void smoothScrollTo(int index)
    {
        // Capped at Overhang so that the last cells do not pull the content past its end.
        if (Row[index] != null) StartRoutine(Glide(MathF.Min(Row.OffsetOf(index), Overhang)));
    }

    IEnumerator Glide(float distance)
    {
        // The bound lies one step past 1 because the added hundredths may sum to slightly less
        // than 1; Min then makes the last offset exactly distance. It takes about a hundred
        // frames, starting from offset 0.
        for (float part = 0; part < 1 + GlideStep; part += GlideStep)
        {
            Row.Offset = distance * MathF.Min(part, 1);
            yield return Wait.NextFrame;
        }
    }
}
