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
    [TemplateField] DancerAnimation _spriteAnim;
    [TemplateField] SceneObject _grilLightImage, _blowFlowerEffect;
    CountIn countIn;

    protected override string NoteName => "BodyPercussionBeatNote";

    protected override void OnCreated()
    {
        base.OnCreated();
        countIn = new CountIn(this, StartPlayGame);
    }

    protected override void ResetRound()
    {
        base.ResetRound();
        _grilLightImage.Active = _blowFlowerEffect.Active = false;
    }

    protected override void Begin() => countIn.Start();

    protected override void _BranchPause()
    {
        countIn.Stop();
        base._BranchPause();
    }

    protected override IEnumerable<FallingNote> ReadNotes() => TrackNotes(0, note => note.positionIndex switch { 0 => 0, 2 => 1, _ => 2 });

    protected override void Dress(SceneObject note, FallingNote data) => note.getChildByName("Picture").Get<Image>().Sprite = strokeSprites[data.Lane];

    protected override void ShowMissed(SceneObject note) => note.getChildByName("Miss").Active = true;

    protected override void Caught(int column)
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
        string json = new JsonObject
        {
            ["playerAmount"] = 0,
            ["total_time"] = totalTime,
            ["isFullComplete"] = true,
            ["correctNoteNum"] = _correctNote,
            ["wrongNoteNum"] = _wrongNote,
            ["missNote"] = NoteCount - _correctNote,
            ["tipsAmount"] = _tipsAmount,
            ["retryAmount"] = _retryAmount,
            ["game_type"] = 21,
            ["game_id"] = baseData.inMiniGame ? "" : baseData.game_id,
            ["mode"] = baseData.inMiniGame ? 1 : 0,
            ["percentage"] = percent / 100f,
        }.ToJsonString();
        if (IsHasGameResultType(EGameResultCallType.onResultCallback_new)) EndWithStars(StarsFor(percent), json);
        else _onResultCallback(0, 0, 0, 0, 0, 0, json, "", -1, 0);
    }
}
