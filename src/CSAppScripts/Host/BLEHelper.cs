/*
 * Gives screens one shared object to talk to, although there is no instrument behind it. The
 * instance is made on first use, on an object of its own that survives scene changes. The state
 * properties are constants, the requests have empty bodies, and Initialize is the one call with an
 * effect: it logs and raises onInitializeErr. Callers thus run their usual path for a missing
 * instrument.
 */
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>The ukulele whose frets light up. No radio for it is built in yet, so none is ever connected and all light requests go nowhere.</summary>
public sealed class BLEHelper : Component
{
    static BLEHelper _instance;

    /// <summary>
    /// Asking for the instance creates it, so even a mere state query leaves a "BLEHelper" object
    /// behind.
    /// </summary>
    public static BLEHelper instance
    {
        get
        {
            if (_instance != null) return _instance;
            var o = new SceneObject("BLEHelper");
            KeepAcrossScenes(o);
            return _instance = o.Add<BLEHelper>();
        }
    }

    /// <summary>
    /// Constant, so code that waits for one of these states to become true waits for ever.
    /// </summary>
    public bool isInitialized => false;
    public bool isScanning => false;
    public bool isConnecting => false;
    public bool isConnected => false;
    public bool isVolumeCosplaMode => false;
    public bool isRandomCosplaMode => false;
    public BLEDevice connectedDevice => null;

    /// <summary>
    /// The only event here that stores its handlers, because Initialize raises it.
    /// </summary>
    public event Action onInitializeErr;
    // Screens subscribe to these; without an instrument nothing raises them.
    public event Action onInitialize { add { } remove { } }
    /// <summary>
    /// Empty accessors drop the handler, so subscribing does not keep a screen alive and
    /// unsubscribing is harmless. Such an event has no stored delegate to invoke; raising it would
    /// first need a real one.
    /// </summary>
    public event Action onDevicePlayButtonPressed { add { } remove { } }
    public event Action onDeviceConnectFailed { add { } remove { } }
    public event Action<BLEDevice> onDeviceDiscoved { add { } remove { } }
    public event Action<BLEDevice> onDeviceConnected { add { } remove { } }
    public event Action<int> onBatteryLevelUpdate { add { } remove { } }

    /// <summary>
    /// Reports failure before it returns, so a handler must be subscribed beforehand to hear of it.
    /// </summary>
    public void Initialize()
    {
        CLog.i("BLEHelper", "BLEHelper Initialize error : no Bluetooth");
        onInitializeErr?.Invoke();
    }

    public void StartScan() { }
    public void StopScan() { }
    public void DisconnectAll() { }
    /// <summary>
    /// The light calls never look at their arguments, so null arrays and odd string numbers pass
    /// without error.
    /// </summary>
    public void TurnAllLight(bool isTurnOn) { }
    public void TurnOnAllLight() { }
    public void TurnOffAllLight() { }
    public void TurnOnLight(int stringNum, int[] soundArr, bool isFlash, bool emptyLightAllFlag) { }
    public void TurnOnLight(int stringNum, sbyte[] fretArr, bool isFlash, int capo) { }
    public void TurnOnLight(int stringNum, sbyte[] fretArr, int[] soundArr, bool isFlash, int capo) { }
    public void TurnOnLight(int stringNum, int lightIndex) { }
    public void doLedBlink(float volume) { }
}
