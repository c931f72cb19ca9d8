/*
 * Turns the heard pitch into movement of the worms and sets the spider's webs against them.
 * dealWithFreData filters each pitch, LaneOf maps it to a lane, and Steer wakes or flies that
 * lane's worm and halts the one before. OnFrame adds the silence, and on one platform it sends
 * held keys to Steer as well. A flight looks for the web at each step and reports its arrival to
 * the round in progress. The webs follow one another through waits, which Catch drops and
 * RecoverFirewormState takes up again.
 */
using System.Collections;
using System.Globalization;
using com.quorble.Audio;
using static CSGames.FirewormDataModel;
using static CSGames.FirewormMainScript.GameStageState;

namespace CSGames;

// What the voice does to the fireworms, and the spider to them.
public sealed partial class FirewormMainScript
{
    /// <summary>Seconds for the screen's width less its margins.</summary>
    const float FlightTime = 2;
    /// <summary>
    /// Hertz. A child cannot sing as low as the two lower bands lie,
    /// so for who comes up here in a turn all bands lie an octave higher.
    /// </summary>
    const float LowestOfChild = 205;
    /// <summary>For a moment the ear hears tones that nobody sang, where a voice changes its pitch.</summary>
    const float StrayTone = 0.1f;

    Vector2[] SpiderWebPosations = [];
    Vector2? spiderWebLocationSelected;
    /// <summary>The fireworm that was set moving last.</summary>
    Lane lastSelected;
    SceneObject lastSelectedLight;
    float singFre;
    double highSince;
    bool wasSteered, isChildsVoice;
    /// <summary>The microphone is up; a pause closes it for a while.</summary>
    bool isListening;

    public void startTune()
    {
        isListening = true;
        ear.Listen();
        AudioProcess.enableChordCal(0);
        AudioProcess.enableES(0);
    }

    public void stopTune()
    {
        isListening = false;
        ear.Stop();
    }

    public static void tuneCallBack(float fre, float amp) => VoiceMeter.tuneCallBack(fre, amp);
    public static void recordVolumeCallback(float level) => VoiceMeter.recordVolumeCallback(level);

    protected override void OnFrame()
    {
        // Levels from -110 to -90 fill the bar from empty to full; -100 fills half of it.
        level.FillAmount = Math.Clamp((ear.Level + 110) / 20, 0, 1);
        // Silence is never called in.
        if (singFre != 0 && ear.Pitch == 0) dealWithFreData(0);
        if (Platform.Code == PlatformCode.MacEditor) ReadDeveloperKeys();
    }

    void ReadDeveloperKeys()
    {
        // This runs in each frame, so letting go of the key hands Steer a null and halts the worm.
        Steer(lanes.Where((_, i) => Keys.IsHeld((i + 1).ToString(CultureInfo.InvariantCulture))).FirstOrDefault());
        if (Pressed("Q", "you pressed 'Q'!!")) LoadGameRoundOne();
        if (Pressed("W", "you pressed 'S'!!")) LoadGameRoundTwo();
        if (!Pressed("E", "you pressed 'E'!!")) return;
        roundThreeState = RoundThreeState.RoundThreeLevel_default;
        LoadGameRoundThree();

        bool Pressed(string key, string line)
        {
            if (Keys.WentDown(key)) log(line);
            return Keys.WentDown(key);
        }
    }

    void dealWithFreData(float hertz)
    {
        // Silence, which is 0, passes even while ear.HearsGame holds, so that a worm in flight can
        // still be halted.
        if (hertz != 0 && ear.HearsGame) return;
        // highSince is the last time that this pitch or the one before lay below LowestOfChild, so
        // singFre must still hold the old value here. After a 200, a 206 heard at 5.00 s and 5.05
        // s is dropped; if it still sounds at 5.12 s, it is taken for a child's.
        if (Math.Min(singFre, hertz) < LowestOfChild) highSince = Time.Now;
        singFre = hertz;
        string number = hertz.ToString(CultureInfo.InvariantCulture);
        logError("dealWithFreData singFre ===== " + number);
        if (!isChildsVoice && hertz >= LowestOfChild && Time.Now < highSince + StrayTone) return;
        Lane lane = LaneOf(hertz);
        if (lane == null && MayFly) logError("dealWithFreData singFre ======else===== " + number);
        try { Steer(lane); }
        catch (Exception e) { CLog.Ex("错误", e.ToString()); }
    }

    Lane LaneOf(float hertz)
    {
        // Once set, this holds for the rest of the turn: 200 means lanes[0] before, and, halved to
        // 100, lanes[2] after.
        isChildsVoice |= hertz >= LowestOfChild;
        return (isChildsVoice ? hertz / 2 : hertz) switch
        {
            > 155 => lanes[0],
            > 125 and < 155 => lanes[1],
            > 80 and < 125 => lanes[2],
            // Too low is still low.
            > 0 and <= 80 when isChildsVoice => lanes[2],
            _ => null,
        };
    }

    bool MayFly => interctionEnable && gameStageState is RoundTwoStarted or RoundThreeStarted;

    /// <param name="lane">Null for a pitch that belongs to none.</param>
    void Steer(Lane lane)
    {
        if (MayFly)
        {
            // A worm that is Moving needs no new flight for the same pitch, and one that is caught
            // or has arrived cannot be steered.
            if (lane is { State: not FirewormState.Freeze }) return;
            if (lastSelected != null) FirewormFlyToFruits(lastSelected, false);
            if (lane != null) FirewormFlyToFruits(lane, true);
        }
        else if (!interctionEnable || gameStageState != RoundOneStarted) return;
        else if (lane is { State: FirewormState.Sleep }) StartRoutine(WakeUpFireworms(lane, true));

        if (lastSelectedLight != null && lastSelectedLight != lane?.Light) lastSelectedLight.Active = false;
        if (lane == null) return;
        lastSelectedLight = lane.Light;
        lastSelectedLight.Active = wasSteered = true;
    }

    /// <param name="valid">False for one that is woken only because the time is over.</param>
    IEnumerator WakeUpFireworms(Lane lane, bool valid)
    {
        // Leaving Sleep as the first step keeps the next sample of the same pitch from starting a
        // second waking.
        lane.State = FirewormState.SuXing;
        Figure figure = lane.Worm.Get<Figure>();
        figure.SetAnimation("suxing", false);
        yield return FirstPass(lane.Worm);
        // The round may have been won meanwhile, and all are dancing.
        if (figure.Current == "suxing") playSkeletonAnimation(lane.Worm, valid ? "fly" : "sad", true);
        lane.State = valid ? FirewormState.WeakUp : FirewormState.Sleep;
        if (lanes.All(one => one.State == FirewormState.WeakUp)) RoundOneSuccessed();
    }

    void FirewormFlyToFruits(Lane lane, bool moving)
    {
        UiRect worm = lane.Worm.Rect;
        float before = worm.AnchoredPosition.x;
        // Caught and arrived worms keep their state, even when Steer wants to halt them as
        // lastSelected.
        if (lane.State is not (FirewormState.Freeze or FirewormState.Moving)) return;
        Tween.Kill(worm);
        lane.State = moving ? FirewormState.Moving : FirewormState.Freeze;
        if (!moving) return;
        lastSelected = lane;
        // The time shrinks with the way that is left, so the speed is the same after each halt. On
        // a screen 1920 wide it is 1520 / 2 = 760 a second, and a remaining 380 takes 0.5 s.
        float seconds = (yhcMoveDistance - before) * FlightTime / (ScreenWidth - 2 * yhcInitialOffset);
        Tween.MoveAnchoredX(worm, yhcMoveDistance, seconds).SetEase(Ease.Linear).Snap().OnStep(LookForWeb).OnEnd(Arrive);

        void LookForWeb()
        {
            float now = worm.AnchoredPosition.x;
            // The web counts when it lies beyond the last place and not beyond the present one, so
            // a long step cannot jump over it: going from 990 to 1005 hits a web at 1000. A worm
            // set free at or past the web is not caught by it again.
            if (spiderWebLocationSelected is Vector2 web && web.y == lane.Y && before < web.x && web.x <= now) Catch(lane);
            before = now;
        }

        void Arrive()
        {
            if (gameStageState == RoundThreeStarted) RoundThreeResult(lane);
            else if (gameStageState == RoundTwoStarted) RoundTwoResult(lane);
        }
    }

    // The spider

    void shotSpiderWeb()
    {
        HideWeb();
        Vector2 spot = SpiderWebPosations[RandomSource.Range(0, SpiderWebPosations.Length)];
        Sound("targetGet");
        Figure spider = spiderGo.Get<Figure>();
        spider.SetAnimation("miaozhun", false);
        spider.AddAnimation("tusi", false);
        spider.AddAnimation("idle", true);
        spiderTargetGo.Active = true;
        spiderTargetGo.Rect.AnchoredPosition = new(ScreenWidth + 200, 50 - Rect.Size.y);
        objectMoveForAnchoredPosition(spiderTargetGo, spot.x, spot.y, 1.2f, () =>
        {
            // The web can catch only from here on, after the target's 1.2 s. It then stays for 2 s
            // and the next shot follows 1 s later, a cycle of 4.2 s while nothing is caught.
            spiderWebLocationSelected = spiderWebGo.Rect.AnchoredPosition = spot;
            spiderWebGo.Active = true;
            spiderTargetGo.Active = false;
            Sound("spiderAttack");
            After(2, spiderWebTimeOverToDismiss);
        });
    }

    void HideWeb() => (spiderWebGo.Active, spiderWebLocationSelected) = (false, null);

    void spiderWebTimeOverToDismiss()
    {
        HideWeb();
        if (MayFly) After(1, shotSpiderWeb);
    }

    void Catch(Lane lane)
    {
        Tween.Kill(lane.Worm.Transform);
        lane.State = FirewormState.ZhengZha;
        playSkeletonAnimation(lane.Worm, "zhengzha", true);
        // If these waits were kept, the web would vanish and a new one be shot while the worm
        // still hangs in it.
        DropWaits(spiderWebTimeOverToDismiss);
        DropWaits(shotSpiderWeb);
        After(4, RecoverFirewormState);
    }

    void RecoverFirewormState()
    {
        foreach (Lane lane in lanes.Where(lane => lane.State == FirewormState.ZhengZha))
        {
            playSkeletonAnimation(lane.Worm, "fly", true);
            lane.State = FirewormState.Freeze;
        }
        spiderWebTimeOverToDismiss();
    }
}
