/*
 * Lets the user pick string and fret cells in a grid. OnCreated builds the cells, and show clears
 * the choice at each opening. A tap toggles a cell, repaints the grid and sends the whole choice
 * to the instrument; confirming reports the same pairs as BLEData. The cell's name is its identity
 * throughout, so painting, toggling and Pairs all depend on its form.
 */
using System.Globalization;
using StageEngine;

namespace CSAppScripts;

/// <summary>Which lights of the instrument a step of the lesson turns on; the instrument shows the choice at once.</summary>
public sealed class BLEMessageSetting : SettingDialog
{
    const int Frets = 12;
    static readonly Color dark = Color.Parse("#9A9A9A");

    [TemplateField] SceneObject closeObj, confirmObj, beatContainerObj;
    [TemplateField] Text StatusText;
    /// <summary>The lit cells as "string-fret", in the order in which they were lit.</summary>
    readonly List<string> beatList = [];
    readonly List<SceneObject> beatObjList = [];
    onSampleSettingCallback callback;

    /// <summary>
    /// Flattens the names in the order of lighting: "2-3" and then "1-5" give 2, 3, 1, 5. With
    /// nothing lit the array is empty.
    /// </summary>
    int[] Pairs => [.. beatList.SelectMany(name => name.Split('-')).Select(number => int.Parse(number, CultureInfo.InvariantCulture))];

    public void setSettingCallback(onSampleSettingCallback listener) => callback = listener;

    protected override void OnCreated()
    {
        OnTap(closeObj, () => Object.Active = false);
        OnTap(confirmObj, doneSetting);
        beatContainerObj.FillWith(LedFrames.Strings * Frets, (cell, i) =>
        {
            // Cells run along one string before the next, and both numbers count from 1: i = 14
            // gives 14 / 12 + 1 = 2 and 14 % 12 + 1 = 3, so "2-3".
            cell.Name = $"{i / Frets + 1}-{i % Frets + 1}";
            cell.getChildByName("Text").setText(cell.Name);
            beatObjList.Add(cell);
            OnTap(cell, () => Toggle(cell.Name));
        });
        Paint();
    }

    protected override void OnEnabled() => StatusText.Value = BLEHelper.instance.isConnected ? "设备已连接" : "设备未连接";

    public void show(int resKey, BITResource res)
    {
        Open(resKey, res);
        beatList.Clear();
        Paint();
    }

    void Paint() => beatObjList.ForEach(cell => cell.setColor(beatList.Contains(cell.Name) ? Color.white : dark));

    void Toggle(string name)
    {
        // Remove returns false when the cell was not lit, and only then is it added.
        if (!beatList.Remove(name)) beatList.Add(name);
        Paint();
        sendClick();
    }

    public void sendClick() => BLEHelper.instance.TurnOnLight(LedFrames.Strings, Pairs, false, false);
    public void doneSetting() => Report(new BLEData { ins_type = BLEInfo.LedInstrument, ble_arr = Pairs }, callback);
}
