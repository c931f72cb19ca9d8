using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

public enum SimulateFingerboardType { FREEDOM = 1, FIXATION = 2, NULL = 3 }

/// <summary>The chords that were chosen for the fingerboard on the screen, and how the last run with them went.</summary>
public sealed class SimulateFingerboardData : StgNoSingleton<SimulateFingerboardData>
{
    public delegate void OnAdd(ChordNodeInfor chord, bool isAdded);

    public static OnAdd onChordNodeChange;

    static SimulateFingerboardData() => FrameLoop.Beginning += () => onChordNodeChange = null;

    public List<ChordNodeInfor> selectChordNodeList = [];
    public SimulateFingerboardType currentType = SimulateFingerboardType.NULL;
    /// <summary>While set, a tap in the chord library adds the chord here.</summary>
    public bool canAddChordInfor;
    public List<ResultST> resultDicList = [];
    public float resultScores = 100;
    /// <summary>0 is the best grade.</summary>
    public int resultLevel = 1;
    public Action onAgainClick, onQuitClick;

    /// <summary>False for a chord with a barre, which can't be played on glass.</summary>
    public bool AddChordNodeInfor(ChordNodeInfor chord, string name = null)
    {
        if ((chord.fingerArr ?? []).Where(finger => finger > 0).CountBy(finger => finger).Any(finger => finger.Value > 1)) return false;

        chord.name = name ?? chord.name;
        (int lowest, int highest) = ChordUtil.FretRange(chord.fretArr);
        if (highest - chord.baseFret + 1 >= ApplicationData.GetGuitarTune().Length) chord.baseFret = lowest;
        selectChordNodeList.Add(chord);
        onChordNodeChange?.Invoke(chord, true);
        return true;
    }

    /// <summary>The first that is equal to it.</summary>
    public void RemoveChordNodeInfor(ChordNodeInfor chord) => RemoveAt(selectChordNodeList.IndexOf(chord));

    public void RemoveAt(int index)
    {
        if (index < 0 || index >= selectChordNodeList.Count) return;
        ChordNodeInfor chord = selectChordNodeList[index];
        selectChordNodeList.RemoveAt(index);
        onChordNodeChange?.Invoke(chord, false);
    }

    public void SwitchChordNode(int index1, int index2) =>
        (selectChordNodeList[index1], selectChordNodeList[index2]) = (selectChordNodeList[index2], selectChordNodeList[index1]);

    public List<ChordNodeInfor> GetChordNodeList() => selectChordNodeList;

    public void Clear() => (selectChordNodeList, currentType) = ([], SimulateFingerboardType.NULL);
}
