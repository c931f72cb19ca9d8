/*
 * Checks the modelled left hand by giving it frets and fingers and then measuring where its parts
 * are, what is visible and how the camera turns. The constructor opens the pose scene and finds
 * the ScorePracticeHandCtr from which the tests reach the hand, its rig and its camera; Dispose
 * closes the scene. xUnit builds a new HandTests for each case, while the Classroom is shared by
 * them all. Hand and camera need time to move, so a Child.Wait stands between a pose or a change
 * of view and its measurement.
 */
using com.quorble.BGT.structs;
using com.quorble.Chord;
using CSNotation;
using Games;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Chords;

/// <summary>The left hand on the developers' pose panel.</summary>
[Collection("stage")]
public sealed class HandTests : IClassFixture<Classroom>, IDisposable
{
    readonly Classroom room;
    readonly ScorePracticeHandCtr control;

    Child Child => room.Child;
    LeftHandGestureMgr Hand => control.leftHandGestureMgr;

    public HandTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        CSceneManager.Open("HandPoseScene");
        // Changes the orientation for this scene only; Dispose sets it back for the tests that
        // follow.
        ScreenResolution.setOrientation(false);
        Child.Find("HandView");
        control = SceneObject.FindComponent<ScorePracticeHandCtr>();
    }

    /// <summary>
    /// The practice data sits in a singleton, so a capo set by one test would otherwise still be
    /// there for the next.
    /// </summary>
    public void Dispose()
    {
        ScorePracticeData.Instance.practiceData = null;
        CSceneManager.BackScene();
        ScreenResolution.setOrientation(true);
        Child.Wait(0.1f);
    }

    [Theory]
    [InlineData(6)]
    [InlineData(4)]
    public void The_fingertips_reach_the_first_shape_of_every_kind_of_chord(int strings)
    {
        ChordFretboard.create();
        var view = control.handObj.Get<NeckHandView>();
        var rig = Hand.Get<NeckHandRig>();
        List<string> missed = [];
        int posed = 0;
        // Every kind on three roots, which change from kind to kind.
        foreach ((int kind, ChordUtil.ChordRuleBuildIn rule) in ChordUtil.Instance.getRulesArr().Index())
            for (int root = kind % 4; root < 12; root += 4)
            {
                // The first root is kind % 4, then every fourth one: kind 5 takes the roots 1, 5
                // and 9. All twelve roots are met within four kinds, at a quarter of the poses.
                var shapes = new ChordShapes(ChordUtil.Instance.getToneName(root) + rule.ruleName, strings, root, rule.ruleArr);
                // Takes the first shape found in groups 0 to 3. The pattern passes over both a
                // missing shape and one without frets.
                if (Enumerable.Range(0, 4).SelectMany(shapes.Of).FirstOrDefault() is not { fretArr: not null } chord) continue;
                Assert.True(view.Pose(chord.fretArr, chord.fingerArr), chord.name);
                Child.Wait(0.27f);
                posed++;
                for (int k = 1; k <= 4; k++)
                {
                    // Measures from the pad of the finger to the place it should press. Lengths
                    // are in metres, so 0.003 allows 3 mm. Fingers that the chord does not use are
                    // skipped.
                    float off = Vector3.Distance(rig.PadOf(k), Hand.fingerStateList[k].fingerPos);
                    if (!Hand.fingerStateList[k].isNull && off > 0.003f)
                        missed.Add($"{chord.name} {string.Join(',', chord.fretArr)}: {k} by {off * 1000:F0} mm");
                }
            }
        // More than 50 poses are required, since an empty list of misses proves nothing if hardly
        // a chord was posed. At most 40 misses are written out.
        Assert.True(posed > 50 && missed.Count == 0, $"{missed.Count} in {posed}: {string.Join("; ", missed.Take(40))}");
    }

    [Theory]
    [InlineData(new[] { 1, 1, 2, 3, -1, -1 })]
    [InlineData(new[] { 1, 1, 2, 3 })]
    public void A_short_barre_lies_on_its_strings(int[] frets)
    {
        var view = control.handObj.Get<NeckHandView>();
        // The same numbers serve as frets and as fingers: finger 1 holds two strings at fret 1,
        // and fingers 2 and 3 take one string each.
        view.Pose(frets, frets);
        foreach (int place in new[] { CameraPointSet.Front, CameraPointSet.Top, CameraPointSet.LeftTop })
        {
            view.Camera.ChangeCameraPoint(place);
            Child.Wait(1.1f);
            room.TakePicture($"short barre {frets.Length} {place}");
        }
        // The two parts may differ by at most 6 mm along z, and only in one direction.
        Assert.InRange(Child.Find("1_3").Transform.Position.z - Child.Find("1_4").Transform.Position.z, 0, 0.006f);
    }

    [Fact]
    public void Only_the_view_from_behind_hides_the_body_and_a_slow_move_brings_the_wrist_to_its_place()
    {
        var view = control.handObj.Get<NeckHandView>();
        // View 4 comes last, as the only one in which hand and body are hidden. The six before it
        // must show both.
        foreach (int place in new[] { 0, 1, 2, 3, 5, 6, 4 })
        {
            view.Camera.ChangeCameraPoint(place);
            view.Pose([0, 1, 0, 2, 3, -1], [0, 1, 0, 2, 3, -1]);
            Child.Wait(1.1f);
            room.TakePicture($"hand {place} C");
            view.Pose([1, 1, 2, 3, 3, 1], [1, 1, 2, 4, 3, 1]);
            Child.Wait(0.4f);
            room.TakePicture($"hand {place} F");
            Assert.Equal((place != 4, place != 4), (Child.Sees("hand_left"), Child.Sees("qinshen")));
        }

        Transform wrist = Child.Find("left_hand_position").Transform;
        Hand.SetHandPosition(new[,] { { 0, 0 }, { 7, 1 }, { 0, 0 }, { 8, 2 }, { 0, 0 }, { 0, 0 } }, 3);
        Hand.StartPaddleArtifice();
        Child.Wait(0.3f);
        // The move has to be slow: after 0.3 s the wrist is still 3 to 20 cm away, and half a
        // second later it is within 1 mm.
        Assert.InRange(Vector3.Distance(wrist.Position, Hand.artificeTargetPosition), 0.03f, 0.2f);
        Child.Wait(0.5f);
        Assert.InRange(Vector3.Distance(wrist.Position, Hand.artificeTargetPosition), 0, 0.001f);
    }

    [Fact]
    public void A_drag_in_the_upper_right_turns_the_free_view_and_one_from_elsewhere_does_not()
    {
        var camera = control.handObj.Get<NeckHandView>().Camera;
        camera.ChangeCameraPoint(CameraPointSet.Free);
        Child.Wait(2);
        Transform eye = camera.Object.GetInChildren<Camera>(true).Transform;
        float Turned(float x, float y)
        {
            Quaternion before = eye.Rotation;
            // The finger moves 5 pixels a step and reaches 100 at step 20. It then rests for forty
            // steps before it is lifted, so the view can come to a stop.
            for (int i = 0; i <= 60; i++)
            {
                Touches.Feed(0, new Vector2(x * Platform.ScreenWidth + Math.Min(100, 5 * i), y * Platform.ScreenHeight),
                    i == 0 ? TouchPhase.Began : TouchPhase.Moved);
                Child.Wait(0.01f);
            }
            Touches.Feed(0, new Vector2(x * Platform.ScreenWidth + 100, y * Platform.ScreenHeight), TouchPhase.Ended);
            Child.Wait(0.1f);
            return Quaternion.Angle(before, eye.Rotation);
        }
        // Where the drag begins decides. From (0.5, 0.8) it turns the view by 10 degrees; from
        // further left or lower down it does nothing, within 1 degree. With the full screen
        // switched on, even (0.3, 0.4) turns it.
        Assert.Equal(0, Turned(0.3f, 0.8f), 1f);
        Assert.Equal(10, Turned(0.5f, 0.8f), 1f);
        Assert.Equal(0, Turned(0.5f, 0.4f), 1f);
        camera.SetFullScreenClick(true);
        Assert.Equal(10, Turned(0.3f, 0.4f), 1f);
    }

    [Fact]
    public void A_practice_plays_behind_its_capo_and_the_panel_poses_what_is_typed()
    {
        // Sent before there is any practice data, and with no string pressed: the hand is not to
        // be seen.
        control.SetFinger(new ChordInfor { fretArr = [0, 0, 0, 0], fingerArr = [0, 0, 0, 0] });
        Assert.False(Child.Sees("HandView"));
        ScorePracticeData.Instance.practiceData = new PracticeData { capo = 2 };
        control.ShowHand();
        control.ShowCapo(2);
        foreach (sbyte[] frets in new sbyte[][] { [0, 1, 0, 2], [0, 1, 0, 2, 3, -1] })
        {
            control.SetFinger(new ChordInfor { fretArr = frets, fingerArr = frets });
            Child.Wait(1.1f);
            room.TakePicture("capo " + frets.Length);
            // These values fit the fret less one plus the capo: 1 - 1 + 2 = 2 for finger 1 and 2 -
            // 1 + 2 = 3 for finger 2. They must be the same for four and for six strings.
            Assert.Equal((2, 3), (Hand.fingerStateList[1]._fret, Hand.fingerStateList[2]._fret));
        }

        // Only fills the field. The hand is checked after a tap on Pose.
        void Type(string field, string text) => Child.Find(field).Get<InputField>().Value = text;
        Type("String2/Fret", "5");
        Type("String2/Finger", "3");
        Child.Tap("Pose");
        // String 2 gives _chord 4 here, and 1 once Special is 0. The two add up to 5, as places
        // counted from either end of six strings do. Fret 5 is kept as 4, with no capo added.
        Assert.Equal(4, Hand.fingerStateList[3]._chord);
        Type("Special", "0");
        Child.Tap("Pose");
        Assert.Equal((4, 1), (Hand.fingerStateList[3]._fret, Hand.fingerStateList[3]._chord));

        Child.Tap("ViewToggles/4");
        Child.Wait(1.1f);
        room.TakePicture("pose behind");
        Assert.False(Child.Sees("hand_left") || Child.Sees("qinshen"));
        Child.Tap("ViewToggles/0");
        Assert.True(Child.Sees("hand_left") && Child.Sees("qinshen"));
        Assert.Empty(room.Faults);
    }
}
