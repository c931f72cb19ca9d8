using com.quorble.BGT.structs;
using ObjectPool = com.quorble.common.ObjectPool;

namespace CSGames;

// The strip of beats, measures and syllables, and the plane that flies along it.
public sealed partial class CreativeMSPanel
{
    const float CURSOR_OFFSET_WIDTH = 300;
    const string BeatRow = "BEAT_ICON", MeasureRow = "MEASURE_ITEM", LyricsRow = "LYRICS_ITEM";

    sealed record Row(SceneObject Parent, Action<SceneObject, int> Fill)
    {
        public readonly Dictionary<int, SceneObject> Items = [];
    }

    [TemplateField] ScrollView mainScrollRect;
    [TemplateField] SceneObject contentNode, planeObj, beatItemObj, measureItemObj, lyricsItemObj;

    readonly ReuseLayoutController _reuseLayoutController = new();
    readonly Dictionary<string, Row> rows = [];
    SpriteAtlasUtil spriteAtlas;
    int curBeatIndex;
    float curPlayTime;
    /// <summary>Where the child began to listen, and where it has paused since.</summary>
    float heardFrom, pausedAt = -1;
    bool isRun;

    /// <summary>How far the strip has moved past the cursor.</summary>
    float Cursor => -contentNode.Rect.AnchoredPosition.x;

    protected override void OnFirstFrame()
    {
        if (work == null) return;
        init();
        Reset();
    }

    public void init()
    {
        if (initialized) return;
        initialized = true;
        spriteAtlas = SpriteAtlasUtil.GetSpriteAtlas("GRhythm_CreativeMS/MSAtlas");
        planeObj.Active = false;
        msLayer.Object.Active = PlatformUtil.isIpad();
        if (msLayer.Object.Active) mainScrollRect.Object.setPositionOffsetTop(-250);
        AddRow(BeatRow, 30, beatItemObj, FillBeat);
        AddRow(MeasureRow, 10, measureItemObj, FillMeasure);
        AddRow(LyricsRow, 30, lyricsItemObj, FillSyllable);
        _reuseLayoutController.onItemCreateCallback = onItemCreateCallback;
        _reuseLayoutController.onItemRemoveCallback = onItemRemoveCallback;

        _topController.SetCreativeCallBack(null, onDoneBtnClick, onChangeBtnClick, onAudioBtnclick,
            onPlayBtnClick, onExitBtnClick, null, null);
        DragListener drags = DragListener.Get(rows[BeatRow].Parent);
        (drags.onBeginDrag, drags.onDrag, drags.onEndDrag) = (onBeginDrag, onDrag, onEndDrag);
        LayOut();
    }

    void AddRow(string key, int poolSize, SceneObject template, Action<SceneObject, int> fill)
    {
        rows[key] = new Row(template.getParent(), fill);
        ObjectPool.getInstance().clearPool(key);
        ObjectPool.getInstance().createPool(key, poolSize, template);
    }

    void LayOut()
    {
        ShowKeys(-1);
        _topController.SetChangeBtnStatus(0);
        ShowWork();
    }

    void ShowWork()
    {
        TrackRender track = work.Track;
        float screen = ScreenResolution.width;
        contentNode.setContentSizeX(track.totalWidth + screen);
        _reuseLayoutController.initLayout(BeatRow, screen, track.beatWidthArr, track.beatWidthOffsetArr);
        _reuseLayoutController.initLayout(MeasureRow, screen, track.measureWidthArr, track.measureWidthOffsetArr);
        _reuseLayoutController.initLayout(LyricsRow, screen, track.lyricsWidthArr ?? [], track.lyricsWidthOffsetArr ?? []);
        foreach (string key in rows.Keys) _reuseLayoutController.reloadLayout(key, Cursor - CURSOR_OFFSET_WIDTH);
        _setMSScoreData();
        _resetUserCreativeCountText();
    }

    public void Reset()
    {
        Pause();
        ReturnToFirstNote();
        OnScrollChange(default);
        _creativeMSGame.Greet(() =>
        {
            if (!Object.Active) return;
            _topController.StartAudioAnimation();
            onAudioBtnclick();
        });
    }

    void ReturnToFirstNote()
    {
        int first = Array.FindIndex(work.Beats, beat => beat.isEmpty == 0);
        contentNode.setPositionX(first < 0 ? 0 : -work.Track.beatWidthOffsetArr[first]);
    }

    public void goBackHere()
    {
        init();
        _topController.SetChangeBtnStatus(1);
        _creativeMSPlayer.TurnOnMidiPlayer(false);
        AddBackground();
        _resetUserCreativeCountText();
    }

    void onAudioBtnclick()
    {
        if (guideAudioUrl == "") _topController.StopAudioAnimation();
        else AudioManager.Instance.PlayMp3(guideAudioUrl, null, StopSpeaker);
    }

    void StopSpeaker()
    {
        if (_topController != null) _topController.StopAudioAnimation();
    }

    void onItemCreateCallback(string key, int index, float offset)
    {
        var item = (SceneObject)ObjectPool.getInstance()[key];
        item.Name = $"{key}-{index}";
        item.Transform.SetParent(rows[key].Parent.Transform, false);
        item.Transform.LocalScale = Vector3.one;
        item.setPosition(CURSOR_OFFSET_WIDTH + offset, 0);
        item.Active = true;
        rows[key].Items[index] = item;
        rows[key].Fill(item, index);
    }

    void onItemRemoveCallback(string key, int index, float offset)
    {
        Dictionary<int, SceneObject> items = rows[key].Items;
        foreach (int leaving in index < 0 ? [.. items.Keys] : new[] { index })
            if (items.Remove(leaving, out SceneObject item)) ObjectPool.getInstance()[key] = item;
    }

    NotePillar PillarOf(int beat) =>
        rows[BeatRow].Items.TryGetValue(beat, out SceneObject icon) ? icon.GetInChildren<NotePillar>(true) : null;

    void FillBeat(SceneObject item, int index)
    {
        BeatRender beat = work.Beats[index];
        float x = beat.duration < 5 ? 22 : (beat.beatWidth - 100) / 2;
        item.setContentSizeX(beat.beatWidth);
        SceneObject icon = item.getChildByName("icon");
        icon.setSprite(spriteAtlas.GetSprite((beat.isEmpty == 1 ? "beatIcon_0_" : "beatIcon_") + beat.duration));
        icon.setPositionX(x);
        icon.getChildByName("dot").Active = beat.isDotted == 1;
        NotePillar pillar = PillarOf(index);
        pillar.Sink();
        pillar.Object.Active = beat.isEmpty == 0;
        pillar.Object.setPositionX(x);
        ShowPillar(index, isEased: false);
    }

    void FillMeasure(SceneObject item, int index)
    {
        MeasureRender measure = work.Track.measureRenderArr[index];
        item.setContentSizeX(measure.measureWidth);
        SceneObject bar = item.getChildByName("abRepeat");
        Composition.Pair pair = Array.Find(work.Pairs, pair => pair.A == index || pair.B == index);
        bar.Active = pair is { Beats.Length: > 0 };
        if (!bar.Active) return;

        BeatRender BeatOf(int place) => work.Beats[Math.Clamp(measure.beatOffsetLength + place, 0, work.Beats.Length - 1)];
        BeatRender first = BeatOf(pair.Beats[0]), last = BeatOf(pair.Beats[^1]);
        bar.setColor(UtilTools.hexToColor(pair.Color));
        bar.setPositionX(first.beatOffsetMeasureWidth + 10);
        bar.setContentSizeX(last.beatOffsetMeasureWidth + last.beatWidth - first.beatOffsetMeasureWidth - 20);
    }

    void FillSyllable(SceneObject item, int index)
    {
        LyricsRender syllable = work.Track.lyricsRenderArr[index];
        item.setContentSizeX(syllable.lyricsWidth);
        item.Get<Text>().Value = syllable.data;
    }

    int BeatAt(float x) => RowSearch.IndexAt(work.Track.beatWidthOffsetArr, x);

    float SpeedOf(int beat) => work.Track.beatWidthArr[beat] / work.Track.beatTimeArr[beat];

    public void OnScrollChange(Vector2 position)
    {
        if (!initialized) return;
        foreach (string key in rows.Keys) _reuseLayoutController.updateLayoutWithPoint(key, Cursor - CURSOR_OFFSET_WIDTH);
        if (isRun) return;
        // A beat that stands right at the cursor has not been heard yet.
        curBeatIndex = Cursor < 0.01f ? 0 : BeatAt(Cursor - 0.01f) + 1;
        FollowCursor();
    }

    /// <summary>The plane glides from one pillar's top to the next.</summary>
    void FollowCursor()
    {
        int beat = BeatAt(Cursor);
        float way = Math.Max(0, Cursor - work.Track.beatWidthOffsetArr[beat]);
        int from = Math.Max(0, work.NoteOf(beat)), to = Math.Max(0, work.NoteOf(beat + 1));
        planeObj.setPositionY(SPACE_HEIGHT * (1 + from + (to - from) * Math.Min(1, way / work.Track.beatWidthArr[beat])));
        curPlayTime = work.Beats[beat].beatOffsetTime + way / SpeedOf(beat);
        if (msLayer.Object.Active) msLayer.SetProgress(curPlayTime / work.TotalTime);
    }

    void onExitBtnClick() => _creativeMSGame.exitGame();

    void onPlayBtnClick(bool isPlaying)
    {
        CLog.i(Tag, "onPlayClick = " + isPlaying);
        if (!isPlaying)
        {
            Pause();
            pausedAt = Cursor;
            return;
        }
        mainScrollRect.StopMovement();
        if (Cursor > work.Track.totalWidth - 1) ReturnToFirstNote();
        OnScrollChange(default);
        if (Cursor != pausedAt) heardFrom = Cursor;
        (isRun, planeObj.Active, mainScrollRect.Horizontal) = (true, true, false);
        _creativeMSPlayer.Play(curPlayTime);
    }

    void Pause()
    {
        (isRun, planeObj.Active, mainScrollRect.Horizontal) = (false, false, true);
        foreach (int beat in rows[BeatRow].Items.Keys) PillarOf(beat).apple.Active = true;
        _topController.SetPlayButtonStatus(false);
        _creativeMSPlayer.Stop();
    }

    protected override void OnFrame()
    {
        if (!isRun) return;
        contentNode.setPositionX(-Math.Min(work.Track.totalWidth, Cursor + SpeedOf(BeatAt(Cursor)) * Time.Delta));
        OnScrollChange(default);
        FollowCursor();
        _collision();
        if (Cursor < work.Track.totalWidth) return;
        CLog.i(Tag, "GameOver");
        Pause();
        contentNode.setPositionX(-heardFrom);
        OnScrollChange(default);
    }

    void _collision()
    {
        if (curBeatIndex >= work.Beats.Length || work.Track.beatWidthOffsetArr[curBeatIndex] >= Cursor - 0.1f) return;
        CLog.i(Tag, "发生碰撞 curBeatIndex = " + curBeatIndex);
        playBeatNote(curBeatIndex, isSolfege: false);
        if (PillarOf(curBeatIndex) is { } pillar) pillar.apple.Active = false;
        curBeatIndex++;
    }

    protected override void OnDisabled()
    {
        if (isRun) Pause();
    }

    protected override void OnDestroyed()
    {
        foreach (string key in rows.Keys) ObjectPool.getInstance().clearPool(key);
    }
}
