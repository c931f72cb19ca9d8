/*
 * Tests the button guide for new learners and the hand that shows a chord. The chord test runs on
 * one open panel: it compares fingertips with fret points, goes through the camera views, turns
 * the free view by touch and finally moves a finger directly. Each stage starts from the state the
 * one before left, so their order matters. The waits between a change and its check give the hand
 * and camera time to arrive.
 */
using CSNotation;
using Games;
using StageEngine;
using Xunit;

namespace Tests.Tablature;

// The hand of the chord pop-up.
public sealed partial class TabScreenTests
{
    [Fact]
    public void A_new_learner_is_led_through_the_buttons_once()
    {
        // Both flags have to go before the screen opens, or a guide already marked as seen would
        // not come up.
        Preferences.Delete(CSAppScripts.StaveGuide.verticalTipsFlag);
        Preferences.Delete(CSAppScripts.StaveGuide.buttonTipsFlag);
        Open("StavePractice", "guitar", "VerticalTips");
        foreach (string copy in (string[])["VerticalCopy", "ModeCopy", "CycleCopy", "MoreCopy"])
        {
            Child.Wait(0.2f);
            room.TakePicture("guide-" + copy);
            Child.Tap(copy);
        }
        Assert.False(Child.Sees("StaveGuide"));
        // The key is written out here, so storing the flag under another key fails the test.
        Assert.Equal(1, Preferences.GetInt("stave_button_guide"));
    }

    [Fact]
    public void The_hand_puts_its_fingers_on_the_frets_of_a_chord()
    {
        Open("StavePractice", "guitar", "playButton");
        var panel = SceneObject.FindComponent<StavePractice>().Object.GetInChildren<ChordAlertPanel>(true);
        void Show(string name, int[] frets, int[] fingers)
        {
            panel.ShowChord(new ChordNodeInfor { name = name, baseFret = 1, fretArr = frets, fingerArr = fingers });
            Child.Wait(0.4f);
        }

        // With no finger on any string there is nothing to show, and the hand stays hidden.
        Show("Em11", new int[6], new int[6]);
        Assert.False(Child.Sees("HandView"));
        (string Name, int[] Frets, int[] Fingers)[] chords =
        [
            ("C", [0, 1, 0, 2, 3, -1], [0, 1, 0, 2, 3, -1]), ("G", [3, 0, 0, 0, 2, 3], [3, 0, 0, 0, 1, 2]),
            ("A", [0, 2, 2, 2, 0, -1], [0, 3, 2, 1, 0, -1]), ("Bm7", [7, 10, 7, 7, 9, 7], [1, 4, 1, 1, 3, 1]),
            ("C4", [3, 0, 0, 0], [3, 0, 0, 0]), ("G4", [2, 3, 2, 0], [2, 3, 1, 0]), ("Bb4", [1, 1, 2, 3], [1, 1, 2, 3]),
            ("F", [1, 1, 2, 3, 3, 1], [1, 1, 2, 4, 3, 1]),
        ];
        foreach ((string name, int[] frets, int[] fingers) in chords)
        {
            Show(name, frets, fingers);
            room.TakePicture("hand " + name);
            // Looked up again for each chord, because the list mixes chords of six and of four
            // strings.
            var neck = panel.leftHandGestureMgr.Object.GetInChildren<PointCtr>(false);
            foreach (int finger in fingers.Where(finger => finger > 0))
            {
                // A finger that lies across several strings is measured at the last one. In Bm7
                // finger 1 has indexes 0, 2, 3 and 5, so s is 5; its fret 7 becomes point 6, as
                // GetPoint counts frets from 0.
                int s = Array.LastIndexOf(fingers, finger);
                Vector3 tip = panel.leftHandGestureMgr.Get<NeckHandRig>().TipOf(finger);
                Assert.True(Vector3.Distance(tip, neck.GetPoint(frets[s] - 1, s).Position) < 0.015f,
                    $"{name}: finger {finger} is off its fret.");
            }
        }

        LeftHandGestureMgr hand = panel.leftHandGestureMgr;
        Transform eye = hand.Object.GetInChildren<Camera>(false).Transform;
        // The camera's parent tells which view is active. In view 4 the left hand model must be
        // switched off, in the others on.
        foreach ((int view, string place) in new[] { (0, "Top"), (3, "TopFollow"), (4, "Back"),
            (2, "Front"), (5, "Distance"), (6, "LeftTop") })
        {
            Child.Find("Hand/Views").Get<Dropdown>().Value = view;
            Child.Wait(1.1f);
            room.TakePicture("view " + view);
            Assert.Equal((place, view != 4), (eye.Parent.Object.Name, hand.Transform.Find("hand_left").Object.Active));
        }
        Child.Find("Hand/Views").Get<Dropdown>().Value = CameraPointSet.Free;
        var start = new Vector2(Platform.ScreenWidth / 2, 0.8f * Platform.ScreenHeight);
        // One finger drags 200 pixels to the right in two moves; the yaw must then be 117 degrees.
        foreach ((float right, TouchPhase phase) in new[] { (0, TouchPhase.Began), (100, TouchPhase.Moved),
            (200, TouchPhase.Moved), (200f, TouchPhase.Ended) })
        {
            Touches.Feed(1, start + new Vector2(right, 0), phase);
            Child.Wait(0.4f);
        }
        room.TakePicture("view 1");
        Assert.Equal(137 - 20, eye.EulerAngles.y, 0.5f);

        Assert.Equal((615, 5), (hand.fingerStateList[1]._chord, hand._pressureMaxChordNum));
        Assert.Equal(45, hand.fingerStateList[1].fingerRot.EulerAngles.z, 0.01f);
        hand.SetHandPosition(new[,] { { 1, 1 }, { 0, 0 }, { 0, 0 }, { 0, 0 }, { 0, 0 }, { 0, 0 } }, 21);
        Child.Wait(0.7f);
        Assert.Equal(2, hand.fingerStateList[1]._fret);
        hand.SetHandPosition(new[,] { { 1, 1 }, { 0, 0 }, { 0, 0 }, { 0, 0 }, { 0, 0 }, { 0, 0 } }, 15);
        Child.Wait(1.2f);
        // The finger's icon has to end 0.005 above the finger after the move.
        Assert.Equal(hand.fingerStateList[1].fingerPos.y + 0.005f, hand.fingerStateList[1].fingerIconObj.Transform.Position.y, 1e-5f);
        Child.Tap("ChordAlertPanel/Card/Close");
        Leave();
    }
}
