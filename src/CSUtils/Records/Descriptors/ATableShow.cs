using System.Globalization;

namespace CSUtils;

public enum EFieldShowType { e01_noShow = 1, e02_noModify = 2, e03_canModiry = 3 }

/// <summary>How a table shows and edits a field.</summary>
public sealed class ATableShow()
{
    public AField aField;
    /// <summary>Whole numbers, decimals or texts, as the field is.</summary>
    public object o_valueMin = 0, o_valueMax = 100;
    public EFieldShowType o_showType = EFieldShowType.e03_canModiry;
    public int o_tableColumeMinWidth = 10;
    public string o_excelDefValue;
    public byte o_sortLayer;
    public Type o_rfStruct;

    public ATableShow(AField aField, EFieldShowType showType, string valueMin, string valueMax, Type linkStruct, byte sortLayer,
        string excelDefValue)
        : this()
    {
        this.aField = aField;
        (o_showType, o_rfStruct, o_sortLayer, o_excelDefValue) = (showType, linkStruct, sortLayer, excelDefValue);
        (o_valueMin, o_valueMax) = (valueMin, valueMax);
        switch (aField.eFieldType)
        {
            case EBaseType.e008_float or EBaseType.e009_double:
                (o_valueMin, o_valueMax) = (Bound(valueMin, 0), Bound(valueMax, 102));
                break;
            case >= EBaseType.e002_sbyte and <= EBaseType.e011_ulong:
                (o_valueMin, o_valueMax) = ((int)Bound(valueMin, 0), (int)Bound(valueMax, 105));
                break;
            case EBaseType.e017_Enum:
                aField.chineseExplain = string.Concat(Enum.GetNames(aField.fieldType).Select(name => name + "\n"));
                break;
        }
    }

    static float Bound(string text, float fallback) =>
        float.TryParse(text, CultureInfo.InvariantCulture, out float bound) ? bound : fallback;
}
