using System.Reflection;

namespace CSUtils;

/// <summary>The runtime compiles methods anew while it runs, so a redirection can't hold: it is only logged.</summary>
public static class MethodHooker
{
    public static void HookMethod(MethodInfo source, MethodInfo destination)
    {
        if (source.IsVirtual) HookVirtualMethod(source, destination);
        else CLog.E("Hook", Environment.Is64BitProcess ? "....Version x64 Release...." : "\nVersion x86 Release\n");
    }

    public static void HookVirtualMethod(MethodInfo source, MethodInfo destination) =>
        CLog.E("Hook", $"{source.Name} is not redirected to {destination.Name}");
}

/// <summary>Logs 1 where methods can be redirected, 9 where not.</summary>
public static class Hook
{
    public static void Test_Main()
    {
        MethodHooker.HookMethod(typeof(Target).GetMethod(nameof(Target.Add)), typeof(Target).GetMethod(nameof(Target.Minus)));
        CLog.E("Hook", "5 + 4 = " + new Target().Add(5, 4));
    }

    public sealed class Target
    {
        public int Add(int a, int b) => a + b;
        public int Minus(int a, int b) => a - b;
    }
}
