using System.Globalization;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

// The controls: how they are wired, and the tempo.
public sealed partial class Metronome
{
    const float Chosen = 0.96f, Pale = 0.64f, PresetHeight = 280, PresetTime = 0.48f;
    const int Marks = 16;

    static readonly string[] presetTsArr = ["1/4", "2/4", "3/4", "4/4", "5/4", "7/4", "3/8", "5/8", "6/8", "7/8", "9/8", "12/8"];

    [TemplateField] SceneObject contentObj, tsPresetObj, presetTsContentObj, toneContentObj, tsContainerObj, tpContainerObj;
    [TemplateField] SceneObject tempoSubObj, tempoAddObj, leftSubObj, leftAddObj, rightSubObj, rightAddObj;
    [TemplateField] SceneObject settingBtnObj, settingObj, backObj, settingBackObj, playObj, playImgObj, pauseImgObj;
    [TemplateField] SceneObject settingPlayObj, settingplayImgObj, settingpauseImgObj, eggObj, coverObj, titleObj;
    [TemplateField] SceneObject syncListObj, syncBtnObj, checkLoginMask, backgroudImg, bmpObj, qNoteObj, bmpFlagObj;
    [TemplateField] SceneObject qNoteFlagObj, defaultBlinkingObj, mutilBlinkingObj;
    [TemplateField] SceneObject defaultBlinkingFlagObj, mutilBlinkingFlagObj, settingDropdownBtnObj, flashLigthObj;
    [TemplateField] Dropdown dropDown;
    [TemplateField] Toggle cbQnote;
    [TemplateField] Transform dancer;
    [TemplateField] Image syncIcon;
    [TemplateField] InputField syncInput, tempoInput, tsInput;
    [TemplateField] Text settingDropdownBtnText, toneWord, tempoModeText, toneModeText, blinkingModeText, flashModeText;
    [TemplateField] GridLayout layoutGroup;
    /// <summary>Pictures of the parts of a whole, half, quarter, eighth and sixteenth note.</summary>
    [TemplateField] Sprite[] syncSpArr0, syncSpArr1, syncSpArr2, syncSpArr3, syncSpArr4;

    readonly List<TempoItem> itemList = [];
    readonly List<SceneObject> presetObjList = [], syncItemList = [], flagList = [];
    readonly List<Image> syncIconList = [];

    Sprite[][] syncSpArr => [syncSpArr0, syncSpArr1, syncSpArr2, syncSpArr3, syncSpArr4];

    void Wire()
    {
        Fill(contentObj, "TempoItem", Marks, (item, i) =>
        {
            itemList.Add(item.Get<TempoItem>());
            Click(item, () => onItemClick(i));
        });
        Fill(presetTsContentObj, "PresetText", presetTsArr.Length, (item, i) =>
        {
            presetObjList.Add(item);
            item.Transform.Find("Text").Get<Text>().Value = presetTsArr[i];
            Click(item, () => onPresetTsItemClick(i));
        });
        Fill(toneContentObj, "ToneItem", nameArr.Length, (item, k) =>
        {
            flagList.Add(item.Transform.Find("ToneFlag").Object);
            item.Transform.Find("Text").Get<Text>().Value = $"Tone{k + 1}\n{toneWords[k]}";
            Click(item, () => onToneItemClick(k));
        });
        for (int n = 0; n < 4; n++)
        {
            int mode = n;
            SceneObject item = syncListObj.Transform.Find("Content/SyncItem" + n).Object;
            syncItemList.Add(item);
            syncIconList.Add(item.Transform.Find("Image").Get<Image>());
            Click(item, () => onSyncItemClick(mode));
        }

        playObj.Get<Button>().Clicked.Add(switchPlayingStatus);
        settingPlayObj.Get<Button>().Clicked.Add(switchPlayingStatus);
        tempoSubObj.Get<Button>().Clicked.Add(subTempo);
        tempoAddObj.Get<Button>().Clicked.Add(addTempo);
        leftSubObj.Get<Button>().Clicked.Add(subNum);
        leftAddObj.Get<Button>().Clicked.Add(addNum);
        rightSubObj.Get<Button>().Clicked.Add(subDen);
        rightAddObj.Get<Button>().Clicked.Add(addDen);
        Click(tsInput.Object, ShowPresets);
        Click(backgroudImg, HidePresets);
        Click(syncBtnObj, onSyncClick);
        Click(eggObj, testBtnClick);
        Click(coverObj, onCoverClick);
        Click(settingBtnObj, onSettingClick);
        Click(settingDropdownBtnObj, settingDropdownClick);
        Click(settingBackObj, onSettingBackClick);
        Click(bmpObj, () => setTempoMode(false));
        Click(qNoteObj, () => setTempoMode(true));
        Click(defaultBlinkingObj, () => setBlinkingMode(0));
        Click(mutilBlinkingObj, () => setBlinkingMode(1));
        Click(flashLigthObj, SwitchFlashMode);
        dropDown.Options.AddRange(nameArr.Select((_, k) => "Tone" + (k + 1)));
        dropDown.Changed.Add(onToneItemClick);
        cbQnote.Changed.Add(setTempoMode);
        Click(checkLoginMask, onCheckLogin);
        tempoInput.EditEnded.Add(onTempoInputEnd);
        tsInput.EditEnded.Add(onTsInputEnd);
        syncInput.EditEnded.Add(onSyncInputEnd);
    }

    static void Fill(SceneObject list, string name, int count, Action<SceneObject, int> setUp) =>
        list.FillWith(count, (item, i) =>
        {
            item.Name = $"{name} ({i})";
            setUp(item, i);
        });

    static void Click(SceneObject button, Action action) => ClickListener.Get(button).onClick = _ => action();

    void initViews()
    {
        HidePresets();
        setSyncView(denominator);
        MarkPreset();
    }

    void MarkPreset()
    {
        for (int i = 0; i < presetObjList.Count; i++)
            presetObjList[i].Get<CanvasGroup>().Alpha = presetTsArr[i] == TimeSignature ? Chosen : Pale;
    }

    string TimeSignature => numerator + "/" + denominator;

    void initSettingUI()
    {
        settingObj.Active = false;
        ShowFlashMode();
        ShowTone();
        ShowTempoMode(isQuarterNoteMode ? "每分钟四分音符数" : "每分钟节拍数(BPM)");
        ShowBlinkingMode();
    }

    /// <summary>Lays the marks out for the bar; weights that were changed by hand are forgotten.</summary>
    void setUpView(int tempo, int num, int den)
    {
        tempoRuleArr = getTempoRule(num);
        tempoInput.SetSilently(tempo.ToString(CultureInfo.InvariantCulture));
        tsInput.SetSilently(num + "/" + den);
        for (int i = 0; i < itemList.Count; i++)
            if (i < num) itemList[i].showInit((TempoMode)tempoRuleArr[i]);
            else itemList[i].hidden();
        float width = num <= 4 ? 180 : 180 * 4f / num;
        layoutGroup.CellSize = new(width, 300);
        layoutGroup.Spacing = new(num <= 1 ? 88 : num <= 4 ? (984 - 180f * num) / (num - 1) : 264f / (num - 1), 0);
        layoutGroup.Columns = num;
        Retune();
    }

    void ApplyMode()
    {
        bool isLesson = currentMode is MetronomeMode.BITEditor or MetronomeMode.BITPlayer;
        playObj.Active = currentMode != MetronomeMode.BITPlayer;
        backObj.Active = currentMode == MetronomeMode.Default;
        titleObj.Active = currentMode == MetronomeMode.Alone;
        settingBtnObj.Active = settingDropdownBtnObj.Active = !isLesson;
        syncBtnObj.Active &= !isLesson;
        coverObj.Active = isLesson;
        eggObj.Active = !isLesson && AppConfig.isDebug;
        Object.setScale(isLesson ? LessonScale : 1);
        // At the upper edge, so that the film stays free.
        Object.setPosition(0, isLesson ? LessonHeight : 0);
    }

    // Tempo

    void subTempo() => SetTempo(tempo - 1);
    void addTempo() => SetTempo(tempo + 1);

    void SetTempo(int value)
    {
        if (value is >= MIN_TEMPO and <= MAX_TEMPO) tempo = value;
        tempoInput.SetSilently(tempo.ToString(CultureInfo.InvariantCulture));
        Retune();
        saveCfg();
    }

    void onTempoInputEnd(string text) =>
        SetTempo(int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int value) ? value : tempo);

    void setTempoMode(bool isQuarterNote)
    {
        isQuarterNoteMode = isQuarterNote;
        ShowTempoMode(isQuarterNote ? "每分钟四分音符数" : "每分钟节拍数");
        Retune();
        saveCfg();
    }

    void ShowTempoMode(string name)
    {
        bmpFlagObj.Active = !isQuarterNoteMode;
        qNoteFlagObj.Active = isQuarterNoteMode;
        tempoModeText.Value = name;
        cbQnote.SetSilently(isQuarterNoteMode);
    }

    public void backClick()
    {
        ScreenResolution.resetRealRatio();
        CSceneManager.BackScene();
    }
}
