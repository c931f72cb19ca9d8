/*
 * Builds up a file in the web root from successive requests, with the file's present size as the
 * only record of progress. The client announces the total length and the chunk's bounds; Append
 * compares them with the size on disk and answers where to go on.
 */
using CSUtils;
using static CSUtils.FieldGet_Dictionary;

namespace CSWeb;

/// <summary>Takes a file chunk by chunk. Each answer is the position from which the uploader is to go on.</summary>
public static class Req_fileUpload
{
    const string tag = "Req_fileUpload";
    const int StartAgain = 1, Chunk = 2;

    public static void fileUpload(CReqInfo reqInfo)
    {
        string path = WebAccess.NeedInWebRoot(GetStr(reqInfo.dataDic, "filePath"));
        reqInfo.resp.txt = GetInt(reqInfo.dataDic, "uploadType") switch
        {
            StartAgain => Delete(path, "删除文件重新下载....." + path).ToString(),
            Chunk => Append(reqInfo, path).ToString(),
            _ => "",
        };
    }

    static long Append(CReqInfo reqInfo, string path)
    {
        long length = GetLong(reqInfo.dataDic, "fileLength");
        long start = GetLong(reqInfo.dataDic, "fileStartPos"), end = GetLong(reqInfo.dataDic, "fileEndPos");
        long size = File.Exists(path) ? new FileInfo(path).Length : 0;
        // A file that already has the full length or more is not continued: it is deleted, and the
        // answer 0 starts the upload anew.
        if (size >= length) return Delete(path, $"删除文件重新下载....fileLength={length}......_fileSize={size}....{path}");

        string positions = $"_startPos={size}......fileStartPos={start}....fileEndPos={end}";
        // A chunk must begin where the file ends. If 3000 bytes are there and the chunk starts at
        // 2000, nothing is written and the answer 3000 tells the client where to resume.
        if (start != size)
        {
            CLog.E(tag, "数据长度不相等...." + positions);
            return size;
        }
        CLog.i(tag, "数据..开始写入...." + positions);
        Directory.CreateDirectory(Path.GetDirectoryName(path));
        using var file = new FileStream(path, FileMode.Append);
        foreach (byte[] block in reqInfo.dataBytesList) file.Write(block);
        return end;
    }

    static long Delete(string path, string log)
    {
        // The answer is 0 whether or not there was a file: the next chunk starts at the beginning.
        if (!File.Exists(path)) return 0;
        File.Delete(path);
        CLog.E(tag, log);
        return 0;
    }
}
