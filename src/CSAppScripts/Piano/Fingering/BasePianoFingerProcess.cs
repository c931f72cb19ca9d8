/*
 * Turns one hand's notes, moment by moment, into states that tell which finger takes which key and
 * by what move. Process sorts the moments and gives each to handleCurrentEvent with the last
 * sounding state and the next sounding notes. That state is the memory of the walk, so moments
 * cannot be handled out of order. A chord is fingered from its own keys; a single key goes by
 * where it lies from the hand. The keys of a moment must ascend, since the first is read as the
 * lowest and the last as the highest.
 */
using CSAppScripts;
using pianoFinger.code.mode;
using static pianoFinger.code.Constant;
using static pianoFinger.code.mode.HandEvent;

namespace pianoFinger.code;

/// <summary>Walks one hand through its notes: each state follows from the one before, the notes now and the next ones.</summary>
public abstract class BasePianoFingerProcess(int hand)
{
    protected const int Thumb = 0, Little = 4;

    bool IsRight => hand == HANDLE_TYPE_RIGHT;
    /// <summary>The sign of a step towards the little finger.</summary>
    int Outward => IsRight ? 1 : -1;

    /// <summary>The finger with which the piece begins, when it begins with one key.</summary>
    protected abstract int FirstFinger(int key, int? next);

    /// <summary>The right hand's finger counted from the lowest key, or the left hand's in its place.</summary>
    int FromBelow(int finger) => IsRight ? finger : Little - finger;

    HandEvent One(int finger, int key, int move = 0) => new HandEvent(hand) { type = move }.Press(finger, key);

    /// <summary>The place among the white keys; a black key has that of the one below it.</summary>
    public static int getKeyIndexOfWhite(int key) => Math.Max(0, Array.FindLastIndex(whiteKeyIndexArr, white => white <= key));

    /// <summary>One state for each time, rests included.</summary>
    public List<HandEvent> Process(Dictionary<int, MidiEventChain> midiEventDictionary)
    {
        int[][] moments = [.. (midiEventDictionary ?? []).OrderBy(pair => pair.Key)
            .Select(pair => pair.Value.chain.Select(note => note.key).ToArray())];
        List<HandEvent> states = [];
        HandEvent last = null;
        for (int i = 0; i < moments.Length; i++)
        {
            int[] keys = moments[i];
            if (keys.Length == 0)
            {
                // A rest does not replace the last state, so the next note is still judged from
                // where the hand was before it.
                states.Add(new(hand));
                continue;
            }
            int[] next = moments.Skip(i + 1).FirstOrDefault(later => later.Length > 0, []);
            last = handleCurrentEvent(last, keys, next);
            states.Add(last);
        }
        return states;
    }

    HandEvent handleCurrentEvent(HandEvent last, int[] keys, int[] nextKeys)
    {
        if (keys.Length > 1) return handleMultipleMidiEvent(keys);
        int key = keys[0];
        int? next = nextKeys.Length > 0 ? nextKeys[0] : null;
        if (last == null) return One(FirstFinger(key, next), key);
        if (last.IsMultitone) return multToOneMidiEvent(last, key, next);
        // Positive means past the little finger and negative past the thumb, for either hand.
        int beyond = last.getDistance(key) * Outward;
        if (beyond == 0) return UnderTheHand(last, key, next);
        return beyond > 0 ? BeyondLittleFinger(beyond, key, next) : BeyondThumb(-beyond, last, key, next, nextKeys.Length == 1);
    }

    HandEvent UnderTheHand(HandEvent last, int key, int? next)
    {
        int finger = last.DownLocation, held = last.keyArr[finger], step = (key - held) * Outward;
        int nextBeyond = next is { } coming ? last.getDistance(coming) * Outward : 0;
        // The next key lies just past the little finger, so the thumb comes in now to bring it
        // within reach. Right hand, finger 1 on 62, then 64 and 69: 69 is one white key too far,
        // so the thumb takes 64.
        if (nextBeyond >= 1 && nextBeyond <= (IsRight ? 4 : 3))
        {
            if (step < 0 && finger >= 2) return One(Thumb, key, FINGER_TYPE_SHRINK);
            if (step > 0 && finger != Thumb && !(IsRight && finger == Little)) return One(Thumb, key, FINGER_TYPE_ACROSS);
        }
        // One finger for each white key: from the thumb on 60, the right hand takes 64 with finger
        // 2. For 68 the sum is 5, which Press limits to 4.
        return One(finger + (WhiteAbove(key) - WhiteAbove(held)) * Outward, key);
    }

    HandEvent BeyondLittleFinger(int distance, int key, int? next)
    {
        // If the line goes on outwards, the thumb lands here and leaves the other fingers ahead of
        // it. Without a next key the comparison is false.
        if ((next - key) * Outward > 0) return One(Thumb, key, FINGER_TYPE_MOVE);
        return One(Little, key, distance >= 4 ? FINGER_TYPE_MOVE : FINGER_TYPE_EXPEND);
    }

    HandEvent BeyondThumb(int distance, HandEvent last, int key, int? next, bool isNextSingle)
    {
        // The hand is set down so that the next key falls on its free side: a lower one puts the
        // right little finger or the left thumb here.
        HandEvent moved = One(FromBelow(next < key ? Little : Thumb), key, FINGER_TYPE_MOVE);
        if (distance >= 4) return moved;
        if (last.DownLocation != Thumb) return One(Thumb, key, FINGER_TYPE_EXPEND);
        // Past this test there is exactly one next key, which next.Value below relies on.
        if (!isNextSingle) return One(Thumb, key, FINGER_TYPE_MOVE);

        int held = last.keyArr[Thumb];
        bool leapsBack = next != held && last.getDistance(next.Value) * Outward >= 0;
        bool crosses = next != key && !leapsBack && !(KeyIsWhite(key) && !KeyIsWhite(held));
        // Right thumb on 60, then 59 and 57: the line goes on past the thumb, so finger 1 crosses
        // over to 59.
        return crosses ? One(1, key, FINGER_TYPE_STRIDE) : moved;
    }

    /// <summary>A chord; of more than five keys the lowest five.</summary>
    HandEvent handleMultipleMidiEvent(int[] keys)
    {
        HandEvent state = new(hand);
        int lowest = getKeyIndexOfWhite(keys[0]),
            span = (KeyIsWhite(keys[0]) ? WhiteAbove(keys[^1]) : getKeyIndexOfWhite(keys[^1])) - lowest;
        if (keys.Length == 2)
        {
            (int inner, int outer) = IsRight ? (keys[0], keys[1]) : (keys[1], keys[0]);
            // Keys 60 and 64 are two white keys apart and get fingers 1 and 3 in the right hand;
            // 60 and 67, four apart, get thumb and little finger.
            return span is >= 1 and <= 3 ? state.Press(1, inner).Press(span + 1, outer) : state.Press(Thumb, inner).Press(Little, outer);
        }
        state.Press(FromBelow(0), keys[0]);
        if (keys.Length >= 5)
        {
            for (int i = 1; i < 5; i++) state.Press(FromBelow(i), keys[i]);
        }
        else if (span <= 4)
        {
            // Each key takes a higher place than the one before, even when both round to the same
            // white key: 60, 61, 62 give places 0, 1, 2.
            for (int i = 1, before = 0; i < keys.Length; i++)
            {
                // Every key that is still to come keeps a finger.
                before = Math.Clamp(getKeyIndexOfWhite(keys[i]) - lowest, before + 1, 5 - (keys.Length - i));
                state.Press(FromBelow(before), keys[i]);
            }
        }
        else
        {
            state.Press(FromBelow(4), keys[^1]);
            foreach (int key in keys[1..^1])
            {
                // Inner keys go to the finger nearer their end of the chord. In the right hand 60,
                // 64, 67, 72 give 0, 1, 2, 4, while 60, 67, 72 give 0, 3, 4.
                int below = getKeyIndexOfWhite(key) - lowest, above = lowest + span - getKeyIndexOfWhite(key);
                if (below < above) state.Press(state.IsDown(FromBelow(1)) ? 2 : FromBelow(1), key);
                else state.Press((above < below && keys.Length == 3) || state.IsDown(2) ? FromBelow(3) : 2, key);
            }
        }
        return state;
    }

    /// <summary>One key after a chord.</summary>
    HandEvent multToOneMidiEvent(HandEvent last, int key, int? next)
    {
        // Both arrays run from the thumb side, so their ends show where thumb and little finger
        // would rest. With 60 and 64 under the right hand's fingers 1 and 3, these are 59 and 65.
        int[] fingers = last.GetDownThumbArr(), held = last.GetDownKeys();
        int thumbKey = WhiteKeyAt(getKeyIndexOfWhite(held[0]) - fingers[0] * Outward);
        int littleKey = WhiteKeyAt(getKeyIndexOfWhite(held[^1]) + (Little - fingers[^1]) * Outward);
        if (key < Math.Min(thumbKey, littleKey) || key > Math.Max(thumbKey, littleKey))
            return One(FromBelow(key < next ? Thumb : Little), key);
        if (held.Contains(key)) return One(Array.IndexOf(last.keyArr, key), key);
        if (key == thumbKey || key == littleKey) return One(key == thumbKey ? Thumb : Little, key);
        int toThumb = Math.Abs(getKeyIndexOfWhite(key) - getKeyIndexOfWhite(thumbKey)),
            toLittle = Math.Abs(getKeyIndexOfWhite(key) - getKeyIndexOfWhite(littleKey));
        return One(3 + Math.Sign(toThumb - toLittle), key);
    }
}

public sealed class LeftPianoFingerProcess() : BasePianoFingerProcess(HANDLE_TYPE_LEFT)
{
    const int E1 = 28;

    protected override int FirstFinger(int key, int? next)
    {
        if (!KeyIsWhite(key)) return key + 1 < E1 ? 5 - WhiteAbove(key) : 1;
        // The hand stays on the keyboard: 21 gets the little finger and 26 finger 1, so that the
        // thumb would reach 28.
        if (key < E1) return Little - getKeyIndexOfWhite(key);
        return next >= key ? Little : Thumb;
    }
}

public sealed class RightPianoFingerProcess() : BasePianoFingerProcess(HANDLE_TYPE_RIGHT)
{
    const int F7 = 101;

    /// <summary>
    /// From F7 up the finger rises with the key, so that the hand ends at the last one: 105 gives
    /// 2, black 106 gives 3 and 108 gives 4. Lower white keys get the thumb, black ones finger 1.
    /// </summary>
    protected override int FirstFinger(int key, int? next) =>
        Math.Max(0, getKeyIndexOfWhite(key) - getKeyIndexOfWhite(F7)) + (KeyIsWhite(key) ? 0 : 1);
}
