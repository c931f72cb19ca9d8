/*
 * Takes in files and keeps the list of a user's works. An upload has two steps: NewUpload hands
 * out a key with a token, then StoreFile accepts one file under that key and uses the token up.
 * ListWork may enter a work before its file has come, and ListWorks shows it once a film lies in
 * the upload folder. Works made in the program are documents instead, which SaveWork and GetWork
 * keep under the owner's number.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using CSUtils;

namespace SampleService;

sealed partial class Handlers
{
    (string Key, string Token) NewUpload(string key = null)
    {
        // Callers that bring their own key, as LogTokens does, keep it; the others get a random
        // one. A second call for the same key replaces its token, and the earlier one stops
        // working.
        key ??= Guid.NewGuid().ToString("N");
        return (key, store.UploadTokens[key] = Guid.NewGuid().ToString("N"));
    }

    /// <summary>Tells works apart that have no name of their own.</summary>
    string Now => $"{store.Clock():M月d日 HH:mm}";

    JsonNode UploadToken(Request request)
    {
        (string key, string token) = NewUpload();
        // Homework joins the works when it is handed in.
        if (request.Call != "upload/token" && request["is_homework"] != "1")
            ListWork(request, key, request["title"] is "" ? "我的音乐作品 " + Now : request["title"]);
        return Answers.Success(new JsonObject
        {
            ["key"] = key,
            ["token"] = token,
            ["title"] = "我的音乐作品",
            ["share_content"] = "快来听听我的演奏吧！",
            ["share_cover_url"] = "",
            ["share_url"] = $"{address}/uploads/{key}",
        });
    }

    /// <summary>Its caller asks for "result" where others ask for "error".</summary>
    JsonNode ChallengeToken(Request request)
    {
        JsonNode answer = UploadToken(request);
        answer["result"] = 1;
        return answer;
    }

    JsonNode RecordedScore(Request request)
    {
        // Called for its effects alone: the result is kept and coins may be given, while its
        // answer is dropped for one with the upload's key and token.
        TakeResult(request, request["score_id"]);
        (string key, string token) = NewUpload();
        return Answers.Success(new JsonObject { ["qiniu_key"] = key, ["qiniu_token"] = token });
    }

    JsonNode LogTokens(Request request)
    {
        string[] keys;
        // The JSON text "null" gives no array and counts as an empty list; text that cannot be
        // read as a list of strings is refused.
        try { keys = JsonSerializer.Deserialize<string[]>(request["key_list"]) ?? []; }
        catch (JsonException) { return Answers.Refusal(1, "key_list"); }

        // Both lists follow the order of the request, so the token at one position belongs to the
        // key at the same position.
        return Answers.Success(new JsonObject
        {
            ["key_list"] = new JsonArray([.. keys.Select(k => JsonValue.Create(k))]),
            ["token_list"] = new JsonArray([.. keys.Select(k => JsonValue.Create(NewUpload(k).Token))]),
        });
    }

    JsonNode StoreFile(Request request)
    {
        string key = request["key"], path = Folders.Inside(store.UploadFolder, key);
        // A key that was never given out, or whose token is used up, yields null here and does not
        // match, whatever the request sends.
        bool allowed = store.UploadTokens[key] is { } token && token == request["token"];
        if (!allowed || path == null || request.Files.Count == 0) return Answers.Refusal(1, "上传凭证无效");

        // A key may contain slashes, and creating the file fails when its folder is missing.
        Directory.CreateDirectory(Path.GetDirectoryName(path));
        request.Files[0].SaveTo(path);
        // Used up only after the file is saved, so a failed save leaves the token valid for
        // another attempt.
        store.UploadTokens[key] = null;
        return Answers.Success(new JsonObject { ["key"] = key });
    }

    JsonNode StorePicture(Request request)
    {
        if (request.Files.Count == 0) return Answers.Refusal(1, "没有图片");
        string name = Guid.NewGuid().ToString("N") + ".jpg";
        request.Files[0].SaveTo(Path.Combine(store.UploadFolder, name));
        return Answers.Success($"{address}/uploads/{name}");
    }

    JsonNode SubmitJob(Request request)
    {
        // The video has to be uploaded before the homework is handed in; here it is only looked up
        // by its key.
        string path = Folders.Inside(store.UploadFolder, request["video_url"]);
        if (path == null || !File.Exists(path)) return Answers.Refusal(1, "没有找到上传的视频");
        store.Submissions.Add(request.Fields);
        ListWork(request, request["video_url"], "作业 " + Now);
        JsonObject answer = Answers.Success();
        answer["msg"] = "提交成功";
        answer["message"] = "提交成功";
        return answer;
    }

    /// <summary>Nobody hears a sung song again, which only this call tells of. A film may be shared.</summary>
    JsonNode ForgetSong(Request request)
    {
        string path = Folders.Inside(store.UploadFolder, request["record_url"]);
        if (path != null && File.Exists(path) && !Reply.IsFilm(path)) HeldFile.Delete(path);
        return Answers.Success();
    }

    /// <summary>
    /// Entered under owner and key, so listing the same upload again replaces its name instead of
    /// adding a second work.
    /// </summary>
    void ListWork(Request request, string key, string name) =>
        store.Recordings[OwnKey(request, key)] = new(Uid(request), key, name);

    JsonNode ListWorks(Request request)
    {
        // Sheets and sounds are shared in the same way, and nothing could play them here.
        bool IsFilm(Recording work) => Path.Combine(store.UploadFolder, work.Key) is var path && File.Exists(path) && Reply.IsFilm(path);
        // A work whose file has not arrived is left out like one that is no film, and the total
        // below counts only those shown.
        JsonNode[] works = [.. store.Recordings.Below(OwnKey(request, "")).Where(IsFilm).Reverse().Select(work => (JsonNode)new JsonObject
        {
            ["cover_url"] = "",
            ["video_url"] = $"{address}/uploads/{work.Key}",
            ["source_name"] = work.Name,
        })];
        JsonObject answer = Answers.Success(new JsonArray(works));
        answer["paging"] = new JsonObject { ["total"] = works.Length };
        return answer;
    }

    /// <summary>A work is found by its owner alone.</summary>
    static string OwnKey(Request request, string id) => $"{Uid(request)}/{id}";

    /// <summary>
    /// An unknown work is answered with two empty documents, not with a refusal.
    /// </summary>
    JsonNode GetWork(Request request) =>
        Answers.Success(store.Works[OwnKey(request, request["creation_id"])]
            ?? new JsonObject { ["creation_data"] = new JsonObject(), ["soundtrack_data"] = new JsonObject() });

    JsonNode SaveWork(Request request)
    {
        // An empty id or "0" asks for a new work. The count covers the works of all users: with 4
        // stored, the new one is "5".
        string id = request["creation_id"] is "" or "0" ? (store.Works.Count + 1).ToString() : request["creation_id"];
        // Saving again changes only the fields that were sent; the others keep their earlier
        // values.
        JsonObject work = store.Works[OwnKey(request, id)] ??= [];
        foreach ((string name, string value) in request.Fields) work[name] = AsDocument(value);
        return Answers.Success(new JsonObject { ["creation_id"] = id });
    }

    /// <summary>What is no document stays text, and so does one that is too deep for the store to write.</summary>
    static JsonNode AsDocument(string text)
    {
        // Text nested deeper than this makes the parser throw, and the catch below keeps it as
        // text. Values such as "12" or "true" are not parsed at all and stay text too.
        JsonDocumentOptions limit = new() { MaxDepth = Store.DeepestDocument };
        try { return text.StartsWith('{') || text.StartsWith('[') ? JsonNode.Parse(text, null, limit) : text; }
        catch (JsonException) { return text; }
    }
}
