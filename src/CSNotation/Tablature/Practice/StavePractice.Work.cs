using System.Text;
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StgComm;

namespace CSNotation;

// The film of a library score or of a challenge, which the child may keep as a work.
public sealed partial class StavePractice
{
    const string SaveWork = "保存作品", WorkOnItsWay = "作品还在路上，网络好了会自动送到";
    const int WaitingToast = 2;

    /// <summary>The last film has ended and its file is not there yet.</summary>
    bool isFilmInWork;
    Action filmFinished;

    /// <summary>The result panel must know whether there is a film.</summary>
    void AfterFilm(Action then)
    {
        if (isFilmInWork) filmFinished = then;
        else then();
    }

    /// <summary>Without a film there is nothing to save, and so no button for it.</summary>
    void OfferFilm(bool isThere)
    {
        Result.hasRecordVideo = isThere;
        if (this == null || inBranchTimeline || inClassPractice) return;
        Result.playNextButtonCallback = isThere ? OnGameResuleSaveWorkClick : null;
        Result.resultBtnCopy = isThere ? SaveWork : "";
    }

    /// <summary>Into the album, with a record beside the film; a challenge's film also goes to the service that judges it.</summary>
    public void OnGameResuleSaveWorkClick()
    {
        Click();
        string record = Convert.ToBase64String(Encoding.UTF8.GetBytes(WorkRecord().ToJsonString()));
        File.WriteAllText(Path.ChangeExtension(camera.Take.Path, ".work"), record);
        if (!isChallenge || camera.Take.IsUploaded) camera.Take.Save();
        else camera.Take.Save($"{TimeUtil.TimeUtil.getTimeStamp()}.mp4", _ => HandInFilm());
    }

    void HandInFilm()
    {
        if (string.IsNullOrEmpty(Result.qiniuToken))
        {
            // Only the answer to the result says where the film goes.
            WaitingRecordings.Follow(camera.Take.Path, postedWork);
            UploadChain.Toast(isWorkRefused ? UploadChain.UploadFailed : WorkOnItsWay);
            return;
        }
        UploadTicket ticket = new(Result.qiniuKey, Result.qiniuToken, "", "", "", "");
        var plan = new UploadPlan(this) { Speaks = false, AskTicket = store => store(ticket) };
        camera.Take.UploadBehindToast(plan, WaitingToast, outcome =>
        {
            if (outcome == UploadOutcome.Uploaded) UploadChain.Toast(UploadChain.AlreadyUploaded);
        });
    }

    /// <summary>What the film shows and how it was graded.</summary>
    JsonObject WorkRecord()
    {
        JsonNode song = StavePracticeData.Instance.jsonNode;
        string type = song.Text("type");
        Dictionary<string, string> run = ending.ScoreFields(staveDuration, withInstrument: false);
        JsonObject work = new()
        {
            ["mediatype"] = "1",
            ["size"] = UploadChain.Text(new FileInfo(camera.Take.Path).Length),
            ["_id"] = Path.GetFileNameWithoutExtension(camera.Take.Path),
            ["mid"] = song.Text("_id"),
            ["save"] = "0",
            ["time"] = UploadChain.Text(TimeUtil.TimeUtil.getTimeStamp()),
            ["nickname"] = UserHelper.Instance.getUserName,
            ["avatar"] = UserHelper.Instance.getUserAvatar,
            ["type"] = type,
        };
        string label = type == "0" ? "label3" : "label4";
        work[label] = song.Text(label);
        if (type == "2") (work["_id"], work["mid"]) = (song.Text("cid"), song.Text("mid"));
        foreach (string key in new[] { "label11", "label12", "label15", "parts" }) work[key] = song.Text(key);
        work["part"] = "0";
        work["name"] = song.Text("name");
        foreach (string key in new[] { "score", "level" }) work[key] = run[key];
        work["ranking"] = Text(Result.rankInt);
        foreach (string key in new[] { "state", "duration", "diff", "tempo" }) work[key] = run[key];
        foreach (string key in new[] { "thumb", "imageUrl" }) work[key] = song.Text("thumb");
        return work;
    }
}
