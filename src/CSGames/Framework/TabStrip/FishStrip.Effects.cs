/*
 * Moves the strip's decorations with tweens. FindFish must run first: it fills three lists that
 * share one index per fish, and the other fish methods rely on them. ShowFish turns hits and
 * misses into fish that come or go, and MoveFish stops a fish's old movement before it starts a
 * new one. Praise takes two steps: CreateTextEffect prepares a hidden picture, and ShowTips shows
 * it and finally takes the beat out of its row.
 */
namespace CSGames;

// Stars, bubbles, the school of small fish and the words of praise.
public abstract partial class FishStrip
{
    const float WaitingX = -80, GoneX = -130, SwimWidth = 40, ComingSeconds = 10, BubbleSpeed = 0.2f;

    [TemplateField] Image[] stars;
    /// <summary>Pictures for <see cref="ShowTips"/>.</summary>
    [TemplateField] Sprite[] sprites;
    [TemplateField] RawImage bubbleRawImage;

    Image spotImage;
    [NotCopied] readonly List<UiRect> fishList = [];
    [NotCopied] readonly List<Vector2> fishPositionList = [];
    [NotCopied] readonly List<Tween> fishSequenceArr = [];
    /// <summary>The last fish that has come out; -1 for none.</summary>
    int fishNumber = -1;
    /// <summary>
    /// Misses since the last pair was complete: 0 or 1 between calls.
    /// </summary>
    int errorIndex;

    /// <summary>Seconds in which each star comes, and goes.</summary>
    protected abstract float[] StarSeconds { get; }

    public void ShowStar()
    {
        // StarSeconds needs at least as many entries as there are stars.
        for (int i = 0; i < stars.Length; i++) Blink(stars[i], StarSeconds[i]);
    }

    void FlashSpot() => Blink(spotImage, 0.1f);

    static void Blink(Image image, float seconds)
    {
        // A fade still running would pull against the new one. A blink takes twice the given
        // seconds, half to appear and half to vanish.
        Tween.Kill(image);
        Tween.Fade(image, 1, seconds).OnEnd(() => Tween.Fade(image, 0, seconds));
    }

    static void Bounce(SceneObject beat)
    {
        if (beat == null) return;
        Tween.MoveAnchoredY(beat.Rect, -15, 0.4f).SetEase(Ease.OutBack);
        // Starts at 0.3 s, while the first move still has 0.1 s to go, so the whole bounce takes
        // 0.7 s.
        Tween.MoveAnchoredY(beat.Rect, 0, 0.4f).SetEase(Ease.OutBack).SetDelay(0.3f);
    }

    void SetBubbleMove()
    {
        float y = bubbleRawImage.Region.y;
        // Runs from 1 down to 0 in about five seconds at any frame rate, then jumps back. The
        // texture repeats, so 0 and 1 look the same and the jump does not show.
        bubbleRawImage.Region = new Rect(0, y > 0 ? y - BubbleSpeed * Time.Delta : 1, 1, 1);
    }

    // The school

    void FindFish()
    {
        bubbleRawImage.Texture = FishGamePrefabsObjManager.Picture("Sprites/bubbles").Texture;
        bubbleRawImage.Texture.Repeats = true;
        Transform school = Part("FishParent").Transform;
        for (int i = 0; i < school.ChildCount; i++)
        {
            fishList.Add(school.Child(i).Object.Rect);
            // The resting place has to be noted before SendFishHome moves the fish away.
            fishPositionList.Add(fishList[i].AnchoredPosition);
            // An empty sequence, so that StopFish has something to kill before the fish has ever
            // swum.
            fishSequenceArr.Add(new TweenSequence());
        }
    }

    /// <summary>
    /// One round takes 4.2 seconds: 2 out, 0.1 to turn, 2 back and 0.1 to turn again.
    /// </summary>
    Tween CreateFishAnimation(int k) => new TweenSequence()
        .Append(Tween.MoveAnchoredX(fishList[k], fishPositionList[k].x + SwimWidth, 2))
        .Append(Tween.Rotate(fishList[k], new Vector3(0, 180, 0), 0.1f))
        .Append(Tween.MoveAnchoredX(fishList[k], fishPositionList[k].x, 2))
        .Append(Tween.Rotate(fishList[k], Vector3.zero, 0.1f))
        .Loops(-1);

    void StopFish(int k, bool facesForwards)
    {
        fishSequenceArr[k].Kill();
        // The long swim in or out is not kept in fishSequenceArr, so it has to be stopped through
        // the fish itself. The rotation is then set outright, since a turn may have been cut off
        // halfway.
        Tween.Kill(fishList[k]);
        fishList[k].LocalRotation = Quaternion.Euler(0, facesForwards ? 0 : 180, 0);
    }

    void SendFishHome()
    {
        (fishNumber, errorIndex) = (-1, 0);
        for (int k = 0; k < fishList.Count; k++)
        {
            StopFish(k, true);
            fishList[k].AnchoredPosition = fishPositionList[k] with { x = WaitingX };
            fishList[k].Object.Active = false;
        }
    }

    /// <summary>Each hit brings a small fish, every second miss sends one away.</summary>
    public void ShowFish(int status)
    {
        if (status != 0)
        {
            // With the whole school out, a further hit changes nothing.
            if (fishNumber + 1 < fishList.Count) MoveFish(true, ++fishNumber);
            return;
        }
        // A hit does not clear the count, so miss, hit, miss also sends a fish away.
        if (++errorIndex < 2) return;
        errorIndex = 0;
        if (fishNumber >= 0) MoveFish(false, fishNumber--);
    }

    public void MoveFish(bool correct, int k)
    {
        StopFish(k, correct);
        fishList[k].Object.Active = true;
        Tween way = Tween.MoveAnchoredX(fishList[k], correct ? fishPositionList[k].x : GoneX, ComingSeconds);
        // Only a fish that has arrived starts to swim to and fro; one sent away stops at GoneX.
        if (correct) way.OnEnd(() => fishSequenceArr[k] = CreateFishAnimation(k));
    }

    // Praise above a note, for hosts that want it

    /// <summary>Prepares the hidden picture of a beat's first note.</summary>
    public void CreateTextEffect(SceneObject note, int noteIndex)
    {
        if (noteIndex != 0) return;
        Transform parent = Part(note, "EffectParent").Transform;
        SceneObject effect = parent.ChildCount > 0
            ? parent.Child(0).Object
            : Copy(FishGamePrefabsObjManager.Template("FIshTextEffectObj"), parent);
        // Notes are used again, and the last ShowTips faded this picture out; white makes it
        // opaque again.
        effect.Get<Image>().Color = Color.white;
        effect.setPosition(0, 25);
        effect.Active = false;
    }

    /// <summary>Lets the prepared picture rise and fade; the beat goes with it.</summary>
    public void ShowTips(int index, int picture, SceneObject note)
    {
        Transform parent = Part(note, "EffectParent").Transform;
        // Only the first note carries praise, it must have been prepared, and a picture already
        // showing is not started twice.
        if (note.Name != "NoteItem0" || parent.ChildCount == 0 || parent.Child(0).Object.Active) return;
        Image effect = parent.Child(0).Get<Image>();
        (effect.Sprite, effect.Object.Active) = (sprites[picture], true);
        // Half the height of the stroke with 40 added, so the picture clears the chord. With a
        // spaceHeight of 30 and three notes this is (60 + 40) / 2 = 50, and the picture rises to
        // 110.
        float above = HasStroke(BeatAt(index)) ? (spaceHeight * (BeatAt(index).noteRenderArr.Length - 1) + 40) / 2 : 0;
        Tween.MoveAnchoredY(effect.Rect, above + 60, 0.3f).OnEnd(() => Tween.Fade(effect, 0, 0.4f).OnEnd(() => beats.TakeAway(index)));
    }
}
