/*
 * Keeps the current user's record and login state in memory, and copies them to the preferences,
 * with the token apart in the secret store. At start _Init moves an old token over and then
 * restores the saved login, if there is one. SetLoginData and LogOut change the state later and
 * raise the login event, and LoseLogin wraps LogOut to remember whose login ended. The getters for
 * uid, token, zone and phone depend on the login flag, because the record itself stays in memory
 * after a logout.
 */
using System.Globalization;
using System.Reflection;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>Who is logged in, kept over restarts.</summary>
public sealed class UserHelper : Singleton<UserHelper>
{
    const string tag = "UserHelper";
    const string SoundKey = "SOUND-KEY", ConflictKey = "connect_conflict_flag";

    /// <summary>What a guest reads whose result or film needs an account.</summary>
    public const string SignInFirst = "请登录。。";

    /// <summary>
    /// Each key is its own constant's name, so renaming a constant also renames the saved entry,
    /// and what is on the device under the old name is no longer found.
    /// </summary>
    public const string
        KEY_IS_LOGGEDIN = nameof(KEY_IS_LOGGEDIN), KEY_UID = nameof(KEY_UID), KEY_AID_PAD = nameof(KEY_AID_PAD),
        KEY_AID_PC = nameof(KEY_AID_PC), KEY_LEVEL = nameof(KEY_LEVEL), KEY_TOKEN = nameof(KEY_TOKEN),
        KEY_ZONE = nameof(KEY_ZONE), KEY_TELPHONE = nameof(KEY_TELPHONE), KEY_NICKNAME = nameof(KEY_NICKNAME),
        KEY_AVATAR = nameof(KEY_AVATAR), KEY_SEX = nameof(KEY_SEX), KEY_SEXINT = nameof(KEY_SEXINT),
        KEY_BIRTHDAY = nameof(KEY_BIRTHDAY), KEY_USERDATA = nameof(KEY_USERDATA), KEY_AGE = nameof(KEY_AGE),
        KEY_LOCATION = nameof(KEY_LOCATION), KEY_IDENTITY = nameof(KEY_IDENTITY), KEY_GRADE = nameof(KEY_GRADE),
        KEY_LGRADE = nameof(KEY_LGRADE), KEY_GRADE_NAME = nameof(KEY_GRADE_NAME), KEY_CLASS = nameof(KEY_CLASS),
        KEY_CLASS_NAME = nameof(KEY_CLASS_NAME), KEY_SCHOOL = nameof(KEY_SCHOOL), KEY_SCHOOL_ID = nameof(KEY_SCHOOL_ID),
        KEY_INVITER = nameof(KEY_INVITER), KEY_AID = nameof(KEY_AID), KEY_INSTITUTIONS_ID = nameof(KEY_INSTITUTIONS_ID),
        KEY_WECHAT = nameof(KEY_WECHAT), KEY_VENDERNAME = nameof(KEY_VENDERNAME), KEY_NEW_REG = nameof(KEY_NEW_REG),
        KEY_GUEST = nameof(KEY_GUEST), KEY_LOGINTYPE = nameof(KEY_LOGINTYPE), KEY_isBindPhone = nameof(KEY_isBindPhone);

    /// <summary>Preference key and member of the record. Numbers and texts keep their kinds.</summary>
    static readonly (string Key, FieldInfo Field)[] stored =
    [
        .. new (string Key, string Field)[]
        {
            (KEY_AID_PAD, nameof(UserData.aid_pad)), (KEY_AID_PC, nameof(UserData.aid_pc)),
            (KEY_LEVEL, nameof(UserData.level)), (KEY_LGRADE, nameof(UserData.grade)),
            (KEY_AID, nameof(UserData.aid)), (KEY_ZONE, nameof(UserData.zone)),
            (KEY_TELPHONE, nameof(UserData.telphone)), (KEY_USERDATA, nameof(UserData.userdatajson)),
            (KEY_AVATAR, nameof(UserData.avatar_url)), (KEY_NICKNAME, nameof(UserData.nickname)),
            (KEY_SEX, nameof(UserData.sex)), (KEY_BIRTHDAY, nameof(UserData.birthday)),
            (KEY_AGE, nameof(UserData.age)), (KEY_LOCATION, nameof(UserData.location)),
            (KEY_GRADE_NAME, nameof(UserData.grade_name)), (KEY_CLASS_NAME, nameof(UserData.class_name)),
            (KEY_GRADE, nameof(UserData.grade_id)), (KEY_CLASS, nameof(UserData.class_id)),
            (KEY_SCHOOL, nameof(UserData.school)), (KEY_INVITER, nameof(UserData.inviter)),
            (KEY_SCHOOL_ID, nameof(UserData.school_id)), (KEY_IDENTITY, nameof(UserData.identity)),
            (KEY_SEXINT, nameof(UserData.sex_int)), (KEY_INSTITUTIONS_ID, nameof(UserData.institutions_id)),
            (KEY_WECHAT, nameof(UserData.wechat_account)), (KEY_VENDERNAME, nameof(UserData.vendername)),
            (KEY_NEW_REG, nameof(UserData.new_reg)), (KEY_GUEST, nameof(UserData.guest)),
            (KEY_LOGINTYPE, nameof(UserData.userLoginType)),
        }.Select(s => (s.Key, typeof(UserData).GetField(s.Field))),
    ];

    /// <summary>
    /// Set by _Init, so that the handler below can release the instance without creating one.
    /// </summary>
    static UserHelper current;
    static UserHelper() => FrameLoop.Beginning += () => current?._Release();

    public UserData myUserData { get; private set; } = new();
    /// <summary>
    /// Whose login the service has ended, until somebody signs in or out. What the
    /// child does meanwhile is still that account's.
    /// </summary>
    public UserData LostLogin { get; private set; }
    public bool _isLogin { get; private set; }
    bool _isBindPhone;

    public bool isLogin => _isLogin;
    /// <summary>
    /// The setter changes the flag alone: it saves nothing and raises no login event. SetLoginData
    /// and LogOut do the whole change.
    /// </summary>
    public bool isLoggedIn
    {
        get => _isLogin;
        set
        {
            Platform.Note("设置登录状态=" + value);
            _isLogin = value;
        }
    }

    public bool isBindPhone
    {
        get => _isBindPhone;
        set
        {
            _isBindPhone = value;
            CSCommParameter.onLuaManager_StackLog?.Invoke(tag, $"设置是否绑定手机...{value}", false);
            Platform.Log(LogKind.Log, "设置是否绑定手机....." + value);
        }
    }

    /// <summary>
    /// 0 while logged out, even though the record may still hold the last user's number.
    /// </summary>
    public int uid => _isLogin ? myUserData.uid : 0;
    public string UID => uid.ToString(CultureInfo.InvariantCulture);
    public string TOKEN => _isLogin ? myUserData.token : CommParameter.guestToken;
    public string Zone => _isLogin ? myUserData.zone ?? "" : "";
    public string TELPHONE => _isLogin ? myUserData.telphone ?? "" : "";
    /// <summary>
    /// aid_pad decides for all three numbers. With aid_pad 0, aid 7 and uid 42, each of them gives
    /// 42; with aid_pad 9, AID gives 7. They don't look at the login flag.
    /// </summary>
    public int AID => myUserData.aid_pad != 0 ? myUserData.aid : myUserData.uid;
    public int AID_PAD => myUserData.aid_pad != 0 ? myUserData.aid_pad : myUserData.uid;
    public int AID_PC => myUserData.aid_pad != 0 ? myUserData.aid_pc : myUserData.uid;
    /// <summary>
    /// Never null, unlike GetName, which hands out the nickname as it is.
    /// </summary>
    public string getUserName => myUserData.nickname ?? "";
    public string GetName => myUserData.nickname;
    public string getUserAvatar => myUserData.avatar_url;
    public string getInstitutions_id => myUserData.institutions_id;
    /// <summary>Also when logged out.</summary>
    public string getSavedPhone => Preferences.GetText(KEY_TELPHONE);

    public override void _Init()
    {
        current = this;
        // Asked anew at each use, so the number follows logins and logouts; it is empty while
        // nobody is logged in.
        Secrets.OwnNumber = () => TELPHONE;
        // Must come before Restore, which looks for the token only in the secret store.
        MoveOldToken();
        if (Preferences.Has(KEY_IS_LOGGEDIN)) Restore();
        // The sound counts as on until something else has been saved.
        if (!Preferences.Has(SoundKey)) Preferences.Set(SoundKey, 1);
        CommParameter.onNativeBridgeHelper_SetEaseMobSound?.Invoke(Preferences.GetInt(SoundKey) == 1);
    }

    // Earlier versions kept the token where every program of the user can read it.
    static void MoveOldToken()
    {
        if (!Preferences.Has(KEY_TOKEN)) return;
        // Stored in the new place before the old entry goes, so a failure here leaves the token
        // where it was.
        SecretStore.Set(KEY_TOKEN, Preferences.GetText(KEY_TOKEN));
        Preferences.Delete(KEY_TOKEN);
        Preferences.Save();
    }

    void Restore()
    {
        string token = SecretStore.Get(KEY_TOKEN);
        // Damaged bytes would go into the header of every request and make it fail.
        if (!token.All(letter => letter is >= ' ' and <= '~')) token = "";
        string uid = Preferences.GetText(KEY_UID);
        // Checked before the record is touched: without a token or a whole number as uid, the user
        // stays logged out and the record keeps its defaults. A sign is accepted, as in -5, but
        // spaces or separators are not.
        if (token == "" || !int.TryParse(uid, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int savedUid)) return;
        // The field's type chooses how the preference is read. Only int and string members may be
        // in the table; a float would be given a text here, and SetValue would throw.
        foreach ((string key, FieldInfo field) in stored)
            field.SetValue(myUserData, field.FieldType == typeof(int) ? Preferences.GetInt(key) : Preferences.GetText(key));
        (myUserData.uid, myUserData.token) = (savedUid, token);
        // Set before the login event, so that its handlers find the whole state in place.
        isBindPhone = Preferences.GetInt(KEY_isBindPhone) == 1;
        isLoggedIn = true;
        CommParameter.onLoginEvent?.Invoke(true, myUserData);
        Platform.Log(LogKind.Log, "当前用户UID:" + savedUid);
    }

    public void SetLoginData(UserData userData, bool saveLocal)
    {
        // The flag and the record must both be set before Keep, since Save writes UID, which reads
        // them and gives 0 while logged out.
        isLoggedIn = true;
        myUserData = userData;
        LostLogin = null;
        CMutlReq.Clear();
        // When false, the preferences and the secret store stay as they were, so the next start
        // restores whatever login they hold.
        if (saveLocal) Keep();
        CommParameter.onLoginEvent?.Invoke(true, userData);
        APIRequest.resetNativeHeaders();
    }

    /// <summary>On a full disk the login counts until the program ends, and the one before stays on the device.</summary>
    void Keep()
    {
        // Only disk and access errors are caught. Anything else leaves SetLoginData before the
        // login event is raised.
        try { Save(); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { CLog.Ee(tag, "The login can't be kept", e); }
    }

    void Save()
    {
        // First, since only this may fail.
        SecretStore.Set(KEY_TOKEN, myUserData.token);
        Preferences.Set(KEY_IS_LOGGEDIN, 1);
        Preferences.Set(KEY_UID, UID);
        foreach ((string key, FieldInfo field) in stored)
        {
            // The service's JSON can carry the token as well, which would put it back into the
            // preferences.
            if (key == KEY_USERDATA) Preferences.Set(key, WithoutToken(myUserData.userdatajson));
            else if (field.GetValue(myUserData) is int number) Preferences.Set(key, number);
            else Preferences.Set(key, (string)field.GetValue(myUserData) ?? "");
        }
        // A conflict noted for an earlier login must not end this one in checkEmchatConflict.
        Preferences.Set(ConflictKey, 0);
        Preferences.Set(KEY_isBindPhone, isBindPhone ? 1 : 0);
        Preferences.Save();
    }

    /// <summary>
    /// Removes the top-level token member: {"token":"x","uid":7} becomes {"uid":7}. Text that isn't
    /// a JSON object comes back unchanged, and null as an empty text.
    /// </summary>
    static string WithoutToken(string json)
    {
        if (JsonReading.Parse(json) is not JsonObject user) return json ?? "";
        user.Remove("token");
        return user.ToJsonString();
    }

    public void LogOut()
    {
        Platform.Note("退出账号.....");
        CSCommParameter.onLuaManager_StackLog?.Invoke("", "退出账号", true);
        isLoggedIn = false;
        isBindPhone = false;
        LostLogin = null;
        CMutlReq.Clear();
        // Restore needs both this entry and the token, so the loss of either is enough to start
        // logged out. The other entries stay, which is why getSavedPhone still has a number.
        Preferences.Delete(KEY_IS_LOGGEDIN);
        Preferences.Save();
        // On a full disk the preferences still say that somebody is signed in.
        SecretStore.Delete(KEY_TOKEN);
        CommParameter.onLoginEvent?.Invoke(false, null);
    }

    /// <summary>The service has ended the login.</summary>
    public void LoseLogin()
    {
        // Read before LogOut, which clears the flag and LostLogin. When the service reports the
        // end twice, the second call finds nobody logged in and keeps the user from the first.
        UserData lost = isLogin ? myUserData : LostLogin;
        LogOut();
        // Only after LogOut, or it would be cleared again.
        LostLogin = lost;
    }

    /// <summary>
    /// Writes just the picture and nickname, for when these change within a login; the other
    /// entries and the token aren't touched.
    /// </summary>
    public void reSaveUserData()
    {
        Preferences.Set(KEY_AVATAR, myUserData.avatar_url ?? "");
        Preferences.Set(KEY_NICKNAME, myUserData.nickname ?? "");
        Preferences.Save();
    }

    /// <summary>Whether the messaging service saw this account log in elsewhere; that ends the login here.</summary>
    public bool checkEmchatConflict()
    {
        int flag = Preferences.GetInt(ConflictKey);
        Platform.Log(LogKind.Log, "登录冲突标志为__________________" + flag);
        // Only 1 means a conflict. The flag stays until Save writes 0, so further calls also
        // return true until a login is saved.
        if (flag != 1) return false;
        // Without this entry _Init skips Restore at the next start. No login event is raised here;
        // the caller learns of the end from the result.
        Preferences.Delete(KEY_IS_LOGGEDIN);
        isLoggedIn = false;
        isBindPhone = false;
        return true;
    }
}
