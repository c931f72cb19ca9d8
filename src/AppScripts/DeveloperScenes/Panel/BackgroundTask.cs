using CSAppScripts;
using StgUtils;

namespace AppScripts.Native;

/// <summary>
/// Reads the machine's load beside the main thread. The figures hold once
/// <see cref="isRun"/> is false; memory is in megabytes.
/// </summary>
public sealed class BackgroundTask
{
    public volatile bool isRun = true;
    public float cpuUsage;
    public long cpuNumber = NativeBridgeHelper.getCpuNumber(true), appRamUsage, totalRAM;

    public BackgroundTask() => BackgroundWork.Run(() => Task.Run(Read));

    void Read()
    {
        cpuUsage = NativeBridgeHelper.getAppCPUUsage(false);
        appRamUsage = NativeBridgeHelper.getAppRAMUsage(false) / 1048576;
        totalRAM = NativeBridgeHelper.getTotalRAM(false) / 1048576;
        isRun = false;
    }
}
