/*
 * Exercises the animated piano hands: how far the palm opens, where fingers go, when a key counts
 * as pressed, and how scene and light are handed back. The tests share one Classroom, whose child
 * acts as clock and user: a test asks for a fingering, lets stage time pass with Wait, then reads
 * lastPressPianoKey or a position. Each test calls Enter first, since assets and message types
 * must be loaded before a hand scene or template can be made. Two further tests cover the whole
 * game without a host and the ordering of score paths.
 */
using CSGames;
using CSUtils;
using StageEngine;
using Xunit;

namespace Games;

/// <summary>
/// Classes of one xUnit collection don't run in parallel. The tests need that, because the stage,
/// the loaded assets and Light.Ambient are reached through static members.
/// </summary>
[Collection("stage")]
public sealed class PianoHandTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// The room comes first, then the asset bundle and the message types that the pose files are
    /// written with.
    /// </summary>
    void Enter()
    {
        room.Enter();
        LittleGameAssetsTools.LoadAssetBundle(111);
        Register_CSGames.RegisterWeProtoType();
    }

    /// <summary>With RECORD_HANDS=FOLDER it writes the files there.</summary>
    [Theory, InlineData(PianoFingering3DArtMgr.RightHand), InlineData(PianoFingering3DArtMgr.LeftHand)]
    public void A_data_file_holds_the_pose_of_the_template(string hand)
    {
        Enter();
        Transform scene = PianoFingering3DArtMgr.CreateScene();
        // The pose is compared as serialized text, so a change in the template or in the
        // serialization makes the test fail until the data files are recorded again.
        string text = WeProto.SerializableString(new GestureAnimInfo { defStartPos = PianoHand.Capture(scene.Find("Prefab/" + hand).Get<CHand>()) });
        EngineObject.DestroyNow(scene.Object);
        if (Environment.GetEnvironmentVariable("RECORD_HANDS") is { } folder) File.WriteAllText($"{folder}/{hand}_data.txt", text);
        else Assert.Equal(text, LittleGameAssetsTools.Load<TextAsset>($"{PianoFingering3DArtMgr.Folder}Data/{hand}_data.txt").Text);
    }

    [Fact]
    public void Hands_open_cross_and_let_go_and_the_scene_gives_its_light_back()
    {
        Enter();
        Light lamp = new SceneObject("Lamp").Add<Light>();
        Color ambient = Light.Ambient;
        var art = new PianoFingering3DArtMgr();
        art.Init();
        Assert.False(lamp.Object.Active);
        PianoHand right = art.o_handRight;
        const PianoHand.EFingerType withThumb = PianoHand.EFingerType.e03_all;

        // The array has one entry per finger with the thumb first, and 0 means the finger has no
        // key. Keys 60 to 72 open the right palm by 3 units; the left hand gives the same 3 with
        // the order mirrored.
        Assert.Equal(3, right._CalcPalmOpenUnitLen([60, 0, 0, 0, 72], withThumb));
        Assert.Equal(3, art.o_handLeft._CalcPalmOpenUnitLen([72, 0, 0, 0, 60], withThumb));
        // The thumb on 65 lies beyond the third finger on 64. The second finger has no key of its
        // own and is expected one fingerHDistance to the left of the third.
        Vector3[] crossed = right._CalculationFingerTargetPos([65, 0, 64, 0, 0], withThumb, PianoHand.EKeyType.e01_whiteKey, 0);
        Assert.Equal(crossed[2].x - right.fingerHDistance, crossed[1].x, 4);

        // No time passes between the two requests, so the second replaces the first before it
        // lands: 62 keeps its white colour and only 64 ends up pressed.
        art.SetFingering(0, [0, 62, 0, 0, 0], 0, 0.2f, false);
        art.SetFingering(0, [0, 0, 64, 0, 0], 0, 0.2f, false);
        Assert.False(right.isNeedMoveWrist);
        room.Child.Wait(0.5f);
        Assert.Equal(Color.white, art.o_piano.key_objDic[62].spriteModel.Color);
        Assert.Equal(64, right.lastPressPianoKey.Single().key);
        // Five zeros leave the last pressed key as it was, whereas null lets go of it.
        art.SetFingering(0, new int[5], 0, 0.2f, false);
        Assert.Equal(64, right.lastPressPianoKey.Single().key);
        art.SetFingering(0, null, 0, 0.2f, false);
        Assert.Null(right.lastPressPianoKey);

        // After SetHandPlay(1) a fingering for hand 0 presses nothing, even when its 0.1 seconds
        // have passed.
        art.SetHandPlay(1);
        art.SetFingering(0, [60, 0, 0, 0, 0], 0, 0.1f, false);
        room.Child.Wait(0.3f);
        Assert.Null(right.lastPressPianoKey);

        art.BranchBack();
        art.Release();
        PianoMono.midiToolbox_free();
        Assert.True(lamp.Object.Active);
        Assert.Equal(ambient, Light.Ambient);
        EngineObject.DestroyNow(lamp.Object);
    }

    [Fact]
    public void Fingers_that_move_by_themselves_land_too_and_a_timed_pose_is_reached()
    {
        Enter();
        var art = new PianoFingering3DArtMgr();
        art.Init();
        PianoHand right = art.o_handRight;
        // A leap, then a small step in two phases.
        foreach ((int finger, int key) in new[] { (2, 76), (0, 77) })
        {
            int[] keys = new int[5];
            keys[finger] = key;
            right.PianoFingeringType(keys, PianoFingeringType.e00_null, 0.5f, false);
            room.Child.Wait(1.2f);
            Assert.Equal(key, right.lastPressPianoKey.Single().key);
            // The fingertip may miss the key's centre by up to half of whiteKeyH.
            float miss = right.m_hand.fingers[finger].jointGoArr[^1].Position.x - art.o_piano.key_objDic[key].pos.x;
            Assert.InRange(MathF.Abs(miss), 0, art.o_piano.whiteKeyH / 2);
        }

        FingerData home = right.animData.defStartPos.wristData;
        // Distance still to go to the starting pose. Dividing by the first reading gives the share
        // of the way left, from 1 down to 0.
        float Away() => Vector3.Distance(home.pos, right.m_wristCtr.Position);
        float whole = Away();
        // The movement is given one second: at 0.5 between 20 and 80 percent must remain, at 1.2
        // at most 1 percent.
        right.SetHandAction(new PianoHand.HandActionData(right.animData.defStartPos, 1));
        room.Child.Wait(0.5f);
        Assert.InRange(Away() / whole, 0.2f, 0.8f);
        room.Child.Wait(0.7f);
        // A movement rests at its last sample, half a frame short.
        Assert.InRange(Away() / whole, 0, 0.01f);
        // Comparing forward vectors avoids the ambiguity of Euler angles, but a roll around that
        // axis would go unnoticed.
        Assert.InRange(Vector3.Distance(Quaternion.Euler(home.eulerAngles) * Vector3.forward, right.m_wristCtr.Rotation * Vector3.forward),
            0, 0.001f);
        art.BranchBack();
        art.Release();
        PianoMono.midiToolbox_free();
    }

    [Fact]
    public void Without_a_host_the_game_prepares_itself()
    {
        Enter();
        SceneObject template = LittleGameAssetsTools.Load<SceneObject>(PianoFingering3DArtMgr.Folder + "Prefabs/GRhythm_PianoFingering3D");
        var game = EngineObject.Copy(template, room.Child.Find("Canvas").Transform).Get<GRhythm_PianoFingering3D>();
        room.Child.WaitUntil(() => game.o_musicScoreHandle.keyArrArr != null, "fingering");
        room.Child.Wait(0.2f);
        Assert.Equal(30, Time.TargetFrameRate);
        room.Child.Tap("m_playStopButton");
        room.Child.WaitUntil(() => game.artMgr.o_handRight.lastPressPianoKey != null, "pressed key");
        Assert.Empty(room.Faults);
        room.Restart(() => { });
    }

    [Fact]
    public void Scores_are_listed_by_their_numbers()
    {
        string[] paths = ["piano12.bgt", "intro.bgt", "a2.bgt", "piano2.bgt"];
        // The array is reordered in place through ref. Numbers sort by value, so 2 comes before 12
        // and "12" has index 1; the name without a number goes last. a2 and piano2 share the
        // number 2, and only the later one stays.
        Assert.Equal(1, FilePathUtil.GetPathNameKey(ref paths)["12"].index);
        Assert.Equal(["piano2.bgt", "piano12.bgt", "intro.bgt"], paths);
    }
}
