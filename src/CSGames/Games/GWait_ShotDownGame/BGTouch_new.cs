/*
 * Sets up the cannon for three ways of play, chosen by two flags of the game layer: usual, trial
 * and sight-singing. Reset reads the skin, hands mode and small pictures to the strip's drawer,
 * runs the base Reset and then lays out the counters. AdaptaBtn fills the row of bullets for the
 * mode, and NumberOf tells which bullet a bird asks for, so the two must agree. PlayVoice picks
 * its sound by the same flags.
 */
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// The cannon of the later game, whose figures come in the score's own rhythm. In the trial game the material brings figures, bullets and
/// voices; in sight-singing the figures are notes, and there is a bullet for each that occurs.
/// </summary>
public sealed class BGTouch_new : BGTouch
{
    const float Haste = 5, TrialSpeed = 0.4f, ShotVolume = 0.1f;
    const int HighDo = BGBeatNode.HighDo, HighC = 72;

    /// <summary>Of the trial game, by the note's place in the scale.</summary>
    [TemplateField] Sprite[] experienceGameSprArr = [];
    [TemplateField] Color[] effectColorArr = [];
    [TemplateField] Image timerImg, scoreImg;
    [TemplateField] SceneObject scoreFlagObj, ask;

    JsonNode[] trialNotes = [];
    /// <summary>
    /// Factor in GetBeatSpeed: 0.4 in a trial whose first two small pictures differ, or which has
    /// fewer than two; otherwise 1.
    /// </summary>
    float speedValue = 1;
    /// <summary>Gives the counters the look back that they have outside the trial game.</summary>
    Action restoreCounters;

    bool isExperienceGame => ((BirdGameLayer_new)game).isExperienceGame;
    bool isAISingMusic => ((BirdGameLayer_new)game).isAISingMusicScene;
    public override bool IsGameTimeRunning => IsClockRunning;
    protected override bool MarksBullets => base.MarksBullets && !isExperienceGame;
    protected override bool ShowsRing => !isExperienceGame;
    protected override Color HitColor => isExperienceGame ? effectColorArr[DegreeOf(beatRender) - 1] : base.HitColor;

    protected override void OnCreated()
    {
        base.OnCreated();
        // Two delegates joined, so that one call restores both counters. Their look is taken here,
        // before a trial Reset changes it.
        restoreCounters = KeepLook(timerImg) + KeepLook(scoreImg);
    }

    protected override void Reset()
    {
        trialNotes = isExperienceGame ? [.. game.Skin.At("noteList").Items()] : [];
        string[] small = [.. trialNotes.Select(note => note.Text("small_url"))];
        // Pictures that differ want to be looked at.
        speedValue = !isExperienceGame || small.Length > 1 && small[0] == small[1] ? 1 : TrialSpeed;
        BGBeatNode drawer = strip.ddBeatNode;
        (drawer.isExperienceGame, drawer.isAISingMusicScene) = (isExperienceGame, isAISingMusic);
        (drawer.experienceGameSprArr, drawer.smallSpriteUrls) = (experienceGameSprArr, small);
        scoreFlagObj.Active = !isExperienceGame && !isAISingMusic;
        ask.Active = !isExperienceGame;
        base.Reset();
        if (game.isChangeBg) BirdGame.ShowPicture(game.Backdrop.Text("cannonBg"), gunObj);
        // Runs in each mode, so that a usual game after a trial gets its counters and icons back.
        restoreCounters();
        if (!isExperienceGame) return;
        ShowTrialCounter(timerImg, material.Text("timerBgUrl"), -463);
        ShowTrialCounter(scoreImg, material.Text("scoreBgUrl"), -161);
    }

    public override void Play()
    {
        base.Play();
        Get<AudioSource>().Volume = ShotVolume;
    }

    static Action KeepLook(Image counter)
    {
        UiRect rect = counter.Rect;
        var (min, max, pivot, place, size, picture) = (rect.AnchorMin, rect.AnchorMax, rect.Pivot,
            rect.AnchoredPosition, rect.SizeDelta, counter.Sprite);
        return () =>
        {
            (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (min, max, pivot);
            (rect.AnchoredPosition, rect.SizeDelta, counter.Sprite) = (place, size, picture);
            counter.Object.getChildByName("Icon").Active = true;
        };
    }

    /// <summary>
    /// Hangs the counter from the upper right corner by its middle. For the timer -463 becomes
    /// -573, which at a width of 260 spans -703 to -443; the score spans -401 to -141, so they do
    /// not overlap.
    /// </summary>
    static void ShowTrialCounter(Image counter, string url, float x)
    {
        const float PlayButtonRoom = 110;
        UiRect rect = counter.Rect;
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (Vector2.one, Vector2.one, new(0.5f, 0.5f));
        (rect.AnchoredPosition, rect.SizeDelta) = (new(x - PlayButtonRoom, -70), new(260, 80));
        BirdGame.ShowPicture(url, counter, () => counter.Object.getChildByName("Icon").Active = false);
    }

    protected override void AdaptaBtn()
    {
        if (isAISingMusic) SetClockSprite();
        else if (isExperienceGame) AddTrialBullets();
        else
        {
            base.AdaptaBtn();
            // Only where the material lists no notes of its own. Once this bullet is in the row,
            // NumberOf sends a high do to it instead of to the base number.
            if (!material.At("noteList").Items().Any() && birds.Any(bird => IsHighDo(bird))) bullets.Add(HighDo);
        }
    }

    void SetClockSprite()
    {
        // In sight-singing NumberOf does not look at the row, so the row can be filled from its
        // answers.
        foreach (int note in GetBeatTypeByBgt().Order()) bullets.Add(note);
    }

    IEnumerable<int> GetBeatTypeByBgt() => birds.Select(bird => NumberOf(bird)).Distinct();

    /// <summary>Its pictures and voices go by the note's place in the scale, too.</summary>
    void AddTrialBullets()
    {
        goesByDegree = true;
        int[] noteViewIdArr = [.. game.Skin.At("noteViewIdArr").Items()
            .Select(id => int.TryParse(id.AsText(), out int number) ? number : 0)];
        // The material's list goes before the skin's; without either there are seven bullets. Five
        // notes with the ids 1, 3 and 5 give just those three bullets. An id that is no number has
        // become 0 and matches none, as notes count from 1.
        JsonNode[] notes = material.At("noteList").Items().Any() ? [.. material.At("noteList").Items()] : trialNotes;
        for (int note = 1; note <= (notes.Length == 0 ? 7 : notes.Length); note++)
            if (noteViewIdArr.Length == 0 || noteViewIdArr.Contains(note))
                bullets.Add(note, "", notes.ElementAtOrDefault(note - 1).Text("big_url"));
    }

    bool IsHighDo(in BeatRender bird) => goesByDegree
        ? DegreeOf(bird) == 1 && bird.noteRenderArr[0].octave1 > 0
        : NameOf(bird) == 1 && bird.pitchArr[0] >= HighC;

    protected override int NumberOf(in BeatRender bird) =>
        isAISingMusic ? BirdNotation.NumberOf(bird, MeasureOf(bird))
        : IsHighDo(bird) && bullets[HighDo] != null ? HighDo
        : base.NumberOf(bird);

    /// <summary>
    /// A beat 100 wide with a time of 500 gives 5 * 1 * 100 / 500 = 1, or 0.4 in a slowed trial.
    /// </summary>
    protected override float GetBeatSpeed(int beat) =>
        Haste * speedValue * curTrackRender.beatRenderArr[beat].beatWidth / curTrackRender.beatRenderArr[beat].beatTime;

    protected override bool IsHeard(bool isRight) => !isAISingMusic || !isRight;

    protected override void PlayVoice(int noteNumberd)
    {
        if (isAISingMusic) Sing(noteNumberd, beatRender.pitchArr[0]);
        else if (!isExperienceGame) PlayNote(material.Int("type") switch { 3 => "PressClock", 2 => "PainoSound", _ => "Voice" });
        else if (trialNotes.ElementAtOrDefault(noteNumberd - 1).Text("voice_url") is { Length: > 0 } url) PlayFile(url);
    }

    /// <summary>A note with a sign keeps the syllable of its letter.</summary>
    static void Sing(int number, int pitch)
    {
        // Number 1 is middle c. An e, number 3 with pitch 64, plays "3"; an e flat, pitch 63,
        // plays "3-63".
        bool isNatural = pitch == BirdNotation.PitchOf(BirdNotation.MiddleC + number - 1);
        string voice = "GWait_ShotDownGame/Media/AISingMusicAudio/" + number + (isNatural ? "" : "-" + pitch);
        AudioManager.Instance.Play(LittleGameAssetsTools.Load<AudioClip>(voice));
    }

    protected override void ShowMistake(SceneObject tapped, SceneObject right)
    {
        base.ShowMistake(tapped, right);
        if (right == null) return;
        // Ends a shake that still runs, so that the new one does not start from a tilted bullet.
        Tween.Complete(right.Transform);
        Tween.ShakeRotation(right.Transform, 1, new Vector3(20, 20, 20), 10, 180);
    }
}
