/*
 * Plain data about one device; Name and Address are null until somebody sets them, while
 * BatteryLevel starts at 10.
 */
namespace CSAppScripts;

public sealed class BLEDevice
{
    public string Name, Address, AdvertisingInfo = "";
    public int RSSI, BatteryLevel = 10;
}
