/*
 * Plain data for one note of a beat: its fret, fingers, playing marks and three points.
 */
namespace com.quorble.BGT.structs;

/// <summary>One note of a beat.</summary>
public struct NoteRender
{
    public sbyte fret;
    public byte dynamic, index;
    public sbyte[] fingerArr;
    public byte isTied, isLeftHandTapping, isHammerOnOrPullOff, isPalmMute, isDead, isStaccato, isAccented,
 isHeavyAccented, isTremoloPicking, isLetRing;
    public GraceRender graceRender;
    /// <summary>
    /// Held by value, so it needs no null test, and a note left at its default has type 0.
    /// </summary>
    public BendRender bendRender;
    public byte trill, slide, isGhost, isLeftHandVibrato, isWideVibrato, harmonic;
    public BGTPoint leftPoint, midPoint, rightPoint;
    public int slideStatus, hammerOnOrPullOffStatus, xStatus;
    public byte numbered, isAsc, isDesc, isReset, isHeavyAsc, isHeavyDesc;
    public sbyte octave;
    /// <summary>
    /// A second set beside numbered to isHeavyDesc; setting one leaves the other as it was.
    /// </summary>
    public byte numbered1, isAsc1, isDesc1, isReset1, isHeavyAsc1, isHeavyDesc1;
    public sbyte octave1, positionIndex, direction;
    public byte _isInflexion, _numbered, _octave;
}
