using System.Runtime.InteropServices;
using static com.quorble.BGT.BGTParse_Internal;

namespace MusicEngine.Scores;

/// <summary>The score that is read at present and its last layout.</summary>
public sealed unsafe class ScoreEngine
{
    static readonly Dictionary<nint, PlayedScore> laidOut = [];

    NativeArena memory = new();
    MusicScoreRender* last;
    public PlayedScore Score;

    /// <summary>The score behind a layout. It is known for the life of the process, since screens keep these addresses.</summary>
    public static PlayedScore Find(nint layout) { lock (laidOut) return laidOut.GetValueOrDefault(layout); }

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
        if (last != null) *last = default;
        last = null;
        memory.Dispose();
    }
}
