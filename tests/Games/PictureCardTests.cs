/*
 * Covers the practice in which cards of a score are played on the piano. The theories at the start
 * check pure rules: which black keys form a group, when a pitch counts as heard, how a touch is
 * judged and which part follows a score. The facts then run the whole scene through play, pause,
 * result, playback, camera, lesson callbacks and ranking. They depend on order, as each step
 * starts from the state the last one left, and most finish by checking that the room collected no
 * faults.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class PictureCardTests(Classroom room) : IClassFixture<Classroom>
{
    Child Child => room.Child;

    /// <summary>
    /// Places count from 0 inside a group of two or three black keys: 61 and 63 are 0 and 1 of two,
    /// 66, 68 and 70 are 0 to 2 of three. The answer is -1 with no places when the keys lie in
    /// different groups (68 and 73), in different octaves (37 and 51) or above the piano's top key
    /// 108 (109).
    /// </summary>
    [Theory]
    [InlineData(new[] { 61, 63 }, 2, "01")]
    [InlineData(new[] { 63 }, 2, "1")]
    [InlineData(new[] { 66, 68, 70 }, 3, "012")]
    [InlineData(new[] { 68, 73 }, -1, "")]
    [InlineData(new[] { 37, 51 }, -1, "")]
    [InlineData(new[] { 109 }, -1, "")]
    public void Black_keys_are_known_by_their_group(int[] keys, int group, string places) =>
        Assert.Equal((group, places), (KeyData.Of(keys).keyGroupType, string.Concat(KeyData.Of(keys).keyGroupKeyPositionArr)));

    /// <summary>Two octaves below the written E flat, 14 hertz are three semitones.</summary>
    [Theory]
    [InlineData(320, true)]
    [InlineData(164.8f, false)]
    [InlineData(156, true)]
    [InlineData(74, false)]
    [InlineData(78, true)]
    public void A_black_key_is_heard_in_any_octave_but_its_neighbours_are_not(float hertz, bool isHeard) =>
        Assert.Equal(isHeard, KeyData.IsHeard(63, 311.1f, hertz, 14));

    /// <summary>An a over a c that is only held on: both together sound like a deep f, and the c alone is no answer.</summary>
    [Theory]
    [InlineData(440, true)]
    [InlineData(87.3f, true)]
    [InlineData(261.6f, false)]
    [InlineData(98, false)]
    public void A_note_is_heard_over_one_that_is_held_on(float hertz, bool isHeard) =>
        Assert.Equal(isHeard, KeyData.IsAnyHeard([69], hertz, 14, [60, 69]));

    /// <summary>
    /// Asked for is 69 while 60 and 69 sound. Striking 69 again is right, 60 belongs to the
    /// sounding chord and is no mistake, and 62 is in neither list.
    /// </summary>
    [Theory]
    [InlineData(69, KeyTouch.Right)]
    [InlineData(60, KeyTouch.PartOfChord)]
    [InlineData(62, KeyTouch.Wrong)]
    public void A_note_that_is_held_on_may_be_struck_again(int key, KeyTouch touch) =>
        Assert.Equal(touch, KeyTouches.Of([key], [69], [60, 69]));

    /// <summary>
    /// Each rule is "percent:index", and the highest percentage reached decides: with "0:2 50:0" a
    /// score of 50 leads to part 0 and 40 to part 2. Below every threshold the lowest rule applies,
    /// as 10 does with "30:2 50:0". An index of -1 or outside the list means End. Mode 2 ignores
    /// its rules, and so does mode 3 before a part of mode 5. Without rules the next part follows,
    /// or Through if there is none.
    /// </summary>
    [Theory]
    [InlineData(3, "0:2 50:0", 4, 50, 0)]
    [InlineData(3, "0:2 50:0", 4, 40, 2)]
    [InlineData(4, "30:2 50:0", 4, 10, 2)]
    [InlineData(6, "0:-1", 4, 80, RuleControl.End)]
    [InlineData(4, "0:9", 4, 80, RuleControl.End)]
    [InlineData(2, "0:2", 4, 0, 1)]
    [InlineData(3, "0:2", 5, 80, 1)]
    [InlineData(4, "0:2", 5, 80, 2)]
    [InlineData(5, "", 4, 0, 1)]
    [InlineData(4, "", 4, 80, 1)]
    [InlineData(3, "", 0, 80, RuleControl.Through)]
    public void A_part_is_followed_by_the_one_its_score_leads_to(int mode, string rules, int nextMode, int score, int expected)
    {
        IEnumerable<string> next = rules.Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(rule => $$"""{"precent":{{rule.Split(':')[0]}},"index":{{rule.Split(':')[1]}}}""");
        // With a next mode the list has three parts, so the index 9 in the rows above lies outside
        // it. With 0 the tested part stands alone and nothing can follow.
        string rest = nextMode == 0 ? "" : $$""",{"mode":{{nextMode}},"index":1},{"mode":6,"index":2}""";
        JsonArray parts = JsonNode.Parse($$"""[{"mode":{{mode}},"next":[{{string.Join(',', next)}}]}{{rest}}]""").AsArray();
        Assert.Equal(expected, RuleControl.After(parts, 0, score));
    }

    [Fact]
    public void A_score_is_played_in_its_own_scene_and_heard_again_over_its_cards()
    {
        room.Enter();
        GameCatalog.Open(0, "卡片曲谱");
        Child.Find("PlayToggle");
        Child.Wait(0.5f);
        room.TakePicture("cards ready");
        // The piano is still heard after the tuner has had the microphone.
        Child.Tap("TopBar/Tuner");
        Child.Wait(1);
        room.TakePicture("cards tuner");
        // The tuner is searched from the parent of TopBar, with inactive children included, and
        // its own Back is used because the scene underneath has one too.
        Child.Tap(Child.Find("TopBar").Transform.Parent.Object.GetInChildren<com.quorble.Tuner.TunerScene>(true).Transform.Find("Back").Object);
        Child.Wait(0.5f);
        Child.Tap("PlayToggle");
        // The first two steps are played, then the toggle pauses. Five seconds of pause must
        // neither finish the run nor hide the top bar.
        MovePicture.PlayInTime(Child, MovePicture.Steps[..2], true);
        Child.Tap("PlayToggle");
        Child.Wait(5);
        Assert.True(Child.Sees("TopBar"));
        Child.Tap("PlayToggle");
        // Goes on with the steps at index 3 and 4 and leaves out the one at index 2. Two and two
        // steps played make the 40 points read below.
        MovePicture.PlayInTime(Child, MovePicture.Steps[3..5], true);
        Assert.Equal("40", Child.Read("ResultView/Sheet/Points"));
        room.TakePicture("cards result");

        Child.Tap("PlayBackHear");
        Child.Tap("Hear");
        // The short limit of 2 seconds makes the test fail if the recording starts late.
        Child.WaitUntil(() => StgComm.AudioManager.Instance.isPlaying, "recording", 2);
        room.TakePicture("cards heard");
        // Beats 1 and 2 were played and share a frame colour; beat 3 is the step left out and must
        // look different.
        Color FrameOf(int beat) => Child.Find($"BeatContentNode/ccNode-{beat}/Frame").Get<Image>().Color;
        Assert.Equal(FrameOf(1), FrameOf(2));
        Assert.NotEqual(FrameOf(2), FrameOf(3));
        // Dragging to the left brings later cards such as number 6 into view.
        Child.Drag(Child.Find("Scroll View"), new Vector2(10, 400));
        Assert.True(Child.Sees("BeatContentNode/ccNode-6"));
        void ExpectInOrder()
        {
            // Children are drawn in their order, so the numbers in the names of the visible cards
            // have to rise from first to last.
            int[] cards = [.. Child.Find("BeatContentNode").getChildren().Where(card => card.Active)
                .Select(card => int.Parse(card.Name["ccNode-".Length..]))];
            Assert.Equal(cards.Order(), cards);
        }
        // Where they stand close, each lies over the one before.
        ExpectInOrder();
        // Scrolling back brings earlier cards in again, and these must take their place before the
        // others instead of being added at the end.
        Child.Drag(Child.Find("Scroll View"), new Vector2(1300, 400));
        ExpectInOrder();

        Child.Tap("BackToResult");
        Child.Tap("Replay");
        Assert.Equal("0", Child.Read("Score/Value"));
        Child.Tap("TopBar/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_camera_films_a_run_and_drops_the_film_when_it_is_switched_off()
    {
        room.Enter();
        GameCatalog.Open(82, "黑键小卡片");
        Child.Find("Game");
        Child.Wait(1);
        // The camera is switched on before play begins, so the run is filmed from its start.
        Child.Tap("CameraButton");
        Child.Tap("PlayCtrl");
        Child.Wait(5);
        room.TakePicture("cards filmed");
        // Something is laid over the practice while it films. Four seconds later the recording dot
        // may no longer be red.
        Child.Cover(SceneObject.FindComponent<MovePicturePlayGamePractice>(), "KalimbaTunerScene");
        Child.Wait(4);
        Assert.NotEqual(Color.red, Child.Find("Camera/Dot").Get<Image>().Color);
        // A picture pushed in from outside is known by its number: once registered as 97, the
        // callback with 97 must show that same texture object, not another one.
        var pushed = new Texture(8, 8);
        ExternalTexture.Register(97, pushed);
        MovePicturePlayGamePractice.updateCallBack(97, 0);
        Assert.Same(pushed, Child.Find("Camera").GetInChildren<RawImage>().Texture);
        Child.Tap("CameraButton");
        Child.Wait(1);
        // Switching off has to close the camera device and also delete the film, so no mp4 may be
        // left in any subfolder.
        Assert.Equal(0, ((MadeCamera)WebCamTexture.Device).OpenCount);
        Assert.Empty(Directory.GetFiles(Platform.DataFolder + "/VideoRecord", "*.mp4", SearchOption.AllDirectories));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Cards_that_begin_anew_behind_a_film_wait_for_the_real_piano_again()
    {
        room.Enter();
        GameCatalog.Open(82, "黑键小卡片");
        var cards = Child.Find("Game").GetInParents<MovePicturePlayGamePractice>().movePicturePlayGameLayer;
        Child.WaitUntil(() => cards.isCollision, "first card");
        // The tap chooses the keys of the screen, which takes the cover off them.
        Child.Tap("PianoToggle");
        Assert.False(Child.Sees("Piano/Cover"));
        // The reset happens while the cards are inactive, so its effect has to hold when they are
        // shown again: the cover is back and the toggle names the real piano.
        cards.Object.Active = false;
        cards.ResetData();
        cards.Object.Active = true;
        Assert.True(Child.Sees("Piano/Cover"));
        Assert.Equal("有钢琴", Child.Read("PianoToggle/Label"));
        room.Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_lesson_shows_starts_stops_and_closes_the_practice()
    {
        room.Enter();
        GameCatalog.Open(82, "黑键小卡片");
        var practice = Child.Find("Game").GetInParents<MovePicturePlayGamePractice>();
        // Records the callbacks in the order they fire, which the final comparison relies on.
        List<string> told = [];
        practice.registerPlayCallback((_, _, _, _, _) => told.Add("play"));
        practice.registerPauseCallback((_, _) => told.Add("pause"));
        practice.registerRemoveCallback(null, _ => told.Add("remove"));
        // Pausing before the practice is shown tells the lesson nothing; the expected list begins
        // with "play".
        practice.BITPause(null, true);
        practice.Show(practice.Transform.Parent.Object, new BITResource { id = 77 }, BITShowMode.BITShowMode_Master);
        Assert.False(Child.Sees("Score"));
        practice.onPlayClick();
        Child.WaitUntil(() => practice.movePicturePlayGameLayer.isCollision, "first card");
        // A reset makes the next click start again instead of pausing. The three clicks therefore
        // report play, play and pause, and onClose adds remove.
        practice.movePicturePlayGameLayer.ResetData();
        practice.onPlayClick();
        practice.onPlayClick();
        practice.onClose();
        Assert.Equal(["play", "play", "pause", "remove"], told);
        Assert.False(practice.isShowing());
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_ranking_shows_the_place_and_keeps_a_locked_practice()
    {
        room.Enter();
        GameCatalog.Open(82, "黑键小卡片");
        var practice = Child.Find("Game").GetInParents<MovePicturePlayGamePractice>();
        // Results are put in directly, so the ranking can be tested without playing a run.
        practice.Held.Take([1, 1, 0]);
        practice.postGameScoreCallback(null, true, """{"error":0,"data":{"ranking":7}}""");
        Assert.Equal("第 7 名", Child.Read("View/Ranking"));
        Child.Wait(0.5f);
        // Next does nothing while practicePassed is unset, and the ranking stays in view. Once it
        // is true the same request closes the practice.
        Child.Tap("View/Buttons/Next");
        Assert.True(Child.Sees("View/Ranking"));
        practice.Held.practicePassed = true;
        practice.OnGameResultPlayNextClick();
        Assert.False(practice.isShowing());
        Assert.Empty(room.Faults);
    }
}
