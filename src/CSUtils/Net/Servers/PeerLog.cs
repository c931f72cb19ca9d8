namespace CServer;

/// <summary>What both of the older endpoints write into the log.</summary>
static class PeerLog
{
    public const string Accepted = " --------------------------------建立新的链接---------------------------------------------------------";
    public const string NotConnected = "---------------------------------z通信是否正常==faels-----------------";
    public const string Closing = "ddddd========================================o_通信对象.Close();================================\n";
}
