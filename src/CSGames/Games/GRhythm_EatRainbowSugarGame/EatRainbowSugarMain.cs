using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// Candies ride on a belt into a crocodile's mouth, each as long as its note. The child presses when one arrives and holds until it is eaten;
/// one that nobody eats falls off the belt.
/// </summary>
public sealed class EatRainbowSugarMain : TimedGame
{
    /// <summary>Canvas units a second.</summary>
    const float BeltSpeed = 230;
    /// <summary>Seconds: for a press half of it before and half of it after the note, for a release the most that is forgiven.</summary>
    const float JudgeTime = 0.5f;
    const float Gap = 16, FallTime = 0.8f;
    const int WholeCandy = 10, HalfCandy = 5;

    sealed class Candy
    {
        public float Start, Length;
        public SceneObject Object;
        public bool IsDone;
    }

    [TemplateField] SceneObject belt, candyPre, rightParticleObj, flyScore;
    [TemplateField] StrokePad touchImg;
    [TemplateField] ClipPlayer animalAni;
    [TemplateField] Text scoreTxt, flyScoreTxt;
    [TemplateField] AudioClip eatSound, fallSound;
    /// <summary>By <see cref="NotePicture"/>.</summary>
    [TemplateField] Sprite[] noteSprites = [];
    [TemplateField] Color[] colors = [];

    Candy[] candies = [];
    Candy eaten;
    float pressedAt;
    int scoreCount;
    Vector2 flyHome;
    CountIn countIn;

    /// <summary>The next candy, for those who play by the clock.</summary>
    public (float Start, float Length)? Pending => Array.Find(candies, candy => !candy.IsDone) is { } next ? (next.Start, next.Length) : null;

    protected override void OnCreated()
    {
        flyHome = flyScore.Rect.AnchoredPosition;
        touchImg.Down = _ => Press();
        touchImg.Up = _ => Release();
    }

    protected override void _InitData(JsonNode node) => LoadRound(SettingsOf(JsonReading.Parse(jsonDataStr)), 120);

    protected override void ResetRound()
    {
        base.ResetRound();
        foreach (Candy old in candies) Destroy(old.Object);
        (eaten, scoreCount) = (null, 0);
        scoreTxt.Value = "0";
        flyScore.Active = rightParticleObj.Active = false;
        NotePicture[] pictures = NotePictures.Of(Beats);
        candies = [.. Beats.Select((beat, i) => (beat, i)).Where(one => one.beat.isEmpty != 1).Select((one, at) => Make(one.beat, pictures[one.i], at))];
        MoveBelt();
    }

    Candy Make(BeatRender beat, NotePicture picture, int at)
    {
        SceneObject made = Copy(candyPre, belt.Transform);
        made.Rect.AnchoredPosition = new Vector2(beat.beatOffsetTime * BeltSpeed, 0);
        made.Rect.SizeDelta = new Vector2(beat.beatTime * BeltSpeed - Gap, made.Rect.SizeDelta.y);
        made.Get<Image>().Color = colors[at % colors.Length];
        made.Transform.Child(0).Object.Get<Image>().Sprite = noteSprites[(int)picture];
        return new() { Start = beat.beatOffsetTime, Length = beat.beatTime, Object = made };
    }

    protected override void Begin() => (countIn ??= new CountIn(this, StartPlayGame)).Start();

    protected override void _BranchPause()
    {
        countIn?.Stop();
        base._BranchPause();
    }

    void MoveBelt() => belt.Transform.LocalPosition = belt.Transform.LocalPosition with { x = -timer * BeltSpeed };

    protected override void PlayFrame()
    {
        MoveBelt();
        if (eaten != null) Bite();
        foreach (Candy candy in candies)
            if (!candy.IsDone && timer > candy.Start + JudgeTime / 2) Fall(candy);
    }

    /// <summary>What has come into the mouth is gone.</summary>
    void Bite()
    {
        float left = MathF.Max(0, eaten.Start + eaten.Length - MathF.Max(timer, eaten.Start));
        UiRect rect = eaten.Object.Rect;
        rect.AnchoredPosition = new Vector2((eaten.Start + eaten.Length - left) * BeltSpeed, rect.AnchoredPosition.y);
        rect.SizeDelta = new Vector2(MathF.Max(0, left * BeltSpeed - Gap), rect.SizeDelta.y);
        eaten.Object.Active = left * BeltSpeed > Gap;
        eaten.Object.Transform.Child(0).Object.Active = false;
    }

    void Fall(Candy candy)
    {
        candy.IsDone = true;
        strokeSource.PlayOnce(fallSound, 0.5f);
        Drop(candy);
    }

    static void Drop(Candy candy)
    {
        Tween.MoveAnchoredY(candy.Object.Rect, -420, FallTime).SetEase(Ease.InQuad);
        Tween.Rotate(candy.Object.Transform, new Vector3(0, 0, -50), FallTime);
    }

    // The child

    void Press()
    {
        if (!isGameing) return;
        animalAni.Play("eat");
        Candy near = Array.Find(candies, candy => !candy.IsDone && MathF.Abs(timer - candy.Start) <= JudgeTime / 2);
        if (near == null) return;
        (eaten, pressedAt, near.IsDone) = (near, timer, true);
        rightParticleObj.Active = true;
        strokeSource.PlayOnce(eatSound);
    }

    void Release()
    {
        animalAni.Play("idle");
        rightParticleObj.Active = false;
        if (eaten == null) return;
        Candy candy = eaten;
        eaten = null;
        float tooLong = timer - pressedAt - candy.Length;
        int points = tooLong >= JudgeTime ? 0 : tooLong > -JudgeTime ? WholeCandy : HalfCandy;
        if (points == WholeCandy) candy.Object.Active = false;
        else Drop(candy);
        scoreCount += points;
        scoreTxt.Value = scoreCount.ToString(CultureInfo.InvariantCulture);
        Fly(points == 0 ? "太久啦" : "+" + points.ToString(CultureInfo.InvariantCulture));
    }

    void Fly(string words)
    {
        flyScoreTxt.Value = words;
        Tween.Kill(flyScore.Transform);
        Tween.Kill(flyScore);
        flyScore.Active = true;
        flyScore.Rect.AnchoredPosition = flyHome;
        Tween.MoveAnchoredY(flyScore.Rect, flyHome.y + 50, 0.5f).SetEase(Ease.OutBack);
        Tween.Delay(1, () => flyScore.Active = false, flyScore);
    }

    protected override void ShowEndView()
    {
        Release();
        music.Stop();
        float percentage = candies.Length == 0 ? 0 : scoreCount * 100f / (candies.Length * WholeCandy);
        GameResultInfo result = ResultOf(0, null);
        result.getStar = result.integral = percentage switch { > 60 => 3, > 10 => 2, _ => 1 };
        result.passCut = 1;
        result.jsonData = new JsonObject { ["Use_Second"] = timer, ["Percentage"] = percentage }.ToJsonString();
        GameEnd(result);
    }
}
