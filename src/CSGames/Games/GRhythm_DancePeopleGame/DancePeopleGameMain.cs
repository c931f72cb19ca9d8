/*
 * Turns each step of the score into one of four strokes and lets the child answer on the pads.
 * ReadNotes supplies the wanted names to the base class, BeatDownClick passes each press to
 * Strike, and ClickRight plays the sound and the dancer's frames for a stroke. When a round ends,
 * ShowEndView hands the result over at once, or in a mini-game opens the result panel, from which
 * ReplayClick or NextGameClick hands it over.
 */
namespace CSGames;

/// <summary>Notes ask for claps, snaps, slaps and stomps, and ZAZE dances what the child plays.</summary>
public sealed class DancePeopleGameMain : StrokeGame
{
    /// <summary>From this finished round on every child may go on.</summary>
    const int LastTry = 3;

    [TemplateField]
    sealed class Stroke
    {
        /// <summary>
        /// Has to be a name that StrokeAt gives: Named finds null for a missing one, and its
        /// callers use the result unchecked.
        /// </summary>
        public string name;
        public Sprite picture;
        public AudioClip sound;
        /// <summary>Frames of the dancer.</summary>
        public int start, end;
    }

    [TemplateField] List<Stroke> strokes = [];
    [TemplateField] SceneObject buttons, grilLightImage;
    [TemplateField] AudioClip wrongClip;
    [TemplateField] DancePeopleGameSpriteAnimation spriteAnim;

    public static DancePeopleGameMain Create() => CreateHidden<DancePeopleGameMain>(43);

    protected override void OnCreated()
    {
        base.OnCreated();
        // Every child of buttons needs a StrokePad, and its name is the stroke it plays.
        foreach (SceneObject button in buttons.GetChilds()) button.Get<StrokePad>().Down = BeatDownClick;
    }

    protected override string RunTime(float seconds) => ClockText.Of(seconds);

    protected override void PlayWrongSound() => strokeSource.PlayOnce(wrongClip);

    protected override void Celebrate()
    {
        base.Celebrate();
        Flash(grilLightImage, 1);
    }

    /// <remarks>Of a chord the first note that is struck asks for the step, not one that is only held on.</remarks>
    protected override (float, string[])[] ReadNotes() =>
        [.. Strokes.Select(step => (step.Time, new[] { StrokeAt(PositionOf(step.Beat)) }))];

    /// <summary>
    /// False sorts before true and the first of equals wins: of tied, untied, untied it takes the
    /// second note, and of a chord that is all tied the first.
    /// </summary>
    int PositionOf(int beat) => Beats[beat].noteRenderArr.MinBy(note => note.isTied).positionIndex;

    /// <summary>
    /// Any position but 0, 2 and 4 is a Stomp, odd and negative ones included.
    /// </summary>
    static string StrokeAt(int staffPosition) => staffPosition switch { 0 => "Clap", 2 => "Snap", 4 => "ShootmLegs", _ => "Stomp" };

    Stroke Named(string name) => strokes.Find(stroke => stroke.name == name);

    /// <summary>
    /// ReadNotes puts exactly one name into each step, so the first is the whole wish.
    /// </summary>
    protected override void SetPoolObjPosition(SceneObject note, string[] wanted) =>
        note.getChildByName("Picture").Get<Image>().Sprite = Named(wanted[0]).picture;

    protected override bool AnswersUnseen => true;

    public void BeatDownClick(StrokePad button) => Strike([button.Name], timer);

    protected override void ClickRight(string name)
    {
        Stroke stroke = Named(name);
        strokeSource.PlayOnce(stroke.sound);
        spriteAnim.PlaySpriteAnim(stroke.start, stroke.end);
    }

    // The end

    protected override void ShowEndView()
    {
        // Raised before it is read: LastTry compares finished rounds, and the upload reports one
        // less as replays, 0 after the first round.
        playRound++;
        EndRound();
        if (!baseData.inMiniGame)
        {
            mode = ResultMode.Usual;
            UploadData();
            return;
        }
        // One reason is enough, so a third round passes at any level. With inLiveMode 1 the round
        // still passes, but the panel is told that the child can't go on.
        bool isPassed = playerScoreLevel >= scoreLevel || playRound >= LastTry || isReplay;
        resultPanelObj.SetPassed(isPassed, canGoOn: isPassed && inLiveMode != 1);
        resultPanelObj.Show();
        if (isPassed) log("--过关---");
    }

    void UploadData()
    {
        // The counts run from 0 for a miss up to 3 for a perfect strike. The last entry is the
        // part not missed, as a fraction: a MissRate of 98 gives 0.02.
        string result = new JsonObject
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
        }.ToJsonString();
        logError("-----jsonDta------" + result);
        HandOver(result, 0, score);
    }

    // Buttons of the result panel

    public void ReplayClick()
    {
        log("--上传数据，但是不结束游戏---");
        mode = ResultMode.StaysOpen;
        UploadData();
        // In a round of mini-games it is the host who hands the material again.
        if (baseData.inMiniGame) return;
        log("---重新开始----");
        // Outside mini-games the same material is played again from here, cleared before it
        // starts.
        ResetRound();
        StartPlayGame();
    }

    public void NextGameClick()
    {
        log("--上传数据-设置mode-");
        mode = ResultMode.Usual;
        // The panel is closed before the result goes out, unlike in ReplayClick, which leaves it
        // to others.
        resultPanelObj.Hide();
        UploadData();
    }
}
