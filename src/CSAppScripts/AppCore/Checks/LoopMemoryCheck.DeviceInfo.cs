using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

public sealed partial class LoopMemoryCheck
{
    /// <summary>Takes the samples, on the watcher's thread, and warns on the main one. All sizes are megabytes.</summary>
    public sealed class DeviceInfo
    {
        const string tag = "DeviceInfo";
        const float mbSize = 1048576;

        public sealed class Paremeter
        {
            public bool ios_isUse = true, android_isUse = true, ios_isWarningView = true, android_isWarningView = true;
            /// <summary>Percent of all memory that the app may use.</summary>
            public float ios_minWarningRatio = 45;
            /// <summary>What must stay free.</summary>
            public float android_minWarningMemoey = 400;
        }

        public readonly record struct DataInfo(float availableRAM, float appCPUUsage, float appRAMUsage)
        {
            public override string ToString() => $"剩余内存={availableRAM:0.00}MB.....CPU={appCPUUsage:0.00}%......已使用内存={appRAMUsage:0.00}MB";
        }

        public readonly Paremeter paremeter = new();
        public string lastGameName;

        readonly float totalRAM = NativeBridgeHelper.getTotalRAM(false) / mbSize;
        readonly string initInfo;
        volatile bool isCanPopup = true, isNoTips;

        public DeviceInfo()
        {
            float cpuNumber = NativeBridgeHelper.getCpuNumber(false), availableDiskSpace = NativeBridgeHelper.getAvailableDiskSpace();
            initInfo = Known("运行总内存={0}GB..", totalRAM / 1024)
                + Known("cpu数量={0}..", cpuNumber)
                + Known("可用磁盘={0}GB..", availableDiskSpace / 1024);
            CLog.i(tag, "设备信息....." + initInfo + "..", false);
        }

        static bool IsPhone => Platform.Code == PlatformCode.Phone;

        public bool IsUsedHere => IsPhone ? paremeter.ios_isUse : PlatformUtil.isAndroid() && paremeter.android_isUse;

        static string Known(string form, float figure) => figure > 0 ? string.Format(form, figure) : "";

        public void MemoryCheck(string gameName)
        {
            DataInfo sample = new(
                NativeBridgeHelper.getAvailableRAM(false) / mbSize,
                NativeBridgeHelper.getAppCPUUsage(false),
                NativeBridgeHelper.getAppRAMUsage(false) / mbSize);
            int diskSpace = NativeBridgeHelper.getAvailableDiskSpace();
            FrameLoop.Post(() => DiskWarning.Look(diskSpace));

            infoStr = initInfo
                + Known("剩余内存={0}MB..", sample.availableRAM)
                + Known("CPU使用={0}..", sample.appCPUUsage)
                + Known("已使用内存={0}MB..", sample.appRAMUsage);
            CLog.i(tag, "设备信息..." + infoStr, false);

            if (IsShort(sample) && isCanPopup && !isNoTips)
            {
                isCanPopup = false;
                FrameLoop.Post(TellMemoryIsShort);
            }
            lastGameName = gameName;
        }

        bool IsShort(DataInfo sample)
        {
            if (totalRAM <= 0) return false;
            if (IsPhone) return paremeter.ios_isWarningView && sample.appRAMUsage / totalRAM * 100 > paremeter.ios_minWarningRatio;
            return paremeter.android_isWarningView && sample.availableRAM < paremeter.android_minWarningMemoey;
        }

        void TellMemoryIsShort() => NativeBridgeHelper.ShowAlert("系统提示", "运行内存不足--无法正常运行", "知道了", "不在提示", isFirstButton =>
        {
            isNoTips = !isFirstButton;
            isCanPopup = true;
        });
    }
}
