/*
 * Feeds two packaged script texts to one CSVm in turn, logs the machine as text, and ends with
 * Test_Tolvek logging a formatted number.
 */
using CSUtils;
using StageEngine;

namespace CSRunTime;

public static class CSRunTime_Test
{
    public static void Test_RunTime()
    {
        string folder = Platform.PackagedFolder + "/Assets/StageCommon/Scripts/Utils/CSRunTime/";
        CSVm vm = new();
        vm.Parse(folder + "TestStr.txt");
        vm.Parse(folder + "TestStr2.txt");
        CLog.i(nameof(CSRunTime_Test), "语法树..." + vm);
        Test_Tolvek.Fun2();
    }
}

public static class Test_Tolvek
{
    public static void Fun2() => CLog.E("ddddd", $"运算结果....{415.44864f}");
}
