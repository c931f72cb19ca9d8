/*
 * Turns a list of keys into evenly timed samples and applies them to a node. SetKey gathers the
 * keys; Init_Data then sorts them, shares the samples out among them and fills the position,
 * weight and time tables. CTrans calls Init_Data first, then sets _currIndex from the time table
 * at each frame and calls _NextPos, which passes the position to the callback.
 */
namespace CSGames;

/// <summary>The keyed movement of one node, as a table of 60 positions a second. <see cref="CTrans"/> plays it.</summary>
public sealed class CAnim(Transform root, float _totalTime, bool isLocal, Action<byte, int, Vector3> call)
{
    /// <summary>What the callback is told of.</summary>
    public const byte Report = 1, Stepped = 2, Finished = 3;

    public readonly Transform root = root;
    public readonly bool isLocal = isLocal;
    public readonly List<AnimKey> keyList = [];
    public float _totalTime = _totalTime;
    /// <summary>When false, the keys' weights are sampled too.</summary>
    public bool isFullWeight = true;
    /// <summary>The next sample to apply.</summary>
    public int _currIndex;

    public Action<byte, int, Vector3> call { get; set; } = call;
    public int _moveId { get; set; }
    public Vector3[] _posArr { get; set; } = [];
    public float[] _posLerpArr { get; set; } = [];
    public float[] _timeArr { get; set; } = [];
    public double _startTime { get; set; }
    public Vector3 _targetPos { get; set; }
    public int _totalCount { get; set; }

    Vector3 Place => isLocal ? root.LocalPosition : root.Position;

    public void SetKey(float time, Vector3 pos, float weight = 1) => keyList.Add(new AnimKey(time, pos, weight));

    /// <summary>
    /// Takes effect at the next Init_Data, since the tables are built there.
    /// </summary>
    public void TimeScale(float _timeRatio)
    {
        foreach (AnimKey key in keyList) key.timePoint *= _timeRatio;
    }

    /// <summary>Interrupts older movements of the node. A time of 0 or less keeps the one that it has.</summary>
    public void Init_Data(float totalTime)
    {
        Begin();
        if (totalTime > 0) _totalTime = totalTime;
        int count = Math.Max(0, (int)(CVector3.targetFrameRate * _totalTime));
        _totalCount = count;
        _timeArr = [.. Enumerable.Range(0, count).Select(i => _totalTime * (i + 0.5f) / count)];

        // The negated comparison also drops NaN. A list emptied here gets one key at the node's
        // present place, so the movement stands still.
        keyList.RemoveAll(key => !(MathF.Abs(key.pos.x) <= int.MaxValue));
        if (keyList.Count == 0) SetKey(1, Place);
        AnimKey[] keys = [.. keyList.OrderBy(key => key.timePoint)];
        _calc_GetKeyArrCount(keys);
        Calc_posArr(keys);
        Calc_WeightArr(keys);
    }

    /// <summary>
    /// Keeps the given arrays themselves. _posArr must not be empty and needs an entry for each
    /// time in _timeArr, as CTrans uses one index for both.
    /// </summary>
    public void Init_Data(Vector3[] _posArr, float[] _timeArr)
    {
        Begin();
        (this._posArr, this._timeArr) = (_posArr, _timeArr);
        _targetPos = _posArr[^1];
        _totalCount = _posArr.Length;
    }

    void Begin()
    {
        // An older run in CTrans compares its own id with the node's and stops when they differ.
        _moveId = CTransform.ResetMoveId(root);
        _startTime = Time.Now;
        _currIndex = 0;
    }

    /// <summary>The last key takes what the rounding leaves over.</summary>
    void _calc_GetKeyArrCount(AnimKey[] keys)
    {
        float before = 0;
        foreach (AnimKey key in keys)
        {
            key._unitCount = (int)(_totalTime * (key.timePoint - before) * CVector3.targetFrameRate);
            before = key.timePoint;
        }
        // In 1 second with keys at 0.33 and 1, 19.8 and 40.2 are cut to 19 and 40; the last key
        // becomes 41, so the positions match the 60 entries of _timeArr.
        keys[^1]._unitCount += _totalCount - keys.Sum(key => key._unitCount);
    }

    void Calc_posArr(AnimKey[] keys)
    {
        _posArr = Sample(keys, Place, key => key.pos, Vector3.Lerp);
        _targetPos = keys[^1].pos;
    }

    void Calc_WeightArr(AnimKey[] keys) => _posLerpArr = isFullWeight ? [] : Sample(keys, 1f, key => key.weight, float.Lerp);

    static T[] Sample<T>(AnimKey[] keys, T from, Func<AnimKey, T> valueOf, Func<T, T, float, T> between)
    {
        List<T> samples = [];
        foreach (AnimKey key in keys)
        {
            // Samples lie mid-step: a count of 4 gives 0.125, 0.375, 0.625 and 0.875. A key with
            // no samples still becomes the start of the next stretch.
            for (int i = 0; i < key._unitCount; i++) samples.Add(between(from, valueOf(key), (i + 0.5f) / key._unitCount));
            from = valueOf(key);
        }
        return [.. samples];
    }

    /// <summary>Only <see cref="Stepped"/> moves the node.</summary>
    public void _NextPos(byte callType)
    {
        Vector3 pos = callType switch
        {
            Finished => _targetPos,
            Stepped => _posArr[_currIndex++],
            Report => root.Position,
            _ => -Vector3.forward,
        };
        if (callType == Stepped && isLocal) root.LocalPosition = pos;
        else if (callType == Stepped) root.Position = pos;
        // After Stepped the index has already moved on, so the callback gets the one after the
        // applied sample.
        call?.Invoke(callType, _currIndex, pos);
    }

    public override string ToString() => root.Name;
}
