using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>Hands a coupon that was won in a game to the scripts.</summary>
public sealed class CouponManager : Singleton<CouponManager>
{
    static LuaTable _CouponManagerTable;

    static CouponManager() => FrameLoop.Beginning += () => _CouponManagerTable = null;

    public static void Init(LuaTable tb) => _CouponManagerTable = tb ?? _CouponManagerTable;
    public static void SetOnBackSceneCall(params object[] parameters) =>
        _CouponManagerTable?.Function("SetOnBackSceneCall")?.Run((object)parameters);
}
