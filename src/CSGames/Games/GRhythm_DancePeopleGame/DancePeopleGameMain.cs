namespace CSGames;

/// <summary>Notes ask for claps, snaps, slaps and stomps, and ZAZE dances what the child plays.</summary>
public sealed class DancePeopleGameMain : StrokeGame
{
    /// <summary>From this finished round on every child may go on.</summary>
    const int LastTry = 3;

    [TemplateField]
    sealed class Stroke
    {
        public string name;
        public Sprite picture;
        public AudioClip sound;
        /// <summary>Frames of the dancer.</summary>
        public int start, end;
    }

    [TemplateField] List<Stroke> strokes = [];
    [TemplateField] SceneObject buttons, resultPanel;
    [TemplateField] DancerAnimation spriteAnim;
    int inLiveMode;

    protected override void OnCreated()
    {
        base.OnCreated();
        foreach (SceneObject button in buttons.GetChilds()) button.Get<StrokePad>().Down = BeatDownClick;
    }

    public void setInLiveMode(int mode) => inLiveMode = mode;

    protected override void ResetRound()
    {
        base.ResetRound();
        resultPanel.Active = false;
    }

    protected override (float, string[])[] ReadNotes() =>
        [
            .. scoreData.GetNoteDataList(Beats, true)
                .Select(note => (
                    note.offsetTime,
                    new[] { note.positionIndex switch { 0 => "Clap", 2 => "Snap", 4 => "ShootmLegs", _ => "Stomp" } }))
        ];

    Stroke Named(string name) => strokes.Find(stroke => stroke.name == name);

    protected override void Dress(SceneObject note, string[] wanted) => note.getChildByName("Picture").Get<Image>().Sprite = Named(wanted[0]).picture;

    void BeatDownClick(StrokePad button) => Strike(button.Name, [button.Name]);

    protected override void Answer(string name)
    {
        Stroke stroke = Named(name);
        strokeSource.PlayOnce(stroke.sound);
        spriteAnim.PlaySpriteAnim(stroke.start, stroke.end);
    }

    // The end

    protected override void HandOver()
    {
        if (!baseData.inMiniGame)
        {
            UploadData();
            return;
        }
        bool isPassed = playerScoreLevel >= scoreLevel || playRound >= LastTry || isReplay;
        resultPanel.Get<RoundResult>().Show(isPassed, GetGameLevelStr(playerScoreLevel), (int)scoreSlider.Value, isPassed && inLiveMode != 1);
    }

    void UploadData() => HandOver(new JsonObject
    {
        ["replayTimes"] = playRound - 1,
        ["perfectCount"] = counts[3],
        ["perfectPercentage"] = Share(StrokeJudgement.Perfect),
        ["greatCount"] = counts[2],
        ["greatPercentage"] = Share(StrokeJudgement.Great),
        ["goodCount"] = counts[1],
        ["goodPercentage"] = Share(StrokeJudgement.Good),
        ["missCount"] = counts[0],
        ["missPercentage"] = Share(StrokeJudgement.Miss),
        ["comboCount"] = maxComboCount,
        ["percentage"] = (100 - MissRate) / 100f,
    }, 0, score);

    // Buttons of the result panel

    public void ReplayClick()
    {
        mode = -1;
        UploadData();
    }

    public void NextGameClick()
    {
        mode = 0;
        resultPanel.Active = false;
        UploadData();
    }
}
