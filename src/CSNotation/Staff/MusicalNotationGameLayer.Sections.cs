/*
 * Marks under the score whose turn it is, with a strip for each turn and a head on it.
 * setSectionBgTip splits the score into teacher's phrases and the stretches that follow them, and
 * stores each width in sectionWidthDic under the turn's first measure. DrawSections then replaces
 * the old strips by one for each entry, and AddHead gives each its picture. Last,
 * SetSectionHeadCanvas lifts the collected heads, so it has to run after the drawing.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;
using StgComm;

namespace com.quorble.MusicalNotation;

/// <summary>How phrases of a teacher and answers of the child are marked under the score.</summary>
public struct SectionBgTip
{
    /// <summary>First and last beats of the teacher's phrases.</summary>
    public int[] startBeatIndexArr, endBeatIndexArr;
    /// <summary>
    /// Where a sprite is null, the strip is filled with the plain colour of its side.
    /// </summary>
    public Sprite studentSectionBgSprite, teacherSectionBgSprite;
    public float bgHeigth, posY;
    public bool isHaveVideo;
    public string teacherHeadUrl;
    /// <summary>The host's round head, copied into every strip, and a frame around it.</summary>
    public Image sectionHeadImg, avatarFrame;
}

// Coloured strips with heads: whose turn it is.
public partial class MusicalNotationGameLayer
{
    static readonly Color TeacherColor = Color.Parse("#9B9AFF"), StudentColor = Color.Parse("#FFEE66");

    public bool isHaveSectionTip;
    public SectionBgTip sectionBgTip;
    public readonly List<SceneObject> sectionHeadObjList = [];
    /// <summary>Widths by first measure, in the order in which the turns come.</summary>
    readonly Dictionary<int, float> sectionWidthDic = [];

    public void setSectionBgTip(SectionBgTip _sectionBgTip)
    {
        BeatRender[] beats = Main.beatRenderArr;
        HashSet<int> ofTeacher = [];
        int[] starts = _sectionBgTip.startBeatIndexArr, ends = _sectionBgTip.endBeatIndexArr;
        // With 16 beats, starts 0 and 8 and ends 3 and 11, the turns are teacher 0 to 3, child 4
        // to 7, teacher 8 to 11 and child 12 to 15. Both arrays must be equally long; beats before
        // the first start get no strip.
        for (int i = 0; i < starts.Length; i++)
        {
            ofTeacher.Add(MeasureOf(starts[i]));
            AddSection(starts[i], ends[i]);
            AddSection(Math.Min(ends[i] + 1, beats.Length - 1), i + 1 < starts.Length ? Math.Max(starts[i + 1] - 1, 0) : beats.Length - 1);
        }
        if (starts.Length > 0) DrawSections(_sectionBgTip, ofTeacher);
        SetSectionHeadCanvas();

        int MeasureOf(int beat) => beats[beat].measureRenderIndex;
        // Turns that begin in the same measure share one key, and the later width replaces the
        // earlier.
        void AddSection(int first, int last) => sectionWidthDic[MeasureOf(first)] = GetEachSectionWidth(MeasureOf(first), MeasureOf(last));
    }

    void DrawSections(SectionBgTip tip, HashSet<int> ofTeacher)
    {
        foreach (SceneObject old in upper.SectionTips.getChildren()) EngineObject.DestroyNow(old);
        // Heads are children of the strips just destroyed, and destroyed objects compare equal to
        // null.
        sectionHeadObjList.RemoveAll(head => head == null);
        foreach ((int measure, float width) in sectionWidthDic)
        {
            bool isTeacher = ofTeacher.Contains(measure);
            SceneObject strip = NewRect("section", upper.SectionTips, new(0, 0.5f), new(0, 0.5f), new(0, 0.5f));
            Sprite picture = isTeacher ? tip.teacherSectionBgSprite : tip.studentSectionBgSprite;
            // White leaves a picture's own colours as they are.
            Picture(strip, picture, picture != null ? Color.white : isTeacher ? TeacherColor : StudentColor);
            strip.setContentSize(width, tip.bgHeigth);
            // Begins at the bar line, a little left of the measure's content: offset 400, split 15
            // and cursor offset 100 give 485.
            strip.setPosition(Main.measureRenderArr[measure].measureOffsetWidth - MathF.Abs(calSplitX(measure)) + cursorOffsetWidth,
                tip.posY);
            AddHead(strip, isTeacher);
        }
    }

    /// <summary>
    /// Takes the images from the field sectionBgTip, not from the tip being drawn, so the field has
    /// to be filled beforehand for heads to appear.
    /// </summary>
    void AddHead(SceneObject strip, bool isTeacher)
    {
        if (sectionBgTip.sectionHeadImg == null) return;
        SceneObject head = EngineObject.Copy(sectionBgTip.sectionHeadImg.Object, strip.Transform);
        head.Active = true;
        if (sectionBgTip.avatarFrame != null) EngineObject.Copy(sectionBgTip.avatarFrame.Object, strip.Transform).Active = true;
        sectionHeadObjList.Add(head);
        string address = isTeacher
            ? LessonUtil.SourceOf(sectionBgTip.teacherHeadUrl)
            : UserHelper.Instance.myUserData?.avatar_url;
        // Without an address the copy keeps the host's picture.
        if (!string.IsNullOrEmpty(address)) ImageLoader.Instance.LoadImage(address, head.Get<Image>(), false, null, true);
    }

    /// <summary>From bar line to bar line.</summary>
    public float GetEachSectionWidth(int startMeasureIndex, int endMeasureIndex)
    {
        // Counts the space before the first measure in and that before the following measure out:
        // measures of 200 and 180 with splits of 15 give 380. After the last measure no bar line
        // follows, and 10 is taken off instead, which gives 385.
        float width = MathF.Abs(calSplitX(startMeasureIndex));
        for (int i = startMeasureIndex; i <= endMeasureIndex; i++) width += Main.measureRenderArr[i].measureWidth;
        return endMeasureIndex + 1 < Main.measureRenderLength ? width - MathF.Abs(calSplitX(endMeasureIndex + 1)) : width - 10;
    }

    /// <summary>Heads lie above the whole strip.</summary>
    public void SetSectionHeadCanvas()
    {
        foreach (SceneObject head in sectionHeadObjList)
        {
            // GetOrAdd lets this run repeatedly over the same heads without adding a second
            // canvas.
            Canvas canvas = head.GetOrAdd<Canvas>();
            (canvas.OverrideSorting, canvas.SortingLayer) = (true, SortingLayers.Get("Alert"));
        }
    }
}
