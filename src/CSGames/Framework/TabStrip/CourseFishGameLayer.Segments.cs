namespace CSGames;

// Buttons that play one passage of the piece, without a result.
public sealed partial class CourseFishGameLayer
{
    /// <summary>A passage begins so far before its first measure, and ends so far before the end of its last.</summary>
    const float Lead = 10, Tail = 5;

    /// <summary>True when a button has set the strip playing, false when a passage has ended.</summary>
    [NotCopied] public Action<bool> SetPlayOrPauseState;
    /// <summary>In place of <see cref="Play"/> for the whole piece, where the child may have to be asked about a film first.</summary>
    [NotCopied] public Action playWhole;

    [TemplateField] SceneObject segmentParent, itemPrefab;
    [NotCopied] readonly List<segmentData> segmentDataList = [];
    /// <summary>Null while the whole piece is played.</summary>
    [NotCopied] segmentData curSegmentData;
    bool isSegmentEnd;

    public bool isHaveSegment => segmentDataList.Count > 1;
    public bool isSegmentIng => curSegmentData != null;

    void calMusicSegment(JsonNode entry)
    {
        segmentDataList.Clear();
        segmentDataList.Add(segmentData.Creat() with { segmentName = "整段" });
        foreach ((int index, JsonNode segment) in entry.At("segment").Items().Index())
        {
            int first = segment.Int("segmentMeasureStartIndex"), last = segment.Int("segmentMeasureEndIndex");
            if (first < 0 || last < first || last >= curTrackRender.measureRenderLength) continue;
            bool hasVideoTimes = segment.Number("segmentVideoEndTime") > 0;
            segmentDataList.Add(new segmentData
            {
                segmentIndex = index,
                segmentName = $"分段{index}",
                segmentMeasureStartIndex = first,
                segmentMeasureEndIndex = last,
                segmentVideoStartTime = hasVideoTimes ? (float)segment.Number("segmentVideoStartTime") : 0,
                segmentVideoEndTime = hasVideoTimes ? (float)segment.Number("segmentVideoEndTime") : -1,
                segmentOffsetStart = curTrackRender.measureWidthOffsetArr[first] - Lead,
                segmentOffsetEnd = curTrackRender.measureWidthOffsetArr[last] + curTrackRender.measureWidthArr[last] - Tail,
            });
        }
        InitSegmentBtn();
    }

    void InitSegmentBtn()
    {
        segmentParent.Active = isHaveSegment;
        if (!isHaveSegment) return;
        // A low strip has no room left: they stand above it, on the film's lower edge, and a capo's label above them.
        segmentParent.setPositionY(IsLow ? Rect.Size.y - 65 : 0);
        if (IsLow) Part("Capo").Rect.AnchoredPosition += new Vector2(0, CapoRise);
        UtilTools.InitChildByTransform(itemPrefab, segmentParent.Transform, segmentDataList.Count, OnInitItem);
    }

    void OnInitItem(SceneObject button, int index)
    {
        button.Name = "segment" + index;
        Part(button, "Text").Get<Text>().Value = segmentDataList[index].segmentName;
        ClickListener.Get(button).onClick = _ =>
        {
            if (isPause) return;
            SetPlayOrPauseState?.Invoke(true);
            if (index > 0) OnSegmentClick(segmentDataList[index]);
            else
            {
                Restart();
                (playWhole ?? Play)();
            }
        };
    }

    public void OnSegmentClick(segmentData segment)
    {
        curSegmentData = segment;
        Pause();
        CalCulateSegment(segment);
        Play();
    }

    void CalCulateSegment(segmentData segment)
    {
        isSegmentEnd = false;
        StoreAllObj();
        MoveTo(segment.segmentOffsetStart);
    }

    protected override bool StopsEarly() => CheckSegment();

    bool CheckSegment()
    {
        if (!isSegmentIng || displacement <= curSegmentData.segmentOffsetEnd) return false;
        isSegmentEnd = true;
        Halt();
        SetPlayOrPauseState?.Invoke(false);
        onPauseVideoCallback?.Invoke();
        return true;
    }
}
