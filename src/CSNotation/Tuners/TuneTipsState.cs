namespace com.quorble.Tuner;

/// <summary>Which way a reading was off.</summary>
public enum TuneState { None = -1, Correct, Lower, Highter, NoAudio }

/// <summary>What a segment of a guide video says; also its place in the lesson's tables of segments.</summary>
public enum TuneTipsState
{
    None = -1, BeginTune, Correct, Lower, Highter, LowerCarryOn, LowerWrong, LowerTooHight, HighterCarryOn, HighterWrong, HightTooLow,
    LowerWrongWrong, LowerCarryOnAudio, HightWrongWrong, HightCarryOnAudio,
}
