using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>
/// The scales. They lean towards the heavier pan, give the child 30 seconds and two chances for a round, and know when both sides weigh the
/// same. Weights are beats.
/// </summary>
public class BalancePoleRoation : Component
{
    public const int Chances = 2;
    const float FullTilt = 12, TiltTime = 1.2f, RoundTime = 30, TimeToLook = 2, ScorePerSecond = 7, LevelTime = 1.5f;
    /// <summary>Materials round thirds to 0.33. Sums of notes down to the thirty-second lie further apart.</summary>
    public const float SameWeight = 0.03f;
    const int UsualWidth = 3;
    const float PlaceWidth = 100, RowHeight = 86, BallRadius = 48, Ground = -82;
    const int Fireworks = 8, ManyBalls = 5, AllUsedScore = 10;

    // Set by the template
    public SceneObject pole, Cube, Cube2, disc, discright;
    public SceneObject TempParent;
    public SceneObject fireWord, effectImage, resultimage, FirePrefab;
    public Image RightdiscBg, Star4, Star5;
    public Text gameTime, scorenumber;
    public Sprite libraDrag, TemplibraDrag, star, noStar;
    /// <summary>For few, some and many seconds left.</summary>
    public Sprite[] ratings = [];
    public AudioClip successClip, wrongClip;

    [NotCopied] public float leftCount { get; private set; }
    [NotCopied] public float rightCount { get; private set; }
    [NotCopied] public int Allchance { get; set; } = Chances;
    BalanceGame game;
    int score, ALlscore, AllGameNum, passGameNum;
    float currentscore, secondsLeft, angle, leansTo;
    /// <summary>The round can still be won.</summary>
    bool isOpen;
    bool isWaiting, isNormalPassGame;
    bool areBallsOpen;
    /// <summary>No ball is on its way.</summary>
    [NotCopied] public bool isRoat { get; set; } = true;
    Tween tilt;

    bool IsEven => MathF.Abs(leftCount - rightCount) < SameWeight;

    /// <summary>Editions for institutions ask with the game's own buttons how to go on.</summary>
    protected virtual bool HasOwnButtons => game.HasNoHost || ApplicationData.Instance.appType == Appersion.InstitutionEdition;
    protected virtual bool ShowsPrize => true;
    protected virtual string LastChanceSound => "onechance";

    // Rounds

    public void Begin(BalanceGame owner)
    {
        StopAllRoutines();
        DropWaits();
        CloseAllBllClick();
        AllGameNum = passGameNum = 0;
        (game, ALlscore, Allchance, isNormalPassGame, isWaiting) = (owner, 0, Chances, true, false);
    }

    /// <summary>
    /// In both pans balls lie in rows, each one shorter than the row below. Three and two large ones have room. Where the round can't do
    /// with five, there are more places for smaller ones.
    /// </summary>
    public void LayPlaces(int balls)
    {
        int width = UsualWidth;
        while (width * (width + 1) / 2 - 1 < balls) width++;
        float scale = (float)UsualWidth / width;
        foreach (SceneObject pan in (SceneObject[])[disc, discright])
        {
            foreach (SceneObject old in pan.GetChilds()) DestroyNow(old);
            for (int length = width, row = 0; length > 1; length--, row++)
                for (int i = 0; i < length; i++)
                {
                    var place = new SceneObject("Place" + (pan.Transform.ChildCount + 1), typeof(UiRect));
                    place.Transform.SetParent(pan.Transform, false);
                    place.Rect.SizeDelta = Vector2.zero;
                    Vector2 fromGround = new(BalanceGame.FromMiddle(i, length) * PlaceWidth, row * RowHeight + BallRadius);
                    place.Rect.AnchoredPosition = fromGround * scale + new Vector2(0, Ground);
                    place.Transform.LocalScale = new Vector3(scale, scale, 1);
                }
        }
    }

    /// <summary>The balls lie there; the clock and the pans start anew.</summary>
    public void AgainWay()
    {
        fireWord.removeAllChildren();
        resultimage.Active = effectImage.Active = false;
        (score, currentscore, secondsLeft, leftCount, rightCount, isOpen) = (0, 0, RoundTime, 0, 0, game.AllCunstom > 0);
        ShowScore();
        isRoat = true;
        ShowHover(false);
        DropWaits(DelateTest);
        if (angle == 0)
        {
            DelateTest();
            return;
        }
        // Scales that still lean come to rest before anything is laid on them.
        foreach (BalanceDraftingball ball in game.leftBallList) ball.Object.Active = false;
        After(LevelTime, DelateTest);
    }

    void DelateTest()
    {
        foreach (BalanceDraftingball ball in game.leftBallList)
        {
            ball.Object.Active = true;
            ball.Transform.LocalScale = Vector3.zero;
            Tween.Scale(ball.Transform, 1, 0.3f).SetEase(Ease.OutBack);
        }
        leftCount = game.TempLeftCount;
    }

    protected override void OnFrame()
    {
        if (game == null) return;
        CountDown();
        Lean();
        if (isOpen && isRoat && rightCount > 0 && IsEven) Balanced();
        if (currentscore >= score) return;
        currentscore = Math.Min(score, currentscore + ScorePerSecond * Time.Delta);
        ShowScore();
    }

    void ShowScore()
    {
        if (scorenumber != null) scorenumber.Value = ((int)currentscore).ToString(CultureInfo.InvariantCulture);
    }

    void CountDown()
    {
        if (isOpen && !isWaiting && !game.Push)
        {
            secondsLeft = Math.Max(0, secondsLeft - Time.Delta);
            if (secondsLeft == 0) GetChancePlay();
        }
        gameTime.Value = ClockText.Of(secondsLeft);
    }

    void Lean()
    {
        float to = IsEven ? 0 : leftCount > rightCount ? FullTilt : -FullTilt;
        if (to == leansTo || !isRoat) return;
        leansTo = to;
        tilt?.Kill();
        tilt = Tween.Value(() => angle, Turn, to, TiltTime, this).SetEase(Ease.Linear);
    }

    /// <summary>The pans hang from the ends of the pole and stay level.</summary>
    void Turn(float degrees)
    {
        angle = degrees;
        pole.Transform.LocalEulerAngles = new(0, 0, degrees);
        Cube.Transform.LocalEulerAngles = Cube2.Transform.LocalEulerAngles = new(0, 0, -degrees);
    }

    // Balls

    /// <summary>From now on no ball can be picked up or laid down.</summary>
    public void CloseAllBllClick() => areBallsOpen = false;
    public void OpenAllBallClick() => areBallsOpen = true;

    /// <summary>The given balls lie there, the scales are at rest and the round is open.</summary>
    public bool TakesBalls => isOpen && areBallsOpen && leftCount >= game.TempLeftCount && isRoat && tilt is not { IsRunning: true };

    public bool IsTimeUp => secondsLeft == 0;

    public bool IsGiven(BalanceDraftingball ball) => game.leftBallList.Contains(ball) || ball.Transform.Parent.Parent == disc.Transform;
    public Transform LeftPlace(int ball) => disc.Transform.Child(ball);

    /// <summary>Null when the right pan is full.</summary>
    public Transform FreePlace() => FreePlaceOf(discright);
    static Transform FreePlaceOf(SceneObject pan) => pan.getChildren().Find(place => place.Transform.ChildCount == 0)?.Transform;

    /// <summary>With the finger, or with the ball above it.</summary>
    static bool IsOver(UiRect place, PointerEvent finger) =>
        UiSpace.ScreenToLocal(place, finger.Position, finger.PressCamera, out Vector2 at)
        && (place.LocalRect.Contains(at) || place.LocalRect.Contains(at + BalanceDraftingball.AboveFinger));

    public bool IsOverPan(PointerEvent finger) => IsOver(discright.Rect, finger);
    public bool IsOverRing(PointerEvent finger) => game.Alldasheds.getChildren().Exists(ring => IsOver(ring.Rect, finger));
    public void ShowHover(bool isOver) => RightdiscBg.Sprite = isOver ? TemplibraDrag : libraDrag;

    static bool IsAbove(Transform place, Transform other) => place.LocalPosition.y > other.LocalPosition.y;
    public bool HasBallsOnTop =>
        disc.getChildren().Concat(discright.getChildren())
            .Any(place => place.Transform.ChildCount > 0 && IsAbove(place.Transform, place.Transform.Parent.Child(0)));

    /// <summary>For a ball on top of others a free place in a lower row of its pan, if there is one.</summary>
    public Transform PlaceBelow(Transform place) =>
        (place.Parent == disc.Transform || place.Parent == discright.Transform)
        && FreePlaceOf(place.Parent.Object) is Transform free && IsAbove(place, free) ? free : null;

    public void Put(BalanceDraftingball ball, Transform place)
    {
        rightCount += ball.owerWight;
        ball.TravelTo(place);
    }

    /// <summary>Lays a ball into either pan, without a journey; nothing happens when that pan is full.</summary>
    public void PutAtOnce(BalanceDraftingball ball, bool isLeft)
    {
        if (FreePlaceOf(isLeft ? disc : discright) is not Transform place) return;
        ball.Transform.SetParent(place, false);
        ball.Rect.AnchoredPosition = Vector2.zero;
        if (isLeft) leftCount += ball.owerWight;
        else rightCount += ball.owerWight;
    }

    /// <summary>The ball has left the pan.</summary>
    public void Take(BalanceDraftingball ball) => rightCount = Math.Max(0, rightCount - ball.owerWight);

    // The end of a round

    void Balanced()
    {
        isOpen = false;
        AllGameNum++;
        passGameNum++;
        int tens = (int)secondsLeft / 10, rating = tens is 1 or 2 ? tens : 0;
        AddScore();
        score += rating switch { 2 => 10, 1 => 8, _ => 5 };
        ALlscore += score;
        game.Alldasheds.Active = false;
        Say(successClip);
        Celebrate(rating);
        game.Judged(true);
        if (HasOwnButtons) After(TimeToLook, SetActiveBtn);
        CallBackSerive();
    }

    /// <summary>For a round in which every ball was needed.</summary>
    void AddScore()
    {
        if (game.candidates.Count >= ManyBalls && game.candidates.TrueForAll(ball => !ball.IsHome)) score += AllUsedScore;
    }

    void CallBackSerive()
    {
        bool isLast = game.customs == game.AllCunstom;
        if (isLast) game.logError($"CallBackSerive_________________passGameNum{passGameNum} AllGameNum {AllGameNum}");
        if (isLast) Report(game.isLession || isNormalPassGame ? 0 : 1, null);
        else if (!HasOwnButtons) Report(0, game.NextGames);
    }

    /// <summary>A new sound ends the old one.</summary>
    void Say(AudioClip clip)
    {
        Get<AudioSource>().Stop();
        Get<AudioSource>().PlayOnce(clip, clip == successClip ? 0.5f : 1);
    }

    void Celebrate(int rating)
    {
        resultimage.Get<Image>().Sprite = ratings[rating];
        Star4.Sprite = rating > 0 ? star : noStar;
        Star5.Sprite = rating > 1 ? star : noStar;
        resultimage.Active = ShowsPrize && HasOwnButtons;
        effectImage.Active = ShowsPrize;
        if (ShowsPrize)
        {
            effectImage.Transform.LocalScale = Vector3.zero;
            Tween.Scale(effectImage.Transform, 1, 0.3f).SetEase(Ease.OutBack);
        }
        for (int i = 0; i < Fireworks; i++) Copy(FirePrefab, fireWord.Transform);
    }

    void GetChancePlay()
    {
        isOpen = false;
        AllGameNum++;
        Allchance--;
        game.logError("GetChancePlay 机会_____" + Allchance);
        if (Allchance > 0)
        {
            if (HasOwnButtons) OnceAgainCallback(); else Report(1, OnceAgainCallback);
            return;
        }
        isNormalPassGame = false;
        game.BackBall();
        game.Alldasheds.Active = false;
        game.Judged(false);
        bool isLast = game.customs == game.AllCunstom;
        if (HasOwnButtons)
        {
            PanelManager.ShowToast(1, "游戏失败", fireWord);
            if (!isLast) SetActiveBtn();
        }
        if (isLast || !HasOwnButtons) Report(1, isLast ? null : game.NextGames);
    }

    void SetActiveBtn() => game.ShowButtons(true);

    void Report(int status, Action next) => StartRoutine(DelteCallBack(status, next));

    IEnumerator DelteCallBack(int status, Action next)
    {
        int passed = game.customs, all = game.AllCunstom;
        yield return Wait.Seconds(TimeToLook);
        postGameResult(status, ALlscore, 0, passed, all, next);
    }

    protected virtual void postGameResult(int status, int points, int level, int passCut, int allCut, Action next)
    {
        if (HasOwnButtons) game.gameResult(status, points, level, passCut, allCut);
        else game.SubmitResult(status, points, level, passCut, allCut, next);
    }

    void OnceAgainCallback() => StartRoutine(PlayChanceClip());

    /// <summary>The same notes once more.</summary>
    IEnumerator PlayChanceClip()
    {
        isWaiting = true;
        Say(wrongClip);
        yield return Wait.Seconds(wrongClip.Length / 3);
        AudioClip oneChaceClip = MainAssetsManager.Load<AudioClip>("Audios/" + LastChanceSound);
        Say(oneChaceClip);
        yield return Wait.Seconds(oneChaceClip.Length / 4);
        game.GetDate();
        yield return Wait.Seconds(3);
        PanelManager.ShowToast(1, "现在你开始吧", fireWord);
        yield return Wait.Seconds(1);
        isWaiting = false;
    }
}

/// <summary>Shows the points of the round, and goes on in the same way in every edition.</summary>
public sealed class BalancePoleRoation_new : BalancePoleRoation
{
    protected override bool HasOwnButtons => false;
    protected override bool ShowsPrize => false;
    protected override string LastChanceSound => "onechance2";

    protected override void postGameResult(int status, int points, int level, int passCut, int allCut, Action next) =>
        BalanceLoadDash_new.gameResult(status, points, level, passCut, allCut, next);

    public static BalancePoleRoation_new Instance =>
        BalanceLoadDash_new.instance == null ? null : BalanceLoadDash_new.instance.balancePoleRoation as BalancePoleRoation_new;
}

public sealed class NewBalancePoleRoation : BalancePoleRoation
{
    protected override void postGameResult(int status, int points, int level, int passCut, int allCut, Action next)
    {
        if (HasOwnButtons) NewBalanceLoadDash.gameResult(status, points, level, passCut, allCut);
        else NewBalanceLoadDash.SubmitResult(status, points, level, passCut, allCut, next);
    }

    public static NewBalancePoleRoation Instance =>
        NewBalanceLoadDash.instance == null ? null : NewBalanceLoadDash.instance.balancePoleRoation as NewBalancePoleRoation;
}
