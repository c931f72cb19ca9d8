/*
 * Drives the loading of lessons, scores and practice material through the real screens, against a
 * local service whose answers the tests arrange. Served writes small files and turns a template
 * into an answer that points at them; a test then usually arms that answer with Faults.Next, opens
 * a screen, and checks the files on disk, the words shown or the list of downloads. The room, its
 * service and the data folder are shared by all the cases here, so a test begins by entering the
 * room, mostly through Served, and ends back at the menu if it opened a screen.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using CSUtils;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Games;

/// <summary>What the answers about a lesson bring to the device.</summary>
[Collection("stage")]
public sealed class LessonLoadingTests(Classroom room) : IClassFixture<Classroom>
{
    Child Child => room.Child;

    /// <summary>Every address that begins with "@" is a small file of the service.</summary>
    string Served(string answer)
    {
        // Served empties the faults, so a test must call it before it arms its own; armed earlier,
        // they would be lost. The journal is emptied too, so later lookups in it see this test's
        // requests.
        room.Enter();
        room.Service.Faults.Clear();
        room.Journal.Clear();
        string folder = Directory.CreateDirectory(Platform.DataFolder + "/served").FullName;
        foreach (string name in answer.Split('@').Skip(1).Select(rest => rest.Split('"', '\\', '?')[0]).Where(name => name != "lost.mp4"))
            File.WriteAllText(Path.Combine(folder, name), name);
        room.Service.AddFolder("served", folder);
        return answer.Replace("@", room.Service.Address + "/served/");
    }

    /// <summary>
    /// Names without a dot are left out, and the rest are sorted, so a whole folder can be compared
    /// with one string.
    /// </summary>
    static string FilesOf(string lessonId) =>
        string.Join(' ', Directory.GetFiles(LessonUtil.lessonPath(lessonId)).Select(Path.GetFileName)
            .Where(name => name.Contains('.')).Order());

    /// <summary>
    /// Values may contain neither "&amp;" nor "=", since each pair is split at both and only the
    /// part after the first "=" is kept. A repeated key throws.
    /// </summary>
    void Load(string query) =>
        Load(query.Split('&').Select(pair => pair.Split('=')).ToDictionary(pair => pair[0], object (pair) => pair[1]));

    /// <summary>Until the wanted screen opens or is refused, and back.</summary>
    void Load(Dictionary<string, object> parameters)
    {
        CSceneManager.Open("LoadResourceScene", parameters);
        // Without this wait the next one could pass at once, while the menu is still the current
        // scene.
        Child.WaitUntil(() => !Classroom.MenuIsInFront, "loading screen");
        Child.WaitUntil(() => CSceneManager.GetCurrentScene().Name != "LoadResourceScene", "end of the loading");
        // A refused load has already returned to the menu by itself, and going back from there
        // would leave it.
        if (!Classroom.MenuIsInFront) CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Child.Wait(0.3f);
    }

    [Fact]
    public void Each_lesson_of_a_combined_one_gets_its_own_files()
    {
        string answer = Served("""
            {"error":0,"data":{"is_combination":true,"name":"合","course_id":"5","knowledge_set":[
              {"id":801,"video_url":"@a.mp4","caption":"@a.srt","event_data":{"resources":[
                {"type":6,"data":{"bgtName":"@a.bgt"}},{"type":23,"data":{"bgtName":"@drum.bgt","videoUrl":"@drum.mp4?v=1"}},
                {"type":26,"data":{"url":"{\"img\":\"@game.png\"}"}},{"type":14,"data":{"extendInfoArr":[{"infoType":6,"content":"@page"}]}}]}},
              {"id":802,"video_url":"@b.mp4","practice_materials":[{"type":"audio","url":"@b.mp3"},{"type":"image","url":"@a.srt"}],
               "event_data":"{\"resources\":[{\"type\":1,\"data\":{\"url\":\"@b.png\"}}]}"}]}}
            """);
        room.Service.Faults.Next("lessons/lesson_info", Fault.Body(answer));
        Load("redirect=BITStudent&mode=student&combine=1&lessonId=800&courseId=5");
        Assert.Equal(("a.bgt a.mp4 a.srt drum.bgt drum.mp4.mp4 game.png main.json", "a.srt b.mp3 b.mp4 b.png main.json"), (FilesOf("801"), FilesOf("802")));
        // The combined lesson has one row of its own, which refers to its parts by their ids.
        Assert.Equal(["801", "802"], LessonDownloadManager.Instance.getDownloadList().Single(row => row.lessonId == "800").ids);
    }

    [Fact]
    public void The_loading_screen_says_itself_that_a_combined_lesson_is_asked_for()
    {
        room.Enter();
        LessonCatalog.Open("6");
        LoadResourceScene loading = null;
        // The assignment inside the condition keeps the component that the last poll found, for
        // the direct call below.
        Child.WaitUntil(() => (loading = SceneObject.FindComponent<LoadResourceScene>()) != null, "loading screen");
        loading.loadCombineLessonResource("6", "1");
        // And in no tip, which would lie over everything.
        Assert.StartsWith("正在请求资源", Child.Read("loadingText"));
        CSceneManager.BackScene();
    }

    /// <summary>
    /// Holding the answer keeps the request open, so the waiting tip stays up until its arrow is
    /// used.
    /// </summary>
    [Theory]
    [InlineData("BITMediaBlockPlayer", "mode=play&lessonId=10")]
    [InlineData("BITPlayer", "mode=play&combine=1&lessonId=6&courseId=1")]
    public void Whoever_waits_for_a_lesson_from_a_silent_service_can_go_back(string player, string lesson)
    {
        room.Enter();
        room.Service.Faults.Next("lessons/", Fault.Hold);
        CSceneManager.Open(player, lesson);
        SceneObject arrow = SystemTipsUI.GetInstance().root.Find("tipsWait/Stop").Object;
        Child.WaitUntil(() => arrow.ActiveInScene, "way back");
        room.TakePicture("lesson waits");
        // At once: a frame would wait for the service.
        arrow.Get<Button>().Clicked.Raise();
        Child.WaitUntil(() => Classroom.MenuIsInFront && !SystemTipsUI.tipsWaitIsOpen, "menu");
        // The service outlives this test, and a fault left armed would reach the next one.
        room.Service.Faults.Clear();
    }

    [Fact]
    public void A_lesson_that_does_not_come_is_left_with_one_message()
    {
        room.Enter();
        room.Service.Faults.Next("lessons/", Fault.Status(500), -1);
        CSceneManager.Open("LoadResourceScene", "redirect=BITPlayer&mode=play&lessonId=821");
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == "网络出错.课程数据请求失败!"), "words of the screen");
        // The general retry message must not appear beside the screen's own words.
        Assert.DoesNotContain(SceneObject.FindComponents<Text>(), text => text.Value == APIRequest.TryLater);
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        room.Service.Faults.Clear();
    }

    /// <summary>
    /// An error without msg ends in the general retry text, and one with msg in the service's own
    /// words. An answer that isn't of the expected shape, such as the portal one, is reported for a
    /// lesson just like a failed request.
    /// </summary>
    [Theory]
    [InlineData("redirect=BITPlayer&mode=play&lessonId=821", """{"error":1}""", "课程出错." + APIRequest.TryLater)]
    [InlineData("redirect=BITPlayer&mode=play&lessonId=821", """{"error":1,"msg":"服务器忙"}""", "课程出错.服务器忙")]
    [InlineData("redirect=BITPlayer&mode=play&lessonId=821", """{"portal":"login"}""", "网络出错.课程数据请求失败!")]
    [InlineData("redirect=ScorePractice&scoreId=ukulele", """{"portal":"login"}""", "请求报错 ")]
    public void What_the_service_does_not_give_is_left_with_its_words_or_those_about_the_network(string wanted, string answer, string words)
    {
        room.Enter();
        room.Service.Faults.Next("v1/", Fault.Body(answer), -1);
        CSceneManager.Open("LoadResourceScene", wanted);
        bool AreSaid() => SceneObject.FindComponents<Text>().Exists(text => text.Value == words);
        Child.WaitUntil(AreSaid, words);
        // The words must also be gone, so a message that outlasts its screen fails the test.
        Child.WaitUntil(() => Classroom.MenuIsInFront && !AreSaid(), "menu");
        room.Service.Faults.Clear();
    }

    [Theory, InlineData("piano"), InlineData("kalimba"), InlineData("minuet")]
    public void A_song_without_chords_opens_in_numbers(string song)
    {
        room.Enter();
        CSceneManager.Open("LoadResourceScene", $"redirect=ScorePractice&scoreId={song}");
        Child.WaitUntil(() => CSceneManager.GetCurrentScene().Name == "NumberedScoreScene" && Child.Sees("Play"), "numbers");
        Child.Tap("Play");
        Child.Wait(8);
        room.TakePicture(song + " in numbers");
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // Collected by the room itself, unlike room.Service.Faults, which holds the answers that
        // tests arrange.
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// The answer names three files, but a.mp4 is missing from the expected folder, and the archive
    /// is kept as all.zip.
    /// </summary>
    [Fact]
    public void A_lesson_in_blocks_comes_without_its_film_and_with_its_archive_packed()
    {
        string answer = Served("""
            {"error":0,"data":{"video_url":"@a.mp4","is_use_zip":true,"zip_src":"@all.zip","materials":[{"type":"image","url":"@a.png"}]}}
            """);
        room.Service.Faults.Next("lessons/810", Fault.Body(answer));
        Load("redirect=BITMediaBlockPlayer&mode=play&lessonId=810");
        Assert.Equal("a.png all.zip main.json", FilesOf("810"));
    }

    /// <summary>
    /// The material travels in the parameters, so no answer is armed. Its addresses sit at
    /// different depths and under different keys, and each must be found.
    /// </summary>
    [Fact]
    public void Practices_that_name_their_own_files_get_them()
    {
        string material = Served("""
            {"data":{"materials":[{"game_group":{"game_data":[{"material_data":[
              {"bgt":"@k.bgt","parts":[{"audio_url":"@k.mp3","data":{"slow_bgMusic":"@slow.mp3"}}]}]}]}}]}}
            """);
        Load(new Dictionary<string, object> { ["redirect"] = "KeyboardPianoAndClockScene", ["lessonId"] = "840", ["gameData"] = material });
        Assert.Equal("k.bgt k.mp3 slow.mp3", FilesOf("840"));
        Load(new Dictionary<string, object> { ["redirect"] = "KeyboardPianoAndClockScene", ["gameData"] = material });
        // Without a lessonId the files go to folder 0. Contains lets other names stand before or
        // after these three, but not between them.
        Assert.Contains("k.bgt k.mp3 slow.mp3", FilesOf("0"));
        Load(new Dictionary<string, object> { ["redirect"] = "PianoGameForMusicScore", ["bgtUrl"] = Served("@p.bgt") });
        // The content equals the name because Served writes it so; this shows that the right file
        // arrived.
        Assert.Equal("p.bgt", File.ReadAllText(Platform.DataFolder + "/bgt/p.bgt"));
    }

    [Fact]
    public void A_lesson_whose_film_did_not_come_is_not_listed()
    {
        string answer = Served("""{"error":0,"data":{"video_url":"@lost.mp4","event_data":"{}"}}""");
        room.Service.Faults.Next("lessons/820", Fault.Body(answer));
        Load("redirect=BITStudent&mode=teacher&lessonId=820");
        // Proves that the film was asked for, so the lesson is unlisted because the download
        // failed and not because it was skipped.
        Assert.NotEmpty(room.Journal.For("lost.mp4"));
        Assert.False(LessonDownloadManager.Instance.CheckIsDownLoad("820", ""));
    }

    /// <summary>
    /// An empty page leaves the served folder as it is: lost.mp4 is missing there, and torn.mp4
    /// exists but holds only its name as text, so it arrives and fails to play. Otherwise an HTML
    /// page answers in place of the film, whether or not the address has an ending.
    /// </summary>
    [Theory]
    [InlineData("@lost.mp4", "", "视频文件不存在")]
    [InlineData("@lost.mp4", "<html>Welcome</html>", APIRequest.TryLater)]
    [InlineData("@film-without-ending", "<html>Welcome</html>", APIRequest.TryLater)]
    [InlineData("@torn.mp4", "", "视频播放失败 errorCode=None")]
    public void A_lesson_without_its_film_says_why_and_shows_the_way_back(string film, string page, string words)
    {
        // The film goes in before Served runs, because Served has to see its "@" to write the file
        // and the address.
        string answer = Served("""{"error":0,"data":{"video_url":"?","event_data":"{}"}}""".Replace("?", film));
        room.Service.Faults.Next("lessons/821", Fault.Body(answer));
        if (page != "") room.Service.Faults.Next("served/", Fault.Body(page), -1);
        LessonCatalog.Open("821");
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == words), words);
        Child.Find("backButtonn");
        Child.Wait(1);
        Child.Tap("backButtonn");
        // The back button doesn't leave at once; it brings up a panel whose left button does.
        Child.Find("CourseNotCompleteTipPanel/View/Left");
        Child.Wait(1);
        Child.Tap("CourseNotCompleteTipPanel/View/Left");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>
    /// The game at 500 has an empty material_data, and the tip at 1000 comes after it. Seeing the
    /// tip's words therefore shows that the lesson moved on, and the empty journal that no score
    /// was sent for the game.
    /// </summary>
    [Fact]
    public void A_lesson_goes_on_past_a_game_whose_material_is_bad()
    {
        // There is no "@" here, so Served writes no files; it still enters the room and clears the
        // faults. The film is one the service already has, and its address is filled in below.
        string answer = Served("""
            {"error":0,"data":{"id":850,"video_url":"${base}/lessons-files/2/film.mp4","event_data":{
              "resources":[
                {"id":1,"type":26,"sub_type":44,"data":{"url":{"id":1,"game_type":44,"game_group":{"game_data":[{"material_data":[]}]}}}},
                {"id":2,"type":13,"data":{"tips_width":520,"tips_hight":84,"tips_size":38,"tips_text":"接着学"}}],
              "events":[{"time":500,"type":12,"resourceId":1,"subType":1,"ruleArr":[]},{"time":1000,"type":1,"resourceId":2}]}}}
            """);
        room.Service.Faults.Next("lessons/850", Fault.Body(answer.Replace("${base}", room.Service.Address)));
        LessonCatalog.Open("850");
        foreach (string words in (string[])[BadMaterial.Words, "接着学"])
            Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == words), words, 120);
        Assert.Empty(room.Journal.For("play_score"));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>
    /// DealLessonData gets the answer as text, so no fault is armed. It returns an empty string for
    /// a refusal, a message when there is no video, and otherwise a JSON description that the
    /// download manager takes.
    /// </summary>
    [Fact]
    public void A_checked_lesson_is_fetched_with_those_mapped_into_it()
    {
        string answer = Served("""
            {"error":0,"data":{"name":"课","course_id":"5","video_url":"@a.mp4","materials":[{"type":"tuner","video_arr":["@b.mp4"],"voices":["","@low.mp3"]}],
              "mapping_lessons":[{"id":831,"course_id":"3","name":"附","cover":"@c.png"}]}}
            """);
        CheckLessonFiles check = CheckLessonFiles.Instance;
        foreach (string refusal in (string[])["""{"error":1}""", """{"portal":"login"}"""])
            Assert.Equal("", check.DealLessonData(refusal, "830", "0"));
        Assert.Equal("没有课件视频", check.DealLessonData("""{"error":0,"data":{"video_url":null}}""", "830", "0"));
        string description = check.DealLessonData(answer, "830", "");
        // Three files for 830 (a.mp4, b.mp4, low.mp3) and the cover c.png for 831. The empty voice
        // isn't counted, nor is main.json.
        Assert.Equal(4, JsonNode.Parse(description).Int("downloadCount"));

        LessonDownloadManager downloads = LessonDownloadManager.Instance;
        downloads.DownloadLessonDataSimple(description);
        Child.WaitUntil(() => !downloads.isDownloading, "end of the download");
        Assert.Equal(("a.mp4 b.mp4 low.mp3 main.json", "c.png"), (FilesOf("830"), FilesOf("831")));
        // The course ids come from the answer, as DealLessonData was given an empty one.
        Assert.True(downloads.CheckIsDownLoad("830", "5") && downloads.CheckIsDownLoad("831", "3"));
        // The same answer now counts nothing, since files already on the device are not fetched
        // again.
        Assert.Equal(0, JsonNode.Parse(check.DealLessonData(answer, "830", "")).Int("downloadCount"));
    }
}
