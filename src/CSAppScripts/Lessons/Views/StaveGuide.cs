/*
 * Walks through four steps, each showing a copy of a real button with its tip, and stores progress
 * in two preference flags. OnEnabled picks the first step from the flags, a tap on a copy or on
 * guideBtnObj moves on, and the last tap hides the object. Copies, Tips and buttons are matched by
 * index, so their orders must agree.
 */
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Leads a learner once through the buttons of the tablature practice, one tap a button.</summary>
public sealed class StaveGuide : Component
{
    public const string verticalTipsFlag = "stave_vertical_guide", buttonTipsFlag = "stave_button_guide";

    [TemplateField] SceneObject guideBtnObj, verticalTipsObj, buttonTipsObj, objectContainerObj;
    [TemplateField] SceneObject verticalBtnCloneObj, modeChangeCloneObj, cycleButtonCloneObj, moreButtonCloneObj;
    [TemplateField] SceneObject modeChangeTipsObj, cycleButtonTipsObj, moreButtonTipsObj;
    /// <summary>The real buttons, over which the copies stand.</summary>
    [TemplateField] SceneObject[] buttons;
    int step;

    SceneObject[] Copies => [verticalBtnCloneObj, modeChangeCloneObj, cycleButtonCloneObj, moreButtonCloneObj];
    SceneObject[] Tips => [verticalTipsObj, modeChangeTipsObj, cycleButtonTipsObj, moreButtonTipsObj];

    static bool HasSeen(string flag) => Preferences.GetInt(flag) == 1;

    protected override void OnCreated()
    {
        foreach (SceneObject tapped in Copies.Append(guideBtnObj)) ClickListener.Get(tapped).onClick = _ => onGuideClick();
    }

    protected override void OnEnabled()
    {
        // With only the vertical flag stored the guide resumes at step 1. The button flag is
        // written after step 3, so leaving at step 2 or 3 also leads back to step 1.
        if (HasSeen(verticalTipsFlag) && HasSeen(buttonTipsFlag)) Object.Active = false;
        else ShowStep(HasSeen(verticalTipsFlag) ? 1 : 0);
    }

    /// <summary>The row of buttons is laid out anew whenever one of them comes or goes.</summary>
    protected override void OnFrame() => Copies[step].Transform.Position = buttons[step].Transform.Position;

    void ShowStep(int shown)
    {
        step = shown;
        buttonTipsObj.Active = objectContainerObj.Active = step > 0;
        // One step stands out at a time: at step 2 just the third copy and the third tip are
        // active.
        for (int i = 0; i < Copies.Length; i++) Copies[i].Active = Tips[i].Active = i == step;
    }

    void onGuideClick()
    {
        if (step == 0) Preferences.Set(verticalTipsFlag, 1);
        if (step < Copies.Length - 1)
        {
            ShowStep(step + 1);
            return;
        }
        Preferences.Set(buttonTipsFlag, 1);
        Object.Active = false;
    }
}
