namespace CSNotation;

/// <summary>How a tablature is played.</summary>
public enum GameMode
{
    GameMode_Practice = 0,
    GameMode_Score = 1,
    GameMode_Listen = 2,
    GameMode_Challenge = 3,
    /// <summary>Stops after a wrong beat until it is played right.</summary>
    GameMode_ErrorWait1 = 4,
    /// <summary>Stops at every beat until it is played right.</summary>
    GameMode_ErrorWait2 = 5,
    /// <summary>A demonstration: every beat turns green.</summary>
    GameMode_TeacherPlay = 6,
}

public enum StaveShowStyle { Unset = 0, FullScreen = 1, BottomHalfScreen = 2 }

/// <summary>A recording of the others alone, or of the part that the child plays.</summary>
public enum TrackAudioType { Accompaniment = 0, CurrentPlay = 1 }
