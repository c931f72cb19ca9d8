using com.quorble.BGT.structs;
using StageEngine;

namespace CSNotation;

/// <summary>A hand that can be put on the neck.</summary>
public interface IChordHand
{
    /// <summary>Takes fret and finger for each of six strings; false when no hand can do that.</summary>
    bool SetHandPosition(int[,] fretsAndFingers, int specialSituation);
}

/// <summary>Shows one chord large, with its fingers, and with a hand that holds it where one can be posed.</summary>
public sealed class ChordAlertPanel : Component
{
    const int MostStrings = 6;

    [TemplateField] ChordNodeItem chordNodeItem;
    [TemplateField] Text nameText;
    /// <summary>The hand, which carries an <see cref="IChordHand"/>, its picture and its button; a panel may lack all three.</summary>
    [TemplateField] SceneObject handObj, ImageObj, DrapDownBtnObj;

    public static ChordNodeInfor InforOf(in ChordRender chord, int strings = int.MaxValue) => new()
    {
        name = chord.markName,
        baseFret = chord.baseFret,
        fretArr = intArrFromByteArr(chord.fretArr, strings),
        fingerArr = intArrFromByteArr(chord.fingerArr, strings),
    };

    static int[] intArrFromByteArr(sbyte[] values, int count) => values?.Take(count).Select(value => (int)value).ToArray();

    public void ShowChord(ChordRender chord) => ShowChord(InforOf(chord));

    public void ShowChord(ChordNodeInfor info)
    {
        Object.Active = true;
        nameText.Value = info.name;
        chordNodeItem.setChordData(info);
        SetFinger(info);
    }

    public void SetFinger(ChordNodeInfor info)
    {
        if (handObj == null) return;
        bool isPosed = info.fretArr.Length <= MostStrings && info.fingerArr?.Length >= info.fretArr.Length && Pose(info);
        DrapDownBtnObj.Active = isPosed;
        if (isPosed) ShowHand();
        else HideHand();
    }

    bool Pose(ChordNodeInfor info)
    {
        var table = new int[MostStrings, 2];
        for (int s = 0; s < info.fretArr.Length; s++) (table[s, 0], table[s, 1]) = (info.fretArr[s], info.fingerArr[s]);
        return handObj.Get(typeof(IChordHand)) is IChordHand hand && hand.SetHandPosition(table, 0);
    }

    public void ShowHand() => ImageObj.Active = handObj.Active = true;
    public void HideHand() => ImageObj.Active = handObj.Active = false;
    public void OnClickClose() => Object.Active = false;
}
