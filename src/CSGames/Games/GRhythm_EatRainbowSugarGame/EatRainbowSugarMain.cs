using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// Candies ride on a belt into a crocodile's mouth, each as long as its note.
/// The child presses when one arrives and holds until it is eaten; one that nobody eats falls off the belt.
/// </summary>
public sealed class EatRainbowSugarMain : TimedGame, IPointerDown, IPointerUp
{
    /// <summary>Seconds: how long a candy waits for its press, and the most that a release is forgiven.</summary>
    const float JudgeTime = 0.5f;
    /// <summary>A candy can be had from a moment before it arrives until the next one does.</summary>
    static readonly StrokeWindow atTheMouth = new(0.15f, JudgeTime, 1);
    const float Gap = 20, GoneAfter = 2;
    /// <summary>Layout units to a metre, for the fall; a candy is pushed off to the right at a metre a second.</summary>
    const float Metre = 75;
    const int WholeCandy = 10, HalfCandy = 5, PassMark = 55;
    const float SmallAnimal = 510, TallAnimal = 720, PartWidth = 100;

    sealed class Candy
    {
        public float Start, Length;
        public SceneObject Object;
        public RainbowSugarGamePressStatus pressStatus;
        public bool IsOpen => pressStatus == RainbowSugarGamePressStatus.None;
    }

    [TemplateField] SceneObject belt, downSugarContentObj, candyPre, emptyCandyPre, rightParticleObj, wrongParticleObj, flyScore;
    [TemplateField] TouchEffect touchEffect;
    [TemplateField] VerdictPanel resultPanelObj;
    [TemplateField] AudioSource resultAudioSource;
    [TemplateField] Sprite parSugarSpr;
    [TemplateField] StrokePad spaceKey;
    [TemplateField] ClipPlayer animalAni;
    [TemplateField] Text scoreTxt, flyScoreTxt;
    [TemplateField] AudioClip eatSound, fallSound;
    /// <summary>From the whole note to the sixteenth.</summary>
    [TemplateField] Sprite[] noteSprites = [];
    [TemplateField] Color[] colors = [];

    /// <summary>Rests have empty ones.</summary>
    Candy[] candies = [], emptyCandies = [];
    Candy eaten;
    StrokeJudge judge;
    float pressedAt;
    int scoreCount, arrived;
    Vector2 flyHome;

    protected override bool CountsIn => true;
    static RainbowSugarGameStatus Status
    {
        get => EatRainbowSugarController.Instance.gameStatus;
        set => EatRainbowSugarController.Instance.gameStatus = value;
    }

    public static EatRainbowSugarMain Create() => CreateHidden<EatRainbowSugarMain>(59);

    /// <summary>The next candy, for those who play by the clock.</summary>
    public (float Start, float Length)? Pending =>
        !isGameEnd && Array.Find(candies, candy => candy.IsOpen) is { } next ? (next.Start, next.Length) : null;

    protected override void OnCreated()
    {
        flyHome = flyScore.Rect.AnchoredPosition;
        spaceKey.Down = _ => Press();
        spaceKey.Up = _ => Release();
    }

    /// <summary>On a tall screen the crocodile grows, away from its mouth.</summary>
    protected override void OnFirstFrame()
    {
        float height = Rect.Size.y <= 750.5f ? SmallAnimal : TallAnimal;
        animalAni.Transform.Parent.LocalScale = Vector3.one * (height / SmallAnimal);
    }

    protected override void _InitData(JsonNode node) => LoadRound(GameMaterial.EntryOf(node), 120);

    protected override void ResetRound()
    {
        base.ResetRound();
        foreach (Candy old in candies.Concat(emptyCandies))
        {
            Tween.Kill(old.Object);
            Destroy(old.Object);
        }
        (eaten, scoreCount, arrived) = (null, 0, 0);
        Status = RainbowSugarGameStatus.Prepare;
        scoreTxt.Value = "0";
        flyScore.Active = rightParticleObj.Active = wrongParticleObj.Active = resultPanelObj.Object.Active = false;
        Stroke[] strokes = Strokes;
        judge = new(strokes, atTheMouth);
        candies = [.. strokes.Select(Make)];
        emptyCandies = [.. Beats.Where(beat => beat.isEmpty == 1).Select(beat => Lay(emptyCandyPre, beat.beatOffsetTime, beat.beatTime))];
        MoveBelt();
    }

    Candy Make(Stroke stroke, int at)
    {
        Candy candy = Lay(candyPre, stroke.Time, stroke.Length);
        candy.Object.Get<Image>().Color = colors[at % colors.Length];
        BeatRender beat = Beats[stroke.Beat];
        candy.Object.Transform.Child(0).Get<Image>().Sprite = noteSprites[PictureOf(beat)];
        candy.Object.GetInChildren<NoteSigns>().Show(beat);
        return candy;
    }

    Candy Lay(SceneObject template, float start, float length)
    {
        SceneObject made = Copy(template, belt.Transform);
        made.Rect.AnchoredPosition = new Vector2(start * moveSpeed, 0);
        made.Rect.SizeDelta = new Vector2(length * moveSpeed - Gap, made.Rect.SizeDelta.y);
        return new() { Start = start, Length = length, Object = made };
    }

    static int PictureOf(BeatRender beat) => beat.duration switch { 1 => 0, 2 => 1, 4 => 2, 8 => 3, _ => 4 };

    public override void StartPlayGame()
    {
        log("开始游戏");
        base.StartPlayGame();
        if (isGameing) Status = RainbowSugarGameStatus.Playing;
    }

    public override void PausePlayGame()
    {
        log("停止游戏");
        base.PausePlayGame();
        if (!isGameEnd) Status = RainbowSugarGameStatus.Pause;
    }

    void MoveBelt() => belt.Transform.LocalPosition = belt.Transform.LocalPosition with { x = -timer * moveSpeed };

    protected override void PlayFrame()
    {
        MoveBelt();
        if (eaten != null) Bite(eaten);
        foreach (Candy empty in emptyCandies)
            if (timer > empty.Start && empty.Object.Active) Bite(empty);
        while (arrived < candies.Length && timer >= candies[arrived].Start) arrived++;
        while (judge.TryMiss(timer, out int missed)) Fall(candies[missed]);
    }

    /// <summary>What has come into the mouth is gone.</summary>
    void Bite(Candy candy)
    {
        float left = MathF.Max(0, candy.Start + candy.Length - MathF.Max(timer, candy.Start));
        UiRect rect = candy.Object.Rect;
        rect.AnchoredPosition = new Vector2((candy.Start + candy.Length - left) * moveSpeed, rect.AnchoredPosition.y);
        rect.SizeDelta = new Vector2(MathF.Max(0, left * moveSpeed - Gap), rect.SizeDelta.y);
        candy.Object.Active = left * moveSpeed > Gap;
    }

    void Fall(Candy candy)
    {
        candy.pressStatus = RainbowSugarGamePressStatus.Failed;
        strokeSource.PlayOnce(fallSound, 0.5f);
        wrongParticleObj.Active = false;
        Flash(wrongParticleObj, 3);
        Drop(candy);
    }

    /// <summary>Off the belt, which no longer carries it along.</summary>
    void Drop(Candy candy)
    {
        candy.Object.Transform.SetParent(downSugarContentObj.Transform, true);
        float metreInWorld = Metre * downSugarContentObj.Transform.WorldScale.y;
        candy.Object.GetOrAdd<OverlapBox>();
        Body2D body = candy.Object.GetOrAdd<Body2D>();
        (body.GravityScale, body.Velocity) = (metreInWorld, new Vector2(metreInWorld, 0));
        Tween.Delay(GoneAfter, () => candy.Object.Active = false, candy.Object);
    }

    // The child

    public void OnPointerDown(PointerEvent e)
    {
        if (Status == RainbowSugarGameStatus.Playing) touchEffect.Show(e);
        Press();
    }

    public void OnPointerUp(PointerEvent e) => Release();

    void Press()
    {
        if (Status != RainbowSugarGameStatus.Playing) return;
        animalAni.Play("eat");
        if (eaten != null || !judge.TryStrike(timer, out int taken, out _)) return;
        (eaten, pressedAt) = (candies[taken], timer);
        eaten.pressStatus = RainbowSugarGamePressStatus.Success;
        eaten.Object.Transform.Child(0).Object.Active = false;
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
        if (points == HalfCandy) DropRest(candy);
        else candy.Object.Active = false;
        scoreCount += points;
        scoreTxt.Value = scoreCount.ToString(CultureInfo.InvariantCulture);
        Fly(points == 0 ? "Miss" : "+" + points.ToString(CultureInfo.InvariantCulture));
    }

    void DropRest(Candy candy)
    {
        candy.Object.Active = true;
        candy.Object.Get<Image>().Sprite = parSugarSpr;
        candy.Object.Rect.SizeDelta = new Vector2(PartWidth, candy.Object.Rect.SizeDelta.y);
        Drop(candy);
    }

    void Fly(string words)
    {
        flyScoreTxt.Value = words;
        Tween.Kill(flyScore);
        flyScore.Active = true;
        flyScore.Rect.AnchoredPosition = flyHome;
        flyScoreTxt.Color = flyScoreTxt.Color.WithAlpha(0);
        new TweenSequence()
            .Append(Tween.MoveAnchoredY(flyScore.Rect, flyHome.y + 50, 0.5f))
            .Join(Tween.Fade(flyScoreTxt, 1, 0.5f))
            .Wait(1)
            .Append(Tween.MoveAnchoredY(flyScore.Rect, flyHome.y + 100, 0.5f))
            .Join(Tween.Fade(flyScoreTxt, 0, 0.5f))
            .SetId(flyScore);
    }

    // The end

    protected override void ShowGameEnd() => ShowEndView();

    protected override void ShowEndView()
    {
        log("结束游戏");
        Release();
        music.Stop();
        Status = RainbowSugarGameStatus.End;
        resultAudioSource.Play();
        RainbowSugarGameOverData gameOverData = new(arrived == 0 ? 0 : scoreCount * 100f / (arrived * WholeCandy), timer);
        RainbowSugarGameOverStatus verdict = gameOverData.percentage >= PassMark
            ? RainbowSugarGameOverStatus.Passed
            : RainbowSugarGameOverStatus.NotPassed;
        resultPanelObj.Fill(verdict == RainbowSugarGameOverStatus.Passed, (int)gameOverData.percentage,
            offersReplay: true, offersContinue: true);
        // A host that takes the result shows its own panel.
        resultPanelObj.Object.Active = !IsHasGameResultType(EGameResultCallType.onResultCallback_2021);
        OnReportPlayData(gameOverData);
    }

    void OnReportPlayData(RainbowSugarGameOverData data)
    {
        GameResultInfo result = ResultOf(0, null);
        result.getStar = result.integral = data.percentage switch { > 60 => 3, > 10 => 2, _ => 1 };
        result.passCut = 1;
        result.jsonData = new JsonObject { ["Use_Second"] = data.time_consumed, ["Percentage"] = data.percentage }.ToJsonString();
        GameEnd(result);
    }

    public void OnReplayGame()
    {
        OnContinueGame();
        ResetRound();
        BranchPlay();
    }

    public void OnContinueGame()
    {
        resultAudioSource.Stop();
        resultPanelObj.Object.Active = false;
    }
}
