namespace CSAppScripts;

/// <summary>An instrument that a scan has found.</summary>
public sealed class BLEDevice
{
    public string Name, Address;
    public int RSSI;
    public string AdvertisingInfo = "";
    public int BatteryLevel = 10;
}
