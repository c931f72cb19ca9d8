using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Little monsters come along the staff and stop above the cannon. Each is caught with the bullet of its note.</summary>
public class BGTouch : BirdTask, IPointerDown
{
    /// <summary>Canvas units above the lowest line, and a second.</summary>
    const float Muzzle = -120, FirstSpeed = 400;
    const float Approach = 0.6f, FlightTime = 0.2f, CountTime = 0.4f, EndDelay = 1;
    static readonly Color touchKeyColor = Color.Parse("#E58A8A");

    [TemplateField] protected BirdStrip strip;
    [TemplateField] protected Bullets bullets;
    [TemplateField] protected Image gunObj, effectIma;
    [TemplateField] Image bulletObj, fireEffectIma, tipIma;
    [TemplateField] ScoreBar scrollBar;
    [TemplateField] Sprite newGunSprite;
    Sprite usualGunSprite;
    [TemplateField] Text allNumText;
    [TemplateField] Companion companion;
    [TemplateField] AudioClip shotSound;

    /// <summary>Beats whose birds were caught.</summary>
    readonly HashSet<int> correctBeatIndex = [];
    /// <summary>The bird that comes next or waits above the cannon.</summary>
    int next;
    /// <summary>The right bullet of the last shot.</summary>
    SceneObject touchObj;
    float untilEnd, curCorrectNum;
    bool isMove, isCollision, isStartTime;
    /// <summary>The bullets stand for places in the scale, "c" for the first note of any key. Else they stand for letters.</summary>
    protected bool goesByDegree;

    /// <summary>The record's clock waits for the first bird.</summary>
    public override bool IsClockRunning => isPlaying && isStartTime;
    public override bool IsGameTimeRunning => isPlaying && next < birds.Length;
    public bool IsWaiting => isPlaying && isCollision;
    protected BeatRender beatRender => birds[next];
    /// <summary>The bullets show how a shot went, unless the material has its own look.</summary>
    protected virtual bool MarksBullets => !game.isChangeBg;
    protected virtual bool ShowsRing => true;
    float Height => beatRender.noteRenderArr[0].positionIndex * staff.spaceHeight / 2;

    protected override void OnCreated()
    {
        (scrollBar.onDown, scrollBar.onUp) = (onScrollBarDown, onScrollBarUp);
        usualGunSprite = gunObj.Sprite;
    }

    // The score

    protected override void Reset()
    {
        gunObj.Sprite = game.isChangeBg ? newGunSprite : usualGunSprite;
        bullets.Clear(game.isChangeBg);
        AdaptaBtn();
        correctBeatIndex.Clear();
        HashSet<int> counted = [.. birds.Select(bird => bird.beatRenderIndex)];
        strip.ddBeatNode.gameType = "birdGame";
        strip.spreadMusicScore(curTrackRender, staff, beat => counted.Contains(beat) && !correctBeatIndex.Contains(beat));
        ComeAgain();
    }

    /// <summary>Those that were not caught come again from the start.</summary>
    public void ComeAgain()
    {
        Tween.Kill(bulletObj.Transform);
        Tween.Kill(allNumText);
        bullets.Unmark();
        (isCollision, isStartTime, untilEnd, next) = (false, false, 0, -1);
        bulletObj.Object.Active = false;
        effectIma.Color = tipIma.Color = fireEffectIma.Color = Color.white.WithAlpha(0);
        ShowCount(correctNum);
        MoveOn();
        strip.reload(isMove ? beatRender.beatRenderIndex : 0);
    }

    void ShowCount(float count) => allNumText.Value = $"{(int)(curCorrectNum = count)}/{allBeatNum}";

    /// <summary>The bullets of this stage: those that the material lists, else one for each note of the scale.</summary>
    protected virtual void AdaptaBtn()
    {
        JsonNode[] notes = [.. material.At("noteList").Items()];
        for (int note = 1; notes.Length == 0 && note <= 7; note++) bullets.Add(note);
        foreach (JsonNode note in notes)
        {
            string label = material.Int("isShowName") == 1 ? note.Text("name").ToUpperInvariant() : "";
            bullets.Add(Bullets.SoundNameConversion(note.Text("name")), label, note.Text("img"));
        }
        // Whoever lists only some means those that the score needs, by whichever name.
        goesByDegree = Missing(false) > Missing(true);
    }

    /// <summary>Takes the bullets for the one or the other, and says how many birds none of them could catch.</summary>
    int Missing(bool byDegree)
    {
        goesByDegree = byDegree;
        return birds.Count(bird => bullets[NumberOf(bird)] == null);
    }

    /// <summary>The number of the bullet that catches a bird.</summary>
    protected virtual int NumberOf(in BeatRender bird) => goesByDegree ? DegreeOf(bird) : NameOf(bird);

    protected static int DegreeOf(in BeatRender bird) => bird.noteRenderArr[0].numbered1;

    // Moving

    /// <summary>Each gap is crossed in about the same time.</summary>
    protected virtual float GetBeatSpeed(int beat) => beat == 0 ? FirstSpeed : (strip.PlaceOf(beat) - strip.PlaceOf(beat - 1)) / Approach;

    void MoveOn()
    {
        do next++;
        while (next < birds.Length && correctBeatIndex.Contains(beatRender.beatRenderIndex));
        isMove = next < birds.Length;
        scrollBar.Show((float)next / Math.Max(1, birds.Length));
        if (!isMove) (isStartTime, untilEnd) = (false, EndDelay);
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        if (isMove) _moveContent();
        else if (untilEnd > 0 && (untilEnd -= Time.Delta) <= 0) game.GameOver();
    }

    void _moveContent()
    {
        float goal = strip.PlaceOf(beatRender.beatRenderIndex);
        strip.MoveTo(MathF.Min(goal, strip.Scroll + GetBeatSpeed(strip.curBeatIndex) * Time.Delta));
        if (strip.Scroll >= goal) _collision();
    }

    /// <summary>The score waits for a shot.</summary>
    void _collision()
    {
        (isMove, isCollision, isStartTime) = (false, true, true);
        bullets.Unmark();
        bulletEye.Active = ShowsRing;
        bulletEye.Transform.LocalScale = new(1.3f, 1.3f, 1);
        Tween.Scale(bulletEye.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    SceneObject bulletEye => strip.NodeOf(beatRender.beatRenderIndex).getChildByName("stringNode-1");

    public void onScrollBarDown() => Tint(touchKeyColor);

    /// <summary>The score goes on; a bird that was waiting is missed.</summary>
    public void onScrollBarUp()
    {
        Tint(Color.white);
        if (!IsWaiting) return;
        isCollision = false;
        Arrive(false);
    }

    void Tint(Color color)
    {
        if (touchObj != null) touchObj.Get<Image>().Color = color;
    }

    // Shooting

    public void OnPointerDown(PointerEvent e)
    {
        if (!IsWaiting) return;
        (SceneObject tapped, int note) = bullets.At(e.Under.Transform);
        if (tapped == null) return;
        isCollision = false;
        int noteNumberd = NumberOf(beatRender);
        bool isRight = note == noteNumberd;
        Tint(Color.white);
        touchObj = bullets[noteNumberd];
        Fire(tapped, isRight);
        if (isRight) CountHit(noteNumberd);
        else ShowMistake(tapped, touchObj);
        if (!MarksBullets) return;
        bullets.Mark(touchObj, true);
        if (!isRight) bullets.Mark(tapped, false);
    }

    void Fire(SceneObject tapped, bool isRight)
    {
        if (IsHeard(isRight)) Get<AudioSource>().PlayOnce(shotSound);
        Tween.Complete(tapped.Transform);
        Tween.Scale(tapped.Transform, 1.3f, 0.3f).OnEnd(() => Tween.Scale(tapped.Transform, 1, 0.2f));
        Tween.Complete(gunObj.Transform);
        Tween.PunchScale(gunObj.Transform, new Vector3(0.12f, -0.2f, 0), 0.35f, 4);
        ShowBriefly(fireEffectIma, 0.3f, 0.5f);
        tipIma.Sprite = isRight ? BGSpriteSet.Instance.perfect : BGSpriteSet.Instance.miss;
        tipIma.SetNativeSize();
        ShowBriefly(tipIma, 0.5f, 0.1f);

        bulletObj.Sprite = tapped.Get<Image>().Sprite;
        bulletObj.Object.Active = true;
        bulletObj.Rect.AnchoredPosition = new(0, Muzzle);
        bulletObj.Transform.LocalScale = Vector3.one;
        if (isRight) Tween.Scale(bulletObj.Transform, new Vector3(0.5f, 1, 1), FlightTime);
        Tween.MoveAnchoredY(bulletObj.Rect, Height + (isRight ? 12 : -40), FlightTime).OnEnd(() => Arrive(isRight));
    }

    /// <summary>Whether the cannon is heard at this shot.</summary>
    protected virtual bool IsHeard(bool isRight) => true;

    void CountHit(int noteNumberd)
    {
        correctBeatIndex.Add(beatRender.beatRenderIndex);
        score = ++correctNum;
        Tween.Kill(allNumText);
        Tween.Value(() => curCorrectNum, ShowCount, correctNum, CountTime, allNumText);
        PlayVoice(noteNumberd);
    }

    protected virtual void PlayVoice(int noteNumberd) => PlayNote(material.Int("type") == 1 ? "Voice" : "PainoSound");

    protected void PlayNote(string folder)
    {
        string voice = $"{Platform.PackagedFolder}/mp3/{folder}/voice{beatRender.pitchArr[0]}.mp3";
        if (File.Exists(voice)) AudioManager.Instance.PlayMp3(voice);
    }

    /// <param name="right">Null when the material lists no bullet for the note.</param>
    protected virtual void ShowMistake(SceneObject tapped, SceneObject right) =>
        Tween.ShakePosition(tapped.Transform, 0.3f, new Vector3(0, 20, 0), 20);

    /// <summary>A bird that is missed stays on the staff and scrolls away.</summary>
    void Arrive(bool isHit)
    {
        bulletObj.Object.Active = bulletEye.Active = false;
        if (isHit)
        {
            strip.Remove(beatRender.beatRenderIndex);
            effectIma.Color = HitColor;
            effectIma.Rect.AnchoredPosition = new(0, Height);
            effectIma.Transform.LocalScale = new(0.5f, 0.5f, 1);
            Tween.Scale(effectIma.Transform, 1.5f, 0.3f).SetEase(Ease.OutCubic);
            ShowBriefly(effectIma, 0.3f, 0.1f);
            companion.Cheer();
        }
        else companion.Wonder();
        MoveOn();
    }

    protected virtual Color HitColor => Color.Parse("#FFC93C");

    /// <param name="seconds">From now until it begins to fade.</param>
    static void ShowBriefly(Image picture, float seconds, float fadeTime)
    {
        const float comingTime = 0.1f;
        Tween.Kill(picture);
        picture.Color = picture.Color.WithAlpha(0);
        Tween.Fade(picture, 1, comingTime).OnEnd(() => Tween.Fade(picture, 0, fadeTime).SetDelay(seconds - comingTime));
    }
}
