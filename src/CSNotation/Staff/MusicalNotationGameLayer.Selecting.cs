/*
 * Lets the user choose a beat by tapping the score, and marks it with a single translucent box.
 * While EnableSelectBeat is on, a tap reaches onScrollClick, which finds staff and beat and passes
 * them through setSelectedBeatIndex to setSelectedBeatOffset. That method makes, moves or removes
 * the marker and tells listeners, with -1, -1 for a removal. Removing it by index -1 or by
 * switching the choice off raises no event.
 */
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

// Choosing a beat by tapping it.
public sealed partial class MusicalNotationGameLayer
{
    bool _enableSelectBeat;
    SceneObject selectedNode;
    /// <summary>
    /// These keep their last values after the marker has gone; only selectedNode tells whether one
    /// is shown. The track index here is 0 or 1 for the staff.
    /// </summary>
    int selectedBeatIndex, selectedTrackIndex;

    [NotCopied]
    public bool EnableSelectBeat
    {
        get => _enableSelectBeat;
        set
        {
            if (value) EventTriggerListener.Get(scrollViewRect.Object).onScrollClick = onScrollClick;
            else
            {
                EventTriggerListener listener = scrollViewRect.Get<EventTriggerListener>();
                // There is no listener if the choice was never switched on.
                if (listener != null) EngineObject.DestroyNow(listener);
                RemoveSelection();
            }
            _enableSelectBeat = value;
        }
    }

    void RemoveSelection()
    {
        if (selectedNode != null) EngineObject.DestroyNow(selectedNode);
        selectedNode = null;
    }

    /// <summary>The beat whose head lies nearest to the finger.</summary>
    public void onScrollClick(SceneObject go, PointerEvent eventData)
    {
        if (!_enableSelectBeat || TrackNum == 0 || !UiSpace.ScreenToLocal(Rect, eventData.Position, eventData.PressCamera, out Vector2 finger)) return;
        selectedTrackIndex = CombineFlag && finger.y < Rect.LocalRect.Center.y ? 1 : 0;
        float[] offsets = TrackOf(selectedTrackIndex == 1 ? combineTrackIndex : curTrackIndex).beatWidthOffsetArr;
        // From the finger to a place along the score: 300 from the left edge, with the content at
        // -500 and a cursor offset of 100, gives 700.
        float at = finger.x - Rect.LocalRect.xMin - ContentX - CURSOR_OFFSET_WIDTH;
        int beat = StripRow.IndexAt(offsets, at);
        // Goes on to the next beat only if that is strictly nearer: between 100 and 200, a tap at
        // 160 takes the second and one at 150 the first.
        if (beat + 1 < offsets.Length && offsets[beat + 1] - at < at - offsets[beat]) beat++;
        setSelectedBeatIndex(selectedTrackIndex, beat);
    }

    /// <param name="trackIndex">0 for the upper staff.</param>
    /// <param name="beatIndex">-1 removes the marker.</param>
    public void setSelectedBeatIndex(int trackIndex, int beatIndex)
    {
        if (beatIndex == -1)
        {
            RemoveSelection();
            return;
        }
        selectedBeatIndex = beatIndex;
        int track = trackIndex == 0 ? curTrackIndex : combineTrackIndex;
        setSelectedBeatOffset(TrackOf(track).beatRenderArr[beatIndex].beatOffsetWidth + CURSOR_OFFSET_WIDTH, trackIndex, beatIndex);
    }

    /// <summary>Puts the marker there, or takes it away when it is there already.</summary>
    public void setSelectedBeatOffset(float x, int trackIndex, int beatIndex)
    {
        SceneObject container = (trackIndex == 0 ? upper : lower).Selected;
        // Exact comparison works because the marker was placed with the same computed x. The same
        // x on the other staff moves the marker.
        if (selectedNode != null && selectedNode.getParent() == container && selectedNode.Transform.LocalPosition.x == x)
        {
            RemoveSelection();
            onBeatSelectedEvent?.Invoke(-1, -1);
            return;
        }
        if (selectedNode == null)
        {
            selectedNode = NewRect("selectedNode", container, Vector2.zero, Vector2.zero, Vector2.zero);
            Picture(selectedNode, spriteSet.unit44, new Color(0, 1, 0, 0.5f));
            selectedNode.setContentSize(spriteSet.noteHeadWhole.Pixels.width * DRAW_GLOBAL_SCALE, 4 * mnRenderInfor.spaceHeight);
        }
        // The parent comes first, as the position counts within it.
        container.addChild(selectedNode);
        selectedNode.setPosition(x, 0);
        onBeatSelectedEvent?.Invoke(trackIndex, beatIndex);
    }
}
