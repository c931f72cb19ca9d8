/*
 * Lays out a beat with its notes, grace notes, bends, chord symbol and syllable as plain structs
 * for native memory. BeatRender is the hub: it points to its NoteRender records, and these point
 * on to GraceRender and BendRender. RangeRender, ChordRender and LyricsRender refer back to beats
 * by index instead of by pointer. There is no behaviour here, so the only rule is the layout:
 * adding, moving or retyping a field shifts what follows it.
 */
using com.quorble.BGT.structs;

namespace com.quorble.BGT;

// One beat and what hangs from it, as it lies in native memory: the order and the types of the fields are binding.
public static partial class BGTParse_Internal
{
    /// <summary>
    /// Embedded by value in the paper settings, so a third field here would move the fields there
    /// as well.
    /// </summary>
    public struct BGTSize { public float width, height; }
    /// <summary>
    /// Three bytes, one byte of padding, then the int at offset 4: 8 bytes in all.
    /// </summary>
    public struct GraceRender { public byte fret, dynamic, transition; public int duration; }
    /// <summary>Type 0 means no bend.</summary>
    public struct BendRender { public byte type; }

    /// <summary>A mark over a run of beats; the gaps between marks are records with value 0.</summary>
    public struct RangeRender
    {
        /// <summary>
        /// Three padding bytes follow, so index starts at offset 4 and the record takes 24 bytes.
        /// </summary>
        public byte value;
        public int index, beatRenderStartIndex, beatRenderEndIndex;
        public float offsetWidth, width;
    }

    /// <summary>One note of a beat.</summary>
    public unsafe struct NoteRender
    {
        /// <summary>
        /// Signed, unlike the byte fields after it, so it can hold values below zero.
        /// </summary>
        public sbyte fret;
        public byte dynamic, index;
        public sbyte* fingerArr;
        public byte isTied, isLeftHandTapping, isHammerOnOrPullOff, isPalmMute, isDead, isStaccato, isAccented,
 isHeavyAccented, isTremoloPicking, isLetRing;
        public GraceRender* graceRender;
        public BendRender* bendRender;
        public byte trill, slide, isGhost, isLeftHandVibrato, isWideVibrato, harmonic;
        /// <summary>
        /// Three points by value, 24 bytes inside the note. With 8-byte pointers they start at
        /// offset 56, and the whole note takes 112 bytes, which is the step from one array element
        /// to the next.
        /// </summary>
        public BGTPoint leftPoint, midPoint, rightPoint;
        public int slideStatus, hammerOnOrPullOffStatus, xStatus;
        public byte numbered, isAsc, isDesc, isReset, isHeavyAsc, isHeavyDesc;
        public sbyte octave;
        public byte numbered1, isAsc1, isDesc1, isReset1, isHeavyAsc1, isHeavyDesc1;
        public sbyte octave1, positionIndex, direction;
        public byte _isInflexion, _numbered, _octave;
    }

    /// <summary>Notes that sound together, or a rest.</summary>
    public unsafe struct BeatRender
    {
        public byte isEmpty;
        public int numerator, denominator, measureInforIndex, measureRenderIndex, beatInMeasureIndex, beatRenderIndex;
        public byte upStroke, downStroke, upArpeggio, downArpeggio, isTapping, isPopping, isSlapping, isRasguedo, pickStroke;
        public BendRender* tremoloBarRender;
        public byte octaveAB, isTorus, isCrescendo, isDiminendo, isPedalStop, isPedalStart;
        /// <summary>
        /// The notes lie one after another here, while noteRenderLinearArr is a table of pointers
        /// to notes and needs one more dereference.
        /// </summary>
        public NoteRender* noteRenderArr;
        public int length;
        public byte* chordName;
        public byte baseFret;
        /// <summary>
        /// In C# the star belongs to the type, so both names are pointers; a C header has to repeat
        /// it for each.
        /// </summary>
        public sbyte* fretArr, fingerArr;
        public byte* markName, rawName;
        public float chordWidth;
        public byte* lyrics;
        public float beatTime, beatOffsetTime;
        public BGTPoint point;
        public float beatWidth, beatOffsetWidth, beatOffsetMeasureWidth, leftX, midX, rightX, midScaleX, marginScaleX;
        public int* soundArr, pitchArr, dynamicArr;
        public int status, blockStatus, chordStatus, zIndex;
        public byte numbered, isAsc, isDesc, isReset, isHeavyAsc, isHeavyDesc;
        public sbyte octave;
        public byte _isHPS, _isTie, _isDead, isDotted, isDoubleDotted;
        public int duration;
        public byte nTuplet;
        public NoteRender** noteRenderLinearArr;
        public byte linearType;
        public sbyte direction, directionValue, maxPositionIndex, minPositionIndex;
        public float startY, endY;
        public int groupNum;
        public byte* text;
        /// <summary>
        /// A whole beat, unlike the small GraceRender a note points to. It has to be a pointer, as
        /// a struct cannot contain itself.
        /// </summary>
        public BeatRender* graceRender;
        public byte Fermata, isTenuto, isBreath, acc;
        public sbyte _isDirection;
        public int _isGroup, _isX, _isStroke, _isMono;
    }

    /// <summary>A chord symbol over a beat.</summary>
    public unsafe struct ChordRender
    {
        public byte* markName;
        public byte baseFret;
        /// <summary>
        /// The same pair of pointers as in BeatRender, again after a lone byte that is padded up to
        /// pointer alignment.
        /// </summary>
        public sbyte* fretArr, fingerArr;
        public int chordRenderIndex, beatRenderIndex;
        public float chordOffsetWidth, chordWidth;
    }

    /// <summary>A syllable under a beat.</summary>
    public unsafe struct LyricsRender
    {
        public byte* data;
        public int lyricsRenderIndex, beatRenderIndex;
        public float lyricsOffsetWidth, lyricsWidth;
    }
}
