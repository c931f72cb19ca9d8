/*
 * Decides which nodes are present while the score scrolls as a strip. The calls that take a point
 * turn it into a left edge and a width and let the row of that content show what falls between
 * them. The calls that take index arrays end in _layoutNodeWithCurIndexArr1AndPreIndexArr, which
 * hands the row the old and the new range. As a page, _updateObjects lays out whole lines instead.
 */
using StageEngine;

namespace com.quorble.MusicalNotation;

// The window of nodes, one kind at a time. A point is where the content stands, seen from the cursor.
public partial class MusicalNotationGameLayer
{
    /// <summary>Brings the nodes of one shown track up to date with where the content stands.</summary>
    public void _updateObjects(float delta, int trackIndex)
    {
        if (trackIndex < 0 || trackIndex >= trackNum) return;
        if (MULTIPLE_LINE_MODE)
        {
            // The lines carry the nodes of all shown staves, so the track makes no difference
            // here.
            layoutLineWithPoint();
            return;
        }
        FollowHooks(SlotOf(trackIndex));
        FollowScroll(SlotOf(trackIndex));
    }

    StripStaff StaffOf(int trackIndex) => StaffIn(SlotOf(trackIndex));

    /// <summary>
    /// Content moved left by 300 has point.x = -300, so its row shows from 300 on, as wide as the
    /// view times reuseScale. Where no row is found for the content and kind, nothing happens.
    /// </summary>
    void Lay(SceneObject content, Vector2 point, string kind = "") => RowIn(content, kind)?.Show(-point.x, contentSize.x * reuseScale);

    public void layoutBeatWithPoint(Vector2 point, int trackIndex)
    {
        Lay(StaffOf(trackIndex).Beats, point);
        Lay(StaffOf(trackIndex).Custom, point);
    }

    /// <summary>The host's objects on the pulses, which both staves share.</summary>
    public void layoutTempoWithPoint(Vector2 point, int trackIndex)
    {
        // Both staves are laid whichever track is given.
        Lay(upper.CustomTempo, point);
        Lay(lower.CustomTempo, point);
    }

    public void layoutMeasureWithPoint(Vector2 point, int trackIndex) => Lay(StaffOf(trackIndex).Measures, point);
    /// <summary>
    /// Words are looked for on the upper staff only, whichever track is given.
    /// </summary>
    public void layoutLyricsWithPoint(Vector2 point, int trackIndex) => Lay(upper.Lyrics, point);
    public void layoutChordWithPoint(Vector2 point, int trackIndex) => Lay(StaffOf(trackIndex).Chords, point);
    public void layoutOctaveABWithPoint(Vector2 point, int trackIndex) => Lay(StaffOf(trackIndex).Effects, point, "OctaveABRender");
    public void layoutCrescendoWithPoint(Vector2 point, int trackIndex) => Lay(StaffOf(trackIndex).Effects, point, "CrescendoRender");
    public void layoutLetRingWithPoint(Vector2 point, int trackIndex) => Lay(StaffOf(trackIndex).Effects, point, "LetRingRender");
    public void layoutVibratoWithPoint(Vector2 point, int trackIndex) => Lay(StaffOf(trackIndex).Effects, point, "VibratoRender");
    public void layoutTrillRenderWithPoint(Vector2 point, int trackIndex) => Lay(StaffOf(trackIndex).Effects, point, "TrillRender");
    public void layoutTorusWithPoint(Vector2 point, int trackIndex) => Lay(StaffOf(trackIndex).Effects, point, "TorusRender");

    // From one range of indexes to another

    public void layoutBeatWithCurIndexArr1AndPreIndexArr(int[] curArr, int[] preArr, int len1, int len2, int len3, int trackIndex) =>
        _layoutNodeWithCurIndexArr1AndPreIndexArr(StaffOf(trackIndex).Beats, curArr, preArr, len1, len2, len3, trackIndex, "");

    public void layoutMeasureWithCurIndexArr1AndPreIndexArr(int[] curArr, int[] preArr, int len1, int len2, int len3, int trackIndex) =>
        _layoutNodeWithCurIndexArr1AndPreIndexArr(StaffOf(trackIndex).Measures, curArr, preArr, len1, len2, len3, trackIndex, "");

    /// <summary>
    /// Unlike layoutTempoWithPoint, this changes the one staff that shows the track.
    /// </summary>
    public void layoutTempoWithCurIndexArr1AndPreIndexArr(int[] curArr, int[] preArr, int len1, int len2, int len3, int trackIndex) =>
        _layoutNodeWithCurIndexArr1AndPreIndexArr(StaffOf(trackIndex).CustomTempo, curArr, preArr, len1, len2, len3, trackIndex, "");

    public void layoutChordWithCurIndexArr1AndPreIndexArr(int[] curArr, int[] preArr, int len1, int len2, int len3, int trackIndex) =>
        _layoutNodeWithCurIndexArr1AndPreIndexArr(StaffOf(trackIndex).Chords, curArr, preArr, len1, len2, len3, trackIndex, "");

    public void layoutLyricsWithCurIndexArr1AndPreIndexArr(int[] curArr, int[] preArr, int len1, int len2, int len3, int trackIndex) =>
        _layoutNodeWithCurIndexArr1AndPreIndexArr(upper.Lyrics, curArr, preArr, len1, len2, len3, trackIndex, "");

    public void layoutEffectNodeWithCurIndexArr1AndPreIndexArr(
        int[] curArr, int[] preArr, int len1, int len2, int len3, int trackIndex, string nameFlag) =>
        _layoutNodeWithCurIndexArr1AndPreIndexArr(StaffOf(trackIndex).Effects, curArr, preArr, len1, len2, len3, trackIndex, nameFlag);

    /// <summary>Takes away what has left the view and makes what has come into it.</summary>
    /// <param name="len3">How many indexes both ranges hold; the ranges tell it themselves.</param>
    public void _layoutNodeWithCurIndexArr1AndPreIndexArr(
        SceneObject content, int[] curArr, int[] preArr, int len1, int len2, int len3, int trackIndex, string nameFlag)
    {
        // With no new range the row is left alone, so nodes of the old one stay.
        if (len1 == 0) return;
        (int oldFirst, int oldLast) = len2 == 0 ? (0, -1) : (preArr[0], preArr[len2 - 1]);
        // Only the ends of the filled part are read, so the indexes must ascend without gaps: old
        // 3, 4, 5 and new 5, 6, 7 become 3 to 5 and 5 to 7. Without an old range, 0 to -1 stands
        // for an empty one.
        RowIn(content, nameFlag)?.Exchange(oldFirst, oldLast, curArr[0], curArr[len1 - 1]);
    }
}
