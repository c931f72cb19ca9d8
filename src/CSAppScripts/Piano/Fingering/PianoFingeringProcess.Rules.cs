namespace CSAppScripts;

// The patterns that lead from one single note to the next. Each answers a finger, or None.
public static partial class PianoFingeringProcess
{
    /// <summary>From a finger on Prev to Curr, with the two different keys that follow; None where there are none.</summary>
    readonly record struct Step(int Direction, int Finger, int Prev, int Curr, int Next1, int Next2)
    {
        public int Interval => getKeyInterval(Prev, Curr);
        public bool IsOutward => LiesOutward(Curr, Prev);
        public bool GoesOnOutward => LiesOutward(Next1, Curr);

        /// <summary>On the little finger's side of the other key.</summary>
        public bool LiesOutward(int key, int other) => Direction == Right ? key > other : key < other;
    }

    /// <summary>The last pattern that fits wins.</summary>
    static Fingered matchFingering(int[] keys, int index, int direction, int prevFinger)
    {
        int after = Array.FindIndex(keys, index, key => key != keys[index]);
        int next1 = after < 0 ? None : keys[after];
        int next2 = after < 0 ? None : keys.Skip(after).FirstOrDefault(key => key != next1, None);
        Step step = new(direction, prevFinger, keys[index - 1], keys[index], next1, next2);

        Fingered found = new(Start, None);
        Take(InOrder, matchShunZhi(step));
        if (step.IsOutward) Take(ThumbUnder, matchChuanZhi(step, found));
        else Take(CrossOver, matchKuaZhi(step, found));
        Take(Stretch, matchKuoZhi(step, found));
        Take(Close, matchSuoZhi(step, found));
        return found.Status == Start ? new(Start, calStartFinger(keys, index, direction)) : found;

        void Take(int status, int finger)
        {
            if (finger != None) found = new(status, finger);
        }
    }

    /// <summary>Fingers in order.</summary>
    static int matchShunZhi(Step step)
    {
        int up = Math.Abs(step.Curr - step.Prev) == 1
            ? step.Curr - step.Prev
            : getPostionForWhiteKey(step.Curr) - getPostionForWhiteKey(step.Prev);
        int finger = step.Finger + (step.Direction == Right ? up : -up);
        return finger is >= 0 and <= 4 ? finger : None;
    }

    /// <summary>The thumb passes under.</summary>
    static int matchChuanZhi(Step step, Fingered found)
    {
        if (step.Finger is 0 or 4 || step.Interval > 4 || step.Next1 == None || !step.GoesOnOutward) return None;
        if (isWhiteKey(step.Prev) && isBlackKey(step.Curr)) return None;
        if (found.Status == Start) return 0;
        bool goesFurther = step.LiesOutward(step.Next2, step.Next1);
        if (step.Next2 != None && !goesFurther) return None;
        return step.Interval > 2 || checkIsOutOf(step.Curr, step.Next1, 2) || (step.Finger == 2 && goesFurther) ? 0 : None;
    }

    /// <summary>A finger crosses over the thumb.</summary>
    static int matchKuaZhi(Step step, Fingered found)
    {
        if (step.Finger != 0 || step.Interval > 4 || (isBlackKey(step.Prev) && isWhiteKey(step.Curr))) return None;
        if (step.Next1 == None) return found.Status == Start ? 1 : None;
        if (found.Status != Start && step.GoesOnOutward) return None;
        return isBlackKey(step.Curr) ? 2 : 1;
    }

    /// <summary>The fingers on the side to which the step goes, thumb first.</summary>
    static IEnumerable<int> FingersAhead(Step step) =>
        step.IsOutward ? Enumerable.Range(step.Finger + 1, 4 - step.Finger) : Enumerable.Range(0, step.Finger);

    /// <summary>The fingers that reach the key by stretching. Of two neighbours only thumb and index span a fifth.</summary>
    static int[] matchKuoZhiArr(Step step) => [.. FingersAhead(step).Where(finger =>
    {
        int apart = Math.Abs(finger - step.Finger);
        return apart < step.Interval - 1 && (apart > 1 || step.Interval < 5 || Math.Min(finger, step.Finger) == 0);
    })];

    /// <summary>The hand stretches.</summary>
    static int matchKuoZhi(Step step, Fingered found)
    {
        int[] fingers = matchKuoZhiArr(step);
        if (step.Interval > 9 || fingers.Length == 0) return None;
        int choice = !step.IsOutward || step.GoesOnOutward ? fingers[0] : fingers[^1];
        if (found.Status == Start) return choice;
        bool runsOutOfFingers = found == new Fingered(InOrder, 4) && step.GoesOnOutward;
        bool isAwkward = choice is 2 or 3 || (choice == 1 && step.Finger != 0);
        return step.Next1 == None || (isAwkward && !runsOutOfFingers) ? None : choice;
    }

    /// <summary>The hand closes, because the line turns back.</summary>
    static int matchSuoZhi(Step step, Fingered found)
    {
        int[] fingers = [.. FingersAhead(step).Where(finger => step.Interval < Math.Abs(finger - step.Finger))];
        if (step.Next1 == None || fingers.Length == 0) return None;
        bool LiesBehind(int key) => key != None && key != step.Prev && step.LiesOutward(key, step.Prev) != step.IsOutward;

        int choice = None;
        if (LiesBehind(step.Next1)) choice = step.IsOutward ? fingers[^1] : fingers[0];
        else if (step.Next1 == step.Prev && LiesBehind(step.Next2)) choice = fingers[^1];
        return found.Status == Start || choice is 0 or 4 ? choice : None;
    }
}
