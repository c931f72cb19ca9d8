using CSGames;
using CSUtils;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class PianoHandTests(Classroom room) : IClassFixture<Classroom>
{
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

        Assert.Equal(3, right._CalcPalmOpenUnitLen([60, 0, 0, 0, 72], withThumb));
        Assert.Equal(3, art.o_handLeft._CalcPalmOpenUnitLen([72, 0, 0, 0, 60], withThumb));
        Vector3[] crossed = right._CalculationFingerTargetPos([65, 0, 64, 0, 0], withThumb, PianoHand.EKeyType.e01_whiteKey, 0);
        Assert.Equal(crossed[2].x - right.fingerHDistance, crossed[1].x, 4);

        art.SetFingering(0, [0, 62, 0, 0, 0], 0, 0.2f, false);
        art.SetFingering(0, [0, 0, 64, 0, 0], 0, 0.2f, false);
        Assert.False(right.isNeedMoveWrist);
        room.Child.Wait(0.5f);
        Assert.Equal(Color.white, art.o_piano.key_objDic[62].spriteModel.Color);
        Assert.Equal(64, right.lastPressPianoKey.Single().key);
        art.SetFingering(0, new int[5], 0, 0.2f, false);
        Assert.Null(right.lastPressPianoKey);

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
    public void Scores_are_listed_by_their_numbers()
    {
        string[] paths = ["piano12.bgt", "intro.bgt", "a2.bgt", "piano2.bgt"];
        Assert.Equal(1, FilePathUtil.GetPathNameKey(ref paths)["12"].index);
        Assert.Equal(["piano2.bgt", "piano12.bgt", "intro.bgt"], paths);
    }
}
