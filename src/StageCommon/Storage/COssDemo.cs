using System.Globalization;
using System.Text;
using Amazon.S3;
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Four buttons that try the object storage on the bucket "oss_testBucket" and its object "oss_testKey".</summary>
public sealed class COssDemo : Component
{
    const string tag = "COssDemo";
    const int FontSize = 40, RowHeight = 85;

    int height;

    static COssClientAgent Client => COss.Agent;
    static string bucketName => AppConfig.GetStr("oss_testBucket");
    static string TestKey => AppConfig.GetStr("oss_testKey");

    protected override void OnCreated() => DevGui.Pass += Draw;
    protected override void OnDestroyed() => DevGui.Pass -= Draw;

    void Draw()
    {
        height = 0;
        DevGui.FontSize = FontSize;
        Button("拉取列表", List);
        Button("拉取物体", Download);
        Button("判断物体是否存在", () => Console.WriteLine("Object exist ? " + Client.S_DoesObjectExist(bucketName, TestKey)));
        Button("上传", Upload);
    }

    void Button(string label, Action action)
    {
        height += RowHeight;
        if (!DevGui.Button(new Rect(5, height, 400, 80), label)) return;
        try { action(); }
        catch (AmazonS3Exception e)
        {
            CLog.E(tag, $"Failed with error code={e.ErrorCode}; Error info={e.Message}. \nRequestID={e.RequestId}\tHostID={e.AmazonId2}");
        }
        catch (Exception e) { CLog.E(tag, $"Failed with error info={e.Message}"); }
    }

    static void List()
    {
        List<string> keys = COssClientAgent.S_EndListObjects(Client.S_BeginListObjects(bucketName, "", null, null));
        foreach ((int index, string key) in keys.Index()) CLog.i(tag, $"拉取文件___{index}___{key}");
    }

    static void Download()
    {
        try
        {
            string desktop = Environment.GetFolderPath(Environment.SpecialFolder.Desktop, Environment.SpecialFolderOption.Create);
            using Stream content = Client.S_GetObject(bucketName, TestKey);
            using FileStream file = File.Create(desktop + "/ossDownLoadText.txt");
            content.CopyTo(file, 1024);
            Console.WriteLine("Get object succeeded");
        }
        catch (Exception e) { Console.WriteLine($"Get object failed. {e.Message}"); }
    }

    static void Upload()
    {
        string key = $"autoTest/{DateTime.Now.ToString("yyyy-MM-dd HH:mm:ss:fff", CultureInfo.InvariantCulture)}.txt";
        CLog.i(tag, key);
        Client.S_PutObject(bucketName, key, new MemoryStream(Encoding.UTF8.GetBytes(key)), isStored =>
            CLog.i(tag, $"_上传结果_______{isStored}__"));
    }
}
