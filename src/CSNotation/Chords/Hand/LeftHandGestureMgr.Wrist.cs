using StageEngine;
using static CSNotation.NeckMeasures;

namespace CSNotation;

// How far the fingers bend, and where the wrist goes with them.
public sealed partial class LeftHandGestureMgr
{
    bool IsIndexAcrossRing => fretSpan < 2 && Index._fret == Ring._fret && Index._chord >= Ring._chord;
    bool IsMiddleAcrossLittle => fretSpan < 2 && Middle._fret == Little._fret && Middle._chord >= Little._chord;
    bool AreTwoBesideBarre => Index.isPressureFinger && Middle._fret == Index._fret + 1 && Ring._fret == Middle._fret;

    float BendOf(int k)
    {
        FingerKey finger = fingerStateList[k];
        int s = finger.LastString == measures.guitaChordTotalNum ? 0 : StringOf(finger.LastString);
        float bend = measures.allFingerMidJointAngles[k][s];
        if (finger.isNull) bend *= IdleShare(k, s);
        else if (k != 4 && Little._chord == 5 && finger._chord < 2) bend = 110;
        if (k == 1 && _hasPressureFinger)
            bend = measures.PressureFingerAngles[s] + fingerOneRotDamping * 0.33f * ((_maxChord + _minChord) / 2f - 2.5f);

        if (k != 1 && _pressureFingerList.Contains(k)) return bend + 20;
        if (!AreBarresReduced) return bend;
        return bend * (IsGuitar ? k == 1 ? 1 : 0.8f : k == 1 ? 0.7f : 0.6f);
    }

    float IdleShare(int k, int s) => k switch
    {
        1 => Index._chord >= 2 ? 0.9f : 0.7f,
        2 => _hasPressureFinger && Middle._chord >= 4 ? 0.7f : 0.9f,
        3 => 0.9f,
        _ when _hasPressureFinger => !Ring.isNull ? 1 : Middle.isNull ? 0.7f : 0.9f,
        _ when Ring.isNull => 0.8f,
        _ when s < 4 => 1,
        _ => IsGuitar ? 1.2f - 0.017f * (_maxChord + 1) : 1.1f - 0.027f * (_maxChord + 1),
    };

    void PlaceWrist()
    {
        _maxFret += !IsGuitar ? UkuleleWindowShift() : _hasPressureFinger ? BarreWindowShift() : GuitarWindowShift();
        int top = measures.guitaChordTotalNum - 1;
        Vector3 place = (Grid(_maxFret, top) + Grid(_minFret, top)) / 2;
        place += measures.artificeAndGuitaDisDamping + measures.PressureFingerDisDamping[_pressureMaxChordNum];
        Vector3 turn = _hasPressureFinger ? artificeStartRot : FreeTurn();
        if (_hasPressureFinger && fretSpan >= 4)
        {
            float away = _maxFret / 16 * -0.03f + 0.01f;
            place += new Vector3((16 - _maxFret) * -0.04f / 16, away, away);
            turn.z -= 10;
        }
        else if (!_hasPressureFinger && twoFingerInOneFret)
        {
            place += (twoFingerInOneFretType == 2 ? 0.5f : -0.6f) * Beside;
            if (twoFingerInOneFretType == 1) turn += CrossedTurn();
        }
        (artificeTargetPosition, artificeTargetRotation) = (place, Quaternion.Euler(turn));
        artificePressureRotation = Quaternion.Euler(measures.PressureFingerAngleList[_pressureMaxChordNum]);
    }

    Vector3 FreeTurn()
    {
        float Along(Vector2 range, float strings) => range.x + (range.y - range.x) * strings / measures.guitaChordTotalNum;
        return new Vector3(
            Along(measures.artificeXAngleRange, Little._chord),
            Along(measures.artificeYAngleRange, 0.3f * (0.7f * Little._chord + Ring._chord) - 0.6f * Middle._chord - 0.5f * Index._chord),
            Along(artificeZAngleRange, 0.2f * Index._chord + 0.1f * Middle._chord + 0.2f * (Ring._chord + 0.5f * Little._chord)));
    }

    Vector3 CrossedTurn()
    {
        if (fingerStateList[2..].All(finger => finger._fret == Index._fret)) return new Vector3(0, 20, 0);
        if (IsIndexAcrossRing) return new Vector3(IsGuitar ? -10 : -15, 0, 0);
        return new Vector3(IsMiddleAcrossLittle ? -10 : IsGuitar ? -7 : -5, 0, 0);
    }

    // By how many frets the hand's upper end is moved for grips that would look cramped; the first rule that fits holds.

    int GuitarWindowShift()
    {
        (int index, int middle, int ring, int little) = (Index._fret, Middle._fret, Ring._fret, Little._fret);
        return fretSpan switch
        {
            3 when !Little.isNull && !twoFingerInOneFret => 1,
            _ when AreTwoBesideBarre => -1,
            2 when middle == little => 1,
            2 when ring == little => Index.isNull ? 1 : 0,
            2 when Middle.isNull && Ring.isNull => Little.isPressureFinger ? -1 : 0,
            2 when twoFingerInOneFret => -1,
            _ when twoFingerInOneFret && IsIndexAcrossRing => -2,
            _ when twoFingerInOneFret && IsMiddleAcrossLittle => -1,
            3 when ring == index => -1,
            3 when index == middle => ring == little ? -1 : -2,
            3 when little == middle => 1,
            3 when ring == middle => -1,
            4 when index == middle => Index._chord < Middle._chord ? -1 : -2,
            4 when middle == little => 1,
            4 when middle == ring && middle == index + 1 => -1,
            1 => -1,
            _ => 0,
        };
    }

    int BarreWindowShift()
    {
        (int index, int middle, int ring, int little) = (Index._fret, Middle._fret, Ring._fret, Little._fret);
        return (fretSpan == 3 ? -1 : 0) + fretSpan switch
        {
            _ when AreTwoBesideBarre => -1,
            3 when little == middle => 1,
            2 when ring == little => middle == little ? 0 : -1,
            2 when Ring.isNull && Middle.isNull => -1,
            4 when middle == little => 0,
            4 when (middle == ring && middle - index >= 2) || ring == little => 1,
            4 => -1,
            _ => 0,
        };
    }

    int UkuleleWindowShift()
    {
        int shift = 0;
        if (_hasPressureFinger && twoFingerInOneFret && fretSpan == 1 && Middle._fret == Little._fret) shift = 1;
        else if (!_hasPressureFinger && twoFingerInOneFret)
        {
            if (IsIndexAcrossRing) return -2;
            if (IsMiddleAcrossLittle) return -1;
            if (fretSpan == 4 && Index._fret == Middle._fret) shift = -1;
        }
        bool isCramped = AreTwoBesideBarre || (_hasPressureFinger && (fretSpan == 3 || (fretSpan == 2 && !Little.isNull)));
        return isCramped ? shift - 1 : shift;
    }
}
