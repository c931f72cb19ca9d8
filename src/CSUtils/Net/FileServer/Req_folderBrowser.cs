namespace CSWeb;

/// <summary>The folder tree under the name that the front end's folder browser asks for.</summary>
public static class Req_folderBrowser
{
    public static void FileSystem(CReqInfo reqInfo) => Req_directory.GetFiles(reqInfo);
    public static void Test_002() => Req_directory.Test_002();
}
