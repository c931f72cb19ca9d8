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

    public const string KEY_IS_LOGGEDIN =
        nameof(KEY_IS_LOGGEDIN), KEY_UID = nameof(KEY_UID), KEY_TOKEN = nameof(KEY_TOKEN), KEY_TELPHONE = nameof(KEY_TELPHONE),
        KEY_NICKNAME = nameof(KEY_NICKNAME), KEY_AVATAR = nameof(KEY_AVATAR), KEY_USERDATA = nameof(KEY_USERDATA), KEY_isBindPhone = nameof(KEY_isBindPhone);

    /// <summary>Preference key and member of the record. Numbers and texts keep their kinds.</summary>
    static readonly (string Key, FieldInfo Field)[] stored =
    [
        .. new (string Key, string Field)[]
        {
            ("KEY_AID_PAD", "aid_pad"), ("KEY_AID_PC", "aid_pc"), ("KEY_LEVEL", "level"), ("KEY_LGRADE", "grade"), ("KEY_AID", "aid"), ("KEY_ZONE", "zone"),
            (KEY_TELPHONE, "telphone"), (KEY_USERDATA, "userdatajson"), (KEY_AVATAR, "avatar_url"), (KEY_NICKNAME, "nickname"), ("KEY_SEX", "sex"),
            ("KEY_BIRTHDAY", "birthday"), ("KEY_AGE", "age"), ("KEY_LOCATION", "location"), ("KEY_GRADE_NAME", "grade_name"), ("KEY_CLASS_NAME", "class_name"),
            ("KEY_GRADE", "grade_id"), ("KEY_CLASS", "class_id"), ("KEY_SCHOOL", "school"), ("KEY_INVITER", "inviter"), ("KEY_SCHOOL_ID", "school_id"),
            ("KEY_IDENTITY", "identity"), ("KEY_SEXINT", "sex_int"), ("KEY_INSTITUTIONS_ID", "institutions_id"), ("KEY_WECHAT", "wechat_account"),
            ("KEY_VENDERNAME", "vendername"), ("KEY_NEW_REG", "new_reg"), ("KEY_GUEST", "guest"), ("KEY_LOGINTYPE", "userLoginType"),
        }.Select(s => (s.Key, typeof(UserData).GetField(s.Field))),
    ];

    static UserHelper current;
    static UserHelper() => FrameLoop.Beginning += () => current?._Release();

    public UserData myUserData { get; private set; } = new();
    public bool _isLogin { get; private set; }
    bool _isBindPhone;

    public bool isLogin => _isLogin;
    public bool isLoggedIn
    {
        get => _isLogin;
        set
        {
            Platform.Log(LogKind.Log, "设置登录状态=" + value);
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

    public int uid => _isLogin ? myUserData.uid : 0;
    public string UID => uid.ToString(CultureInfo.InvariantCulture);
    public string TOKEN => _isLogin ? myUserData.token : CommParameter.guestToken;
    public string Zone => _isLogin ? myUserData.zone ?? "" : "";
    public string TELPHONE => _isLogin ? myUserData.telphone ?? "" : "";
    public int AID => myUserData.aid_pad != 0 ? myUserData.aid : myUserData.uid;
    public int AID_PAD => myUserData.aid_pad != 0 ? myUserData.aid_pad : myUserData.uid;
    public int AID_PC => myUserData.aid_pad != 0 ? myUserData.aid_pc : myUserData.uid;
    public string getUserName => myUserData.nickname ?? "";
    public string GetName => myUserData.nickname;
    public string getUserAvatar => myUserData.avatar_url;
    public string getInstitutions_id => myUserData.institutions_id;
    /// <summary>Also when logged out.</summary>
    public string getSavedPhone => Preferences.GetText(KEY_TELPHONE);

    public override void _Init()
    {
        current = this;
        MoveOldToken();
        if (Preferences.Has(KEY_IS_LOGGEDIN)) Restore();
        if (!Preferences.Has(SoundKey)) Preferences.Set(SoundKey, 1);
        CommParameter.onNativeBridgeHelper_SetEaseMobSound?.Invoke(Preferences.GetInt(SoundKey) == 1);
    }

    // Earlier versions kept the token where every program of the user can read it.
    static void MoveOldToken()
    {
        if (!Preferences.Has(KEY_TOKEN)) return;
        SecretStore.Set(KEY_TOKEN, Preferences.GetText(KEY_TOKEN));
        Preferences.Delete(KEY_TOKEN);
        Preferences.Save();
    }

    void Restore()
    {
        string token = SecretStore.Get(KEY_TOKEN);
        // Damaged bytes would go into the header of every request and make it fail.
        if (!token.All(letter => letter is >= ' ' and <= '~')) token = "";
        if (token == "" || !int.TryParse(Preferences.GetText(KEY_UID), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int savedUid)) return;
        foreach ((string key, FieldInfo field) in stored)
            field.SetValue(myUserData, field.FieldType == typeof(int) ? Preferences.GetInt(key) : Preferences.GetText(key));
        (myUserData.uid, myUserData.token) = (savedUid, token);
        isBindPhone = Preferences.GetInt(KEY_isBindPhone) == 1;
        isLoggedIn = true;
        CommParameter.onLoginEvent?.Invoke(true, myUserData);
        Platform.Log(LogKind.Log, "当前用户UID:" + savedUid);
    }

    public void SetLoginData(UserData userData, bool saveLocal)
    {
        isLoggedIn = true;
        myUserData = userData;
        CMutlReq.Clear();
        if (saveLocal) Save();
        CommParameter.onLoginEvent?.Invoke(true, userData);
        APIRequest.resetNativeHeaders();
    }

    void Save()
    {
        Preferences.Set(KEY_IS_LOGGEDIN, 1);
        Preferences.Set(KEY_UID, UID);
        SecretStore.Set(KEY_TOKEN, myUserData.token);
        foreach ((string key, FieldInfo field) in stored)
        {
            if (key == KEY_USERDATA) Preferences.Set(key, WithoutToken(myUserData.userdatajson));
            else if (field.GetValue(myUserData) is int number) Preferences.Set(key, number);
            else Preferences.Set(key, (string)field.GetValue(myUserData) ?? "");
        }
        Preferences.Set(ConflictKey, 0);
        Preferences.Set(KEY_isBindPhone, isBindPhone ? 1 : 0);
        Preferences.Save();
    }

    static string WithoutToken(string json)
    {
        if (JsonReading.Parse(json) is not JsonObject user) return json ?? "";
        user.Remove("token");
        return user.ToJsonString();
    }

    public void LogOut()
    {
        Platform.Log(LogKind.Log, "退出账号.....");
        CSCommParameter.onLuaManager_StackLog?.Invoke("", "退出账号", true);
        isLoggedIn = false;
        isBindPhone = false;
        CMutlReq.Clear();
        Preferences.Delete(KEY_IS_LOGGEDIN);
        Preferences.Save();
        CommParameter.onLoginEvent?.Invoke(false, null);
    }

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
        if (flag != 1) return false;
        Preferences.Delete(KEY_IS_LOGGEDIN);
        isLoggedIn = false;
        isBindPhone = false;
        return true;
    }
}
