namespace StgComm;

/// <summary>Marked calls that finally failed: the <see cref="Outbox"/> keeps them and sends them again.</summary>
public static class APIFailReUpload
{
    public static void Add(APIRequest request) => Outbox.Add(request);
    public static void CheckUpload() => Outbox.SendAll();
}
