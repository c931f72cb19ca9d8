/*
 * Holds a user's record in plain members, many of which UserHelper copies to and from the
 * preferences. It finds those by name through reflection, as public fields: one turned into a
 * property would no longer be found.
 */
namespace StgComm;

/// <summary>A user as the service describes one.</summary>
public sealed class UserData
{
    public string userdatajson;
    public float my_yinfubi;
    public int _uid;
    /// <summary>
    /// Notes each value it is given; writing _uid directly changes the same number without the
    /// note.
    /// </summary>
    public int uid
    {
        get => _uid;
        set
        {
            _uid = value;
            StageEngine.Platform.Note("设置用户uuid....." + value);
        }
    }

    /// <summary>
    /// UserHelper uses aid and aid_pc only while aid_pad isn't 0.
    /// </summary>
    public int aid, aid_pad, aid_pc, level, grade;
    public string id, token;
    public int grade_id;
    public string grade_name = "未选择";
    public int class_id;
    public string class_name = "未选择";
    public string username, nickname, avatar_url, portrait_url, birthday, age, location;
    public int identity;
    public string sex, school;
    public int school_id, sex_int;
    public string zone, telphone;
    public string inviter = "", institutions_id = "";
    public float todayStudyTotalTime;
    public bool needsetinfo;
    public string autograph_url, desc, vendername;
    public int new_reg, guest, study_duration, played_beats;
    public bool nickname_changed = true;
    public string voiceUrl_A, voiceUrl_B, voiceUrl_C, voiceUrl_D, voiceUrl_E, voiceUrl_F;
    public string wechat_id, wechat_qrcode_url, has_help_wechat;
    public int hometown;
    public string wechat_account;
    public bool practice_notify;
    public int userLoginType;
}
