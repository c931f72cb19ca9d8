using CSNotation;

namespace CSGames;

/// <summary>The judge of the waterfall's keys. A spark rides on the fill of a block while its key is held.</summary>
public sealed class GRhythm_PianoWaterfallPianoGameMgr : BlockGameManager<GRhythm_PianoWaterfallPianoGameMgr>
{
    protected override KeyEvent calStatus(KeyEvent note)
    {
        note = base.calStatus(note);
        if (note.stutus == 0) GRhythm_PianoWaterfallFlowGameScript.HideMarker(note.blockObj);
        else GRhythm_PianoWaterfallFlowGameScript.RunMarker(note.blockObj, 0, note.duration);
        return note;
    }

    protected override void StopFilling(in KeyEvent note)
    {
        base.StopFilling(note);
        GRhythm_PianoWaterfallFlowGameScript.HideMarker(note.blockObj);
    }
}
