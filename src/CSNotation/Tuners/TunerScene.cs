using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace com.quorble.Tuner;

/// <summary>The tuner for guitar and ukulele that other screens open over themselves. ZAZE says in words what the tuner says by chimes.</summary>
public sealed partial class TunerScene : Component
{
    const string Page = "调音器页", Standard = "标准调弦";
    const float MoodTime = 1.8f;

    static readonly Dictionary<string, string> sayings = new()
    {
        ["guide"] = "跟着我，\n一根一根来！", ["any"] = "随便弹一根弦，\n我来听！", ["high"] = "音太高啦，\n把琴弦松一点。", ["low"] = "音太低啦，\n把琴弦拧紧一点。",
        ["confirm"] = "对了！\n再弹一次。", ["correct"] = "调准了，真棒！",
    };

    /// <summary>Set by whoever opens it: "guitar", or anything else for the ukulele.</summary>
    public static string instrument_type;
    /// <summary>No screen below it listens already.</summary>
    public static bool alone;

    static TunerScene() => FrameLoop.Beginning += () => (instrument_type, alone) = ("guitar", false);

    [TemplateField] TunerLand tuner;
    [TemplateField] Dropdown dropdown;
    [TemplateField] Text titleText, words;
    [TemplateField] SceneObject guitarBackground;
    [TemplateField] Image zaze, level;
    [TemplateField] Sprite waiting, glad, wondering;
    [TemplateField] VoiceMeter microphone;

    bool lastIsPortrait;
    List<TunerInfo> tunings;

    protected override void OnCreated()
    {
        lastIsPortrait = ScreenResolution.isPortrait;
        ScreenResolution.setOrientation(false);
        tuner.OnSaid = Say;
        dropdown.Changed.Add(onValueChanged);
    }

    protected override void OnEnabled() => GA.PageBegin(Page);
    protected override void OnDisabled() => GA.PageEnd(Page);

    protected override void OnFirstFrame()
    {
        setInstrument(instrument_type == "guitar" ? 0 : 1);
        microphone.Listen();
        if (alone) tuner.playGuide();
        else Say("any");
        tuner.startTune();
    }

    protected override void OnDestroyed()
    {
        tuner.stopTune();
        ScreenResolution.setOrientation(lastIsPortrait);
    }

    protected override void OnAppPause(bool paused)
    {
        if (!alone) return;
        if (paused) com.quorble.Audio.AudioProcess.pause();
        else com.quorble.Audio.AudioProcess.start();
    }

    protected override void OnFrame() => level.FillAmount = Math.Clamp((microphone.Level + 100) / 35, 0, 1);

    // Instrument and tuning

    void setInstrument(int instrumentType)
    {
        bool isGuitar = instrumentType == 0;
        guitarBackground.Active = isGuitar;
        titleText.Value = isGuitar ? "吉他调音器" : "尤克里里调音器";
        tunings = getSpecialTunerInfo(Stored(isGuitar ? "guitarTunerJson" : "ukuleleTunerJson", isGuitar ? DefaultGuitarTunerJson : DefaultUkuleleTunerJson));
        dropdown.Options.Clear();
        dropdown.Options.AddRange(tunings.Count > 0 ? tunings.Select(tuning => tuning.name) : [Standard]);
        dropdown.ShowChoice();
        if (isGuitar) tuner.setTunerRule(0, TunerLand.guitarRules, 6);
        else tuner.setTunerRule(2, TunerLand.ukuleleRules, 4);
    }

    static string Stored(string key, string usual) => Preferences.GetText(key, "") is { Length: > 0 } own ? own : usual;

    /// <summary>A list of tunings; those without notes are left out.</summary>
    public static List<TunerInfo> getSpecialTunerInfo(string json) =>
    [
        .. JsonReading.Parse(json).Items()
            .Where(item => item.At("keys") is System.Text.Json.Nodes.JsonArray && item.At("values") is System.Text.Json.Nodes.JsonArray)
            .Select(item =>
            {
                int[] values = [.. item.At("values").Items().Select(value => value.AsInt())];
                return new TunerInfo { name = item.Text("name"), keys = [.. item.At("keys").Items().Select(key => key.AsText())], values = values, freArr = [.. values.Select(PitchUtil.getFreNew)] };
            }),
    ];

    void onValueChanged(int value)
    {
        if (!UserHelper.Instance.isLogin)
        {
            dropdown.SetSilently(0);
            PanelManager.ShowPanel("LoginPanel", Transform.Parent);
            return;
        }
        tuner.isSpecialTunerMode = value != 0;
        if (value >= tunings.Count) return;
        tuner.setTunerInfo(tunings[value]);
        tuner.setAutoMode(true);
        Say("any");
    }

    // ZAZE

    void Say(string name)
    {
        bool isDone = name == "correct" && tuner.checkTunerSuccess();
        if (name.StartsWith("string_")) words.Value = $"弹一弹\n第 {name[^1]} 弦";
        else if (sayings.TryGetValue(name, out string saying)) words.Value = isDone ? "全部调好啦，\n去弹琴吧！" : saying;
        else return;

        zaze.Sprite = name is "confirm" or "correct" ? glad : name is "high" or "low" ? wondering : waiting;
        Tween.Kill(zaze.Transform);
        zaze.Transform.LocalScale = Vector3.one;
        if (name is "confirm" or "correct") Tween.PunchScale(zaze.Transform, new Vector3(-0.06f, 0.14f), 0.5f, 8);
        Tween.Delay(MoodTime, () => zaze.Sprite = waiting, zaze.Transform);
    }

    // Buttons

    public void onBackClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Close);
        Destroy(Object);
    }

    public void onTipsClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        NativeBridgeHelper.OpenURL(ApplicationData.tunerHelpUrl + instrument_type);
    }
}
