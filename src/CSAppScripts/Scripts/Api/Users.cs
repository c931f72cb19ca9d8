using StgComm;

namespace CSAppScripts.ScriptApi;

public static class Users
{
    public static bool isLogin() => UserHelper.Instance.isLogin;
    public static string name() => UserHelper.Instance.getUserName;
    public static string phone() => UserHelper.Instance.getSavedPhone;
    /// <summary>Never in the place of a sign-in that is on its way.</summary>
    public static void signInForTrial()
    {
        if (!SignIn.IsOnItsWay) SignIn.SendTrial(null);
    }

    public static void logOut() => UserHelper.Instance.LogOut();
    public static void cancelSignIn() => SignIn.Cancel();
    /// <summary>The function gets whether it worked, and a message when it did not.</summary>
    public static void signIn(string phone, string code, LuaFunction answered) =>
        SignIn.Send(phone, code, (isSuccess, message) => answered?.Run(isSuccess, message));
}
