/*
 * Gives CLogFileUploadUtil its user id, its upload and its test for a running upload. An upload
 * posts the files' remote paths as one JSON list; HandOver then pairs the returned keys and tokens
 * with the files by position and passes each file to the native bridge. Failures end in Fail,
 * which does not call uploadEndEvent.
 */
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StgComm;
using StgUtils;
using UpFile = StgComm.CLogFileUploadUtil.UpFile;

namespace CSAdapter;

/// <summary>How logs leave the device: the web service gives a token for each file, and the host stores it.</summary>
public static class CLogFileUploadUtilAdapter
{
    const string tag = "CLogFileUploadUtilAdapter";

    static readonly JsonSerializerOptions readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static void _Init()
    {
        CLogFileUploadUtil.CParameter.onGetUserId = () => UserHelper.Instance.TELPHONE;
        CLogFileUploadUtil.CParameter.onUploadToCDN = _UploadToCDN;
        CLogFileUploadUtil.CParameter.onIsUploading = NativeBridgeHelper.IsUploadToCDNing;
    }

    /// <summary>Without tokens no file is reported; the upload's mark stays, and its watcher asks again.</summary>
    public static void _UploadToCDN(UpFile[] upFileArr, Action<bool, string> uploadEndEvent)
    {
        try
        {
            string keys = JsonSerializer.Serialize(upFileArr.Select(file => file.remotePath), readable);
            CLog.i(tag, keys);
            Dictionary<string, string> fields = new() { ["key_list"] = keys };
            APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodPOST, "uploads/log_tokens", fields, (_, isSuccess, text) =>
            {
                if (isSuccess) HandOver(upFileArr, text, uploadEndEvent);
                else Fail("无法上传.....log...", "请求失败.日志上传失败");
            });
        }
        catch (Exception e) { Fail("上传log出错...." + e.Message, "日志上传失败"); }
    }

    static void HandOver(UpFile[] files, string answer, Action<bool, string> uploadEndEvent)
    {
        JsonNode data = JsonReading.Parse(answer).At("data");
        // Three files need at least three keys and three tokens. With only two tokens none of the
        // files is handed over; surplus entries are ignored.
        if (data.At("key_list") is not JsonArray keys || data.At("token_list") is not JsonArray tokens
            || Math.Min(keys.Count, tokens.Count) < files.Length)
        {
            Fail("上传log错误", "解析错误.日志上传失败");
            return;
        }
        for (int i = 0; i < files.Length; i++)
        {
            CLog.i(tag, $"上传log....{files[i].localPath}....{keys[i]}");
            // The file is stored under the key from the answer, not under its remotePath, and
            // uploadEndEvent goes along with each file.
            NativeBridgeHelper.UploadToCDN(files[i].localPath, $"{keys[i]}", $"{tokens[i]}", tag, uploadEndEvent);
        }
    }

    static void Fail(string log, string toast)
    {
        CLog.Ee(tag, log);
        if (CLogFileUploadUtil.isShowToast) SystemTipsUI.Toast(toast);
    }
}
