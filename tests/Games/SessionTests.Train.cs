/*
 * Plays the instrument train inside a challenge and on a stage, where the host and not the train
 * decides what follows a full or a failed group. Both tests put the train in the first place of a
 * sample with PutTrainFirst, open it, and load passengers with InstrumentClassify.Carry.
 */
using System.Text.Json.Nodes;
using StgComm;
using Xunit;

namespace Games;

// The instrument train in the hosts that change its rules.
public sealed partial class SessionTests
{
    /// <summary>
    /// Changes the data in place and leaves the other materials as they are, so a challenge still
    /// has a game to go on to. The group is parsed anew at each call, which gives every run its own
    /// nodes.
    /// </summary>
    static void PutTrainFirst(JsonNode data)
    {
        JsonNode material = data["materials"][0];
        material["game_type"] = 20;
        material["property"] = new JsonObject();
        material["game_group"] = JsonNode.Parse(QuizModeTests.OneGroup);
    }

    [Fact]
    public void A_full_group_leads_on_to_the_next_one_in_a_challenge_and_a_wrong_passenger_to_the_next_game()
    {
        Open("音乐大挑战", Changed("音乐大挑战", data =>
        {
            PutTrainFirst(data);
            var groups = (JsonArray)data["materials"][0]["game_group"]["game_data"][0]["material_data"][0]["groupArr"];
            // Makes two groups out of one. The clone is needed because a node can't stand in the
            // array twice.
            groups.Add(groups[0].DeepClone());
        }));
        Child.Find("Instrument0");
        Child.Wait(1.5f);
        Assert.False(Child.Sees("LevelGroupsPar"));
        InstrumentClassify.Carry(Child, true);
        Child.Wait(1.5f);
        InstrumentClassify.Carry(Child, false);
        Assert.True(Child.Sees("CompartmentGroup/4/Instrument"));
        Child.WaitUntil(() => Child.Read("Position") == "2/3", "second game");
        // The full group and the failed one are reported together in a single post, with pass_cut
        // 1 for the one group that was filled.
        Assert.Equal("1", Assert.Single(room.Journal.For("play_score"))["pass_cut"]);
        CSceneManager.BackScene();
        ExpectMenu();
    }

    [Fact]
    public void On_the_stage_the_loaded_train_ends_the_film()
    {
        Open("按钟上舞台", Changed("按钟上舞台", data =>
        {
            PutTrainFirst(data);
            // Has to come after PutTrainFirst, which replaces the property with an empty object.
            data["materials"][0]["property"] = new JsonObject { ["is_enter_stageShow"] = true, ["is_show_video_window"] = true };
            data["ai_stage"]["show_camera_position"] = 0;
        }));
        Press("gameShowTypeParent/9111");
        Press("Record1/RecordBtn");
        Child.Find("Instrument0");
        Child.WaitUntil(() => CSGames.ClassifyGameManager.Instance.isGaming, "start of the show");
        Child.Wait(1);
        room.TakePicture("train on the stage");
        // The child's camera picture must not cover the first passenger, or it could not be picked
        // up.
        Assert.False(Child.BoxOf(Child.Find("Instrument0")).Overlaps(Child.BoxOf(Child.Find("LeftRawImageParent"))));
        InstrumentClassify.Carry(Child, true);
        // No button ends the recording: the full train alone brings up the panel of the film.
        Press("VideoCaptureResultPanel/View/Left");
        Press("GameBack");
        Press("CourseNotCompleteTipPanel/View/Left");
        Press("MoreVideoRecordLayer/Back");
        Press("CourseNotCompleteTipPanel/View/Left");
        ExpectMenu();
    }
}
