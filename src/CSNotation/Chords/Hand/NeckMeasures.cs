/*
 * Holds the numbers by which a left hand is posed, as data without behaviour. What both
 * instruments share lies in constants and static fields; what differs by instrument lies in two
 * ready sets, Guitar and Ukulele. The tables are indexed by finger or by string, so their lengths
 * must agree with guitaChordTotalNum and with each other when a set is changed or added. Both sets
 * are single shared objects: code that writes to a field or an array element changes it for every
 * reader.
 */
using StageEngine;

namespace CSNotation;

/// <summary>
/// NeckHandView chooses by the number of frets it is given: five or six take Guita, one to four
/// take Ukulele.
/// </summary>
public enum GuitaType { Guita = 0, Ukulele = 1 }

/// <summary>
/// How a left hand holds one kind of instrument. Metres and degrees; x runs from the nut to the body, z out of the fingerboard.
/// </summary>
public sealed record NeckMeasures
{
    /// <summary>
    /// These hold for both instruments, unlike twoFingerInOneFretMultiple, which is 0.6 for one and
    /// 0.5 for the other.
    /// </summary>
    public const float bilateralFingerHasNoFretMultiple = 2, threeFingerInOneFretMultiple = 0.6f, fingerOneRotDamping = 30;
    public static readonly Vector3 raisingHandDamping = new(0, 0, 0.02f), artificeStartRot = new(16, 16, 2);
    public static readonly Vector2 artificeZAngleRange = new(-50, 15);

    public string template;
    /// <summary>
    /// The number of strings, 6 or 4. PressureFingerAngles and each row of allFingerMidJointAngles
    /// have this many entries; the two tables for the wrist's target have one more, 7 or 5.
    /// </summary>
    public int guitaChordTotalNum;
    public float moveAGestureTime, miniFingerMul, twoFingerInOneFretMultiple;
    /// <summary>From one finger to its neighbour on the same fret.</summary>
    public Vector3 doubleFingerInSimPinDamping;
    public Vector3 thumbAndGuitaDisDamping, artificeAndGuitaDisDamping;
    /// <summary>
    /// The pairs are not sorted: Y goes from 12 down to -5 for the guitar and from 25 down to 0 for
    /// the ukulele, so x must not be taken for the minimum.
    /// </summary>
    public Vector2 artificeXAngleRange, artificeYAngleRange;
    /// <summary>The bend of a barre finger, by its last string.</summary>
    public float[] PressureFingerAngles;
    /// <summary>By finger and string.</summary>
    public float[][] allFingerMidJointAngles;
    /// <summary>The turn and the shift of the wrist's target, by the string at which a barre ends.</summary>
    public Vector3[] PressureFingerAngleList, PressureFingerDisDamping;
    /// <summary>
    /// Five entries, as many as allFingerMidJointAngles has rows. 351.8 is the same turn as -8.2,
    /// so blending the raw numbers would take the long way round.
    /// </summary>
    public Vector3[] fingerTipRotates;

    public static readonly NeckMeasures Guitar = new()
    {
        template = "ChordFinger/Guita 1",
        guitaChordTotalNum = 6,
        moveAGestureTime = 0.05f,
        miniFingerMul = 1.3f,
        twoFingerInOneFretMultiple = 0.6f,
        doubleFingerInSimPinDamping = new(0.015f, -0.005f, -0.002f),
        thumbAndGuitaDisDamping = new(0.03f, 0.06f, 0.02f),
        artificeAndGuitaDisDamping = new(-0.0025f, -0.02f, -0.05f),
        artificeXAngleRange = new(10, 20),
        artificeYAngleRange = new(12, -5),
        PressureFingerAngles = [0, 105, 85, 65, 65, 45],
        allFingerMidJointAngles =
            [[90, 80, 70, 60, 55, 50], [110, 105, 95, 80, 70, 65], [115, 105, 95, 80, 70, 60],
                [110, 105, 90, 70, 60, 45], [105, 97, 85, 70, 55, 40]],
        PressureFingerAngleList =
            [new(-30, -100, 65), new(-35, -115, 40), new(-30, -125, 40), new(-30, -130, 40),
                new(-30, -120, 45), new(-35, -115, 40), new(-30, -100, 65)],
        PressureFingerDisDamping =
        [
            new(-0.02f, -0.005f, 0.015f), new(0.02f, -0.01f, 0), new(0.02f, -0.01f, -0.005f), new(0, -0.01f, 0.01f),
            new(0.01f, -0.016f, 0), new(0, -0.01f, 0.005f), new(-0.02f, -0.02f, -0.02f),
        ],
        fingerTipRotates = [new(351.8f, 291.3f, 250.7f), new(6, 11, 101.5f), new(10, 10, 0), new(8.9f, 28, 0), new(25, 30, 0)],
    };

    /// <summary>
    /// String indices 4 and 5, valid in the guitar's joint and barre tables, are out of range in
    /// these.
    /// </summary>
    public static readonly NeckMeasures Ukulele = new()
    {
        template = "ChordFinger/Ukulele 1",
        guitaChordTotalNum = 4,
        moveAGestureTime = 0.1f,
        miniFingerMul = 1,
        twoFingerInOneFretMultiple = 0.5f,
        doubleFingerInSimPinDamping = new(0.015f, -0.005f, 0),
        thumbAndGuitaDisDamping = new(0.02f, 0.045f, 0.06f),
        artificeAndGuitaDisDamping = new(0.005f, -0.01f, -0.06f),
        artificeXAngleRange = new(10, 30),
        artificeYAngleRange = new(25, 0),
        PressureFingerAngles = [0, 80, 90, 70],
        allFingerMidJointAngles = [[100, 85, 70, 55], [110, 100, 80, 65], [110, 100, 75, 65], [110, 100, 75, 65], [105, 90, 60, 50]],
        PressureFingerAngleList = [new(-20, -110, 65), new(-15, -120, 40), new(-35, -120, 45), new(-35, -115, 40), new(-20, -120, 53)],
        PressureFingerDisDamping =
            [new(-0.02f, -0.01f, 0.025f), new(-0.01f, -0.03f, 0.01f), new(0.01f, -0.01f, -0.01f),
                new(0.005f, -0.01f, 0.005f), new(-0.02f, -0.02f, 0.015f)],
        fingerTipRotates = [new(351.8f, 291.3f, 230.7f), new(6, 11, 101.5f), new(0, 20, 40), new(13.8f, 22, 113), new(25, 30, 0)],
    };
}
