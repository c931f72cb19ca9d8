/*
 * Runs the game's story as routines and timed calls: waking the worms, flying them to fruits, then
 * the levels under the spider. A Load method resets the scene through BeginRound and starts a
 * routine that talks, animates and at last opens a turn with OpenTurn. The turn ends in a result
 * method, called as worms wake or arrive, or in the time-over method, and gameStageState tells
 * which came first. Both ways lead through After to the next Load method. LoadGameRoundThree
 * repeats until ScoreLevel has set RoundThreeLevel_Over, and then calls End.
 */
using System.Collections;
using System.Globalization;
using static CSGames.FirewormDataModel;
using static CSGames.FirewormMainScript.GameStageState;
using static CSGames.FirewormMainScript.RoundThreeState;

namespace CSGames;

public sealed partial class FirewormMainScript
{
    // Round one: waking

    void LoadGameRoundOne()
    {
        // BeginRound halts all routines and waits, so it has to come before StartRoutine; the
        // other order would stop the new opening at once.
        BeginRound(RoundOneStarted, yhcInitialOffset, backgroundHome, FirewormState.Sleep, "idle_1");
        Animate(Plants, "idle", true);
        StartRoutine(Opening());
    }

    IEnumerator Opening()
    {
        yield return FirstPass(fireworms[^1]);
        yield return Say("FruitFallDown");
        yield return Arrival(Pan(backgroundHome - backgroundExtra, 5));
        yield return Say("thereIsALotFruits");
        yield return Arrival(Pan(backgroundHome, 5));
        yield return Say("hearSoundToLighting");
        yield return OpenTurn(10, RoundOneTimeOver);
    }

    void RoundOneSuccessed()
    {
        // This can be reached twice: if time runs out while the last worm is in SuXing,
        // RoundOneTimeOver calls it, and WakeUpFireworms calls it again when that worm is up.
        if (gameStageState == RoundOneEndWithSuccessed) return;
        gameStageState = RoundOneEndWithSuccessed;
        StartRoutine(SetOut());
    }

    IEnumerator SetOut()
    {
        LightAll();
        Sound("firewormHappy");
        yield return WormsPlay("happy2");
        Animate(fireworms, "fly", true);
        yield return ShowMicrophone(false);
        yield return Say("comeOnGuys");
        After(1, startRoundTwo);
    }

    void RoundOneTimeOver()
    {
        if (gameStageState != RoundOneStarted) return;
        // A worm still in SuXing counts as woken here; only Sleep makes the start late.
        if (lanes.All(lane => lane.State != FirewormState.Sleep)) RoundOneSuccessed();
        else StartRoutine(SetOutLate());
    }

    IEnumerator SetOutLate()
    {
        // Woken with valid false, these worms end in Sleep again, so the check for all awake in
        // WakeUpFireworms cannot turn the late start into a win.
        foreach (Lane lane in lanes.Where(lane => lane.State == FirewormState.Sleep)) StartRoutine(WakeUpFireworms(lane, false));
        Sound("taskFalure");
        gameStageState = RoundOneEndWithFaild;
        yield return ShowMicrophone(false);
        Animate(fireworms, "fly", true);
        After(3, startRoundTwo);
    }

    void LightAll() => firewormLights.ForEach(light => light.Active = true);

    // Round two: flying

    void startRoundTwo()
    {
        MoveWorms(StartX, 2);
        Pan(-backgroundHome, 3);
        After(3, LoadGameRoundTwo);
    }

    void LoadGameRoundTwo()
    {
        BeginRound(RoundTwoStarted, StartX, backgroundHome - backgroundExtra, FirewormState.Freeze, "fly");
        Animate(Plants, "idle", true);
        StartRoutine(AskForFlight("WhereIsTheFruits", 18, RoundTwoTimeOver));
    }

    IEnumerator AskForFlight(string words, float seconds, Action timeOver)
    {
        playSkeletonAnimation(fireworms[0], "speak_2", true);
        yield return Say(words);
        playSkeletonAnimation(fireworms[0], "fly", true);
        yield return OpenTurn(seconds, timeOver);
    }

    void RoundTwoResult(Lane arrived)
    {
        arrived.State = FirewormState.RoundTwoSuccess;
        if (!lanes.All(lane => lane.State == FirewormState.RoundTwoSuccess)) return;
        // Leaving RoundTwoStarted shuts MayFly, and turns the time-over call, if its wait is still
        // running, into a mere log line.
        gameStageState = RoundTwoEndWithSuccessed;
        StartRoutine(Feast());
    }

    IEnumerator OpenLeaves()
    {
        LightAll();
        Sound("taskSuccessed2");
        yield return ShowMicrophone(false);
        Sound("LeafOpen");
        Animate(lanes.Where(lane => lane.Fruit.Active).Select(lane => lane.Leaf), "open", false);
    }

    IEnumerator Feast()
    {
        yield return OpenLeaves();
        // The last leaf can stand for all, since every fruit is active in round two.
        yield return FirstPass(leaves[^1]);
        Sound("eatApple");
        Animate(fruitArray, "eat", false);
        yield return WormsPlay("eat");
        yield return WormsPlay("big");
        Sound("firewormHappy");
        yield return WormsPlay("happy");
        Animate([tengmanGo, .. leaves], "on", false);
        yield return WormsPlay("idle_3");
        FlyOut(1);
    }

    void RoundTwoTimeOver()
    {
        if (gameStageState != RoundTwoStarted)
        {
            log("环节二游戏Successed！！！！！！！！！！！");
            return;
        }
        log("环节二游戏失败！！！！！！！！！！！");
        gameStageState = RoundTwoEndWithFaild;
        StartRoutine(GiveUp(FirewormState.RoundTwoSuccess));
    }

    /// <summary>
    /// The parameter is the state that counts as success in the calling round; worms in any other
    /// state turn sad.
    /// </summary>
    IEnumerator GiveUp(FirewormState arrived)
    {
        Sound("taskFalure");
        interctionEnable = false;
        // A flight still under way would otherwise reach its end and report an arrival after the
        // time is over.
        foreach (SceneObject worm in fireworms) Tween.Kill(worm.Transform);
        Animate(lanes.Where(lane => lane.State != arrived).Select(lane => lane.Worm), "sad", true);
        yield return ShowMicrophone(false);
        Animate(Plants, "on", false);
        yield return FirstPass(tengmanGo);
        FlyOut(3);
    }

    void FlyOut(float seconds)
    {
        MoveWorms(backgroundExtra + ScreenWidth + 200, seconds);
        After(seconds + 1, LoadGameRoundThree);
    }

    // Round three: the spider

    void LoadGameRoundThree()
    {
        if (roundThreeState == RoundThreeLevel_Over)
        {
            End();
            return;
        }
        // With the default values the worms start at 504 - 200 = 304, which is 400 short of
        // StartX, and fly in during enterRoundThreeView.
        BeginRound(RoundThreeStarted, backgroundExtra - yhcInitialOffset, backgroundHome - backgroundExtra, FirewormState.Freeze, "fly");
        spiderGo.Rect.AnchoredPosition = new(-270, -150);
        spiderGo.Active = true;
        playSkeletonAnimation(spiderGo, "idle", true);
        StartRoutine(enterRoundThreeView());
    }

    IEnumerator enterRoundThreeView()
    {
        // The drawn fruit is the only one in RoundThreeLevel_1, the missing one at the default
        // level, and without effect in RoundThreeLevel_3. That makes one, two and three fruits,
        // with 8, 10 and 11 seconds to reach them.
        SceneObject drawn = fruitArray[RandomSource.Range(0, fruitArray.Count)];
        foreach (SceneObject fruit in fruitArray)
            fruit.Active = roundThreeState switch { RoundThreeLevel_3 => true, RoundThreeLevel_1 => fruit == drawn, _ => fruit != drawn };
        objectMoveForAnchoredPosition_Y(spiderGo, 50, 1);
        foreach (SceneObject plant in Plants) PlayThen(plant, "in", "idle");
        yield return Arrival(MoveWorms(StartX, 2));
        float seconds = roundThreeState switch { RoundThreeLevel_1 => 8, RoundThreeLevel_3 => 11, _ => 10 };
        yield return AskForFlight("beCareful", seconds, RoundThreeTimeOver);
        if (!spiderWebGo.Active) shotSpiderWeb();
    }

    /// <summary>
    /// The default level sets the score to 2 or 1, and the later ones add to it: two passes give 2
    /// + 3 = 5, while pass, fail, pass gives 2 + 1 + 1 = 4. The level stored here decides what the
    /// next LoadGameRoundThree does, so this has to run before the worms have flown out.
    /// </summary>
    void ScoreLevel(bool isPassed)
    {
        DropWaits(shotSpiderWeb);
        (gameScore, roundThreeState) = (roundThreeState, isPassed) switch
        {
            (RoundThreeLevel_3, true) => (gameScore + 3, RoundThreeLevel_Over),
            (RoundThreeLevel_3, false) => (gameScore + 1, RoundThreeLevel_1),
            (RoundThreeLevel_1, true) => (gameScore + 1, RoundThreeLevel_Over),
            (RoundThreeLevel_1, false) => (gameScore, RoundThreeLevel_Over),
            (_, true) => (2, RoundThreeLevel_3),
            (_, false) => (1, RoundThreeLevel_1),
        };
    }

    void RoundThreeResult(Lane arrived)
    {
        arrived.State = FirewormState.RoundThreeSuccess;
        // Lanes without a fruit are not waited for. A worm that arrives in one keeps its state and
        // is made sad at the feast.
        if (lanes.Any(lane => lane.Fruit.Active && lane.State != FirewormState.RoundThreeSuccess)) return;
        DropWaits(RoundThreeTimeOver);
        ScoreLevel(true);
        gameStageState = RoundThreeEndWithSuccessed;
        StartRoutine(FeastUnderSpider());
    }

    IEnumerator FeastUnderSpider()
    {
        yield return OpenLeaves();
        // The last lane may have no fruit, and its leaf then stays shut, so a fixed second is
        // waited here instead of that leaf's animation.
        yield return Wait.Seconds(1);
        RoundThreeSuccesedAnimations();
        yield return Wait.Seconds(1.5f);
        yield return AnimationMoveTogether();
        yield return Wait.Seconds(1.5f);
        Animate([tengmanGo, .. leaves], "on", false);
        yield return FirstPass(tengmanGo);
        FlyOut(1);
    }

    void RoundThreeSuccesedAnimations()
    {
        Sound("eatApple");
        foreach (Lane lane in lanes)
        {
            if (lane.Fruit.Active)
            {
                playSkeletonAnimation(lane.Fruit, "eat", false);
                playSkeletonAnimation(lane.Worm, "eat", false);
                lane.Worm.Get<Figure>().AddAnimation("big", false);
                lane.Worm.Get<Figure>().AddAnimation("idle_3", true);
            }
            else if (lane.State == FirewormState.RoundThreeSuccess)
            {
                playSkeletonAnimation(lane.Worm, "sad", true);
                lane.State = FirewormState.Sad;
            }
        }
    }

    IEnumerator AnimationMoveTogether()
    {
        // Worms whose lanes had no fruit may still be at the start, so all are brought to the end
        // before they dance.
        yield return Arrival(MoveWorms(yhcMoveDistance, 1.5f));
        Sound("firewormHappy");
        foreach (Lane lane in lanes)
        {
            if (lane.Fruit.Active) PlayThen(lane.Worm, "happy", "idle_3");
            else if (lane.State != FirewormState.Sad) PlayThen(lane.Worm, "happy2", "idle_2");
        }
    }

    void RoundThreeTimeOver()
    {
        if (gameStageState != RoundThreeStarted) return;
        ScoreLevel(false);
        StartRoutine(GiveUp(FirewormState.RoundThreeSuccess));
    }

    void End()
    {
        Halt();
        ShowCaption("");
        log("- - - - - - - - - GameScore- - - - - -> " + gameScore.ToString(CultureInfo.InvariantCulture));
        // Who was not heard has won nothing.
        int stars = wasSteered ? 1 + gameScore / 2 : 0;
        // The integer division gives 1 star for 1 point, 2 for 2 or 3, and 3 for 4 or 5.
        GameEnd(new GameResultInfo { status = wasSteered ? 0 : 1, score = gameScore, getStar = stars, integral = stars });
    }
}
