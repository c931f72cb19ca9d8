/*
 * Sends a resource's finger positions to the instrument's lights through BLEHelper, or writes them
 * into a text field. ShowEvent does the first and Show the second; Hidden switches the view and
 * the lights off.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Lights finger positions on the instrument; for editors it lists them as text.</summary>
public sealed class BLEInfo : ResourceView
{
    /// <summary>The only kind of instrument that has lights.</summary>
    public const int LedInstrument = 1;

    [TemplateField] Text text;

    protected override ResourceType BarKind => ResourceType.ResourceType_TipsText;

    public static BLEInfo Create() => Make<BLEInfo>("Prefabs/Event/BLEInfo");

    public override void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent)
    {
        // Returns without calling the base, so an event lights the instrument but does not make
        // the view visible.
        if (bitResource?.data is not BLEData { ins_type: LedInstrument } data) return;
        // Positions in the event take precedence; if it has none or an empty list, those of the
        // resource are used.
        int[] positions = showEvent.obj is BITEvent_Show { ledData.Length: > 0 } show ? show.ledData : data.ble_arr;
        if (positions != null) BLEHelper.instance.TurnOnLight(LedFrames.Strings, positions, false, false);
    }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        // Each value is followed by a comma, the last one too: 3 and 5 give "3,5,".
        text.Value = string.Concat(((bitResource?.data as BLEData?)?.ble_arr ?? []).Select(value => value + ","));
        base.Show(parent, bitResource, mode);
    }

    public override void Hidden()
    {
        base.Hidden();
        BLEHelper.instance.TurnAllLight(false);
    }
}
