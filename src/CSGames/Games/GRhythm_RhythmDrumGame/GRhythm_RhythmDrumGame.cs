namespace CSGames;

/// <summary>Coconuts fall from the trees of the jungle, each on one of five drums.</summary>
public sealed class GRhythm_RhythmDrumGame : CatchGame
{
    /// <summary>One for each drum.</summary>
    [TemplateField] AudioClip[] drumClips = [];
    [TemplateField] AudioClip wrongClip, resultClip;
    [TemplateField] Sprite _missballspr;
    [TemplateField] SceneObject _horLine;

    protected override string NoteName => "AIGameNote";

    // Two staff positions share a lane.
    protected override IEnumerable<FallingNote> ReadNotes() => TrackNotes(0, note => Math.Clamp(note.positionIndex / 2, 0, pads.Length - 1));

    protected override void ShowMissed(SceneObject note) => note.Get<Image>().Sprite = _missballspr;
    protected override void Caught(int area) => strokeSource.PlayOnce(drumClips[area]);
    protected override void Missed(int area) => strokeSource.PlayOnce(wrongClip);

    protected override void PlayFrame()
    {
        base.PlayFrame();
        _horLine.Get<Image>().Color = Color.white.WithAlpha(1 - 0.4f * (MathF.Max(0, Beat) % 1));
    }

    protected override void _OnApplicationPause(bool paused)
    {
        if (paused && isGameing) PausePlayGame();
    }

    protected override void ShowEndView()
    {
        music.Stop();
        strokeSource.PlayOnce(resultClip);
        EndWithStars(StarsFor(Percent(_correctNote, NoteCount)), new JsonObject
        {
            ["total_time"] = totalTime,
            ["game_type"] = 18,
            ["game_id"] = baseData.inMiniGame ? "" : baseData.game_id,
            ["mode"] = baseData.inMiniGame ? 1 : 0,
            ["total_beat"] = NoteCount,
            ["corrent_beat"] = _correctNote,
            ["wrong_beat"] = _wrongNote,
            ["retry_times"] = _retryAmount,
            ["percentage"] = NoteCount == 0 ? 0 : (float)_correctNote / NoteCount,
            ["time_consumed"] = totalTime,
        }.ToJsonString());
    }
}
