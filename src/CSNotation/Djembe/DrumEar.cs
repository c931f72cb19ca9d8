using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSAppScripts;

namespace CSNotation;

/// <summary>How the djembe strip and the drum lane listen and count: any stroke at the right time will do.</summary>
public static class DrumEar
{
    /// <summary>What a demonstration answers for each beat; with no offset it is graded as on time.</summary>
    public const int Demonstrated = 4;
    const int AnyBeat = 2;
    const APMode Modes = APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume;

    public static void UseDrumPoints(this StripScore score) =>
        (score.Points, score.Rules) = ([40, 50, 60], [[1, 5, 40, 50, 60], [1, 10, 40, 50, 60]]);

    public static void OpenForDrums(this StripEar ear, CallBackDelegate answer)
    {
        ear.Open(Modes, answer);
        AudioProcess.setRecognizeType(AnyBeat);
    }

    /// <summary>Takes the ear back from whoever has had it since.</summary>
    public static void Listen(CallBackDelegate answer)
    {
        StripEar.Listen(answer);
        AudioProcess.setRecognizeType(AnyBeat);
        AudioProcess.enableCal(true);
    }

    public static void ExpectStroke(this StripEar ear, in BeatRender beat, in TrackRender track)
    {
        ear.Expect(StripMoment.Of(beat), track);
        (ear.Event.sfft_validFreArr, ear.Event.sfft_isBeforeSame) = (null, 1);
    }
}
