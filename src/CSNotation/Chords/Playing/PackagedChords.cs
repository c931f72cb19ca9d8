using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>A chord screen that is opened with "packaged" plays the first chords of the child's instrument.</summary>
public sealed class PackagedChords : Component
{
    protected override void OnCreated()
    {
        if (CSceneManager.GetStrParams("packaged") != "1") return;
        ChordPractice.SetPracticeData(File.ReadAllText(Platform.PackagedFolder + "/chords.json"), ApplicationData.isGuitar ? 0 : 1);
        ChordGroupData group = ChordPractice.practiceData;
        ChordGameData game = ChordGameData.Instance;
        (game.instrument_type, game.tuneArr, game.chordInforArr) = (group.type, ChordEar.TuningOf(group), group.chordInforArr);
        (game.capo, game.key) = (group.capo, (int)group.addKey);
    }
}
