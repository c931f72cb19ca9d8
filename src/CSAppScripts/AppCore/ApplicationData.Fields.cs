/*
 * Holds the program's state as plain fields that other code and the scripts read and write by
 * name, along with the addresses of help pages. Instance fields get their first values when the
 * ApplicationData object is made, and _Init then overwrites some of them from stored preferences.
 * Static fields outlive that object, so Begin puts several of them back at a restart, and a first
 * value changed here must be changed there too. Contacts come from CSConfig while the object is
 * being made, so the configuration has to be readable by then.
 */
namespace CSAppScripts;

// Names are those that scripts and the service use. What no code reads belongs to the scripts, which keep it here by name.
public sealed partial class ApplicationData
{
    /// <summary>
    /// Null means not read yet: the isCanDragLesson getter then fills it from AppConfig, and Begin
    /// makes it null again.
    /// </summary>
    static bool? _isCanDragLesson;
    /// <summary>
    /// -1 is InstrumentType.none. Writing here directly lasts for this run; instrumentTypeInt also
    /// stores the number.
    /// </summary>
    int _instrumentType = -1;
    MaterialType _lessonType;
    AddPointsType _addPointsType;

    // The program
    public Appersion appType;
    public static bool UsingTestServer;
    /// <summary>
    /// _Init writes memory_size as text in whole GiB, rounded: 3.7 GiB gives "4".
    /// </summary>
    public string memory_size, app_down_url = "";
    public bool isShowAnniversary, isNeedPortrait, isTunerPortrait;
    public int aid_pad, testLuaAccess, isShowLocaleUnusual, sever_timedamping, keep_time;
    /// <summary>
    /// The first entry is the limit in use until one is stored, so the order matters.
    /// </summary>
    public static int[] appUseTimeArr = [10, 20, 30, 40];
    public static Action onStartRefreshCall;

    // The instrument
    public static bool isChangeInstrumentType;
    /// <summary>
    /// RestoreInstrument sets isNoInstrument from whether a choice is stored; choosing an
    /// instrument later leaves it as it is.
    /// </summary>
    public bool isNoInstrument = true, open_switch_instrument;
    public string instrument_type;
    /// <summary>-1 for not known, which counts as yes.</summary>
    public int hasRealInstrument = -1;
    public int[] guitarShowArr = [0, 1, 2, 4, 5], ukuShowArr = [0, 1, 2, 3, 4, 5], kalimbaShowArr = [0, 1, 4, 5];
    public List<int> homeShowList = [], instrumentsShowList = [];

    // Sound and microphone
    public static float audioDelayOffset = 0.1f;
    public float androidVolumeOffset = 15;
    /// <summary>Seconds; -1 for not measured.</summary>
    public float android_audio_delay = -1;
    /// <summary>
    /// The stored preference replaces isNeedSelfRecord in _Init; without one it is true.
    /// </summary>
    public bool isNeedSelfRecord = true, sfftValidOnly, sfftFlag = true;
    public string captureDeviceId, micphoneDeviceId;

    // The start-up answer
    public bool in_review, is_open_update = true, has_new_version, force_update;
    /// <summary>Results that did not reach the service are kept; it may switch that off.</summary>
    public bool isOpenUploadGameData = true;
    /// <summary>
    /// CSUpdatePanel compares new_version_code with the running version as text, so "1.2" and
    /// "1.2.0" count as different.
    /// </summary>
    public string index_file_url, map_file_url, new_asset_bundle_ver, assetbundle_url_prefix, new_version_code;
    public string ios_download_url, android_download_url, update_description, advertising_video_url;
    /// <summary>Whole numbers as texts.</summary>
    public string privacy_policy, service_agreement;
    public string default_notification_txt, update_notification_txt;

    // Lessons and games
    public bool isGameEnd, isChallenge, isChoiceSong = true, isShowEvaluation, isInitRecordTip,
        current_is_song_course, nsTestModeEnable, drumTestModeEnable;
    public string sceneSign = "", AddType = "1", lessonId, courseId, roomId, evaluating_json;
    public string drumGamePracticeVideoPath = "", drumDjembePracticeVideoPath = "";
    public int vflag, curPlayType, curSongListClassIndex = -1, curSongListIndex = -1, current_songlist_id = -1, ORG_MeiYu_Level;
    public LuaTable curTempSongListData;
    /// <summary>Whether the child's video may be recommended: -1 for not asked yet.</summary>
    public int isRecommendProduction = -1;
    /// <summary>
    /// isOpenReplayKit takes any number but 0 as yes.
    /// </summary>
    public int openReplayKit;
    public bool isRequestCameraPermission;

    // The user
    public bool new_user, use_NewLearningpath, isAttainStudyDuraton, isHomeVideoPlayed;
    public int isNewUser = 1, new_enlightenment;
    public float totalStudyDuration = 0.2f;

    // Place
    public float latitude, longitude;
    public bool locationGetOver;
    /// <summary>
    /// province starts as the text for a failed location, so it reads as a failure until a place is
    /// written.
    /// </summary>
    public string province = "定位失败", city = "", formatAddress = "";

    // Messages
    public int unreadNoticeCount, newMyClassCount, open_msg = 1;
    public long lastNoticeTime;
    public string lastNoticeContent = "";

    // Home page
    public string background_image, background_video, welcome_title, welcome_subtitle,
        welcome_button, welcome_button_value, welcome_bottom_text;
    /// <summary>
    /// Until assigned these are 0, which means Tutorial and not Hidden.
    /// </summary>
    public CardButtonType welcome_button_type, card1_type, card2_type;
    public int welcome_bottom_progress;
    public string card1_title, card1_desc, card1_button, card1_value, card2_title, card2_desc, card2_button, card2_value;
    public string bannerImg_gain_url, bannerTitle_gain, has_loginbanneradvert_url, logintipbanner_url, logintipstring, feedback_title;
    public string local_Advertising_video_path = StageEngine.Platform.PackagedFolder + "/video/beginvideo.mp4";

    // Pages and contacts
    public string help_url, about_url, problems_url, user_agreement_url, privacy_policy_url,
        invite_url = "", business_cooperation_url, app_download_qr;
    public string service_wechat_id, service_wechat_url, kefu_phonenum, kefu_servertime, kefu_wxnum;
    public string sales_wechat_id, sales_wechat_qrcode_url, sales_service_uid, sales_telphone;
    public int kefu_iscall;
    public string guitar_wechat_id = Contact("guitar_wechat_id");
    public string ukulele_wechat_id = Contact("ukulele_wechat_id");
    public string kalimba_wechat_id = Contact("kalimba_wechat_id");
    public string djembe_wechat_id = Contact("djembe_wechat_id");
    public string guitar_wechat_url = Contact("guitar_wechat_url");
    public string ukulele_wechat_url = Contact("ukulele_wechat_url");
    public string kalimba_wechat_url = Contact("ukulele_wechat_url");
    public string djembe_wechat_url = Contact("djembe_wechat_url");
    public string customer_service_wechat = Contact("customer_service_wechat"),
        customer_service_wechat_url = Contact("customer_service_wechat_url");

    /// <summary>
    /// Static because field initialisers may not call instance methods.
    /// </summary>
    static string Contact(string setting) => CSUtils.CSConfig.GetStr(setting);

    /// <summary>
    /// Built at each reading, so a changed WebHost counts at once. The caller appends the number:
    /// helpUrl + 2 ends in new_help.html?instrument_type=2.
    /// </summary>
    public static string cooperChannelUrl => Page("channel");
    public static string helpUrl => Page("new_help");
    public static string tunerHelpUrl => Page("tuner");
    public static string btHelpUrl => Page("bthelp");
    public static string btChargeUrl => Page("charge");
    public static string rewardUrl => Page("reward");

    /// <summary>The instrument's number follows.</summary>
    static string Page(string name) => $"{CSAdapter.CommParameterAdapter.WebHost}static/web/{name}.html?instrument_type=";
}
