namespace CSAppScripts;

/// <summary>
/// What was played in a film that waits for its hand-in, kept beside it: another day it is handed in from a screen that has played nothing.
/// </summary>
/// <param name="Voice">The path of what the microphone heard alone, if that is sent as well.</param>
/// <param name="HasCounted">The service has the result already, and only the film is still missing.</param>
public sealed record FilmedRound(
    int Status = 0, int Score = 0, int Stars = -1, int Level = 0, int PassCut = 0, int AllCut = 0, int Coins = 0,
    string Data = "", string LiveData = "", float Pitch = 0, float Rhythm = 0, string Voice = "", bool HasCounted = false)
{
    internal const string Key = "filmed_rounds";
    static readonly FilmNotes<FilmedRound> notes = new(Key);

    /// <summary>Null for a film of which nothing is known, as of those from earlier versions.</summary>
    public static FilmedRound Find(string film)
    {
        FilmedRound round = notes.Find(film);
        if (round == null || round.Voice == "") return round;
        // The data folder may have been moved.
        return round with { Voice = $"{WaitingRecordings.Folder}/{Path.GetFileName(round.Voice)}" };
    }

    /// <param name="film">It may still be being made.</param>
    public void Keep(string film) => notes.Keep(film, this);

    public static FilmedRound Of(GameResultInfo result) => new(
        result.status, result.score, result.getStar, result.level, result.passCut, result.allCut, result.integral,
        result.jsonData, result.liveResultData, result.pitchRightPercent, result.rhythmRightPercent, result.recordAudioUrl);

    public void WriteTo(GameResultInfo result)
    {
        (result.status, result.score, result.getStar, result.integral) = (Status, Score, Stars, Coins);
        (result.level, result.passCut, result.allCut) = (Level, PassCut, AllCut);
        (result.jsonData, result.liveResultData) = (Data, LiveData);
        (result.pitchRightPercent, result.rhythmRightPercent) = (Pitch, Rhythm);
        result.isPostToServer &= !HasCounted;
    }
}
