using Amazon.S3;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>The app's shared client of the object storage, made when it is first asked for.</summary>
public static class COss
{
    /// <summary>From the settings alone; none has a built-in value.</summary>
    public static class CParameter
    {
        public static string endpoint => AppConfig.GetStr("oss_endpoint");
        public static string accessKeyId => AppConfig.GetStr("oss_accessKeyId");
        public static string accessKeySecret => AppConfig.GetStr("oss_accessKeySecret");
    }

    static COssClientAgent agent;

    static COss() => FrameLoop.Beginning += () => agent = null;

    public static COssClientAgent Agent => agent ??= new(CParameter.endpoint, CParameter.accessKeyId, CParameter.accessKeySecret);
    public static IAmazonS3 ossClient => Agent.ossClient;
}
