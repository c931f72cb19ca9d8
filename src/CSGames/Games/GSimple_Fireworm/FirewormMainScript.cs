/*
 * Sets up the three lanes and holds what the rounds and the voice share: the state of the game,
 * the reset between rounds, pausing, and helpers that wait for figures, moves, speech and the
 * microphone. OnCreated binds the lanes and the ear, and _InitData measures the scene and starts
 * round one. From there each round begins with BeginRound and opens its turn with OpenTurn.
 * Routines yield on FirstPass, Arrival and Say to keep their steps in order. The worms can be
 * steered only while interctionEnable is set, which OpenTurn does and Halt undoes.
 */
using System.Collections;
using static CSGames.FirewormDataModel;

namespace CSGames;

/// <summary>
/// Three fireworms in three lanes, steered by the pitch of the voice: the child wakes them, flies them to their fruits, and does so again
/// under a spider's webs. Once begun, the game runs to its end by itself; it waits only while the child is away.
/// </summary>
public sealed partial class FirewormMainScript : LittleGameBase
{
    public enum GameStageState
    {
        RoundOneStarted, RoundOneEndWithSuccessed, RoundOneEndWithFaild,
        RoundTwoStarted, RoundTwoEndWithSuccessed, RoundTwoEndWithFaild,
        RoundThreeStarted, RoundThreeEndWithSuccessed, RoundThreeEndWithFaild,
    }

    public enum RoundThreeState { RoundThreeLevel_default, RoundThreeLevel_1, RoundThreeLevel_2, RoundThreeLevel_3, RoundThreeLevel_Over }

    sealed record Lane(SceneObject Worm, SceneObject Light, SceneObject Leaf, SceneObject Fruit, float Y)
    {
        /// <summary>
        /// The state lives in the worm's component, so the game and whoever reads that component
        /// see one value.
        /// </summary>
        readonly FirewormDataModel model = Worm.Get<FirewormDataModel>();

        public FirewormState State { get => model.firewormState; set => model.firewormState = value; }
    }

    const float MicrophoneShown = 70, MicrophoneHidden = -140;

    static readonly Dictionary<string, string> captions = new()
    {
        ["FruitFallDown"] = "咦，什么掉下来了？",
        ["thereIsALotFruits"] = "哇，那边有好多果子！",
        ["hearSoundToLighting"] = "唱出高、中、低的声音，点亮萤火虫",
        ["comeOnGuys"] = "伙伴们，出发吧！",
        ["WhereIsTheFruits"] = "果子在哪里？唱歌带我们飞过去",
        ["beCareful"] = "小心，别碰到蜘蛛网！",
        ["taskSuccessed2"] = "太棒了！",
        ["taskFalure"] = "时间到了，下次加油！",
    };

    [TemplateField] SceneObject backgroundGo, tengmanGo, spiderGo, spiderWebGo, spiderTargetGo, microphoneGo, microProsessGo;
    /// <summary>From the top lane down.</summary>
    [TemplateField] List<SceneObject> fireworms = [], firewormLights = [], leaves = [], fruitArray = [];
    [TemplateField] Text caption;
    [TemplateField] VoiceMeter ear;
    [TemplateField] Image level;
    /// <summary>Places are counted from the upper left corner of the background.</summary>
    public float yhcInitialY1 = -230, yhcInitialY2 = -400, yhcInitialY3 = -582, yhcInitialOffset = 200, backgroundExtra = 504;

    /// <summary>
    /// Index 0 is the top lane with the highest band of pitch, and 2 the bottom lane with the
    /// lowest.
    /// </summary>
    Lane[] lanes = [];
    /// <summary>
    /// yhcMoveDistance is the x at which flights end, not a length.
    /// </summary>
    float yhcMoveDistance, backgroundHome;
    GameStageState gameStageState;
    RoundThreeState roundThreeState;
    int gameScore;
    bool interctionEnable, isCutShort;
    CountDownPanel timeCountDown;

    /// <summary>
    /// Rest and Halt reach only the objects listed here. One that is tweened but not listed would
    /// move on through a pause or into the next round.
    /// </summary>
    IEnumerable<SceneObject> Moving => [backgroundGo, microphoneGo, microProsessGo, spiderGo, spiderTargetGo, .. fireworms];
    float ScreenWidth => Rect.Size.x;
    /// <summary>Where the flights begin.</summary>
    float StartX => yhcInitialOffset + backgroundExtra;
    Image TimeRing => microProsessGo.Get<Image>();

    protected override void OnCreated()
    {
        float[] heights = [yhcInitialY1, yhcInitialY2, yhcInitialY3];
        // The lists are matched by index, so each needs at least three entries, in the order of
        // the heights.
        lanes = [.. heights.Select((y, i) => new Lane(fireworms[i], firewormLights[i], leaves[i], fruitArray[i], y))];
        timeCountDown = CountDownPanel.Create(Object, new(3, 1, null));
        ear.PitchHeard = dealWithFreData;
    }

    protected override void _InitData(JsonNode node)
    {
        SetIsHidePauseButton(true);
        float width = backgroundGo.Rect.Size.x;
        yhcMoveDistance = width - 2 * yhcInitialOffset;
        backgroundHome = (width - ScreenWidth) / 2;
        float step = (ScreenWidth - 2 * yhcInitialOffset) * 0.2f;
        // Each lane gets three spots, one step apart. On a screen 1920 wide with the default
        // offsets, step is 1520 * 0.2 = 304, and the spots lie at 1008, 1312 and 1616, counted
        // from StartX at 704.
        SpiderWebPosations = [.. lanes.SelectMany(lane => Enumerable.Range(1, 3).Select(k => new Vector2(StartX + k * step, lane.Y)))];
        (roundThreeState, gameScore, wasSteered) = (RoundThreeState.RoundThreeLevel_default, 0, false);
        Rest(false);
        LoadGameRoundOne();
    }

    protected override bool IsUnderWay => true;

    protected override void _BranchPause()
    {
        isCutShort = true;
        // The ear is stopped directly, because stopTune would clear isListening and _BranchPlay
        // could not tell that it has to open the ear again.
        ear.Stop();
        Rest(true);
    }

    protected override void _BranchPlay()
    {
        Rest(false);
        if (isListening) startTune();
    }

    void Rest(bool isResting)
    {
        (IsResting, timeCountDown.Enabled) = (isResting, !isResting);
        foreach (SceneObject moving in Moving)
            if (isResting) Tween.Pause(moving); else Tween.Resume(moving);
    }

    protected override void OnLeft() => Halt();

    /// <summary>Ends all that waits or moves.</summary>
    void Halt()
    {
        StopAllRoutines();
        DropWaits();
        interctionEnable = false;
        foreach (SceneObject moving in Moving) Tween.Kill(moving);
    }

    /// <summary>
    /// The score and wasSteered are left alone here, since they count over the whole game.
    /// </summary>
    void BeginRound(GameStageState stage, float wormX, float backgroundX, FirewormState state, string animation)
    {
        // What the round before left waiting has to end first, or a late call would act on the new
        // round.
        Halt();
        AudioManager.Instance.StopMp3();
        stopTune();
        timeCountDown.Stop();
        gameStageState = stage;
        (lastSelected, lastSelectedLight, spiderWebLocationSelected) = (null, null, null);
        backgroundGo.Rect.AnchoredPosition = new(backgroundX, 0);
        microphoneGo.Rect.AnchoredPosition = new(0, MicrophoneHidden);
        spiderGo.Active = spiderWebGo.Active = spiderTargetGo.Active = false;
        ShowCaption("");
        FillRing();
        foreach (Lane lane in lanes)
        {
            lane.Worm.Rect.AnchoredPosition = new(wormX, lane.Y);
            lane.State = state;
            // All fruits come back here; enterRoundThreeView hides some of them afterwards.
            lane.Fruit.Active = true;
            lane.Light.Active = false;
        }
        Animate(fireworms, animation, true);
    }

    // Figures

    IEnumerable<SceneObject> Plants => [tengmanGo, .. leaves, .. fruitArray];

    /// <summary>A fireworm's glow moves with it.</summary>
    public void playSkeletonAnimation(SceneObject figure, string name, bool loop)
    {
        figure.Get<Figure>().SetAnimation(name, loop);
        if (fireworms.Contains(figure)) figure.Transform.Child(0).Object.Get<Figure>().SetAnimation(name, loop);
    }

    /// <param name="end">Follows once, after the first pass; not when another animation takes its place before.</param>
    public void playSkeletonAnimation(SceneObject figure, string name, bool loop, Action end)
    {
        playSkeletonAnimation(figure, name, loop);
        Figure player = figure.Get<Figure>();
        player.Completed += Tell;

        void Tell(string clip)
        {
            // Leaving before the clip is compared makes a looping clip tell only once.
            player.Completed -= Tell;
            if (clip == name) end?.Invoke();
        }
    }

    /// <summary>Once, and the next one for good.</summary>
    void PlayThen(SceneObject figure, string name, string next)
    {
        playSkeletonAnimation(figure, name, false);
        figure.Get<Figure>().AddAnimation(next, true);
    }

    void Animate(IEnumerable<SceneObject> figures, string name, bool loop)
    {
        foreach (SceneObject figure in figures) playSkeletonAnimation(figure, name, loop);
    }

    /// <summary>Until the figure has been through its present animation once.</summary>
    static IEnumerator FirstPass(SceneObject figure)
    {
        ClipPlayer player = figure.Get<Figure>().Player;
        // The clip is noted at the start, so the animation has to be set before this runs. Another
        // clip taking its place ends the wait as well.
        string clip = player.Current;
        while (player.Current == clip && player.NormalizedTime < 1) yield return null;
    }

    IEnumerator WormsPlay(string name)
    {
        Animate(fireworms, name, true);
        // Animate runs at the call itself, as this method is no iterator. The last worm stands for
        // all, since they start together.
        return FirstPass(fireworms[^1]);
    }

    static IEnumerator Arrival(Tween move)
    {
        while (move.IsRunning) yield return null;
    }

    Tween MoveWorms(float x, float seconds)
    {
        // Equal times let the last tween stand for all. Without worms the result is null, which
        // Arrival cannot take.
        Tween last = null;
        foreach (SceneObject worm in fireworms) last = objectMoveForAnchoredPosition_X(worm, x, seconds);
        return last;
    }

    Tween Pan(float x, float seconds) => objectMoveForAnchoredPosition_X(backgroundGo, x, seconds);

    public static Tween objectMoveForAnchoredPosition(SceneObject moving, float x, float y, float seconds, Action end = null) =>
        Tween.MoveAnchored(moving.Rect, new(x, y), seconds).SetEase(Ease.InOutSine).OnEnd(() => end?.Invoke());

    public static Tween objectMoveForAnchoredPosition_X(SceneObject moving, float x, float seconds, Action end = null) =>
        Tween.MoveAnchoredX(moving.Rect, x, seconds).SetEase(Ease.InOutSine).OnEnd(() => end?.Invoke());

    public static Tween objectMoveForAnchoredPosition_Y(SceneObject moving, float y, float seconds, Action end = null) =>
        Tween.MoveAnchoredY(moving.Rect, y, seconds).SetEase(Ease.InOutSine).OnEnd(() => end?.Invoke());

    // Sounds

    /// <returns>Its length; a clip that is missing holds nobody up.</returns>
    float Sound(string name)
    {
        var clip = LittleGameAssetsTools.Load<AudioClip>("GSimple_Fireworm/Media/" + name);
        AudioManager.Instance.Play(clip);
        if (captions.TryGetValue(name, out string words)) ShowCaption(words);
        return clip == null ? 0 : clip.Length;
    }

    /// <summary>Again from its beginning, when a pause has cut it short.</summary>
    IEnumerator Say(string name)
    {
        // A pause from before this clip must not make it start over.
        isCutShort = false;
        for (float left = Sound(name); left > 0; left -= Time.Delta)
        {
            yield return null;
            // The time left goes back to the full length, so the routine waits for the whole
            // repeat.
            if (isCutShort) left = Sound(name);
            isCutShort = false;
        }
    }

    void ShowCaption(string words)
    {
        caption.Value = words;
        caption.Transform.Parent.Object.Active = words != "";
    }

    // The microphone and its time

    /// <param name="end">Follows on arrival, and never for a panel that is there already.</param>
    public void ShowMicrophone(bool show, Action end)
    {
        float height = microphoneGo.Rect.AnchoredPosition.y;
        // The present height decides, between -140 and 70: a panel halfway up, at 0, may be sent
        // either way.
        if (show ? height < MicrophoneShown : height > MicrophoneHidden) StartRoutine(Move());

        IEnumerator Move()
        {
            yield return ShowMicrophone(show);
            end?.Invoke();
        }
    }

    IEnumerator ShowMicrophone(bool show)
    {
        // The ear closes before the panel sinks, and opens only once the panel has risen.
        if (!show) stopTune();
        // An older move still running would pull against the new one.
        Tween.Kill(microphoneGo.Transform);
        yield return Arrival(objectMoveForAnchoredPosition_Y(microphoneGo, show ? MicrophoneShown : MicrophoneHidden, 1));
        if (show) startTune(); else FillRing();
    }

    void FillRing()
    {
        // A drain still running would overwrite the full ring at its next step.
        Tween.Kill(TimeRing);
        TimeRing.FillAmount = 1;
    }

    public void MicroProsessAnimation(float seconds)
    {
        FillRing();
        Tween.Fill(TimeRing, 0, seconds).SetEase(Ease.Linear);
    }

    /// <summary>The microphone comes up, and after a count the child has so many seconds.</summary>
    IEnumerator OpenTurn(float seconds, Action timeOver)
    {
        // Each turn judges the voice afresh. The ear is already open during the count, so a high
        // voice may shift the bands before steering begins.
        isChildsVoice = false;
        yield return ShowMicrophone(true);
        timeCountDown.Play(0);
        while (timeCountDown.isRuning()) yield return null;
        // Only from here does Steer act. The wait for timeOver and the ring get the same seconds,
        // so the ring is empty just as the time runs out.
        interctionEnable = true;
        After(seconds, timeOver);
        MicroProsessAnimation(seconds);
    }
}
