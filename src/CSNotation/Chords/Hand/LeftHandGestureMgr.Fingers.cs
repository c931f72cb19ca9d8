using StageEngine;
using static CSNotation.NeckMeasures;

namespace CSNotation;

// From the table to the places of the five fingertips.
public sealed partial class LeftHandGestureMgr
{
    const int Unset = -2;
    const float IdleGap = bilateralFingerHasNoFretMultiple;

    /// <summary>The first finger alone lies across strings, up to <see cref="_pressureMaxChordNum"/>.</summary>
    [NotCopied] public bool _hasPressureFinger;
    [NotCopied] public int _pressureMaxChordNum;
    /// <summary>0 when no two fingers share a fret; 1 when the later one is on a lower-numbered string, else 2.</summary>
    [NotCopied] public int twoFingerInOneFretType;

    /// <summary>The fingers that the table names on several strings.</summary>
    [NotCopied] readonly List<int> _pressureFingerList = [];
    int _minFret, _maxFret, _minChord, _maxChord, fretSpan;
    bool hasPose, provIsAllNull;

    FingerKey Index => fingerStateList[1];
    FingerKey Middle => fingerStateList[2];
    FingerKey Ring => fingerStateList[3];
    FingerKey Little => fingerStateList[4];
    Vector3 Beside => measures.doubleFingerInSimPinDamping;
    static Vector3 Lift => raisingHandDamping;
    bool twoFingerInOneFret => twoFingerInOneFretType != 0;
    bool AreBarresReduced => _pressureFingerList is not ([] or [1]);

    Vector3 Grid(FingerKey finger) => Grid(finger._fret, finger.LastString);

    /// <summary>False when there is nothing to show.</summary>
    /// <param name="table">For each string its fret (0 open) and its finger (1 to 4, else none).</param>
    /// <param name="specialSituation">Its last digit:
    /// 0 only moves, 1 then slides by the tens, 5 then pulls the string of that finger.</param>
    public bool SetHandPosition(int[,] table, int specialSituation)
    {
        if (neck == null) return false;
        Read(table);
        ShowMarkers();
        if (AreBarresReduced) ReduceBarres();
        if (fingerStateList.All(finger => finger.isNull)) return LiftFingers();
        provIsAllNull = false;

        PlacePressing();
        SpreadOnOneFret();
        GiveIdleFingersFrets();
        PlaceInnerIdle();
        PlaceOuterIdle();
        fingerStateList[0].fingerPos = Grid(Index._fret < -1 ? Middle._fret : Index._fret, 3) + measures.thumbAndGuitaDisDamping;
        for (int k = 1; k < fingerTotalNum; k++)
            fingerStateList[k].fingerRot = Quaternion.Euler(Fingers[k].fingerMidJoint.LocalEulerAngles with { z = BendOf(k) });
        PlaceWrist();

        int afterwards = Math.Abs(specialSituation % 10);
        if (afterwards is 0 or Slide or Pluck) StartMoveArtifice();
        if (afterwards == Slide) StartRoutine(SlideBy(table, specialSituation / 10), nameof(SetHandPosition));
        if (afterwards == Pluck) StartRoutine(PullString(specialSituation / 10), nameof(SetHandPosition));
        return hasPose = true;
    }

    static void Widen(ref int low, ref int high, int value) =>
        (low, high) = low == Unset && high == Unset ? (value, value) : (Math.Min(low, value), Math.Max(high, value));

    void Read(int[,] table)
    {
        _pressureFingerList.Clear();
        (twoFingerInOneFretType, _pressureMaxChordNum) = (0, 0);
        _minFret = _maxFret = _minChord = _maxChord = Unset;
        foreach (FingerKey finger in fingerStateList)
            (finger._fret, finger._chord, finger.isPressureFinger, finger.fingerIconObj, finger.fingerLineRender) =
                (-1, -1, false, null, null);
        for (int s = 0; s < measures.guitaChordTotalNum; s++)
            if (table[s, 1] is > 0 and < fingerTotalNum) Press(table[s, 1], s, table[s, 0] - 1);
        foreach (FingerKey finger in fingerStateList) finger.isNull = finger._chord == -1 || finger._fret == -1;
        _hasPressureFinger = _pressureFingerList.Count > 0;
    }

    void Press(int k, int s, int fret)
    {
        FingerKey finger = fingerStateList[k];
        finger._fret = Math.Max(-1, fret);
        Widen(ref _minChord, ref _maxChord, s);
        if (fret < 0) return;
        Widen(ref _minFret, ref _maxFret, fret);
        if (finger._chord == -1)
        {
            finger._chord = s;
            return;
        }
        if (!finger.isPressureFinger) _pressureFingerList.Add(k);
        finger.isPressureFinger = true;
        finger._chord = (finger._chord == 0 ? PointCtr.Strings : finger._chord) * 10 + s;
        (_minChord, _maxChord, _pressureMaxChordNum) = (0, 5, s);
    }

    /// <summary>Only the first finger can lie flat; where others would have to, each stands on its last string.</summary>
    void ReduceBarres()
    {
        foreach (int k in _pressureFingerList) fingerStateList[k]._chord %= 10;
        (_hasPressureFinger, _pressureMaxChordNum) = (false, measures.guitaChordTotalNum);
    }

    bool LiftFingers()
    {
        if (!hasPose || provIsAllNull) return hasPose;
        foreach (FingerKey finger in fingerStateList[1..])
            (finger.fingerPos, finger.fingerRot) = (finger.fingerPos + Lift, Quaternion.Euler(finger.fingerRot.EulerAngles * 0.8f));
        StartMoveArtifice();
        return provIsAllNull = true;
    }

    void PlacePressing()
    {
        Dictionary<int, FingerKey> firstOnFret = [];
        Vector3 apart = measures.twoFingerInOneFretMultiple * Beside;
        foreach (FingerKey finger in fingerStateList.Where(finger => !finger.isNull))
        {
            finger.fingerPos = Grid(finger);
            if (firstOnFret.TryAdd(finger._fret, finger)) continue;
            FingerKey earlier = firstOnFret[finger._fret];
            twoFingerInOneFretType = finger._chord < earlier._chord ? 1 : 2;
            if (!_hasPressureFinger) finger.fingerPos += apart;
            earlier.fingerPos -= apart;
        }
    }

    void SpreadOnOneFret()
    {
        if (Middle.isNull || Ring.isNull || Middle._fret != Ring._fret) return;
        bool hasIndex = !Index.isNull && Index._fret == Middle._fret, hasLittle = !Little.isNull && Little._fret == Ring._fret;
        if (hasIndex && hasLittle) Shift((Index, -1.5f), (Middle, -0.8f), (Ring, 0), (Little, 0.9f));
        else if (hasLittle) Shift((Middle, -1), (Ring, 0), (Little, 0.9f));
        else if (hasIndex) Shift((Index, -1), (Middle, 0), (Ring, 0.9f));

        void Shift(params (FingerKey, float)[] shifts)
        {
            foreach ((FingerKey finger, float steps) in shifts)
                finger.fingerPos = Grid(finger) + steps * threeFingerInOneFretMultiple * Beside;
        }
    }

    /// <summary>One fret for each finger, counted from the nearest that presses.</summary>
    void GiveIdleFingersFrets()
    {
        int[] pressing = [.. Enumerable.Range(1, 4).Where(k => !fingerStateList[k].isNull)];
        foreach (int j in Enumerable.Range(1, 4).Except(pressing))
        {
            int nearest = pressing.MinBy(k => Math.Abs(k - j));
            FingerKey finger = fingerStateList[j];
            (finger._fret, finger._chord) = (fingerStateList[nearest]._fret + j - nearest, IsGuitar ? _minChord : 0);
            (_minFret, _maxFret) = (Math.Min(_minFret, finger._fret), Math.Max(_maxFret, finger._fret));
        }
        fretSpan = _maxFret - _minFret;
        if (fretSpan <= 1) _maxFret++;
    }

    void PlaceInnerIdle()
    {
        if (fretSpan is < 1 or > 4) return;
        bool isNarrow = fretSpan <= 2;
        if (Middle.isNull && Ring.isNull && !Index.isNull && !Little.isNull)
        {
            float near = fretSpan == 3 ? 0.7f : 0.65f;
            Hover(Middle, Index, Little, 0.75f, near);
            Hover(Ring, Index, Little, 0.25f, 1 - near);
        }
        else if (Ring.isNull && !Middle.isNull && !Little.isNull) Hover(Ring, Middle, Little, isNarrow ? 0.65f : 0.5f, 0.5f);
        else if (Middle.isNull && !Index.isNull && !Ring.isNull)
            Hover(Middle, Index, Ring, isNarrow ? 0.75f : 0.5f, isNarrow ? 0.6f : 0.5f);
        else if (isNarrow && Ring.isNull && !Index.isNull && !Middle.isNull) Hover(Ring, Middle, Little, 0.75f, 0.6f);
    }

    /// <summary>Between two others; both shares are those of the lower finger.</summary>
    void Hover(FingerKey idle, FingerKey lower, FingerKey higher, float stringShare, float placeShare)
    {
        idle._chord = (int)(stringShare * lower.LastString + (1 - stringShare) * higher.LastString);
        idle.fingerPos = Vector3.Lerp(Grid(higher), Grid(lower), placeShare) + Lift;
    }

    void PlaceOuterIdle()
    {
        if (Middle.isNull && _hasPressureFinger)
            (Middle.fingerPos, Middle._chord) = (Index.fingerPos + Beside + 0.5f * Lift, _pressureMaxChordNum - 1);
        if (Index.isNull) PlaceIdleIndex();
        if (!Little.isNull) return;
        if (Ring.isNull) PlaceIdleRingAndLittle();
        else PlaceIdleLittle();
    }

    void PlaceIdleIndex()
    {
        if (!Middle.isNull)
        {
            bool isHigh = Middle._chord >= 3;
            Index._chord = isHigh ? Middle._chord - 1 : Middle._chord;
            Index.fingerPos = Grid(Middle._fret, Index._chord) - (isHigh && !twoFingerInOneFret ? 1 : 1.5f) * IdleGap * Beside + Lift;
            return;
        }
        if (Ring.isNull)
        {
            Ring.fingerPos = Little.fingerPos - IdleGap * Beside + Lift;
            Middle.fingerPos = Ring.fingerPos - IdleGap * Beside;
            _minFret++;
        }
        else
        {
            Middle.fingerPos = Ring.fingerPos - 0.8f * IdleGap * Beside + Lift;
            Index._chord = Middle._chord = Ring._chord;
        }
        Index.fingerPos = Middle.fingerPos - IdleGap * Beside;
    }

    void PlaceIdleRingAndLittle()
    {
        static int Lower(int s) => s < 2 ? s : s - 1;
        bool isIndexAlone = Middle.isNull;
        if (isIndexAlone) (Middle.fingerPos, Middle._chord) = (Index.fingerPos + IdleGap * Beside + Lift, Lower(Index.LastString));
        bool isHigh = Middle._chord >= 3;
        if (isHigh) Ring.fingerPos = Grid(Middle._fret, 3) + IdleGap * Beside + (isIndexAlone ? 0.6f : 0.8f) * Lift;
        else Ring.fingerPos = Middle.fingerPos + IdleGap * Beside + (isIndexAlone ? 0.5f : 1) * Lift;
        Ring._chord = isHigh ? 3 : isIndexAlone ? Middle._chord : Lower(Middle._chord);
        Little._chord = isIndexAlone ? Ring._chord : Lower(Ring._chord);
        Little.fingerPos = Ring.fingerPos + IdleGap * Beside + 0.5f * Lift;
    }

    void PlaceIdleLittle()
    {
        if (!_hasPressureFinger) _minChord = Math.Max(0, _minChord - 1);
        Little._chord = !_hasPressureFinger ? (_maxChord + _minChord) / 2 : Ring._chord < 2 ? Ring._chord : Ring._chord - 1;
        bool isCrossed = !_hasPressureFinger && Index._fret == Ring._fret && Ring._chord < Index._chord;
        float gaps = _hasPressureFinger && fretSpan == 2 ? 1.2f : isCrossed ? 1.1f : measures.miniFingerMul;
        Little.fingerPos = Grid(Ring._fret, Little._chord) + gaps * IdleGap * Beside + Lift;
    }
}
