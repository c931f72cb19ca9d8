using com.quorble.BGT.structs;

namespace CSGames;

// What the path was made of, in the log: for whoever looks for a fault in a score.
public sealed partial class TiTaGameMain
{
    public void ShowNodeDataList()
    {
        foreach (BeatRender beat in nodes.Select(node => node.Beat))
        {
            logError($"{beat.duration}||{beat.measureRenderIndex}");
            logError($"{beat.isDotted}||");
            logError($"{beat.isEmpty}|{beat.measureRenderIndex}");
        }
    }

    public void ShowEightNodeDictionary()
    {
        foreach (List<BeatRender> group in NotePictures.SplitEight_NodeDataByDuration([.. nodes.Select(node => node.Beat)]))
        {
            foreach (BeatRender beat in group)
            {
                logError("dura" + beat.duration);
                logError("duraEmpty" + beat.isEmpty);
                logError("duraIndex" + beat.measureRenderIndex);
            }
            logError("=============");
        }
    }

    public void ShowNodeStatusData()
    {
        foreach (TiTaGameNodeData node in nodes) logError($"status{node.isEmpty}||{node.Beat.duration}||{node.Beat.measureRenderIndex}");
    }
}
