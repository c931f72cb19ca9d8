using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// The two modes in which the score never stops, and which no game type has. In "voiceGame" each bird begins to sing at the cursor; in
/// "rhythmGame" the runner strikes what reaches him while the key S is held, and stumbles over the rest.
/// </summary>
public sealed class PassingBirds : BirdTask
{
    /// <summary>Canvas units before the cursor at which the runner can strike.</summary>
    const float ArmsLength = 76;

    [TemplateField] BirdStrip strip;
    [TemplateField] Text allNumText;
    /// <summary>Of "rhythmGame" only.</summary>
    [TemplateField] Runner runner;

    int next;
    float start;

    bool IsRhythm => game.gameType == "rhythmGame";
    public override bool IsClockRunning => isPlaying && next > 0 && next < birds.Length;

    protected override void Reset()
    {
        strip.ddBeatNode.gameType = game.gameType;
        strip.spreadMusicScore(curTrackRender, staff, _ => true);
        strip.reload(0);
        (next, start) = (0, strip.Scroll);
        allNumText.Value = $"0/{allBeatNum}";
        if (IsRhythm) runner.Reset();
    }

    public override void Play()
    {
        base.Play();
        if (IsRhythm) runner.ChangeAnima("isrun");
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        BeatRender beat = curTrackRender.beatRenderArr[strip.curBeatIndex];
        strip.MoveTo(strip.Scroll + beat.beatWidth / beat.beatTime * Time.Delta);
        if (IsRhythm) runner.BGMove(strip.Scroll - start);
        if (next < birds.Length) _collision(birds[next].beatRenderIndex);
        else if (strip.Scroll > curTrackRender.totalWidth) Pause();
    }

    void _collision(int beat)
    {
        float past = strip.Scroll - strip.PlaceOf(beat);
        if (IsRhythm && past > -ArmsLength && AppConfig.isDebug && Keys.IsHeld("S"))
        {
            strip.Remove(beat);
            runner.ChangeAnima("ispunch1");
            runner.Get<PlayEffect>().PlayAni(1, 0.8f);
        }
        else if (past <= 0) return;
        else if (IsRhythm) runner.ChangeAnima("ishit");
        else strip.NodeOf(beat).getChildByName("imageNode").Get<Image>().Sprite = BGSpriteSet.Instance.songBird;
        next++;
    }
}
