/*
 * Sets up and keeps the state of the running program. _Init restores the calibrated sound delay,
 * works out the edition and then the instrument, which has to come after the edition because its
 * default depends on it. Setters for instrument, delay, self-recording and the current time limit
 * write to Preferences at once, so the next start finds them, while lesson type, points type and
 * the drag switch last for this run. At FrameLoop.Beginning the static handler releases the
 * present object and Begin resets statics.
 */
using com.quorble.Audio;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

public enum Appersion
{
    StandardEdition = 0, ResellerEdition = 1, TeachingEdition = 2, InstitutionEdition = 3, InstitutionPreschoolEdition = 4,
    InstitutionLivePC = 10000, Harvoke = 5, Plumvey = 6,
}

/// <summary>
/// The numbers are stored in Preferences and cast back, so renumbering changes what an earlier
/// choice means. instrumentTypeString hands out the names.
/// </summary>
public enum InstrumentType
{
    none = -1,
    guitar = 0,
    ukulele = 1,
    kalimba = 2,
    djembe = 3,
    piano = 4,
    music_basis = 5,
    harmonica = 6,
    enlightenment = 7,
}
public enum AddPointsType { None = 0, MusicalInstruments = 1 }
public enum CardButtonType { Hidden = -1, Tutorial = 0, Parenting = 1, Advance = 2, Scores = 3, Web = 4, Goods = 5 }
/// <summary>What a lesson consists of, 0 to 18. Only the ends of the range have names.</summary>
public enum MaterialType { e00_None = 0, e07_ZuoYe = 7, e12_ZuoYe2 = 12, e18_YinYueShow4 = 18 }

/// <summary>
/// The state of the whole program: its edition, the instrument, what the service said at the start, and what was calibrated.
/// </summary>
public sealed partial class ApplicationData : Singleton<ApplicationData>
{
    const string InstrumentKey = "InstrumentType", DelayKey = "android_audio_delay_new",
        SelfRecordKey = "android_audio_self_record", UseTimeKey = "AppUseTime";
    /// <summary>
    /// Must be lower case, since EditionOf lowers the identifier before comparing.
    /// </summary>
    const string StandardId = "com.quorble.zentari";
    const float LongestDelay = 2, SlowTabletDelay = 0.3f;

    /// <summary>Further package identifiers and their editions; every other program is the institutions' one.</summary>
    static readonly (string Setting, Appersion Edition)[] editions =
    [
        ("appId_reseller", Appersion.ResellerEdition), ("appId_teaching", Appersion.TeachingEdition), ("appId_plumvey", Appersion.Plumvey),
        ("appId_harvoke", Appersion.Harvoke), ("appId_harvoke2", Appersion.Harvoke),
    ];

    /// <summary>
    /// Subscribed when the class is first used; a Beginning raised before that does not reach it,
    /// and the initial values stand.
    /// </summary>
    static ApplicationData() => FrameLoop.Beginning += () =>
    {
        current?._Release();
        current = null;
        Begin();
    };

    static ApplicationData current;

    /// <summary>Counts more than the package identifier; named before the start.</summary>
    public static Appersion? GivenEdition { get; set; }

    static void Begin()
    {
        // An edition named before this point is lost, so it has to be named between Beginning and
        // _Init.
        GivenEdition = null;
        audioDelayOffset = 0.1f;
        UsingTestServer = isChangeInstrumentType = false;
        _isCanDragLesson = null;
        appUseTimeArr = [10, 20, 30, 40];
    }

    public override void _Init()
    {
        current = this;
        // The key's presence decides; its value is not read.
        in_review = !Preferences.Has("already_review");
        RestoreDelay();
        isNeedSelfRecord = Preferences.GetInt(SelfRecordKey, 1) == 1;
        appType = GivenEdition ?? EditionOf(Platform.AppId);
        RestoreInstrument();

        long memory = NativeBridgeHelper.getTotalRAM(true);
        memory_size = (memory / 1073741824.0).ToString("0", System.Globalization.CultureInfo.InvariantCulture);
        Platform.Log(LogKind.Log, $"memory_size {memory} {memory_size}");
    }

    /// <summary>
    /// A stored delay of 2 seconds or more is deleted and counts as not measured: 1.4 goes to
    /// AudioProcess, 2.0 leaves -1. Where isSEEWOTC02A holds, 0.3 replaces the stored number.
    /// </summary>
    void RestoreDelay()
    {
        android_audio_delay = -1;
        if (!Preferences.Has(DelayKey)) return;
        android_audio_delay = NativeBridgeHelper.Instance.isSEEWOTC02A() ? SlowTabletDelay : Preferences.GetFloat(DelayKey);
        if (android_audio_delay < LongestDelay) AudioProcess.setAudioDelay(android_audio_delay);
        else clearAudioDelayTime();
    }

    /// <summary>
    /// The standard identifier matches as a prefix, so com.quorble.zentari.pad is the standard
    /// edition too; the listed ones must match whole, whatever the case. Null or blank ends as
    /// InstitutionEdition.
    /// </summary>
    static Appersion EditionOf(string appId)
    {
        string id = (appId ?? "").Trim().ToLowerInvariant();
        if (id.StartsWith(StandardId, StringComparison.Ordinal)) return Appersion.StandardEdition;
        foreach ((string setting, Appersion edition) in editions)
            if (id != "" && CSConfig.GetStr(setting).ToLowerInvariant() == id) return edition;
        return Appersion.InstitutionEdition;
    }

    /// <summary>
    /// A stored number goes straight into the field. Otherwise an edition other than the standard
    /// one gets music_basis through the property, which stores it, so isNoInstrument is true in
    /// this run and false from the next start. The standard edition stays at -1.
    /// </summary>
    void RestoreInstrument()
    {
        isNoInstrument = !Preferences.Has(InstrumentKey);
        if (!isNoInstrument) _instrumentType = Preferences.GetInt(InstrumentKey);
        else if (appType != Appersion.StandardEdition) instrumentType = InstrumentType.music_basis;
    }

    // Instrument and lesson

    public int instrumentTypeInt
    {
        get => _instrumentType;
        set
        {
            _instrumentType = value;
            Preferences.Set(InstrumentKey, value);
        }
    }

    /// <summary>
    /// The cast checks nothing: 9 is kept, and instrumentTypeString then gives "9".
    /// </summary>
    public InstrumentType instrumentType { get => (InstrumentType)_instrumentType; set => instrumentTypeInt = (int)value; }
    /// <summary>For one screen: at the next start the child has its own again.</summary>
    public void Lend(InstrumentType instrument) => _instrumentType = (int)instrument;
    public string instrumentTypeString => instrumentType.ToString();
    public static bool isGuitar => Instance.instrumentType == InstrumentType.guitar;
    /// <summary>The open strings as notes, first string first.</summary>
    public static int[] GetGuitarTune() => isGuitar ? [64, 59, 55, 50, 45, 40] : [69, 64, 60, 67];

    public void SetLessonType(int type) => _lessonType = (MaterialType)type;
    public void SetLessonType(MaterialType type) => _lessonType = type;
    public MaterialType GetLessonType() => _lessonType;
    public void SetAddPointsType(int type) => _addPointsType = (AddPointsType)type;
    public void SetAddPointsType(AddPointsType type) => _addPointsType = type;
    public AddPointsType GetAddPointsType() => _addPointsType;

    public static bool isCanDragLesson
    {
        // Reads the configuration once; afterwards the kept value counts, until the setter or
        // Begin changes it.
        get => _isCanDragLesson ??= AppConfig.GetBool("isCanDragLesson");
        set
        {
            _isCanDragLesson = value;
            CLog.i("ApplicationData", $"设置...是否能拖拽课程.......{value}");
        }
    }

    public bool isOpenReplayKit => openReplayKit != 0;

    // Sound

    /// <summary>Seconds between a sound's start and the moment it is heard.</summary>
    public void saveAudioDelayTime(float time)
    {
        // Takes effect at once and without a limit: 2.5 is used in this run, though RestoreDelay
        // normally drops it at the next start.
        android_audio_delay = time;
        AudioProcess.setAudioDelay(time);
        Preferences.Set(DelayKey, time);
    }

    public void clearAudioDelayTime()
    {
        android_audio_delay = -1;
        Preferences.Delete(DelayKey);
    }

    public void savaAudioRecordStatus(bool isNeedSelfRecord)
    {
        this.isNeedSelfRecord = isNeedSelfRecord;
        Preferences.Set(SelfRecordKey, isNeedSelfRecord ? 1 : 0);
    }

    // Time limits

    public static void setAppUseTime(int[] timesArr) => appUseTimeArr = [.. timesArr];
    /// <summary>
    /// Without a stored choice the first entry counts, 10 by default, so the list must not be
    /// empty.
    /// </summary>
    public static int getCurAppUseTime() => Preferences.Has(UseTimeKey) ? Preferences.GetInt(UseTimeKey) : appUseTimeArr[0];
    public static void setCurAppUseTime(int time) => Preferences.Set(UseTimeKey, time);
}
