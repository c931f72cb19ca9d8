/*
 * Checks hand-pose data through a text round trip, and the piano layout through a small stage
 * built from XML. The first test needs only the registered serializer types; the second opens a
 * stage, fills in a copied PianoMono and then lets it generate its keys.
 */
using CSGames;
using CSUtils;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class PianoFingeringTests
{
    [Fact]
    public void Poses_come_back_from_their_text_with_two_decimals()
    {
        Register_CSGames.RegisterWeProtoType();
        var poses = new GestureAnimInfo();
        poses.e06_FingerShift.end.fingerDataArr[4].pos = new Vector3(1.234f, 0, -2);
        // The text keeps two decimals, so 1.234 returns as 1.23 while -2 is unchanged.
        var read = WeProto.DeSerializationString<GestureAnimInfo>(WeProto.SerializableString(poses));
        Assert.InRange(Vector3.Distance(new(1.23f, 0, -2), read.e06_FingerShift.end.fingerDataArr[4].pos), 0, 1e-5f);
        Assert.Equal(111, WeProto.RecursionGenAllWeObj(read, null, out _, false).Count);

        read.GetTableShowData();
        Assert.All(read.GetAFieldArr(), field => Assert.Equal(EFieldShowType.e03_canModiry, field.tableShow.o_showType));
        FingerData part = read.e06_FingerShift.end.fingerDataArr[4];
        // Clear empties _pos, yet pos still yields the z of -2 read before.
        part.Clear();
        Assert.Equal((0, -2f), (part._pos.Length, part.pos.z));
    }

    [Fact]
    public void The_keys_lie_between_the_markers()
    {
        using var stage = new StageFixture();
        const string xml = """
            <object>
              <PianoMono />
              <object name="whiteKeys"><SpriteRenderer /><object name="TextMesh"><TextMesh /></object></object>
              <object name="blackKeys"><SpriteRenderer /><object name="TextMesh"><TextMesh /></object></object>
            </object>
            """;
        var piano = EngineObject.Copy(TemplateLoader.Load(xml, "piano", null)[0]).Get<PianoMono>();
        (piano.whiteKeys, piano.blackKeys) = (piano.root.Child(0).Get<SpriteRenderer>(), piano.root.Child(1).Get<SpriteRenderer>());
        piano.whiteKeys.Sprite = piano.blackKeys.Sprite = new Sprite(Texture.White);
        (piano.RPos, piano.tip) = (new(1.04f, 0, 0), new(0, 0, -0.1f));
        // Generation comes after the key sprites and position markers are set, since the results
        // below depend on them.
        piano.Init_GenPiano();

        Assert.Equal(88, piano.key_objDic.Count);
        // The 52 white keys share a width of 1.04, 0.02 each: key 22, the first black one, lies on
        // the border at 0.02, and key 108 is centred at 51.5 × 0.02 = 1.03.
        Assert.InRange(Vector3.Distance(new(0.02f, 0, -0.06f), piano.key_objDic[22].keyStartPos), 0, 1e-5f);
        Assert.InRange(Vector3.Distance(new(1.03f, 0, -0.1f), piano.key_objDic[108].pianoStartPos), 0, 1e-5f);
        Assert.Equal([8f, 4, 0], new[] { (72, 60), (61, 66), (60, 61) }.Select(keys => PianoUtil.GetKeyDistance(keys.Item1, keys.Item2)));
    }
}
