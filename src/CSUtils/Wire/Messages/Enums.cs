namespace common.proto1
{
    /// <summary>The enumeration that all the test messages use.</summary>
    public enum EnumTest { EnumTest_1 = 1, EnumTest_2 = 3, EnumTest_3 = 3, EnumTest_4 = 3, EnumTest_5 = 4 }

    public enum EnumBase { EnumBase_1 = 0, EnumBase_2 = 100, EnumBase_3 = 22 }
}

namespace common.proto2
{
    public enum EnumTest { EnumTest_1 = 1, EnumTest_2 = 3, EnumTest_3 = 7 }
}
