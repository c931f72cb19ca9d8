/*
 * Drives the song practice screen as a child would, with taps, drags, strums and plucks, and then
 * reads what the screen shows. The tests enter the Classroom first and take their child from it,
 * since the helpers work through the child and strip fields. PlayLevel answers a chord level until
 * its result shows, and PlaySection plays a stretch of the score after its count-in. Tests about a
 * later part skip the chord levels with GotoNextLevel(-1) and then send NextEvent.
 * ScorePracticeData is one shared instance, so what one visit leaves in it can reach the next.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSNotation;
using Games;
using SampleService;
using StageEngine;
using Tests.Music;
using Xunit;

namespace Tests.Chords;

/// <summary>A song is learned from its chords to its sections, with made sounds in the microphone.</summary>
[Collection("stage")]
public sealed class SongPracticeTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// Strum texts for the four chords in the order they come round. The strip's index n takes
    /// chords[n % 4], so index 6 takes "0 1 0 2".
    /// </summary>
    static readonly string[] chords = ["3 0 0 0", "0 0 0 2", "0 1 0 2", "2 1 2 0"];

    /// <summary>
    /// xUnit makes a new object of this class for every test, so both fields start as null. A test
    /// sets child after room.Enter(), and strip before it calls PlayLevel.
    /// </summary>
    Child child;
    ChordScrollViewMgr strip;

    static ScorePracticeData Data => ScorePracticeData.Instance;

    /// <param name="wrong">For the chords with this index, the one after it is played.</param>
    void PlayLevel(string goOn, int wrong = -1)
    {
        // Gives cuttimepanel time to appear; otherwise its absence could pass for the start of the
        // level.
        child.Wait(0.1f);
        child.WaitUntil(() => !child.Sees("cuttimepanel"), "the start");
        for (int played = 0; ; played++)
        {
            // Either flag means that a chord is due, whichever the kind of level uses.
            child.WaitUntil(() => strip.isCheckIng || strip.auCheckStatus > 0 || child.Sees("Result"), "a chord", 70);
            if (child.Sees("Result")) break;
            // Read before the strum, because the wait below recognises the next chord by a changed
            // index.
            int index = strip.currentCheckIndex;
            // With wrong 0, the indexes 0, 4 and 8 get chords[1] and the rest their own, so one
            // chord in four is wrong. The default -1 matches no remainder. After twenty chords the
            // child falls silent, and the strip has to move on or end by itself within the wait.
            if (played < 20) child.Strum(chords[(index % 4 == wrong ? index + 1 : index) % 4]);
            child.WaitUntil(() => strip.currentCheckIndex != index || child.Sees("Result"), "the next chord", 70);
            if (played == 1) room.TakePicture($"song level {Data.gameType}");
        }
        child.Wait(3.1f);
        room.TakePicture($"song result {Data.gameType}");
        // The label of this button carries the verdict: 下一关 offers the next level, 再弹一次 the same
        // one again, 继续章节 the sections.
        Assert.Equal(goOn, child.Read("again"));
    }

    /// <summary>
    /// Plays the measures first to last, both included, or sits through them in silence if isPlayed
    /// is false. Call it before or during the count, because it waits for that first.
    /// </summary>
    void PlaySection(bool isPlayed, string goOn, int first = 1, int last = 4, string button = "Buttons/Next", int capo = 0)
    {
        child.WaitUntil(() => SceneObject.FindComponent<CCStaveLayer>() is { isCountingDown: true }, "the count");
        var layer = SceneObject.FindComponent<CCStaveLayer>();
        child.WaitUntil(() => !layer.isCountingDown, "the start");
        // Four beats at 84 a minute last 4 * 60 / 84 = 2.857 seconds. An offset divided by this
        // gives its measure, and the added 0.01 keeps a beat that rounding left at 1.9999 in
        // measure 2 instead of 1.
        const float Measure = 4 * 60 / 84f;
        // Measure 0 is the count-in.
        var beats = layer.beatRenderArr
            .Where(beat => beat.pitchArr?.Length > 0 && (int)(beat.beatOffsetTime / Measure + 0.01f) is var at
                && at >= first && at <= last);
        foreach (var beat in isPlayed ? beats : [])
        {
            // Follows the layer's own play time, so the plucks still fit when the section runs at
            // a reduced speed.
            child.WaitUntil(() => layer.curPlayTime >= beat.beatOffsetTime, "the beat");
            // A capo raises what sounds: with capo 2, a written pitch of 60 is plucked as 62.
            child.Pluck(Instrument.Ukulele, [.. beat.pitchArr.Select(pitch => pitch + capo)]);
        }
        room.TakePicture("song section");
        // The verdict is read from Next even if another button, such as Close, is tapped
        // afterwards.
        Assert.Equal(goOn, child.Read("View/Buttons/Next"));
        child.Wait(0.5f);
        room.TakePicture("song section result");
        Text tip = child.Find("View/Tip").Get<Text>();
        Assert.True(tip.PreferredHeight <= tip.Rect.Size.y, "The words run into the buttons.");
        child.Tap("View/" + button);
    }

    [Fact]
    public void A_guitar_song_has_sections_and_asks_the_loader_for_its_game()
    {
        room.Enter();
        child = room.Child;
        ApplicationData.Instance.instrumentType = InstrumentType.guitar;
        ApplicationData.Instance.android_audio_delay = 0;
        // The first download of its score is lost.
        room.Service.Faults.Next("score/guitar", Fault.Body("""{"data":{"score":{"bgtsrc":"../scores/lost.bgt"}}}"""));
        StgComm.CSceneManager.Open("LoadResourceScene", "redirect=ScorePractice&scoreId=guitar");
        child.Find("cuttimepanel");
        child.Wait(0.1f);
        var song = SceneObject.FindComponent<ScorePractice>();
        while (Data.HasNext()) Data.GotoNextLevel(-1);
        // The loop above stopped at the last chord level, so this event leads on to the first
        // section, which has progress index 1.
        CSUtils.CEventManager.Instance.Send(ScorePractice.NextEvent);
        Assert.Equal(1, song.currentProgressIndex);
        PlaySection(false, "降速练习");
        Assert.Empty(room.Faults);
        song.OnGameMouldClick();
        child.WaitUntil(() => PlayData.Instance is { type: 2, id: "guitar" }, "the score, loaded for a game");
    }

    [Fact]
    public void A_section_is_played_with_the_capo_of_the_chords_though_its_score_names_none()
    {
        room.Enter();
        child = room.Child;
        room.TapTool("学弹一首歌");
        child.WaitUntil(() => Data.bgtPath != null, "the score");
        // Set before the section opens. PlaySection then plucks two above the written pitches,
        // which passes only if the section takes its capo from here.
        Data.practiceData.capo = 2;
        while (Data.HasNext()) Data.GotoNextLevel(-1);
        CSUtils.CEventManager.Instance.Send(ScorePractice.NextEvent);
        PlaySection(true, "继续章节", capo: 2);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_section_whose_score_is_damaged_says_so_and_does_not_seem_to_play()
    {
        room.Enter();
        child = room.Child;
        room.TapTool("学弹一首歌");
        child.WaitUntil(() => Data.bgtPath != null, "the score");
        // Taken before anything plays, as the picture the later signs are compared with.
        Sprite idle = PlaySign();
        string damaged = Path.GetTempFileName();
        // The path now leads to a file that exists but holds no score, so the failure comes from
        // reading it and not from finding it.
        File.WriteAllText(Data.bgtPath = damaged, "no score");
        while (Data.HasNext()) Data.GotoNextLevel(-1);
        CSUtils.CEventManager.Instance.Send(ScorePractice.NextEvent);
        child.Wait(4);
        room.TakePicture("song damaged");
        Assert.True(child.Sees("failureNode/Text"));
        Assert.Equal(idle, PlaySign());
        child.Tap("playButton");
        Assert.Equal(idle, PlaySign());
        File.Delete(damaged);
        Assert.Empty(room.Faults);

        Sprite PlaySign() => SceneObject.FindComponent<ScorePractice>().Object.getChildByName("staveParent/playButton/Icon").Get<Image>().Sprite;
    }

    [Fact]
    public void A_guitar_level_played_in_silence_has_to_be_played_again()
    {
        room.Enter();
        child = room.Child;
        ApplicationData.Instance.instrumentType = InstrumentType.guitar;
        StgComm.CSceneManager.Open("LoadResourceScene", "redirect=ScorePractice&scoreId=guitar");
        child.Find("cuttimepanel");
        Data.practiceData.capo = 2;
        Data.GotoNextLevel(2);
        // The level is changed first, because currentBeatDic has to be that of the level now
        // current.
        SceneObject.FindComponent<PracticeGamePanel>().Init(Data.currentBeatDic);
        child.Tap("show3d");
        child.Wait(5);
        Assert.Equal("变调夹：2", child.Read("top/Capo"));
        room.TakePicture("song guitar");
        child.WaitUntil(() => SceneObject.FindComponents<Text>().Exists(text => text.Value == "我听不到声音……看看麦克风接好了吗？"), "a word", 10);
        // Behind another window the minute stands; then the level begins anew.
        room.SwitchWindow(() => child.Wait(70));
        // The 70 spent behind the other window outlast the minute, so a running clock would have
        // brought Result. The panel shows that the level starts over instead.
        Assert.Equal((false, true), (child.Sees("Result"), child.Sees("cuttimepanel")));
        child.WaitUntil(() => child.Sees("Result"), "the end of the minute", 70);
        Assert.Equal("再弹一次", child.Read("again"));
        child.Tap("again");
        child.Find("cuttimepanel");
        // Still 2: the button repeated the failed level and did not move on.
        Assert.Equal(2, Data.gameType);

        ApplicationData.Instance.android_audio_delay = 0;
        SceneObject.FindComponent<ScorePractice>().OnStaveMouldClick();
        child.WaitUntil(() => StgComm.CSceneManager.GetCurrentScene().Name == "StavePractice", "the tablature");
        Assert.Empty(room.Faults);
    }

    /// <summary>The song before was left at a level of another kind.</summary>
    [Theory, InlineData(false, true), InlineData(false, false), InlineData(true, false)]
    public void A_first_level_with_flags_of_no_known_kind_is_played_chord_by_chord(bool hasHand, bool hasPicture)
    {
        room.Enter();
        child = room.Child;
        room.TapTool("学弹一首歌");
        child.Find("cuttimepanel");
        while (Data.HasNext()) Data.GotoNextLevel(-1);
        room.Leave();

        // The service's usual answer with only its first game changed. The later levels stay as
        // served, which is why the level after it is expected to have type 2.
        JsonNode guide = JsonNode.Parse(File.ReadAllText(Path.Combine(PackagedContent.Root,
            "src/SampleService/service/answers/score/guides/ukulele.json")));
        JsonNode first = guide["data"]["games"][0];
        (first["has_3d"], first["has_pic"], first["pass_condition"]) = (hasHand, hasPicture, JsonNode.Parse("[[1, 0, 0, 0, 0]]"));
        // Has to be in place before the song is opened again, since the guide is fetched on the
        // way in.
        room.Service.Faults.Next("guide", Fault.Body(guide.ToJsonString()));
        room.TapTool("学弹一首歌");
        strip = child.Find("Strip").Get<ChordScrollViewMgr>();
        PlayLevel("下一关");
        child.Tap("again");
        child.Find("cuttimepanel");
        Assert.Equal(2, Data.gameType);
        room.Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_chords_can_be_pushed_outside_a_level_and_a_pause_holds_the_end_of_one()
    {
        room.Enter();
        child = room.Child;
        room.TapTool("学弹一首歌");
        strip = child.Find("Strip").Get<ChordScrollViewMgr>();
        child.Wait(0.1f);
        child.WaitUntil(() => !child.Sees("cuttimepanel"), "the start");
        SceneObject row = child.Find("Chords");
        child.Drag(strip.Object, Child.PlaceOf(strip.Object) - new Vector2(300, 0));
        // While the level runs, the row stays where it is, within a tolerance of 1, however far
        // the finger moves.
        Assert.Equal(0, row.getPosition().x, 1f);
        // Init at level 0 leaves the strip outside a running level, and the same drag now moves
        // the row to the left.
        Data.GotoNextLevel(0);
        SceneObject.FindComponent<ScorePractice>().Init();
        child.Drag(strip.Object, Child.PlaceOf(strip.Object) - new Vector2(300, 0));
        Assert.InRange(row.getPosition().x, -500, -100);
        room.TakePicture("song pushed");

        Data.GotoNextLevel(3);
        SceneObject.FindComponent<PracticeGamePanel>().Init(Data.currentBeatDic);
        child.WaitUntil(() => strip.auCheckStatus > 0, "a chord at the line", 20);
        // CheckOver drops the status to 0 but leaves the index alone, so chord 0 comes up again
        // within 0.1.
        strip.CheckOver();
        Assert.Equal(0, strip.auCheckStatus);
        child.WaitUntil(() => strip.auCheckStatus > 0, "the same chord, asked for anew", 0.1f);
        Assert.Equal(0, strip.currentCheckIndex);
        strip.Pause();
        // The wait outlasts the level, as Result showing 0.1 after RePause proves. Pause only
        // holds the end back, and RePause resumes.
        child.Wait(110);
        Assert.False(child.Sees("Result"));
        strip.RePause();
        child.Wait(0.1f);
        Assert.True(child.Sees("Result"));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_level_to_the_beat_still_hears_the_child_after_a_section_and_after_the_tablature()
    {
        room.Enter();
        child = room.Child;
        room.TapTool("学弹一首歌");
        strip = child.Find("Strip").Get<ChordScrollViewMgr>();
        child.Wait(0.1f);
        while (Data.HasNext()) Data.GotoNextLevel(-1);
        CSUtils.CEventManager.Instance.Send(ScorePractice.NextEvent);
        child.WaitUntil(() => SceneObject.FindComponent<CCStaveLayer>() is { isCountingDown: true }, "the section");
        // Leaves the section during its count and goes back to the chord levels through the first
        // point, so the level below has to listen after the section did.
        child.Tap("playButton");
        child.Tap("point0/dot");
        Data.GotoNextLevel(3);
        SceneObject.FindComponent<PracticeGamePanel>().Init(Data.currentBeatDic);
        child.WaitUntil(() => strip.auCheckStatus > 0, "a chord at the line", 20);
        child.Strum(chords[0]);
        child.WaitUntil(() => Data.totalRealChord == 1, "the chord, heard", 2);

        // The tablature of the song opens over it, and listens too.
        ApplicationData.Instance.android_audio_delay = 0;
        SceneObject.FindComponent<ScorePractice>().OnStaveMouldClick();
        child.WaitUntil(() => StgComm.CSceneManager.GetCurrentScene().Name == "StavePractice", "the tablature");
        child.Wait(1);
        StgComm.CSceneManager.BackScene();
        child.Find("cuttimepanel");
        child.WaitUntil(() => strip.auCheckStatus > 0, "a chord at the line again", 20);
        // Compared with the total before the strum, so the check does not depend on whether coming
        // back reset it.
        int heard = Data.totalRealChord;
        child.Strum(chords[strip.currentCheckIndex % 4]);
        child.WaitUntil(() => Data.totalRealChord > heard, "the chord, heard again", 2);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Chord_levels_open_the_sections_and_only_an_A_at_full_speed_passes_one()
    {
        room.Enter();
        child = room.Child;
        room.TapTool("学弹一首歌");
        strip = child.Find("Strip").Get<ChordScrollViewMgr>();
        var song = SceneObject.FindComponent<ScorePractice>();
        room.TakePicture("song start");
        child.Tap("point1/dot");
        // The chord levels are step 0 and not yet done, so tapping point 1 leaves the child there
        // and tells why.
        Assert.Equal(0, song.currentProgressIndex);
        Assert.Contains(SceneObject.FindComponents<Text>(), text => text.Value == "请先完成前一个章节");
        child.Tap("show3d");
        PlayLevel("下一关");
        child.Tap("again");
        PlayLevel("下一关");
        child.Tap("again");
        // Every C is answered with the chord after it, so C scores 0%, the other three 100%, and
        // the level 75%, which still opens the next one.
        PlayLevel("下一关", wrong: 0);
        Assert.Equal("75%", child.Read("percent"));
        Assert.Equal(["C 和弦准确率", "0%", "Am 和弦准确率", "100%"],
            child.Find("RowList").GetAllInChildren<Text>().Take(4).Select(text => text.Value));
        child.Tap("again");
        PlayLevel("继续章节");
        // Without a path the section needs a download, and the 500 answers keep that failing until
        // Faults.Clear().
        Data.bgtPath = null;
        room.Service.Faults.Next("score/" + Data.scoreId, Fault.Status(500), -1);
        child.Tap("again");
        static bool SaysThatTheScoreIsMissing() =>
            SceneObject.FindComponents<Text>().Any(text => text.Value == "曲谱没有下载成功，请检查网络");
        child.WaitUntil(SaysThatTheScoreIsMissing, "the news of the missing score");
        // The child looks after the network.
        room.SwitchWindow(after: 4);
        Assert.True(SaysThatTheScoreIsMissing(), "The child is left with an empty screen.");
        room.TakePicture("song without its score");
        room.Service.Faults.Clear();
        song.OnStavePlayBtnClick();
        // Nobody is there when the score comes.
        room.SwitchWindow(() =>
        {
            child.WaitUntil(() => Data.bgtPath != null, "the score");
            child.Wait(4);
            // The score arrived while the window was in the back, so no stave may have started;
            // the child starts it with playButton.
            Assert.Null(SceneObject.FindComponent<CCStaveLayer>());
        });
        child.Tap("playButton");

        // Silence leads to practice at speed 0.75. Playing well there only offers full speed
        // again, with progress still at 1, and the third try passes the section.
        PlaySection(false, "降速练习");
        Assert.Equal(0.75f, song.currentSpeed);
        PlaySection(true, "提速练习");
        Assert.Equal(1, song.currentProgressIndex);
        PlaySection(true, "继续章节", button: "Close");
        child.Wait(1);
        // Close did not lead on, so the child opens the next section by its point. It covers
        // measures 5 to 8, and the last one all of 1 to 8.
        child.Tap("point2/dot");
        PlaySection(true, "继续章节", 5, 8);
        PlaySection(true, "退出章节", 1, 8);
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }
}
