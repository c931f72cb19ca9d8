/*
 * Plays the fingering game as a child would and checks where the hands end up. WatchScale lets the
 * score play, then steps through it by buttons and a drag; TrySteps walks through the built-in
 * fingerings. Both compare the hands with the expected keys in LiesOnKeys and finish with Leave,
 * which checks that the hands are gone.
 */
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class PianoFingering3DPlays : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(111, "watches both hands play a scale", WatchScale, null, Leaves: true),
        new(111, "tries every built-in step", TrySteps, null, Leaves: true),
    ];

    static GRhythm_PianoFingering3D Game => SceneObject.FindComponent<GRhythm_PianoFingering3D>();

    static void WatchScale(Child child)
    {
        var score = Game.o_musicScoreHandle;
        PianoHand right = Game.artMgr.o_handRight;
        List<int> heard = [];
        score.setSpeed(2);
        child.Tap("m_playStopButton");
        while (score.isCanPlay)
        {
            child.Wait(0.1f);
            // Sampled every 0.1 seconds. A released hand (null) or a chord doesn't match the
            // pattern, and a key still held from the last sample is not added twice.
            if (right.lastPressPianoKey is [PianoKey lit] && heard.LastOrDefault() != lit.key) heard.Add(lit.key);
        }
        Assert.Equal([65, 67, 69, 70, 72, 74, 76, 77], heard);
        child.Wait(1.2f);
        // After the last note the wrist must be back at its starting pose, within a millimetre, as
        // positions are in metres.
        Assert.InRange(Vector3.Distance(right.animData.defStartPos.wristData.pos, right.m_wristCtr.Position), 0, 0.001f);

        Assert.Contains(score.keyArrArr[0], step => step.type == (int)PianoFingeringType.e01_FingerPiercing);
        child.Tap("m_isTestButton");
        // The first tap shows beat 0, so beat also names the step just played. In keyArrArr, 0 is
        // the right hand and 1 the left.
        for (int beat = 0; beat < score.keyArrArr[0].Length; beat++)
        {
            child.Tap("m_nextButton");
            child.Wait(0.9f);
            if (beat is 4 or 5) child.Pose($"scale{beat}");
            LiesOnKeys(right, score.keyArrArr[0][beat].keyArr);
            LiesOnKeys(Game.artMgr.o_handLeft, score.keyArrArr[1][beat].keyArr);
        }

        // A drag to the left steps on: from the last beat round to the first.
        SceneObject view = child.Find("m_RawImage");
        child.Drag(view, Child.PlaceOf(view) - Vector2.right * 250);
        child.Wait(1.5f);
        LiesOnKeys(right, score.keyArrArr[0][0].keyArr);

        child.Tap("m_bgtChangeButton");
        Assert.Equal("piano2/3", child.Read("InputField/Text"));
        score.ChangeNextBgt("1");
        Assert.Equal("piano1", score.currBgtName);
        Leave(child);
    }

    static void TrySteps(Child child)
    {
        PFData[][] sets = Game._testUi.test_dataArrArr;
        Assert.Equal([15, 8, 22, 24, 20, 4, 25, 2], sets.Select(set => set.Length));
        child.Tap("m_isTestButton");
        child.Tap("m_isTestButton");
        Game.o_musicScoreHandle.setSpeed(50);
        // Back and then next returns to the first set, begun afresh, which the loop below counts
        // on.
        child.Tap("m_backTestButton");
        child.Tap("m_nextTestButton");
        foreach ((int number, PFData[] set) in sets.Index())
        {
            // The index wraps, so each step is checked once: in the set of 15, step 0 checks entry
            // 1 and step 14 checks entry 0.
            for (int step = 0; step < set.Length; step++)
            {
                // A set begins at its step 0, so one forward is its second.
                PFData played = set[(step + 1) % set.Length];
                Game._testUi.Test_Random2(1);
                child.Wait(0.45f);
                if (number == 0 ? step is 1 or 14 : step == 0) child.Pose($"set{number}-{step}");
                LiesOnKeys(played.IsRight ? Game.artMgr.o_handRight : Game.artMgr.o_handLeft, played.keyArr);
            }
            child.Tap("m_nextTestButton");
        }
        Leave(child);
    }

    /// <summary>
    /// Expects one entry per finger, thumb first, with 0 for a finger that doesn't press, and at
    /// least one that does, since Min fails on an empty sequence.
    /// </summary>
    static void LiesOnKeys(PianoHand hand, int[] keys)
    {
        // Order counts, but free fingers are dropped: [0, 65, 0, 69, 0] must have pressed 65 and
        // 69.
        Assert.Equal(keys.Where(key => key != 0), hand.lastPressPianoKey.Select(key => key.key));
        // Beyond an octave, such as 60 to 73, the fingers can't be expected to reach, so just the
        // pressed keys and finite positions are checked.
        bool isWiderThanAHand = keys.Max() - keys.Where(key => key != 0).Min() > 12;
        foreach ((int key, CJointIK finger) in keys.Zip(hand.m_hand.fingers))
        {
            Vector3 tip = finger.jointGoArr[^1].Position;
            Assert.True(float.IsFinite(tip.Length));
            if (key == 0 || isWiderThanAHand) continue;
            Vector3 miss = tip - hand.m_piano.key_objDic[key].pianoStartPos;
            float halfKey = hand.m_piano.whiteKeyH / 2;
            // The tip may be off by less than half a white key sideways and in height, and must
            // lie past the key's start position along z.
            Assert.True(
                MathF.Abs(miss.x) < halfKey && MathF.Abs(miss.y) < halfKey && miss.z > 0,
                $"{string.Join(' ', keys)}: {key} is missed by {miss * 100} cm.");
        }
    }

    static void Leave(Child child)
    {
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        child.Wait(0.2f);
        Assert.True(SceneObject.FindComponent<CHand>() == null);
    }
}
