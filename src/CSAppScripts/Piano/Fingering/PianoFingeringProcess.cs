namespace CSAppScripts;

/// <summary>For each beat: its fingers (null for a chord that no hand can play), its keys, and how the hand got there.</summary>
public record struct FingerEntity(int[][] fingerIndexArrArr, int[][] keyIndexArrArr, int[] statusArr, int[] beatRenderIndexArr);

/// <summary>
/// Fingers a line for one hand by the patterns that piano teachers name. Keys count from 0 (A0), fingers from 0 (thumb);
/// direction 1 is the right hand, 0 the left.
/// </summary>
public static partial class PianoFingeringProcess
{
    const int Right = 1, None = -1;
    // How a single note is reached.
    const int Start = 0, InOrder = 1, ThumbUnder = 2, CrossOver = 3, Stretch = 4, Close = 5;

    readonly record struct Fingered(int Status, int Finger);

    /// <summary>169 beats to try it with; a new copy each time, since fingering changes what it is given.</summary>
    public static int[][] testData
    {
        get
        {
            int[] opening = [64, 60, 60, 65, 60, 60, 64, 60, 59, 60, 62, 55];
            int[] joy = [64, 64, 65, 67, 67, 65, 64, 62, 60, 60, 62, 64, 64, 62, 62], joyEnd = [.. joy[..12], 62, 60, 60];
            int[] star = [60, 60, 67, 67, 69, 69, 67, 65, 65, 64, 64, 62, 62, 60], starMiddle = [67, 67, 65, 65, 64, 64, 62];
            int[] twinkle = [.. star, .. starMiddle, .. starMiddle, .. star], scale = [79, 77, 76, 74, 72, 71, 69, 67, 65, 64, 62];
            int[] melody = [.. opening, .. opening, .. joy, .. joyEnd, .. twinkle,
                .. twinkle.Select(pitch => pitch + 12), .. joyEnd, .. scale];
            int[][] chords = [[60, 64, 67], [60, 65, 69], [59, 62, 65, 67], [60, 64, 67, 72], [60, 62, 64, 65, 67]];
            return [.. melody.Select(pitch => new[] { pitch }), .. chords];
        }
    }

    public static bool isBlackKey(int index) => Array.BinarySearch(PianoKeys.Black, index) >= 0;
    public static bool isWhiteKey(int index) => Array.BinarySearch(PianoKeys.White, index) >= 0;

    /// <summary>A black key has the place of the white one above it.</summary>
    static int getPostionForWhiteKey(int index) => Array.FindIndex(PianoKeys.White, white => white >= index);

    /// <summary>As musicians count: a third is 3. The same key is 0.</summary>
    static int getKeyInterval(int index1, int index2) =>
        index1 == index2 ? 0 : Math.Abs(getPostionForWhiteKey(index1) - getPostionForWhiteKey(index2)) + 1;

    static bool checkIsOutOf(int index1, int index2, int du) => getKeyInterval(index1, index2) > du;

    /// <summary>Turns the given pitches into sorted keys in place. A beat without pitches gets no fingers.</summary>
    public static FingerEntity calPianoFingering(int[][] pitchArrArr, int[] beatRenderIndexArr, int direction)
    {
        List<int[]> fingers = [];
        List<int> statuses = [], run = [];
        foreach (int[] keys in pitchArrArr)
        {
            for (int i = 0; i < keys.Length; i++) keys[i] -= PianoKeys.LowestPitch;
            Array.Sort(keys);
            if (keys.Length == 1)
            {
                run.Add(keys[0]);
                continue;
            }
            EndRun();
            fingers.Add(chordFingerProcess(keys, direction));
            statuses.Add(fingers[^1] == null ? 1 : 0);
        }
        EndRun();
        return new([.. fingers], [.. pitchArrArr], [.. statuses], beatRenderIndexArr);

        void EndRun()
        {
            if (run.Count == 0) return;
            foreach (Fingered note in singleFingerProcess([.. run], direction))
            {
                fingers.Add([note.Finger]);
                statuses.Add(note.Status);
            }
            run.Clear();
        }
    }

    // Single notes

    /// <summary>A leap of more than a fifth begins a new group.</summary>
    static Fingered[] singleFingerProcess(int[] keyArr, int direction)
    {
        List<int[]> groups = [];
        for (int first = 0, i = 1; i <= keyArr.Length; i++)
        {
            if (i < keyArr.Length && !checkIsOutOf(keyArr[i - 1], keyArr[i], 5)) continue;
            groups.Add(keyArr[first..i]);
            first = i;
        }
        return groups.Count == 1 ? calSingleGroupFinger(keyArr, direction, None) : calMultiGroupFinger(groups, direction);
    }

    static Fingered[] calSingleGroupFinger(int[] keys, int direction, int firstFinger)
    {
        var result = new Fingered[keys.Length];
        result[0] = firstFinger == None ? new(Start, calStartFinger(keys, 0, direction)) : new(Stretch, firstFinger);
        for (int i = 1; i < keys.Length; i++)
            result[i] = keys[i] == keys[i - 1]
                ? new(InOrder, result[i - 1].Finger)
                : matchFingering(keys, i, direction, result[i - 1].Finger);
        return result;
    }

    static int calStartFinger(int[] keys, int index, int direction)
    {
        int key = keys[index], lowest = key, highest = key, taken = 0;
        foreach (int other in keys.Skip(index))
        {
            if (checkIsOutOf(Math.Min(lowest, other), Math.Max(highest, other), 5)) break;
            (lowest, highest) = (Math.Min(lowest, other), Math.Max(highest, other));
            taken++;
        }
        if (taken > 1) return Math.Abs(getPostionForWhiteKey(key) - getPostionForWhiteKey(direction == Right ? lowest : highest));

        int next1 = index + 1 < keys.Length ? keys[index + 1] : None, next2 = index + 2 < keys.Length ? keys[index + 2] : None;
        if (key > next1 && key > next2) return direction == Right ? 4 : 1;
        if (key < next1 && key < next2) return direction == Right ? 1 : 4;
        return 2;
    }

    /// <summary>Chooses each group's first finger so that the leap to the next group starts from a good one.</summary>
    static Fingered[] calMultiGroupFinger(List<int[]> groups, int direction)
    {
        List<Fingered> result = [];
        bool stretchesOn = false;
        for (int g = 0; g < groups.Count; g++)
        {
            int[] group = groups[g], following = g + 1 < groups.Count ? groups[g + 1] : [];
            int[] keys = [.. group, .. following.Distinct().Take(2)];
            int[] candidates = stretchesOn
                ? matchKuoZhiArr(new(direction, result[^1].Finger, groups[g - 1][^1], group[0], None, None))
                : [];
            if (candidates.Length == 0) candidates = [None, 0, 1, 2, 3, 4];
            bool isFree = following.Length == 0 || checkIsOutOf(group[^1], following[0], 8);

            List<(Fingered[] Notes, int Starts, int Score)> tried = [];
            foreach (int candidate in candidates)
            {
                if (tried.Count > 0 && candidate == tried[0].Notes[0].Finger) continue;
                Fingered[] notes = calSingleGroupFinger(keys, direction, candidate);
                int starts = notes.Count(note => note.Status == Start);
                int score = isFree ? 0 : LeapScore(new(direction, notes[group.Length - 1].Finger, group[^1], following[0], None, None));
                tried.Add((notes, starts, score));
                if (starts == 0 && (isFree || score == 5)) break;
            }
            stretchesOn = tried.Exists(attempt => attempt.Score > 0);
            if (stretchesOn) tried.RemoveAll(attempt => attempt.Score == 0);
            result.AddRange(tried.OrderBy(attempt => attempt.Starts).ThenByDescending(attempt => attempt.Score)
                .First().Notes[..group.Length]);
        }
        return [.. result];
    }

    /// <summary>0 when the hand cannot stretch from this finger.</summary>
    static int LeapScore(Step leap) => (leap.IsOutward, leap.Finger) switch
    {
        (true, <= 2) => 5 - leap.Finger,
        (false, 1) => leap.Interval <= 6 ? 4 : 0,
        (false, 2) => 4,
        (false, >= 3) => 5,
        _ => 0,
    };

    // Chords

    /// <summary>Null for more keys than fingers, more than an octave, or one key twice.</summary>
    static int[] chordFingerProcess(int[] keys, int direction)
    {
        if (keys.Length is 0 or > 5 || checkIsOutOf(keys[0], keys[^1], 8) || keys.Distinct().Count() < keys.Length) return null;
        int span = getKeyInterval(keys[0], keys[^1]);
        if (keys.Length == 2)
        {
            int[] pair = span >= 5 ? [0, 4] : keys.All(isBlackKey) ? [1, span <= 2 ? 2 : 3] : [0, span];
            return direction == Right ? pair : [pair[1], pair[0]];
        }
        int[] right;
        if (keys.Length == 5) right = [0, 1, 2, 3, 4];
        else if (span <= 5) right = [0, .. keys[1..].Select(key => getKeyInterval(keys[0], key) - 1)];
        else if (keys.Length == 3) right = [0, !checkIsOutOf(keys[0], keys[1], 2) ? 1 : !checkIsOutOf(keys[1], keys[2], 2) ? 3 : 2, 4];
        else
        {
            int low = keys[1] - keys[0], middle = keys[2] - keys[1], high = keys[3] - keys[2];
            if (low > middle && low > high) right = [0, 2, 3, 4];
            else if (middle > low && middle > high) right = [0, 1, 3, 4];
            else if (high > low && high > middle) right = [0, 1, 2, 4];
            else return direction == Right ? [0, 1, 2, 4] : [4, 2, 1, 0];
        }
        return direction == Right ? right : Array.ConvertAll(right, finger => 4 - finger);
    }
}
