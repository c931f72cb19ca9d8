/*
 * Serves two tabs of one panel. On the first, a toggle is recognised by the name of its scene
 * object: OnSwitch stores the value if the name is in StoredSwitches, redraws the toggle and tells
 * the host through onToggleChangedCallback. On the second, FetchChoices loads ready-made
 * complaints, onChoiceClick picks one, and onSubmitClick sends it with the free text and the score
 * id given to Show. Answers arrive later, so their callbacks first check that the panel still
 * exists.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace MultiScore;

/// <summary>The switches of a practice, and on a second tab a form for telling us what is wrong with a score.</summary>
public sealed class MSPSettingPanel : Component
{
    public const string SafeEyesKey = "safeEyesToggle", RecoveryKey = "smartErrorRecoveryToggle", VoiceKey = "ttsPlayToggle";
    /// <summary>
    /// These strings are both names of scene objects and keys in Preferences; renaming a toggle in
    /// the scene cuts it off from its stored value.
    /// </summary>
    static readonly string[] StoredSwitches = [RecoveryKey, SafeEyesKey, VoiceKey];
    static readonly Color Orange = Color.Parse("FFA344"), Gray = Color.Parse("999999");

    public enum ToggleType
    {
        SafeEyes,
        AIErrorCorrection,
        TTSPlay,
        TweedleRecognition,
        SmartInstrument,
        Explain,
        HiddenJudgeLine,
        DrumSetting,
    }

    public delegate void ToggleChangeDelegate(ToggleType type, bool isOn);

    public ToggleChangeDelegate onToggleChangedCallback;
    [TemplateField] SceneObject switches, feedbackPanel, tabBackdrop, mask;
    [TemplateField] Text settingText, feedbackText;
    [TemplateField] Text[] choices;
    [TemplateField] InputField description;

    /// <summary>
    /// isSetting tells which tab is open; isSending is true from a submission until its answer.
    /// </summary>
    bool isSetting = true, isSending;
    string[] chooseArr = [];
    string choose = "", score_id = "";

    public void Show(string scoreId)
    {
        score_id = scoreId ?? "";
        Object.Active = true;
    }

    public void onCloseClick() => Object.Active = false;

    protected override void OnFirstFrame()
    {
        foreach (SceneObject child in switches.getChildren())
        {
            Toggle toggle = child.Get<Toggle>();
            if (toggle == null) continue;
            ShowState(toggle);
            // The handler is attached before the stored value is put in, so a change raised by
            // that reaches OnSwitch, and with it the label and the host. A switch never stored
            // keeps the state it has in the scene.
            toggle.Changed.Add(_ => OnSwitch(toggle));
            if (StoredSwitches.Contains(child.Name) && Preferences.Has(child.Name)) toggle.IsOn = Preferences.GetInt(child.Name) == 1;
        }
        ShowTab();
        ShowChoices();
    }

    // Switches

    void OnSwitch(Toggle toggle)
    {
        if (StoredSwitches.Contains(toggle.Name)) Preferences.Set(toggle.Name, toggle.IsOn ? 1 : 0);
        ShowState(toggle);
        // A toggle whose name is not listed gives null: it still changes its look, but the host
        // hears nothing.
        ToggleType? type = toggle.Name switch
        {
            SafeEyesKey => ToggleType.SafeEyes,
            RecoveryKey => ToggleType.AIErrorCorrection,
            VoiceKey => ToggleType.TTSPlay,
            "tweedleRecognitionToggle" => ToggleType.TweedleRecognition,
            "smartInstrumentToggle" => ToggleType.SmartInstrument,
            "hiddenJudgeLineToggle" => ToggleType.HiddenJudgeLine,
            _ => null,
        };
        if (type != null) onToggleValueChanged(toggle.IsOn, type.Value);
    }

    static void ShowState(Toggle toggle)
    {
        SceneObject knob = toggle.Object.getChildByName("Background/Circle"), tip = toggle.Object.getChildByName("TipText");
        // The knob moves half its own width to either side of the middle: one 40 wide stands at 20
        // when on and at -20 when off.
        knob.setPosition((toggle.IsOn ? 0.5f : -0.5f) * knob.Rect.Size.x, 0);
        if (tip != null) tip.Get<Text>().Value = toggle.IsOn ? "已开启" : "已关闭";
    }

    public void onToggleValueChanged(bool isOn, ToggleType type) => onToggleChangedCallback?.Invoke(type, isOn);

    public void onDrumSettingsClick()
    {
        // This is a button without a state, so it always reports true.
        onToggleValueChanged(true, ToggleType.DrumSetting);
        onCloseClick();
    }

    // Tabs

    public void onTabClick()
    {
        isSetting = !isSetting;
        ShowTab();
        // The choices are asked for at each opening of the feedback tab, so a request that failed
        // is made up for by coming back.
        if (!isSetting) FetchChoices();
    }

    void ShowTab()
    {
        tabBackdrop.setPosition(isSetting ? -74 : 74, 0);
        (settingText.Color, feedbackText.Color) = isSetting ? (Color.white, Orange) : (Orange, Color.white);
        (switches.Active, feedbackPanel.Active) = (isSetting, !isSetting);
    }

    // Feedback

    void FetchChoices() => APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodGET, "get_feedback", null, (_, isSuccess, text) =>
    {
        JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
        // After a refusal or a failed request the choices already shown stay as they are.
        if (this == null || !APIRequest.IsAgreed(answer)) return;
        chooseArr = [.. answer.At("data").Items().Select(item => item.AsText())];
        ShowChoices();
    });

    /// <summary>Without its words a choice is an empty box.</summary>
    void ShowChoices()
    {
        // The number of boxes is fixed by the scene. With six boxes and four texts the last two
        // are hidden; with eight texts the last two are not shown.
        for (int i = 0; i < choices.Length; i++)
        {
            choices[i].Object.getParent().Active = i < chooseArr.Length;
            if (i < chooseArr.Length) choices[i].Value = chooseArr[i];
        }
    }

    public void onChoiceClick(int index)
    {
        // Its words have not come yet.
        if (index >= chooseArr.Length) return;
        choose = chooseArr[index];
        Mark(index);
        // The one mask is moved into the chosen box and made its first child, ahead of the text in
        // the order of siblings.
        choices[index].Object.getParent().addChild(mask);
        mask.setPosition(0, 0);
        mask.Transform.SiblingIndex = 0;
    }

    void Mark(int index)
    {
        // With -1 no index matches, so all choices turn gray and the mask disappears.
        for (int i = 0; i < choices.Length; i++) choices[i].Color = i == index ? Color.white : Gray;
        mask.Active = index >= 0;
    }

    public void onSubmitClick()
    {
        // Sent anew before the answer, it would count twice.
        if (isSending)
        {
            PanelManager.ShowToast(1, "正在提交");
            return;
        }
        // Either a choice or some text is enough; only when both are empty is nothing sent.
        if (choose == "" && string.IsNullOrEmpty(description.Value))
        {
            Toast("还还未提出意见", "tmer");
            return;
        }
        // Keeps what is being sent, so that the answer can be compared with what the form holds by
        // then.
        var fields = new Dictionary<string, string>
        {
            ["user_id"] = UserHelper.Instance.UID,
            ["score_id"] = score_id,
            ["choose"] = choose,
            ["content"] = description.Value,
        };
        isSending = true;
        // The key is made of score, choice and text, so changing any of them makes it another
        // submission.
        APIRequest request = APIRequest.Create().Quiet().TakenOnceAs($"{score_id} {choose} {description.Value}");
        request.Send(APIRequest.kHttpMethodPOST, "set_feedback", fields, (_, isSuccess, text) =>
        {
            if (this == null) return;
            // Released before the answer is judged: after a refusal the form keeps its content and
            // can be sent again.
            isSending = false;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            if (!APIRequest.IsAgreed(answer))
            {
                PanelManager.ShowToast(1, APIRequest.RefusalOf(answer));
                return;
            }
            Toast("已提交反馈", "feedback");
            // What was written since has not been sent.
            if ((choose, description.Value) != (fields["choose"], fields["content"])) return;
            choose = description.Value = "";
            Mark(-1);
        });
    }

    static void Toast(string text, string timer)
    {
        PanelManager.ShowToast(1, text);
        CSTimer.AddTimer(0.2f, timer).OnCompleted(PanelManager.HideToast);
    }
}
