using CSAppScripts;
using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

// The strings: their keys on the instrument's picture, their rules, and which one is tuned.
public abstract partial class TunerView
{
    /// <summary>Puts another picture of an instrument in the place of the old one.</summary>
    protected void updateInstrument(string model)
    {
        SceneObject template = MainAssetsManager.LittleGame.Load<SceneObject>(Templates + model);
        if (template == null) return;
        if (instrumentModelObj != null) DestroyNow(instrumentModelObj);
        instrumentModelObj = Copy(template, insContainerObj.Transform);
        instrumentModelObj.Name = "instrumentModel";
        instrumentModelObj.Active = true;
    }

    public void setAutoMode(bool bAuto) => setAutoMode(bAuto, currentIndex);

    public virtual void setAutoMode(bool bAuto, int index)
    {
        (isAutoMode, currentIndex) = (bAuto, index);
        setTurnOn(bAuto);
        checkString(index, !bAuto);
    }

    /// <summary>Shows the switch of the automatic mode on or off, and changes no more than that.</summary>
    public void setTurnOn(bool isOn)
    {
        if (autoSwitch != null) autoSwitch.setTurnOn(isOn);
    }

    public void checkString(int index, bool bCheck)
    {
        if (index < 0 || index >= stringNameBtns.Count || stringNameBtns[index].isCheck == bCheck) return;
        if (bCheck)
            foreach (TunerKey other in stringNameBtns)
                if (other.isCheck) other.check(false);
        stringNameBtns[index].check(bCheck);
        if (bCheck) BLEHelper.instance.TurnOnLight(stringNameBtns.Count, index);
        OnChecked(bCheck ? index : -1);
    }

    protected virtual void onStringClick(int index, bool check)
    {
        // The button has changed itself already; its neighbours have not.
        stringNameBtns[index].check(!check);
        setAutoMode(!check, index);
        if (!isShowMatch) resetCursor();
        setIndexCallback?.Invoke(this, check ? index : -1, -1);
        if (!check) BLEHelper.instance.TurnAllLight(false);
    }

    /// <summary>Takes the buttons of the instrument's picture, which are named after their strings from 1.</summary>
    protected void initInstumentModel(string folder, int count)
    {
        stringNameBtns.Clear();
        for (int i = 0; i < count; i++)
        {
            var key = instrumentModelObj.getChildByName($"{folder}StringName{i + 1}").Get<TunerKey>();
            key.index = i;
            key.clickImpl = onStringClick;
            stringNameBtns.Add(key);
        }
        tunedBefore = -1;
        updateStringName();
        setAutoMode(true, 0);
    }

    /// <summary>A tuning with too few strings leaves the rules as they are.</summary>
    public void setTunerInfo(TunerInfo info)
    {
        if (titleText != null) titleText.Value = string.IsNullOrEmpty(info.name) ? usualTitle : info.name;
        if (PitchUtil.initSpecialTuner(info, 20) is not { Length: > 0 } rules || rules.Length < stringNameBtns.Count) return;
        ruleArr = rules[..stringNameBtns.Count];
        updateStringName();
    }

    public void updateStringName()
    {
        for (int i = 0; i < stringNameBtns.Count; i++) stringNameBtns[i].ShowRule(ruleArr[i]);
        clearButtonsStatus();
    }

    public void clearButtonsStatus()
    {
        foreach (TunerKey key in stringNameBtns)
        {
            key.setSelect(false);
            key.check(false);
        }
        OnChecked(-1);
    }
}
