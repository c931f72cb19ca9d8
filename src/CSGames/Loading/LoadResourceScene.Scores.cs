namespace CSGames;

// Scores of the library, and practices whose files are known already.
public sealed partial class LoadResourceScene
{
    void PrepareScorePractice()
    {
        if (CSceneManager.GetParams("scoreId") is { } scoreId) loadScoreResourse(scoreId, false);
        else if (CSceneManager.GetParams("lessonId") is { } lessonId) loadPracticeResource(lessonId);
        else Fail(CannotOpen);
    }

    /// <summary>Without a score of the library the caller has prepared one.</summary>
    void PrepareStaff()
    {
        if (CSceneManager.GetParams("scoreId") is { } scoreId) loadScoreResourse(scoreId, false);
        else OpenAtOnce();
    }

    void PrepareScoreGame() => loadScoreResourse(CSceneManager.GetStrParams("scoreId"), true);

    /// <summary>The screen finds the files again by their addresses.</summary>
    void PrepareMultiScore()
    {
        LessonUtil.CreateLessonPath("0");
        foreach (JsonNode piece in JsonReading.Parse(CSceneManager.GetStrParams("bgtlist")).Items())
        {
            addDownloadAudio(piece.Text("audio_url"));
            Need(addDownloadQueue("0", piece.Text("bgt"), DFileType.Other));
        }
        AddBundles(0);
        startDownloadFile();
    }

    public void loadScoreResourse(string scoreId, bool isGame)
    {
        PlayData.Instance.clearAll();
        Ask().Send(APIRequest.kHttpMethodPOST, "score/" + Uri.EscapeDataString(scoreId), null, (request, isSuccess, text) =>
        {
            if (this == null) return;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            JsonNode score = answer.At("data").At("score");
            if (answer == null) FailRequest(APIRequest.FaultOf(null));
            else if (answer.Int("errcode") != 0 || score == null && !APIRequest.IsAgreed(answer))
            {
                string refusal = "loadScoreResourse" + APIRequest.FaultOf(answer);
                LogTracker.LogWithURL(request.originUrl, refusal, LogTrackerType.NetworkError);
                FailRequest(refusal);
            }
            else QueueScore(scoreId, isGame, score);
        });
    }

    void FailRequest(string tip)
    {
        LessonData.Instance.lessonId = "";
        Fail(tip);
    }

    void QueueScore(string scoreId, bool isGame, JsonNode score)
    {
        (PlayData play, StavePracticeData practice, ResultData result) =
            (PlayData.Instance, StavePracticeData.Instance, ResultData.Instance);
        play.bgt_src = score.Text("bgtsrc");
        practice.bgt_url = addDownloadBgt(play.bgt_src);
        if (practice.bgt_url == "")
        {
            FailRequest("bgt链接是空的！");
            return;
        }
        practice.mp3_url1 = addDownloadAudio(score.Text("original_url"));
        practice.mp3_url2 = addDownloadAudio(score.Text("accompaniment_url"));
        (practice.jsonNode, practice.video_url) = (score, "");
        result.scoreId = practice.scoreId = play.id = scoreId;
        result.staveName = practice.scoreName = play.title = score.Text("name");
        result.thumb = practice.cover_url = score.Text("thumb");
        result.singer = score.Text("singer");
        play.diff = practice.diff = score.Int("diff");
        (play.tempo, play.beats_count) = (score.At("song").Int("tempo"), score.At("song").Int("beats"));
        (play.type, play.instrument) = (isGame ? 2 : 1, 0);
        DownloadWithScore();
    }

    void DownloadWithScore()
    {
        Need(StavePracticeData.Instance.bgt_url);
        DownloadWithScene();
    }

    /// <summary>The child is told when the network does not bring it.</summary>
    void Need(string path)
    {
        if (!string.IsNullOrEmpty(path)) neededFiles.Add(path);
    }

    public void loadPracticeResource(string lessonId)
    {
        LessonUtil.CreateLessonPath(lessonId);
        StavePracticeData practice = StavePracticeData.Instance;
        practice.bgt_url = addDownloadQueue(lessonId, practice.bgt_url, DFileType.Other);
        practice.mp3_url1 = addDownloadQueue(lessonId, practice.mp3_url1, DFileType.Other);
        practice.mp3_url2 = addDownloadQueue(lessonId, practice.mp3_url2, DFileType.Other);
        practice.video_url = addDownloadQueue(lessonId, practice.video_url, DFileType.Video);
        DownloadWithScore();
    }
}
