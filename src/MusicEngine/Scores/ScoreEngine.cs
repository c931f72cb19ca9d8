using System.Runtime.InteropServices;
using static com.quorble.BGT.BGTParse_Internal;

namespace MusicEngine.Scores;

/// <summary>The score that is read at present and its last layout.</summary>
public sealed unsafe class ScoreEngine
{
    /// <summary>Screens keep the address of a layout and make a player of it later, when other scores have been read since.</summary>
    const int MostFreedLayouts = 64;

    static readonly Dictionary<nint, PlayedScore> laidOut = [];
    /// <summary>The freed layouts that are still known; the one that was asked for longest ago comes first.</summary>
    static readonly List<nint> freed = [];

    NativeArena memory = new();
    MusicScoreRender* last;
    public PlayedScore Score;

    /// <summary>The score behind a layout that is in use, or among the last ones that were freed or asked for.</summary>
    public static PlayedScore Find(nint layout)
    {
        lock (laidOut)
        {
            if (freed.Remove(layout)) freed.Add(layout);
            return laidOut.GetValueOrDefault(layout);
        }
    }

    static void Retire(nint layout)
    {
        lock (laidOut)
        {
            freed.Add(layout);
            if (freed.Count <= MostFreedLayouts) return;
            laidOut.Remove(freed[0]);
            NativeMemory.Free((void*)freed[0]);
            freed.RemoveAt(0);
        }
    }

    public MusicScoreRender* Render(LayoutRequest request)
    {
        if (Score == null) return null;
        FreeLayout();
        memory = new();
        last = (MusicScoreRender*)NativeMemory.AllocZeroed((nuint)sizeof(MusicScoreRender));
        ScoreLayout.Write(Score, request, memory, last);
        lock (laidOut) laidOut[(nint)last] = Score;
        return last;
    }

    /// <summary>Frees what the last layout points to. The head record stays and reads as an empty score.</summary>
    public void FreeLayout()
    {
        if (last != null)
        {
            *last = default;
            Retire((nint)last);
        }
        last = null;
        memory.Dispose();
    }
}
