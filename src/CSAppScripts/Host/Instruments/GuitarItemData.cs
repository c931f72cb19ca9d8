namespace CSAppScripts;

/// <summary>One found instrument in the list of the Bluetooth panel.</summary>
public sealed class GuitarItemData : DataBase
{
    public const int Apart = 0, IsConnecting = 1, IsConnected = 2;

    public int conectState = Apart;
    public string guitarnameStr;
    public BLEDevice device;

    public GuitarItemData(string name)
    {
        guitarnameStr = name;
        itemPath = "Prefabs/UIBuild/BlueItem";
    }
}
