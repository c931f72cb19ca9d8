namespace CSGames;

/// <summary>Stomps, slaps and claps fall down; who catches one makes ZAZE dance it.</summary>
public sealed class BodyPercussionController : CatchGame
{
    /// <summary>Frames of the dancer for each column.</summary>
    static readonly (int Start, int End)[] steps = [(4, 6), (2, 3), (0, 1)];

    /// <summary>By column: stomp, slap, clap.</summary>
    [TemplateField] AudioClip[] strokeClips = [];
    [TemplateField] Sprite[] strokeSprites = [];
    [TemplateField] AudioClip _wrongClip;
    [TemplateField] BodyPercussionSpriteAnimation _spriteAnim;
    [TemplateField] SceneObject _grilLightImage, _blowFlowerEffect;

    protected override string NoteName => "BodyPercussionBeatNote";
    protected override bool CountsIn => true;

    public static BodyPercussionController Create() => CreateHidden<BodyPercussionController>(21);
    public static int GetPitchHigh(int staffPosition) => staffPosition switch { 0 => 0, 2 => 1, _ => 2 };

    protected override void Bind(StrokePad pad, int column) =>
        pad.Down = _ => ((Action[])[BeatDownClick_0, BeatDownClick_1, BeatDownClick_2])[column]();

    public void BeatDownClick_0() => Catch(0);
    public void BeatDownClick_1() => Catch(1);
    public void BeatDownClick_2() => Catch(2);
    public void countDownOver() => StartPlayGame();

    protected override void ResetRound()
    {
        base.ResetRound();
        _grilLightImage.Active = _blowFlowerEffect.Active = false;
    }

    protected override IEnumerable<FallingNote> ReadNotes() => TrackNotes(0, note => GetPitchHigh(note.positionIndex));

    protected override void Dress(SceneObject note, FallingNote data) =>
        note.getChildByName("Picture").Get<Image>().Sprite = strokeSprites[data.Lane];

    protected override void ClickRight(int column)
    {
        strokeSource.PlayOnce(strokeClips[column]);
        _spriteAnim.PlaySpriteAnim(steps[column].Start, steps[column].End);
        Flash(_grilLightImage, 1);
        _blowFlowerEffect.Active = false;
        Flash(_blowFlowerEffect, 1);
    }

    protected override void Missed(int column) => strokeSource.PlayOnce(_wrongClip);

    protected override void ShowEndView()
    {
        music.Stop();
        int percent = Percent(_correctNote, NoteCount);
        JsonObject result = GameOverData<BodyPercussionGameOverData>();
        result["isFullComplete"] = true;
        result["game_type"] = 21;
        result["game_id"] = baseData.inMiniGame ? "" : baseData.game_id;
        result["mode"] = baseData.inMiniGame ? 1 : 0;
        result["percentage"] = percent / 100f;
        string json = result.ToJsonString();
        if (IsHasGameResultType(EGameResultCallType.onResultCallback_new)) EndWithStars(StarsFor(percent), json);
        else _onResultCallback(0, 0, 0, 0, 0, 0, json, "", -1, 0);
    }
}

public sealed class BodyPercussionGameOverData : CatchGameOverData;
