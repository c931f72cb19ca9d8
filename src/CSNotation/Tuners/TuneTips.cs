using static com.quorble.Tuner.TuneTipsState;

namespace com.quorble.Tuner;

/// <summary>Chooses a tip by comparing a reading with the one before: better, worse, or past the mark.</summary>
public sealed class TuneTips
{
    float lastFreOff;
    TuneState lastTuneState = TuneState.None;
    TuneTipsState lastTuneTipsState = None;

    /// <param name="off">0 for a reading that is in tune.</param>
    public TuneTipsState dispatchTunePath(float off)
    {
        Advance(off, ref lastFreOff, ref lastTuneState, ref lastTuneTipsState);
        return lastTuneTipsState;
    }

    /// <summary>Replaces the three values of the reading before by those of this one.</summary>
    public static void Advance(float off, ref float lastFreOff, ref TuneState lastTuneState, ref TuneTipsState lastTuneTipsState)
    {
        TuneTipsState last = lastTuneTipsState;
        TuneTipsState Again(TuneTipsState first, TuneTipsState repeated) => last == first || last == repeated ? repeated : first;
        TuneState state = off > 0 ? TuneState.Highter : off < 0 ? TuneState.Lower : TuneState.Correct;
        TuneTipsState tip = (lastTuneState, state) switch
        {
            (_, TuneState.Correct) => Correct,
            (TuneState.Lower, TuneState.Lower) =>
                off < lastFreOff ? Again(LowerWrong, LowerWrongWrong) : Again(LowerCarryOn, LowerCarryOnAudio),
            (TuneState.Highter, TuneState.Highter) =>
                off > lastFreOff ? Again(HighterWrong, HightWrongWrong) : Again(HighterCarryOn, HightCarryOnAudio),
            (TuneState.Lower, _) => LowerTooHight,
            (TuneState.Highter, _) => HightTooLow,
            (not (TuneState.None or TuneState.Correct), _) => None,
            _ => off < 0 ? Lower : Highter,
        };
        (lastFreOff, lastTuneState, lastTuneTipsState) = (off, state, tip);
    }
}
