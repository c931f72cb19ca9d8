using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace com.quorble.Tuner;

/// <summary>The tuner for guitar and ukulele that other screens open over themselves.</summary>
public sealed partial class TunerScene : TunerScreen
{
    const string Standard = "标准调弦";

    static readonly Dictionary<string, string> sayings = new()
    {
        ["guide"] = "跟着我，\n一根一根来！",
        ["any"] = "随便弹一根弦，\n我来听！",
        ["high"] = "音太高啦，\n把琴弦松一点。",
        ["low"] = "音太低啦，\n把琴弦拧紧一点。",
        ["confirm"] = "对了！\n再弹一次。",
        ["correct"] = "调准了，真棒！",
    };

    /// <summary>Set by whoever opens it: "guitar", or anything else for the ukulele.</summary>
    public static string instrument_type;
    public static bool alone;

    static TunerScene() => FrameLoop.Beginning += () => (instrument_type, alone) = ("guitar", false);

    [TemplateField] TunerLand tuner;
    [TemplateField] Text titleText;
    [TemplateField] SceneObject guitarBackground;

    bool lastIsPortrait;
    List<TunerInfo> guitarSpecialTunerList, ukuleleSpecialTunerList, tunings;

    protected override TunerView Tuner => tuner;
    protected override string PageName => "调音器页";
    protected override string InstrumentName => instrument_type;
    protected override bool IsAlone => alone;

    /// <summary>The tuner of this edition, over another screen.</summary>
    /// <param name="instrument">Without one that of the course.</param>
    public static SceneObject Open(Transform parent, string instrument = null)
    {
        instrument_type = instrument ?? ApplicationData.Instance.instrumentTypeString;
        return MainAssetsManager.LittleGame.LoadGo(TunerView.Templates + TemplateName, parent);
    }

    public static string TemplateName =>
        ApplicationData.Instance.appType == Appersion.StandardEdition ? "PelloranTunerScene" : "VADUzaruVover";

    protected override void OnCreated()
    {
        lastIsPortrait = ScreenResolution.isPortrait;
        ScreenRecorder.Pause();
        CLog.E(nameof(TunerScene),
            $"打开调音器....instrument_type={instrument_type}...instrument={(instrument_type == "guitar" ? 0 : 1)}...alone={alone}");
        initSpecialTuner();
        base.OnCreated();
        setInstrument(instrument_type == "guitar" ? 0 : 1);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        ScreenRecorder.Resume();
        ScreenResolution.setOrientation(lastIsPortrait);
        alone = false;
        if (ApplicationData.Instance.isTunerPortrait) UtilTools.ShowStatusBar();
        ApplicationData.Instance.isTunerPortrait = false;
    }

    protected override void Leave() => Destroy(Object);

    protected override void SetUp()
    {
        if (alone) tuner.playGuide();
        else Say("any");
    }

    public void initSpecialTuner()
    {
        guitarSpecialTunerList = getSpecialTunerInfo(Stored("guitarTunerJson", DefaultGuitarTunerJson));
        ukuleleSpecialTunerList = getSpecialTunerInfo(Stored("ukuleleTunerJson", DefaultUkuleleTunerJson));
    }

    public void updateSpecialTunerDorpdownList(int instrumentType)
    {
        tunings = instrumentType == 1 ? ukuleleSpecialTunerList : guitarSpecialTunerList;
        dropdown.Options.Clear();
        dropdown.Options.AddRange(tunings.Count > 0 ? tunings.Select(tuning => tuning.name) : [Standard]);
        dropdown.ShowChoice();
    }

    /// <param name="instrumentType">0 for the guitar, 1 for the ukulele.</param>
    public void setInstrument(int instrumentType)
    {
        updateSpecialTunerDorpdownList(instrumentType);
        if (instrumentType is not (0 or 1)) return;
        bool isGuitar = instrumentType == 0;
        guitarBackground.Active = isGuitar;
        titleText.Value = isGuitar ? "吉他调音器" : "尤克里里调音器";
        tuner.setInstument(instrumentType);
    }

    static string Stored(string key, string usual) => Preferences.GetText(key, "") is { Length: > 0 } own ? own : usual;

    /// <summary>A list of tunings; those without notes are left out.</summary>
    public static List<TunerInfo> getSpecialTunerInfo(string json) =>
        [.. JsonReading.Parse(json).Items().Where(item => item.At("keys") is JsonArray && item.At("values") is JsonArray)
            .Select(ReadTuning)];

    static TunerInfo ReadTuning(JsonNode item)
    {
        int[] values = [.. item.At("values").Items().Select(value => value.AsInt())];
        return new()
        {
            name = item.Text("name"),
            keys = [.. item.At("keys").Items().Select(key => key.AsText())],
            values = values,
            freArr = [.. values.Select(PitchUtil.getFreNew)]
        };
    }

    protected override void Choose(int value)
    {
        tuner.setSpecialTunerMode(value != 0);
        if (value >= tunings.Count) return;
        tuner.setTunerInfo(tunings[value]);
        tuner.setAutoMode(true);
        Say("any");
    }

    protected override string Saying(string name) =>
        name.StartsWith("string_", StringComparison.Ordinal) ? $"弹一弹\n第 {name[^1]} 弦"
        : name == "correct" && tuner.checkTunerSuccess() ? "全部调好啦，\n去弹琴吧！"
        : tuner.isAutoMode && name is "high" or "low" ? sayings[name].Replace("音", $"第 {tuner.currentIndex + 1} 弦")
        : sayings.GetValueOrDefault(name);
}
