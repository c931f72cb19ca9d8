using System.Globalization;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

// The bar and the parts of its beats.
public sealed partial class Metronome
{
    void subNum() => SetNumerator(numerator - 1);
    void addNum() => SetNumerator(numerator + 1);
    void subDen() => SetDenominator(denominator / 2);
    void addDen() => SetDenominator(denominator * 2);

    void SetNumerator(int value)
    {
        bool isNew = value is >= MIN_NUM and <= MAX_NUM && value != numerator;
        if (isNew) numerator = value;
        setUpView(tempo, numerator, denominator);
        MarkPreset();
        if (isNew) restartPlay();
        saveCfg();
    }

    void SetDenominator(int value)
    {
        if (value is >= MIN_DEN and <= MAX_DEN) denominator = value;
        setSyncView(denominator);
        setUpView(tempo, numerator, denominator);
        MarkPreset();
        saveCfg();
    }

    void onTsInputEnd(string text)
    {
        // Chinese input methods write "、" for the key of "/".
        string[] parts = (text ?? "").Split('/', '、');
        if (parts.Length == 2 && Number(parts[0], MAX_NUM) is int num && Number(parts[1], MAX_DEN) is int den && UtilTools.checkDen(den))
        {
            SetDenominator(den);
            SetNumerator(num);
            return;
        }
        SetNumerator(numerator);

        static int? Number(string part, int most) =>
            int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out int value) && value >= 1 && value <= most
                ? value
                : null;
    }

    void ShowPresets()
    {
        playObj.Active = tsContainerObj.Active = tpContainerObj.Active = syncListObj.Active = false;
        tsPresetObj.Active = true;
        tsPresetObj.setPositionY(0);
        Tween.Kill(tsPresetObj);
        Tween.Value(() => tsPresetObj.getPosition().y, tsPresetObj.setPositionY, PresetHeight, PresetTime, tsPresetObj)
            .SetEase(Ease.OutBack);
    }

    void HidePresets()
    {
        tsContainerObj.Active = tpContainerObj.Active = true;
        playObj.Active = currentMode != MetronomeMode.BITPlayer;
        syncListObj.Active = tsPresetObj.Active = false;
    }

    void onPresetTsItemClick(int i)
    {
        HidePresets();
        Get<CanvasGroup>().Alpha = Chosen;
        onTsInputEnd(presetTsArr[i]);
    }

    void onItemClick(int i)
    {
        if (i >= tempoRuleArr.Length) return;
        tempoRuleArr[i] = (int)itemList[i].switchMode();
        Retune();
    }

    // Parts of a beat

    /// <summary>Beats are divided as far as the pictures go. The chosen pattern stays marked if it has one.</summary>
    void setSyncView(int den)
    {
        int k = System.Numerics.BitOperations.Log2((uint)den), offered = k < syncSpArr.Length ? syncSpArr[k].Length : 0;
        syncBtnObj.Active = offered > 0;
        for (int n = 0; n < syncItemList.Count; n++)
        {
            syncItemList[n].Active = n < offered;
            if (n < offered) syncIconList[n].Sprite = syncSpArr[k][n];
        }
        MarkSync(syncopationMode < offered ? syncopationMode : 0);
        if (offered == 0 && syncListObj.Active) HidePresets();
    }

    void MarkSync(int chosen)
    {
        for (int n = 0; n < syncItemList.Count; n++) syncItemList[n].Get<CanvasGroup>().Alpha = n == chosen ? 1 : Pale;
        syncIcon.Sprite = syncIconList[chosen].Sprite;
    }

    void onSyncClick()
    {
        if (syncClicks.IsSecondClick()) return;
        if (denominator > 16) return;
        syncListObj.Active = !syncListObj.Active;
        playObj.Active = !syncListObj.Active;
    }

    void onSyncItemClick(int n)
    {
        syncopationMode = n;
        MarkSync(n);
        syncListObj.Active = false;
        playObj.Active = true;
        restartPlay();
    }

    void testBtnClick()
    {
        syncBtnObj.Active = !syncBtnObj.Active;
        syncInput.Object.Active = !syncInput.Object.Active;
    }

    void onSyncInputEnd(string text)
    {
        if (string.IsNullOrEmpty(text)) return;
        if (int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int pattern) && pattern >= 0)
        {
            syncopationMode = pattern;
            restartPlay();
        }
        CLog.E(tag, "Sync________________" + syncopationMode);
    }
}
