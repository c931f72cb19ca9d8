using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// Where the score stands under the cursor, and what the cursor meets.
public abstract partial class ScoreStrip
{
    /// <summary>A beat exactly under the cursor has yet to come.</summary>
    const float Hair = 0.01f;

    /// <summary>By track: the beat under the cursor, and the next one to reach it.</summary>
    protected int[] curBeatIndexArr = [], nextBeatIndexArr = [];
    /// <summary>Where the strip itself last put the content.</summary>
    protected float contentOffsetX;

    [NotCopied] public StripClock Clock { get; } = new();
    /// <summary>1 while it plays.</summary>
    [NotCopied] public int isRun { get; protected set; }
    /// <summary>Seconds of the score under the cursor.</summary>
    public float curPlayTime => Clock.Time;

    /// <summary>0 at the start, and the negative width of the score at its end.</summary>
    protected float ContentX => contentNode.Rect.AnchoredPosition.x;
    /// <summary>The place in the score that the cursor has passed.</summary>
    protected float Passed => -ContentX - Hair;

    public float getPlayProgress() => totalWidth > 0 ? Math.Clamp(-ContentX / totalWidth, 0, 1) : 0;

    /// <summary>Whether the user may push the score.</summary>
    protected void AllowDrag(bool allowed)
    {
        scrollViewRect.Horizontal = scrollViewRect.Inertia = allowed;
        if (scrollBar != null) scrollBar.Interactable = allowed;
        if (!allowed) scrollViewRect.StopMovement();
    }

    /// <summary>One frame of a run. True when the whole score has passed the cursor.</summary>
    protected bool MoveOn()
    {
        bool wasPushed = MathF.Abs(ContentX - contentOffsetX) > Hair;
        if (wasPushed) Clock.Time = Clock.TimeAt(-ContentX);
        Clock.Advance(Time.Delta * speedValue);
        MoveTo(-Clock.Place);
        FollowScroll();
        return contentOffsetX <= -totalWidth;
    }

    void MoveTo(float x)
    {
        contentNode.Rect.AnchoredPosition = new Vector2(x, contentNode.Rect.AnchoredPosition.y);
        contentOffsetX = x;
    }

    /// <summary>Puts a place of the score under the cursor, also during a run. A beat that begins there is the next to come.</summary>
    protected void JumpTo(float place)
    {
        scrollViewRect.StopMovement();
        MoveTo(-place);
        if (trackNum == 0) return;
        if (scrollBar != null) scrollBar.SetSilently(getPlayProgress());
        FollowScroll();
        FindPlace();
    }

    /// <summary>
    /// Like <see cref="JumpTo"/>, but a strip that runs keeps its beat and meets those that it has passed over, one in a frame.
    /// </summary>
    protected void PushTo(float place)
    {
        if (isRun == 0)
        {
            JumpTo(place);
            return;
        }
        contentNode.Rect.AnchoredPosition = new Vector2(-place, contentNode.Rect.AnchoredPosition.y);
        Clock.Time = Clock.TimeAt(place);
        scrollBar.SetSilently(getPlayProgress());
        FollowScroll();
    }

    /// <summary>
    /// For the scroll view's reports: the nodes, and while the score stands also the beats and the time, go where the content is.
    /// </summary>
    protected void FollowContent()
    {
        if (trackNum == 0) return;
        FollowScroll();
        // A run that has only stopped keeps its beats, be they due or waited for.
        if (isRun == 0 && MathF.Abs(ContentX - contentOffsetX) > Hair) FindPlace();
    }

    /// <summary>Takes the time and the beats from where the content stands.</summary>
    protected virtual void FindPlace()
    {
        contentOffsetX = ContentX;
        Clock.Time = Clock.TimeAt(MathF.Max(0, -ContentX));
        for (int slot = 0; slot < SlotCount; slot++)
        {
            int track = TrackIn(slot);
            curBeatIndexArr[track] = RowSearch.IndexAt(TrackOf(track).beatWidthOffsetArr, Passed);
            nextBeatIndexArr[track] = Passed < 0 ? 0 : curBeatIndexArr[track] + 1;
        }
    }

    /// <summary>Time and beats as before the first run; the content stays.</summary>
    protected virtual void BackToStart()
    {
        Array.Clear(curBeatIndexArr);
        Array.Clear(nextBeatIndexArr);
        Clock.Time = 0;
    }

    /// <summary>Whether a track's next beat has gone past the cursor.</summary>
    /// <param name="delay">Seconds of the score by which it must have.</param>
    protected bool IsDue(int trackIndex, float delay = 0)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        int next = nextBeatIndexArr[trackIndex];
        if (next >= track.beatRenderLength) return false;
        return delay > 0 ? Clock.Time - delay > track.beatTimeOffsetArr[next] : Passed > track.beatWidthOffsetArr[next];
    }

    protected ref BeatRender NextBeat(int trackIndex) => ref TrackOf(trackIndex).beatRenderArr[nextBeatIndexArr[trackIndex]];

    /// <summary>The next beat becomes the current one.</summary>
    protected void PassBeat(int trackIndex) => curBeatIndexArr[trackIndex] = nextBeatIndexArr[trackIndex]++;
}
