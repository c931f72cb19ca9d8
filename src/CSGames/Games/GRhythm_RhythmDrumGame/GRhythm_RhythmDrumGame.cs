/*
 * Puts drums and their sounds on top of the catching game of the base class. ReadNotes assigns
 * each note to a drum, a tap goes through OnClickAreahandle to Catch, and ClickRight or Missed
 * answers with a sound. ShowEndView finally turns the counts into stars and a report.
 */
namespace CSGames;

/// <summary>
/// The numbers are indexes into drumClips, so the clips in the template must keep this order.
/// </summary>
public enum E_AudioClip { Drum_Low = 0, Drum_middle = 1, Drum_high = 2, Drum_wrong = 3, Drum_result = 4 }

/// <summary>Coconuts fall from the trees of the jungle, each on one of five drums.</summary>
public sealed class GRhythm_RhythmDrumGame : CatchGame
{
    /// <summary>By <see cref="E_AudioClip"/>.</summary>
    [TemplateField] AudioClip[] drumClips = [];
    [TemplateField] SceneObject _horLine, _drumGo;

    protected override string NoteName => "AIGameNote";

    public static GRhythm_RhythmDrumGame Create() => CreateHidden<GRhythm_RhythmDrumGame>(18);

    public void setData(JsonNode node) => SetData(node);

    protected override void OnFirstFrame()
    {
        Tween.Fade(_horLine.Get<Image>(), 0.6f, 1).SetEase(Ease.Linear).Loops(-1, LoopKind.ThereAndBack);
        Tween.Scale(_horLine.Transform, new Vector3(1, 0.6f, 1), 1).SetEase(Ease.Linear).Loops(-1, LoopKind.ThereAndBack);
    }

    protected override void Bind(StrokePad pad, int area) => pad.Down = _ => OnClickAreahandle(area);

    public void OnClickAreahandle(int area)
    {
        // Taps outside a running game or beyond the pads do nothing. Others move the drum, whether
        // a note is caught or not.
        if (!isGameing || area < 0 || area >= pads.Length) return;
        Catch(area);
        OnPlayDrumClick();
    }

    public void OnPlayDrumClick()
    {
        // Ends the tween of a tap just before, so that two do not pull at the same scale; OnEnd
        // then restores the exact size.
        Tween.Kill(_drumGo.Transform);
        Tween.Scale(_drumGo.Transform, 1.01f, 0.1f).SetEase(Ease.OutQuart).OnEnd(() => _drumGo.Transform.LocalScale = Vector3.one);
    }

    public void OnGuideVoicePlayEnd() => StartPlayGame();

    // Two staff positions share a lane.
    protected override IEnumerable<FallingNote> ReadNotes() =>
        TrackNotes(0, note => Math.Clamp(note.positionIndex / 2, 0, pads.Length - 1));

    void Sound(E_AudioClip clip)
    {
        // An empty entry is only logged, but the array must reach up to the clip's number.
        if (drumClips[(int)clip] == null) log("没有对应的音频");
        else strokeSource.PlayOnce(drumClips[(int)clip]);
    }

    /// <summary>
    /// The sound follows the distance from the middle drum: 2 is low, 1 and 3 are middle, 0 and 4
    /// are high.
    /// </summary>
    protected override void ClickRight(int area) =>
        Sound(area switch { 2 => E_AudioClip.Drum_Low, 1 or 3 => E_AudioClip.Drum_middle, _ => E_AudioClip.Drum_high });

    protected override void Missed(int area) => Sound(E_AudioClip.Drum_wrong);

    protected override void _OnApplicationPause(bool paused)
    {
        // Coming back to the application does not resume the game here.
        if (paused && isGameing) PausePlayGame();
    }

    protected override void ShowEndView()
    {
        music.Stop();
        Sound(E_AudioClip.Drum_result);
        // Without notes the percentage is written as 0, since 0 / 0 would be NaN, which JSON
        // cannot hold. The plays check keys such as corrent_beat by this spelling, so it must
        // stay.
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
