/*
 * Simulates the shoal frame by frame: the big fish nears the shell and eats what it reaches, and a
 * voice makes the small fish swim for safety. rePlay resets the round, Start lets OnFrame run, and
 * End tells the owner through Ended. OnFrame turns the level from the VoiceMeter into a held
 * voice, then calls Flee or Play for each living fish and perhaps Eat. A new call also fixes
 * freeCount, from which SavedPercent and gameOverStatus are worked out.
 */
using System.Globalization;
using com.quorble.Audio;
using static CSGames.GWait_EatFishGame;

namespace CSGames;

/// <summary>A big fish swims through a shoal towards a shell. While the child sings, the small ones flee into the shell.</summary>
public sealed class FishShoal : Component
{
    const float VoiceLevel = -100;
    /// <summary>A voice is held for so many seconds after it has gone down.</summary>
    const float VoiceHolds = 1;
    const int BigFishSpeed = 35, SmallFishSpeed = 30;
    const float Near = 10, Bite = 20, FirstCheck = 2;

    sealed class SmallFish(SceneObject o)
    {
        public readonly Transform Body = o.Transform;
        public readonly Image Picture = o.Get<Image>();
        public readonly Vector3 Start = o.Transform.LocalPosition;
        public FishDirection Direction;
        public FishStatus Status;
        public Vector3 Target;
    }

    SmallFish[] shoal = [];
    SceneObject bigFish, voiceSign;
    Transform conch;
    VoiceMeter ear;
    Image mouthShut, mouthOpen;
    Vector2 moveArea;
    float sinceVoice = VoiceHolds, gameTime;
    /// <summary>A silence has come before the next voice: only then the voice is a new call.</summary>
    bool isMove;
    int freeCount;
    FishGameStatus gameStatus;

    /// <summary>Told once, when no small fish is left.</summary>
    [NotCopied] public Action Ended;

    /// <summary>
    /// Whole percent, rounded down: 7 of 9 gives 77. Max keeps an empty shoal from dividing by
    /// zero.
    /// </summary>
    public int SavedPercent => freeCount * 100 / Math.Max(1, shoal.Length);
    /// <summary>
    /// More than four fifths must be saved: of 10 fish, 8 fail (40 &gt; 40 is false) and 9 pass (45
    /// &gt; 40).
    /// </summary>
    public FishGameOverStatus gameOverStatus => freeCount * 5 > shoal.Length * 4 ? FishGameOverStatus.Passed : FishGameOverStatus.UNPassed;
    public string TimeJson => new JsonObject { ["time"] = gameTime.ToString(CultureInfo.InvariantCulture) }.ToJsonString();

    protected override void OnCreated()
    {
        // FindParts sets ear last, so an ear that is not null means that the parts are already
        // found.
        if (ear == null) FindParts();
    }

    /// <summary>A game may be given its material before it was ever shown.</summary>
    void FindParts()
    {
        bigFish = Object.getChildByName("bigfish");
        (mouthShut, mouthOpen) = (bigFish.GetChilds()[0].Get<Image>(), bigFish.GetChilds()[1].Get<Image>());
        conch = Object.getChildByName("conch").Transform;
        SceneObject small = Object.getChildByName("small"), microphone = Object.getChildByName("Microphone");
        moveArea = small.Rect.Size * 0.35f;
        shoal = [.. small.GetChilds().Select(o => new SmallFish(o))];
        foreach (SmallFish fish in shoal) fish.Direction = RandomSource.Range(0, 2) == 0 ? FishDirection.Right : FishDirection.Left;
        voiceSign = microphone.GetChilds()[1];
        ear = microphone.Get<VoiceMeter>();
    }

    /// <summary>The counts only; the fish stay where they are.</summary>
    public void InitGameData()
    {
        if (ear == null) FindParts();
        (gameTime, freeCount) = (0, 0);
        gameStatus = FishGameStatus.Stop;
    }

    public void rePlay()
    {
        InitGameData();
        sinceVoice = VoiceHolds;
        // Moves and fades still running from the last round would otherwise overwrite the
        // positions and colours set here.
        Tween.Kill(bigFish.Transform);
        bigFish.Rect.AnchoredPosition = new(1, 1);
        ShowMouth(false);
        foreach (SmallFish fish in shoal)
        {
            Tween.Kill(fish.Body);
            Tween.Kill(fish.Picture);
            fish.Body.LocalPosition = fish.Start;
            fish.Picture.Color = Color.white;
            fish.Status = FishStatus.Live;
            ChooseTarget(fish);
        }
    }

    public void Start()
    {
        // An ended round cannot be resumed; InitGameData or rePlay must take the status off End
        // first.
        if (gameStatus == FishGameStatus.End) return;
        gameStatus = FishGameStatus.Playing;
        ear.Listen();
        AudioProcess.ask();
    }

    public void Stop()
    {
        if (gameStatus == FishGameStatus.Playing) gameStatus = FishGameStatus.Stop;
        ear.Stop();
    }

    void ChooseTarget(SmallFish fish) => fish.Target = new((int)fish.Direction * moveArea.x, RandomSource.Range(-1f, 1f) * moveArea.y, 0);

    protected override void OnFrame()
    {
        if (gameStatus != FishGameStatus.Playing) return;
        gameTime += Time.Delta;
        Swim(bigFish.Transform, conch.LocalPosition, BigFishSpeed);

        // Sound counts only while the meter does not hear the game itself. Each such frame sets
        // the timer to 0, so a voice last heard at 5.0 s holds until 6.0 s and short gaps do not
        // break it.
        sinceVoice = ear.Level > VoiceLevel && !ear.HearsGame ? 0 : sinceVoice + Time.Delta;
        bool hasVoice = sinceVoice < VoiceHolds;
        voiceSign.Get<Image>().FillAmount = hasVoice ? 1 : 0;
        // isMove still has the state of the frame before, so this runs once when a voice sets in
        // and not again while it is held.
        if (hasVoice && isMove) CallToShell();
        isMove = !hasVoice;
        foreach (SmallFish fish in shoal)
        {
            if (fish.Status != FishStatus.Live) continue;
            if (hasVoice) Flee(fish); else Play(fish);
            // The status is read again because Flee may have freed the fish in this very frame.
            // Only x matters: at x 100 the big fish eats whatever has an x below 120.
            if (fish.Status == FishStatus.Live && bigFish.Transform.LocalPosition.x > fish.Body.LocalPosition.x - Bite) Eat(fish);
        }
        // The end waits for alpha 0 and not for the status, so the last fade is seen. TrueForAll
        // holds for an empty shoal, which thus ends after 2 seconds.
        if (gameTime >= FirstCheck && Array.TrueForAll(shoal, fish => fish.Picture.Color.a == 0)) End();
    }

    static void Swim(Transform fish, Vector3 target, float speed) =>
        fish.LocalPosition = Vector3.MoveTowards(fish.LocalPosition, target, speed * Time.Delta);

    /// <summary>The pictures look to the left.</summary>
    static void Face(SmallFish fish, FishDirection direction)
    {
        float x = -(int)direction, now = fish.Body.LocalScale.x;
        if (now != x) fish.Body.LocalScale = new(now + Math.Clamp(x - now, -12 * Time.Delta, 12 * Time.Delta), 1, 1);
    }

    void Play(SmallFish fish)
    {
        Face(fish, fish.Direction);
        if ((fish.Target - fish.Body.LocalPosition).Length < Near)
        {
            fish.Direction = (FishDirection)(-(int)fish.Direction);
            ChooseTarget(fish);
        }
        else Swim(fish.Body, fish.Target, SmallFishSpeed);
    }

    /// <summary>A voice sets in: who still swims gathers before the shell and counts as saved, with those who are in it.</summary>
    void CallToShell()
    {
        int called = 0;
        foreach (SmallFish fish in shoal)
        {
            if (fish.Status != FishStatus.Live) continue;
            called++;
            Tween.MoveLocal(fish.Body, conch.LocalPosition + new Vector3(-80 * called, called % 2 == 1 ? -50 : 50, 0), 0.5f);
        }
        // With 10 fish, 3 in the shell, 2 eaten and 5 swimming, this gives 8. The count is fixed
        // here and changes only with the next call or a reset.
        freeCount = called + shoal.Count(fish => fish.Status == FishStatus.Freedom);
    }

    void Flee(SmallFish fish)
    {
        Face(fish, FishDirection.Right);
        Swim(fish.Body, conch.LocalPosition, 2 * SmallFishSpeed);
        if ((conch.LocalPosition - fish.Body.LocalPosition).Length >= Near) return;
        fish.Status = FishStatus.Freedom;
        Tween.Fade(fish.Picture, 0, 0.1f);
        Tween.PunchScale(conch, new Vector3(0.12f, 0.12f, 0), 0.25f, 4);
    }

    void Eat(SmallFish fish)
    {
        fish.Status = FishStatus.Death;
        // The fade waits for the 0.2 s that the big fish needs for its lunge; the mouth is open
        // from 0.1 s to 0.3 s.
        Tween.Fade(fish.Picture, 0, 0.1f).SetDelay(0.2f);
        Tween.Kill(bigFish.Transform);
        Tween.MoveLocal(bigFish.Transform, fish.Body.LocalPosition with { z = 0 }, 0.2f)
            .OnEnd(() => Tween.MoveLocal(bigFish.Transform, bigFish.Transform.LocalPosition with { y = 0 }, 0.2f));
        Tween.Delay(0.1f, () => ShowMouth(true), this);
        Tween.Delay(0.3f, () => ShowMouth(false), this);
    }

    void ShowMouth(bool isOpen)
    {
        mouthShut.Color = Color.white.WithAlpha(isOpen ? 0 : 1);
        mouthOpen.Color = Color.white.WithAlpha(isOpen ? 1 : 0);
    }

    void End()
    {
        gameStatus = FishGameStatus.End;
        ear.Stop();
        // Ended comes last, since its handler may start a new round at once, as EatFishScene does;
        // stopping the ear after it would silence that round.
        Ended?.Invoke();
    }
}
