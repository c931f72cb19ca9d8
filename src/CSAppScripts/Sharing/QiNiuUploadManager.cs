using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>
/// Stores recordings one after another, unseen, with a second try for each, and tells the service where they went. What has not arrived
/// is tried again in the next run.
/// </summary>
public sealed class QiNiuUploadManager
{
    const string tag = "QiNiuUploadManager", KeyField = "record_url", TokenField = "record_Token";
    const int MostAttempts = 2;

    public sealed class UploadData(string path, Dictionary<string, string> uploadParams)
    {
        public readonly string path = path;
        public readonly Dictionary<string, string> uploadParams = uploadParams;
        public int uploadCount;
        /// <summary>The service itself has named the place, with an answer about the run.</summary>
        internal readonly bool IsKnown = uploadParams.ContainsKey(KeyField);
    }

    readonly Queue<UploadData> uploadDatasQueue = [];

    static QiNiuUploadManager() => FrameLoop.Beginning += Clear;

    /// <summary>Null while nothing waits.</summary>
    public static QiNiuUploadManager instance { get; private set; }
    UploadData currentData => uploadDatasQueue.Peek();

    /// <summary>Drops all that waits.</summary>
    public static void Clear() => instance = null;

    /// <summary>The fields of a recording for which the service has named the place already.</summary>
    public static Dictionary<string, string> PlaceOf(string key, string token) => new() { [KeyField] = key, [TokenField] = token };

    public static void UpLoadRecordFile(string path, Dictionary<string, string> fields)
    {
        bool isUpload = instance != null;
        instance ??= new QiNiuUploadManager();
        fields["uid"] = UserHelper.Instance.UID;
        WaitingRecordings.Note(path, fields);
        instance.uploadDatasQueue.Enqueue(new UploadData(path, fields));
        if (!isUpload) instance.CheckUploadStack();
    }

    /// <summary>Goes on with the next one; with none left the queue ends.</summary>
    public void CheckUploadStack()
    {
        if (instance != this) return;
        // Under another login they would count for another child; they go when their own is back.
        while (uploadDatasQueue.TryPeek(out UploadData next) && !WaitingRecordings.IsOwn(next.path))
            WaitingRecordings.LeaveForLater(uploadDatasQueue.Dequeue().path);
        if (uploadDatasQueue.Count == 0)
        {
            CLog.i(tag, "七牛：全部上传完毕~");
            Clear();
            return;
        }
        currentData.uploadCount++;
        if (currentData.uploadParams.ContainsKey(KeyField) && currentData.uploadParams.ContainsKey(TokenField)) Store("七牛：重新上传  ");
        else GetUploadToken(TakeToken);
    }

    /// <param name="done">Gets the storage key and the token, both null when there are none.</param>
    public void GetUploadToken(Action<string, string> done) =>
        UploadChain.RequestTicket("upload/token", null, ticket => done(ticket?.Key, ticket?.Token), failure: "");

    void TakeToken(string key, string token)
    {
        if (key == null)
        {
            OnVideoUploadCompleteCallback(false, currentData.path);
            return;
        }
        (currentData.uploadParams[KeyField], currentData.uploadParams[TokenField]) = (key, token);
        Store("七牛：上传  ");
    }

    void Store(string note)
    {
        (string path, string key) = (currentData.path, currentData.uploadParams[KeyField]);
        CLog.i(tag, $"{note}{key}  {path}");
        // The bridge would never answer, and the queue would stand for ever.
        if (NativeBridgeHelper.IsUploadToCDNing(path)) OnVideoUploadCompleteCallback(false, path);
        else NativeBridgeHelper.UploadToCDN(path, key, currentData.uploadParams[TokenField], this, OnVideoUploadCompleteCallback);
    }

    public void OnVideoUploadCompleteCallback(bool isSuccess, string path)
    {
        bool isDone = isSuccess && (currentData.IsKnown || WaitingRecordings.IsOwn(path));
        if (isDone)
        {
            if (!currentData.IsKnown) UploadFile(currentData, null);
            WaitingRecordings.Forget(path);
        }
        else if (currentData.uploadCount >= MostAttempts) WaitingRecordings.LeaveForLater(path);
        if (isDone || currentData.uploadCount >= MostAttempts) uploadDatasQueue.Dequeue();
        CLog.i(tag, "七牛：上传  " + isSuccess);
        CheckUploadStack();
    }

    /// <summary>Tells the service where a stored recording lies.</summary>
    /// <param name="done">Whether it is known now; otherwise the service hears of it later.</param>
    public static void UploadFile(UploadData data, Action<bool> done) =>
        Outbox.Send(APIRequest.kHttpMethodGET, "upload/record", data.uploadParams,
            (_, isSuccess, text) => done?.Invoke(APIRequest.IsAgreed(APIRequest.AnswerOf(isSuccess, text))));
}
